import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import { type CheckContext, isLamp, takesCurrent } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { mergeConstraints } from '#view/schematic/check/supply.ts'
import { liveKind } from '#view/schematic/circuit/loads.ts'
import { isIsolating, MAINS } from '#view/schematic/circuit/supplies.ts'
import { displayNameOf } from '#view/schematic/symbols/symbol.ts'

/** A load between 24 V and the neutral of the mains: no current comes back to the power supply. */
export const checkSplitSupplies: Rule = function* (context) {
  const converters = context.symbols.filter(isIsolating)
  if (converters.length === 0) return
  const areOne = findJoinedSupplies(context)
  for (const symbol of context.symbols) {
    if (!takesCurrent(symbol)) continue
    // A lamp may hang in series with others; what feeds it past them counts, too.
    const pairs = (isLamp(symbol) ? [false, true] : [false]).flatMap((throughLamps) => {
      const [a, b] = [0, 1].map((pin) => context.reachablePowers(symbol, pin, throughLamps)) as [Reaches, Reaches]
      return a.flatMap((one) =>
        b
          .filter((other) => liveKind(one.power, other.power) && mergeConstraints(one.constraints, other.constraints))
          .map((other) => [one.source, other.source] as const),
      )
    })
    const [first] = pairs
    if (!first || pairs.some(([one, other]) => areOne(one, other))) continue
    const converter = converters.find(({ id }) => first.some((pin) => context.ownerOf(pin)?.symbol.id === id))
    if (!converter) continue
    const name = displayNameOf(converter)
    yield about(symbol, '电源转换', {
      severity: 'warning',
      title: '两端不在同一个电源上',
      detail: `只有一端接在 ${name} 的输出上，另一端接在别的电源上。${name} 的输出与输入隔离，电流回不去，因此不会工作。`,
      suggestedAction: `把另一端也接回 ${name} 的输出侧。`,
    })
  }
}

type Reaches = ReturnType<CheckContext['reachablePowers']>

/** Says of two pins that feed something whether current can come back from one to the other. */
function findJoinedSupplies(context: CheckContext): (one: string, other: string) => boolean {
  const { find, join } = disjointSets<string>()
  const supplyAt = (pinId: string): string | undefined => {
    const place = context.ownerOf(pinId)
    if (!place) return undefined
    const { id, symbolRole } = place.symbol
    if (isIsolating(place.symbol)) return place.pin >= 2 ? id : undefined
    // The neutral of the mains is earthed.
    return symbolRole === 'origin' ? MAINS : undefined
  }
  for (const { id, pinList } of context.symbols.filter(isIsolating))
    for (const output of pinList.slice(2))
      for (const pin of context.joinedPins([output.id], { throughContacts: true })) {
        const supply = supplyAt(pin)
        if (supply) join(id, supply)
      }
  // What a rectifier or another converter feeds is left alone.
  return (one, other) => {
    const [a, b] = [supplyAt(one), supplyAt(other)]
    return !a || !b || find(a) === find(b)
  }
}
