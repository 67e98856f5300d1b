// The data type of a Siemens instruction and the addresses that go with it.
import { parseOperandAddress } from './address.ts'
import { DATA_TYPES, wholeRange } from './data-types.ts'
import { areaForDataType } from './dialect-queries.ts'
import { dialectProfile } from './dialects.ts'
import { allowedDataTypes, effectiveDataType, findInstructionDefinition, type ParamSpec } from './instructions/index.ts'
import { clampInt, isBitGroup } from './operands.ts'
import type { DataType, LadderAction, LadderOperand } from './types.ts'

const areasOf = (dataType: DataType, { role }: ParamSpec) =>
  role === 'write' ? DATA_TYPES[dataType].targets : DATA_TYPES[dataType].sources

/** The address where a value of that type stands in its place. One that the type may use stays. */
function retype(ref: string, dataType: DataType, param: ParamSpec): string {
  const area = parseOperandAddress(ref)?.area ?? ''
  const areas = areasOf(dataType, param)
  if (areas.includes(area)) return ref
  const { defaultArea, width } = DATA_TYPES[dataType]
  const wanted = areaForDataType(areas, area, dataType) || defaultArea
  const last = dialectProfile('siemens').deviceBounds[wanted]! - width + 1
  return `${wanted}${Math.min(Number(/\d+/.exec(ref)?.[0] ?? 0), last)}`
}

/** The instruction in one of its data types, with its addresses and constants in the same. */
export function withDataType(action: LadderAction, dataType: DataType): LadderAction {
  if (!allowedDataTypes(action.type).includes(dataType)) return action
  const params = findInstructionDefinition(action.type)!.params.filter((param) => param.dataType === 'own')
  const { min, max } = wholeRange(DATA_TYPES[dataType].width)
  const fields = params.map((param) => {
    const value = action[param.key] as LadderOperand | string | undefined
    if (typeof value === 'string') return [param.key, retype(value, dataType, param)]
    if (value === undefined || isBitGroup(value)) return [param.key, `${DATA_TYPES[dataType].defaultArea}0`]
    if (value.kind === 'device') return [param.key, { ...value, ref: retype(value.ref, dataType, param) }]
    return [param.key, dataType === 'real' ? value : { ...value, value: clampInt(value.value, min, max) }]
  })
  return { ...action, dataType, ...Object.fromEntries(fields) }
}

/** The instruction in a data type that may use the address, its own if possible; nothing when it has none. */
export function withTypeFor(action: LadderAction, param: ParamSpec, ref: string): LadderAction | undefined {
  const area = parseOperandAddress(ref)?.area ?? ''
  const fits = (dataType: DataType) => areasOf(dataType, param).includes(area)
  if (!param.dataType) return action
  if (param.dataType !== 'own') return fits(param.dataType) ? action : undefined
  if (fits(effectiveDataType(action))) return action
  const dataType = allowedDataTypes(action.type).find(fits)
  return dataType && withDataType(action, dataType)
}
