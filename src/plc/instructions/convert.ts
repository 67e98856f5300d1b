// From a record of the document to the engine's and back: every address and operand that the row names is rewritten,
// all other fields pass.
import { isBitGroup } from '#plc/operands.ts'
import type { EngineAction, LadderAction } from '#plc/types.ts'
import type { InstructionAdapterContext, InstructionDefinition } from './definition.ts'

type Fields = Record<string, unknown>

interface Direction {
  address: (value: never) => unknown
  operand: (value: never) => unknown
  coilOp: (op: string) => string
}

function convert(definition: InstructionDefinition, action: Fields, { address, operand, coilOp }: Direction): Fields {
  const result = { ...action }
  const setAddress = (key: keyof LadderAction) => {
    if (action[key] || !definition.optionalRefs?.includes(key)) result[key] = address(action[key] as never)
  }
  for (const { key, kind } of definition.params) {
    const value = action[key]
    if (kind === 'deviceRef') setAddress(key)
    else if (kind === 'numericOperand') result[key] = operand(value as never)
    else if (kind === 'movTarget') {
      result[key] = isBitGroup(value) ? operand({ ...value, kind: 'bitGroup' } as never) : address(value as never)
    }
  }
  definition.otherAddresses.forEach(setAddress)
  if (definition.category === 'coil' && typeof action.op === 'string') result.op = coilOp(action.op)
  return result
}

export const recordToEngine = (
  definition: InstructionDefinition,
  action: LadderAction,
  context: InstructionAdapterContext,
) =>
  convert(definition, action as unknown as Fields, {
    address: context.parseDeviceRef,
    operand: context.toNumeric,
    coilOp: (op) => op.toUpperCase(),
  }) as unknown as EngineAction

export const recordFromEngine = (
  definition: InstructionDefinition,
  action: EngineAction,
  context: InstructionAdapterContext,
) =>
  convert(definition, action as unknown as Fields, {
    address: context.formatDeviceRef,
    operand: context.fromNumeric,
    coilOp: (op) => op.toLowerCase(),
  }) as unknown as LadderAction
