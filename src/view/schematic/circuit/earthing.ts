import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { PowerSet } from './power-sets.ts'

/** Nothing joins their outputs to what feeds them. */
export const ISOLATING: ReadonlySet<SymbolType> = new Set(['single_phase_transformer', 'switching_power_supply'])

/** A pin that feeds a working kind. */
export interface Source {
  /** What is joined to it by wires and closed contacts. */
  node: number
  kind: PowerSet
  /** The supply that it belongs to. */
  supply: string
}

/** The supply that comes from outside. Its neutral is earthed there, and nowhere else. */
export const MAINS = 'mains'

/**
 * The nodes on which earth stands by right. One end of a transformer's secondary is earthed so that a first fault trips
 * its fuse: that is no short circuit as long as nothing else joins it to the mains, and only one of its ends is earthed.
 */
export function findEarthedNodes(
  sources: readonly Source[],
  isEarth: (node: number) => boolean,
  /** Supplies that are made of others without keeping them apart, with the nodes at their inputs. */
  rectified: readonly { supply: string; inputs: readonly number[] }[],
): ReadonlySet<number> {
  const { find, join } = disjointSets<string>()
  const byNode = new Map<number, Source[]>()
  for (const source of sources) {
    const others = byNode.get(source.node)
    if (others) others.push(source)
    else byNode.set(source.node, [source])
  }
  // On earth itself every supply may have its one end.
  for (const [node, [first, ...others]] of byNode)
    if (!isEarth(node)) for (const { supply } of others) join(first!.supply, supply)
  for (const { supply, inputs } of rectified)
    for (const node of inputs) for (const source of byNode.get(node) ?? []) join(source.supply, supply)

  const ends = new Map<string, Set<number>>()
  for (const { node, supply } of sources)
    if (isEarth(node)) ends.set(find(supply), (ends.get(find(supply)) ?? new Set()).add(node))
  const isRight = (supply: string) => find(supply) !== find(MAINS) && ends.get(find(supply))!.size === 1
  return new Set(
    [...byNode].flatMap(([node, here]) =>
      isEarth(node) && here.every(({ kind, supply }) => kind === here[0]!.kind && isRight(supply)) ? [node] : [],
    ),
  )
}
