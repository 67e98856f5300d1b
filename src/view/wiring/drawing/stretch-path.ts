import { stretchCorners } from '#view/frame/stretch-corners.ts'
import { simplifyManualPoints } from '#view/wiring/wires/line-manager.ts'
import type { Point } from '#view/wiring/wires/pin.ts'

/** The same way with its ends somewhere else, for a wire that follows a finger. */
export const stretchPath = (path: readonly Point[], from: Point, to: Point): Point[] =>
  stretchCorners(simplifyManualPoints(path), from, to)
