/*
 * Puts a drive model with knob, keys, lamps and display on the wiring panel. A look at the circuit
 * gathers mains, contacts and analogue inputs for the drive to judge; afterwards the circuit asks
 * which terminals are joined and what they carry, and the answers follow the drive's state and the
 * phase order of the last look. The display is drawn from that same state. What a work keeps is
 * written to ms300PanelState, and at once when the fault history changes.
 */
import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import { Ms300 } from '#drives/ms300/drive.ts'
import { type Key, Keypad, type KnobTurn } from '#drives/ms300/keypad.ts'
import { displayText, isInWords, type Lamp, lamps } from '#drives/ms300/screen.ts'
import { keptSettings, type PanelState, readPanelState, setByHand } from '#drives/ms300/state.ts'
import { ms300SavedPin } from '#drives/panel-tables.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { motorClass } from './drive.ts'
import { type EarlierPlaces, inTodaysOrder } from './earlier-pins.ts'
import { KeypadDrive } from './keypad-drive.ts'

const { none } = POTENTIAL

/** Terminals by number, as the record has them. */
const PIN = {
  PLUS10: 1,
  ACM: 2,
  AVI: 3,
  ACI: 4,
  AFM: 5,
  RA: 6,
  RB: 7,
  RC: 8,
  MI1: 9,
  PLUS24: 16,
  PLUS24B: 17,
  DCM: 18,
  DCMB: 19,
  DFM: 20,
  R: 21,
  S: 22,
  T: 23,
  U: 24,
  V: 25,
  W: 26,
} as const
const MAINS: readonly number[] = [PIN.R, PIN.S, PIN.T]
const MOTOR_PINS: ReadonlySet<number> = new Set([PIN.U, PIN.V, PIN.W])
/**
 * Terminals whose voltage class is fixed. AFM and the motor terminals are left out because theirs
 * follows the drive.
 */
const CLASSES: Readonly<Record<number, number>> = {
  [PIN.PLUS10]: VOLTAGE.drivePlus10,
  [PIN.PLUS24]: VOLTAGE.drivePlus24,
  [PIN.PLUS24B]: VOLTAGE.drivePlus24,
  [PIN.ACM]: VOLTAGE.driveZero,
  [PIN.DCM]: VOLTAGE.driveZero,
  [PIN.DCMB]: VOLTAGE.driveZero,
}

const KEYS: Readonly<Record<string, Key>> = {
  run: 'RUN',
  stop: 'STOP',
  up: 'UP',
  down: 'DOWN',
  mode: 'MODE',
  enter: 'ENTER',
}

/** The place of each terminal, from 1, among the 27 of the first works; 0 for a new one. */
const FIRST_PLACES = [
  ...[0, 20, 18, 19, 21, 25, 26, 27, 10, 11, 12, 13, 14],
  ...[15, 16, 9, 0, 17, 0, 0, 1, 2, 3, 5, 6, 7],
]

/**
 * Up to 26 stored pins are taken as they stand. Above that, each terminal's place is looked up by
 * the stored count, and a 0 from the table is handed on as undefined. With 27 pins, terminal 2
 * finds its pin at place 20 and terminal 21 at place 1.
 */
const earlierPlaces: EarlierPlaces = (stored) =>
  stored <= FIRST_PLACES.length
    ? null
    : FIRST_PLACES.map((place, at) => ms300SavedPin(stored, at + 1, place || undefined))

const LIT = '#ff3a22'
const DARK = '#3b2d2b'
const BACKLIGHT = { on: '#170907', off: '#120f0f' }
/**
 * Half of a blink: lit for 250 ms, then dark for 250 ms.
 */
const BLINK_MS = 250

/** Digits are large; codes of groups and parameters smaller, and words as small as they must be. */
function sizeOf(text: string, { displayMessage, menu }: PanelState): number {
  // Words are tested before menus and messages, as their size depends on length alone: 12
  // characters still get 10.5, 13 get 9.5.
  if (isInWords(text)) return text.length > 12 ? 9.5 : 10.5
  // A message may cover any menu, so it is tested before the menu chooses the size.
  if (displayMessage) return 16
  return { OUTPUT: 18, GROUP: 16, PARAMETERS: 14, EDIT: 18 }[menu]
}

/** The compact drive with a knob and a display of five digits. */
export class Ms300Sprite extends KeypadDrive<Key, KnobTurn> {
  protected readonly brand = 'ms300'
  protected readonly keys = KEYS
  protected readonly repeating: ReadonlySet<Key> = new Set(['UP', 'DOWN'])
  protected readonly motorPins = MOTOR_PINS
  protected readonly analogOutputs = [PIN.AFM]
  protected readonly drive: Ms300
  protected readonly keypad: Keypad
  private mains: readonly number[] = []

  /**
   * Field values are set right after super returns, so backlight, digits and lamps exist before
   * begin runs in the constructor.
   */
  private readonly backlight = this.addScreen('display', { fill: BACKLIGHT.off, cornerRadius: 2 })
  private readonly digits = this.addScreenText('display', { align: 'center', bold: true, fill: LIT })
  private readonly lamps = {
    run: this.addLamp('run'),
    forward: this.addLamp('forward'),
    reverse: this.addLamp('reverse'),
    stop: this.addLamp('stop'),
    plc: this.addLamp('plc'),
  }

  /**
   * The pins are put in order before the base class takes them. The drive is then restored from
   * the record, and the keypad is built on that same drive before begin.
   */
  constructor(setup: SpriteSetup) {
    super(inTodaysOrder(setup, earlierPlaces))
    this.drive = new Ms300(readPanelState(this.data.ms300PanelState))
    this.keypad = new Keypad(this.drive)
    this.begin()
  }

  protected takeSettings() {
    this.drive.takeSettings(readPanelState(this.data.ms300PanelState))
  }

  protected look(now: number) {
    // Kept from before judge, for the comparison at the end. That one goes by identity: it stores
    // when judge has put another history in place, and would miss a change made inside the same
    // one.
    const faults = this.drive.state.faultHistory
    const isSpoilt = this.isSpoilt(MAINS)
    this.mains = this.inPhaseOrder(MAINS)
    // Seven inputs are read, from terminal 9 to 15, each for 24 V against DCM. The second common
    // needs no test of its own, since neighbours joins it to the first.
    this.drive.judge(
      {
        isFed: this.mains.length === MAINS.length && !isSpoilt,
        inputs: Array.from({ length: 7 }, (_, at) => this.circuit.has24V(this.pin(PIN.MI1 + at), this.pin(PIN.DCM))),
        analog: { AVI: this.analogInput(PIN.AVI), ACI: this.analogInput(PIN.ACI) },
      },
      now,
    )
    // Without power the drive is also told which of its inputs are closed; powered is read after
    // judge, so it fits the present mains.
    if (!this.drive.state.powered) this.drive.watchContacts(this.closedInputs(PIN.MI1, 7))
    if (faults !== this.drive.state.faultHistory) this.store()
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  protected outputs() {
    // Speed counts only by its motorClass, and only while the motor turns; a ramp within one class
    // leaves the text unchanged.
    const { state, relay, dfm, isTurning, deviceState } = this.drive
    const speed = isTurning && [state.effectiveDirection, motorClass(state.outputFrequency)]
    return [deviceState, speed, relay, dfm, ...this.mains].join()
  }

  override neighbours({ index }: Pin): readonly Pin[] {
    const to = (...numbers: number[]) => numbers.map((number) => this.pin(number))
    const { relay, dfm, isTurning, state } = this.drive
    // A changeover contact: RC is joined to RA with the relay on, to RB with it off. The other one
    // falls through all the tests below and gets an empty list.
    const closed = relay ? PIN.RA : PIN.RB
    // DFM is one of the commons as long as its output is on. Each of them names all the others, so
    // DCM then leads to DCMB and DFM.
    const commons: number[] = [PIN.DCM, PIN.DCMB, ...(dfm ? [PIN.DFM] : [])]
    if (index === PIN.RC) return to(closed)
    if (index === closed) return to(PIN.RC)
    if (index === PIN.PLUS24) return to(PIN.PLUS24B)
    if (index === PIN.PLUS24B) return to(PIN.PLUS24)
    if (commons.includes(index)) return to(...commons.filter((common) => common !== index))
    // From here on only R, S and T of a powered drive are left.
    if (!state.powered || !MAINS.includes(index)) return []
    // Reverse swaps V and W, which turns the phase order round. The place in mains then picks the
    // motor terminal: the third phase feeds W forwards and V in reverse.
    const motor = state.effectiveDirection === 'FWD' ? [PIN.U, PIN.V, PIN.W] : [PIN.U, PIN.W, PIN.V]
    const output = isTurning ? [motor[this.mains.indexOf(index)]!] : []
    // In this model the drive's own supplies hang on the mains.
    const supplies = index === PIN.T ? [PIN.PLUS10, PIN.ACM, PIN.AFM, PIN.PLUS24, PIN.DCM] : []
    // The second terminals for 24 V and 0 V are not among the supplies, as they are reached
    // through the first ones.
    return to(...output, ...supplies)
  }

  protected override evaluate(pin: Pin) {
    if (pin.reported === none) return
    const { index } = pin
    // A pin without potential has already been turned away, so these classes are given only where
    // one arrives. AFM takes the percentage as its class, and 0 if there is no output.
    if (index in CLASSES) pin.voltageType = CLASSES[index]!
    else if (index === PIN.AFM) pin.voltageType = this.drive.analogOutput?.percent ?? 0
    else if (MOTOR_PINS.has(index) && this.drive.isTurning)
      pin.voltageType = motorClass(this.drive.state.outputFrequency)
  }

  override getAnalogSignal({ index }: Pin): AnalogSignal | null {
    if (index === PIN.AFM) return this.drive.analogOutput
    // The reference gives its 10 V only while the drive has power; other terminals give no signal.
    if (index !== PIN.PLUS10 || !this.drive.state.powered) return null
    return resolveAnalogSignal('0-10V', 10, { source: 'ms300-reference' })
  }

  // ---- Keys --------------------------------------------------------------------------------------------------------

  protected override onPartPress(part: string) {
    if (part === 'screen') this.openPanel()
  }

  protected override turnKnob({ knobPercent, turn }: KnobTurn) {
    this.drive.turnKnob(knobPercent, turn)
  }

  // ---- What the work keeps -----------------------------------------------------------------------------------------

  protected settings() {
    return setByHand(this.drive.state)
  }

  protected store() {
    this.data.ms300PanelState = keptSettings(this.drive.state)
  }

  // ---- Display -----------------------------------------------------------------------------------------------------

  private addLamp(name: string) {
    // A lamp starts dark; show colours it later.
    return this.addScreen(name, { fill: DARK, cornerRadius: 2.5, stroke: '#202426', strokeWidth: 0.5 })
  }

  protected show() {
    const { state } = this.drive
    this.backlight.set({ fill: state.powered ? BACKLIGHT.on : BACKLIGHT.off })
    // The text comes first because the size of the digits is worked out from it.
    const text = displayText(state)
    this.digits.set({ text, fontSize: sizeOf(text, state) })
    // Counted from the panel's time, so all blinking lamps keep step: at 600 ms two halves have
    // passed and they are lit, at 800 ms three and they are dark.
    const blinks = Math.floor(this.now / BLINK_MS) % 2 === 0
    const isLit = (lamp: Lamp) => lamp === 'on' || (lamp === 'blinking' && blinks)
    // Each name that lamps returns must also be a key of this.lamps; the cast only tells the type
    // checker so.
    for (const [name, lamp] of Object.entries(lamps(state)) as [keyof typeof this.lamps, Lamp][])
      this.lamps[name].set({ fill: isLit(lamp) ? LIT : DARK })
  }
}
