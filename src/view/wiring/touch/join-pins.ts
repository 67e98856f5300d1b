import type { Panel } from '#view/wiring/panel.ts'
import { simplifyManualPoints } from '#view/wiring/wires/line-manager.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'

/**
 * Two pins never keep two wires: joining them a second time parts them. With corners the wire runs as a hand drew it.
 * Settles when the wire has its route.
 */
export async function joinPins(
  { lines, pins }: Panel,
  from: Pin,
  to: Pin,
  corners: readonly Point[] | null = null,
): Promise<void> {
  // Another scene may have come first.
  if (pins.get(from.id) !== from || pins.get(to.id) !== to) return
  const present = lines.checkSameLine('', from, to)
  if (present) {
    lines.removeLine(present.id)
    return
  }
  const wire = lines.connect(from, to)
  if (corners) {
    const drawn = simplifyManualPoints(corners)
    // A wire at a supply starts there, whichever end the finger drew it from.
    wire.manualPoints = wire.start === from ? drawn : drawn.reverse()
  }
  await lines.route(wire)
  await lines.untangle([wire])
}
