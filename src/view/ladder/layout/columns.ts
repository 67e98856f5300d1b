/*
 * Decides where the right rail stands and whether rungs scroll: an edited program takes both from
 * the scene width and a constant, a preview from its measured rungs.
 */
import type { LadderRung } from '#plc/types.ts'
import type { LadderMeasures } from './measures.ts'
import { type Columns, hookX, measureWidths, type NeededWidths } from './rung.ts'
import { rightRailOf, SECTION_GAP } from './sizes.ts'

export const editColumns = (sceneWidth: number): Columns => ({
  rightRail: rightRailOf(sceneWidth),
  sectionGap: SECTION_GAP,
  scrolls: true,
})

/** A preview shows everything: its right rail stands behind the widest condition and the widest output. */
export function previewColumns(rungs: readonly LadderRung[], sceneWidth: number, measures: LadderMeasures): Columns {
  const widths = new Map<string, NeededWidths>()
  for (const rung of rungs) {
    const from = rung.branchFrom
    // The map fills from top to bottom, so a branch finds spans only of a rung measured before it.
    widths.set(rung.id, measureWidths(rung, measures, from && hookX(from, widths.get(from.rungId)?.spans)))
  }
  // Without the 0, a program with no rungs would give -Infinity.
  const most = (key: 'front' | 'gap' | 'output') => Math.max(0, ...Array.from(widths.values(), (width) => width[key]))
  const needed = Math.ceil(most('front') + most('gap') + most('output'))
  return { rightRail: Math.max(rightRailOf(sceneWidth), needed), sectionGap: most('gap'), scrolls: false }
}
