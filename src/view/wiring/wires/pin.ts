import { type DcPolarity, POTENTIAL } from './potentials.ts'

export interface Point {
  x: number
  y: number
}

export type WireCircuitType = 'control' | 'power' | 'inherit'

/** What a device declares of a pin when it makes it; a run never changes it. */
export interface PinSettings {
  id?: string
  /** The marking that a person reads, "13/NO". */
  text?: string
  /** How far a finger may miss the disc, on each side. */
  extendWidth?: number
  wireCircuitType?: WireCircuitType
  wireDcPolarity?: DcPolarity
  /** Pins of one group are the two terminals of one DC source, "control24". */
  wireDcSourceGroup?: string
  /** In volts. */
  wireDcVoltage?: number
}

/** The device that a pin belongs to, as far as the pin and the circuit need it. */
export interface PinOwner {
  readonly id: string
  /** The name stored in scenes, "OnOffSprite". */
  readonly type: string
  /** From the device's own box to the scene, turned as the device is. */
  toScene(point: Point): Point
  /** The device's pins joined to this one inside it, in its present state. */
  neighbours(pin: Pin): readonly Pin[]
  /** The end at which the device hands on what this pin carries, as a load does that others hang behind in series. */
  passesOn?(pin: Pin): Pin | null
  /** The run has reported what the pin carries. A device that passes on something else writes it into the pin. */
  pinReported(pin: Pin): void
}

/** The disc's width; its centre is where a wire ends. */
export const PIN_SIZE = 10
const REACH = 7

/**
 * A terminal that can be wired: of a device, or a supply on the panel itself. Plain data: the drawing follows it.
 * `x` and `y` are the disc's top-left corner, in the device's own box, or in the scene for a supply.
 */
export class Pin {
  readonly id: string
  readonly owner: PinOwner | null
  /** Counted from 1 in the order in which the device makes its pins; 0 for a supply. */
  readonly index: number
  readonly isOrigin: boolean
  x: number
  y: number
  readonly label: string
  readonly reach: number

  pinType: number
  voltageType: number
  pulseSignal = 0
  /** What the run reported last. Until it reaches the pin again, devices go by what the run before said. */
  reported: number
  reportedVoltage: number
  /** Earth reached it straight, not through a supply's own terminal. It stays earth whatever else comes by. */
  isEarthed = false
  /** Whatever it carries has come through a load; no supply holds it at this potential. */
  isBehindLoad = false
  /** Ids of the wires at this pin. */
  lines: string[] = []

  wireCircuitType: WireCircuitType
  wireDcPolarity: DcPolarity
  readonly wireDcSourceId: string | null
  readonly wireDcVoltage: number | null
  resolvedWireDcPolarity: DcPolarity = 'inherit'
  resolvedWireDcSourceId: string | null = null
  resolvedWireDcVoltage: number | null = null

  selected = false
  /** Flashes once; the replay points at both ends of a wire with it. */
  winking = false

  constructor(id: string, at: Point, code: number, owner: PinOwner | null, index: number, settings: PinSettings) {
    this.id = id
    this.x = at.x
    this.y = at.y
    this.owner = owner
    this.index = index
    this.isOrigin = owner === null
    this.pinType = this.voltageType = this.reported = this.reportedVoltage = code
    this.label = settings.text ?? ''
    this.reach = settings.extendWidth ?? REACH
    this.wireCircuitType = settings.wireCircuitType ?? 'inherit'
    this.wireDcPolarity = settings.wireDcPolarity ?? 'inherit'
    const group = settings.wireDcSourceGroup
    this.wireDcSourceId = owner && group ? `${owner.id}:${group}` : null
    this.wireDcVoltage = Number.isFinite(settings.wireDcVoltage) ? (settings.wireDcVoltage as number) : null
  }

  /** Where a wire ends, in the scene. */
  get centre(): Point {
    const middle = { x: this.x + PIN_SIZE / 2, y: this.y + PIN_SIZE / 2 }
    return this.owner ? this.owner.toScene(middle) : middle
  }

  getNeighbor(): readonly Pin[] {
    return this.owner ? this.owner.neighbours(this) : []
  }

  /** What a run found on the pin; from here on, what the device made of it stands in the pin. */
  report(code: number, voltage: number, pulse: number) {
    this.pinType = this.reported = code
    this.voltageType = this.reportedVoltage = voltage
    this.pulseSignal = pulse
    this.owner?.pinReported(this)
  }

  /** A run begins: not reached yet, of which the device hears nothing. */
  await() {
    this.resolvedWireDcPolarity = 'inherit'
    this.resolvedWireDcSourceId = null
    this.resolvedWireDcVoltage = null
    this.isEarthed = false
    this.isBehindLoad = false
    if (!this.isOrigin) this.pinType = this.voltageType = POTENTIAL.pending
  }

  toConnect(wireId: string) {
    if (!this.lines.includes(wireId)) this.lines.push(wireId)
  }
}
