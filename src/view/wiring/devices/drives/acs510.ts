/*
 * Joins the model of the ACS510, its keypad and its display to the terminals on the wiring panel.
 * After a run, look reads mains, digital and analog inputs into the model; outputs, neighbours,
 * evaluate and getAnalogSignal bring its answer back to the pins. Presses on the body change the
 * input modes or open a dialog. Settings go into the work's data through store and come back
 * through takeSettings.
 */
import { Acs510 } from '#drives/acs510/drive.ts'
import { type Key, Keypad } from '#drives/acs510/keypad.ts'
import { foreignFields, keptSettings, readPanelState } from '#drives/acs510/state.ts'
import { getTerminalViewState } from '#drives/acs510/terminal-view.ts'
import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { Acs510Display } from './acs510-display.ts'
import { motorClass } from './drive.ts'
import { type EarlierPlaces, inTodaysOrder } from './earlier-pins.ts'
import { KeypadDrive } from './keypad-drive.ts'

const { l1, l2, l3, none } = POTENTIAL
const PHASES = [l1, l2, l3]

/** Terminals by number, as the record has them. */
const PIN = {
  AI1: 2,
  AGND1: 3,
  PLUS10: 4,
  AI2: 5,
  AGND2: 6,
  AO1: 7,
  AO2: 8,
  AGND3: 9,
  PLUS24: 10,
  GND: 11,
  DCOM: 12,
  DI1: 13,
  RO1C: 19,
  U1: 28,
  V1: 29,
  W1: 30,
  U2: 33,
  V2: 34,
  W2: 35,
} as const
/**
 * In the order of PHASES, since look compares the two lists place by place.
 */
const MAINS = [PIN.U1, PIN.V1, PIN.W1]
const GROUNDS: readonly number[] = [PIN.AGND1, PIN.AGND2, PIN.AGND3]
const MOTOR_PINS: ReadonlySet<number> = new Set([PIN.U2, PIN.V2, PIN.W2])
const OUTPUTS: readonly number[] = [PIN.AO1, PIN.AO2]

const KEYS: Readonly<Record<string, Key>> = {
  leftSoft: 'LEFT_SOFT',
  rightSoft: 'RIGHT_SOFT',
  up: 'UP',
  down: 'DOWN',
  control: 'LOC_REM',
  stop: 'STOP',
  start: 'START',
}
/** The first works had the power terminals first, and a few more terminals than today. */
const earlierPlaces: EarlierPlaces = (stored) =>
  stored < 40 ? null : Array.from({ length: PIN.W2 }, (_, at) => at + (at < 18 ? 18 : at < 27 ? -9 : -26))

/** The drive with an assistant keypad on the panel. */
export class Acs510Sprite extends KeypadDrive<Key> {
  protected readonly brand = 'acs510'
  protected readonly keys = KEYS
  protected readonly repeating: ReadonlySet<Key> = new Set(['UP', 'DOWN'])
  protected readonly motorPins = MOTOR_PINS
  protected readonly analogOutputs = OUTPUTS
  protected readonly drive: Acs510
  protected readonly keypad: Keypad
  private readonly display: Acs510Display
  /** Shows the open view of the terminals what has changed. */
  private pushTerminals: ((state: unknown) => void) | null = null

  /**
   * The base constructor has to come first, as it provides data, size and node. begin comes last,
   * when model, keypad and display exist.
   */
  constructor(setup: SpriteSetup) {
    super(inTodaysOrder(setup, earlierPlaces))
    this.drive = new Acs510(readPanelState(this.data.panelState), readModes(this.data.analogInputModes))
    this.keypad = new Keypad(this.drive)
    this.display = new Acs510Display(this.width, this.height)
    this.node.add(this.display.node)
    this.begin()
  }

  /**
   * Brings the running model to the data's settings without a restart, as after an undo. Control
   * mode goes first, through toggleControl, so that the model does what a change of control
   * entails. Reference and own frequency follow only in local control, after the parameters are
   * in.
   */
  protected takeSettings() {
    const stored = readPanelState(this.data.panelState)
    const { parameters, controlMode, direction, referenceFrequency, ownFrequency } = stored
    if (controlMode !== this.drive.state.controlMode) this.drive.toggleControl()
    this.drive.state.direction = direction
    this.drive.setAnalogModes(readModes(this.data.analogInputModes))
    this.drive.setValues(parameters)
    if (controlMode !== 'LOC') return
    // The model takes a difference: from 25 Hz to a stored 30 Hz it is 5.
    this.drive.adjustReference(referenceFrequency - this.drive.state.referenceFrequency)
    this.drive.state.ownFrequency = ownFrequency
  }

  protected override onRemoved() {
    super.onRemoved()
    this.pushTerminals = null
  }

  /**
   * Hands the model a snapshot of its terminals. Each mains terminal must carry its own phase, so
   * L2 at U1 counts as false, and a spoilt drive gets three times false.
   */
  protected look(now: number) {
    const faults = this.drive.state.faultHistory
    const isSpoilt = this.isSpoilt(MAINS)
    this.drive.judge(
      {
        phases: PHASES.map((phase, at) => !isSpoilt && this.code(MAINS[at]!) === phase),
        digital: Array.from({ length: 6 }, (_, at) => this.circuit.has24V(this.pin(PIN.DI1 + at), this.pin(PIN.DCOM))),
        analog: [
          this.analogSignal(this.pin(PIN.AI1), this.pin(PIN.AGND1)),
          this.analogSignal(this.pin(PIN.AI2), this.pin(PIN.AGND2)),
        ],
      },
      now,
    )
    // Without power there are no 24 V to measure, so closed contacts are found by following the
    // wires.
    if (!this.drive.state.powered) this.drive.watchContacts(this.closedInputs(PIN.DI1, 6))
    // Compares references: this notices a new fault only because the history is then another
    // array, not the same one changed in place.
    if (faults !== this.drive.state.faultHistory) this.store()
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  protected outputs() {
    // Holds the speed class instead of the frequency. From 15 to 29 Hz the text stays the same and
    // no run is needed; at 30 Hz it changes.
    const { state, relayStates, isTurning, deviceState } = this.drive
    const speed = isTurning && [state.effectiveDirection, motorClass(state.outputFrequency)]
    return [deviceState, state.booting, speed, ...relayStates].join()
  }

  /**
   * Which terminals the drive joins to this one inside. Grounds and relay contacts come before the
   * check for power, because they conduct in a dark drive too.
   */
  override neighbours(pin: Pin): readonly Pin[] {
    const to = (...numbers: number[]) => numbers.map((number) => this.pin(number))
    const { index } = pin
    if (GROUNDS.includes(index)) return to(...GROUNDS.filter((ground) => ground !== index))
    if (index >= PIN.RO1C && index < PIN.U1) {
      // Three terminals to a relay, the common one first. Terminal 24 gives relay 1, counted from
      // 0, with common 22; its contact is 24 when on and 23 when off.
      const relay = Math.floor((index - PIN.RO1C) / 3)
      const common = PIN.RO1C + 3 * relay
      const contact = common + (this.drive.relayStates[relay] ? 2 : 1)
      if (index === common) return to(contact)
      return index === contact ? to(common) : []
    }
    if (!this.drive.state.powered) return []
    // The drive's own supplies and analog outputs hang on W1 in this model, so they are live only
    // when the mains reach that terminal.
    const supplies = index === PIN.W1 ? to(PIN.PLUS10, PIN.PLUS24, PIN.GND, PIN.AO1, PIN.AO2) : []
    if (!this.drive.isTurning) return supplies
    // Turning backwards swaps two phases: V1 then feeds W2, and W1 feeds V2.
    const forward = this.drive.state.effectiveDirection === 'FWD'
    if (index === PIN.U1) return to(PIN.U2)
    if (index === PIN.V1) return to(forward ? PIN.V2 : PIN.W2)
    return index === PIN.W1 ? [...to(forward ? PIN.W2 : PIN.V2), ...supplies] : []
  }

  protected override evaluate(pin: Pin) {
    // A terminal that the run hasn't reached stays without voltage.
    if (pin.reported === none) return
    const { index } = pin
    if (index === PIN.PLUS10) pin.voltageType = VOLTAGE.drivePlus10
    else if (index === PIN.PLUS24) pin.voltageType = VOLTAGE.drivePlus24
    else if (index === PIN.GND) pin.voltageType = VOLTAGE.driveZero
    else if (OUTPUTS.includes(index)) pin.voltageType = 25 * this.milliamps(index)
    else if (MOTOR_PINS.has(index) && this.drive.isTurning)
      pin.voltageType = motorClass(this.drive.state.outputFrequency)
  }

  /**
   * Answers for the 10 V supply and the two analog outputs; other terminals, and a dark drive,
   * give null.
   */
  override getAnalogSignal({ index }: Pin): AnalogSignal | null {
    if (!this.drive.state.powered) return null
    if (index === PIN.PLUS10) return resolveAnalogSignal('0-10V', 10, { source: 'acs510-reference' })
    const output = OUTPUTS.indexOf(index)
    if (output < 0) return null
    // The lowest current set for the output decides the range: from 4 mA on it is 4-20mA, below
    // that or without a value 0-20mA.
    const least = this.drive.state.parameters[output === 0 ? 1504 : 1510] ?? 0
    const source = `acs510-ao${output + 1}`
    return resolveAnalogSignal(least >= 4 ? '4-20mA' : '0-20mA', this.milliamps(index), { source })
  }

  /**
   * Expects AO1 or AO2, as both callers make sure; for another terminal there would be no entry in
   * the list.
   */
  private milliamps(output: number): number {
    return this.drive.state.powered ? this.drive.outputs.current[OUTPUTS.indexOf(output)]! : 0
  }

  // ---- Keys --------------------------------------------------------------------------------------------------------

  protected override onPartPress(part: string) {
    if (part === 'voltage1' || part === 'voltage2') this.switchInput(part === 'voltage1' ? 0 : 1)
    if (part === 'help') this.playAudio('11')
    if (part === 'screen' || part === 'help') this.openPanel()
    if (part === 'terminals') this.openTerminals()
  }

  /** Shows the terminals large enough to read. */
  openTerminals() {
    this.circuit.openDialog?.('show.acs510Terminals', {
      value: this.terminalView,
      bindSync: (push) => {
        this.pushTerminals = push
        // A view that closes late must not cut off one opened since, so it only clears its own
        // function.
        return () => {
          if (this.pushTerminals === push) this.pushTerminals = null
        }
      },
    })
  }

  private get terminalView() {
    return getTerminalViewState(this.drive, (terminal) => this.voltage(PIN[terminal]))
  }

  private switchInput(input: 0 | 1) {
    // Builds a new pair and leaves the other input alone: from U and I, switching input 1 gives U
    // and U.
    const modes = this.drive.analogModes.map((mode, at) => (at === input ? (mode === 'U' ? 'I' : 'U') : mode))
    this.drive.setAnalogModes([modes[0]!, modes[1]!])
    // At once, so that the new mode doesn't wait for the pause between runs.
    this.update(true)
  }

  // ---- What the work keeps -----------------------------------------------------------------------------------------

  protected settings() {
    // Text by which two states of the settings can be compared. Reference and direction count only
    // in local control; otherwise a turn of the potentiometer would look like a new setting.
    const { parameters, controlMode, direction, referenceFrequency } = keptSettings(this.drive.state)
    // In remote control reference and direction come from the terminals.
    const own = controlMode === 'LOC' ? [direction, referenceFrequency] : []
    return JSON.stringify([parameters, controlMode, own, this.drive.analogModes])
  }

  protected store() {
    const [AI1, AI2] = this.drive.analogModes
    // The drive's own settings are spread last and win over a foreign field of the same name.
    this.data.panelState = { ...foreignFields(this.data.panelState), ...keptSettings(this.drive.state) }
    this.data.analogInputModes = { AI1, AI2 }
  }

  // ---- Display -----------------------------------------------------------------------------------------------------

  protected show() {
    this.display.show(this.drive.state, this.drive.analogModes)
    // The view is worked out only while one is open, as the optional call skips its argument too.
    this.pushTerminals?.(this.terminalView)
  }
}

/**
 * Missing or unknown values fall back to voltage at AI1 and current at AI2, so data without modes
 * are fine.
 */
function readModes(stored: unknown): Acs510['analogModes'] {
  const { AI1, AI2 } = (stored ?? {}) as Record<string, unknown>
  return [AI1 === 'I' ? 'I' : 'U', AI2 === 'U' ? 'U' : 'I']
}
