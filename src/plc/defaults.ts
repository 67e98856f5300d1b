// New elements, on the next addresses that the program doesn't use yet.
import { formatOperandAddress, parseOperandAddress } from './address.ts'
import { byteAreaWidth } from './data-types.ts'
import { defaultWordArea, dialectAddressProfile } from './dialects.ts'
import { makeNodeId } from './ids.ts'
import { getInstructionDefinition } from './instructions/index.ts'
import { nextFreeDeviceIndex } from './references.ts'
import type {
  DataType,
  LadderAction,
  LadderCompare,
  LadderContact,
  LadderRung,
  PlcProgramDocument,
  RloNode,
} from './types.ts'

/**
 * Only the id is needed, as the stem of the new element's id.
 */
type Owner = Pick<LadderRung, 'id'>

export function makeDefaultContact(document: PlcProgramDocument, rung: Owner, op = 'no'): LadderContact {
  const { input } = dialectAddressProfile(document.dialect)
  const ref = formatOperandAddress(input, nextFreeDeviceIndex(document, input))
  return { id: makeNodeId('contact', rung.id), type: 'contact', op, ref }
}

/**
 * Compares two neighbouring words of the dialect's default area for equality.
 */
export function makeDefaultCompare(document: PlcProgramDocument, rung: Owner): LadderCompare {
  const area = defaultWordArea(document.dialect)
  const index = nextFreeDeviceIndex(document, area)
  // The second operand starts behind the bytes of the first, or they would overlap: VW0 is
  // followed by VW2. Areas without a byte width, such as D, count in whole registers, so D0 is
  // followed by D1.
  const next = index + (byteAreaWidth(area) ?? 1)
  return {
    id: makeNodeId('compare', rung.id),
    type: 'compare',
    op: 'eq',
    left: { kind: 'device', ref: `${area}${index}` },
    right: { kind: 'device', ref: `${area}${next}` },
  }
}

export const makeRloNode = (owner: string, op: string): RloNode => ({ id: makeNodeId('rlo', owner), type: 'rlo', op })

export const makeMoveConst = (id: string, dataType: DataType, value: number, target: string): LadderAction => ({
  id,
  type: 'mov',
  dataType,
  source: { kind: 'const', value },
  target,
})

/** `kept`: the timer or counter whose place it takes. Its number is used elsewhere in the program. */
export function createDefaultAction(
  document: PlcProgramDocument,
  rung: Owner,
  type: string,
  kept?: string,
): LadderAction {
  const { dialect } = document
  const definition = getInstructionDefinition(type, dialect)
  // There is no general action to fall back on, so a type that the dialect lacks ends here.
  if (!definition) throw new Error(`[default-actions] 未注册的默认动作工厂: ${type}:${dialect}`)
  // An instruction that asks twice must not get the same address for both operands.
  const given: string[] = []
  const nextRef = (area: string, start = 0, end?: number) => {
    // The kept address answers only requests for its own area: T5 is returned for T, while a
    // request for C still searches.
    if (kept && parseOperandAddress(kept)?.area === area) return kept
    const ref = formatOperandAddress(area, nextFreeDeviceIndex(document, area, start, end, given))
    // The document doesn't contain the new action yet, so its search alone would find the same
    // free address again. The list lives for this one call.
    given.push(ref)
    return ref
  }
  return definition.createDefault({
    dialect,
    document,
    kept,
    nextRef,
    nextWordRef: (area = defaultWordArea(dialect)) => nextRef(area),
    nextId: (prefix) => makeNodeId(prefix, rung.id),
  })
}
