import { contains, Group, type Hit, type Pen, type Point, type Rect, union } from '#view/canvas/index.ts'
import type { ElementKey, Sheet, Target } from '#view/ladder/layout/condition.ts'
import type { Drawing } from '#view/ladder/layout/drawing.ts'
import { slotKey } from '#view/ladder/selection.ts'
import type { PowerView } from '#view/ladder/simulation.ts'
import { DrawingNode } from './drawing-node.ts'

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

/** A part of a rung: its drawings, and what of it lies under a finger. */
export class SheetNode extends Group {
  private targets: readonly Target[] = []
  private look: RungLook | null = null

  /** What it shows of the selection, as plain data. */
  get drawn() {
    return { targets: this.targets, look: this.look }
  }

  show({ drawings, targets }: Sheet, area: Rect) {
    // It paints these itself.
    if (this.look?.isOpen) this.beforeChange()
    this.targets = targets
    this.set(area as Partial<this>)
    this.clear()
    // What never shows power needs no node of its own.
    let plain: Drawing[] = []
    const flush = () => {
      if (plain.length) this.add(new DrawingNode(plain))
      plain = []
    }
    for (const drawing of drawings) {
      if (!drawing.source) {
        plain.push(drawing)
        continue
      }
      flush()
      this.add(new DrawingNode([drawing]))
    }
    flush()
  }

  restyle(look: RungLook, power: PowerView | null) {
    if (this.look?.isOpen !== look.isOpen || (look.isOpen && !isSameLook(this.look, look))) this.beforeChange()
    this.look = look
    for (const drawing of this.children) (drawing as DrawingNode).setPower(power)
  }

  override box(): Rect {
    return { x: 0, y: 0, width: this.width, height: this.height }
  }

  protected override measure(forFingers: boolean): Rect {
    return union(this.box(), super.measure(forFingers))
  }

  /** Only the open rung has targets: the first tap on another one selects that. */
  targetAt(point: Point): Target | undefined {
    if (!this.look?.isOpen) return undefined
    const { targets } = this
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

  override paint(pen: Pen) {
    super.paint(pen)
    if (this.look?.isOpen) this.paintTargets(pen.ctx, this.look)
  }

  private paintTargets(ctx: CanvasRenderingContext2D, { accent, element, slot }: RungLook) {
    for (const target of this.targets) {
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

const isSameLook = (a: RungLook, b: RungLook) =>
  a.slot === b.slot && a.element?.id === b.element?.id && a.element?.kind === b.element?.kind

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
