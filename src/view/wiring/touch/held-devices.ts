import type { Clock } from '#clock.ts'
import { type CanvasPointerEvent, contains, mapRect, type Point } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'

/** So long a finger rests on a device of which all can be pressed before it means to press it. */
const PATIENCE_MS = 120
/** So long a tap pushes such a device in: one sees it, and what it switches. */
const PUSH_MS = 500
/** So far beyond the edge of a key that keeps its finger, in px on the screen, that still means it. */
const BESIDE_KEY = 8

interface Press {
  device: Sprite
  at: Point
  letGo: ((calledOff: boolean) => void) | null
  /** Presses what was still waited for. */
  begin(): void
  cancelWait(): void
}

/** What fingers press. Each press belongs to its finger and ends exactly once, wherever that is lifted. */
export class HeldDevices {
  private readonly clock: Clock
  private readonly presses = new Map<number, Press>()
  /** What taps have pushed in. */
  private readonly pushes = new Map<unknown, { letGo: () => void; cancel: () => void }>()

  constructor(clock: Clock) {
    this.clock = clock
  }

  /** `mayChoose`: a finger that stays on a device of which all can be pressed means to choose it. */
  press(device: Sprite, event: CanvasPointerEvent, mayChoose: boolean) {
    const at = event.at(device.node)
    if (!device.onPress || !device.isOperatedAt(at)) return
    if (device.isPressedAnywhere && mayChoose) return
    this.release(event.pointerId)
    const press: Press = {
      device,
      at,
      letGo: null,
      begin() {
        press.cancelWait()
        press.letGo ??= device.onPress!(at)
      },
      cancelWait() {},
    }
    this.presses.set(event.pointerId, press)
    if (device.isPressedAnywhere) {
      press.cancelWait = this.clock.after(PATIENCE_MS, press.begin)
      return
    }
    press.begin()
    // The finger stays with the contact that it holds, so that another one can press a second button.
    if (press.letGo) event.claim({ move: (event) => this.slide(press, event) })
    else this.presses.delete(event.pointerId)
  }

  /** Off a key that keeps its finger: that ends, and coming back doesn't press it again. */
  private slide(press: Press, { world }: CanvasPointerEvent) {
    const { device, at, letGo } = press
    const key = Object.values(device.record.taps ?? {}).find((box) => contains(box, at))
    if (!letGo || !key || !device.keepsFinger?.(at)) return
    if (contains(mapRect(device.node.matrixTo('world'), key), world, BESIDE_KEY)) return
    press.letGo = null
    press.begin = () => {}
    letGo(true)
  }

  /** Lifted in its place, a finger has pressed, however short that was; dragged or joined by another it never meant to. */
  release(finger: number, meant = false) {
    const press = this.presses.get(finger)
    if (!press) return
    this.presses.delete(finger)
    press.cancelWait()
    if (meant) press.begin()
    press.letGo?.(!meant)
  }

  /** A tap pushes a device in that no finger can hold; another one meanwhile keeps it there. */
  push(device: Sprite, at: Point) {
    const present = this.pushes.get(device)
    present?.cancel()
    const letGo = present?.letGo ?? device.onPress?.(at)
    if (!letGo) return
    const cancel = this.clock.after(PUSH_MS, () => {
      this.pushes.delete(device)
      letGo()
    })
    this.pushes.set(device, { letGo, cancel })
  }

  /** Whether a finger is pressing something. */
  holds(finger: number): boolean {
    return this.presses.has(finger)
  }

  /** Whether the key under a finger takes drags too, so that the device isn't carried. */
  keeps(finger: number): boolean {
    const press = this.presses.get(finger)
    return press?.device.keepsFinger?.(press.at) ?? false
  }

  /** A device that has left the panel has nothing to let go of. */
  forget(gone: unknown) {
    this.pushes.get(gone)?.cancel()
    this.pushes.delete(gone)
    for (const [finger, press] of this.presses) {
      if (press.device !== gone) continue
      press.cancelWait()
      this.presses.delete(finger)
    }
  }
}
