import type { Direction } from '#drives/direction.ts'
import { type Refusal, StopButton } from '#drives/stop-button.ts'
import { hasButtons, isStopPressed, openEnable, readDigitalInputs, startContacts } from './digital-inputs.ts'
import { isForwardOnly, type Macro, maxFrequencyOf } from './macros.ts'

/** What the drive finds at its terminals once a run of the circuit is over. */
export interface Terminals {
  /** Whether U1, V1 and W1 carry L1, L2 and L3. */
  phases: readonly boolean[]
  /** DI1 to DI6. */
  digital: readonly boolean[]
  /** AI1 and AI2 in percent; null where no signal comes or its ground is missing. */
  analog: readonly (number | null)[]
  hasBrakingResistor: boolean
}

export type Fault = 'F0002' | 'F0006' | 'F0007' | 'F0008'

/** Hz by number; the inputs choose the first three. */
const CONSTANT_SPEEDS = [0, 5, 10, 15]
const RAMP_STEP_MS = 50
const QUICK_RAMP_STEP_MS = 30
/** Analog inputs at their end of scale. */
const FULL_SCALE_HZ = 50

/** The display counts 1 Hz a step; from the keypad the drive follows it. */
interface Ramp {
  up: boolean
  keyed: boolean
  from: number
  limit: number
  startedAt: number
  stepMs: number
}

const tenths = (value: number) => Math.round(value * 10) / 10

/**
 * A drive with a plain keypad, without its panel. Its motor turns at the set frequency at once; only the display runs up
 * and down. Times are in ms, frequencies in Hz.
 */
export class GenericDrive {
  /** Another one changes nothing else by itself. */
  macro: Macro
  state: 'off' | 'stop' | 'run' | 'error' = 'off'
  fault: Fault | null = null
  mode: 'LOC' | 'REM' = 'LOC'
  direction: Direction = 'FWD'
  /** What motor and analog outputs follow. */
  frequency = 0
  /** What the display shows. */
  shown = 0
  /** AI1's frequency while AI2 sets the real one. */
  pidFrequency: number | null = null
  /** Macros 7 and 15: relay 3 stops the second motor. */
  stopsOtherMotor = true

  private speed = 0
  /** To which the drive returns after a constant speed, unless somebody sets another one. */
  private frequencyBefore: number | null = null
  private second = false
  private quick = false
  private ramp: Ramp | null = null
  private braking = false
  /** Then there is a moment to change the mode, or a missing signal would trip it again and again. */
  private isJustReset = false
  /**
   * Start contacts that were closed at a reset, or under a pressed stop button: each has to open before it counts. What a
   * reset has refused counts again once the supply was off, too: where the contact is closed for good, people start by it.
   */
  private spent: readonly (Refusal | undefined)[] = []
  private readonly stopButton = new StopButton()
  /** The inputs at the last look. */
  private inputs: readonly boolean[] = []

  constructor(macro: Macro) {
    this.macro = macro
  }

  get maxFrequency() {
    return maxFrequencyOf(this.macro)
  }

  /** When the display changes next, if it runs up or down. */
  get nextStepAt(): number | null {
    const { ramp } = this
    if (!ramp) return null
    return ramp.startedAt + (Math.abs(this.shown - ramp.from) + 1) * ramp.stepMs
  }

  /** Looks at the terminals. Just fed, it doesn't know its inputs yet: their supply is its own. */
  judge(terminals: Terminals, now: number) {
    const looksAway = this.state === 'off' || this.isJustReset
    this.isJustReset = false
    this.checkSupply(terminals.phases)
    if (this.braking) {
      this.braking = false
      if (this.state === 'stop' && !terminals.hasBrakingResistor) this.trip('F0002')
    }
    const { inputs } = this
    this.inputs = terminals.digital
    if (looksAway || !this.isReady) return
    const refusal = this.spent.includes('stop') ? 'stop' : this.spent.find(Boolean)
    const [di1 = false, di2 = false, , , , di6 = false] = this.inputs
    const buttons = {
      wiring: hasButtons(this.macro) ? 'DI1 DI2' : '',
      isStopClosed: di2,
      isStartClosed: di1 || di6,
      isRunning: this.state === 'run',
    }
    const remains = this.stopButton.look(refusal, buttons)
    if (remains !== refusal) this.spent = this.spent.map((each) => each && remains)
    this.spendStarts(this.inputs, isStopPressed(this.macro, this.inputs) ? 'stop' : undefined)
    // Chosen while the motor turns backwards, a pump's macro lets it stand first.
    if (this.state === 'run' && this.isForwardOnly && this.direction === 'REV') this.stop(now)
    else if (this.mode === 'REM') this.obey(terminals, inputs, now)
    else if (this.openEnable) this.stop(now)
  }

  /** Without its supply it still learns which inputs contacts would switch on: a start that opens counts again. */
  watchContacts(digital: readonly boolean[]) {
    this.spendStarts(digital)
  }

  advance(now: number) {
    const { ramp } = this
    if (!ramp) return
    const steps = Math.floor((now - ramp.startedAt) / ramp.stepMs)
    const reached = ramp.up ? Math.min(ramp.from + steps, ramp.limit) : Math.max(ramp.from - steps, ramp.limit)
    this.shown = tenths(reached)
    if (ramp.keyed) this.frequency = this.shown
    if (reached === ramp.limit) this.ramp = null
  }

  /** The number of the input that has to be closed for the motor to turn, while it is open. */
  get openEnable() {
    return openEnable(this.macro, this.inputs)
  }

  start(now: number) {
    if (this.state !== 'stop' || this.openEnable) return
    // The keypad may have set what another macro allowed.
    if (this.isForwardOnly) this.direction = 'FWD'
    this.frequency = Math.min(this.maxFrequency, this.frequency)
    this.state = 'run'
    // A finger may hold an arrow key meanwhile.
    if (this.ramp?.keyed) return
    this.shown = 0
    this.startRamp(true, false, now)
  }

  stop(now: number) {
    if (this.state !== 'run') return
    this.state = 'stop'
    this.braking = true
    this.startRamp(false, false, now)
  }

  toggleMode() {
    if (this.state === 'error') return
    this.mode = this.mode === 'LOC' ? 'REM' : 'LOC'
    // Whoever hands the motor over to a closed contact wants it to turn.
    this.spent = []
    this.stopButton.forgive()
    this.letGo()
    this.speed = 0
    this.pidFrequency = null
  }

  get isForwardOnly() {
    return isForwardOnly(this.macro)
  }

  /** Only a drive that stands changes its direction. */
  turn(direction: Direction) {
    if (this.isForwardOnly && direction === 'REV') return
    if (this.state === 'off' || this.state === 'stop') this.direction = direction
  }

  /** One step from what the display shows. */
  step(up: boolean) {
    if (!this.isReady || !this.mayStep(up)) return
    this.ramp = null
    this.frequencyBefore = null
    this.setFrequency(Math.min(this.maxFrequency, Math.max(0, this.shown + (up ? 1 : -1))))
  }

  /** A held key: up or down until it is let go. */
  hold(up: boolean, now: number) {
    if (!this.isReady || !this.mayStep(up)) return
    this.frequencyBefore = null
    this.startRamp(up, true, now)
  }

  letGo() {
    if (this.ramp?.keyed) this.ramp = null
  }

  reset() {
    if (this.state !== 'error') return
    this.state = 'stop'
    this.fault = null
    this.isJustReset = true
    this.stopButton.refuse('reset')
    this.spendStarts(this.inputs, 'reset')
  }

  get isReady() {
    return this.state === 'stop' || this.state === 'run'
  }

  /** At 0 Hz nothing works that hangs on its output, though that is live. */
  get isTurning() {
    return this.state === 'run' && this.frequency > 0
  }

  private mayStep(up: boolean) {
    // A drive that has stopped shows 0 and is set anew from there.
    const present = this.state === 'stop' ? this.shown : this.frequency
    return up ? present < this.maxFrequency : this.frequency > 0
  }

  private checkSupply(phases: readonly boolean[]) {
    const lasts = this.fault !== null && this.fault !== 'F0006'
    if (phases.some(Boolean)) {
      if (lasts) this.state = 'error'
      else if (!phases.every(Boolean)) this.trip('F0006')
      else if (!this.isReady) {
        this.state = 'stop'
        this.fault = null
      }
    } else {
      this.state = 'off'
      // Any other one is there again with the power.
      if (!lasts) this.fault = null
      this.ramp = null
      this.braking = false
      this.shown = 0
      this.stopsOtherMotor = true
      this.stopButton.losePower()
      this.spent = this.spent.map((refusal) => (refusal === 'stop' ? refusal : undefined))
    }
  }

  private trip(fault: Fault) {
    if (this.state === 'error') return
    this.state = 'error'
    this.fault = fault
    this.ramp = null
    this.braking = false
    this.shown = 0
  }

  private obey({ digital, analog }: Terminals, before: readonly boolean[], now: number) {
    const orders = readDigitalInputs(this.macro, digital)
    this.quick = orders.quick ?? false
    this.second = orders.second ?? false
    if (this.macro === '7' || this.macro === '15') this.stopsOtherMotor = !digital[4]
    if (orders.direction) this.turn(orders.direction)
    this.chooseSpeed(orders.speed ?? 0)
    if (!this.speed) {
      if (this.macro === '4') this.stepByInputs(digital, before)
      else if (!this.followAnalog(analog)) return
    }
    if (this.openEnable) this.stop(now)
    else if (orders.run && this.isAskedAnew) this.start(now)
    else if (orders.run === false) this.stop(now)
  }

  /** Those that are spent stay so until they open. */
  private spendStarts(inputs: readonly boolean[], refusal?: Refusal) {
    const { spent } = this
    const refusalOf = (at: number) => (refusal === 'stop' ? refusal : (spent[at] ?? refusal))
    this.spent = startContacts(this.macro, inputs).map((isClosed, at) => (isClosed ? refusalOf(at) : undefined))
  }

  private get isAskedAnew() {
    return startContacts(this.macro, this.inputs).some((isClosed, at) => isClosed && !this.spent[at])
  }

  /** How relays 1 to 3 stand: joined to their terminal A or B, or open. */
  get relays(): readonly ('A' | 'B' | null)[] {
    const pumps = this.macro === '7' || this.macro === '15'
    const second = this.state === 'run' ? 'B' : 'A'
    const fault = this.state === 'error' ? (this.direction === 'FWD' ? 'A' : 'B') : null
    return [
      this.state === 'stop' ? 'B' : 'A',
      this.macro === '15' ? null : second,
      pumps ? (this.stopsOtherMotor ? 'A' : 'B') : fault,
    ]
  }

  /** Each closing of DI3 raises the frequency, each of DI4 lowers it. */
  private stepByInputs(inputs: readonly boolean[], before: readonly boolean[]) {
    const closes = (at: number) => inputs[at] && !before[at]
    if (closes(2) && !inputs[3]) this.step(true)
    if (closes(3) && !inputs[2]) this.step(false)
  }

  private chooseSpeed(speed: number) {
    if (speed && speed !== this.speed) {
      this.frequencyBefore ??= this.frequency
      this.setFrequency(CONSTANT_SPEEDS[speed]!)
    } else if (!speed && this.frequencyBefore !== null) {
      this.setFrequency(this.frequencyBefore)
      this.frequencyBefore = null
    }
    this.speed = speed
  }

  /** False: the signal is missing, and the drive has tripped. */
  private followAnalog([first = null, second = null]: Terminals['analog']): boolean {
    if (first === null) this.trip('F0007')
    else if (this.second && second === null) this.trip('F0008')
    if (first === null || (this.second && second === null)) return false
    this.pidFrequency = this.second ? tenths((first / 100) * FULL_SCALE_HZ) : null
    this.setFrequency(((this.second ? second! : first) / 100) * FULL_SCALE_HZ)
    return true
  }

  /** A display that runs up or down goes on as long as the frequency stays. */
  private setFrequency(frequency: number) {
    const set = tenths(frequency)
    if (set === this.frequency && this.ramp) return
    this.frequency = this.shown = set
    this.ramp = null
  }

  private startRamp(up: boolean, keyed: boolean, now: number) {
    const limit = up ? (keyed ? this.maxFrequency : this.frequency) : 0
    const stepMs = this.quick ? QUICK_RAMP_STEP_MS : RAMP_STEP_MS
    this.ramp = this.shown === limit ? null : { up, keyed, from: this.shown, limit, startedAt: now, stepMs }
  }
}
