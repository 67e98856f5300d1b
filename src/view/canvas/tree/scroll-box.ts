import { clamp, type Point } from '#view/canvas/geometry.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import type { Gesture } from '#view/canvas/touch/pointer-event.ts'
import { Group } from './group.ts'
import { Box, type BoxProps } from './shapes.ts'

const BAR = { thickness: 6, gap: 2, shortest: 24, fill: 'rgba(100, 116, 139, 0.55)' }

/**
 * A box whose content scrolls sideways. Drags that go up or down are none of its business: they move the view. Put what
 * scrolls into `content`.
 */
export class ScrollBox extends Box {
  readonly content = new Group()
  /** Told of each new position. */
  onScroll: (scrollX: number) => void = () => {}
  private scrolling = false

  constructor(props?: BoxProps) {
    super({ ...props, clip: true })
    this.add(this.content)
  }

  /** How far the content can scroll: what of it doesn't fit into the box. */
  get range(): number {
    const { x, width } = this.content.box()
    return Math.max(0, x + width - this.width)
  }

  get scrollX(): number {
    return 0 - this.content.x
  }

  set scrollX(x: number) {
    const next = clamp(x, 0, this.range)
    if (next === this.scrollX) return
    this.content.x = 0 - next
    this.onScroll(next)
  }

  override takeDrag(total: Point): Gesture | null {
    if (Math.abs(total.x) <= Math.abs(total.y) || !this.range) return null
    const start = this.scrollX
    const end = (): void => this.showBar(false)
    this.showBar(true)
    return {
      move: (event) => {
        this.scrollX = start - event.total(this).x
      },
      up: end,
      cancel: end,
    }
  }

  override takeWheel(delta: Point): boolean {
    const before = this.scrollX
    if (Math.abs(delta.x) > Math.abs(delta.y)) this.scrollX += delta.x
    return this.scrollX !== before
  }

  private showBar(shown: boolean): void {
    this.beforeChange()
    this.scrolling = shown
  }

  override paint(pen: Pen): void {
    super.paint(pen)
    const { range, width, height, scrollX } = this
    if (!this.scrolling || !range) return
    const length = Math.max(BAR.shortest, (width * width) / (width + range))
    const { ctx } = pen
    ctx.fillStyle = BAR.fill
    ctx.beginPath()
    const x = ((width - length) * scrollX) / range
    ctx.roundRect(x, height - BAR.thickness - BAR.gap, length, BAR.thickness, BAR.thickness / 2)
    ctx.fill()
  }
}
