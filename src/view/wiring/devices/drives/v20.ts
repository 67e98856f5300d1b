import { resolveAnalogSignal } from '#drives/analog-signal.ts'
import { V20 } from '#drives/v20/drive.ts'
import { Fingers, type Key, type Press } from '#drives/v20/fingers.ts'
import { Keypad } from '#drives/v20/keypad.ts'
import { keptSettings, readPanelState } from '#drives/v20/state.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { motorClass } from './drive.ts'
import { type EarlierPlaces, inTodaysOrder } from './earlier-pins.ts'
import { KeypadDrive } from './keypad-drive.ts'
import { V20Display } from './v20-display.ts'

const { none } = POTENTIAL

/** Terminals by number, as the record has them. */
const PIN = {
  PE_IN: 1,
  L1: 2,
  L2: 3,
  L3: 4,
  PLUS10: 5,
  AI1: 6,
  AI2: 7,
  AO1: 8,
  ZERO10: 9,
  DI1: 12,
  DIC: 16,
  PLUS24: 17,
  ZERO24: 18,
  DO1_PLUS: 19,
  DO1_MINUS: 20,
  NC: 21,
  NO: 22,
  C: 23,
  PE_OUT: 24,
  U: 25,
  V: 26,
  W: 27,
} as const
const SUPPLIES: ReadonlyMap<number, number> = new Map([
  [PIN.PLUS10, VOLTAGE.drivePlus10],
  [PIN.PLUS24, VOLTAGE.drivePlus24],
  [PIN.ZERO10, VOLTAGE.driveZero],
  [PIN.ZERO24, VOLTAGE.driveZero],
])
const MAINS = [PIN.L1, PIN.L2, PIN.L3]
const MOTOR_PINS: ReadonlySet<number> = new Set([PIN.U, PIN.V, PIN.W])

const KEYS: Readonly<Record<string, Key>> = { stop: 'STOP', run: 'RUN', menu: 'M', ok: 'OK', up: 'UP', down: 'DOWN' }

/** The first works had the power terminals in front, and no direct-current link. */
const earlierPlaces: EarlierPlaces = (stored) =>
  stored === 27 ? [4, 1, 2, 3, ...Array.from({ length: 19 }, (_, at) => at + 9), 8, 5, 6, 7] : null

/** The compact drive with a six-key panel. */
export class V20Sprite extends KeypadDrive<Press> {
  protected readonly brand = 'v20'
  protected readonly keys = KEYS
  protected readonly repeating: ReadonlySet<Press> = new Set(['UP', 'DOWN'])
  protected readonly motorPins = MOTOR_PINS
  protected readonly analogOutputs = [PIN.AO1]
  protected readonly drive: V20
  protected readonly keypad: Keypad
  private readonly display: V20Display
  private fingers: Fingers | null = null
  private mains: readonly number[] = []

  constructor(setup: SpriteSetup) {
    super(inTodaysOrder(setup, earlierPlaces))
    this.drive = new V20(readPanelState(this.data.v20PanelState))
    this.keypad = new Keypad(this.drive)
    const { display, status } = this.record.screens!
    this.display = new V20Display(display!, status!)
    this.node.add(this.display.node)
    this.begin()
  }

  protected override onPlaced() {
    this.fingers = new Fingers(this.circuit.clock, (press, steps) => this.key(press, steps))
    super.onPlaced()
  }

  protected override onRemoved() {
    this.fingers?.reset()
    super.onRemoved()
  }

  protected takeSettings() {
    this.drive.takeSettings(readPanelState(this.data.v20PanelState))
  }

  protected look(now: number) {
    const isSpoilt = this.isSpoilt(MAINS)
    this.mains = this.inPhaseOrder(MAINS)
    const ground = this.pin(PIN.ZERO10)
    const terminals = {
      isFed: this.mains.length === MAINS.length && !isSpoilt,
      digital: [0, 1, 2, 3].map((input) => this.circuit.has24V(this.pin(PIN.DI1 + input), this.pin(PIN.DIC))),
      analog: [this.analogSignal(this.pin(PIN.AI1), ground), this.analogSignal(this.pin(PIN.AI2), ground)],
    }
    this.follow(() => this.drive.judge(terminals, now))
    if (!this.drive.state.powered) this.drive.watchContacts(this.closedInputs(PIN.DI1, 4))
  }

  /** Faults and a setpoint that buttons have moved are kept with the next edit, but are none themselves. */
  private follow(work: () => void) {
    const { faultHistory, parameters } = this.drive.state
    work()
    const { state } = this.drive
    if (faultHistory !== state.faultHistory || parameters !== state.parameters) this.store()
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  protected outputs() {
    const { state, digitalOutputs, isTurning, deviceState } = this.drive
    const speed = isTurning && [state.effectiveDirection, motorClass(state.outputFrequency)]
    return [deviceState, speed, ...digitalOutputs, ...this.mains].join()
  }

  override neighbours({ index }: Pin): readonly Pin[] {
    const to = (...numbers: number[]) => numbers.map((number) => this.pin(number))
    const { state, isTurning, digitalOutputs } = this.drive
    const [transistor, relay] = digitalOutputs
    const forward = state.effectiveDirection === 'FWD'
    switch (index) {
      case PIN.PE_IN:
        return to(PIN.PE_OUT)
      case PIN.PE_OUT:
        return to(PIN.PE_IN)
      case PIN.ZERO10:
        return to(PIN.ZERO24)
      case PIN.ZERO24:
        return to(PIN.ZERO10)
      case PIN.DO1_PLUS:
        return transistor ? to(PIN.DO1_MINUS) : []
      case PIN.DO1_MINUS:
        return transistor ? to(PIN.DO1_PLUS) : []
      case PIN.C:
        return to(relay ? PIN.NO : PIN.NC)
      case PIN.NO:
        return relay ? to(PIN.C) : []
      case PIN.NC:
        return relay ? [] : to(PIN.C)
      case PIN.L1:
      case PIN.L2:
      case PIN.L3: {
        const outputs = forward ? [PIN.U, PIN.V, PIN.W] : [PIN.U, PIN.W, PIN.V]
        const output = isTurning ? [outputs[this.mains.indexOf(index)]!] : []
        // In this model the drive's own supplies hang on the mains.
        const supplies = index === PIN.L3 && state.powered ? SUPPLIES.keys() : []
        return to(...output, ...supplies)
      }
      default:
        return []
    }
  }

  protected override evaluate(pin: Pin) {
    if (pin.reported === none) return
    const supply = SUPPLIES.get(pin.index)
    if (supply !== undefined && this.drive.state.powered) pin.voltageType = supply
    else if (MOTOR_PINS.has(pin.index) && this.drive.isTurning)
      pin.voltageType = motorClass(this.drive.state.outputFrequency)
  }

  override getAnalogSignal({ index }: Pin) {
    const { state, analogOutput } = this.drive
    if (index === PIN.PLUS10 && state.powered) return resolveAnalogSignal('0-10V', 10, { source: 'v20-reference' })
    if (index !== PIN.AO1 || analogOutput === null) return null
    return resolveAnalogSignal('0-20mA', analogOutput, { source: 'v20-ao1' })
  }

  // ---- Keys --------------------------------------------------------------------------------------------------------

  protected override onPartPress(part: string) {
    if (part === 'screen') this.openPanel()
  }

  protected override holdKey(key: Press) {
    return this.fingers!.press(key as Key)
  }

  // ---- What the work keeps -----------------------------------------------------------------------------------------

  protected settings() {
    const { state, isRemote } = this.drive
    const { parameters, direction, operationMode, frequencySelectionCompleted, ...view } = keptSettings(state)
    const { displayItem, selectedApplicationMacro } = view
    // Otherwise the terminals say which way.
    const own = isRemote ? [] : [direction]
    return JSON.stringify([
      ...[parameters, operationMode, frequencySelectionCompleted, own],
      ...[displayItem, selectedApplicationMacro],
    ])
  }

  protected store() {
    this.data.v20PanelState = keptSettings(this.drive.state)
  }

  // ---- Display -----------------------------------------------------------------------------------------------------

  protected show() {
    this.display.show(this.drive.state)
  }

  protected override advance(now: number) {
    this.follow(() => super.advance(now))
  }
}
