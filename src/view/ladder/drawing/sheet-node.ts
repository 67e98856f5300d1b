import { contains, type Hit, Node, type Pen, type Point, type Rect } from '#view/canvas/index.ts'
import { type ElementKey, newSheet, type Sheet, type Target } from '#view/ladder/layout/condition.ts'
import { slotKey } from '#view/ladder/selection.ts'
import type { PowerView } from '#view/ladder/simulation.ts'
import { paintDrawing } from './paint-parts.ts'

/** What a rung shows besides its program. */
export interface RungLook {
  accent: string
  isSelected: boolean
  /** It can be edited too, and shows where something fits in. */
  isOpen: boolean
  element: ElementKey | null
  /** The `slotKey` of the selected slot. */
  slot: string | null
}

const DASHES = [6, 4]
const SLOT_STYLE = { fill: null, stroke: 'rgba(107,114,128,0.72)', width: 1 }
const CHOSEN_SLOT = { fill: 'rgba(59,130,246,0.14)', stroke: '#3b82f6', width: 2 }
const BUTTON_STYLE = { fill: 'rgba(99,102,241,0.15)', stroke: 'rgba(99,102,241,0.6)', width: 1 }
const CHOSEN_ELEMENT = 'rgba(219, 234, 254, 0.16)'

/** A fingertip is larger than the small buttons: px around them, mostly below, where nothing else stands. */
const NEAR_BUTTON = { side: 13, above: 0, below: 18 }

/** Draws a part of a rung from plain data and finds what of it lies under a finger. */
export class SheetNode extends Node {
  private sheet: Sheet = newSheet()
  private look: RungLook | null = null
  private power: PowerView | null = null
  /** What it shows of both, as a text. */
  private shown = ''

  /** All that it draws, as plain data. */
  get drawn() {
    return { ...this.sheet, look: this.look, power: this.shown }
  }

  show(sheet: Sheet, box: Rect) {
    this.beforeChange()
    this.sheet = sheet
    this.set(box as Partial<this>)
  }

  restyle(look: RungLook, power: PowerView | null) {
    this.look = look
    this.power = power
    const shown = this.summary()
    if (shown === this.shown) return
    this.shown = shown
    this.beforeChange()
  }

  private summary(): string {
    const { look, power, sheet } = this
    const parts = look?.isOpen ? [look.element?.kind, look.element?.id, look.slot] : ['']
    if (power) {
      for (const { source, parts: drawn } of sheet.drawings) {
        if (source) parts.push(power.hasPower(source) ? '1' : '0')
        for (const part of drawn) {
          if (part.kind === 'text' && part.timer) parts.push(String(power.elapsed(part.timer.ref, part.timer.baseMs)))
        }
      }
    }
    return parts.join()
  }

  /** Only the open rung has targets: the first tap on another one selects that. */
  targetAt(point: Point): Target | undefined {
    if (!this.look?.isOpen) return undefined
    const { targets } = this.sheet
    const isNear = ({ area: { x, y, width, height } }: Target) =>
      point.x >= x - NEAR_BUTTON.side &&
      point.x <= x + width + NEAR_BUTTON.side &&
      point.y >= y - NEAR_BUTTON.above &&
      point.y <= y + height + NEAR_BUTTON.below
    return (
      targets.find((target) => target.does === 'branch' && isNear(target)) ??
      targets.findLast(({ area }) => contains(area, point))
    )
  }

  override find(point: Point): Hit | null {
    return this.targetAt(point) ? { node: this, pin: null } : null
  }

  override paint({ ctx }: Pen) {
    const { power } = this
    for (const drawing of this.sheet.drawings) {
      paintDrawing(ctx, drawing, drawing.source && power ? power.hasPower(drawing.source) : false, power)
    }
    if (this.look?.isOpen) this.paintTargets(ctx, this.look)
    ctx.textAlign = 'start'
  }

  private paintTargets(ctx: CanvasRenderingContext2D, { accent, element, slot }: RungLook) {
    for (const target of this.sheet.targets) {
      if (target.does === 'insert') {
        outline(ctx, target.frame, slot === slotKey(target.slot) ? CHOSEN_SLOT : SLOT_STYLE)
      } else if (target.does === 'branch') {
        paintButton(ctx, target.area)
      } else if (element && element.id === target.element.id && element.kind === target.element.kind) {
        outline(ctx, target.area, { fill: CHOSEN_ELEMENT, stroke: accent, width: 2 })
      }
    }
  }
}

interface Style {
  fill: string | null
  stroke: string
  width: number
}

function fillAndStroke(ctx: CanvasRenderingContext2D, { fill, stroke, width }: Style) {
  if (fill) {
    ctx.fillStyle = fill
    ctx.fill()
  }
  ctx.strokeStyle = stroke
  ctx.lineWidth = width
  ctx.stroke()
}

/** A plus in a circle. */
function paintButton(ctx: CanvasRenderingContext2D, { x, y, width }: Rect) {
  const [centreX, centreY, radius] = [x + width / 2, y + width / 2, width / 2]
  ctx.beginPath()
  ctx.arc(centreX, centreY, radius, 0, 2 * Math.PI)
  fillAndStroke(ctx, BUTTON_STYLE)
  const arm = radius / 2
  ctx.fillStyle = BUTTON_STYLE.stroke
  ctx.fillRect(centreX - arm, centreY - 0.75, 2 * arm, 1.5)
  ctx.fillRect(centreX - 0.75, centreY - arm, 1.5, 2 * arm)
}

function outline(ctx: CanvasRenderingContext2D, { x, y, width, height }: Rect, style: Style) {
  ctx.beginPath()
  ctx.rect(x, y, width, height)
  ctx.setLineDash(DASHES)
  fillAndStroke(ctx, style)
  ctx.setLineDash([])
}
