import type { Rule } from '#view/schematic/check/finding.ts'
import { findShorts } from '#view/schematic/check/shorts.ts'
import { powerLabel } from '#view/schematic/check/supply.ts'
import { displayNameOf } from '#view/schematic/symbols/symbol.ts'

/** Supplies that must never meet: one finding for each place at which they do, with the way between them. */
export const checkPowerConflicts: Rule = function* (context) {
  for (const { mixes, ends, lineIds, symbols } of findShorts(context)) {
    const [a, b] = ends.map(({ originPower }) => powerLabel(originPower!))
    const { title } = mixes[0]!
    // The two outputs of a power supply are ends of one symbol.
    const between = symbols.filter(({ id }) => ends.every(({ symbolId }) => symbolId !== id))
    const contacts = between.filter((symbol) => symbol.pinList.some((_, pin) => context.canOpen(symbol, pin)))
    const names = [...new Set((contacts.length > 0 ? contacts : between).map(displayNameOf))].join('、')
    const way = contacts.length > 0 ? `经 ${names} 的闭合触点连通` : names ? `经 ${names} 连通` : '由导线直接连通'
    yield {
      severity: 'error',
      category: '电源冲突',
      title: title.includes(`${a} 与 ${b}`) ? title : `${title}：${a} 与 ${b}`,
      detail: `${a} 与 ${b} ${way}，中间没有负载，判定为${mixes.map(({ name }) => name).join('、')}。`,
      suggestedAction: '点开本条，图上会标出这条通路：检查它经过的触点、互锁和接线。',
      symbolId: symbols[0]!.id,
      relatedSymbolIds: symbols.slice(1).map(({ id }) => id),
      relatedLineIds: lineIds,
    }
  }
}
