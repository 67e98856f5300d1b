import { Node } from '#view/canvas/index.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import type { Point } from '#view/wiring/wires/pin.ts'

const MARGIN = 8
const AREA = 24
const STROKE = 8
/** Red, green, blue and opacity of the ring when it is narrow and when it is wide. */
const NARROW = [117, 206, 77, 1] as const
const WIDE = [212, 62, 47, 0.6] as const
const SELECTED_MS = 1000
const WINK_MS = 500

/** The ring around a chosen pin, which grows and shrinks; around a winking one it grows once. */
export class PinPulse extends Node {
  private readonly once: boolean
  private startedAt: number | null = null

  constructor(centre: Point, once: boolean) {
    const size = AREA + 2 * MARGIN
    super({
      x: centre.x - size / 2,
      y: centre.y - size / 2,
      width: size,
      height: size,
      order: 1000,
      hittable: false,
    })
    this.once = once
  }

  override get moves() {
    return true
  }

  override tick(now: number) {
    this.startedAt ??= now
    return !this.once || now - this.startedAt < WINK_MS * 1.1
  }

  override paint({ ctx, options }: Pen) {
    const elapsed = options.now - (this.startedAt ?? options.now)
    const grown = this.once ? Math.min(1, elapsed / WINK_MS) : (1 - Math.cos((2 * Math.PI * elapsed) / SELECTED_MS)) / 2
    const [r, g, b, a] = NARROW.map((channel, i) => channel + (WIDE[i]! - channel) * grown)
    ctx.strokeStyle = `rgba(${r},${g},${b},${a})`
    ctx.lineWidth = STROKE
    ctx.beginPath()
    ctx.arc(this.width / 2, this.height / 2, (AREA - STROKE) / 2 + STROKE * grown, 0, 2 * Math.PI)
    ctx.stroke()
  }
}
