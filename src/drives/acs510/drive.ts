import { opposite } from '#drives/direction.ts'
import { roundTo } from '#drives/numbers.ts'
import { Ramp } from '#drives/ramp.ts'
import { TimedDrive } from '#drives/timed-drive.ts'
import { type AnalogInputs, type AnalogModes, AnalogOutputs, rawPercent, scaledPercent } from './analog.ts'
import { AutoReset } from './auto-reset.ts'
import type { Values } from './catalogue.ts'
import { loadCurveProblem, pumpFault, pumpRelays, relayFunction } from './checks.ts'
import {
  activePlace,
  type Command,
  constantFrequency,
  constantSpeed,
  ExternalCommands,
  type ExternalPlace,
  type Inputs,
  isSelected,
  onlyDirection,
  referenceSource,
  SOURCE,
} from './inputs.ts'
import { ProcessControl, type ProcessView, processInputs } from './process-control.ts'
import { LoadCurve, measureMotor } from './protection.ts'
import { readings } from './readings.ts'
import { Relays, Supervisions } from './relays.ts'
import { emergencyRamp, rampTimes, skipCritical } from './speeds.ts'
import { KEPT_FAULTS, type PanelState } from './state.ts'

/** What the drive finds at its terminals once a run of the circuit is over. */
export interface Terminals {
  /** Whether U1, V1 and W1 carry L1, L2 and L3. */
  phases: readonly boolean[]
  digital: Inputs
  analog: AnalogInputs
}

const NOTHING: Terminals = {
  phases: [false, false, false],
  digital: [false, false, false, false, false, false],
  analog: [null, null],
}

const BOOT_MS = 900
/** Steps of what follows its target little by little: filters, the motor potentiometer. */
const TICK_MS = 100
const PROCESS_MS = 200
/** What runs steadily is looked at so often: nobody reads figures faster, and each look draws the display. */
const LOOK_MS = 200
const LOAD_CURVE_MS = 250
/** Below this the output is off, in Hz. */
const STILL = 0.05
const AVERAGED_MS = 10_000

const MOTOR_POT_MACRO = 4
/** The parameter that chooses the input, and what it trips. */
const EXTERNAL_FAULTS = [
  [3003, 'F0014'],
  [3004, 'F0015'],
] as const
const never = Number.POSITIVE_INFINITY

/**
 * The drive without its panel: parameters, terminals and time go in, `state` and the outputs come out. Times are in ms,
 * frequencies in Hz. Whoever owns it calls `judge` after a run, and `advance` at `nextAt`.
 */
export class Acs510 extends TimedDrive {
  state: PanelState
  analogModes: AnalogModes
  readonly outputs = new AnalogOutputs()
  private readonly relays = new Relays()

  /** What it found when it looked last. */
  terminals = NOTHING

  private ramp: Ramp | null = null
  private bootEndsAt = never
  private startsAt = never
  private stepAt = never
  private outputsAt = never
  private processAt = never
  private loadCurveAt = never
  private readySince = 0

  private readonly commands = new ExternalCommands()
  private inputsBefore: Inputs = NOTHING.digital
  private wasEnabled = true
  private isInhibited = false
  private emergency = false
  private keypadRuns = false
  private resetWasOn = false
  /** The cause of the present fault had gone by the last look. */
  private isCauseGone = false
  private commandBefore = false

  /** What its source asked for last, and whether that rose: a critical band is left on that side. */
  private asked = 0
  private rises = true
  private filtered: number | null = null
  private motorPot: 1 | -1 | 0 = 0
  private lostInput: 1 | 2 | null = null
  private samples: { at: number; frequency: number }[] = []

  private process = new ProcessControl()
  private readonly loadCurve = new LoadCurve()
  private readonly autoReset = new AutoReset()
  private readonly supervisions = new Supervisions()
  private motor = { value: 25, alarm: false, fault: false }

  constructor(state: PanelState, analogModes: AnalogModes) {
    super()
    this.state = state
    this.analogModes = analogModes
  }

  // ---- For the panel -----------------------------------------------------------------------------------------------

  /** Looks at the terminals. In the run that brings power its own supplies were still dead: inputs count from the next. */
  judge(terminals: Terminals, now: number) {
    this.advance(now)
    // Its 24 V come from W1: without that phase all inputs look open.
    const seesInputs = this.state.powered && terminals.phases[2]
    this.isCauseGone = this.canClear()
    this.terminals = terminals
    this.checkSupply()
    if (seesInputs) this.evaluate()
    else this.commands.forget()
    this.refresh()
  }

  /** Without its supply it still learns which inputs contacts would switch on: a start that opens counts again. */
  watchContacts(inputs: Inputs) {
    const { values } = this
    const keypad = { running: false, direction: this.state.direction }
    this.isInhibited &&= this.commands.read(values, activePlace(values, inputs), inputs, inputs, keypad).running
  }

  /** When the drive changes by itself next; none while all is steady. */
  get nextAt(): number {
    return Math.min(this.nextEvent, this.ramp ? this.nextLook : never)
  }

  /** All that runs steadily is looked at together. */
  private get nextLook(): number {
    return (Math.floor(this.now / LOOK_MS) + 1) * LOOK_MS
  }

  override advance(now: number) {
    super.advance(now)
    this.refresh()
  }

  get isTurning() {
    return this.state.powered && this.state.outputFrequency > STILL
  }

  get deviceState(): 'off' | 'stop' | 'run' | 'error' {
    const { powered, faultCode, running, outputFrequency } = this.state
    if (!powered) return 'off'
    if (faultCode) return 'error'
    return running || outputFrequency > 0 ? 'run' : 'stop'
  }

  /** Whether relays 1 to 3 are energised: their common terminal then leads to B, else to A. */
  get relayStates(): readonly boolean[] {
    return this.relays.active
  }

  get isReady() {
    return this.state.powered && !this.state.booting && !this.state.faultCode
  }

  // ---- For the keypad ----------------------------------------------------------------------------------------------

  get activePlace(): ExternalPlace {
    return activePlace(this.values, this.terminals.digital)
  }

  setValues(values: Values) {
    // An input that is on already doesn't come on when 1604 is set to it.
    if (values['1604'] !== this.values['1604']) this.resetWasOn = true
    this.state.parameters = values
    this.keepLimits()
    if (this.state.powered && !this.state.booting) this.evaluate()
    // An undo may have turned it round.
    if (this.state.running) this.aim()
    this.refresh()
  }

  /** Parameter 1601: the input that has to be on for the motor to turn, while it is off. */
  get openEnable(): number | null {
    const input = Math.round(this.value(1601, 0))
    return this.terminals.digital[input - 1] === false ? input : null
  }

  /** The keypad's wish to run: at once in local control, else as the external place's command. */
  command(running: boolean) {
    if (this.state.controlMode === 'LOC') this.setRunning(running)
    else {
      this.keypadRuns = running
      this.evaluate()
    }
    this.refresh()
  }

  /** False where 1003 allows only one. */
  toggleDirection(): boolean {
    if (onlyDirection(this.values)) return false
    this.state.direction = opposite(this.state.direction)
    if (this.state.running) this.aim()
    else if (this.state.outputFrequency === 0) this.state.effectiveDirection = this.state.direction
    // With another source of commands the terminals say which way.
    if (this.state.controlMode === 'REM') this.evaluate()
    this.refresh()
    return true
  }

  adjustReference(by: number) {
    const { referenceFrequency } = this.state
    if (by !== 0) this.state.ownFrequency = undefined
    this.setReference(referenceFrequency + by, referenceFrequency)
    this.refresh()
  }

  toggleControl() {
    this.state.controlMode = this.state.controlMode === 'LOC' ? 'REM' : 'LOC'
    this.motorPot = 0
    this.filtered = null
    this.keypadRuns = false
    this.endLoss()
    if (this.state.controlMode === 'REM' && this.values['2108'] === 1) this.isInhibited = true
    // In remote control the command at the terminals decides whether it runs on.
    const { running } = this.state
    this.evaluate()
    if (this.state.controlMode === 'REM' && running && this.state.running) this.startAnew()
    this.refresh()
  }

  /** False while the cause of the fault persists. */
  resetFault(): boolean {
    this.keypadRuns = false
    this.autoReset.forget()
    this.clearAlarm('A2013')
    return this.clearFault()
  }

  setAnalogModes(modes: AnalogModes) {
    this.analogModes = modes
    this.evaluate()
    this.refresh()
  }

  // ---- Time --------------------------------------------------------------------------------------------------------

  protected get nextEvent(): number {
    return Math.min(
      ...[this.bootEndsAt, this.startsAt, this.stepAt, this.outputsAt, this.processAt, this.loadCurveAt],
      ...[this.relays.nextAt, this.autoReset.dueAt ?? never, this.ramp?.endsAt ?? never],
    )
  }

  protected act() {
    const { now } = this
    if (this.ramp && now >= this.ramp.endsAt) this.arrive()
    if (now >= this.bootEndsAt) {
      this.bootEndsAt = never
      this.state.booting = false
      this.readySince = now
      this.evaluate()
    }
    if (now >= this.startsAt) {
      this.startsAt = never
      this.run()
    }
    if (now >= this.stepAt) {
      this.stepAt = never
      if (this.motorPot) this.stepMotorPot()
      else this.followAnalog(false)
    }
    if (now >= this.processAt) this.regulate()
    if (now >= this.loadCurveAt) this.watchLoad()
    if (this.autoReset.dueAt !== null && now >= this.autoReset.dueAt) {
      const tries = this.canClear() && this.autoReset.take(this.values, now)
      this.autoReset.dueAt = null
      this.clearAlarm('A2013')
      if (tries) this.clearFault()
    }
    this.refresh()
  }

  private get values() {
    return this.state.parameters
  }

  private value(code: number, missing: number) {
    return this.values[code] ?? missing
  }

  /** Monitored values, relays and analog outputs, after anything that may have changed them. */
  private refresh() {
    this.updateDerived()
    this.showAlarms()
    this.monitor()
    const wanted = [1, 2, 3].map((relay) => this.relayIsWanted(relay))
    this.relays.update(wanted, this.values, this.state.powered, this.now)
    if (this.outputsAt !== never && this.outputsAt > this.now) return
    this.outputsAt = this.outputs.update(this.values, this.state.powered, this.now) ? never : this.nextLook
  }

  // ---- Supply ------------------------------------------------------------------------------------------------------

  private checkSupply() {
    const { state } = this
    const phases = this.terminals.phases.filter(Boolean).length
    if (phases === 3) {
      if (!state.powered) this.boot()
      else if (state.faultCode === 'F0006') state.faultCode = ''
      return
    }
    const isFed = phases === 2
    if (!isFed && !state.powered) return
    if (isFed && state.powered && state.faultCode === 'F0006') return
    if (isFed) this.record('F0006')
    this.halt()
    this.loadCurve.reset()
    state.powered = isFed
    state.faultCode = isFed ? 'F0006' : ''
    state.alarmCode = ''
    if (isFed) return
    this.autoReset.forget()
    this.commands.forget()
    this.keypadRuns = false
    this.readySince = 0
    this.samples = []
    this.motor = { value: 25, alarm: false, fault: false }
  }

  private boot() {
    this.state.powered = true
    this.state.booting = true
    this.bootEndsAt = this.now + BOOT_MS
  }

  /** Output off at once, with all that was under way. */
  private halt() {
    this.bootEndsAt = this.startsAt = this.stepAt = this.loadCurveAt = never
    this.autoReset.dueAt = null
    // Whoever still holds it down hears of it again.
    this.emergency = false
    this.ramp = null
    this.motorPot = 0
    this.filtered = null
    this.state.booting = false
    this.state.running = false
    this.state.outputFrequency = 0
    this.state.effectiveDirection = this.state.direction
    this.stopProcess()
  }

  // ---- Run, reference, ramp ----------------------------------------------------------------------------------------

  private setRunning(running: boolean) {
    if (!this.isReady) return
    if (running) {
      if (this.state.running || this.startsAt !== never || this.emergency || this.openEnable) return
      if (this.startDelay > 0) this.startsAt = this.now + this.startDelay
      else this.run()
      return
    }
    const waitsTurning = this.startsAt !== never && this.isTurning
    this.startsAt = never
    this.stopProcess()
    if (!this.state.running && !waitsTurning) return
    this.state.running = false
    const coasts = (this.values['2102'] || 1) === 1
    if (!coasts) return this.aim()
    this.ramp = null
    this.state.outputFrequency = 0
    this.state.effectiveDirection = this.state.direction
  }

  private get startDelay() {
    return 1000 * Math.max(0, this.value(2113, 0))
  }

  /** The terminals take over a drive that turns: it keeps its speed while their start is delayed. */
  private startAnew() {
    if (this.startDelay === 0) return
    this.stopProcess()
    this.ramp = null
    this.state.running = false
    this.startsAt = this.now + this.startDelay
  }

  private run() {
    if (!this.isReady || this.emergency) return
    this.keepLimits()
    this.state.running = true
    this.aim()
    this.startProcess()
  }

  /** The keypad may have set what is no longer allowed. */
  private keepLimits() {
    const { state } = this
    if (state.controlMode === 'LOC') state.direction = onlyDirection(this.values) ?? state.direction
    const limited = this.limit(state.referenceFrequency)
    if (limited !== state.referenceFrequency) this.setReference(limited, state.referenceFrequency)
  }

  private limit(frequency: number) {
    return Math.min(this.value(2008, 50), Math.max(this.value(2007, 0), frequency))
  }

  /** `before` is what the same source asked for last; a step of a key starts from the present reference. */
  private setReference(frequency: number, before = this.asked) {
    if (Math.abs(frequency - before) >= 0.001) this.rises = frequency > before
    this.asked = frequency
    const reference = skipCritical(this.values, this.limit(frequency), this.rises)
    if (Math.abs(reference - this.state.referenceFrequency) < 0.001) return
    this.state.referenceFrequency = reference
    if (this.state.running) this.aim()
  }

  /** Sets out for where the output should be now. A reversal leads through a standstill. */
  private aim() {
    const { state } = this
    if (state.running && state.outputFrequency <= STILL && state.direction !== state.effectiveDirection) {
      state.outputFrequency = 0
      state.effectiveDirection = state.direction
      this.ramp = null
    }
    const isReversing = state.direction !== state.effectiveDirection
    const target = state.running && !isReversing ? Math.max(0, state.referenceFrequency) : 0
    const { outputFrequency: frequency } = state
    const moves = this.ramp?.look(this.now)
    const from = { frequency, rate: moves?.frequency === frequency ? moves.rate : 0 }
    if (this.ramp?.target === target && !this.emergency) return
    if (!this.ramp && Math.abs(target - from.frequency) < 0.001) return
    const accelerates = target > from.frequency
    const times = this.emergency
      ? emergencyRamp(this.values)
      : rampTimes(this.values, accelerates, this.terminals.digital)
    this.ramp = new Ramp(from, target, times, this.now)
    if (this.ramp.endsAt <= this.now) this.arrive()
  }

  protected follow() {
    if (!this.ramp) return
    // An S-curve that has to turn back goes on for a moment, but not beyond the limit.
    const highest = Math.max(this.value(2008, 50), this.ramp.target, this.state.outputFrequency)
    this.state.outputFrequency = Math.min(highest, Math.max(0, this.ramp.look(this.now).frequency))
  }

  private arrive() {
    this.state.outputFrequency = this.ramp?.target ?? 0
    this.ramp = null
    if (this.state.running) this.aim()
    else if (this.state.outputFrequency === 0) this.state.effectiveDirection = this.state.direction
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  /** The order is the priority: emergency stop, faults, the control place, enabling, then references and commands. */
  private evaluate() {
    const { state, values } = this
    const inputs = this.terminals.digital
    if (!state.powered || state.booting) return
    const wasStopped = this.emergency
    if (this.checkEmergency(isSelected(Math.round(this.value(2109, 0)), inputs))) return this.stopProcess()
    this.checkPumps()
    this.protectMotor()
    // A start button that is pressed during a fault or an emergency stop starts nothing once that is over.
    const before = state.faultCode || wasStopped ? inputs : this.inputsBefore
    const place = activePlace(values, inputs)
    const keypad = { running: this.keypadRuns, direction: state.direction }
    const command = this.commands.read(values, place, inputs, before, keypad)
    // An inhibited start needs its command to go off and on again.
    if (!command.running) this.isInhibited = false
    this.readReset(command.running)
    const external = EXTERNAL_FAULTS.find(([code]) => isSelected(this.value(code, 0), inputs))
    if (external && !state.faultCode) this.trip(external[1])
    this.inputsBefore = inputs
    if (state.faultCode || state.controlMode === 'LOC') {
      if (state.faultCode && this.canClear()) this.scheduleReset()
      if (this.openEnable) this.setRunning(false)
      return this.stopProcess()
    }
    if (!this.mayRun(command)) {
      this.motorPot = 0
      return this.setRunning(false)
    }
    this.obey(command, place, inputs)
  }

  private obey(command: Command, place: ExternalPlace, inputs: Inputs) {
    const { state, values } = this
    const source = referenceSource(values, place)
    const speed = constantSpeed(values, inputs)
    const usesPid = place === 'EXT2' && source === SOURCE.pid
    const usesMotorPot = values['9902'] === MOTOR_POT_MACRO && place === 'EXT1' && source === SOURCE.motorPotentiometer
    const turns = command.direction !== state.direction
    state.direction = command.direction
    if (speed) state.ownFrequency ??= state.referenceFrequency
    else this.endConstantSpeed(usesPid && state.running)
    const [up, down] = [inputs[2], inputs[3]]
    this.setMotorPot(usesMotorPot && command.running && !speed && up !== down ? (up ? 1 : -1) : 0)
    if ((speed || !this.referenceInput) && !(usesPid && command.running)) this.endLoss()
    // One source sets the reference; the controller does so with its own steps.
    if (speed && !(usesPid && state.running)) {
      // The potentiometer's filter may still be under way.
      this.stepAt = never
      this.setReference(constantFrequency(values, speed))
    } else if (!usesPid && !usesMotorPot) this.followAnalog(command.running)
    if (!this.isReady) return
    this.setRunning(command.running)
    if (turns && state.running) this.aim()
    else if (!state.running && state.outputFrequency === 0) state.effectiveDirection = state.direction
    if (usesPid) this.startProcess()
    else this.stopProcess()
  }

  /** What an analog input or the controller sets needs no memory. */
  private endConstantSpeed(isRegulating: boolean) {
    const { ownFrequency } = this.state
    this.state.ownFrequency = undefined
    if (ownFrequency !== undefined && !this.referenceInput && !isRegulating) this.setReference(ownFrequency)
  }

  private mayRun(command: Command): boolean {
    const isEnabled = !this.openEnable
    const cameOn = isEnabled && !this.wasEnabled
    this.wasEnabled = isEnabled
    if (!isEnabled) return false
    if (this.values['2108'] === 1 && cameOn && command.running) this.isInhibited = true
    return !this.isInhibited
  }

  /** Letting its button go starts nothing: only a command that comes after that does. */
  private checkEmergency(active: boolean): boolean {
    if (active) {
      this.commands.forget()
      this.keypadRuns = false
      this.isInhibited = true
    }
    if (active === this.emergency) return active
    this.emergency = active
    if (!active) {
      this.clearAlarm('A2023')
      return false
    }
    this.startsAt = never
    this.state.alarmCode = 'A2023'
    this.state.running = false
    this.aim()
    return true
  }

  private setMotorPot(direction: 1 | -1 | 0) {
    // At its limit it rests, until that has changed.
    if (direction === this.motorPot && (direction === 0 || this.stepAt !== never)) return
    this.motorPot = direction
    this.stepAt = never
    if (direction) this.stepMotorPot()
  }

  private stepMotorPot() {
    const seconds = Math.max(0, this.value(this.motorPot > 0 ? 2202 : 2203, 30))
    const scale = Math.max(1, this.values['2008'] || 50)
    const step = seconds > 0 ? (scale / seconds) * (TICK_MS / 1000) : scale
    const { referenceFrequency } = this.state
    this.setReference(referenceFrequency + this.motorPot * step, referenceFrequency)
    if (this.isReady && this.state.referenceFrequency !== referenceFrequency) this.stepAt = this.now + TICK_MS
  }

  // ---- Analog reference --------------------------------------------------------------------------------------------

  private percentAt(input: 1 | 2): number | null {
    const raw = rawPercent(this.terminals.analog, this.analogModes, input)
    return raw !== null && raw >= this.value(3020 + input, 0) ? raw : null
  }

  /** The analog input that gives the reference now. */
  private get referenceInput(): 1 | 2 | null {
    const source = referenceSource(this.values, this.activePlace)
    return source === SOURCE.ai1 || source === SOURCE.ai2 ? source : null
  }

  private followAnalog(runs: boolean) {
    const input = this.referenceInput
    if (!input || this.state.controlMode !== 'REM' || !this.isReady) return
    const raw = this.percentAt(input)
    if (raw === null) {
      this.filtered = null
      if (runs || this.state.running) this.loseInput(input)
      return
    }
    this.endLoss()
    const target = scaledPercent(this.values, raw, input)!
    const seconds = Math.max(0, this.value(input === 1 ? 1303 : 1306, 0))
    if (this.filtered === null || seconds === 0) this.filtered = target
    else if (this.stepAt === never) {
      this.filtered += (target - this.filtered) * (TICK_MS / 1000 / (seconds + TICK_MS / 1000))
      if (Math.abs(target - this.filtered) < 0.05) this.filtered = target
    }
    if (this.filtered !== target && this.stepAt === never) this.stepAt = this.now + TICK_MS
    this.setPercent(this.filtered)
  }

  private setPercent(percent: number) {
    const isSecond = this.activePlace === 'EXT2'
    const low = Math.max(0, this.value(isSecond ? 1107 : 1104, 0))
    const high = Math.max(low, (isSecond ? this.values['1108'] : this.values['1105']) || (isSecond ? 100 : 50))
    const span = low + (percent / 100) * (high - low)
    this.setReference(isSecond ? (Math.max(0, this.values['2008'] || 50) * span) / 100 : span)
  }

  private endLoss() {
    this.lostInput = null
    this.clearAlarm('A2006')
    this.clearAlarm('A2007')
  }

  private loseInput(input: 1 | 2) {
    const isNew = this.lostInput !== input
    this.lostInput = input
    const action = Math.round(this.value(3001, 0))
    if (action === 1) return this.trip(input === 1 ? 'F0007' : 'F0008')
    if (action === 2 || action === 3) {
      this.state.alarmCode = input === 1 ? 'A2006' : 'A2007'
      if (action === 2) this.setReference(this.values['1208'] || 50)
      else if (isNew) this.setReference(this.averageSpeed())
    } else this.setPercent(scaledPercent(this.values, 0, input)!)
  }

  private averageSpeed(): number {
    const { outputFrequency, referenceFrequency } = this.state
    const recent = this.samples.filter(({ at }) => this.now - at <= AVERAGED_MS)
    if (recent.length === 0) return outputFrequency || referenceFrequency
    return recent.reduce((sum, { frequency }) => sum + frequency, outputFrequency) / (recent.length + 1)
  }

  // ---- Process control ---------------------------------------------------------------------------------------------

  private startProcess() {
    const place = this.activePlace
    const usesPid = place === 'EXT2' && referenceSource(this.values, place) === SOURCE.pid
    if (!usesPid || !this.state.running || this.state.controlMode !== 'REM') return this.stopProcess()
    if (this.processAt === never) this.regulate()
  }

  private get processView(): ProcessView {
    const { values, analogModes: modes } = this
    const { digital: inputs, analog: signals } = this.terminals
    const { outputFrequency, current, torque } = this.state
    return { values, inputs, signals, modes, outputFrequency, current, torque }
  }

  private regulate() {
    const { state, processView: view } = this
    const lost = this.value(3001, 0) !== 0 && processInputs(view).find((input) => this.percentAt(input) === null)
    if (lost) {
      this.stopProcess()
      return this.loseInput(lost)
    }
    this.endLoss()
    const reference = this.process.step(view, this.now)
    // Without a setpoint or feedback the motor goes on as fast as it is.
    if (reference === null) return this.stopProcess()
    if (this.process.isSleeping && !state.alarmCode) state.alarmCode = 'A2018'
    else if (!this.process.isSleeping) this.clearAlarm('A2018')
    this.processAt = this.now + PROCESS_MS
    this.setReference(reference)
  }

  private stopProcess() {
    if (this.processAt === never && this.process.pumps === 0) return
    this.processAt = never
    this.process = new ProcessControl()
    this.clearAlarm('A2018')
  }

  private checkPumps() {
    if (this.state.faultCode) return
    const fault = pumpFault(this.values)
    if (fault) this.trip(fault)
  }

  // ---- Faults ------------------------------------------------------------------------------------------------------

  private trip(fault: string) {
    if (!this.state.powered) return
    if (fault !== this.state.faultCode) this.record(fault)
    this.halt()
    this.state.faultCode = fault
    this.state.alarmCode = ''
    if (this.canClear()) this.scheduleReset()
  }

  private record(code: string) {
    const { outputFrequency: frequency, current, torque, effectiveDirection: direction, faultHistory } = this.state
    const record = { code, timestamp: this.now, frequency, current, torque, direction }
    this.state.faultHistory = [record, ...faultHistory].slice(0, KEPT_FAULTS)
  }

  private scheduleReset() {
    this.autoReset.schedule(this.state.faultCode, this.values, this.now)
    if (this.autoReset.dueAt !== null) this.state.alarmCode = 'A2013'
  }

  private clearFault(): boolean {
    if (!this.state.faultCode || !this.canClear()) return false
    this.state.faultCode = ''
    this.clearAlarm('A2013')
    this.loadCurve.reset()
    if (this.values['2108'] === 1) this.isInhibited = true
    this.evaluate()
    this.refresh()
    return true
  }

  /** Whether the cause of the present fault is gone. */
  private canClear(): boolean {
    const { digital } = this.terminals
    switch (this.state.faultCode) {
      case 'F0006':
        return this.terminals.phases.every(Boolean)
      case 'F0007':
        return !this.lacksInput(1)
      case 'F0008':
        return !this.lacksInput(2)
      case 'F0009':
        return !this.measure()?.fault
      case 'F0014':
        return !isSelected(this.value(3003, 0), digital)
      case 'F0015':
        return !isSelected(this.value(3004, 0), digital)
      case 'F1001':
      case 'F1012':
        return pumpFault(this.values) !== this.state.faultCode
      case 'F1016':
        return this.value(3701, 0) === 0 || !loadCurveProblem(this.values)
      default:
        return true
    }
  }

  /** Whether the signal is still missing, still needed, and its loss still a fault. */
  private lacksInput(input: 1 | 2): boolean {
    if (this.percentAt(input) !== null || this.value(3001, 0) !== 1) return false
    const usesPid = referenceSource(this.values, this.activePlace) === SOURCE.pid
    return this.referenceInput === input || (usesPid && processInputs(this.processView).includes(input))
  }

  /** Parameter 1604: an input that comes on, or the run command that goes off, resets a fault. */
  private readReset(runs: boolean) {
    const selection = Math.round(this.value(1604, 0))
    const isOn = selection === 7 ? !runs && this.commandBefore : isSelected(selection, this.terminals.digital)
    this.commandBefore = runs
    const came = isOn && !this.resetWasOn
    this.resetWasOn = isOn && selection !== 7
    // Whoever resets before the cause has gone has to do so again.
    if (came && this.state.faultCode && this.isCauseGone) this.resetFault()
  }

  private clearAlarm(code: string) {
    if (this.state.alarmCode === code) this.state.alarmCode = ''
  }

  private measure() {
    return measureMotor(this.values, this.terminals.digital, this.terminals.analog, this.analogModes)
  }

  private protectMotor() {
    const measured = this.measure()
    this.motor = measured ?? { ...this.motor, alarm: false, fault: false }
    if (this.motor.fault && !this.state.faultCode) this.trip('F0009')
  }

  private watchLoad() {
    const { state, values } = this
    this.loadCurveAt = never
    if (this.value(3701, 0) === 0 || !state.running || state.faultCode || !this.isTurning) {
      if (!state.faultCode) this.loadCurve.reset()
      return
    }
    const fault = this.loadCurve.look(values, state.outputFrequency, state.torque, this.now)
    if (fault) this.trip(fault)
    else this.loadCurveAt = this.now + LOAD_CURVE_MS
  }

  /** One alarm is shown at a time; these two wait until the place is free. */
  private showAlarms() {
    if (this.state.faultCode) return
    for (const [code, isActive] of [
      ['A2010', this.motor.alarm],
      ['A2027', this.loadCurve.alarm],
    ] as const)
      if (!isActive) this.clearAlarm(code)
      else if (!this.state.alarmCode) this.state.alarmCode = code
  }

  // ---- Values and relays -------------------------------------------------------------------------------------------

  private updateDerived() {
    const { state } = this
    const frequency = state.outputFrequency
    const turns = this.isTurning
    state.current = turns ? Math.max(1.2, (frequency / 50) * (this.values['9906'] || 9.4) * 0.56) : 0
    state.torque = turns ? Math.min(100, 28 + 0.18 * frequency) : 0
    if (turns && this.now !== this.samples.at(-1)?.at) {
      while (this.samples[0] && this.now - this.samples[0].at > AVERAGED_MS) this.samples.shift()
      this.samples.push({ at: this.now, frequency })
    }
    if (turns && state.running && this.value(3701, 0) !== 0 && this.loadCurveAt === never && !state.faultCode)
      this.loadCurveAt = this.now + LOAD_CURVE_MS
  }

  private monitor() {
    const { state, terminals, analogModes: modes, process } = this
    const faultSeconds = state.faultHistory[0] && this.readySince ? (this.now - this.readySince) / 1000 : 0
    const measured = { modes, process, motorTemperature: this.motor.value, faultSeconds }
    const shown = readings(state, terminals.digital, terminals.analog, measured)
    for (const [code, value] of Object.entries(shown)) this.values[code] = roundTo(value, 1)
  }

  private relayIsWanted(relay: number): boolean {
    const { powered, booting, faultCode, alarmCode } = this.state
    // Without a supply no relay is energised, whatever its condition says.
    if (!powered) return false
    const supervision = (index: number) => this.supervisions.look(this.values, index)
    switch (relayFunction(this.values, relay)) {
      case 1:
        return !booting && !faultCode
      case 2:
        return this.isTurning
      case 3:
        return !faultCode
      case 4:
        return faultCode !== ''
      case 5:
        return alarmCode !== ''
      case 8:
        return supervision(0).over
      case 9:
        return supervision(0).under
      case 10:
        return supervision(1).over
      case 11:
        return supervision(1).under
      case 12:
        return supervision(2).over
      case 13:
        return supervision(2).under
      case 15:
        return alarmCode === 'A2013'
      case 16:
        return faultCode !== '' || alarmCode !== ''
      case 19:
        return constantSpeed(this.values, this.terminals.digital) > 0
      case 27:
        return this.motor.alarm || this.motor.fault || faultCode === 'F0009'
      case 30:
        return this.process.isSleeping
      case 31:
        return pumpRelays(this.values).indexOf(relay) < this.process.pumps
      case 47:
        return this.loadCurve.alarm || faultCode === 'F0038' || faultCode === 'F1016'
      default:
        return false
    }
  }
}
