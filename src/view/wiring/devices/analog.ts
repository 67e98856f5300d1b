import { type AnalogRange, type AnalogSignal, openCircuit, resolveAnalogSignal } from '#drives/analog-signal.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { storedNumber } from './stored.ts'
import { isAcSupply, sideOf } from './supply.ts'

const { none } = POTENTIAL

/** A tap opens a list of values, of which one is set and kept with the work. */
abstract class Adjustable extends Sprite {
  protected abstract readonly field: string
  protected abstract readonly usual: number
  protected abstract readonly settings: readonly number[]
  protected abstract describe(value: number): string

  protected get setting(): number {
    return storedNumber(this.data[this.field], this.usual)
  }

  protected override onPlaced() {
    this.data[this.field] = this.setting
  }

  override onTap() {
    this.circuit.openDialog?.('show.picker', {
      options: this.settings.map((value) => this.describe(value)),
      value: this.settings.indexOf(this.setting),
      cb: (index) => this.takeData({ ...this.data, [this.field]: this.settings[index] ?? this.setting }),
    })
  }
}

/** Eleven values from 0 to the end of a scale. */
const scale = (end: number) => Array.from({ length: 11 }, (_, step) => (step * end) / 10)

class Potentiometer extends Adjustable {
  protected readonly field = 'voltage'
  protected readonly usual = 5
  protected readonly settings = scale(10)

  protected describe(value: number) {
    return `输出信号${value}V`
  }

  /** Its plus lies at the end meant for the ground: it works the other way round. */
  private isTurned = false

  /** The end that is fed, then the other one. */
  private get ends(): readonly [Pin, Pin] {
    const [first, last] = [this.pin(1), this.pin(3)]
    return this.isTurned ? [last, first] : [first, last]
  }

  private get isFed() {
    const [start] = this.ends
    return start.reportedVoltage !== none && start.resolvedWireDcPolarity !== 'negative'
  }

  /** In V. Without a way back to its supply nothing drops on the way, and the wiper lies at the full voltage. */
  private get output(): number {
    const [start, end] = this.ends
    const source = start.resolvedWireDcSourceId
    const isReturn = ({ wireDcPolarity, owner }: Pin) =>
      wireDcPolarity === 'negative' && owner !== null && source!.startsWith(`${owner.id}:`)
    if (source && !this.circuit.findConnectedPin(end, isReturn)) return 10
    return this.isTurned ? 10 - this.setting : this.setting
  }

  protected override evaluate(pin: Pin) {
    // What reaches an end through the potentiometer itself comes after the other one.
    if (pin.index !== 2 && this.pin(4 - pin.index).resolvedWireDcPolarity !== 'positive')
      this.isTurned = pin.index === 3 && pin.resolvedWireDcPolarity === 'positive'
    const [start, end] = this.ends
    if (pin.index === 2 && pin.reportedVoltage !== none) pin.voltageType = this.output * 10
    if (pin !== end) return
    pin.voltageType = VOLTAGE.driveZero
    // The whole voltage drops on the way through it.
    if (start.resolvedWireDcPolarity === 'positive') pin.resolvedWireDcPolarity = 'negative'
  }

  override neighbours(pin: Pin): readonly Pin[] {
    const [start, end] = this.ends
    return pin === start && pin.resolvedWireDcPolarity !== 'negative' ? [this.pin(2), end] : []
  }

  override getAnalogSignal(pin: Pin) {
    return pin.index === 2 && this.isFed ? resolveAnalogSignal('0-10V', this.output, { source: 'potentiometer' }) : null
  }
}

/** What a transmitter measures: its unit, the end of its scale, and what its signal calls itself. */
interface Measure {
  unit: string
  end: number
  source: string
}

const TEMPERATURE: Measure = { unit: '°C', end: 100, source: 'temperature-transmitter' }
const PRESSURE: Measure = { unit: 'MPa', end: 50, source: 'pressure-transmitter' }

/** Turns a measured value, which a tap sets, into a signal while it is supplied. Its last pin is the output. */
abstract class Transmitter extends Adjustable {
  // One name for whatever it measures, as works have always stored it.
  protected readonly field = 'temperature'
  protected readonly usual = 30
  protected readonly settings: readonly number[]
  protected readonly measure: Measure
  protected abstract readonly range: AnalogRange
  private readonly reading = this.addScreenText('value', { fill: '#fff', align: 'center' })

  constructor(setup: SpriteSetup, measure: Measure) {
    super(setup)
    this.measure = measure
    this.settings = scale(measure.end)
  }

  protected abstract isSupplied(): boolean
  /** The signal in the range's unit. */
  protected abstract signalOf(value: number): number
  /** The voltage class by which the output passes the signal on. */
  protected abstract classOf(signal: AnalogSignal): number

  protected override onData() {
    this.reading.text = this.state === 'on' ? `${this.setting}${this.measure.unit}` : ''
  }

  protected override evaluate(pin: Pin) {
    if (pin.index === this.pins.length) pin.voltageType = this.state === 'on' ? this.classOf(this.signal) : 0
  }

  override onCircuitSettled() {
    if (this.switchTo(this.isSupplied() ? 'on' : 'off')) this.onData()
  }

  private get signal() {
    const { source } = this.measure
    return this.state === 'on'
      ? resolveAnalogSignal(this.range, this.signalOf(this.setting), { source })
      : openCircuit(this.range, source)
  }

  override getAnalogSignal(pin: Pin, input?: Pin) {
    if (pin.index !== this.pins.length) return null
    return input && !this.isClosedBy(input) ? openCircuit(this.range, this.measure.source) : this.signal
  }

  /**
   * Whether the signal finds the way back: from a terminal for 0 V of the device that reads it to the supply that feeds the
   * transmitter. Meters have none that would tell.
   */
  private isClosedBy({ owner }: Pin): boolean {
    const [plus] = this.pins
    const grounds = (owner as Sprite).pins.filter(({ wireDcPolarity }) => wireDcPolarity === 'negative')
    const isFedOver = (ground: Pin) => this.circuit.resolveDcLoadSupply(plus!, ground).kind === 'powered'
    return grounds.length === 0 || !plus!.resolvedWireDcSourceId || grounds.some(isFedOver)
  }
}

class VoltageTransmitter extends Transmitter {
  protected readonly range = '0-10V'

  protected isSupplied() {
    return this.isFedDc(1, 2)
  }

  protected signalOf(value: number) {
    return (value / this.measure.end) * 10
  }

  protected classOf(signal: AnalogSignal) {
    return signal.value * 10
  }

  protected describe(value: number) {
    return `${value}${this.measure.unit} -输出信号${this.signalOf(value)}V`
  }
}

class CurrentTransmitter extends Transmitter {
  protected readonly range = '4-20mA'

  protected override onPlaced() {
    super.onPlaced()
    this.data.outputRange = this.range
  }

  protected isSupplied() {
    // A signal of 4 or 6 V has the class of a 24 V supply.
    return sideOf(this.voltage(1)) === 'plus' && !this.analogInput(1)
  }

  protected signalOf(value: number) {
    return 4 + Math.min(1, Math.max(0, value / this.measure.end)) * 16
  }

  protected classOf(signal: AnalogSignal) {
    return signal.percent
  }

  protected describe(value: number) {
    return `${value}${this.measure.unit} - 输出电流 ${this.signalOf(value).toFixed(1)}mA`
  }
}

/** Turns a minute at the end of its range. */
const TOP_SPEED = 2880
/** The voltage class that stands for it, where no sender tells its signal. */
const TOP_CLASS = 500
/** Whole turns. What binary fractions take away from a value of 7 V isn't a turn less. */
const speedAt = (part: number) => Math.floor(Number((part * TOP_SPEED).toFixed(6)))

/** Shows the speed that an analog signal stands for. */
class Tachometer extends Sprite {
  private speed = 0
  private readonly reading = this.addScreenText('speed', { fill: '#ff0000', fontSize: 16, align: 'center' })

  override onCircuitSettled() {
    const works = this.isAcross(1, 2, isAcSupply) || this.circuit.has24V(this.pin(1), this.pin(2))
    this.setStateIfChanged(works ? 'working' : 'off')
    const fault = this.measure()
    if (fault) this.say(fault)
    else this.hideMsg()
    this.reading.text = works ? `${this.speed} 转/分` : ''
  }

  override onSignal() {
    this.onCircuitSettled()
  }

  /** Keeps the last speed when the input can't be read, and names the bubble that tells why. */
  private measure(): string | null {
    const signal = this.analogInput(3)
    const voltage = this.voltage(3)
    if (signal && !signal.valid) return 'badSignal'
    if (signal) this.speed = speedAt(signal.percent / 100)
    else if (voltage === 0 || (voltage >= 10 && voltage <= TOP_CLASS)) this.speed = speedAt(voltage / TOP_CLASS)
    else if (voltage !== none) return 'badVoltage'
    return null
  }
}

export const analog = {
  PotentiometerSprite: of(Potentiometer),
  TemperatureTransmitterSprite: of(VoltageTransmitter, TEMPERATURE),
  TemperatureTransmitterMASprite: of(CurrentTransmitter, { ...TEMPERATURE, source: 'temperature-transmitter-ma' }),
  PressureTransmitterSprite: of(VoltageTransmitter, PRESSURE),
  PressureTransmitterMASprite: of(CurrentTransmitter, { ...PRESSURE, source: 'pressure-transmitter-ma' }),
  TachometerSprite: of(Tachometer),
  BrakingResistorSprite: of(Sprite),
} satisfies Family
