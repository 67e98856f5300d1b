import type { CanvasPointerEvent, Gesture } from '#view/canvas/index.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'

/**
 * What a finger does to the sheet. Nothing of it stays before the finger is lifted, and nothing at all when something else
 * changes the sheet meanwhile.
 */
export abstract class SheetGesture implements Gesture {
  protected readonly desk: Desk
  private readonly forget: () => void
  private ended = false

  constructor(desk: Desk) {
    this.desk = desk
    this.forget = desk.whileGesture(() => this.cancel())
  }

  protected abstract follow(event: CanvasPointerEvent): void
  /** Takes away what shows only while the finger is down. `isKept`: the sheet becomes what that has shown. */
  protected abstract putBack(isKept: boolean): void
  /** The finger was lifted: now the sheet may change. */
  protected abstract keep(): void

  move(event: CanvasPointerEvent) {
    if (!this.ended) this.follow(event)
  }

  up() {
    if (this.ended) return
    this.end(true)
    this.keep()
  }

  cancel() {
    if (!this.ended) this.end(false)
  }

  private end(isKept: boolean) {
    this.ended = true
    this.forget()
    this.putBack(isKept)
  }
}
