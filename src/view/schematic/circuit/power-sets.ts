import type { PowerKind } from '#catalogue/symbols/record.ts'
import { isPhasePower, isSecondaryPower, POWER_KINDS } from '#view/schematic/model/powers.ts'

/** A set of kinds as the bits of a number, in their order. */
export type PowerSet = number

const BITS = new Map(POWER_KINDS.map((kind, place) => [kind, 1 << place]))

export const bitOf = (kind: PowerKind | null | undefined): PowerSet => (kind ? (BITS.get(kind) ?? 0) : 0)

export const setOf = (kinds: Iterable<PowerKind>): PowerSet => {
  let set = 0
  for (const kind of kinds) set |= bitOf(kind)
  return set
}

const lists = new Map<PowerSet, readonly PowerKind[]>()

/** In the order of the kinds. The same set gives the same list. */
export function kindsIn(set: PowerSet): readonly PowerKind[] {
  let list = lists.get(set)
  if (!list) {
    list = POWER_KINDS.filter((kind) => set & bitOf(kind))
    lists.set(set, list)
  }
  return list
}

export const ALL_POWERS: PowerSet = (1 << POWER_KINDS.length) - 1
export const SECONDARY: PowerSet = setOf(POWER_KINDS.filter(isSecondaryPower))
export const EARTH: PowerSet = bitOf('PE')
export const PHASES: PowerSet = setOf(POWER_KINDS.filter(isPhasePower))
/** What flows through a diode from its first pin to its second, and what flows back. */
export const POSITIVE: PowerSet = PHASES | bitOf('DC_POS')
export const NEGATIVE: PowerSet = setOf(['N', 'DC_NEG'])

export const hasSeveral = (set: PowerSet) => (set & (set - 1)) !== 0
