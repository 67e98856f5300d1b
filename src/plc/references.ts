// Which devices a program uses, and which are still free.
import { parseOperandAddress } from './address.ts'
import { byteAreaWidth } from './data-types.ts'
import { dialectProfile, FIRST_SPECIAL } from './dialects.ts'
import { findInstructionDefinition, type ParamSpec } from './instructions/index.ts'
import { bitGroupSize, isBitGroup, readOperand } from './operands.ts'
import { allActions } from './rungs.ts'
import { isFx32BitCounter, type NumberedDevice } from './timers-counters.ts'
import type { ActionOf, LadderAction, LadderLogicNode, LadderRung, PlcProgramDocument } from './types.ts'

export interface DeviceUse<Ref> {
  ref: Ref
  /** How many devices are taken from there upward, and how many of them hold one value. */
  count: number
  perValue: 1 | 2
  written: boolean
}

/** How many devices an operand takes from its address upward. */
export function spanOf(action: object, span: ParamSpec['span'], dialect: string): number {
  if (span === undefined) return 1
  if (typeof span === 'number') return span
  if (typeof span === 'object') return span[dialectProfile(dialect).dialect]
  const value = (action as Record<string, unknown>)[span]
  const count = typeof value === 'object' ? (value as { value?: unknown } | null)?.value : value
  return Math.max(1, Math.trunc(Number(count)) || 1)
}

/** Every address of an action, in the order of its parameters. A callback, because whole programs are read on each edit. */
function visitDevices<Ref>(
  action: ActionOf<Ref>,
  dialect: string,
  visit: (ref: Ref, count: number, written: boolean, perValue: 1 | 2) => void,
) {
  const definition = findInstructionDefinition(action.type)
  if (!definition) return
  const fields = action as unknown as Record<string, unknown>
  const isLongCounter = dialect !== 'siemens' && isFx32BitCounter(fields.counter as NumberedDevice)
  for (const { key, kind, areaKind, role, span, fxLong } of definition.params) {
    const value = fields[key] as { kind?: string; ref?: Ref } | undefined
    const written = role === 'write'
    if (!value) continue
    const words = isLongCounter || (dialect === 'fx' && (action.fxDouble || fxLong)) ? 2 : 1
    if (isBitGroup<Ref>(value)) visit(value.ref, bitGroupSize(value), written, 1)
    else if (kind === 'numericOperand') {
      if (value.kind === 'device') visit(value.ref!, words, written, words)
    } else if (kind === 'deviceRef' || kind === 'movTarget') {
      const perValue = areaKind === 'word' ? words : 1
      visit(value as Ref, spanOf(action, span, dialect) * perValue, written, perValue)
    }
  }
  for (const key of definition.otherAddresses) {
    if (fields[key]) visit(fields[key] as Ref, 1, key === definition.primary, 1)
  }
}

export function actionDevices<Ref>(action: ActionOf<Ref>, dialect: string): DeviceUse<Ref>[] {
  const uses: DeviceUse<Ref>[] = []
  visitDevices(action, dialect, (ref, count, written, perValue) => uses.push({ ref, count, written, perValue }))
  return uses
}

function pushNonEmptyText(list: string[], value: unknown) {
  if (typeof value === 'string' && value.trim()) list.push(value)
}

function collectActionRefs(action: LadderAction, list: string[]) {
  for (const { ref } of actionDevices(action, 'fx')) pushNonEmptyText(list, ref)
}

/** Every address that a condition looks at, and how many devices from there upward: a group has several bits. */
export function visitConditionDevices(node: LadderLogicNode, visit: (ref: string, count: number) => void) {
  if (node.type === 'contact') visit(node.ref, 1)
  else if (node.type === 'compare') {
    for (const side of [node.left, node.right]) {
      const operand = readOperand<string>(side)
      if (operand.kind === 'const' || typeof operand.ref !== 'string') continue
      visit(operand.ref, operand.kind === 'bitGroup' ? bitGroupSize(operand) : 1)
    }
  } else if (node.type === 'series' || node.type === 'parallel') {
    for (const child of node.children) visitConditionDevices(child, visit)
  }
}

const collectConditionRefs = (node: LadderLogicNode, list: string[]) =>
  visitConditionDevices(node, (ref) => list.push(ref))

export function collectRungRefs(rung: LadderRung, list: string[] = []): string[] {
  collectConditionRefs(rung.condition, list)
  for (const action of rung.actions) collectActionRefs(action, list)
  for (const branch of rung.outputBranches ?? []) {
    if (branch.extraCondition) collectConditionRefs(branch.extraCondition, list)
    for (const action of branch.actions) collectActionRefs(action, list)
  }
  return list
}

export function collectDocumentRefs(document: PlcProgramDocument): string[] {
  const refs: string[] = []
  for (const rung of document.rungs) collectRungRefs(rung, refs)
  return refs
}

/** A stretch of memory: in Siemens in bits, because bytes, words and double words lie over them. */
interface Stretch {
  memory: string
  from: number
  to: number
}

function stretchOf(text: string, count: number, siemens: boolean): Stretch | undefined {
  const ref = parseOperandAddress(text)
  if (!ref) return undefined
  const width = siemens ? byteAreaWidth(ref.area) : undefined
  return width
    ? { memory: ref.area.slice(0, -1), from: 8 * ref.index, to: 8 * (ref.index + width * count) }
    : { memory: ref.area, from: ref.index, to: ref.index + count }
}

function usedStretches({ dialect, rungs }: PlcProgramDocument, memory: string, taken: readonly string[]): Stretch[] {
  const used: Stretch[] = []
  // Most addresses lie elsewhere and needn't be parsed.
  const initial = memory.toLowerCase().charCodeAt(0)
  const add = (text: unknown, count: number) => {
    if (typeof text !== 'string' || (text.trimStart().charCodeAt(0) | 32) !== initial) return
    const stretch = stretchOf(text, count, dialect === 'siemens')
    if (stretch?.memory === memory) used.push(stretch)
  }
  for (const ref of taken) add(ref, 1)
  for (const rung of rungs) {
    visitConditionDevices(rung.condition, add)
    for (const { extraCondition } of rung.outputBranches ?? []) {
      if (extraCondition) visitConditionDevices(extraCondition, add)
    }
    for (const action of allActions(rung)) visitDevices(action, dialect, add)
  }
  return used
}

/** Of the FX family. Above lie special relays and registers, timers that keep their time, and high-speed counters. */
const LAST_ORDINARY: Readonly<Record<string, number>> = { M: FIRST_SPECIAL - 1, D: FIRST_SPECIAL - 1, T: 245, C: 234 }

/** The highest index that a new element may take. */
function lastIndex(dialect: string, area: string): number {
  const bound = dialectProfile(dialect).deviceBounds[area] ?? Number.MAX_SAFE_INTEGER
  return dialect === 'siemens' ? bound : Math.min(bound, LAST_ORDINARY[area] ?? bound)
}

/**
 * The next index of an area that nothing in the program uses. With an end, the first gap up to it, or the end itself;
 * without one, the index after the highest in use. Siemens bytes and words step by their width.
 * `taken`: addresses that are given away already but don't stand in the document yet.
 */
export function nextFreeDeviceIndex(
  document: PlcProgramDocument,
  area: string,
  start = 0,
  end?: number,
  taken: readonly string[] = [],
): number {
  const width = document.dialect === 'siemens' ? byteAreaWidth(area) : undefined
  const memory = width ? area.slice(0, -1) : area
  const step = width ?? 1
  const perIndex = width ? 8 : 1
  const last = end ?? lastIndex(document.dialect, area)
  const indexAfter = (position: number) => Math.max(start, Math.ceil(position / (perIndex * step)) * step)
  const used = usedStretches(document, memory, taken).filter(({ from }) => from < (last + step) * perIndex)

  const next = indexAfter(used.reduce((highest, { to }) => Math.max(highest, to), 0))
  if (end === undefined && next <= last) return next
  let index = start
  for (const { from, to } of used.sort((a, b) => a.from - b.from)) {
    if (from >= (index + step) * perIndex) break
    index = Math.max(index, indexAfter(to))
  }
  return Math.min(index, last)
}
