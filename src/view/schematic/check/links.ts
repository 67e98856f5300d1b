import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Contact, PinPair } from '#catalogue/symbols/record.ts'
import { isBarrier } from '#view/schematic/circuit/contacts.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { normalizeChangeOverSwitchConfig } from '#view/schematic/model/switch-config.ts'

/** What a way towards the source may still find behind a diode. */
export type Polarity = 'positive' | 'negative'

/** From one pin of a symbol to another, on the search from a load to its source. */
export interface Link {
  from: number
  to: number
  /** It may stand open. */
  isContact?: boolean
  /** The position in which the switch has to stand. */
  position?: string
  only?: Polarity
}

/** Whether it is a resistor or a diode. */
export const hasBarrier = (symbol: SymbolJson) => SYMBOLS[symbol.symbolType].contacts?.some(isBarrier) ?? false

/** What a switch joins in each of its positions. */
export function positionsOf(symbol: SymbolJson): Readonly<Record<string, readonly PinPair[]>> | undefined {
  const { positions } = SYMBOLS[symbol.symbolType]
  return symbol.symbolType === 'configurable_change_over_switch' ? configured(symbol) : positions
}

/** What a symbol could join, whatever its contacts do at present. */
export function linksOf(symbol: SymbolJson): readonly Link[] {
  const { contacts } = SYMBOLS[symbol.symbolType]
  const table = positionsOf(symbol)
  if (!table) return contacts?.flatMap(towardsSource) ?? []
  // A breaker closes all of its poles at once: there is nothing to choose.
  const all = Object.values(table).find((pairs) => Object.values(table).every((others) => others.every(isIn(pairs))))
  if (all) return all.flatMap((pair) => bothWays(pair, { isContact: true }))
  return Object.entries(table).flatMap(([position, pairs]) =>
    pairs.flatMap((pair) => bothWays(pair, { isContact: true, position })),
  )
}

const isIn =
  (pairs: readonly PinPair[]) =>
  ([a, b]: PinPair) =>
    pairs.some(([c, d]) => a === c && b === d)

const bothWays = ([a, b]: PinPair, kind: Pick<Link, 'isContact' | 'position'>): Link[] => [
  { from: a, to: b, ...kind },
  { from: b, to: a, ...kind },
]

function towardsSource({ from, to, when, direction }: Contact): Link[] {
  if (direction !== 'diode') return bothWays([from, to], { isContact: when !== undefined })
  return [
    { from: to, to: from, only: 'positive' },
    { from, to, only: 'negative' },
  ]
}

/** By position, as the user has set the rows. */
function configured({ switchConfig }: SymbolJson): Record<string, PinPair[]> {
  const { positionCount, contacts } = normalizeChangeOverSwitchConfig(switchConfig)
  return Object.fromEntries(
    Array.from({ length: positionCount }, (_, position) => [
      `position${position}`,
      contacts.flatMap((row, r): PinPair[] => (row[position] ? [[2 * r, 2 * r + 1]] : [])),
    ]),
  )
}
