import { type CanvasPointerEvent, contains } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'

/** Devices that a finger presses. Each press belongs to its finger and ends exactly once, wherever that is lifted. */
export class HeldDevices {
  private readonly fingers = new Map<Sprite, number>()

  press(device: Sprite, event: CanvasPointerEvent) {
    if (!device.onPress) return
    const at = event.at(device.node)
    if (!isPressable(device, at)) return
    this.release(device)
    this.fingers.set(device, event.pointerId)
    // The finger stays with the contact it holds, so that another one can press a second button.
    event.claim()
    device.onPress(at)
  }

  /** Only by the finger that pressed it, when one is named. */
  release(device: Sprite, finger = this.fingers.get(device)) {
    if (finger === undefined || finger !== this.fingers.get(device)) return
    this.fingers.delete(device)
    device.onRelease?.()
  }

  forget(device: Sprite) {
    this.fingers.delete(device)
  }
}

/** Where the record names what a finger operates, the rest of the device holds nothing. */
function isPressable({ record: { taps } }: Sprite, at: { x: number; y: number }) {
  return !taps || Object.values(taps).some((box) => contains(box, at))
}
