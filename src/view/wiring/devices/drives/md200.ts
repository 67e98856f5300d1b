/*
 * Ties a drive model to its place on the wiring panel. Each look at the circuit turns the
 * terminals into inputs for the drive's judge; the circuit then asks back which pins the drive
 * joins, what voltage they carry and which analogue signal they give, and the answers come from
 * the drive's state. The phase order found by the last look is kept in mains, where the terminal
 * answers read it. Settings travel between the record and the drive in the form of
 * md200PanelState, written anew at each update.
 */
import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import { Md200 } from '#drives/md200/drive.ts'
import { type Key, Keypad } from '#drives/md200/keypad.ts'
import { analogOutput } from '#drives/md200/signals.ts'
import { keptSettings, readPanelState } from '#drives/md200/state.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { motorClass } from './drive.ts'
import { type EarlierPlaces, inTodaysOrder } from './earlier-pins.ts'
import { KeypadDrive } from './keypad-drive.ts'
import { Md200Display } from './md200-display.ts'

const { none } = POTENTIAL

/** Terminals by number, as the record has them. */
const PIN = {
  DI1: 1,
  DI4: 4,
  COM: 5,
  AI: 6,
  AO: 7,
  PLUS10: 8,
  GND: 9,
  TA: 10,
  TC: 11,
  R: 12,
  S: 13,
  T: 14,
  PE_IN: 17,
  U: 18,
  V: 19,
  W: 20,
  PE_OUT: 21,
} as const
const MAINS = [PIN.R, PIN.S, PIN.T]
const MOTOR_PINS: ReadonlySet<number> = new Set([PIN.U, PIN.V, PIN.W])

const KEYS: Readonly<Record<string, Key>> = {
  program: 'PRG',
  up: 'UP',
  enter: 'ENTER',
  multi: 'MFK',
  down: 'DOWN',
  shift: 'SHIFT',
  run: 'RUN',
  stop: 'STOP',
}

/** The first works had a few more terminals, and the power terminals first: the place of each one of today. */
const earlierPlaces: EarlierPlaces = (stored) =>
  stored < 25 ? null : [14, 15, 16, 17, 18, 10, 12, 9, 11, 21, 23, 1, 2, 3, 24, 25, 4, 5, 6, 7, 8]

/** The small drive with a display of red digits on the panel. */
export class Md200Sprite extends KeypadDrive<Key> {
  protected readonly brand = 'md200'
  protected readonly keys = KEYS
  protected readonly repeating: ReadonlySet<Key> = new Set(['UP', 'DOWN'])
  protected readonly motorPins = MOTOR_PINS
  protected readonly analogOutputs = [PIN.AO]
  protected readonly drive: Md200
  protected readonly keypad: Keypad
  private readonly display = new Md200Display()
  /**
   * Terminal numbers in the phase order found by the last look, not in the order of MAINS; empty
   * until then. Fewer than three entries mean that the drive is not fed.
   */
  private mains: readonly number[] = []

  /**
   * The saved pins are put in order before the base class gets them. A record with fewer than 25
   * pins stays as it is; from 25 on, terminal R, number 12, takes its pin from place 1. The keypad
   * works on the same drive object, and begin comes last because drive and keypad must exist by
   * then.
   */
  constructor(setup: SpriteSetup) {
    super(inTodaysOrder(setup, earlierPlaces))
    this.drive = new Md200(readPanelState(this.data.md200PanelState))
    this.keypad = new Keypad(this.drive)
    this.node.add(this.display.node)
    this.begin()
  }

  protected look(now: number) {
    const isSpoilt = this.isSpoilt(MAINS)
    this.mains = this.inPhaseOrder(MAINS)
    this.drive.judge(
      {
        isFed: this.mains.length === MAINS.length && !isSpoilt,
        digital: Array.from({ length: 4 }, (_, at) => this.isClosed(this.pin(PIN.DI1 + at))),
        analog: this.analogSignal(this.pin(PIN.AI), this.pin(PIN.GND)),
      },
      now,
    )
    // Asked after judge, so that powered belongs to the inputs just read. An unpowered drive is
    // also told which of its four inputs are closed.
    if (!this.drive.state.powered) this.drive.watchContacts(this.closedInputs(PIN.DI1, 4))
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  /** An input is on when contacts or the output of a sensor join it to COM, and with another supply's 24 V against it. */
  private isClosed(input: Pin): boolean {
    // An input without a wire is off at once, and the circuit is not asked.
    const common = this.pin(PIN.COM)
    return input.lines.length > 0 && (this.circuit.shareMinus(input, common) || this.circuit.has24V(input, common))
  }

  /**
   * The frequency enters only through motorClass, so a change that keeps the class leaves this
   * text as it was. The phase order is part of it, since swapped mains lines turn the motor the
   * other way.
   */
  protected outputs() {
    const { state, isRelayOn, isTransistorOn, isTurning, deviceState } = this.drive
    const speed = isTurning && [state.effectiveDirection, motorClass(state.outputFrequency)]
    return [deviceState, speed, isRelayOn, isTransistorOn, ...this.mains].join()
  }

  /**
   * Contacts answer from both of their ends. Mains are passed on in one direction only: R, S and T
   * name the motor terminals and supplies behind them, but U, V, W and PLUS10 name nothing.
   */
  override neighbours({ index }: Pin): readonly Pin[] {
    const to = (...numbers: number[]) => numbers.map((number) => this.pin(number))
    const { state, isRelayOn, isTransistorOn, isTurning } = this.drive
    const motor = state.effectiveDirection === 'FWD' ? [PIN.U, PIN.V, PIN.W] : [PIN.U, PIN.W, PIN.V]
    switch (index) {
      case PIN.PE_IN:
        return to(PIN.PE_OUT)
      case PIN.PE_OUT:
        return to(PIN.PE_IN)
      case PIN.TA:
        return isRelayOn ? to(PIN.TC) : []
      case PIN.TC:
        return isRelayOn ? to(PIN.TA) : []
      case PIN.DI4:
        return isTransistorOn ? to(PIN.COM) : []
      case PIN.COM:
        return isTransistorOn ? to(PIN.DI4) : []
      case PIN.R:
      case PIN.S:
      case PIN.T: {
        // What counts is the place in mains, not the terminal's number: with [13, 12, 14] terminal
        // R comes second and feeds V forwards, W in reverse. While the motor turns, each mains
        // terminal must be in the list, or the lookup finds nothing.
        const output = isTurning ? [motor[this.mains.indexOf(index)]!] : []
        // In this model the drive's own supplies hang on the mains.
        return to(...output, ...(index === PIN.T && state.powered ? [PIN.PLUS10, PIN.COM] : []))
      }
      default:
        return []
    }
  }

  /**
   * A pin that no potential reaches keeps its voltageType. At AO the value is multiplied by ten,
   * so 7.5 gives 75, and no signal gives 0.
   */
  protected override evaluate(pin: Pin) {
    if (pin.reported === none) return
    const { index } = pin
    const { state, isTurning } = this.drive
    if (MOTOR_PINS.has(index) && isTurning) pin.voltageType = motorClass(state.outputFrequency)
    else if (!state.powered) return
    else if (index === PIN.PLUS10) pin.voltageType = VOLTAGE.drivePlus10
    else if (index === PIN.COM || index === PIN.GND) pin.voltageType = VOLTAGE.driveZero
    else if (index === PIN.AO) pin.voltageType = 10 * (analogOutput(state)?.value ?? 0)
  }

  override getAnalogSignal({ index }: Pin): AnalogSignal | null {
    if (index === PIN.AO) return analogOutput(this.drive.state)
    if (index !== PIN.PLUS10 || !this.drive.state.powered) return null
    return resolveAnalogSignal('0-10V', 10, { source: 'md200-reference' })
  }

  // ---- Keys --------------------------------------------------------------------------------------------------------

  protected override onPartPress(part: string) {
    if (part === 'screen') this.openPanel()
    if (part !== 'analogMode') return
    // The drive is brought up to the present before the mode changes, so that the time already
    // gone still counts under the old one.
    this.advance(this.now)
    this.drive.setAnalogMode(this.drive.state.analogInputMode === 'U' ? 'I' : 'U')
    this.update(true)
  }

  // ---- What the work keeps -----------------------------------------------------------------------------------------

  protected settings() {
    // While terminals command the drive, the third entry is false, so a reversal by contact does
    // not look like a changed setting.
    const { parameters, analogInputMode, direction } = this.drive.state
    // Otherwise the terminals say which way.
    return JSON.stringify([parameters, analogInputMode, this.drive.isByKeypad && direction])
  }

  protected store() {
    this.data.md200PanelState = keptSettings(this.drive.state)
  }

  /** Also what is nobody's edit: a setpoint that terminals have moved, faults, and starts that a stop has refused. */
  protected override update(atOnce?: boolean) {
    // Stored first, so that the record is current when the base class goes on.
    this.store()
    super.update(atOnce)
  }

  protected takeSettings() {
    this.advance(this.now)
    this.drive.takeSettings(readPanelState(this.data.md200PanelState))
  }

  // ---- Display -----------------------------------------------------------------------------------------------------

  protected show() {
    this.display.show(this.drive.state)
  }
}
