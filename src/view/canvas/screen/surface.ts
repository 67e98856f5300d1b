import {
  areaOf,
  inflate,
  invert,
  type Matrix,
  mapRect,
  multiply,
  overlap,
  type Point,
  type Rect,
  type Size,
  union,
} from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import type { Loop } from '#view/canvas/loop.ts'
import type { Layer, LayerScreen } from '#view/canvas/tree/layer.ts'
import type { Node } from '#view/canvas/tree/node.ts'
import { Damage } from './damage.ts'
import { LiveNodes } from './live-nodes.ts'
import type { Sheet, SheetPicture } from './mosaic.ts'
import { Overview } from './overview.ts'
import { Pen, type PenOptions } from './pen.ts'
import { follow, newCanvas, zoomed } from './picture.ts'

/** Device pixels per CSS px: while things move, and at rest. */
const MOVING_RATIO = 2
const RESTING_RATIO = 3
/** The sharp picture waits until nothing has moved for this long. */
const REST_MS = 150
/** After this time without a change the view counts as still. */
const STILL_MS = 100
/** So few nodes are drawn anew in passing; more would stop the fingers. */
const FEW_NODES = 300

/** How the present picture was drawn. */
interface Drawn {
  matrix: Matrix
  ratio: number
  /** How many nodes that took. */
  nodes: number
}

/**
 * The picture of one layer, or of some of its children. Only the tiles that changed are drawn again. While fingers move
 * the view, the whole picture is moved and scaled instead of drawn; on a slow phone nothing else reaches 60 frames a
 * second.
 */
export class Surface implements LayerScreen, Sheet {
  private readonly canvas = newCanvas()
  private readonly ctx = this.canvas.getContext('2d')!
  private readonly layer: Layer
  private readonly loop: Loop
  private readonly images: ImageRegistry
  private readonly shows: (child: Node) => boolean
  private readonly live = new LiveNodes(
    (node) => this.holds(node),
    (node) => this.nodeChanges(node),
  )
  /** What has changed since the last frame, and the room that each took before. */
  private readonly changed = new Map<Node, Rect>()
  private damage = new Damage(0, 0)
  private size: Size = { width: 0, height: 0 }
  private drawn: Drawn | null = null
  private busy = false
  private viewHeld = false
  private drawnAllAt = 0
  private viewChangedAt = 0
  private restAt = 0
  private restTimer = false
  private readonly overview: Overview
  private isCovered = false
  onDraw: Sheet['onDraw'] = () => {}

  /** `shows` picks the layer's children that lie on this surface. */
  constructor(layer: Layer, loop: Loop, images: ImageRegistry, shows: (child: Node) => boolean) {
    this.layer = layer
    this.loop = loop
    this.images = images
    this.shows = shows
    this.overview = new Overview(layer, images, shows)
    layer.screens.push(this)
  }

  /** From the bottom to the top. */
  get elements(): HTMLElement[] {
    return [this.overview.canvas, this.canvas]
  }

  get picture(): SheetPicture | null {
    return this.drawn && { canvas: this.canvas, matrix: this.drawn.matrix, ratio: this.drawn.ratio }
  }

  cover(covered: boolean): void {
    this.isCovered = covered
    this.canvas.style.display = covered || !this.drawn ? 'none' : ''
  }

  remove(): void {
    this.layer.screens.splice(this.layer.screens.indexOf(this), 1)
    for (const element of this.elements) element.remove()
  }

  nodeChanges(node: Node): void {
    if (!this.holds(node)) return
    this.loop.requestPaint()
    if (!this.drawn || this.damage.tooMuch || this.changed.has(node)) return
    this.changed.set(node, node.reachInParent())
    this.spoil(node)
  }

  private holds(node: Node): boolean {
    let top = node
    while (top.parent && top.parent !== this.layer) top = top.parent
    return top.parent === this.layer && this.shows(top)
  }

  viewChanges(): void {
    this.viewChangedAt = this.loop.now
    this.loop.requestPaint()
    if (this.viewHeld) this.restSoon()
  }

  clientCorner(): Point {
    const { left, top } = this.canvas.parentElement?.getBoundingClientRect() ?? { left: 0, top: 0 }
    return { x: left, y: top }
  }

  pictureArrived(url: string, replaces: boolean): void {
    if (replaces) this.redraw()
    this.live.pictureArrived(url)
  }

  /** `busy`: fingers drag something, so speed counts more than sharpness. `view`: they move the view itself. */
  fingersMove(busy: boolean, view: boolean): void {
    this.busy = busy
    this.viewHeld = view
    this.restSoon()
    this.loop.requestPaint()
  }

  resize(size: Size): void {
    this.size = size
    this.damage = new Damage(size.width, size.height)
    this.redraw()
  }

  private redraw(): void {
    this.forget()
    this.loop.requestPaint()
  }

  paint(): void {
    if (!this.layer.children.some((node) => node.visible && this.shows(node) && areaOf(node.reachInParent()) > 0)) {
      // An empty canvas costs as much to show as a full one.
      if (this.drawn) this.onDraw(null)
      this.overview.hide()
      this.canvas.style.display = 'none'
      this.forget()
      return
    }
    this.tickMovers()
    for (const [node, before] of this.changed) if (node.reachInParent() !== before && this.holds(node)) this.spoil(node)
    const { drawn, damage } = this
    const { matrix } = this.layer
    const moved = drawn !== null && matrix !== drawn.matrix
    if (!drawn || damage.tooMuch || (moved && !this.viewHeld)) this.drawAll(this.ratioNow())
    else if (moved && drawn.nodes < FEW_NODES && this.shareOutOfPicture(drawn) > 0.3) this.drawAll(MOVING_RATIO)
    else if (damage.any) this.drawDamage(drawn)
    this.changed.clear()
    if (this.viewHeld && this.drawn) {
      const then = this.drawn.matrix
      follow(this.canvas, then, matrix)
      this.overview.follow(this.size, this.viewAt(then))
    }
    if (this.live.move) this.loop.requestPaint()
  }

  /** How much of what is in sight the moved picture doesn't show. */
  private shareOutOfPicture({ matrix }: Drawn): number {
    const view = this.viewAt(this.layer.matrix)
    const content = overlap(view, this.layer.reach())
    return (areaOf(content) - areaOf(overlap(content, this.viewAt(matrix)))) / areaOf(view)
  }

  /** A picture that was drawn a moment ago will be drawn again soon: it need not be sharp. */
  private ratioNow(): number {
    const calm = this.drawn && !this.busy && !this.damage.tooMuch && this.loop.now - this.drawnAllAt > REST_MS
    return calm ? RESTING_RATIO : MOVING_RATIO
  }

  private tickMovers(): void {
    // Under moving fingers all that counts is that the view follows them.
    if (this.viewHeld && this.loop.now - this.viewChangedAt < STILL_MS) return
    this.live.tick(this.loop.now)
  }

  private forget(): void {
    this.drawn = null
    this.changed.clear()
    this.live.forgetMovers()
    this.damage.clear()
  }

  private viewAt(matrix: Matrix): Rect {
    return mapRect(invert(matrix), { x: 0, y: 0, ...this.size })
  }

  private spoil(node: Node): void {
    if (!this.drawn) return
    for (const patch of patchesOf(node, multiply(this.drawn.matrix, node.matrixTo(this.layer)))) this.damage.add(patch)
  }

  /** The box around a wire says little: it may hold half of the panel. */
  private isSpoilt(child: Node, reach: Rect, matrix: Matrix): boolean {
    if (!this.damage.touches(mapRect(matrix, reach))) return false
    return patchesOf(child, multiply(matrix, child.matrix)).some((patch) => this.damage.touches(patch))
  }

  private drawAll(wantedRatio: number): void {
    const { canvas, ctx, size } = this
    this.onDraw(null)
    const ratio = Math.min(devicePixelRatio, wantedRatio)
    const { matrix } = this.layer
    const width = Math.round(size.width * ratio)
    const height = Math.round(size.height * ratio)
    if (canvas.width !== width || canvas.height !== height) {
      Object.assign(canvas, { width, height })
      Object.assign(canvas.style, { width: `${size.width}px`, height: `${size.height}px` })
    } else ctx.clearRect(0, 0, width, height)
    Object.assign(canvas.style, { transform: '', display: this.isCovered ? 'none' : '' })
    this.overview.hide()
    this.forget()
    this.drawnAllAt = this.loop.now
    const nodes = this.draw({ matrix, ratio }, this.viewAt(matrix))
    this.drawn = { matrix, ratio, nodes }
    if (ratio < Math.min(devicePixelRatio, RESTING_RATIO)) this.restSoon()
  }

  private drawDamage(drawn: Drawn): void {
    const { ctx, damage } = this
    this.onDraw(damage)
    const { ratio, matrix } = drawn
    const areas = damage.areas()
    ctx.save()
    ctx.beginPath()
    for (const { x, y, width, height } of areas) {
      const [left, top] = [Math.round(x * ratio), Math.round(y * ratio)]
      ctx.rect(left, top, Math.round((x + width) * ratio) - left, Math.round((y + height) * ratio) - top)
    }
    ctx.clip()
    ctx.clearRect(0, 0, this.canvas.width, this.canvas.height)
    const spoilt = mapRect(invert(matrix), areas.reduce(union))
    this.draw(drawn, spoilt, (child, reach) => this.changed.has(child) || this.isSpoilt(child, reach, matrix))
    ctx.restore()
    damage.clear()
  }

  private draw(
    { matrix, ratio }: Omit<Drawn, 'nodes'>,
    area: Rect,
    wanted: (child: Node, reach: Rect) => boolean = () => true,
  ): number {
    const options: PenOptions = {
      images: this.images,
      now: this.loop.now,
      pixelRatio: ratio,
      skip: (child, reach) => !this.shows(child) || !wanted(child, reach),
      ...this.live.pen,
    }
    const toPixels = zoomed(matrix, ratio)
    // Whole pixels keep straight lines sharp.
    const snapped = { ...toPixels, e: Math.round(toPixels.e), f: Math.round(toPixels.f) }
    return Pen.drawTree(this.layer, this.ctx, snapped, area, options)
  }

  /** Draws sharply once all has been still for a while, also under fingers that hold the view. */
  private restSoon(): void {
    this.restAt = this.loop.now + REST_MS
    if (this.restTimer) return
    this.restTimer = true
    const wait = (): void => {
      this.loop.after(this.restAt - this.loop.now, () => {
        if (this.loop.now < this.restAt) {
          wait()
          return
        }
        this.restTimer = false
        this.sharpen()
      })
    }
    wait()
  }

  private sharpen(): void {
    const { drawn, layer } = this
    if (!drawn || (this.busy && !this.viewHeld)) return
    const sharp = drawn.ratio >= Math.min(devicePixelRatio, RESTING_RATIO) && drawn.matrix === layer.matrix
    if (sharp) return
    this.drawAll(RESTING_RATIO)
    this.loop.requestPaint()
  }
}

/** What a node covers on the screen. One px more, for soft edges. */
const patchesOf = (node: Node, toScreen: Matrix): Rect[] =>
  node.patches().map((patch) => inflate(mapRect(toScreen, patch), 1))
