import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { PinPair } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { positionsOf } from '#view/schematic/check/links.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

export const isCurrentTransformer = (symbol: SchemaSymbol) => SYMBOLS[symbol.symbolType].load === 'current_transformer'

const PRIMARY = [0, 1]
const SECONDARY = [2, 3] as const

/** By position what a selector joins that never stands open, as that of an ammeter for three phases. */
function selectorPositions(symbol: SchemaSymbol): readonly (readonly PinPair[])[] {
  const positions = Object.values(positionsOf(symbol) ?? {})
  return positions.every(({ length }) => length > 0) ? positions : []
}

export const throughSelectors = (symbol: SchemaSymbol) => selectorPositions(symbol).flat()

/**
 * The pins that the current of a secondary gets to from this one, itself first, without a way through its own symbol.
 * `joins` says what switches join on the way.
 */
export function secondaryCircuit(
  context: CheckContext,
  symbol: SchemaSymbol,
  pin: number,
  joins: (passed: SchemaSymbol) => readonly PinPair[] = () => [],
): ReadonlySet<string> {
  const circuit = new Set([symbol.pinList[pin]!.id])
  const earths = new Set(
    context.symbols.filter(({ originPower }) => originPower === 'PE').map((earth) => context.conductorOf(earth, 0)),
  )
  // From the earth on, other coils may follow that have their own supply.
  const throughCoil = (coil: SchemaSymbol, from: number): readonly PinPair[] | undefined =>
    coil.symbolRole === 'coil' && !earths.has(context.conductorOf(coil, from)) ? [[0, 1]] : undefined
  // The set grows while it is walked.
  for (const id of circuit) {
    for (const end of context.wiresFrom(id)) circuit.add(end)
    const place = context.ownerOf(id)
    if (!place || place.symbol === symbol) continue
    const passed = place.symbol
    for (const pair of SYMBOLS[passed.symbolType].measures ?? throughCoil(passed, place.pin) ?? joins(passed))
      if (pair.includes(place.pin)) for (const through of pair) circuit.add(place.symbol.pinList[through]!.id)
  }
  return circuit
}

/** A current relay lives on what a current transformer gives it. */
export const isCurrentRelay = (coil: SchemaSymbol, context: CheckContext): boolean =>
  context.symbols.some(
    (symbol) =>
      isCurrentTransformer(symbol) &&
      SECONDARY.some((end) => {
        const circuit = secondaryCircuit(context, symbol, end)
        return coil.pinList.every(({ id }) => circuit.has(id))
      }),
  )

/** Every earth on the sheet is the same rail. */
export const isEarthed = (context: CheckContext, circuit: Iterable<string>) =>
  [...circuit].some((id) => context.sheet.pinManager.get(id)?.originPower === 'PE')

/** Whether a current transformer lies in a circuit while its secondary doesn't close. */
export function isOpen(symbol: SchemaSymbol, context: CheckContext): boolean {
  if (!isCurrentTransformer(symbol) || context.wiredPins(symbol, PRIMARY).length < 2) return false
  const closes = (selector?: SchemaSymbol, pairs: readonly PinPair[] = []) => {
    const [start, end] = SECONDARY.map((pin) =>
      secondaryCircuit(context, symbol, pin, (passed) => (passed === selector ? pairs : [])),
    ) as [Set<string>, Set<string>]
    return start.has(symbol.pinList[SECONDARY[1]]!.id) || (isEarthed(context, start) && isEarthed(context, end))
  }
  const isClosedBy = (selector: SchemaSymbol) => {
    const positions = selectorPositions(selector)
    return positions.length > 0 && positions.every((pairs) => closes(selector, pairs))
  }
  return !closes() && !context.symbols.some(isClosedBy)
}

/** With nothing to carry its current, the secondary rises to a voltage that kills. */
export const checkOpenSecondaries: Rule = function* (context) {
  for (const symbol of context.symbols)
    if (isOpen(symbol, context))
      yield about(symbol, '信号测量', {
        severity: 'error',
        title: '二次侧开路',
        detail:
          '一次侧已接入回路，二次侧从点3到点4却没有闭合。通电后开路的二次侧会产生危险的高电压，并烧坏互感器。二次侧不允许装开关或熔断器。',
        suggestedAction: '从点3经电流表或电能表的电流端子接回点4；不接仪表时用导线短接点3和点4。',
      })
}
