/*
 * Paints one drawing onto a 2D canvas: the pulse first, so that it lies beneath, then the parts in
 * array order, later ones over earlier ones. The loop settles each part's colour and passes it on
 * to the painter for its kind. Part coordinates count from the drawing's origin, which the
 * painters add themselves, except that paths move the context instead. Fill, stroke and line width
 * stay as the last painter left them, so each painter sets what it uses.
 */
import type { DrawnBox, DrawnLine, DrawnPart, DrawnText } from '#plc/drawing/drawn.ts'
import { FONT_FAMILY } from '#view/canvas/index.ts'
import type { Drawing } from '#view/ladder/layout/drawing.ts'
import { COLOURS } from '#view/ladder/layout/sizes.ts'
import type { PowerView } from '#view/ladder/simulation.ts'

const TINT = { fill: 'rgba(37, 99, 235, 0.12)', corner: 2 }
/** As a multiple of the font size: where the middle of a text lies below its top. */
const TEXT_MIDDLE = 0.75

/** `run`: only while the program runs. A timer's text then tells how far it has come. */
export function paintDrawing(
  ctx: CanvasRenderingContext2D,
  { x, y, parts, pulse }: Drawing,
  hasPower: boolean,
  run: PowerView | null,
) {
  if (hasPower && pulse) paintPulse(ctx, pulse, x, y)
  for (const part of parts) {
    // Power recolours lines, texts and outlines; the fill of a box or path keeps its own colour.
    const color = hasPower && part.live ? COLOURS.power : part.color
    if (part.kind === 'line') paintLine(ctx, part, x, y, color)
    else if (part.kind === 'text') paintText(ctx, part, x, y, color, run)
    else if (part.kind === 'box') paintBox(ctx, part, x, y, color)
    else paintPath(ctx, part, x, y, color)
  }
}

function paintPulse(ctx: CanvasRenderingContext2D, pulse: NonNullable<Drawing['pulse']>, x: number, y: number) {
  const isTint = pulse.look === 'tint'
  ctx.fillStyle = isTint ? TINT.fill : COLOURS.power
  ctx.beginPath()
  ctx.roundRect(x + pulse.x, y + pulse.y, pulse.width, pulse.height, isTint ? TINT.corner : 1)
  ctx.fill()
  if (!isTint) return
  ctx.strokeStyle = COLOURS.power
  ctx.lineWidth = 1
  ctx.stroke()
}

function paintLine(ctx: CanvasRenderingContext2D, line: DrawnLine, x: number, y: number, color: string) {
  const { x1, y1, x2, y2, width } = line
  if (x1 === x2 || y1 === y2) {
    // Filled, so that the ends are square and nothing has to be traced.
    ctx.fillStyle = color
    const [across, down] = [Math.abs(x2 - x1), Math.abs(y2 - y1)]
    const [left, top] = [x + Math.min(x1, x2), y + Math.min(y1, y2)]
    // The rectangle straddles the line: from x 10 to 4 at y 20, width 2, it covers x 4 to 10 and y
    // 19 to 21.
    if (y1 === y2) ctx.fillRect(left, top - width / 2, across, width)
    else ctx.fillRect(left - width / 2, top, width, down)
    return
  }
  ctx.strokeStyle = color
  ctx.lineWidth = width
  ctx.beginPath()
  ctx.moveTo(x + x1, y + y1)
  ctx.lineTo(x + x2, y + y2)
  ctx.stroke()
}

function paintText(
  ctx: CanvasRenderingContext2D,
  { text, x: left, y: top, align, fontSize, bold, timer }: DrawnText,
  x: number,
  y: number,
  color: string,
  run: PowerView | null,
) {
  ctx.font = `${bold ? 'bold ' : ''}${fontSize}px ${FONT_FAMILY}`
  ctx.textAlign = align
  ctx.textBaseline = 'middle'
  ctx.fillStyle = color
  const shown = timer && run ? `${run.elapsed(timer.ref, timer.baseMs)}=${text}` : text
  // At font size 12 the middle lies 9 px below the top.
  ctx.fillText(shown, x + left, y + top + fontSize * TEXT_MIDDLE)
}

function paintBox(ctx: CanvasRenderingContext2D, box: DrawnBox, x: number, y: number, color: string) {
  ctx.beginPath()
  if (box.cornerRadius) ctx.roundRect(x + box.x, y + box.y, box.width, box.height, box.cornerRadius)
  else ctx.rect(x + box.x, y + box.y, box.width, box.height)
  if (box.fill) {
    ctx.fillStyle = box.fill
    ctx.fill()
  }
  // Canvas ignores a line width of 0, so stroking anyway would use the width set before.
  if (!box.strokeWidth) return
  ctx.strokeStyle = color
  ctx.lineWidth = box.strokeWidth
  ctx.stroke()
}

function paintPath(
  ctx: CanvasRenderingContext2D,
  { path, width, fill }: Extract<DrawnPart, { kind: 'path' }>,
  x: number,
  y: number,
  color: string,
) {
  // The outline is cached without its position, so one serves every place where the same path is
  // drawn.
  const outline = outlines.get(path) ?? new Path2D(path)
  outlines.set(path, outline)
  ctx.translate(x, y)
  if (fill) {
    ctx.fillStyle = fill
    ctx.fill(outline)
  }
  ctx.strokeStyle = color
  ctx.lineWidth = width
  ctx.stroke(outline)
  // Takes back the shift above; otherwise all that is painted next would be displaced.
  ctx.translate(-x, -y)
}

/** Coils all have the same arcs. */
const outlines = new Map<string, Path2D>()
