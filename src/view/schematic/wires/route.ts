import type { Point } from '#view/schematic/model/scene-json.ts'

/** What a symbol occupies, in scene units. A line may run along its right and lower edge, not along the others. */
export interface ObstacleBox {
  minX: number
  maxX: number
  minY: number
  maxY: number
}

/** Horizontal or vertical first. */
export type RouteMode = 'h' | 'v'

/** What is asked of the router. */
export interface GridRoute {
  start: Point
  end: Point
  routeMode?: RouteMode
  obstacles?: readonly ObstacleBox[]
  /** Tags and remarks. A line may strike them out, but goes a little further not to. */
  texts?: readonly ObstacleBox[]
  /** Where the line comes from before its start, and goes behind its end: there it mustn't bend on others either. */
  terminals?: readonly [Point, Point]
  /** Lines and terminals of other nets. Crossed straight over they are apart, else the line would look joined to them. */
  foreign?: readonly (readonly Point[])[]
  /** Where lines of other nets leave their terminals. A bend there would leave them no way. */
  doorsteps?: readonly Point[]
  /** The way that a hand has shown. It is left only where it has to be. */
  hand?: readonly Point[] | undefined
}
