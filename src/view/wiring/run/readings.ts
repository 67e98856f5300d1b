import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import type { CircuitDevice, PinPair } from './device.ts'
import { type End, findNetVoltages, MAINS_VOLTAGES, type Vector } from './load-network.ts'
import { carriesShort, polesBeside } from './short-circuit.ts'

/** What draws current, or drives one in the secondary circuit of an instrument transformer. */
export interface Draw {
  readonly ends: PinPair
  readonly isInduced: boolean
  readonly isFlowing: boolean
}

/** Volts against neutral, to which supplies of low voltages may be joined, and a pin that a supply holds. */
interface Level {
  readonly volts: Vector
  readonly supply: Pin
  /** The most that lies between the supplies whose loads share a voltage here; nothing where one supply holds it. */
  readonly shared: number
}

/** Whether current may go on from a pin to one that a wire or, inside a device, a contact or coil joins to it. */
type Passes = (pin: Pin, next: Pin, isInside?: boolean) => boolean

const { none, neutral, earth } = POTENTIAL
const PHASE_VOLTS = 220
/** What a control transformer's voltage classes stand for, against the end of its winding. */
export const TRANSFORMER_VOLTS: ReadonlyMap<number, number> = new Map([
  [VOLTAGE.windingEnd, 0],
  [VOLTAGE.ac24, 24],
  [VOLTAGE.ac36, 36],
  [VOLTAGE.ac127, 127],
])

const deviceOf = (pin: Pin) => pin.owner as CircuitDevice | null

const isSupply = (pin: Pin) => {
  if (pin.isOrigin || pin.wireDcSourceId) return true
  const winding = deviceOf(pin)?.winding
  return winding ? winding.taps.includes(pin) || winding.end === pin : false
}

/** A supply holds it at its potential: it hangs on no load. */
const isHeld = ({ pinType, isBehindLoad }: Pin) => pinType !== none && !isBehindLoad
const isOnMains = (pin: Pin) => isHeld(pin) && (MAINS_VOLTAGES.has(pin.pinType) || pin.pinType === earth)

/**
 * What meters find in a circuit in which all devices have settled. No currents are computed: one flows through a coil
 * that alone joins a working load to its supply. Panels without meters never ask; for the others it looks no further
 * around a meter than it must.
 */
export class Readings {
  private readonly lines: LineManager
  private readonly isOpen: (one: Pin, other: Pin) => boolean
  private readonly returnsOverEarth: boolean
  private readonly joints = new Map<CircuitDevice, ReadonlyMap<Pin, ReadonlySet<Pin>>>()
  /** By a coil's first pin. */
  private readonly flowing = new Map<Pin, boolean>()
  private readonly levels = new Map<Pin, Level | null>()

  /**
   * `isOpen`: whether two pins hang on supplies that share no conductor. `returnsOverEarth`: a meter finds what leaks to
   * earth; no load is to work by it.
   */
  constructor(lines: LineManager, isOpen: (one: Pin, other: Pin) => boolean, returnsOverEarth: boolean) {
    this.lines = lines
    this.isOpen = isOpen
    this.returnsOverEarth = returnsOverEarth
  }

  /** Closed contacts and coils at this pin. Current passes them both ways, also where supplies don't. */
  private joined(pin: Pin): Iterable<Pin> {
    const device = deviceOf(pin)
    if (!device) return []
    let joints = this.joints.get(device)
    if (!joints) {
      const found = new Map(device.pins.map((pin) => [pin, new Set<Pin>()]))
      const join = (one: Pin, other: Pin) => {
        found.get(one)!.add(other)
        found.get(other)!.add(one)
      }
      for (const pin of device.pins) {
        for (const next of pin.getNeighbor()) if (carriesShort(pin, next)) join(pin, next)
        for (const next of polesBeside(pin)) join(pin, next)
      }
      for (const coil of device.coils) join(...coil)
      joints = found
      this.joints.set(device, joints)
    }
    return joints.get(pin)!
  }

  /** All that hangs together with a pin over wires, closed contacts and coils, without those that `passes` leaves out. */
  private *walk(start: Pin, passes: Passes = () => true): Generator<Pin, undefined> {
    const reached = new Set([start])
    for (const pin of reached) {
      yield pin
      for (const id of pin.lines) {
        const far = this.lines.getShape(id)?.far(pin)
        if (far && passes(pin, far)) reached.add(far)
      }
      for (const next of this.joined(pin)) if (passes(pin, next, true)) reached.add(next)
    }
  }

  /**
   * Whatever would lose its supply, or its way back, if this coil were taken out with those beside it, which share its
   * current. Each begins at the end that lies on the side of the coil's first pin.
   */
  through(coil: PinPair): readonly Draw[] {
    // Of two in a row beside a third one, the point between them tells nothing: the other end does.
    for (const start of coil) {
      const together = [coil]
      let draws = this.throughAll(together)
      while (!draws) {
        const beside = this.findBeside(start, farEnd(coil, start)!, together)
        if (!beside) return []
        together.push(beside)
        draws = this.throughAll(together)
      }
      if (draws.length > 0 || together.length === 1) return draws
    }
    return []
  }

  /** Null where current has another way past these coils, or both their sides a supply. */
  private throughAll(coils: readonly PinPair[]): readonly Draw[] | null {
    const [coil] = coils as [PinPair]
    const sides = coil.map((pin) => ({
      walk: this.walk(pin, without(coils)),
      pins: new Set<Pin>(),
      isFed: false,
      isWhole: false,
    }))
    const [near, far] = sides as [(typeof sides)[0], (typeof sides)[0]]
    const isSettled = () => (near.isFed || near.isWhole) && (far.isFed || far.isWhole)
    // Both sides in turn: of a supply's side, which may be most of the panel, little is seen before the other one ends.
    while (!isSettled()) {
      for (const side of sides) {
        if (side.isFed || side.isWhole) continue
        const pin = side.walk.next().value
        if (!pin) side.isWhole = true
        else if (pin === coil[side === near ? 1 : 0]) return null
        else if (isSupply(pin)) side.isFed = true
        else side.pins.add(pin)
      }
      if (coil.some(isOnMains)) {
        if (near.isWhole) far.isFed = !far.isWhole
        else if (far.isWhole) near.isFed = true
      }
    }
    if (near.isFed && far.isFed) return null
    const [first, second] = sides.filter(({ isFed }) => !isFed).map(({ pins }) => this.drawsAcross(pins))
    // Between two loads in series no supply holds either side.
    if (!first?.length || second?.length === 0) return []
    return near.isFed ? first.map((draw) => ({ ...draw, ends: [draw.ends[1], draw.ends[0]] })) : first
  }

  /**
   * Another coil at the one end of this one, from which a way leads to its other end. None where a wire or contact does
   * so.
   */
  private findBeside(start: Pin, end: Pin, known: readonly PinPair[]): PinPair | null {
    const passesEarth = without(known)
    const coils = new Set(known)
    const isPlain: Passes = (pin, next, isInside) => {
      const coil = isInside && deviceOf(pin)!.coils.find((coil) => farEnd(coil, pin) === next)
      if (coil) coils.add(coil)
      return !coil && passesEarth(pin, next, isInside)
    }
    const point = new Set(this.walk(start, isPlain))
    if (point.has(end)) return null
    const passes = without([...coils])
    for (const coil of coils) {
      const far = coil.find((pin) => !point.has(pin))
      if (!far || known.includes(coil)) continue
      for (const pin of this.walk(far, passes)) if (pin === end) return coil
    }
    return null
  }

  /** What draws current between one of these pins and another one. */
  private drawsAcross(pins: ReadonlySet<Pin>): Draw[] {
    const draws: Draw[] = []
    for (const pin of pins) {
      const device = deviceOf(pin)
      if (!device) continue
      for (const load of device.loads) {
        const far = farEnd(load, pin)
        if (far && !pins.has(far) && device.draws(...load))
          draws.push({ ends: [pin, far], isInduced: false, isFlowing: true })
      }
      const far = device.induces && farEnd(device.induces, pin)
      if (far && !pins.has(far))
        draws.push({ ends: [pin, far], isInduced: true, isFlowing: this.isFlowing(device.coils[0]!) })
    }
    return draws
  }

  /** Whether current flows through the coil. */
  isFlowing(coil: PinPair): boolean {
    const [key] = coil
    const known = this.flowing.get(key)
    if (known !== undefined) return known
    // A transformer that hangs on itself ends here.
    this.flowing.set(key, false)
    const isFlowing = this.through(coil).some((draw) => draw.isFlowing)
    this.flowing.set(key, isFlowing)
    return isFlowing
  }

  /** Whether anything but loads joins the two. */
  areJoined([one, other]: PinPair): boolean {
    for (const pin of this.walk(one)) if (pin === other) return true
    return false
  }

  /**
   * Volts between two pins of which one may hang on loads alone, as a lamp's end does behind an open switch: through all
   * of them together it reaches the supplies. Nothing without a supply, or between systems that share no conductor.
   */
  voltage(one: Pin, other: Pin): number {
    const [a, b] = [this.levelAt(one), this.levelAt(other)]
    return !a || !b || this.isOpen(a.supply, b.supply) ? 0 : voltsBetween(a, b)
  }

  /** What all loads in series with these two pins share. */
  sharedVoltage(one: Pin, other: Pin): number {
    return Math.max(this.levelAt(one)?.shared ?? 0, this.levelAt(other)?.shared ?? 0)
  }

  private levelAt(pin: Pin): Level | null {
    const known = this.levels.get(pin)
    if (known !== undefined) return known
    for (const near of this.walk(pin)) {
      if (!isHeld(near)) continue
      const level = levelOf(near)
      this.levels.set(pin, level)
      return level
    }
    this.findLevels(pin)
    return this.levels.get(pin) ?? null
  }

  /** Of all nets that hang on loads together with this pin's, since each depends on the others. */
  private findLevels(start: Pin) {
    const supplies: (Level | null)[] = []
    const nets: (readonly Pin[])[] = []
    const numbers = new Map<Pin, number>()
    const endOf = (pin: Pin): End => {
      const known = numbers.get(pin)
      if (known !== undefined) return known
      const net: Pin[] = []
      for (const near of this.walk(pin)) {
        if (isHeld(near)) {
          const level = levelOf(near)
          supplies.push(level)
          return level?.volts ?? [0, 0]
        }
        net.push(near)
      }
      for (const near of net) numbers.set(near, nets.length)
      return nets.push(net) - 1
    }
    endOf(start)
    const links: [End, End, number][] = []
    for (const [at, net] of nets.entries())
      for (const pin of net) {
        const device = deviceOf(pin)
        for (const load of device?.loads ?? []) {
          const far = farEnd(load, pin)
          const end = far && (this.returnsOverEarth || far.pinType !== earth) ? endOf(far) : null
          // Between two loose nets the first one has told of it.
          if (end !== null && (typeof end !== 'number' || end > at)) links.push([at, end, device!.loadPower])
        }
      }
    const supply = supplies[0]?.supply
    const isWhole = supply && supplies.every((level) => level && !this.isOpen(supply, level.supply))
    const found = isWhole ? findNetVoltages(links, nets.length) : []
    // Most of them are held by the same few.
    const held = [...new Map(supplies.map((level) => [String(level?.volts), level!])).values()]
    const shared = isWhole ? Math.max(...held.flatMap((one) => held.map((other) => voltsBetween(one, other)))) : 0
    for (const [pin, net] of numbers) this.levels.set(pin, isWhole ? { supply, volts: found[net]!, shared } : null)
  }
}

const farEnd = ([one, other]: PinPair, pin: Pin) => (pin === one ? other : pin === other ? one : null)

/**
 * Past these coils. Where the first one lies in neutral, part of its current may return over earth: a way of its own, which
 * takes none of them out.
 */
const without = (coils: readonly PinPair[]): Passes => {
  const isInNeutral = coils[0]!.some(({ pinType }) => pinType === neutral)
  return (pin, next, isInside) =>
    isInside
      ? !coils.some((coil) => farEnd(coil, pin) === next)
      : !(isInNeutral && next.isOrigin && next.pinType === earth)
}

const voltsBetween = ({ volts: [x, y] }: Level, { volts }: Level) => Math.hypot(x - volts[0], y - volts[1])

function levelOf(pin: Pin): Level | null {
  const volts = voltsOf(pin)
  return volts && { supply: pin, volts, shared: 0 }
}

function voltsOf(pin: Pin): Vector | null {
  const { pinType, voltageType, resolvedWireDcPolarity: polarity, resolvedWireDcVoltage: dcVolts } = pin
  if (polarity !== 'inherit') return [polarity === 'positive' ? (dcVolts ?? 0) : 0, 0]
  const lowVolts = TRANSFORMER_VOLTS.get(voltageType)
  if (lowVolts !== undefined) return [lowVolts, 0]
  // Neutral is earthed at the supply.
  const mains = MAINS_VOLTAGES.get(pinType === earth ? neutral : pinType)
  return mains ? [mains[0] * PHASE_VOLTS, mains[1] * PHASE_VOLTS] : null
}
