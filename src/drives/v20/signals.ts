import type { AnalogSignal } from '#drives/analog-signal.ts'
import type { Direction } from '#drives/direction.ts'
import { choiceIn, numberIn, type Values } from './catalogue.ts'

/** What a digital input does, as P0701 to P0704 number it. The other functions of their list do nothing here. */
export const FUNCTION = {
  on: 1,
  onReverse: 2,
  off2: 3,
  off3: 4,
  acknowledge: 9,
  jogRight: 10,
  jogLeft: 11,
  reverse: 12,
  mopUp: 13,
  mopDown: 14,
  fixedBit0: 15,
  pid: 27,
  externalTrip: 29,
} as const

export const STATUS_WORD = 52
/** Other groups of signals that a parameter can name; the bit stands behind the point. */
const SOURCE = { digitalInputs: 722, analogInputs: 755, fixedFrequency: 1025, fixedSetpoint: 2224 }

/** What lies at the control terminals. */
export interface Inputs {
  /** DI1 to DI4. */
  digital: readonly boolean[]
  /** AI1 and AI2. */
  analog: readonly (AnalogSignal | null)[]
}

export function sourceOf(source: number) {
  const group = Math.trunc(source)
  return { group, bit: Math.round((source - group) * 10) }
}

/** Inputs and parameters together: which functions are on, and which signals. */
export class Signals {
  private readonly values: Values
  private readonly inputs: Inputs
  private readonly active: ReadonlySet<number>

  constructor(values: Values, inputs: Inputs) {
    this.values = values
    this.inputs = inputs
    this.active = new Set(inputs.digital.flatMap((isOn, at) => (isOn ? [this.functionOf(at)] : [])))
  }

  /** Whether an input with this function is on. */
  has(name: keyof typeof FUNCTION): boolean {
    return this.active.has(FUNCTION[name])
  }

  private functionOf(input: number) {
    return choiceIn(this.values, `P070${input + 1}`)
  }

  /** Whether a parameter names this input, counted from 0, as its signal. */
  private isNamed(code: string, input: number): boolean {
    const { group, bit } = sourceOf(numberIn(this.values, code))
    return group === SOURCE.digitalInputs && bit === input
  }

  /** Whether the signal that a parameter names is on. */
  isOn(code: string): boolean {
    return numberIn(this.values, code) === 1 || this.inputs.digital.some((isOn, at) => isOn && this.isNamed(code, at))
  }

  // ---- Commands ----------------------------------------------------------------------------------------------------

  /** Whether an input that acknowledges faults has come on since. One that stays on counts once. */
  isAcknowledgedSince({ digital: before }: Inputs): boolean {
    const acknowledges = (input: number) =>
      this.functionOf(input) === FUNCTION.acknowledge || this.isNamed('P2103', input) || this.isNamed('P2104', input)
    return this.inputs.digital.some((isOn, at) => isOn && !before[at] && acknowledges(at))
  }

  /** The input that must stay on, or the trip by an input's function. */
  get isTrippedOutside() {
    return this.has('externalTrip') || !this.isOn('P2106')
  }

  get jog(): Direction | null {
    if (choiceIn(this.values, 'P1057') === 0) return null
    const right = this.has('jogRight') || this.isOn('P1055')
    const left = this.has('jogLeft') || this.isOn('P1056')
    if (right === left) return null
    return right ? 'FWD' : 'REV'
  }

  /** Which way the buttons at the terminals move the setpoint. */
  get mop(): 1 | 0 | -1 {
    const [up, down] = [this.has('mopUp'), this.has('mopDown')]
    return up === down ? 0 : up ? 1 : -1
  }

  /** With OFF2 or OFF3 an input stops the motor, whatever else is on. */
  get stopInput(): string | undefined {
    const stops: readonly number[] = [FUNCTION.off2, FUNCTION.off3]
    const input = this.inputs.digital.findIndex((isOn, at) => isOn && stops.includes(this.functionOf(at)))
    return input < 0 ? undefined : `DI${input + 1}`
  }

  /** The buttons that start and stop the motor; `wiring` is empty where switches do. */
  get buttons() {
    const method = choiceIn(this.values, 'P0727')
    const wiring = [method, ...this.inputs.digital.map((_, at) => this.functionOf(at))].join()
    const [on, onReverse, reverse] = [this.has('on'), this.has('onReverse'), this.has('reverse')]
    if (method === 2) return { wiring, isStopClosed: on, isStartClosed: onReverse || reverse }
    if (method === 3) return { wiring, isStopClosed: onReverse, isStartClosed: on }
    return { wiring: '', isStopClosed: false, isStartClosed: on || onReverse }
  }

  /** A start button is down while the stop button, whose contact has to stay closed, is pressed. */
  get isHeldOverStop(): boolean {
    const { wiring, isStopClosed, isStartClosed } = this.buttons
    return wiring !== '' && !isStopClosed && isStartClosed
  }

  /** What the terminals command; whoever starts by pulses runs on by itself. */
  command(running: boolean, direction: Direction): { running: boolean; direction: Direction } {
    const [on, onReverse, reverse] = [this.has('on'), this.has('onReverse'), this.has('reverse')]
    if (this.stopInput) return { running: false, direction }
    const way = reverse ? 'REV' : 'FWD'
    if (this.startsByFixedFrequency) return { running: this.fixedBits.includes(true), direction: way }
    const method = choiceIn(this.values, 'P0727')
    if (method === 2) {
      // One closed contact allows to run, a pulse for each direction starts.
      if (!on) return { running: false, direction }
      return onReverse === reverse ? { running, direction } : { running: true, direction: way }
    }
    if (method === 3) return { running: onReverse && (on || running), direction: way }
    return { running: on || onReverse, direction: onReverse || reverse ? 'REV' : 'FWD' }
  }

  /** Without an input for the command, choosing a fixed frequency can be one. */
  private get startsByFixedFrequency() {
    const commands: readonly number[] = [FUNCTION.on, FUNCTION.onReverse]
    const hasCommand = [0, 1, 2, 3].some((input) => commands.includes(this.functionOf(input)))
    return !hasCommand && numberIn(this.values, 'P0840') === SOURCE.fixedFrequency
  }

  // ---- References --------------------------------------------------------------------------------------------------

  private get fixedBits(): boolean[] {
    return [0, 1, 2, 3].map((bit) => this.active.has(FUNCTION.fixedBit0 + bit) || this.isOn(`P102${bit}`))
  }

  get fixedFrequency(): number {
    const selected = select(this.fixedBits, choiceIn(this.values, 'P1016'))
    return selected >= 1 && selected <= 4 ? numberIn(this.values, `P100${selected}`) : 0
  }

  get inhibitsAddition(): boolean {
    const isFixed = numberIn(this.values, 'P1074') === SOURCE.fixedFrequency
    return isFixed ? this.fixedBits.includes(true) : this.isOn('P1074')
  }

  get usesPid() {
    return this.has('pid') || this.isOn('P2200')
  }

  /** What the controller wants, in percent of the frequency range: it only pushes while the feedback is too low. */
  get pidPercent(): number {
    const { values } = this
    const [low, high] = [numberIn(values, 'P2268'), numberIn(values, 'P2267')]
    const feedback = low + ((high - low) * this.processPercent('P2264')) / 100
    return Math.min(100, Math.max(0, this.processPercent('P2253') - feedback))
  }

  private processPercent(code: string): number {
    const { group, bit } = sourceOf(numberIn(this.values, code))
    if (group === SOURCE.analogInputs) return Math.max(0, this.analogPercent(bit === 1 ? 1 : 0))
    return group === SOURCE.fixedSetpoint ? this.fixedSetpoint : 0
  }

  private get fixedSetpoint(): number {
    const mode = choiceIn(this.values, 'P2216')
    const bits = [0, 1, 2].map((bit) => this.isOn(`P222${bit}`))
    const selected = select(bits, mode) || (mode === BINARY ? 0 : 1)
    return selected >= 1 && selected <= 3 ? numberIn(this.values, `P220${selected}`) : 0
  }

  // ---- Analog inputs -----------------------------------------------------------------------------------------------

  /** What the input stands for after scaling, -100 to 100; 0 without a signal of its type. */
  analogPercent(input: 0 | 1): number {
    const signal = this.signalAt(input)
    if (!signal?.valid) return 0
    const [x1, y1, x2, y2] = [757, 758, 759, 760].map((number) => numberIn(this.values, `P0${number}[${input}]`))
    const percent = x2! > x1! ? y1! + ((this.scaled(signal) - x1!) * (y2! - y1!)) / (x2! - x1!) : y1!
    return Math.min(100, Math.max(-100, percent))
  }

  /** A monitored signal is lost, or a current is more than the input bears. */
  isAnalogLost(input: 0 | 1): boolean {
    const signal = this.signalAt(input)
    if (signal?.fault === 'wrong-mode') return false
    const type = this.typeOf(input)
    if (signal && isCurrent(type) && signal.value > MOST_MILLIAMPS) return true
    if (type !== 1 && type !== 3) return false
    const code = (number: number) => numberIn(this.values, `P0${number}[${input}]`)
    const width = code(761)
    if (width <= 0 || Math.min(code(758), code(760)) < 0) return false
    return !signal || this.scaled(signal) < width / 2
  }

  private typeOf(input: 0 | 1) {
    return choiceIn(this.values, `P0756[${input}]`)
  }

  /** A signal of the other kind than the input is set to counts as none, and isn't missed either. */
  private signalAt(input: 0 | 1): AnalogSignal | null {
    const signal = this.inputs.analog[input] ?? null
    const type = this.typeOf(input)
    const fits = signal?.kind === (isCurrent(type) ? 'current' : 'voltage') && !(input === 1 && type === BIPOLAR)
    return signal && !fits ? { ...signal, valid: false, fault: 'wrong-mode' } : signal
  }

  /** On the scale of the scaling points: V, and for a current 10 at 20 mA. */
  private scaled({ kind, value }: AnalogSignal) {
    return kind === 'current' ? value / 2 : value
  }
}

const BINARY = 2
const BIPOLAR = 4
const MOST_MILLIAMPS = 24
const isCurrent = (type: number) => type === 2 || type === 3

/** Bits choose by their sum, or directly: then the lowest one counts. 0 for none. */
const select = (bits: readonly boolean[], mode: number): number =>
  mode === BINARY ? bits.reduce((sum, isOn, at) => sum + (isOn ? 2 ** at : 0), 0) : bits.indexOf(true) + 1
