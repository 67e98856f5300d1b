import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import type { Cell } from '#workers/protocol.ts'

export type { Cell }

/** The insulating sleeve at a wire's end: from 5 px off the pin's centre to the end of the straight stub. */
export type Sleeve = readonly [x1: number, y1: number, x2: number, y2: number]

export interface Route {
  /** The cells at which the route turns, both ends included: what scenes store. */
  gridPoints: Cell[]
  /** From pin centre to pin centre. */
  fullPoints: Point[]
  /** As drawn: both ends shaped into stubs. */
  points: Point[]
  sleeves: Sleeve[]
}

export interface Joined {
  /** The wires of its net: it may share their tracks. */
  net: readonly string[]
  /** The route that it has: only a better one replaces it. */
  present?: readonly Cell[]
}

export interface Obstacle {
  readonly id: string
  readonly isObstacle: boolean
  /** Boxes that wires avoid, in scene coordinates. */
  obstacleBoxes(): readonly { x: number; y: number; width: number; height: number }[]
  /** Where words stand that wires should leave readable. */
  captionBoxes(): readonly { x: number; y: number; width: number; height: number }[]
  readonly pins: readonly Pin[]
}

/** Finds wires their way around devices and each other. Answers come later: the search runs in a worker. */
export interface Router {
  /**
   * A fresh route between two pin centres. Never fails: without any way it answers the direct corner path. With `joined`
   * it also keeps clear of what makes wires hard to follow.
   */
  getPathPoint(wireId: string, from: Point, to: Point, ends: readonly Pin[], joined?: Joined): Promise<Route>
  /** Registers a wire's route: others avoid it and a tap finds it. */
  addPathPoint(wireId: string, corners: readonly Cell[]): Promise<void>
  removePathPoint(...wireIds: string[]): Promise<void>
  /** The wires whose route passes the cell under this point, or comes within so many units of it. */
  wiresAt(point: Point, within?: number): string[]
  /** A device, or a supply. */
  addObstacle(item: Obstacle | Pin): Promise<void>
  removeObstacle(item: Obstacle | Pin): Promise<void>
  /** Forgets everything and registers these devices and supplies; routes come back through `addPathPoint`. */
  refreshObstacle(devices: Iterable<Obstacle>, sources: Iterable<Pin>): Promise<void>
  reset(): void
  destroy(): void
}
