import type { Point } from '#view/wiring/wires/pin.ts'
import { cellOf } from './grid.ts'
import type { Route, Router } from './route.ts'
import { directOrthogonalPath } from './wire-path.ts'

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
