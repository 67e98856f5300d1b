import { cellOf } from './grid.ts'
import type { Router } from './route.ts'
import { directOrthogonalPath } from './wire-path.ts'
import { buildEndpointDecoratedPath } from './wire-shape.ts'

/** Draws straight through everything: for panels that nobody sees, and tests of what doesn't depend on a wire's way. */
export const directRouter = (): Router => ({
  getPathPoint: async (_id, from, to) =>
    buildEndpointDecoratedPath(from, to, directOrthogonalPath(from, to).map(cellOf)),
  addPathPoint: async () => {},
  removePathPoint: async () => {},
  wiresAt: () => [],
  addObstacle: async () => {},
  removeObstacle: async () => {},
  refreshObstacle: async () => {},
  reset() {},
  destroy() {},
})
