import { POWER_COLORS } from '#catalogue/symbols/power-colours.ts'
import type { PowerKind } from '#catalogue/symbols/record.ts'

export { POWER_COLORS }

export const POWER_KINDS = Object.keys(POWER_COLORS) as readonly PowerKind[]

/** For a pin or a line on which kinds meet that must not. */
export const CONFLICT_COLOR = '#ef4444'

const ORDER = new Map(POWER_KINDS.map((kind, place) => [kind, place]))

export const isPowerKind = (value: unknown): value is PowerKind => ORDER.has(value as PowerKind)

export const isPhasePower = (kind: PowerKind | undefined) =>
  kind === 'L' || kind === 'L1' || kind === 'L2' || kind === 'L3'

/** From a current transformer: never in conflict with another kind. */
export const isSecondaryPower = (kind: PowerKind | undefined) => kind?.startsWith('TA') ?? false

export const isDcPower = (kind: PowerKind | undefined) => kind === 'DC_POS' || kind === 'DC_NEG'

export const isOppositeDcPair = (a: PowerKind | undefined, b: PowerKind | undefined) =>
  isDcPower(a) && isDcPower(b) && a !== b

const SECONDARY = { L: 'TA_L', L1: 'TA_L1', L2: 'TA_L2', L3: 'TA_L3' } as const

/** What a current transformer gives whose primary carries this phase. */
export const secondaryPowerOf = (kind: PowerKind): PowerKind | undefined =>
  isPhasePower(kind) ? SECONDARY[kind as keyof typeof SECONDARY] : undefined

export const sortPowerKinds = (kinds: Iterable<PowerKind> | undefined): PowerKind[] =>
  [...new Set(kinds)].sort((a, b) => (ORDER.get(a) ?? -1) - (ORDER.get(b) ?? -1))

export const hasPowerConflict = (kinds: Iterable<PowerKind>) => {
  let first: PowerKind | undefined
  for (const kind of kinds) {
    if (isSecondaryPower(kind) || kind === first) continue
    if (first) return true
    first = kind
  }
  return false
}

/** The one kind that stands for a pin that carries these; none when they are in conflict. */
export function preferredPower(kinds: Iterable<PowerKind>): PowerKind | undefined {
  const sorted = sortPowerKinds(kinds)
  const secondary = sorted.find(isSecondaryPower)
  const others = sorted.filter((kind) => !isSecondaryPower(kind))
  if (others.length > 1) return undefined
  return secondary && (others.length === 0 || others[0] === 'PE') ? secondary : others[0]
}
