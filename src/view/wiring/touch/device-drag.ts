import type { CanvasPointerEvent, Gesture } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { LiftedDevice } from '#view/wiring/drawing/lifted-device.ts'
import { routeWiresOf } from '#view/wiring/scene/beautify.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Hands } from './hands.ts'

/** A finger carries a device over the panel. The panel itself changes when it is dropped. */
export class DeviceDrag implements Gesture {
  private readonly hands: Hands
  private readonly device: Sprite
  private readonly lifted: LiftedDevice
  private readonly from: Point
  private readonly forget: () => void
  private offset: Point = { x: 0, y: 0 }
  private over = false

  constructor(hands: Hands, device: Sprite, event: CanvasPointerEvent) {
    this.hands = hands
    this.device = device
    this.from = event.at()
    this.lifted = hands.view.lift(device)
    this.forget = hands.scenes.whileGesture(() => this.cancel())
    hands.panel.circuit.requestVibrate({ type: 'light' })
  }

  move(event: CanvasPointerEvent) {
    if (this.over) return
    const { x, y } = event.at()
    this.offset = { x: x - this.from.x, y: y - this.from.y }
    this.lifted.moveTo(this.offset)
  }

  up() {
    if (!this.end()) return
    const { hands, device, lifted, offset } = this
    void hands.scenes.edit('command:update', async () => {
      lifted.putDown()
      if (hands.panel.device(device.id) !== device) return
      await hands.panel.moveDevice(device, { x: device.x + offset.x, y: device.y + offset.y })
      await routeWiresOf(hands.panel, device)
    })
  }

  cancel() {
    if (this.end()) this.lifted.putBack()
  }

  private end() {
    if (this.over) return false
    this.over = true
    this.forget()
    return true
  }
}
