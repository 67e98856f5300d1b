import { measureTextWidth } from '#plc/drawing/text-width.ts'
import type { DrawnPart } from '#plc/instructions/picture.ts'
import { inflate, Node, type Pen, type Rect } from '#view/canvas/index.ts'
import type { Drawing } from '#view/ladder/layout/drawing.ts'
import type { PowerView } from '#view/ladder/simulation.ts'
import { paintDrawing } from './paint-parts.ts'

/** Fonts differ from the estimate. */
const WIDEST_FONT = 1.3
const EDGE = 3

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
    this.power = power
    const shown = power ? this.drawings.map((drawing) => stateOf(drawing, power)).join() : ''
    if (shown === this.shown) return
    this.shown = shown
    this.beforeChange()
  }

  protected override findReach(): Rect {
    const boxes = this.drawings.flatMap(({ x, y, parts }) =>
      parts.flatMap((part) => cornersOf(part).map(([left, top]) => [x + left!, y + top!] as const)),
    )
    const [left, top] = [Math.min(...boxes.map(([x]) => x)), Math.min(...boxes.map(([, y]) => y))]
    const width = Math.max(...boxes.map(([x]) => x)) - left
    return inflate({ x: left, y: top, width, height: Math.max(...boxes.map(([, y]) => y)) - top }, EDGE)
  }

  override paint({ ctx }: Pen) {
    const { power } = this
    for (const drawing of this.drawings) {
      paintDrawing(ctx, drawing, drawing.source && power ? power.hasPower(drawing.source) : false, power)
    }
    ctx.textAlign = 'start'
  }
}

/** Whether it has power, and how far its timers have come. */
function stateOf({ source, parts }: Drawing, power: PowerView): string {
  let state = source && power.hasPower(source) ? 'on' : ''
  for (const part of parts) {
    if (part.kind === 'text' && part.timer) state += power.elapsed(part.timer.ref, part.timer.baseMs)
  }
  return state
}

/** Points between which all of a part lies. */
function cornersOf(part: DrawnPart): number[][] {
  switch (part.kind) {
    case 'line':
      return [
        [part.x1, part.y1],
        [part.x2, part.y2],
      ]
    case 'box':
      return [
        [part.x, part.y],
        [part.x + part.width, part.y + part.height],
      ]
    case 'path': {
      const numbers = (part.path.match(/-?[\d.]+/g) ?? []).map(Number)
      return numbers.flatMap((x, index) => (index % 2 ? [] : [[x, numbers[index + 1] ?? 0]]))
    }
    case 'text': {
      const count = part.timer ? 40 : 0
      const width = measureTextWidth(part.text, part.fontSize, part.bold) * WIDEST_FONT + count
      const left = part.align === 'left' ? part.x : part.align === 'center' ? part.x - width / 2 : part.x - width
      return [
        [left, part.y],
        [left + width, part.y + 1.5 * part.fontSize],
      ]
    }
  }
}
