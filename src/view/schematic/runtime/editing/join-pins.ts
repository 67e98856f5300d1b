import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import type { LineOptions } from '#view/schematic/wires/line-manager.ts'

/** Joins two terminals, or parts them when a line joins them already. */
export function joinPins({ lineManager }: Sheet, a: string, b: string, options?: LineOptions) {
  const old = lineManager.hasLineBetween(a, b)
  if (old) lineManager.removeLine(old.id)
  else lineManager.createLine(a, b, options)
}
