import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { LoadKind } from '#catalogue/symbols/record.ts'
import { EARTH, hasSeveral, type PowerSet } from './power-sets.ts'

const ISOLATING: readonly (LoadKind | undefined)[] = ['single_phase_transformer', 'switching_power_supply']
/** Nothing joins its outputs to what feeds it. */
export const isIsolating = ({ symbolType }: { symbolType: SymbolType }) => ISOLATING.includes(SYMBOLS[symbolType].load)

/** The supply that comes from outside. Its neutral is earthed there, and nowhere else. */
export const MAINS = 'mains'

/** A pin that feeds a kind. */
export interface Source {
  /** All that is joined to it in any way. */
  group: number
  kind: PowerSet
  /** The supply that it belongs to. */
  supply: string
}

/** Two supplies of which one is made of the other without being kept apart from it. */
export type Kin = readonly [string, string]

/**
 * The places at which different kinds meet by right: no current flows between supplies that are joined in one of them
 * only. One end of a secondary is earthed so that a first fault trips its fuse, and two power supplies in series give the
 * sum of their voltages. A live conductor of the mains has no business there.
 */
export function findJoints<Placed extends Source>(
  sources: readonly Placed[],
  placeOf: (source: Placed) => number,
  kinship: readonly Kin[],
): ReadonlySet<number> {
  const earths = new Set(sources.flatMap((source) => (source.kind === EARTH ? [placeOf(source)] : [])))
  // However often earth is drawn, it is one rail.
  const places = groupBy(sources, (source) => (earths.has(placeOf(source)) ? EARTH_RAIL : placeOf(source)))
  const isJoint = (place: readonly Source[]) => {
    if (!hasSeveral(kindsOf(place)) || place.some(({ supply, kind }) => supply === MAINS && kind !== EARTH))
      return false
    const others = places.filter((other) => other !== place)
    const { find } = joinSupplies(others, kinship)
    return groupBy(place, ({ supply }) => find(supply)).every((one) => !hasSeveral(kindsOf(one)))
  }
  return new Set(places.filter(isJoint).flatMap((place) => place.map(placeOf)))
}

const EARTH_RAIL = -1

const kindsOf = (sources: readonly Source[]) => sources.reduce((set, { kind }) => set | kind, 0)

/** Names the supplies that feed each group: only between groups of one name does current come back. */
export function findCircuits(sources: readonly Source[], kinship: readonly Kin[]): ReadonlyMap<number, string> {
  const groups = groupBy(sources, ({ group }) => group)
  const { find } = joinSupplies(groups, kinship)
  return new Map(groups.map(([first]) => [first!.group, find(first!.supply)]))
}

function joinSupplies(places: readonly (readonly Source[])[], kinship: readonly Kin[]) {
  const sets = disjointSets<string>()
  for (const [one, other] of kinship) sets.join(one, other)
  for (const [first, ...others] of places) for (const { supply } of others) sets.join(first!.supply, supply)
  return sets
}

function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Item[][] {
  const groups = new Map<Key, Item[]>()
  for (const item of items) {
    const group = groups.get(keyOf(item))
    if (group) group.push(item)
    else groups.set(keyOf(item), [item])
  }
  return [...groups.values()]
}
