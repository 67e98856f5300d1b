import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { PinManager } from '#view/wiring/wires/pin-manager.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import type { CircuitDevice, PinPair } from './device.ts'
import { type End, findNetVoltages, MAINS_VOLTAGES, type Vector } from './load-network.ts'
import { carriesShort } from './short-circuit.ts'

/** What draws current, or drives one in the secondary circuit of an instrument transformer. */
export interface Draw {
  readonly ends: PinPair
  readonly isInduced: boolean
  readonly isFlowing: boolean
}

/** A coil joins two nets. */
interface Joint {
  readonly coil: PinPair
  readonly nets: readonly [Pin, Pin]
}

/** Volts in a system that shares no conductor with others. */
interface Level {
  readonly system: 'mains' | 'dc' | 'transformer'
  readonly volts: Vector
}

const PHASE_VOLTS = 220
/** What a control transformer's voltage classes stand for. */
const TRANSFORMER_VOLTS: ReadonlyMap<number, number> = new Map([
  [-1000, 0],
  [300, 24],
  [400, 36],
  [500, 127],
])

/** The net of a pin is known by one of its pins, whose `net` is itself. */
function netOf(pin: Pin): Pin {
  let at = pin
  while (at.net !== at) {
    at.net = at.net.net
    at = at.net
  }
  return at
}

const join = (one: Pin, other: Pin) => {
  netOf(other).net = netOf(one)
}

/**
 * What meters find in a circuit in which all devices have settled. No currents are computed: one flows through a coil
 * that alone joins a working load to its supply. A net is all that hangs together over wires and closed contacts,
 * without coils. Panels without meters never ask, and pay for nothing.
 */
export class Readings {
  private readonly pins: PinManager
  private readonly lines: LineManager
  private readonly devices: readonly CircuitDevice[]
  private joints: readonly Joint[] | null = null
  private fed: ReadonlySet<Pin> = new Set()
  private drawn: readonly Draw[] | null = null
  private held: ReadonlyMap<Pin, Pin> | null = null
  private links: readonly (readonly [Pin, Pin])[] = []

  constructor(pins: PinManager, lines: LineManager, devices: readonly CircuitDevice[]) {
    this.pins = pins
    this.lines = lines
    this.devices = devices
  }

  private findNets(): readonly Joint[] {
    if (this.joints) return this.joints
    const coils = this.devices.flatMap((device) => device.coils)
    const isCoil = (pin: Pin, next: Pin) => coils.some((coil) => coil.includes(pin) && coil.includes(next))
    for (const pin of this.pins.pinList) pin.net = pin
    for (const { start, end } of this.lines.lineMap.values()) join(start, end)
    for (const pin of this.pins.pinList)
      for (const next of pin.getNeighbor()) if (carriesShort(pin, next) && !isCoil(pin, next)) join(pin, next)
    const supplies: Pin[] = this.devices.flatMap(({ winding }) => (winding ? [...winding.taps, winding.end] : []))
    for (const pin of this.pins.pinList) if (pin.isOrigin || pin.wireDcSourceId) supplies.push(pin)
    this.fed = new Set(supplies.map(netOf))
    this.joints = coils.map((coil) => ({ coil, nets: [netOf(coil[0]), netOf(coil[1])] }))
    return this.joints
  }

  private get draws(): readonly Draw[] {
    if (this.drawn) return this.drawn
    this.drawn = this.devices.flatMap((device) =>
      device.loads.flatMap((ends) => (device.draws(...ends) ? [{ ends, isInduced: false, isFlowing: true }] : [])),
    )
    // A current transformer follows what flows on the mains, never another one.
    const induced = this.devices.flatMap(({ coils, induces }) =>
      induces ? [{ ends: induces, isInduced: true, isFlowing: this.through(coils[0]!).length > 0 }] : [],
    )
    this.drawn = [...this.drawn, ...induced]
    return this.drawn
  }

  /** The nets that coils join to this one, this one included; all coils but the one. */
  private around(net: Pin, except?: Joint): ReadonlySet<Pin> {
    const reached = new Set([net])
    for (const at of reached)
      for (const joint of this.findNets()) {
        const [one, other] = joint.nets
        if (joint !== except && (one === at || other === at)) reached.add(one === at ? other : one)
      }
    return reached
  }

  /**
   * Whatever would lose its supply, or its way back, if this coil were taken out. Each begins at the end that lies on the
   * side of the coil's first pin.
   */
  through(coil: PinPair): readonly Draw[] {
    const joint = this.findNets().find((joint) => joint.coil[0] === coil[0])!
    const [near, far] = joint.nets.map((net) => this.around(net, joint)) as [ReadonlySet<Pin>, ReadonlySet<Pin>]
    if (near.has(joint.nets[1])) return []
    const [first, second] = [near, far].flatMap((side) => {
      if ([...side].some((net) => this.fed.has(net))) return []
      return [this.draws.filter(({ ends: [one, other] }) => side.has(netOf(one)) !== side.has(netOf(other)))]
    })
    // Between two loads in series no supply holds either side.
    if (!first?.length || second?.length === 0) return []
    return first.map((draw) => {
      const [one, other] = draw.ends
      return near.has(netOf(one)) ? draw : { ...draw, ends: [other, one] }
    })
  }

  /** Whether anything but loads joins the two. */
  areJoined([one, other]: PinPair): boolean {
    this.findNets()
    return this.around(netOf(one)).has(netOf(other))
  }

  /** For voltages a coil is no more than a wire. */
  private readonly wholes = disjointSets<Pin>()
  private readonly wholeOf = (pin: Pin) => this.wholes.find(netOf(pin))

  /** Of each net that a supply holds at its potential, one pin. */
  private findHeld(): ReadonlyMap<Pin, Pin> {
    if (this.held) return this.held
    for (const { nets } of this.findNets()) this.wholes.join(...nets)
    const held = new Map<Pin, Pin>()
    for (const pin of this.pins.pinList)
      if (pin.pinType !== POTENTIAL.none && !pin.isBehindLoad) held.set(this.wholeOf(pin), pin)
    this.links = this.devices.flatMap(({ loads }) => loads.map(([a, b]) => [this.wholeOf(a), this.wholeOf(b)] as const))
    this.held = held
    return held
  }

  /**
   * Volts between two pins of which one may hang on loads alone, as a lamp's end does behind an open switch: through all
   * of them together it reaches the supplies. Nothing without a supply, or between systems that share no conductor.
   */
  voltage(one: Pin, other: Pin): number {
    const held = this.findHeld()
    const ends = [this.wholeOf(one), this.wholeOf(other)]
    const loose = [...new Set(ends)].filter((net) => !held.has(net))
    const levels = new Map<Pin, Level | null>()
    for (const net of ends) if (held.has(net)) levels.set(net, levelOf(held.get(net)!))
    const between = new Set<PinPair>()
    for (const net of loose)
      for (const link of this.links) {
        if (!link.includes(net)) continue
        between.add(link)
        for (const end of link) {
          const pin = held.get(end)
          if (pin) levels.set(end, levelOf(pin))
          else if (!loose.includes(end)) loose.push(end)
        }
      }
    const [level] = levels.values()
    if ([...levels.values()].some((one) => !one || one.system !== level!.system)) return 0
    const endOf = (net: Pin): End => levels.get(net)?.volts ?? loose.indexOf(net)
    const found = findNetVoltages(
      Array.from(between, ([a, b]) => [endOf(a), endOf(b)]),
      loose.length,
    )
    const [a, b] = ends.map(endOf).map((end) => (typeof end === 'number' ? found[end]! : end))
    return Math.hypot(a![0] - b![0], a![1] - b![1]) || 0
  }
}

function levelOf(pin: Pin): Level | null {
  const { pinType, voltageType, resolvedWireDcPolarity: polarity, resolvedWireDcVoltage: dcVolts } = pin
  if (polarity !== 'inherit') return { system: 'dc', volts: [polarity === 'positive' ? (dcVolts ?? 0) : 0, 0] }
  const lowVolts = TRANSFORMER_VOLTS.get(voltageType)
  if (lowVolts !== undefined) return { system: 'transformer', volts: [lowVolts, 0] }
  // Neutral is earthed at the supply.
  const mains = MAINS_VOLTAGES.get(pinType === POTENTIAL.earth ? POTENTIAL.neutral : pinType)
  return mains ? { system: 'mains', volts: [mains[0] * PHASE_VOLTS, mains[1] * PHASE_VOLTS] } : null
}
