import type { Cell, Route, Sleeve } from '#view/wiring/routing/route.ts'
import type { SceneNode } from '#view/wiring/scene-json.ts'
import type { Pin, Point } from './pin.ts'
import { DEAD_COLOUR } from './potentials.ts'

export type WireVisualType = 'softHighlight' | 'normal'

export const WIRE_WIDTH = 2
const SELECTED_WIDTH = 5

/** The part of a stored wire that its text carries beyond ends and route; kept and written back. */
export type StoredWireData = Readonly<Record<string, unknown>>

/** One connection between two pins. Plain data: the drawing follows it. */
export class Wire {
  readonly id: string
  /** The pin it was drawn from; after `connect` to a supply, that supply. */
  readonly start: Pin
  readonly end: Pin

  /** Where it turns when a hand drew it: it then runs through these corners, wherever its ends move. */
  manualPoints: readonly Point[] | null = null

  gridPoints: Cell[] = []
  fullPoints: Point[] = []
  points: Point[] = []
  sleeves: Sleeve[] = []
  startPoint: Point | null = null
  endPoint: Point | null = null

  colour = DEAD_COLOUR
  width = WIRE_WIDTH
  visualType: WireVisualType = 'softHighlight'
  /** A short circuit that nothing protects runs through it. */
  isShorted = false
  selected = false
  /** How much of its path shows, from its start, 0 to 1; the replay lets a wire grow. */
  shown = 1

  readonly stored: StoredWireData
  /** How it was last written, until it has another route: an edit leaves most wires alone. */
  written: SceneNode | null = null
  /** Counts the searches for its route: only the newest answer counts. */
  routeRequest = 0
  destroyed = false

  constructor(id: string, start: Pin, end: Pin, stored: StoredWireData = {}) {
    this.id = id
    this.start = start
    this.end = end
    this.stored = stored
  }

  get visualWidth() {
    return this.selected ? SELECTED_WIDTH : this.width
  }

  /** The pin at the other end. */
  far(pin: Pin): Pin {
    return pin === this.start ? this.end : this.start
  }

  applyRoute(route: Route, from: Point, to: Point) {
    this.gridPoints = route.gridPoints
    this.fullPoints = route.fullPoints
    this.points = route.points
    this.sleeves = route.sleeves
    this.startPoint = from
    this.endPoint = to
    this.written = null
  }
}
