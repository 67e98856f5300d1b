import type { Point } from '#view/schematic/model/scene-json.ts'
import { snap } from '#view/schematic/model/symbol-shape.ts'
import { type Anchors, ensureOrthPoints, simplifyAnchors } from './anchors.ts'
import type { RouteMode } from './route.ts'

/** A straight stretch of a line that a finger can push aside. */
export interface EditableSegment {
  /** It begins at the anchor with this number. */
  index: number
  isLevel: boolean
  /** On the grid along the stretch. */
  middle: Point
  length: number
}

export function editableSegments(anchors: Anchors): EditableSegment[] {
  return anchors.slice(1).map((to, index) => {
    const from = anchors[index]!
    const isLevel = from.y === to.y
    const middle = isLevel ? { x: snap((from.x + to.x) / 2), y: to.y } : { x: to.x, y: snap((from.y + to.y) / 2) }
    return { index, isLevel, middle, length: Math.abs(to.x - from.x) + Math.abs(to.y - from.y) }
  })
}

/**
 * The course with one stretch pushed aside to a new x or y. Its neighbours grow or shrink; where it ends at a terminal,
 * a new stretch joins both.
 */
export function pushSegment(
  anchors: Anchors,
  { index, isLevel }: Pick<EditableSegment, 'index' | 'isLevel'>,
  to: number,
  routeMode: RouteMode,
): Point[] {
  const [start, end] = [anchors[index], anchors[index + 1]]
  if (!start || !end) return [...anchors]
  const aside = (point: Point): Point => (isLevel ? { x: point.x, y: snap(to) } : { x: snap(to), y: point.y })
  const isFirst = index === 0
  const isLast = index === anchors.length - 2
  const course = [
    ...anchors.slice(0, index),
    ...(isFirst ? [start] : []),
    aside(start),
    aside(end),
    ...(isLast ? [end] : []),
    ...anchors.slice(index + 2),
  ]
  return isFirst || isLast ? simplifyAnchors(course) : ensureOrthPoints(course, routeMode)
}
