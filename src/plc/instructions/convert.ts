// From a record of the document to the engine's and back: every address and operand that the row names is rewritten,
// all other fields pass.
import type { EngineAction, LadderAction } from '#plc/types.ts'
import type { InstructionAdapterContext, InstructionRow } from './definition.ts'

type Fields = Record<string, unknown>

/** The fields that hold addresses: the parameters of that kind, and the one that names the instruction. */
function addressKeys(row: InstructionRow): Set<string> {
  const keys = new Set<string>(row.params.filter((param) => param.kind === 'deviceRef').map((param) => param.key))
  if (row.primary && !row.params.some((param) => param.key === row.primary)) keys.add(row.primary)
  return keys
}

const isBitGroup = (value: unknown): value is { ref: unknown; nibbleCount: number } =>
  typeof value === 'object' && value !== null && 'nibbleCount' in value

interface Direction {
  address: (value: never) => unknown
  operand: (value: never) => unknown
  coilOp: (op: string) => string
}

function convert(row: InstructionRow, action: Fields, { address, operand, coilOp }: Direction): Fields {
  const result = { ...action }
  for (const key of addressKeys(row)) {
    const optional = (row.optionalRefs as string[] | undefined)?.includes(key)
    if (optional && !action[key]) continue
    result[key] = address(action[key] as never)
  }
  for (const { key, kind } of row.params) {
    const value = action[key]
    if (kind === 'numericOperand') result[key] = operand(value as never)
    if (kind === 'movTarget') {
      result[key] = isBitGroup(value) ? operand({ ...value, kind: 'bitGroup' } as never) : address(value as never)
    }
  }
  if (row.category === 'coil' && typeof action.op === 'string') result.op = coilOp(action.op)
  return result
}

export const recordToEngine = (row: InstructionRow, action: LadderAction, context: InstructionAdapterContext) =>
  convert(row, action as unknown as Fields, {
    address: context.parseDeviceRef,
    operand: context.toNumeric,
    coilOp: (op) => op.toUpperCase(),
  }) as unknown as EngineAction

export const recordFromEngine = (row: InstructionRow, action: EngineAction, context: InstructionAdapterContext) =>
  convert(row, action as unknown as Fields, {
    address: context.formatDeviceRef,
    operand: context.fromNumeric,
    coilOp: (op) => op.toLowerCase(),
  }) as unknown as LadderAction
