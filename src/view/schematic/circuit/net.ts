import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { Contact, DeviceType, PowerKind } from '#catalogue/symbols/record.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { isContactClosed } from './contacts.ts'
import type { Terminals } from './load-result.ts'
import {
  ALL_POWERS,
  bitOf,
  EARTH,
  hasSeveral,
  kindsIn,
  NEGATIVE,
  PHASES,
  POSITIVE,
  type PowerSet,
  SECONDARY,
} from './power-sets.ts'
import { findCircuits, findJoints, isIsolating, type Kin, MAINS } from './supplies.ts'

export interface NetSymbol {
  symbolType: SymbolType
  deviceId?: string
  deviceType?: DeviceType
  pinIds: readonly string[]
  conductors: readonly Contact[]
}

export interface NetLine {
  startPinId: string
  endPinId: string
}

/** One direction of a contact. */
interface Link {
  to: number
  contact: number
  /** The kinds that get through this way. */
  passes: PowerSet
  /** The kinds that get through the other way. */
  back: PowerSet
  diode: boolean
  resistor: boolean
}

const NEUTRAL = bitOf('N')
const THREE_PHASES = (['L1', 'L2', 'L3'] as const).map(bitOf)

/** Steps that all searches for lamps in series may take in one pass: a sheet needs some thousand. */
const SEARCH_BUDGET = 1_000_000

/**
 * The circuit as pins that are joined: by lines, and by contacts while they are closed. Pins are numbers, in the order
 * of the symbols and of their `pinIds`.
 */
export class Net {
  readonly pinIds: string[] = []
  /** What reaches each pin. */
  readonly powers: Int32Array
  /** What each pin feeds: one kind or none. */
  readonly origins: Int32Array
  /** The first pin of each symbol. */
  readonly firstPins: number[] = []

  private readonly wires: number[][] = []
  private readonly links: Link[][] = []
  private readonly contacts: { contact: Contact; deviceId: string | undefined }[] = []
  private readonly closed: Uint8Array
  /** The other pin of a lamp, or -1. */
  private readonly beyondLamp: Int32Array
  /** The pins of all loads, those of a coil with the other one. */
  private readonly loadPins = new Map<number, number | undefined>()
  /** The ends of relay coils, each with the other one. */
  private readonly relayEnds: (readonly [end: number, other: number])[] = []
  /** The terminals of motors, in sets that take three phases. */
  private readonly motors: number[][] = []
  /** The supply that a pin feeds, where that isn't the mains. */
  private readonly supplies = new Map<number, string>()
  /** Those of them that give direct current. */
  private readonly directSupplies = new Set<string>()
  private readonly rectifiers: number[] = []
  private nodes: Nodes | undefined
  private feeding: Feeding | undefined
  private hasDiodes = false
  private hasIsolated = false
  private searchSteps = 0
  private readonly seen: Int32Array
  private search = 0

  constructor(symbols: readonly NetSymbol[], lines: readonly NetLine[]) {
    const numbers = new Map<string, number>()
    for (const { pinIds } of symbols) {
      this.firstPins.push(this.pinIds.length)
      for (const id of pinIds) {
        numbers.set(id, this.pinIds.length)
        this.pinIds.push(id)
        this.wires.push([])
        this.links.push([])
      }
    }
    const count = this.pinIds.length
    this.powers = new Int32Array(count)
    this.origins = new Int32Array(count)
    this.seen = new Int32Array(count)
    this.beyondLamp = new Int32Array(count).fill(-1)
    symbols.forEach((symbol, i) => {
      const first = this.firstPins[i]!
      const { load, role } = SYMBOLS[symbol.symbolType]
      if (load)
        for (const pin of symbol.pinIds.keys())
          this.loadPins.set(first + pin, load === 'coil' ? first + 1 - pin : undefined)
      if (load === 'coil' && symbol.deviceType === 'relay') this.relayEnds.push([first, first + 1], [first + 1, first])
      if (role === 'motor')
        for (let pin = first; pin + 3 < first + symbol.pinIds.length; pin += 3)
          this.motors.push([pin, pin + 1, pin + 2])
      if (load === 'lamp') {
        this.beyondLamp[first] = first + 1
        this.beyondLamp[first + 1] = first
      }
      for (const contact of symbol.conductors) this.addContact(symbol, first, contact)
      const hasOwnCircuit = isIsolating(symbol)
      this.hasIsolated ||= hasOwnCircuit
      if (hasOwnCircuit || load === 'rectifier_bridge')
        for (const pin of [2, 3]) this.supplies.set(first + pin, `${first}`)
      if (load === 'switching_power_supply') this.directSupplies.add(`${first}`)
      if (load === 'rectifier_bridge') this.rectifiers.push(first)
    })
    this.closed = new Uint8Array(this.contacts.length)
    for (const { startPinId, endPinId } of lines) {
      const [start, end] = [numbers.get(startPinId), numbers.get(endPinId)]
      if (start === undefined || end === undefined) continue
      this.wires[start]!.push(end)
      this.wires[end]!.push(start)
    }
  }

  private addContact({ deviceId, pinIds }: NetSymbol, first: number, contact: Contact) {
    const { from, to, direction, resists = false } = contact
    if (from >= pinIds.length || to >= pinIds.length) return
    const number = this.contacts.push({ contact, deviceId }) - 1
    this.hasDiodes ||= direction === 'diode'
    const there = direction === 'diode' ? POSITIVE : ALL_POWERS
    const back = direction === 'diode' ? NEGATIVE : ALL_POWERS
    const common = { contact: number, diode: direction === 'diode', resistor: resists }
    this.links[first + from]!.push({ ...common, to: first + to, passes: there, back })
    this.links[first + to]!.push({ ...common, to: first + from, passes: back, back: there })
  }

  /** Opens and closes every contact as its device says. */
  setContacts(stateOf: (deviceId: string | undefined) => Pick<DeviceState, 'derivedContacts'> | undefined) {
    this.contacts.forEach(({ contact, deviceId }, i) => {
      this.closed[i] = isContactClosed(contact, contact.when && stateOf(deviceId)) ? 1 : 0
    })
    this.nodes = undefined
    this.feeding = undefined
  }

  /** Spreads every kind from the pins that feed it. Says whether some pin carries anything else than before. */
  propagate(): boolean {
    const before = this.powers.slice()
    this.powers.fill(0)
    this.searchSteps = 0
    const sources = new Map<PowerSet, number[]>()
    this.origins.forEach((bit, pin) => {
      if (!bit) return
      const pins = sources.get(bit)
      if (pins) pins.push(pin)
      else sources.set(bit, [pin])
    })
    for (const [bit, queue] of sources) this.spread(bit, queue)
    for (const terminals of this.motors) this.feedThroughCoils(terminals)
    return this.powers.some((set, pin) => set !== before[pin])
  }

  private spread(bit: PowerSet, queue: number[]) {
    for (const pin of queue) this.powers[pin]! |= bit
    const reach = (pin: number) => {
      if (this.powers[pin]! & bit) return
      this.powers[pin]! |= bit
      queue.push(pin)
    }
    // The queue grows while it is walked.
    for (const pin of queue) {
      for (const end of this.wires[pin]!) reach(end)
      for (const { to, contact, passes } of this.links[pin]!) if (passes & bit && this.closed[contact]) reach(to)
    }
  }

  /** A current relay in a motor's line takes next to no voltage: the phase gets through its coil. */
  private feedThroughCoils(terminals: readonly number[]) {
    if (terminals.every((pin) => this.powers[pin])) return
    const isPhase = (pin: number) => THREE_PHASES.includes(this.powers[pin]!)
    const coils = this.relayEnds.filter(([end, other]) => !this.powers[end] && isPhase(other))
    /** Which terminal gets each phase. A coil beside the motor brings one that it has already, or one alone. */
    const fed = new Map(terminals.filter(isPhase).map((pin) => [this.powers[pin]!, pin]))
    for (const terminal of terminals.filter((pin) => !this.powers[pin])) {
      const [, feeder] = coils.find(([end]) => this.areShorted(end, terminal)) ?? []
      const phase = feeder === undefined ? 0 : this.powers[feeder]!
      if (phase && !fed.has(phase)) fed.set(phase, terminal)
    }
    if (fed.size > 1) for (const [phase, terminal] of fed) this.spread(phase, [terminal])
  }

  /** Pins on which kinds meet that must not. */
  conflicts(): number[] {
    const found: number[] = []
    this.powers.forEach((set, pin) => {
      if (hasSeveral(set & ~SECONDARY) && !this.isTolerated(pin)) found.push(pin)
    })
    return found
  }

  /**
   * Whether the kinds on a pin that carries several come from sources that a diode or a resistor keeps apart, or from
   * supplies that are joined nowhere else.
   */
  isTolerated(pin: number): boolean {
    const carried = this.powers[pin]! & ~SECONDARY
    if (!hasSeveral(carried)) return false
    const { plain, wide, narrow } = this.groups
    if ((!(carried & ~this.direct(pin)) && this.feeds.joints.has(narrow.of[pin]!)) || this.isInSeries(pin)) return true
    const kinds = carried & ~(this.isEarthed(pin) ? EARTH : 0)
    if (!hasSeveral(kinds)) return true
    const fedBy = ({ of, origins }: Grouping) => origins[of[pin]!]! & kinds
    if (!fedBy(plain)) return true
    return wide.resistors.has(wide.of[pin]!) && hasSeveral(fedBy(wide)) && !hasSeveral(fedBy(narrow))
  }

  /** Whether earth and a working kind meet here by right. */
  private isEarthed(pin: number): boolean {
    const set = this.powers[pin]!
    return (set & EARTH) !== 0 && hasSeveral(set & ~SECONDARY) && this.feeds.earthed.has(this.nodeOf(pin))
  }

  private get feeds(): Feeding {
    this.feeding ??= this.findFeeding()
    return this.feeding
  }

  private findFeeding(): Feeding {
    const { plain, wide, narrow, through } = this.groups
    const sources = [...this.origins.keys()].flatMap((pin) => {
      const kind = this.origins[pin]! & ~SECONDARY
      const supply = this.supplies.get(pin) ?? MAINS
      const groups = { node: narrow.of[pin]!, group: wide.of[pin]!, plain: plain.of[pin]!, row: through.of[pin]! }
      return kind ? [{ ...groups, kind, supply }] : []
    })
    // An earthed transformer feeds its rectifier, the earth doesn't.
    const kinship = this.rectifiers.flatMap((first) =>
      sources
        .filter(({ kind }) => kind !== EARTH)
        .filter((source) => [first, first + 1].some((input) => plain.of[input] === source.plain))
        .map(({ supply }): Kin => [supply, this.supplies.get(first + 2)!]),
    )
    const joints = findJoints(sources, ({ node }) => node, kinship)
    const phases = sources.filter(({ kind }) => kind & PHASES)
    const mixed = new Set(
      sources.flatMap(({ supply, kind, group }) => (kind === EARTH || this.directSupplies.has(supply) ? [] : [group])),
    )
    const earths = sources.filter(({ kind, node }) => kind === EARTH && joints.has(node))
    const live = new Set(
      sources.flatMap(({ kind, supply, plain }) => (kind !== EARTH && supply === MAINS ? [plain] : [])),
    )
    return {
      joints,
      rows: this.hasDiodes ? findJoints(sources, ({ row }) => row, kinship) : joints,
      earthed: new Set(earths.flatMap(({ plain }) => (live.has(plain) ? [] : [plain]))),
      circuits: findCircuits(sources, kinship),
      neutral: new Set(
        sources.flatMap(({ kind, supply, node }) => (kind === NEUTRAL && supply === MAINS ? [node] : [])),
      ),
      direct: new Set(phases.flatMap(({ group }) => (mixed.has(group) ? [] : [group]))),
    }
  }

  private isDirect = (pin: number) => this.directSupplies.size > 0 && this.feeds.direct.has(this.groups.wide.of[pin]!)

  /** Names what feeds a pin: between two circuits no current comes back. */
  private circuitOf(pin: number): string | undefined {
    return this.hasIsolated ? this.feeds.circuits.get(this.groups.wide.of[pin]!) : MAINS
  }

  /** Names the pins that are joined to this one now: equal numbers, one group. */
  nodeOf(pin: number): number {
    return this.groups.plain.of[pin]!
  }

  /** What sources feed a pin that neither a diode nor a resistor keeps apart from it. */
  private direct(pin: number): PowerSet {
    const { of, origins } = this.groups.narrow
    return origins[of[pin]!]!
  }

  /** What a load has at its pin: whatever else comes through a resistor can't stand up to a source. */
  private felt(pin: number): PowerSet {
    const carried = this.powers[pin]! & ~(this.isEarthed(pin) ? EARTH : 0)
    if (!hasSeveral(carried & ~SECONDARY) || this.isInSeries(pin)) return carried
    const direct = carried & this.direct(pin)
    return direct & ~SECONDARY ? direct | (carried & SECONDARY) : carried
  }

  /** Whether its kinds come from supplies of which one feeds the next through a diode. */
  private isInSeries(pin: number): boolean {
    if (!this.hasDiodes) return false
    const { of, origins } = this.groups.through
    return this.feeds.rows.has(of[pin]!) && !(this.powers[pin]! & ~(SECONDARY | origins[of[pin]!]!))
  }

  private isRectified(pin: number): boolean {
    const carried = this.powers[pin]! & ~(SECONDARY | EARTH)
    if (!carried || !this.hasDiodes) return false
    const { of, origins } = this.groups.plain
    return !(origins[of[pin]!]! & carried)
  }

  /** Whether three coils hang together, and each on a phase of its own: then each has that phase's voltage. */
  private isInStar(coil: number): boolean {
    // Through diodes into the star no current comes back.
    const hasPhase = (pin: number | undefined) =>
      pin !== undefined && THREE_PHASES.includes(this.felt(pin)) && !this.isRectified(pin)
    const [dead, live] = this.powers[coil] ? [coil + 1, coil] : [coil, coil + 1]
    if (this.powers[dead] || !hasPhase(live)) return false
    const ends = [...this.loadPins].filter(([pin]) => this.areShorted(pin, dead)).map(([, other]) => other)
    return ends.length === 3 && ends.every(hasPhase) && new Set(ends.map((pin) => this.felt(pin!))).size === 3
  }

  /** Joined by nothing but wires and closed contacts: no voltage can stand between them. */
  areShorted(a: number, b: number): boolean {
    const { of } = this.groups.narrow
    return of[a] === of[b]
  }

  private get groups(): Nodes {
    if (this.nodes) return this.nodes
    const wide = this.group(() => true)
    const through = this.group(({ resistor }) => !resistor)
    this.nodes = {
      wide,
      through,
      plain: this.hasDiodes ? this.group(({ diode }) => !diode) : wide,
      narrow: this.hasDiodes ? this.group(({ diode, resistor }) => !diode && !resistor) : through,
    }
    return this.nodes
  }

  private group(crosses: (link: Link) => boolean): Grouping {
    const of = new Int32Array(this.pinIds.length).fill(-1)
    const origins: PowerSet[] = []
    const resistors = new Set<number>()
    for (let start = 0; start < of.length; start++) {
      if (of[start] !== -1) continue
      const group = origins.length
      let fed = 0
      const queue = [start]
      of[start] = group
      const reach = (pin: number) => {
        if (of[pin] !== -1) return
        of[pin] = group
        queue.push(pin)
      }
      for (const pin of queue) {
        fed |= this.origins[pin]!
        for (const end of this.wires[pin]!) reach(end)
        for (const link of this.links[pin]!) {
          if (link.resistor) resistors.add(group)
          if (this.closed[link.contact] && crosses(link)) reach(link.to)
        }
      }
      origins.push(fed)
    }
    return { of, origins, resistors }
  }

  /**
   * What could reach one side of a lamp through other lamps. A live pin ends the search with what it carries: behind it
   * lies the supply, from which every other lamp's far side could be reached.
   */
  private reachOfLamp(start: number): readonly LivePin[] {
    if (!this.hasDiodes || this.powers[start]) return this.searchFrom(start, ALL_POWERS)
    return [...this.searchFrom(start, POSITIVE), ...this.searchFrom(start, NEGATIVE)]
  }

  private searchFrom(start: number, wanted: PowerSet): readonly LivePin[] {
    const search = ++this.search
    const asking = this.beyondLamp[start]!
    const found = new Map<number, LivePin>()
    const queue = [start]
    this.seen[start] = search
    const reach = (pin: number) => {
      if (this.seen[pin] === search) return
      this.seen[pin] = search
      queue.push(pin)
    }
    for (const pin of queue) {
      if (++this.searchSteps > SEARCH_BUDGET) return []
      const carried = this.powers[pin]!
      if (carried) {
        const node = this.groups.narrow.of[pin]!
        if (!found.has(node)) found.set(node, { node, circuit: this.circuitOf(pin), kinds: carried & wanted })
        continue
      }
      for (const end of this.wires[pin]!) reach(end)
      // Against the current: a diode is crossed if it would let through what is looked for.
      for (const { to, contact, diode, back } of this.links[pin]!)
        if (this.closed[contact] && (!diode || back & wanted)) reach(to)
      const beyond = this.beyondLamp[pin]!
      if (beyond !== -1 && pin !== start && pin !== asking) reach(beyond)
    }
    return [...found.values()]
  }

  /** What could stand at the two ends of a row of lamps, of which the one that begins at this pin is a part. */
  private *endsOfRow(lamp: number): Generator<readonly [readonly PowerKind[], readonly PowerKind[]]> {
    const far = this.reachOfLamp(lamp + 1)
    for (const { node, circuit, kinds } of this.reachOfLamp(lamp))
      for (const other of far)
        if (other.node !== node && other.circuit === circuit) yield [kindsIn(kinds), kindsIn(other.kinds)]
  }

  /** What the load at this place in the list of symbols sees. */
  terminals(symbol: number): Terminals {
    const first = this.firstPins[symbol]!
    return {
      powers: (pin) => kindsIn(this.felt(first + pin)),
      earth: (pin) => kindsIn(this.isEarthed(first + pin) ? EARTH : this.powers[first + pin]!),
      isWired: (pin) => this.wires[first + pin]!.length > 0,
      node: (pin) => this.nodeOf(first + pin),
      isNeutral: (pin) => this.feeds.neutral.has(this.groups.narrow.of[first + pin]!),
      isRectified: (pin) => this.isRectified(first + pin),
      isDivided: (pin) => hasSeveral(this.felt(first + pin) & ~SECONDARY) && this.isTolerated(first + pin),
      isDirect: (pin) => this.isDirect(first + pin),
      isOneCircuit: (a, b) => this.circuitOf(first + a) === this.circuitOf(first + b),
      areShorted: (a, b) => this.areShorted(first + a, first + b),
      endsOfRow: () => this.endsOfRow(first),
      isInStar: () => this.isInStar(first),
    }
  }

  /** Makes a pin feed a kind, or nothing. */
  feed(pin: number, kind: PowerKind | null | undefined) {
    if (pin >= this.origins.length || this.origins[pin] === bitOf(kind)) return
    this.origins[pin] = bitOf(kind)
    this.nodes = undefined
    this.feeding = undefined
  }
}

/** Pins by the group that they belong to, and what each group is fed with. */
interface Grouping {
  of: Int32Array
  origins: PowerSet[]
  resistors: Set<number>
}

/** Where the search from a lamp has ended. */
interface LivePin {
  node: number
  circuit: string | undefined
  kinds: PowerSet
}

/** How the supplies are joined. */
interface Feeding {
  /** In which nodes their kinds meet by right. */
  joints: ReadonlySet<number>
  /** The same with diodes between them. */
  rows: ReadonlySet<number>
  /** The groups that an earthed end of a secondary belongs to. */
  earthed: ReadonlySet<number>
  circuits: ReadonlyMap<number, string>
  /** The nodes on which the neutral of the mains is. */
  neutral: ReadonlySet<number>
  /** The groups that power supplies alone feed, with direct current. */
  direct: ReadonlySet<number>
}

interface Nodes {
  /** Diodes keep apart; meters and resistors join. */
  plain: Grouping
  /** Diodes join too. */
  wide: Grouping
  /** Diodes and resistors keep apart. */
  narrow: Grouping
  /** Resistors keep apart. */
  through: Grouping
}
