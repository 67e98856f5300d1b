/*
 * Finds pairs of two-way switches where the common terminal of one sits on a wire that leads to a
 * throw of the other. Switches are recognised by their positions, then each is compared with the
 * others by the conductors at its pins, and gets at most one finding.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

const COMMON = 0
const THROWS = [1, 2]

/**
 * Exactly two positions, whose first pairs lead from pin 0 to pin 1 and to pin 2. A switch with a
 * third position is left out.
 */
const isTwoWay = (symbol: SchemaSymbol) => {
  const positions = Object.values(SYMBOLS[symbol.symbolType].positions ?? {})
  const joins = (pin: number) => positions.some(([pair]) => pair?.[0] === COMMON && pair[1] === pin)
  return positions.length === THROWS.length && THROWS.every(joins)
}

/** Two wires lead from one two-way switch to the other. Neither may end on the common terminal. */
export const checkTwoWaySwitches: Rule = function* (context) {
  const switches = context.symbols.filter(isTwoWay)
  for (const symbol of switches) {
    const other = switches.find((other) => other !== symbol && isCommonBetween(symbol, other, context))
    if (!other) continue
    const name = displayNameOf(other)
    yield about(symbol, '接线完整性', {
      severity: 'warning',
      title: '的公共端接错',
      detail: `点1 是公共端，却接在通往 ${name} 的联络线上：两个开关不能各自开关灯。`,
      suggestedAction: `把点2、点3 分别接到 ${name} 的点2、点3，点1 接灯或相线。`,
    })
  }
}

function isCommonBetween(symbol: SchemaSymbol, other: SchemaSymbol, context: CheckContext): boolean {
  const between = THROWS.map((pin) => context.conductorOf(other, pin))
  const isBetween = (pin: number) => between.includes(context.conductorOf(symbol, pin))
  // With wires A and B at the other's throws, pin 0 on A and pin 1 on B is the mistake. If both
  // throws share one conductor, there are no two wires to confuse.
  if (!isBetween(COMMON) || !THROWS.some(isBetween) || between[0] === between[1]) return false
  // What hangs on them besides has a use for them.
  return context.symbols.every(
    (one) =>
      one === symbol ||
      one === other ||
      one.symbolType === 'wire_node' ||
      one.pinList.every((_, pin) => !between.includes(context.conductorOf(one, pin))),
  )
}
