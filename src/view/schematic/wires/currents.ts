import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Contact, LoadKind, PinPair, PowerKind } from '#catalogue/symbols/record.ts'
import { converterOutputs } from '#view/schematic/circuit/loads.ts'
import { closedContacts, type LiveSheet, type LiveSymbol } from '#view/schematic/circuit/sheet.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { isPhasePower } from '#view/schematic/model/powers.ts'
import { StateHeap } from './state-heap.ts'

/** Between which pins current flows through a load that works. What isn't named takes next to none. */
const WINDINGS: { readonly [Kind in LoadKind]?: readonly PinPair[] } = {
  coil: [[0, 1]],
  lamp: [[0, 1]],
  indicator: [[0, 1]],
  single_phase_transformer: [[0, 1]],
  switching_power_supply: [[0, 1]],
  rectifier_bridge: [[0, 1]],
  three_phase_autotransformer: [
    [0, 1],
    [2, 3],
    [4, 5],
  ],
  motor_3phase: [
    [0, 1],
    [1, 2],
    [2, 0],
  ],
  star_delta_motor: [
    [0, 4],
    [1, 5],
    [2, 3],
  ],
  two_speed_motor: [
    [0, 3],
    [3, 1],
    [1, 4],
    [4, 2],
    [2, 5],
    [5, 0],
  ],
}

export const isReturnPower = (kind: PowerKind) => kind === 'N' || kind === 'DC_NEG'
const isPositive = (kind: PowerKind) => isPhasePower(kind) || kind === 'DC_POS'

/** How well a load conducts; a wire or a closed contact, 1. So little that the last of a thousand gets its share. */
const LOAD = 1e-7
/** Less than this is the rounding of numbers. */
const NO_CURRENT = 1e-11
/** Voltages of one moment, none of them in the middle of the others. */
const PHASES: { readonly [Kind in PowerKind]?: number } = { L: 1, L1: 1, L2: 0.8, L3: 0.3, DC_POS: 1, N: 0, DC_NEG: 0 }
/** As one draws current: away from each phase to the loads, and from there to the neutral. */
const OUTWARD: typeof PHASES = { ...PHASES, L2: 1, L3: 1 }
/** For that, each end of a load that a phase reaches takes current of its own, and so does all of a star point. */
const LOAD_TAKES = 1e-3
const STAR_TAKES = 1e-5

/**
 * Where current flows on a sheet, as the last run of its circuit left it: in a net of resistors, of wires and closed
 * contacts and, much larger ones, of working loads.
 */
export class Currents {
  private readonly nodes = new Map<SchemPin, number>()
  private readonly sources: SchemPin[] = []
  private readonly resistors: Resistor[] = []
  private readonly byLine = new Map<string, Resistor>()
  /** At each node: as it is, and as one draws it. */
  private readonly real: Float64Array
  private readonly drawn: Float64Array

  constructor(sheet: LiveSheet) {
    const { symbols, lineManager, pinManager } = sheet
    for (const pin of pinManager.getAll()) {
      this.nodes.set(pin, this.nodes.size)
      if (pin.originPower) this.sources.push(pin)
    }
    const fed: SchemPin[] = []
    /** What supplies with a circuit of their own send out: it comes back to the same one, whatever else that is joined to. */
    const sent = new Map<SchemPin, 1 | -1>()
    const supply = (from: SchemPin, back: SchemPin) => {
      this.join(from, back, 1)
      sent.set(from, 1).set(back, -1)
    }
    const transformers: { primary: Resistor; secondary: readonly [SchemPin, SchemPin] }[] = []
    for (const symbol of symbols.values()) {
      const { pinList } = symbol
      const record = SYMBOLS[symbol.symbolType]
      const join = ([from, to]: PinPair, conducts = 1) => this.join(pinList[from]!, pinList[to]!, conducts)
      const closed = closedContacts(symbol, sheet).filter((contact) => isPassed(contact, symbol))
      const contacts = closed.map(({ from, to }) => join([from, to]))
      for (const pair of record.measures ?? []) join(pair)
      for (const pair of windingsOf(symbol)) {
        join(pair, LOAD)
        for (const i of pair) if ([...pinList[i]!.powerSet].some(isPositive)) fed.push(pinList[i]!)
      }
      // A current relay in a motor's line stays out, and yet the phase gets through it.
      if (record.role === 'coil' && pinList.every(({ powerSet }) => [...powerSet].some(isPhasePower)))
        join([0, 1], LOAD)
      const output = outputOf(symbol)
      if (output) supply(pinList[output[0]]!, pinList[output[1]]!)
      if (record.load === 'current_transformer' && contacts[0])
        transformers.push({ primary: contacts[0], secondary: [pinList[2]!, pinList[3]!] })
    }
    for (const { id, startPinId, endPinId } of lineManager.getAll()) {
      const [start, end] = [pinManager.get(startPinId), pinManager.get(endPinId)]
      if (start && end) this.byLine.set(id, this.join(start, end, 1))
    }

    const leaks = new Float64Array(this.nodes.size)
    const solve = (kinds: typeof PHASES) => {
      const fixed = new Map<number, number>()
      const inflow = new Float64Array(this.nodes.size)
      for (const pin of this.sources) {
        const voltage = kinds[pin.originPower!]
        if (voltage !== undefined && !sent.has(pin)) fixed.set(this.nodes.get(pin)!, voltage)
      }
      for (const [pin, current] of sent)
        if (kinds === PHASES) inflow[this.nodes.get(pin)!] = current
        else fixed.set(this.nodes.get(pin)!, Math.max(0, current))
      return voltagesOf(this.resistors, fixed, leaks, inflow)
    }
    const atFirst = solve(PHASES)
    const working = transformers.filter(({ primary }) => Math.abs(currentIn(primary, atFirst)) > NO_CURRENT)
    for (const { secondary } of working) supply(...secondary)
    this.real = working.length > 0 ? solve(PHASES) : atFirst
    for (const [pin, node] of this.nodes) if (pin.powerSet.size === 0) leaks[node] = STAR_TAKES
    for (const pin of fed) leaks[this.nodes.get(pin)!] = LOAD_TAKES
    this.drawn = solve(OUTWARD)
  }

  /** 1 to the line's end, -1 to its start, 0 nowhere. */
  flowOf(lineId: string): 1 | -1 | 0 {
    const line = this.byLine.get(lineId)
    const real = line ? currentIn(line, this.real) : 0
    if (!line || Math.abs(real) <= NO_CURRENT) return 0
    return (currentIn(line, this.drawn) || real) < 0 ? -1 : 1
  }

  private join(a: SchemPin, b: SchemPin, conducts: number): Resistor {
    const resistor = { a: this.nodes.get(a)!, b: this.nodes.get(b)!, conducts }
    this.resistors.push(resistor)
    return resistor
  }
}

interface Resistor {
  a: number
  b: number
  conducts: number
}

const currentIn = ({ a, b, conducts }: Resistor, voltages: Float64Array) => conducts * (voltages[a]! - voltages[b]!)

function windingsOf({ symbolType, loadResult }: LiveSymbol): readonly PinPair[] {
  const { load }: { load?: LoadKind } = SYMBOLS[symbolType]
  const works = loadResult?.energized ?? loadResult?.lit ?? true
  return (load && works && WINDINGS[load]) || []
}

/** The live end and the return of a converter that feeds a circuit of its own. */
function outputOf({ symbolType, loadResult }: LiveSymbol): PinPair | undefined {
  const outputs = converterOutputs(SYMBOLS[symbolType].load, loadResult)
  const live = outputs.find(([, kind]) => kind && isPositive(kind))
  const back = outputs.find(([, kind]) => kind && isReturnPower(kind))
  return live && back && [live[0], back[0]]
}

/** A diode lets through what drives current its way, and holds back the rest. */
function isPassed({ from, to, direction }: Contact, { pinList }: LiveSymbol): boolean {
  if (direction !== 'diode') return true
  return [...pinList[from]!.powerSet].some(isPositive) || [...pinList[to]!.powerSet].some(isReturnPower)
}

/**
 * The voltage at each node of a net. Node after node is taken out, and its resistors are replaced by those between its
 * neighbours that do the same; then each voltage follows from those around it. `leaks`: what each node loses to earth;
 * `inflow`: what comes into it from elsewhere.
 */
function voltagesOf(
  resistors: readonly Resistor[],
  fixed: ReadonlyMap<number, number>,
  leaks: Float64Array,
  inflow: Float64Array,
): Float64Array {
  const voltages = new Float64Array(leaks.length)
  /** Of each node: its free neighbours, how well it conducts to the others; what flows in from those joins `inflow`. */
  const around = Array.from(voltages, () => new Map<number, number>())
  const outside = leaks.slice()
  const add = (node: number, other: number, conducts: number) =>
    around[node]!.set(other, (around[node]!.get(other) ?? 0) + conducts)
  for (const { a, b, conducts } of resistors)
    for (const [node, other] of a === b ? [] : [[a, b] as const, [b, a] as const]) {
      const voltage = fixed.get(other)
      if (voltage === undefined) add(node, other, conducts)
      else {
        outside[node]! += conducts
        inflow[node]! += conducts * voltage
      }
    }

  const queue = new StateHeap()
  for (const node of voltages.keys())
    if (fixed.has(node)) voltages[node] = fixed.get(node)!
    else queue.push(node, around[node]!.size)
  const taken: { node: number; neighbours: [number, number][]; all: number }[] = []
  const isTaken = new Uint8Array(leaks.length)
  for (let node = queue.pop(); node >= 0; node = queue.pop()) {
    if (isTaken[node]) continue
    isTaken[node] = 1
    const neighbours = [...around[node]!]
    const all = neighbours.reduce((sum, [, conducts]) => sum + conducts, outside[node]!)
    taken.push({ node, neighbours, all })
    for (const [i, [other, conducts]] of neighbours.entries()) {
      around[other]!.delete(node)
      const share = conducts / all
      outside[other]! += share * outside[node]!
      inflow[other]! += share * inflow[node]!
      for (const [third, too] of neighbours.slice(i + 1)) {
        add(other, third, share * too)
        add(third, other, share * too)
      }
    }
    // Those with the fewest neighbours come first. One whose number has fallen stands in the queue twice.
    for (const [other] of neighbours) queue.push(other, around[other]!.size)
  }
  for (const { node, neighbours, all } of taken.reverse()) {
    const sum = neighbours.reduce((sum, [other, conducts]) => sum + conducts * voltages[other]!, inflow[node]!)
    voltages[node] = all > 0 ? sum / all : 0
  }
  return voltages
}
