import { type CanvasPointerEvent, Ellipse, type Gesture, mapPoint, Polyline } from '#view/canvas/index.ts'
import type { Crosshair } from '#view/wiring/drawing/crosshair.ts'
import { stretchPath } from '#view/wiring/drawing/stretch-path.ts'
import { flat } from '#view/wiring/drawing/wire-view.ts'
import { LooseWire } from '#view/wiring/wires/loose-wire.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { DEAD_COLOUR, potentialColour } from '#view/wiring/wires/potentials.ts'
import { WIRE_WIDTH } from '#view/wiring/wires/wire.ts'
import type { Hands } from './hands.ts'
import { joinPins } from './join-pins.ts'
import { pinNear } from './pin-near.ts'

/** A wire shows only from this move on: a finger that merely trembles draws none. */
const FIRST_SHOWN = 4
const RING = 24

/** A finger draws a wire from a pin. There is no wire on the panel until it is dropped on another pin. */
export class WireDrawing implements Gesture {
  private readonly hands: Hands
  private readonly crosshair: Crosshair
  private readonly start: Pin
  private readonly loose: LooseWire
  private readonly line: Polyline
  private readonly ring = new Ellipse({ stroke: '#1677ff', strokeWidth: 2, hittable: false, visible: false })
  private readonly forget: () => void
  private way: readonly Point[] = []
  private target: Pin | null = null
  private moves = 0
  private ended = false

  constructor(hands: Hands, crosshair: Crosshair, start: Pin) {
    const { panel, view, app, scenes, selection } = hands
    this.hands = hands
    this.crosshair = crosshair
    this.start = start
    this.loose = new LooseWire({
      clock: panel.clock,
      router: panel.router,
      start,
      byHand: selection.manualLineMode,
      show: (way) => {
        this.way = way
      },
    })
    this.line = new Polyline({
      stroke: potentialColour(start.pinType) ?? DEAD_COLOUR,
      strokeWidth: WIRE_WIDTH,
      cap: 'round',
      join: 'round',
      hittable: false,
      visible: false,
    })
    // A pin chosen before would make the next tap join or part wires, the bar at the edge delete one.
    selection.clear()
    view.sky.add(this.line)
    app.overlay.add(this.ring)
    this.forget = scenes.whileGesture(() => this.cancel())
  }

  move(event: CanvasPointerEvent) {
    if (this.ended) return
    const at = event.at()
    this.loose.moveTo(at)
    this.line.points = flat(stretchPath(this.way, this.start.centre, at))
    this.line.visible = ++this.moves >= FIRST_SHOWN
    this.crosshair.moveTo(event.world)
    this.hands.magnify(at)
    const pin = pinNear(this.hands, at)
    // Back at its start, the wire is given up.
    this.aimAt(pin === this.start ? null : pin)
  }

  up() {
    if (!this.end()) return
    const { hands, start, target, line } = this
    const corners = this.loose.drop()
    if (!target) {
      line.remove()
      hands.onWireLost?.()
      return
    }
    void hands.scenes
      .edit('command:update', () => joinPins(hands.panel, start, target, corners))
      // Until the wire has found its way, the drawn one stands for it.
      .finally(() => line.remove())
  }

  cancel() {
    if (!this.end()) return
    this.loose.drop()
    this.line.remove()
  }

  private end() {
    if (this.ended) return false
    this.ended = true
    this.forget()
    this.ring.remove()
    this.crosshair.hide()
    this.hands.magnify(null)
    return true
  }

  /** Marks the pin that the wire would be joined to. */
  private aimAt(pin: Pin | null) {
    if (pin === this.target) return
    this.target = pin
    this.ring.visible = pin !== null
    if (!pin) return
    const { scene } = this.hands.app
    const { x, y } = mapPoint(scene.matrix, pin.centre)
    const size = RING * scene.scale
    this.ring.set({ x: x - size / 2, y: y - size / 2, width: size, height: size })
    this.hands.panel.circuit.requestVibrate({ kind: 'selection', type: 'light' })
  }
}
