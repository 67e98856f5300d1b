import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import { Box, contains } from '#view/canvas/index.ts'
import { ChatterGuard } from '#view/wiring/devices/chatter-guard.ts'
import { Sprite } from '#view/wiring/devices/sprite.ts'
import { findSpoiltSupply, sideOf } from '#view/wiring/devices/supply.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'

const { l1, l2, l3, none } = POTENTIAL
const PHASES = [l1, l2, l3]
const TOAST_MS = 3000

/** What the rectifier holds terminals at against earth, by their markings, in V. */
const DC_LINK: Readonly<Record<string, number>> = { 'DC+': 283, '(+)': 283, 'BRK+': 283, 'DC-': -283 }

/** Going dark, a drive may switch the mains off its output by its own relay, and on again as it is back. */
const RETURNS = { limit: 4, burstMs: 1400 }

/** A drive asks for no more than ten runs a second, whatever its inputs do. */
const RUN_PAUSE_MS = 100

const isGround = ({ reportedVoltage }: Pin) => sideOf(reportedVoltage) === 'minus'
/** At an analog input that no signal source answers for, these are percent of its scale. */
const isAnalogClass = (voltage: number) => voltage >= 0 && voltage <= 100 && voltage !== POTENTIAL.none

const MOTOR_CLASSES: readonly [below: number, voltage: number][] = [
  [14, VOLTAGE.driveSlow],
  [30, VOLTAGE.driveMedium],
  [Number.POSITIVE_INFINITY, VOLTAGE.driveFast],
]

/** By which a motor tells slow, medium and fast; its real speed it asks for. */
export const motorClass = (frequency: number) => MOTOR_CLASSES.find(([below]) => Math.abs(frequency) < below)![1]

/**
 * What all drives on the panel do alike. They look at their terminals once a run is over, contacts that change over
 * included, and ask for another run only when something has changed that a pin carries.
 */
export abstract class Drive extends Sprite {
  private cancelLook: (() => void) | null = null
  private runIsAsked = false
  private lastRunAt = Number.NEGATIVE_INFINITY
  /** What the pins carried in the last run. */
  private carried = ''
  /** What its analog outputs have sent last. */
  private sent = ''
  private isLifted = false
  /** The terminal of its own supplies or of its output that the mains have reached. */
  private spoilt: Pin | undefined
  private toldAt = Number.NEGATIVE_INFINITY
  private readonly returns = new ChatterGuard(RETURNS.limit, RETURNS.burstMs)

  /** Every pin holds what the whole run has brought. */
  protected abstract look(now: number): void
  /** All that pins carry and join but analog signals, as text. */
  protected abstract outputs(): string
  /** Terminals at which it feeds a motor. */
  protected abstract readonly motorPins: ReadonlySet<number>
  /** Terminals at which it sends analog signals. */
  protected abstract readonly analogOutputs: readonly number[]
  abstract override getAnalogSignal(pin: Pin, input?: Pin): AnalogSignal | null
  /** Shows the present state on the body. */
  protected abstract draw(): void

  override onCircuitSettled() {
    this.carried = this.outputs()
    this.sent = this.signals()
    this.onSignal()
  }

  override onSignal() {
    this.cancelLook ??= this.after(0, () => this.lookNow())
  }

  private lookNow() {
    this.cancelLook?.()
    this.cancelLook = null
    this.look(this.circuit.clock.now())
    this.update()
  }

  /** Under a finger that carries it, its display rests: each change would hold up the finger. */
  override onCarried(isCarried: boolean) {
    this.isLifted = isCarried
    if (!isCarried) this.update(true)
  }

  /** After anything that the drive did. A finger's wish doesn't wait. */
  protected update(atOnce = false) {
    if (this.isLifted) return
    this.draw()
    const pause = this.lastRunAt + RUN_PAUSE_MS - this.circuit.clock.now()
    // Then display and panel change in the same frame.
    if (atOnce || pause <= 0) this.tell()
    else if (!this.runIsAsked && (this.outputs() !== this.carried || this.signals() !== this.sent)) {
      this.runIsAsked = true
      this.after(pause, () => {
        this.runIsAsked = false
        this.tell()
      })
    }
  }

  private get wiredOutputs() {
    return this.analogOutputs.map((output) => this.pin(output)).filter(({ lines }) => lines.length > 0)
  }

  private signals(): string {
    return this.wiredOutputs.map((pin) => this.signalText(this.getAnalogSignal(pin)?.value)).join()
  }

  /** Two values with the same text need not be told apart. */
  protected signalText(value: number | undefined) {
    return String(value)
  }

  /** What is new, if anything is: of a drive that speeds up mostly nothing but what a meter shows. */
  private tell() {
    const isSame = this.outputs() === this.carried
    const signals = this.signals()
    if (isSame && signals === this.sent) return
    this.lastRunAt = this.circuit.clock.now()
    if (isSame && this.wiredOutputs.every((pin) => this.circuit.passSignal(pin))) {
      this.sent = signals
      return
    }
    this.circuit.run(false, 'drive')
    // Seen a moment later, what it shows would be drawn once more.
    if (this.cancelLook && !this.circuit.coordinator.isRunning()) this.lookNow()
  }

  override dcLinkVolts({ label }: Pin) {
    return this.state === 'off' ? undefined : DC_LINK[label]
  }

  /** Also at 0 Hz, and as long as it brings the motor to rest. */
  override switchesOutput({ index, pinType }: Pin) {
    return this.motorPins.has(index) && (this.state === 'run' || pinType !== none)
  }

  /** The key under a finger, by its name in the record. */
  protected keyAt(at: Point): string | undefined {
    return Object.entries(this.record.taps ?? {}).find(([, box]) => contains(box, at))?.[0]
  }

  /** Shows that a finger is on a key; the answer lets it up again. */
  protected darken(key: string): () => void {
    const { x, y, width, height } = this.record.taps![key]!
    const cornerRadius = 0.34 * Math.min(width, height)
    const look = { cornerRadius, fill: 'rgba(0,0,0,0.18)', order: 4, hittable: false }
    const shade = new Box({ x, y, width, height, ...look })
    this.node.add(shade)
    return () => shade.remove()
  }

  /**
   * The mains terminals in the order of the phases that they carry; fewer than three without its full supply. A drive
   * makes its own phases: whichever way its supply is wired, the motor turns the same way.
   */
  protected inPhaseOrder(terminals: readonly number[]): readonly number[] {
    return PHASES.flatMap((phase) => terminals.find((terminal) => this.code(terminal) === phase) ?? [])
  }

  /**
   * What the drive makes itself hangs on the mains only in this model. Nor is it a short circuit where the mains meet
   * another phase of its output: that spoils the drive.
   */
  override conductsShort(_from: Pin, to: Pin) {
    if (this.analogOutputs.includes(to.index)) return false
    return !this.motorPins.has(to.index) || !this.circuit.isOnMains(to)
  }

  /**
   * Whether the mains reach the drive's own 10 V, 24 V or 0 V, or its output, as past a bypass contactor without
   * interlock. No real one survives that, fed or not: it is dark as long as they do. `terminals` are those of the mains.
   */
  protected isSpoilt(terminals: readonly number[]): boolean {
    const before = this.spoilt
    // Of two contactors that change over one may be a moment late.
    if (this.circuit.isSettling) return before !== undefined
    const isFed = terminals.some((terminal) => this.code(terminal) !== none)
    const spoilt =
      (isFed ? findSpoiltSupply(this.pins, terminals, this.circuit.lines) : undefined) ??
      this.pins.find((pin) => this.motorPins.has(pin.index) && pin.reported !== none && this.circuit.isOnMains(pin))
    if (before && !spoilt && !this.returns.allows(this.circuit)) return true
    this.spoilt = spoilt
    const now = this.circuit.clock.now()
    if (spoilt && !before && now - this.toldAt >= TOAST_MS) {
      this.toldAt = now
      const title = `端子“${spoilt.label}”接到了主电源，变频器已断电`
      this.circuit.requestToast({ title, icon: 'none', duration: TOAST_MS })
    }
    return spoilt !== undefined
  }

  /** Which of so many inputs contacts join to a DC supply, be that on or off. */
  protected closedInputs(first: number, count: number): boolean[] {
    const isSupply = ({ wireDcSourceId }: Pin) => wireDcSourceId !== null
    return Array.from(
      { length: count },
      (_, at) => this.circuit.findConnectedPin(this.pin(first + at), isSupply) !== null,
    )
  }

  /** An analog input in percent; null without a signal or without its ground. */
  protected analogPercent(input: Pin, ground: Pin): number | null {
    const signal = isGround(ground) ? this.analogSignal(input, ground) : null
    return signal?.valid ? signal.percent : null
  }

  /** What a device sends to an analog input; from one that doesn't tell, the voltage between input and ground. */
  protected analogSignal(input: Pin, ground: Pin): AnalogSignal | null {
    const signal = this.analogInput(input.index)
    if (signal) return signal
    const voltage = input.reportedVoltage
    const isSignal = isAnalogClass(voltage) && isGround(ground)
    return isSignal ? resolveAnalogSignal('0-10V', voltage / 10, { source: 'voltage' }) : null
  }

  /** Whether a braking resistor hangs between the two terminals, whichever way round. */
  protected isBraked(plus: Pin, minus: Pin): boolean {
    const far = new Set(this.circuit.walk([minus]))
    for (const pin of this.circuit.walk([plus]))
      if (pin.owner instanceof Sprite && pin.owner.type === 'BrakingResistorSprite')
        if (pin.owner.pins.some((other) => other !== pin && far.has(other))) return true
    return false
  }
}
