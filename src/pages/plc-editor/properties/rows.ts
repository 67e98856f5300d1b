// The property sheet as plain data: a row for everything that the selected element says.
import type { Selected } from '#pages/plc-editor/program/selected.ts'
import { counterShortNote } from '#plc/counter-notes.ts'
import { plainFormat } from '#plc/display.ts'
import { findInstructionDefinition, getActionMnemonic, hasFxDoubleForm } from '#plc/instructions/index.ts'
import { readOperand, toPresetOperand } from '#plc/operands.ts'
import { setFxDouble, stepActionNumber } from '#plc/param-edits.ts'
import { stepActionPreset } from '#plc/preset-edits.ts'
import { asCompared, realsOf } from '#plc/reals.ts'
import { counterDirectionRelay, isDelayTimer, timerPresetOperand } from '#plc/timers-counters.ts'
import type { Dialect, LadderAction, LadderCompare, PlcProgramDocument } from '#plc/types.ts'
import { actionContext, asContact, compareContext, contactContext, isEdge } from './keypad-contexts.ts'
import { FIRST_PULSE_SETUP, pulseRows } from './pulse-rows.ts'
import type { Row } from './row.ts'
import {
  baseOf,
  counterHint,
  counterPresetHint,
  counterPresetText,
  pinInputHint,
  timerHint,
  timerPresetText,
} from './timer-counter-texts.ts'

/**
 * The keys are the kinds that an operand can have, so a value's kind picks its tag directly.
 */
const TAGS = { const: '常量', bitGroup: '位组', device: '地址' } as const

const COMPARE_SIGNS: Readonly<Record<string, string>> = { gt: '>', ge: '>=', eq: '==', lt: '<', le: '<=', ne: '<>' }
/**
 * An operator without a sign is shown by its own name in capitals instead of leaving the row
 * blank.
 */
const compareSign = (op: string) => COMPARE_SIGNS[op] ?? op.toUpperCase()

/**
 * The first match wins. Contacts come first and include edges of the power, which asContact turns
 * into contacts with an empty address. A comparison passes through asCompared, so that its
 * operands are shown as the types in the document make them. The setup matters to 'pls' alone. A
 * selected rung, or an element that is gone, has neither node nor action and gives no rows.
 */
export function rowsOf(dialect: Dialect, { document, rung, node, action }: Selected, setup = FIRST_PULSE_SETUP): Row[] {
  const contact = asContact(node)
  if (contact) return contactRows(dialect, contact)
  if (node?.type === 'compare') return compareRows(document, asCompared(realsOf(document), node))
  if (action?.type === 'pls') return pulseRows(rung.id, action, setup)
  return action ? actionRows(dialect, rung.id, action) : []
}

function contactRows(dialect: Dialect, contact: { op: string; ref: string }): Row[] {
  const keypad = contactContext(dialect, contact)
  const row: Row = { label: '地址', text: keypad.value || '无地址', keypad }
  // Only an edge may stand without an address, as allowEmpty in its keypad context says, so only
  // an edge that has one gets the button to clear it.
  return isEdge(contact.op) && contact.ref
    ? [row, { label: '', button: { text: '清空地址', does: 'clearAddress' } }]
    : [row]
}

/**
 * Expects a node that has been through asCompared. The whole document goes along because the
 * keypad for one side takes its constant type from the other side: next to a real, a real may be
 * typed.
 */
const compareRows = (document: PlcProgramDocument, node: LadderCompare): Row[] => [
  { label: '比较符', text: compareSign(node.op), button: { text: '切换', does: 'nextCompare' } },
  ...(['left', 'right'] as const).map((side, at) => {
    const label = `比较值${at + 1}`
    const text = plainFormat(document.dialect).formatOperand(node[side])
    return { label, text, tag: TAGS[node[side].kind], keypad: compareContext(document, node, side, label) }
  }),
]

type Labels = Partial<Record<keyof LadderAction, string>>
/**
 * Gives every type in the list the same labels: 'sr rs' becomes one entry for 'sr' and one for
 * 'rs'. The order of the keys in the labels is the order of the rows, so moving a key moves its
 * row.
 */
const named = (types: string, labels: Labels) => types.split(' ').map((type) => [type, labels] as const)
const math = (types: string, left: string, right: string) => named(types, { left, right, target: '目标' })

/** What a value is called, in the order of the rows. Others bear the name that the instruction gives them. */
const LABELS: Readonly<Record<string, Labels>> = Object.fromEntries([
  ...named('mov cml inv', { source: '源', target: '目标' }),
  ...named('bmov fmov blkmov', { source: '源', target: '目标', count: '点数' }),
  ...named('xch', { first: '软元件1', second: '软元件2' }),
  ...math('add', '被加数', '加数'),
  ...math('sub', '被减数', '减数'),
  ...math('mul', '被乘数', '乘数'),
  ...math('div mod', '被除数', '除数'),
  ...math('min max', '值1', '值2'),
  ...math('wand wor wxor', '数据1', '数据2'),
  ...named('abs neg bcd bin itd dti bcdi ibcd round trunc', { target: '地址', source: '源' }),
  ...named('inc dec swap', { target: '目标' }),
  ...named('cmp', { target: '地址', left: '比较值1', right: '比较值2' }),
  ...named('between', { target: '地址', value: '检测值', lower: '下限', upper: '上限' }),
  ...named('shl shr srol sror', { target: '地址', source: '源', bits: '位移数' }),
  ...named('rol ror', { target: '地址', bits: '旋转位数' }),
  ...named('sfl sfr', { target: '地址', bits: '移位位数' }),
  ...named('wsfl wsfr', { source: '源', target: '目标', length: '块长度 n1', shiftWords: '移位字数 n2' }),
  ...named('sft sftr', { start: '起始', input: '输入', length: '长度 N1', shiftCount: '每次移位 N2' }),
  ...named('plsy', { freq: '频率 S1', pulses: '脉冲数 S2', output: '输出 D' }),
  ...named('coil', { target: '地址' }),
  ...named('stepInit stepEnd', { target: '目标步' }),
  ...named('sr rs', { bit: '地址' }),
  ...named('coilRange', { start: '地址', length: 'N' }),
  ...named('step', { current: '当前步', next: '下一步', priority: '优先级' }),
])

/**
 * Timers and counters have layouts of their own and leave early. Counters take the pin hint along
 * to put it right below their address; the instructions after them carry it as the last row.
 */
function actionRows(dialect: Dialect, rungId: string, action: LadderAction): Row[] {
  const pins = pinInputHint(dialect, action)
  const pinRow = pins ? [{ label: '', hint: pins }] : []
  if (isDelayTimer(action.type)) return timerRows(dialect, rungId, action)
  if (counterPresets.has(action.type)) return counterRows(dialect, rungId, action, pinRow)
  const rows = fieldRows(dialect, rungId, action)
  // splice also takes the address row out of the rest, so it is not listed twice. The width row
  // then goes below it. Where the first row bears another label, as '被加数' for 'add', the width row
  // leads.
  const first = rows[0]?.label === '地址' ? rows.splice(0, 1) : []
  return [...first, ...widthRow(dialect, rungId, action), ...rows, ...pinRow]
}

/**
 * Shared with summaryOf, so the sheet and the one-line summary agree on what a counter is.
 */
const counterPresets = new Set(['ctu', 'ctd', 'ctud'])

function fieldRows(dialect: Dialect, rungId: string, action: LadderAction): Row[] {
  const definition = findInstructionDefinition(action.type)
  const params = definition?.params ?? []
  const labels = LABELS[action.type] ?? {}
  // Labelled keys come first, then other addresses, then the parameters. The Set below keeps the
  // first place of a key that occurs in more than one of them, so it gets a single row.
  const keys = [...Object.keys(labels), ...(definition?.otherAddresses ?? []), ...params.map(({ key }) => key)]
  return [...new Set(keys as (keyof LadderAction)[])].flatMap((key) => {
    const param = params.find((one) => one.key === key)
    // The label from the table above wins over the one of the instruction, and '地址' serves keys
    // that have neither.
    const label = labels[key] ?? param?.label ?? '地址'
    // The Siemens shift register moves by one bit.
    if (key === 'shiftCount' && dialect === 'siemens') return []
    // Counts get stepping buttons and no keypad. An unset one shows its lowest permitted value, or
    // 0 if the parameter names none.
    if (param?.kind === 'bitCount' || param?.kind === 'preset') {
      return {
        label,
        text: String(action[key] ?? param.min ?? 0),
        steps: {
          less: '-1',
          more: '+1',
          idle: false,
          // Takes the step first and the document later, so the row can be built without changing
          // anything. Every edit returns the document to go on with.
          edit: (step) => (document) => stepActionNumber(document, rungId, action.id, key, step),
        },
      } satisfies Row
    }
    // A key that is no parameter is optional and is left out while unset. An unset parameter still
    // gets its row, since the keypad there is how it is filled in.
    if (!param && action[key] === undefined) return []
    const value = readOperand<string>(action[key] ?? '')
    const text = plainFormat(dialect).formatOperand(value)
    return { label, text, tag: TAGS[value.kind], keypad: actionContext(dialect, action, key, label) } satisfies Row
  })
}

function widthRow(dialect: Dialect, rungId: string, action: LadderAction): Row[] {
  if (dialect !== 'fx' || !hasFxDoubleForm(action.type)) return []
  // fxDouble may be missing. Comparing with true first makes that count as 16-bit: undefined gives
  // false, which equals the false of the first option.
  const option = (text: string, double: boolean) => ({
    text,
    on: (action.fxDouble === true) === double,
    edit: (document: PlcProgramDocument) => setFxDouble(document, rungId, action.id, double),
  })
  return [{ label: '位宽', options: [option('16位', false), option('32位 D', true)] }]
}

function timerRows(dialect: Dialect, rungId: string, action: LadderAction): Row[] {
  const base = baseOf(dialect, action)
  const step = dialect === 'fx' ? 'K1' : `${base}ms`
  // The keypad below receives a copy of the action with this resolved preset, so it opens with the
  // same operand that decides whether stepping is idle. An address has no number to step.
  const preset = timerPresetOperand(action, base)
  return [
    { ...addressRow(dialect, action, 'timer'), hint: timerHint(dialect, action) },
    { label: '时基', text: `${base}ms / K1`, hint: `按 ${action.timer} 编号段固定` },
    {
      label: '预置',
      text: timerPresetText(dialect, action),
      steps: {
        less: `-${step}`,
        more: `+${step}`,
        idle: preset.kind === 'device',
        // The amount is in milliseconds, also where the button reads K1: with a base of 100 ms a
        // tap up passes 100, which is one count.
        edit: (way) => (document) => stepActionPreset(document, rungId, action.id, way * base),
      },
      keypad: actionContext(dialect, { ...action, preset }, 'preset', '预置'),
      hint: '点数值可直接输入 K 计数值（presetMs = K × 时基）',
    },
  ]
}

function counterRows(dialect: Dialect, rungId: string, action: LadderAction, pinRow: Row[]): Row[] {
  const preset = toPresetOperand(action.preset)
  // The direction row exists for FX alone and only for counters with a relay. C200 has relay 8200,
  // so its button offers to add a rung that drives M8200.
  const relay = dialect === 'fx' ? counterDirectionRelay(action.counter) : null
  const addDirection = '插入方向控制'
  return [
    { ...addressRow(dialect, action, 'counter'), hint: counterHint(dialect, action) },
    ...pinRow,
    {
      label: '预置',
      text: counterPresetText(dialect, action),
      steps: {
        less: '-1',
        more: '+1',
        idle: preset.kind === 'device',
        // Counters have no time base, so the bare step goes to the function that takes
        // milliseconds for timers.
        edit: (way) => (document) => stepActionPreset(document, rungId, action.id, way),
      },
      keypad: actionContext(dialect, { ...action, preset }, 'preset', '预置'),
      hint: counterPresetHint(dialect, action),
    },
    ...(relay
      ? [
          {
            label: '方向',
            text: '增/减',
            button: { text: addDirection, does: 'addDirection' as const },
            hint: `32 位增减计数器：方向由 M${relay} 控制（M${relay}=ON 减计数 / OFF 增计数）。点"${addDirection}"会加一条驱动 M${relay} 的梯级，再接你的条件。`,
          },
        ]
      : []),
  ]
}

/**
 * The text is the stored address as it is, without formatting. While no address is set the row has
 * no text, but its keypad can still be opened.
 */
const addressRow = (dialect: Dialect, action: LadderAction, key: 'timer' | 'counter'): Row => ({
  label: '地址',
  text: action[key],
  keypad: actionContext(dialect, action, key, '地址'),
})

/** The element in one line. */
export function summaryOf(dialect: Dialect, { document, node, action }: Selected): string {
  const { formatDeviceRef, formatOperand } = plainFormat(dialect)
  const contact = asContact(node)
  if (contact) return `触点 ${formatDeviceRef(contact.ref) || '无地址'} · ${contact.op.toUpperCase()}`
  if (node?.type === 'compare') {
    // Read through asCompared as in rowsOf, so the summary and the rows show the same operands.
    const { op, left, right } = asCompared(realsOf(document), node)
    return `比较触点 [${compareSign(op)} ${formatOperand(left)} ${formatOperand(right)}]`
  }
  // Nothing to describe for a selected rung or an element that has gone.
  if (!action) return ''
  const mnemonic = getActionMnemonic(dialect, action)
  if (action.type === 'coil') return `${mnemonic} ${formatDeviceRef(String(action.target ?? ''))}`
  if (isDelayTimer(action.type)) return `${mnemonic} ${action.timer} · ${timerPresetText(dialect, action)}`
  // The counter text below relies on timers, coils and all other actions having returned by now.
  if (!counterPresets.has(action.type)) return `动作 ${mnemonic}`
  const counter = `${mnemonic} ${action.counter} · ${counterPresetText(dialect, action)}`
  return dialect === 'fx' ? `${counter} · ${counterShortNote(action.counter)}` : counter
}
