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
  /** The run reports a value; the answer is what the pin keeps and passes on. */
  pinTypeChanged(pin: Pin, code: number): number
  voltageTypeChanged(pin: Pin, voltage: number): number
  pulseSignalChanged(pin: Pin, pulse: number): number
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
  /** What the last completed run said, which is what devices go by while the next one is under way. */
  reported: number
  reportedVoltage: number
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

  setPinType(code: number): number {
    if (code === POTENTIAL.pending) {
      this.pinType = code
      return code
    }
    this.reported = code
    this.pinType = this.owner ? this.owner.pinTypeChanged(this, code) : code
    return this.pinType
  }

  setVoltageType(voltage: number): number {
    if (voltage === POTENTIAL.pending) {
      this.voltageType = voltage
      return voltage
    }
    this.reportedVoltage = voltage
    this.voltageType = this.owner ? this.owner.voltageTypeChanged(this, voltage) : voltage
    return this.voltageType
  }

  setPulseSignal(pulse: number): number {
    this.pulseSignal = this.owner ? this.owner.pulseSignalChanged(this, pulse) : pulse
    return this.pulseSignal
  }

  toConnect(wireId: string) {
    if (!this.lines.includes(wireId)) this.lines.push(wireId)
  }
}
