import { distanceToSegment } from '#view/canvas/index.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** px by which a finger may miss a wire, and within which it can't tell two apart. */
const REACH = 10
const SAME = 1
/** Wires are drawn this far from the cells of their route at most, in scene units. */
const SHIFT = 15

/** The wires drawn nearest to a place of the scene: several only where they lie on one another, or cross. */
export function wiresNear({ router, lines }: Panel, at: Point, scale: number): Wire[] {
  const reach = REACH / scale
  const found = router.wiresAt(at, reach + SHIFT).flatMap((id) => {
    const wire = lines.getShape(id)
    return wire ? [{ wire, away: distanceTo(wire, at) }] : []
  })
  const least = Math.min(reach, ...found.map(({ away }) => away))
  return found.filter(({ away }) => away <= reach && away - least <= SAME / scale).map(({ wire }) => wire)
}

const distanceTo = ({ points }: Wire, at: Point) =>
  Math.min(...points.map((point, index) => distanceToSegment(at, points[Math.max(0, index - 1)]!, point)))
