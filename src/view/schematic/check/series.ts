import { SYMBOLS } from '#catalogue/symbols/index.ts'
import { liveKind } from '#view/schematic/circuit/loads.ts'
import { isPhasePower } from '#view/schematic/model/powers.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { type CheckContext, isMagnet } from './context.ts'
import { assignDistinctPhases, findReachableSupplyPair, nearest, type Reach } from './supply.ts'

const isMotor = ({ symbolRole }: SchemaSymbol) => symbolRole === 'motor'
export const isVoltmeter = (symbol: SchemaSymbol) => SYMBOLS[symbol.symbolType].load === 'voltmeter'
const isLoad = (symbol: SchemaSymbol) =>
  isMotor(symbol) ||
  SYMBOLS[symbol.symbolType].socket !== undefined ||
  ['coil', 'lamp', 'indicator'].includes(SYMBOLS[symbol.symbolType].load ?? '')
/** Where the current leaves that has come in at the pin. */
const exitOf = (symbol: SchemaSymbol, pin: number) => {
  const [one, other] = SYMBOLS[symbol.symbolType].socket ?? [0, 1]
  return one + other - pin
}

/** The loads that stand between a pin and every supply, and where; none where the pin has a supply of its own. */
function loadsBefore(context: CheckContext, symbol: SchemaSymbol, pin: number) {
  if (context.reachablePowers(symbol, pin).length > 0) return []
  const joined = [...context.joinedPins([symbol.pinList[pin]!.id], { throughContacts: true })]
  const places = joined.flatMap((id) => context.ownerOf(id) ?? []).filter((place) => place.symbol !== symbol)
  const loads = places.filter((place) => isLoad(place.symbol))
  // A voltmeter beside another load only measures.
  return loads.length > 0 ? loads : places.filter((place) => isVoltmeter(place.symbol))
}

/** Whether it hangs with two others between the three phases, so that each gets what is due to it. */
export const isInStar = (context: CheckContext, symbol: SchemaSymbol): boolean =>
  [0, 1].some((pin) => {
    const others = loadsBefore(context, symbol, pin)
    const ends = others.map((other) => context.nearestPhases(other.symbol, exitOf(other.symbol, other.pin)))
    return others.length === 2 && assignDistinctPhases([context.nearestPhases(symbol, 1 - pin), ...ends]) !== undefined
  })

/** The load that alone stands between this one and its supply, so that the two share the voltage. */
export function findLoadInSeries(context: CheckContext, symbol: SchemaSymbol): SchemaSymbol | undefined {
  for (const pin of [0, 1]) {
    const loads = loadsBefore(context, symbol, pin)
    const other = loads.find((place) => isMotor(place.symbol)) ?? loads[0]
    // Where several hang together without a motor, which all its lines lead to, a wire to the supply is missing.
    if (!other || (!isMotor(other.symbol) && loads.some(({ symbol }) => symbol !== other.symbol))) continue
    // Across a magnet and its relay may lie a resistor, which is nearer than the contact that switches them on.
    const near = isMagnet(other.symbol) ? (reach: readonly Reach[]) => reach : nearest
    const feeder = near(context.reachablePowers(symbol, 1 - pin))
    const isFed = isMotor(other.symbol)
      ? feeder.some(({ power }) => isPhasePower(power))
      : findReachableSupplyPair(
          feeder,
          near(context.reachablePowers(other.symbol, exitOf(other.symbol, other.pin))),
          (a, b) => liveKind(a, b) !== null,
        )
    if (isFed) return other.symbol
  }
  return undefined
}
