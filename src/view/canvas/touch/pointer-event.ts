import { invert, mapPoint, mapVector, type Point, subtract } from '#view/canvas/geometry.ts'
import type { Node, Space } from '#view/canvas/tree/node.ts'
import type { Pin } from '#view/canvas/tree/pins.ts'

/**
 * What a finger (or mouse) does. Events go to what lies under it and climb to its parents and at last to the canvas.
 * A `press` always ends in a `release`, a `dragstart` in a `dragend`; when something cut them short, `cancelled` is set.
 */
export interface PointerEvents {
  press: CanvasPointerEvent
  release: CanvasPointerEvent
  /** Down and up in one place. Not sent after a long press, nor for a double tap that somebody listens to. */
  tap: CanvasPointerEvent
  doubletap: CanvasPointerEvent
  longpress: CanvasPointerEvent
  /**
   * The pointer comes to the node or one in it, and leaves them; these two don't climb. A finger leaves when it is lifted
   * or begins to move the view.
   */
  enter: CanvasPointerEvent
  leave: CanvasPointerEvent
  dragstart: CanvasPointerEvent
  drag: CanvasPointerEvent
  dragend: CanvasPointerEvent
  /** Something dragged comes over the node, leaves it, or is let go there. `dragged` is what the finger took. */
  dragenter: CanvasPointerEvent
  dragleave: CanvasPointerEvent
  drop: CanvasPointerEvent
}

/** What a finger does from now on: moves, then either `up` or `cancel`. Keep nothing before `up`. */
export interface Gesture {
  move?(event: CanvasPointerEvent): void
  up?(event: CanvasPointerEvent): void
  cancel?(event: CanvasPointerEvent): void
}

export interface PointerFacts {
  pointerId: number
  kind: 'mouse' | 'touch'
  /** The topmost node under the finger when it went down (for `enter` to `drop`: now), or null on empty ground. */
  target: Node | null
  pin: Pin | null
  /** In px from the container's corner. */
  world: Point
  start: Point
  previous: Point
  held: number
  /** The layer that `at`, `total` and `step` measure in unless told otherwise. */
  ground: Node
  cancelled?: boolean
  dragged?: Node | null
  claim: (gesture: Gesture, alone: boolean) => void
}

export class CanvasPointerEvent {
  readonly pointerId: number
  readonly kind: 'mouse' | 'touch'
  readonly target: Node | null
  readonly pin: Pin | null
  readonly dragged: Node | null
  readonly cancelled: boolean
  readonly world: Point
  /** How long the finger was down, ms: once it is lifted, and NaN if that isn't known. */
  readonly held: number
  stopped = false
  handedTo: Node | null = null
  private readonly facts: PointerFacts

  constructor(facts: PointerFacts) {
    this.facts = facts
    this.pointerId = facts.pointerId
    this.kind = facts.kind
    this.target = facts.target
    this.pin = facts.pin
    this.dragged = facts.dragged ?? null
    this.cancelled = facts.cancelled ?? false
    this.world = facts.world
    this.held = facts.held
  }

  /** Where the finger is, in the given axes. */
  at(space: Space = this.facts.ground): Point {
    return this.in(space, this.world)
  }

  /** How far it has moved since it went down. */
  total(space: Space = this.facts.ground): Point {
    return this.movement(space, this.facts.start)
  }

  /** How far it has moved since the last event. */
  step(space: Space = this.facts.ground): Point {
    return this.movement(space, this.facts.previous)
  }

  /** The event goes no further. A stopped `dragstart` moves nothing, neither a node nor the view. */
  stop(): void {
    this.stopped = true
  }

  /** Goes on at another node instead of the parent. */
  handTo(node: Node): void {
    this.handedTo = node
  }

  /**
   * On `press` or `dragstart`: the finger belongs to whoever claims it. It moves no node and no view, and is never half
   * of a pinch. The gesture follows it; other events go on as usual, but nothing under it is told of a drop.
   */
  claim(gesture: Gesture = {}): void {
    this.facts.claim(gesture, true)
  }

  /** Like `claim`, but a second finger still makes a pinch of both, which cancels the gesture. */
  follow(gesture: Gesture): void {
    this.facts.claim(gesture, false)
  }

  private in(space: Space, point: Point): Point {
    if (space === 'world') return point
    if (space === 'client') {
      const corner = this.facts.ground.layer?.clientCorner() ?? { x: 0, y: 0 }
      return { x: point.x + corner.x, y: point.y + corner.y }
    }
    return mapPoint(invert(space.matrixTo('world')), point)
  }

  private movement(space: Space, from: Point): Point {
    const moved = subtract(this.world, from)
    return typeof space === 'string' ? moved : mapVector(invert(space.matrixTo('world')), moved)
  }
}
