import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { liveKind } from '#view/schematic/circuit/loads.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { CheckContext } from './context.ts'
import { findReachableSupplyPair } from './supply.ts'

const isLoad = ({ symbolType }: SchemaSymbol) =>
  ['coil', 'lamp', 'indicator'].includes((SYMBOLS[symbolType] as SymbolRecord).load ?? '')

/** The load that alone stands between this one and its supply, so that the two share the voltage. */
export function findLoadInSeries(context: CheckContext, symbol: SchemaSymbol): SchemaSymbol | undefined {
  for (const pin of [0, 1]) {
    if (context.reachablePowers(symbol, pin).length > 0) continue
    const joined = [...context.joinedPins([symbol.pinList[pin]!.id], { throughContacts: true })]
    const [other, another] = joined
      .flatMap((id) => context.ownerOf(id) ?? [])
      .filter((place) => place.symbol !== symbol && isLoad(place.symbol))
    // Where several hang together, a wire to the supply is missing.
    if (!other || another) continue
    const ends = [
      context.reachablePowers(symbol, 1 - pin),
      context.reachablePowers(other.symbol, 1 - other.pin),
    ] as const
    if (findReachableSupplyPair(...ends, (a, b) => liveKind(a, b) !== null)) return other.symbol
  }
  return undefined
}
