// How single instructions are written for real programming tools. The rows of the instruction catalogue hold these
// forms; most are plain templates, in which {target} stands for that operand of the action.
import { byteAreaWidth } from '#plc/data-types.ts'
import { toPresetOperand } from '#plc/operands.ts'
import { effectiveTimeBase, isFx32BitCounter, timerPresetOperand } from '#plc/timers-counters.ts'
import type { DataType, Dialect, LadderAction, LadderLogicNode } from '#plc/types.ts'
import type { DevicePart } from './melsec-devices.ts'

/** What an action needs to know to write itself. */
interface StatementContext {
  /** An operand as the target writes it. */
  operand: (value: unknown) => string
  /**
   * A timer or counter has a contact, a coil and a value, each with a name of its own. Where a helper bit stands for
   * the contact, `expiry` still is the timer's own one.
   */
  device: (address: unknown, part?: DevicePart) => string
}
export interface StructuredTextContext extends StatementContext {
  dialect: string
  /** The power that reaches the action, as an expression. */
  power: string
  /** What feeds a side input. */
  pin: (name: string) => string | undefined
  /** The helper bit that is the contact of a timer which the target doesn't have. */
  timerBit: (timer: unknown) => string | undefined
}
export interface StatementListContext extends StatementContext {
  dataType: DataType
  /** The lines that load a side input on the stack. */
  pin: (name: string) => string[]
}

export type StatementForm<Context> = string | readonly string[] | ((action: LadderAction, context: Context) => string[])

export interface SourceForms {
  /** For the FX family, in MELSEC's Structured Text. A template without {power} is done only while there is power. */
  structuredText?: StatementForm<StructuredTextContext>
  /** For Siemens. Runs with the power on top of the stack. {size} is B, W, D or R, {math} is I, D or R. */
  statementList?: StatementForm<StatementListContext>
  /**
   * Instead: simpler actions that do the same while `when` holds too. With `atScanEnd` they run after all rungs, the
   * lowest number first.
   */
  becomes?: (
    action: LadderAction,
    dialect: Dialect,
  ) => { when: LadderLogicNode[]; actions: LadderAction[]; atScanEnd?: number }
}

const PLACE = /\{(\w+)(?:=(\d+)|:(\w+)|\|(\w+))?\}/g
/**
 * Fills a template: {target} is that operand, {channel=0} has a value when the action has none, {target:U} names the type
 * that a word is read as, {MOV|DMOV} has a name for 32 bits.
 */
export const fillTemplate = (
  template: string,
  double: boolean,
  place: (name: string, missing?: number, type?: string) => string,
) =>
  template.replace(PLACE, (_, name: string, missing?: string, type?: string, doubleName?: string) =>
    doubleName ? (double ? doubleName : name) : place(name, missing === undefined ? undefined : Number(missing), type),
  )

export const whilePowered = (power: string, ...statements: string[]) =>
  power === 'TRUE' ? statements : [`IF ${power} THEN ${statements.join(' ')} END_IF;`]
export const negated = (expression: string) => (/^\w+$/.test(expression) ? `NOT ${expression}` : `NOT (${expression})`)

// Coils

const coilOp = ({ op }: LadderAction) => String(op ?? 'out').toUpperCase()

export const coilForms: SourceForms = {
  structuredText(action, { power, device, timerBit }) {
    const target = device(action.target, 'value')
    const op = coilOp(action)
    if (op !== 'SET' && op !== 'RST') return [`${target} := ${power};`]
    const bit = timerBit(action.target)
    return [target, ...(bit ? [bit] : [])].map((name) => `${op}(${power}, ${name});`)
  },
  statementList(action, { device }) {
    const op = coilOp(action)
    const target = device(action.target)
    return [op === 'SET' ? `S ${target}, 1` : op === 'RST' ? `R ${target}, 1` : `= ${target}`]
  },
}
export const coilRangeForms: SourceForms = {
  statementList: (action, { device }) => [
    `${coilOp(action) === 'RST' ? 'R' : 'S'} ${device(action.start)}, ${Number(action.length) || 1}`,
  ],
}
/** The target's ladder has these two as boxes, its statement list only their logic. */
export const setDominantForms: SourceForms = {
  statementList: ({ bit }, { device, pin }) => [...pin('R'), 'NOT', `A ${device(bit)}`, 'OLD', `= ${device(bit)}`],
}
export const resetDominantForms: SourceForms = {
  statementList: ({ bit }, { device, pin }) => [`O ${device(bit)}`, ...pin('R1'), 'NOT', 'ALD', `= ${device(bit)}`],
}

// Timers

const TIMER_CALLS = [
  { baseMs: 100, call: 'OUT_T' },
  { baseMs: 10, call: 'OUTH' },
  { baseMs: 1, call: 'OUTHS' },
]
/** The target counts in three time bases; a timer with another one counts several of them. */
function timerCall(action: LadderAction, power: string, { operand, device }: StructuredTextContext): string {
  const { timer, type, timeBaseMs } = action
  const base = effectiveTimeBase(timer, type, 'fx', timeBaseMs)
  const preset = timerPresetOperand(action, base)
  const { call, baseMs } = TIMER_CALLS.find((row) => base % row.baseMs === 0) ?? TIMER_CALLS.at(-1)!
  const count = operand(preset)
  return `${call}(${power}, ${device(timer, 'coil')}, ${base === baseMs ? count : `${count} * ${base / baseMs}`});`
}

const delayList =
  (name: string): StatementForm<StatementListContext> =>
  (action, { operand, device }) => {
    const { timer, type, timeBaseMs } = action
    const preset = timerPresetOperand(action, effectiveTimeBase(timer, type, 'siemens', timeBaseMs))
    return [`${name} ${device(timer)}, ${operand(preset)}`]
  }

export const delayForms = (name: 'TON' | 'TONR'): SourceForms => ({
  structuredText: (action, context) => [timerCall(action, context.power, context)],
  statementList: delayList(name),
})
/** The FX family has no such timer: an on-delay timer measures how long the helper bit outlives the power. */
export const offDelayForms: SourceForms = {
  structuredText(action, context) {
    const { power, device, timerBit } = context
    const bit = timerBit(action.timer)
    const running = `${bit} AND ${negated(power)}`
    return [
      `SET(${power}, ${bit});`,
      timerCall(action, running, context),
      `RST(${device(action.timer, 'expiry')}, ${bit});`,
    ]
  },
  statementList: delayList('TOF'),
}
export const pulseTimerForms: SourceForms = {
  structuredText(action, context) {
    const { power, device, timerBit } = context
    const bit = timerBit(action.timer)!
    return [
      `SET(MEP(${power}), ${bit});`,
      timerCall(action, bit, context),
      `RST(${device(action.timer, 'expiry')}, ${bit});`,
    ]
  },
}
export const summingTimerForms: SourceForms = {
  structuredText: (action, context) => [
    timerCall(action, context.power, context),
    `RST(${context.device(action.reset, 'contact')}, ${context.device(action.timer, 'value')});`,
  ],
}

// Counters

export const counterForms = (name: string, pins: readonly string[]): SourceForms => ({
  structuredText({ counter, preset, reset }, { power, pin, operand, device }) {
    const limit = operand(toPresetOperand(preset))
    const value = device(counter, 'value')
    const resets = [pin('R'), reset && device(reset, 'contact')].filter(Boolean)
    return [
      isFx32BitCounter(counter)
        ? `UDCNTF(${power}, ${limit}, ${value});`
        : `OUT_C(${power}, ${device(counter, 'coil')}, ${limit});`,
      ...resets.map((condition) => `RST(${condition}, ${value});`),
    ]
  },
  statementList: ({ counter, preset }, { pin, operand, device }) => [
    ...pins.flatMap(pin),
    `${name} ${device(counter)}, ${operand(toPresetOperand(preset))}`,
  ],
})

// Arithmetic

/** The bytes that a Siemens address covers, to see whether two of them overlap. */
function bytesOf(text: string): { memory: string; from: number; to: number } | undefined {
  const [, area = '', index] = /^([A-Z]+)(\d+)$/.exec(text) ?? []
  const width = byteAreaWidth(area)
  return width ? { memory: area.slice(0, -1), from: Number(index), to: Number(index) + width } : undefined
}
function overlap(left: string, right: string): boolean {
  const [a, b] = [bytesOf(left), bytesOf(right)]
  return !!a && !!b && a.memory === b.memory && a.from < b.to && b.from < a.to
}

const MOVE_SIZES: Readonly<Record<DataType, string>> = {
  byte: 'B',
  word: 'W',
  int: 'W',
  dword: 'D',
  dint: 'D',
  real: 'R',
}
const MATH_SIZES: Readonly<Record<DataType, string>> = {
  byte: 'I',
  word: 'I',
  int: 'I',
  dword: 'D',
  dint: 'D',
  real: 'R',
}
export const sizeLetters = (dataType: DataType) => ({ size: MOVE_SIZES[dataType], math: MATH_SIZES[dataType] })

/** Two-operand arithmetic: the first operand is moved to the target, unless that would destroy the second. */
const arithmeticList =
  (operator: string): StatementForm<StatementListContext> =>
  ({ left, right, target }, { operand, dataType }) => {
    const [first, second, result] = [operand(left), operand(right), operand(target)]
    const { size, math } = sizeLetters(dataType)
    const sum = overlap(second, result) ? 'AC0' : result
    return [
      ...(first === sum ? [] : [`MOV${size} ${first}, ${sum}`]),
      `${operator}${math} ${second}, ${sum}`,
      ...(sum === result ? [] : [`MOV${size} ${sum}, ${result}`]),
    ]
  }
export const arithmeticForms = (operator: '+' | '-' | '*' | '/'): SourceForms => ({
  structuredText: `{target} := {left} ${operator} {right};`,
  statementList: arithmeticList(operator),
})

const wordAfter = (word: string) => word.replace(/\d+$/, (digits) => String(Number(digits) + 1))

/** In FX a product fills two words. */
export const multiplyForms: SourceForms = {
  ...arithmeticForms('*'),
  structuredText({ left, right, target }, { dialect, power, operand }) {
    const [first, second, result] = [operand(left), operand(right), operand(target)]
    if (dialect !== 'fx') return whilePowered(power, `${result} := ${first} * ${second};`)
    return whilePowered(power, `${result}:D := INT_TO_DINT(${first}) * INT_TO_DINT(${second});`)
  },
}
/** In FX the remainder stands in the word after the quotient. Neither may be written while it is still needed. */
export const divideForms: SourceForms = {
  ...arithmeticForms('/'),
  structuredText({ left, right, target }, { dialect, power, operand }) {
    const [first, second, quotient] = [operand(left), operand(right), operand(target)]
    const divide = `${quotient} := ${first} / ${second};`
    if (dialect !== 'fx') return whilePowered(power, divide)
    const remainder = wordAfter(quotient)
    const rest = `${remainder} := ${first} MOD ${second};`
    const reads = (word: string) => first === word || second === word
    if (!reads(remainder)) return whilePowered(power, rest, divide)
    if (!reads(quotient)) return whilePowered(power, divide, rest)
    const both = `INT_TO_DINT(${first} MOD ${second}) * 65536 + (INT_TO_DINT(${first} / ${second}) + 65536) MOD 65536`
    return whilePowered(power, `${quotient}:D := ${both};`)
  },
}

/** The bit shift register of the target moves 64 bits at most: longer ones are moved from the top, piece by piece. */
const MAX_SHIFT_BITS = 64
export const shiftRegisterForms = (call: 'SFTL' | 'SFTR'): SourceForms => ({
  structuredText: `${call}({power}, {input}, {length}, {shiftCount=1}, {start});`,
  statementList({ input, start, length }, { device }) {
    const lines: string[] = []
    const count = Math.max(1, Math.trunc(Number(length)) || 1)
    const bit = (offset: number) => bitAfter(device(start), offset)
    for (let from = Math.floor((count - 1) / MAX_SHIFT_BITS) * MAX_SHIFT_BITS; from >= 0; from -= MAX_SHIFT_BITS) {
      const data = from ? bit(from - 1) : device(input)
      lines.push(`SHRB ${data}, ${bit(from)}, ${Math.min(MAX_SHIFT_BITS, count - from)}`)
    }
    return lines
  },
})
function bitAfter(address: string, offset: number): string {
  const [, area, byte, bit] = /^([A-Z]+)(\d+)\.(\d)$/.exec(address) ?? []
  if (!area) return address
  const index = Number(byte) * 8 + Number(bit) + offset
  return `${area}${Math.floor(index / 8)}.${index % 8}`
}

// Steps: their markers are ordinary bits.

const coil = (op: 'set' | 'rst', target: unknown): LadderAction => ({
  id: '',
  type: 'coil',
  op,
  target: target as string,
})
export const stepForms: SourceForms = {
  becomes: ({ current, next, priority }) => ({
    when: [{ id: '', type: 'contact', op: 'no', ref: current! }],
    actions: [coil('set', next), coil('rst', current)],
    atScanEnd: Number(priority) || 0,
  }),
}

export const stepInitForms: SourceForms = {
  becomes({ target }, dialect) {
    const rises: LadderLogicNode = { id: '', type: 'rlo', op: 'rise' }
    // Siemens devices see no edge in their first scan, in which most sequences begin.
    const children: LadderLogicNode[] = [rises, { id: '', type: 'contact', op: 'no', ref: 'SM1' }]
    const when = dialect === 'siemens' ? ({ id: '', type: 'parallel', children } as const) : rises
    return { when: [when], actions: [coil('set', target)] }
  },
}
export const stepEndForms: SourceForms = {
  becomes: ({ target }) => ({ when: [], actions: [coil('rst', target)] }),
}
