import type { PowerKind } from '#catalogue/symbols/record.ts'
import { isOppositeDcPair, isPhasePower, sortPowerKinds } from '#view/schematic/model/powers.ts'

/** The positions of switches that a way needs: switch id to position. */
export type Constraints = ReadonlyMap<string, string>

/** A kind that can reach a pin, and what has to be switched for it. */
export interface Reach {
  power: PowerKind
  constraints: Constraints
  /** So many contacts lie between. */
  contacts: number
  /** The pin that feeds it. */
  source: string
}

const SECONDARY_WORDS = { TA: '', TA_L: 'L ', TA_L1: 'L1 ', TA_L2: 'L2 ', TA_L3: 'L3 ' } as const
const DC_WORDS = { DC_POS: 'DC+', DC_NEG: 'DC-' } as const

export const powerLabel = (kind: PowerKind): string =>
  kind in SECONDARY_WORDS
    ? `${SECONDARY_WORDS[kind as keyof typeof SECONDARY_WORDS]}互感器二次侧`
    : (DC_WORDS[kind as keyof typeof DC_WORDS] ?? kind)

export const formatPowers = (kinds: Iterable<PowerKind>) => sortPowerKinds(kinds).map(powerLabel).join(' / ')

/** L1, L2 and L3; not the L of a single-phase supply. */
export const isThreePhasePower = (kind: PowerKind) => isPhasePower(kind) && kind !== 'L'

/** Whether a load works between these two. */
const feeds = (a: PowerKind, b: PowerKind) =>
  (isPhasePower(a) && b === 'N') ||
  (a === 'N' && isPhasePower(b)) ||
  isOppositeDcPair(a, b) ||
  (isThreePhasePower(a) && isThreePhasePower(b) && a !== b)

/** The first two kinds, one of each end, between which a load works. */
export function findSupplyPair(a: Iterable<PowerKind>, b: Iterable<PowerKind>): [PowerKind, PowerKind] | undefined {
  const others = [...b]
  for (const one of a) for (const other of others) if (feeds(one, other)) return [one, other]
  return undefined
}

/** Both at once; nothing when a switch would have to stand in two positions. */
export function mergeConstraints(a: Constraints, b: Constraints): Constraints | undefined {
  if (b.size === 0) return a
  for (const [id, position] of b) if ((a.get(id) ?? position) !== position) return undefined
  return new Map([...a, ...b])
}

/** Whether some positions of the switches feed a load between two ends. */
export const findReachableSupplyPair = (
  a: readonly Reach[],
  b: readonly Reach[],
  works: (a: PowerKind, b: PowerKind) => boolean = feeds,
) =>
  a.some((one) =>
    b.some((other) => works(one.power, other.power) && mergeConstraints(one.constraints, other.constraints)),
  )

/** Of all that could reach a pin what lies behind the fewest contacts: the others come by way of the circuit's loads. */
export function nearest(reach: readonly Reach[]): Reach[] {
  const fewest = Math.min(...reach.map(({ contacts }) => contacts))
  return reach.filter(({ contacts }) => contacts === fewest)
}

/** Gives each pin a phase of its own, while every switch stands in one position; none if that can't be. */
export function assignDistinctPhases(
  [first, ...others]: readonly (readonly Reach[])[],
  taken: readonly PowerKind[] = [],
  constraints: Constraints = new Map(),
): readonly PowerKind[] | undefined {
  if (!first) return taken
  for (const { power, constraints: needed } of first) {
    const merged = isThreePhasePower(power) && !taken.includes(power) && mergeConstraints(constraints, needed)
    const found = merged && assignDistinctPhases(others, [...taken, power], merged)
    if (found) return found
  }
  return undefined
}
