import type { PowerKind } from '#catalogue/symbols/record.ts'
import { isInConflict } from '#view/schematic/circuit/live-circuit.ts'
import { closedContacts } from '#view/schematic/circuit/sheet.ts'
import { isIsolating } from '#view/schematic/circuit/supplies.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { isPhasePower, isSecondaryPower, sortPowerKinds } from '#view/schematic/model/powers.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { CheckContext } from './context.ts'

/** Supplies that are joined without a load between them, and the shortest way from one to the other. */
export interface Short {
  mixes: readonly Mix[]
  ends: readonly [SchemPin, SchemPin]
  lineIds: readonly string[]
  /** The terminals on the way, also those that wires only share. */
  pins: readonly SchemPin[]
  /** From one source to the other, both included. */
  symbols: readonly SchemaSymbol[]
}

interface Mix {
  name: string
  title: string
  /** On which side a kind stands; kinds that take no part have none. */
  sideOf(kind: PowerKind): string | undefined
}

const phase = (kind: PowerKind) => (isPhasePower(kind) ? 'phase' : undefined)
const only = (wanted: PowerKind) => (kind: PowerKind) => (kind === wanted ? kind : undefined)

/** What can meet, the worst first. */
const MIXES: readonly Mix[] = [
  { name: '多相混接', title: '检测到相线短接', sideOf: (kind) => (isPhasePower(kind) ? kind : undefined) },
  { name: '相线与零线混接', title: '检测到相线与零线短接', sideOf: (kind) => phase(kind) ?? only('N')(kind) },
  { name: '相线与 PE 混接', title: '检测到相线与 PE 混接', sideOf: (kind) => phase(kind) ?? only('PE')(kind) },
  { name: 'N 与 PE 混接', title: '检测到 N 与 PE 混接', sideOf: (kind) => only('N')(kind) ?? only('PE')(kind) },
]
export const OTHER: Mix = { name: '电源混接', title: '检测到电源混接', sideOf: (kind) => kind }

const meet = (kinds: readonly PowerKind[], { sideOf }: Mix) =>
  new Set(kinds.map(sideOf).filter((side) => side !== undefined)).size > 1

interface Link {
  to: SchemPin
  lineId?: string
}

/** A place that the search has reached from the nearest source. */
interface Place {
  source: SchemPin
  side: string
  /** In wires and contacts. */
  far: number
  from?: SchemPin
  lineId?: string
}

/** One for each group of terminals that are joined and carry what must not meet. */
export function findShorts(context: CheckContext): Short[] {
  const { pinManager, lineManager } = context.sheet
  const suspects = pinManager.getAll().filter(isInConflict)
  if (suspects.length === 0) return []
  const lines = new Map<string, Link[]>()
  for (const { id, startPinId, endPinId } of lineManager.getAll())
    for (const [from, to] of [
      [startPinId, endPinId],
      [endPinId, startPinId],
    ] as const) {
      const end = pinManager.get(to)
      if (end) lines.set(from, [...(lines.get(from) ?? []), { to: end, lineId: id }])
    }
  const linksOf = (pin: SchemPin): Link[] => {
    const symbol = context.sheet.symbols.get(pin.symbolId)
    const through = symbol
      ? closedContacts(symbol, context.sheet).flatMap(({ from, to }) =>
          from === pin.pinIndex ? [to] : to === pin.pinIndex ? [from] : [],
        )
      : []
    return [...(lines.get(pin.id) ?? []), ...through.map((to) => ({ to: symbol!.pinList[to]! }))]
  }

  const seen = new Set<SchemPin>()
  const shorts = suspects.flatMap((suspect) => {
    if (seen.has(suspect)) return []
    const group = new Set([suspect])
    // The set grows while it is walked.
    for (const pin of group) for (const { to } of linksOf(pin)) group.add(to)
    for (const pin of group) seen.add(pin)
    return shortIn([...group], linksOf, context) ?? []
  })
  // One end of a secondary is earthed by right. It conflicts only through a fault elsewhere.
  const faults = shorts.filter(({ ends: [output, earth] }) => {
    const isSecondary = isIsolating(context.sheet.symbols.get(output.symbolId)!)
    return !isSecondary || output.originPower !== 'N' || earth.originPower !== 'PE'
  })
  return faults.length > 0 ? faults : shorts
}

function shortIn(
  group: readonly SchemPin[],
  linksOf: (pin: SchemPin) => Link[],
  context: CheckContext,
): Short | undefined {
  const kinds = sortPowerKinds(group.filter(isInConflict).flatMap(({ powerSet }) => [...powerSet]))
  const found = MIXES.filter((mix) => meet(kinds, mix))
  const mixes = found.length > 0 ? found : [OTHER]
  const fed = group.filter(({ originPower }) => originPower && !isSecondaryPower(originPower))
  // The earth of a secondary is right: where the mains are part of it, the fault lies there.
  const mains = fed.filter(({ symbolId }) => context.sheet.symbols.get(symbolId)?.symbolRole === 'origin')
  for (const mix of mixes)
    for (const sources of [mains, fed]) {
      const way = shortestWay(sources, mix, linksOf)
      if (!way) continue
      const pins = rankOf(way.pins[0]!) <= rankOf(way.pins.at(-1)!) ? way.pins : way.pins.toReversed()
      // A terminal that wires only share is no part of the way.
      const passed = pins.filter(({ symbolId }, at) =>
        [pins[at - 1], pins[at + 1]].some((beside) => !beside || beside.symbolId === symbolId),
      )
      const symbols = [...new Set(passed.map(({ symbolId }) => context.sheet.symbols.get(symbolId)!))]
      return { mixes, ends: [pins[0]!, pins.at(-1)!], lineIds: way.lineIds, pins, symbols }
    }
  return undefined
}

/** As one says it: phases first, earth last. */
const rankOf = ({ originPower }: SchemPin) =>
  ['L', 'L1', 'L2', 'L3', 'DC_POS', 'DC_NEG', 'N', 'PE'].indexOf(originPower!)

/** Spreads from all sources at once: where two sides meet first lies the middle of the shortest way. */
function shortestWay(sources: readonly SchemPin[], { sideOf }: Mix, linksOf: (pin: SchemPin) => Link[]) {
  const places = new Map<SchemPin, Place>()
  for (const source of sources) {
    const side = sideOf(source.originPower!)
    if (side) places.set(source, { source, side, far: 0 })
  }
  const wayTo = (pin: SchemPin) => {
    const pins = [pin]
    const lineIds: string[] = []
    for (let place = places.get(pin)!; place.from; place = places.get(place.from)!) {
      pins.push(place.from)
      if (place.lineId) lineIds.push(place.lineId)
    }
    return { pins, lineIds }
  }
  let middle: { ends: [SchemPin, SchemPin]; lineId?: string; length: number } | undefined
  // The map grows while it is walked.
  for (const [pin, { source, side, far }] of places) {
    if (middle && 2 * far >= middle.length) break
    for (const { to, lineId } of linksOf(pin)) {
      const other = places.get(to)
      const length = far + 1 + (other?.far ?? 0)
      if (!other) places.set(to, { source, side, far: far + 1, from: pin, lineId })
      else if (other.side !== side && length < (middle?.length ?? Number.POSITIVE_INFINITY))
        middle = { ends: [pin, to], lineId, length }
    }
  }
  if (!middle) return undefined
  const [here, there] = middle.ends.map(wayTo) as [ReturnType<typeof wayTo>, ReturnType<typeof wayTo>]
  return {
    pins: [...here.pins.toReversed(), ...there.pins],
    lineIds: [...here.lineIds, ...(middle.lineId ? [middle.lineId] : []), ...there.lineIds],
  }
}
