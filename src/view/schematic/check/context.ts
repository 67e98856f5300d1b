import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { PowerKind, SymbolRecord } from '#catalogue/symbols/record.ts'
import { converterOutputs } from '#view/schematic/circuit/loads.ts'
import { closedContacts, type LiveSheet } from '#view/schematic/circuit/sheet.ts'
import { hasPowerConflict, isPhasePower, isSecondaryPower, sortPowerKinds } from '#view/schematic/model/powers.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { type Link, linksOf, type Polarity } from './links.ts'
import {
  type Constraints,
  findSupplyPair,
  formatPowers,
  isThreePhasePower,
  mergeConstraints,
  type Reach,
} from './supply.ts'

/** What the checker looks at. It changes nothing there. */
export interface CheckSheet extends LiveSheet {
  readonly symbols: ReadonlyMap<string, SchemaSymbol>
}

const CONVERTERS: ReadonlySet<SymbolType> = new Set([
  'single_phase_transformer',
  'switching_power_supply',
  'rectifier_bridge',
])

/** So many pins, each under its own switch positions, are looked at for one answer. */
const MAX_STATES = 3000

interface Step {
  pin: string
  constraints: Constraints
  only?: Polarity
}

/** The sheet as the rules see it: who is wired to whom, what a pin carries, and what could reach it. */
export class CheckContext {
  readonly symbols: readonly SchemaSymbol[]
  readonly devices: readonly DeviceRecord[]
  private readonly sheet: CheckSheet
  /** The pins at the other ends of a pin's lines. */
  private readonly ends = new Map<string, string[]>()
  /** What converters feed, also while their supply is only switched off. */
  private readonly derived = new Map<string, PowerKind>()
  private readonly links = new Map<string, readonly Link[]>()
  private readonly reached = new Map<string, readonly Reach[]>()

  constructor(sheet: CheckSheet) {
    this.sheet = sheet
    this.symbols = [...sheet.symbols.values()]
    this.devices = sheet.deviceRegistry.getAll()
    for (const { startPinId, endPinId } of sheet.lineManager.getAll()) {
      this.join(startPinId, endPinId)
      this.join(endPinId, startPinId)
    }
    for (const symbol of this.symbols) if (CONVERTERS.has(symbol.symbolType)) this.deriveOutputs(symbol)
  }

  private join(from: string, to: string) {
    this.ends.set(from, [...(this.ends.get(from) ?? []), to])
  }

  private deriveOutputs(symbol: SchemaSymbol) {
    const canBeFed = () => {
      const [a, b] = [0, 1].map((pin) => [
        ...this.stablePowers(symbol, pin),
        ...this.reachablePowers(symbol, pin).map(({ power }) => power),
      ])
      return findSupplyPair(a!, b!) !== undefined
    }
    if (!symbol.loadResult?.energized && !canBeFed()) return
    for (const [pin, kind] of converterOutputs(SYMBOLS[symbol.symbolType].load, { energized: true }))
      if (kind && symbol.pinList[pin]) this.derived.set(symbol.pinList[pin].id, kind)
    this.reached.clear()
  }

  isWired(symbol: SchemaSymbol, pin: number): boolean {
    const id = symbol.pinList[pin]?.id
    return id !== undefined && this.ends.has(id)
  }

  /** Of these pins, or of all. */
  wiredPins(symbol: SchemaSymbol, pins: Iterable<number> = symbol.pinList.keys()): number[] {
    return [...pins].filter((pin) => this.isWired(symbol, pin))
  }

  /** All that is on the pin, also what doesn't belong together. */
  powers(symbol: SchemaSymbol, pin: number): PowerKind[] {
    const id = symbol.pinList[pin]?.id
    return id === undefined ? [] : this.powersOf(id)
  }

  /** What the pin carries in order; nothing where kinds meet that must not. */
  stablePowers(symbol: SchemaSymbol, pin: number): PowerKind[] {
    const id = symbol.pinList[pin]?.id
    return id === undefined ? [] : this.stablePowersOf(id)
  }

  private powersOf(id: string): PowerKind[] {
    const derived = this.derived.get(id)
    return sortPowerKinds([...(this.sheet.pinManager.get(id)?.powerSet ?? []), ...(derived ? [derived] : [])])
  }

  private stablePowersOf(id: string): PowerKind[] {
    const kinds = this.powersOf(id)
    return hasPowerConflict(kinds) && !this.sheet.pinManager.get(id)?.allowPowerConflict ? [] : kinds
  }

  /**
   * What could reach the pin through closable contacts, without a way through its own symbol; `throughLamps` also
   * through others that hang in series with it.
   */
  reachablePowers(symbol: SchemaSymbol, pin: number, throughLamps = false): readonly Reach[] {
    const start = symbol.pinList[pin]?.id
    if (start === undefined) return []
    const key = `${start}${throughLamps ? '*' : ''}`
    const known = this.reached.get(key)
    if (known) return known
    // A chain of selector switches has more positions than anybody can wait for: then they count as one, which at
    // worst costs a warning.
    const search = (mindsPositions: boolean) => this.search(start, symbol.id, mindsPositions, throughLamps)
    const found = search(true) ?? search(false)!
    this.reached.set(key, found)
    return found
  }

  private search(start: string, excluded: string, mindsPositions: boolean, throughLamps: boolean): Reach[] | undefined {
    const { pinManager } = this.sheet
    const found = new Map<string, Reach>()
    const visited = new Set<string>()
    const queue: Step[] = [{ pin: start, constraints: new Map() }]
    for (const { pin: id, constraints, only } of queue) {
      const pin = pinManager.get(id)
      const place = `${keyOf(constraints)}|${only ?? ''}`
      if (!pin || visited.has(`${id}|${place}`)) continue
      visited.add(`${id}|${place}`)
      if (mindsPositions && visited.size > MAX_STATES) return undefined
      const origin = this.derived.get(id) ?? pin.originPower
      for (const power of origin ? [origin, ...this.stablePowersOf(id)] : this.stablePowersOf(id))
        if (!isSecondaryPower(power) && passes(power, only))
          found.set(`${power}|${keyOf(constraints)}`, { power, constraints })
      for (const end of this.ends.get(id) ?? []) queue.push({ pin: end, constraints, only })
      const owner = this.sheet.symbols.get(pin.symbolId)
      if (!owner || owner.id === excluded) continue
      if (throughLamps && isLamp(owner)) queue.push({ pin: owner.pinList[1 - pin.pinIndex]!.id, constraints, only })
      for (const link of this.linksAt(owner, pin.pinIndex)) {
        const next = owner.pinList[link.to]?.id
        const needs = link.position === undefined || !mindsPositions ? NOTHING : new Map([[owner.id, link.position]])
        const merged = mergeConstraints(constraints, needs)
        if (!next || !merged || (only && link.only && only !== link.only)) continue
        queue.push({ pin: next, constraints: merged, only: only ?? link.only })
      }
    }
    return [...found.values()]
  }

  private linksAt(symbol: SchemaSymbol, pin: number): Link[] {
    const links = this.links.get(symbol.id) ?? linksOf(symbol)
    this.links.set(symbol.id, links)
    return links.filter(({ from }) => from === pin)
  }

  /** The pins that are one node with this one now, itself first, without a way through its own symbol. */
  connectedPins(symbol: SchemaSymbol, pin: number): ReadonlySet<string> {
    const start = symbol.pinList[pin]?.id
    const node = new Set(start === undefined ? [] : [start])
    for (const id of node) {
      for (const end of this.ends.get(id) ?? []) node.add(end)
      const place = this.sheet.pinManager.get(id)
      const owner = place && this.sheet.symbols.get(place.symbolId)
      if (!owner || owner.id === symbol.id) continue
      for (const { from, to, direction } of closedContacts(owner, this.sheet)) {
        const joined = place.pinIndex === from ? to : place.pinIndex === to && !direction ? from : undefined
        if (joined !== undefined && owner.pinList[joined]) node.add(owner.pinList[joined].id)
      }
    }
    return node
  }

  /** The pairs of pins that the symbol joins now. */
  activePairs = (symbol: SchemaSymbol) => closedContacts(symbol, this.sheet).map(({ from, to }) => [from, to] as const)

  ownerOf(pinId: string): { symbol: SchemaSymbol; pin: number } | undefined {
    const pin = this.sheet.pinManager.get(pinId)
    const symbol = pin && this.sheet.symbols.get(pin.symbolId)
    return symbol && { symbol, pin: pin.pinIndex }
  }

  allowsConflict = (symbol: SchemaSymbol, pin: number) => symbol.pinList[pin]?.allowPowerConflict === true

  /** A live pin must carry one of these kinds; a dead one must be able to get one. */
  pinAccepts(symbol: SchemaSymbol, pin: number, expected: readonly PowerKind[]): boolean {
    if (this.stablePowers(symbol, pin).some((kind) => expected.includes(kind))) return true
    if (this.powers(symbol, pin).length > 0) return false
    return this.reachablePowers(symbol, pin).some(({ power }) => expected.includes(power))
  }

  /** In words: what it carries, else what could reach it. */
  describePinPower(symbol: SchemaSymbol, pin: number): string {
    const now = formatPowers(this.stablePowers(symbol, pin))
    return now || formatPowers(this.reachablePowers(symbol, pin).map(({ power }) => power)) || '未检测到电源'
  }

  /** The one of the three phases that belongs to the pin. */
  singlePhaseAt(symbol: SchemaSymbol, pin: number): PowerKind | undefined {
    return (
      onlyOne(this.stablePowers(symbol, pin).filter(isThreePhasePower)) ?? onlyOne(this.reachablePhases(symbol, pin))
    )
  }

  reachablePhases = (symbol: SchemaSymbol, pin: number): PowerKind[] =>
    this.reachablePowers(symbol, pin).flatMap(({ power }) => (isThreePhasePower(power) ? [power] : []))
}

const NOTHING: Constraints = new Map()

export const isLamp = ({ symbolType }: SchemaSymbol) => (SYMBOLS[symbolType] as SymbolRecord).load === 'lamp'

const keyOf = (constraints: Constraints) =>
  [...constraints]
    .map((entry) => entry.join(':'))
    .sort()
    .join('|')

const passes = (power: PowerKind, only: Polarity | undefined) =>
  !only || (only === 'positive') === (isPhasePower(power) || power === 'DC_POS')

export function onlyOne(kinds: Iterable<PowerKind>): PowerKind | undefined {
  const [first, ...others] = new Set(kinds)
  return others.length === 0 ? first : undefined
}
