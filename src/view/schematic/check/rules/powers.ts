import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { type CheckContext, takesCurrent } from '#view/schematic/check/context.ts'
import type { Rule } from '#view/schematic/check/finding.ts'
import { findShorts, OTHER, type Short } from '#view/schematic/check/shorts.ts'
import { powerLabel } from '#view/schematic/check/supply.ts'
import { isIsolating } from '#view/schematic/circuit/supplies.ts'
import { displayNameOf } from '#view/schematic/symbols/symbol.ts'

/** What must never lie across a load. In series with one it is right. */
const MISPLACED: { readonly [Type in SymbolType]?: string } = {
  ammeter: '电流表内阻很小：把它与负载串联，不要跨接在电源两端。',
  diode: '检查二极管的方向：线圈的续流二极管，负极接电源的正端。',
}

/** Supplies that must never meet: one finding for each place at which they do, with the way between them. */
export const checkPowerConflicts: Rule = function* (context) {
  for (const short of findShorts(context)) {
    const { ends, lineIds, symbols } = short
    const [a, b] = namesOf(ends, context)
    const isMains = ends.every(({ originPower }, at) => originPower === [a, b][at])
    const mixes = isMains ? short.mixes : [OTHER]
    const { title } = mixes[0]!
    // The two outputs of a power supply are ends of one symbol.
    const between = symbols.filter(({ id }) => ends.every(({ symbolId }) => symbolId !== id))
    const misplaced = between.find(
      (symbol) =>
        MISPLACED[symbol.symbolType] &&
        context.symbols.some((load) => takesCurrent(load) && context.areSideBySide(symbol, load)),
    )
    const contacts = misplaced
      ? []
      : between.filter((symbol) => symbol.pinList.some((_, pin) => context.canOpen(symbol, pin)))
    const named = misplaced ? [misplaced] : contacts.length > 0 ? contacts : between
    const names = [...new Set(named.map(displayNameOf))].join('、')
    const way = contacts.length > 0 ? `经 ${names} 的闭合触点连通` : names ? `经 ${names} 连通` : '由导线直接连通'
    yield {
      severity: 'error',
      category: '电源冲突',
      title: title.includes(`${a} 与 ${b}`) ? title : `${title}：${a} 与 ${b}`,
      detail: `${a} 与 ${b} ${way}，中间没有负载，判定为${mixes.map(({ name }) => name).join('、')}。`,
      suggestedAction:
        (misplaced && MISPLACED[misplaced.symbolType]) ??
        '点开本条，图上会标出这条通路：检查它经过的触点、互锁和接线。',
      ...backfeed(short, context),
      symbolId: symbols[0]!.id,
      relatedSymbolIds: symbols.slice(1).map(({ id }) => id),
      relatedLineIds: lineIds,
    }
  }
}

/** The earth of a secondary is right. It becomes a fault when the mains get to the other end. */
function backfeed({ ends: [output, earth] }: Short, context: CheckContext) {
  const converter = context.sheet.symbols.get(output.symbolId)!
  const isSecondary = isIsolating(converter) && earth.originPower === 'PE'
  if (!isSecondary || ![2, 3].some((pin) => context.hangsOnMains(converter, pin))) return undefined
  const name = displayNameOf(converter)
  return {
    title: `${name} 输出侧接入了电源相线`,
    detail: `${name} 的输出侧一端接地，另一端与电源的相线连通：相线经 ${name} 对地短路。`,
    suggestedAction: '把相线从输出侧断开，只接到输入侧。',
  }
}

/** A power supply feeds direct current, and between the ends of one secondary there is neither phase nor neutral. */
function namesOf(ends: Short['ends'], { sheet }: CheckContext): readonly string[] {
  const areOneSecondary = ends[0].symbolId === ends[1].symbolId
  return ends.map(({ originPower, symbolId, pinIndex }) => {
    const symbol = sheet.symbols.get(symbolId)!
    if (SYMBOLS[symbol.symbolType].load === 'switching_power_supply')
      return powerLabel(originPower === 'N' ? 'DC_NEG' : 'DC_POS')
    if (SYMBOLS[symbol.symbolType].load === 'single_phase_transformer' && areOneSecondary)
      return `${displayNameOf(symbol)} 点${pinIndex + 1}`
    return powerLabel(originPower!)
  })
}
