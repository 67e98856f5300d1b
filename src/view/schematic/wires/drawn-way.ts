import type { Point } from '#view/schematic/model/scene-json.ts'
import { snapPoint } from '#view/schematic/model/symbol-shape.ts'
import { ensureOrthPoints, guessRouteMode, pointEquals } from './anchors.ts'
import type { RouteMode } from './route.ts'

/** A finger has chosen a direction after so many units, and has left it again when it strays further than the second. */
const COMMIT = 10
const STRAY = 15

/** More corners than these on the way from one end straight towards the other are no corners but a slanting line. */
const MOST_STEPS = 3

/** The way that a finger leads a new line: straight stretches with a corner wherever it turned. */
export class DrawnWay {
  private readonly start: Point
  private readonly corners: Point[] = []
  private axis: 'x' | 'y' | undefined

  constructor(start: Point) {
    this.start = start
  }

  private get last(): Point {
    return this.corners.at(-1) ?? this.start
  }

  /** `tremble`: the units by which a finger misses where it wants to be, more on a sheet that is seen from afar. */
  follow(at: Point, tremble = 0) {
    const { last } = this
    const [dx, dy] = [Math.abs(at.x - last.x), Math.abs(at.y - last.y)]
    if (!this.axis && Math.max(dx, dy) > Math.max(COMMIT, tremble)) this.axis = dx > dy ? 'x' : 'y'
    const stray = Math.max(STRAY, 1.5 * tremble)
    if (this.axis === 'x' && dy > stray) this.turnAt({ x: at.x, y: last.y })
    else if (this.axis === 'y' && dx > stray) this.turnAt({ x: last.x, y: at.y })
  }

  private turnAt(corner: Point) {
    if (!pointEquals(corner, this.last)) this.corners.push(corner)
    this.axis = undefined
  }

  /** Which way its last stretch runs. */
  routeModeTo(end: Point): RouteMode {
    if (this.axis) return this.axis === 'x' ? 'h' : 'v'
    return guessRouteMode(this.last, end)
  }

  /** Whether the finger has gone slantwise: it shows where the line goes to, not its way. */
  isSlanting(end: Point): boolean {
    const way = [this.start, ...this.corners, end]
    const isOneWay = (axis: 'x' | 'y') => {
      const steps = way.slice(1).map((to, i) => Math.sign(to[axis] - way[i]![axis]))
      return !(steps.includes(1) && steps.includes(-1))
    }
    return this.corners.length > MOST_STEPS && isOneWay('x') && isOneWay('y')
  }

  /** On the grid, from its start to where it would end now. */
  to(end: Point): Point[] {
    const isSlanting = this.isSlanting(end)
    const [last, axis] = isSlanting ? [this.start, undefined] : [this.last, this.axis]
    const points = [this.start, ...(isSlanting ? [] : this.corners), end]
    if (last.x !== end.x && last.y !== end.y) {
      const levelFirst = axis ? axis === 'x' : Math.abs(end.x - last.x) >= Math.abs(end.y - last.y)
      points.splice(-1, 0, levelFirst ? { x: end.x, y: last.y } : { x: last.x, y: end.y })
    }
    return ensureOrthPoints(points.map(snapPoint), this.routeModeTo(end))
  }
}
