/*
 * Paints a fixed group of a rung's drawings as one canvas node, with or without power. Each scan
 * hands in its power view, which is boiled down to a short text; only when that text differs from
 * the last one is a change announced. Painting then reads the power view kept here. The reach is
 * worked out from the parts alone, with spare room for text, so it doesn't depend on what runs.
 */
import type { DrawnPart } from '#plc/drawing/drawn.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import { inflate, Node, type Pen, type Rect } from '#view/canvas/index.ts'
import type { Drawing } from '#view/ladder/layout/drawing.ts'
import type { PowerView } from '#view/ladder/simulation.ts'
import { paintDrawing } from './paint-parts.ts'

/** Fonts differ from the estimate. */
const WIDEST_FONT = 1.3
/**
 * Lines count by their end points, without their thickness, so the reach gets a margin.
 */
const EDGE = 3
/** Room for what a timer has counted. */
const COUNT = 40

/** Some of a rung's drawings. Those that show power stand alone, so that a scan redraws only what it changed. */
export class DrawingNode extends Node {
  readonly drawings: readonly Drawing[]
  private power: PowerView | null = null
  /** What it shows of the running program. */
  private shown = ''

  constructor(drawings: readonly Drawing[]) {
    super({ hittable: false })
    this.drawings = drawings
  }

  /** `null`: nothing runs. */
  setPower(power: PowerView | null) {
    // Kept even when nothing visible changed, since a later paint for another reason reads it.
    this.power = power
    // The commas keep drawings apart: of two, power in the first gives "on,", in the second ",on".
    const shown = power ? this.drawings.map((drawing) => stateOf(drawing, power)).join() : ''
    if (shown === this.shown) return
    this.shown = shown
    this.beforeChange()
  }

  protected override findReach(): Rect {
    const reach = new Reach()
    for (const { x, y, parts } of this.drawings) for (const part of parts) reach.add(part, x, y)
    return inflate(reach.box, EDGE)
  }

  override paint({ ctx }: Pen) {
    const { power } = this
    for (const drawing of this.drawings) {
      // A drawing without a source, or with nothing running, is painted without power.
      paintDrawing(ctx, drawing, drawing.source && power ? power.hasPower(drawing.source) : false, power)
    }
    ctx.textAlign = 'start'
  }
}

/** Whether it has power, and how far its timers have come. */
function stateOf({ source, parts }: Drawing, power: PowerView): string {
  // A powered timer at 300 gives "on300", so both power and progress cause a redraw.
  let state = source && power.hasPower(source) ? 'on' : ''
  for (const part of parts) {
    if (part.kind === 'text' && part.timer) state += power.elapsed(part.timer.ref, part.timer.baseMs)
  }
  return state
}

/** Grows around parts. */
class Reach {
  /**
   * The sides start inside out, so that the first point sets all four.
   */
  private left = Number.POSITIVE_INFINITY
  private top = Number.POSITIVE_INFINITY
  private right = Number.NEGATIVE_INFINITY
  private bottom = Number.NEGATIVE_INFINITY

  get box(): Rect {
    return { x: this.left, y: this.top, width: this.right - this.left, height: this.bottom - this.top }
  }

  add(part: DrawnPart, x: number, y: number) {
    if (part.kind === 'line') {
      this.take(x + part.x1, y + part.y1)
      this.take(x + part.x2, y + part.y2)
    } else if (part.kind === 'box') {
      this.take(x + part.x, y + part.y)
      this.take(x + part.x + part.width, y + part.y + part.height)
    } else if (part.kind === 'path') {
      // Reads the path's numbers as pairs of absolute x and y: "M0 4 L10 -2" takes (0, 4) and (10,
      // -2). Commands with single numbers, such as H or V, would shift the pairs.
      const numbers = part.path.match(/-?[\d.]+/g) ?? []
      for (let i = 0; i + 1 < numbers.length; i += 2) this.take(x + Number(numbers[i]), y + Number(numbers[i + 1]))
    } else {
      // A centred text estimated at 100 gets 130, or 170 with a timer, half of it on each side of
      // its x.
      const width = measureTextWidth(part.text, part.fontSize, part.bold) * WIDEST_FONT + (part.timer ? COUNT : 0)
      const left = x + part.x - (part.align === 'center' ? width / 2 : part.align === 'right' ? width : 0)
      this.take(left, y + part.y)
      this.take(left + width, y + part.y + 1.5 * part.fontSize)
    }
  }

  private take(x: number, y: number) {
    this.left = Math.min(this.left, x)
    this.top = Math.min(this.top, y)
    this.right = Math.max(this.right, x)
    this.bottom = Math.max(this.bottom, y)
  }
}
