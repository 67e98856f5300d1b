// What the page tells about a selection: its place and its contents on one line.
import { counterRuleNote, counterShortNote } from '#plc/counter-notes.ts'
import { dialectEntry } from '#plc/dialects.ts'
import { getActionMnemonic } from '#plc/instructions/index.ts'
import { formatRange } from '#plc/instructions/visual.ts'
import { formatBitGroupOperand, formatOperand, isBitGroup } from '#plc/operands.ts'
import { findNode, findRung } from '#plc/rungs.ts'
import { fxTimerPresetLabel, siemensTimerBand, timerPresetOperand } from '#plc/timers-counters.ts'
import type { Dialect, LadderAction, LadderLogicNode, LadderOperand, PlcProgramDocument } from '#plc/types.ts'
import type { SelectedTarget, Selection } from './commands.ts'
import { findAction } from './selection.ts'

/**
 * Any other `op` of such a node reads as an inversion, the fallback in `describeCondition`.
 */
const RLO_TEXTS: Record<string, string> = { rise: '网络上升沿', fall: '网络下降沿' }

/**
 * Calls itself for the children: a series joins them with dots, a parallel group puts them in
 * brackets with bars between. So a group of X0 and X1 in series beside X2, all normally open,
 * reads 支路(NO X0 · NO X1 | NO X2). The brackets keep it clear where the group ends when more
 * elements follow.
 */
export function describeCondition(node: LadderLogicNode): string {
  switch (node.type) {
    case 'const':
      return node.value ? 'ALWAYS ON' : 'ALWAYS OFF'
    case 'contact':
      return `${node.op.toUpperCase()} ${node.ref}`
    case 'compare':
      return `[${node.op.toUpperCase()} ${formatOperand(node.left, '')} ${formatOperand(node.right, '')}]`
    case 'series':
      return node.children.map(describeCondition).join(' · ')
    case 'parallel':
      return `支路(${node.children.map(describeCondition).join(' | ')})`
    case 'rlo':
      return RLO_TEXTS[node.op] ?? '网络取反'
  }
}

/**
 * Siemens presets count steps of the timer's base, so they are shown multiplied: T37 with 5 gives
 * 5 * 100 = 500ms. The base comes from the timer's number and type, or is 100 where no band
 * matches. A preset held in a device is shown by its name, since its value is only known while the
 * program runs; any kind other than device and const counts as one step. The other dialects all
 * use the fx label.
 */
function timerPreset(action: LadderAction, dialect: Dialect): string {
  if (dialect !== 'siemens') return fxTimerPresetLabel(action)
  const base = siemensTimerBand(action.timer, action.type)?.baseMs ?? 100
  const preset = timerPresetOperand(action, base)
  if (preset.kind === 'device') return preset.ref
  return `${(preset.kind === 'const' ? preset.value : 1) * base}ms`
}

type Words = (action: LadderAction, dialect: Dialect) => string

/**
 * A plain string is taken as text that is ready to show; everything else, a missing value too,
 * goes to `formatOperand`.
 */
const operand = (value: LadderAction['source'], dialect: Dialect) =>
  typeof value === 'string' ? value : formatOperand(value as LadderOperand | undefined, dialect)
/**
 * A bit group is written with its size in front, as K4Y0 for 4 nibbles from Y0. A missing target
 * becomes an empty text, never "undefined", which `describeAction` can then drop.
 */
const targetOf = ({ target }: LadderAction) =>
  isBitGroup<string>(target) ? formatBitGroupOperand(target.nibbleCount, target.ref) : String(target ?? '')

const delayWords: Words = (action, dialect) => `${action.timer} ${timerPreset(action, dialect)}`
const bitWords: Words = ({ bit }) => String(bit)
const mathWords: Words = (action, dialect) =>
  `${operand(action.left, dialect)}, ${operand(action.right, dialect)} -> ${targetOf(action)}`
const changeWords: Words = (action, dialect) => `${operand(action.source, dialect)} -> ${targetOf(action)}`
const shiftWords: Words = (action, dialect) =>
  `${operand(action.source, dialect)} ${action.bits} -> ${targetOf(action)}`
/**
 * In fx these instructions write three bits in a row, starting at the target: M0 stands for M0~M2.
 */
const resultBits = (action: LadderAction) => formatRange(targetOf(action), 3)

/** What follows the mnemonic; other instructions show that alone. */
const WORDS: Record<string, Words> = {
  coil: targetOf,
  // The length is told only above 1: Q0 with 4 reads "Q0 N=4", with 1 or none just "Q0".
  coilRange: ({ start, length = 1 }) => (length > 1 ? `${start} N=${length}` : String(start)),
  sr: bitWords,
  rs: bitWords,
  ton: delayWords,
  tonr: delayWords,
  tof: delayWords,
  ctu: ({ counter, preset }, dialect) =>
    dialect === 'fx'
      ? `${counter} ${formatOperand(preset, dialect)} · ${counterShortNote(counter)}`
      : `${counter} PV=${formatOperand(preset, dialect)}`,
  mov: changeWords,
  add: mathWords,
  sub: mathWords,
  mul: mathWords,
  div: mathWords,
  mod: mathWords,
  min: mathWords,
  max: mathWords,
  abs: changeWords,
  neg: changeWords,
  inc: targetOf,
  dec: targetOf,
  // In fx the tested value comes first and the target widens to its three result bits: D0 against
  // 1 to 5 with target M0 reads "D0 K1~K5 -> M0~M2".
  between(action, dialect) {
    const range = `${operand(action.lower, dialect)}~${operand(action.upper, dialect)}`
    return dialect === 'fx'
      ? `${operand(action.value, dialect)} ${range} -> ${resultBits(action)}`
      : `${range} -> ${targetOf(action)}`
  },
  // Three result bits in fx cover every outcome, so no operator is shown there. The other dialects
  // have one target and put the operator between the operands; filtering closes the gap when `op`
  // is missing.
  cmp(action, dialect) {
    const [left, right] = [operand(action.left, dialect), operand(action.right, dialect)]
    return dialect === 'fx'
      ? `${left} ${right} -> ${resultBits(action)}`
      : [left, action.op?.toUpperCase(), right, '->', targetOf(action)].filter(Boolean).join(' ')
  },
  shl: shiftWords,
  shr: shiftWords,
  sft: ({ start, length, input }) => `${start} len=${length} in=${input}`,
  step: ({ current, next }) => `${current} -> ${next}`,
  stepInit: targetOf,
  stepEnd: targetOf,
  plsy: (action, dialect) =>
    `${operand(action.freq, dialect)}Hz ${operand(action.pulses, dialect)}p -> ${action.output}`,
  pls: ({ channel }) => String(channel),
}

/**
 * `Object.hasOwn` keeps a type such as "constructor" from finding what the table inherits from
 * `Object`. A type without an entry, such as itd, gives the mnemonic alone, and the filter avoids
 * a space at its end.
 */
export function describeAction(action: LadderAction, dialect: Dialect): string {
  const words = Object.hasOwn(WORDS, action.type) ? WORDS[action.type]!(action, dialect) : ''
  return [getActionMnemonic(dialect, action), words].filter(Boolean).join(' ')
}

/**
 * Goes from the narrowest match to the widest. Without a target, or with a rung that the document
 * doesn't have, it describes the whole document. An action or node that is no longer in its rung
 * falls through to the rung itself, so an outdated id still gives a valid selection.
 */
export function describeSelection(document: PlcProgramDocument, target: SelectedTarget | null): Selection {
  const { dialect, rungs, metadata } = document
  const rung = findRung(document, target?.rungId)
  if (!target || !rung) {
    const { title, subtitle } = dialectEntry(dialect)
    const hint = rungs.length ? '点击梯级、触点或动作开始编辑' : '当前工程为空，先新增梯级'
    return { kind: 'document', title: metadata.name, detail: `${title} · ${subtitle}`, metaLines: [hint] }
  }
  const rungId = rung.id
  // False for other kinds of target and empty for an unknown id; both go on to the next case.
  const action = target.kind === 'action' && findAction(rung, target.actionId)
  if (action) {
    const metaLines = [`位于 ${rung.title}`]
    if (dialect === 'fx' && action.type === 'ctu') metaLines.push(counterRuleNote(action.counter))
    const title = `动作 ${getActionMnemonic(dialect, action)}`
    return { kind: 'action', rungId, actionId: action.id, title, detail: describeAction(action, dialect), metaLines }
  }
  const node = 'nodeId' in target && findNode(rung, target.nodeId)
  if (node) {
    const detail = describeCondition(node)
    const place = { rungId, nodeId: node.id, detail }
    // The kind comes from the node that was found, not from the target: a target of kind "logic"
    // that names a contact is reported as a contact.
    return node.type === 'contact'
      ? { kind: 'contact', ...place, title: `触点 ${node.ref}`, metaLines: [`位于 ${rung.title}`] }
      : { kind: 'logic', ...place, title: `逻辑节点 ${node.id}`, metaLines: [`逻辑节点 · ${rung.title}`] }
  }
  // `||` and not `??`, so that an empty note also gives way to the number of actions.
  const note = rung.note || `包含 ${rung.actions.length} 个动作`
  return { kind: 'rung', rungId, title: rung.title, detail: describeCondition(rung.condition), metaLines: [note] }
}
