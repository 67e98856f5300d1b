import type { Point } from '#view/wiring/wires/pin.ts'
import type { Cell, Route, Router } from './route.ts'

export const CELL = 10
export const cellOf = ({ x, y }: Point): Cell => ({ x: Math.floor(x / CELL), y: Math.floor(y / CELL) })

/** From one pin to the other with one corner, along the longer way first. */
export function directOrthogonalPath(from: Point, to: Point): Point[] {
  const flat = Math.abs(to.x - from.x) >= Math.abs(to.y - from.y)
  return [from, flat ? { x: to.x, y: from.y } : { x: from.x, y: to.y }, to]
}

const routeThrough = (fullPoints: Point[]): Route => ({
  gridPoints: fullPoints.map(cellOf),
  fullPoints,
  points: fullPoints,
  sleeves: [],
})

/** Draws straight through everything: for tests of what doesn't depend on a wire's way. */
export const directRouter = (): Router => ({
  getPathPoint: async (_id, from, to) => routeThrough(directOrthogonalPath(from, to)),
  buildEndpointDecoratedPath: (from, to) => routeThrough(directOrthogonalPath(from, to)),
  buildEndpointDecoratedCanvasPath: (from, to, corners) => routeThrough([from, ...corners, to]),
  addPathPoint: async () => {},
  removePathPoint: async () => {},
  wiresAt: () => [],
  addObstacle: async () => {},
  removeObstacle: async () => {},
  refreshObstacle: async () => {},
  reset() {},
  destroy() {},
})
