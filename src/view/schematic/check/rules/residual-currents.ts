import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { PinPair } from '#catalogue/symbols/record.ts'
import { type CheckContext, takesCurrent } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Between which pins a load takes its current. */
const endsOf = (symbol: SchemaSymbol): PinPair | undefined =>
  SYMBOLS[symbol.symbolType].socket ?? (takesCurrent(symbol) ? [0, 1] : undefined)

/** What flows through a residual-current breaker must flow back through it, or it trips. */
export const checkResidualCurrents: Rule = function* (context) {
  const breakers = context.symbols.filter((one) => SYMBOLS[one.symbolType].guard === 'rcd')
  if (breakers.length === 0) return
  for (const symbol of context.symbols) {
    const ends = endsOf(symbol)
    const breaker = ends && breakers.find((one) => isPassedOneWay(symbol, ends, one, context))
    if (!breaker) continue
    const name = displayNameOf(breaker)
    yield about(symbol, '接线完整性', {
      severity: 'warning',
      title: `只有一根线经过 ${name}`,
      detail: `漏电保护器 ${name} 比较流出和流回的电流。这里一根线经过它，另一根没有经过：实际一通电它就会跳闸。`,
      suggestedAction: `把相线和零线都接在 ${name} 的出线侧。`,
    })
  }
}

function isPassedOneWay(load: SchemaSymbol, ends: PinPair, breaker: SchemaSymbol, context: CheckContext): boolean {
  const isFed = (without: readonly SchemaSymbol[]) =>
    ends.map((pin) => context.isFedWithout(load, pin, new Set(without)))
  // The resistor of a test button leads round the breaker: where the load is fed without resistors they don't count.
  const resistors = context.symbols.filter((one) => SYMBOLS[one.symbolType].contacts?.some((way) => way.resists))
  const apart = isFed(resistors).every(Boolean) ? resistors : []
  const [first, second] = isFed([breaker, ...apart])
  return first !== second && isFed([]).every(Boolean)
}
