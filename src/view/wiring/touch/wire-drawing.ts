import { type CanvasPointerEvent, type Gesture, Polyline } from '#view/canvas/index.ts'
import { flat } from '#view/wiring/drawing/wire-view.ts'
import { directOrthogonalPath } from '#view/wiring/routing/wire-path.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { DEAD_COLOUR, potentialColour } from '#view/wiring/wires/potentials.ts'
import { WIRE_WIDTH } from '#view/wiring/wires/wire.ts'
import type { Hands } from './hands.ts'
import { joinPins } from './join-pins.ts'

/** px by which a finger may miss the pin that it wants to reach. */
const PIN_SLACK = 14

/** A finger draws a wire from a pin. There is no wire on the panel until it is dropped on another pin. */
export class WireDrawing implements Gesture {
  private readonly hands: Hands
  private readonly start: Pin
  private readonly line: Polyline
  private readonly forget: () => void
  private target: Pin | null = null
  private over = false

  constructor(hands: Hands, start: Pin) {
    this.hands = hands
    this.start = start
    this.line = new Polyline({
      stroke: potentialColour(start.pinType) ?? DEAD_COLOUR,
      strokeWidth: WIRE_WIDTH,
      cap: 'round',
      join: 'round',
      hittable: false,
    })
    hands.view.sky.add(this.line)
    this.forget = hands.scenes.whileGesture(() => this.cancel())
  }

  move(event: CanvasPointerEvent) {
    if (this.over) return
    const at = event.at()
    this.target = this.pinNear(at)
    this.line.points = flat(directOrthogonalPath(this.start.centre, at))
  }

  up() {
    if (!this.end()) return
    const { hands, start, target, line } = this
    if (!target) {
      line.remove()
      return
    }
    void hands.scenes
      .edit('command:update', () => joinPins(hands.panel, start, target))
      // Until the wire has found its way, the drawn one stands for it.
      .finally(() => line.remove())
  }

  cancel() {
    if (this.end()) this.line.remove()
  }

  private end() {
    if (this.over) return false
    this.over = true
    this.forget()
    return true
  }

  private pinNear(at: Point): Pin | null {
    const { app, view } = this.hands
    const reach = Math.max(PIN_SLACK / app.scene.scale, this.start.reach)
    const row = view.pinTable.nearest(at, reach, (row) => view.pinOf(row) !== this.start)
    return view.pinOf(row) ?? null
  }
}
