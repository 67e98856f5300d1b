import { type CanvasPointerEvent, contains, type Point } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'

/** Buttons that fingers hold. Each press belongs to its finger and ends exactly once, wherever that is lifted. */
export class HeldDevices {
  private readonly letGo = new Map<number, () => void>()

  press(device: Sprite, event: CanvasPointerEvent) {
    const at = event.at(device.node)
    if (!device.onPress || !isPressable(device, at)) return
    this.release(event.pointerId)
    // The finger stays with the contact that it holds, so that another one can press a second button.
    event.claim()
    this.letGo.set(event.pointerId, device.onPress(at))
  }

  release(finger: number) {
    const letGo = this.letGo.get(finger)
    this.letGo.delete(finger)
    letGo?.()
  }
}

/** Where the record names what a finger operates, the rest of the device holds nothing. */
const isPressable = ({ record: { taps } }: Sprite, at: Point) =>
  !taps || Object.values(taps).some((box) => contains(box, at))
