import {
  areaOf,
  clamp,
  intersects,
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
import type { LayerScreen } from '#view/canvas/tree/layer.ts'
import type { Effect, Node } from '#view/canvas/tree/node.ts'
import type { Viewport } from '#view/canvas/tree/viewport.ts'
import { picturesAreComing } from './coming-pictures.ts'
import { LiveNodes } from './live-nodes.ts'
import { Overview } from './overview.ts'
import { type PaintNode, Patches } from './patches.ts'
import { Pen, type PenOptions } from './pen.ts'
import type { Sheet, Tile } from './tile.ts'
import { type PaintLayer, pixelRatio, Tiling, tileSize } from './tiling.ts'

/** A view that hasn't moved for so long is still. */
const STILL_MS = 100
/** After so long there is time to get ready for what may come. */
const IDLE_MS = 500
/** What a frame can spare for drawing ahead, and for what is in sight but missing. */
const SPARE_MS = 6
const HURRY_MS = 14
/** Ground is drawn before it is seen: so many frames ahead, and no more px than this. */
const AHEAD = { frames: 6, px: 130 }
/** Behind a dialog, what moves by itself takes a step as seldom. */
const DIMMED_MS = 66
/** The first picture waits no longer for the devices' own. */
const PICTURES_MS = 400

/**
 * Shows the layer that pans and zooms. When fingers move the view, its tiles move along and only new ground is drawn; when
 * they scale it, its tiles are scaled, and drawn anew once the view has come to rest.
 */
export class Surface implements LayerScreen {
  readonly element = document.createElement('div')
  private readonly layer: Viewport
  private readonly loop: Loop
  private readonly images: ImageRegistry
  private readonly overview: Overview
  private readonly live: LiveNodes
  /** What has changed since the last frame, and the room that each took before. */
  private readonly changed = new Map<Node, Rect>()
  private size: Size = { width: 0, height: 0 }
  private shown: Tiling | null = null
  /** Over the shown one. */
  private patches: Patches | null = null
  /** Takes the shown one's place as soon as it fills the view. */
  private next: Tiling | null = null
  private tile: Size = { width: 0, height: 0 }
  /** Of that size. */
  private spareTiles: Tile[] = []
  private viewHeld = false
  private isDimmed = false
  /** The last scale that fingers or the wheel have given the view. */
  private scaledTo = 0
  /** The part of the layer that was last seen with unscaled tiles. */
  private seen: Rect = { x: 0, y: 0, width: 0, height: 0 }
  private shownAt: Matrix | null = null
  /** The layer's when the tiles were drawn. */
  private sheetFrom = Number.POSITIVE_INFINITY
  private movedAt = 0
  private beganAt: number | null = null
  /** The clock of what moves by itself: all tiles show it at the same moment. */
  private tickedAt = 0
  /** What changes now is drawn in this very frame. */
  private ticks = false
  /** Not all tiles show that moment yet: the next one waits for them. */
  private isBehind = false
  /** To be drawn in the next frame, not in this one. */
  private readonly soon: (() => void)[] = []
  /** A finger waits for this frame: what can wait does. */
  private isUrgent = false
  /** What a finger may lift. */
  private held: readonly Node[] = []
  /** The finger has just come: the next frame is for what it does there. */
  private isPressed = false
  /** No ground in sight is missing. */
  private isFull = true
  /** Calls off the next look at what is left to do. */
  private wake = (): void => {}

  constructor(layer: Viewport, loop: Loop, images: ImageRegistry) {
    this.layer = layer
    this.loop = loop
    this.images = images
    this.overview = new Overview(layer, images)
    this.live = new LiveNodes(
      (node) => node.layer === layer,
      (node, byItself) => this.change(node, byItself, byItself),
      (node) => intersects(mapRect(node.matrixTo(layer), node.reach()), this.view()),
    )
    Object.assign(this.element.style, { position: 'absolute', inset: '0' })
    this.element.append(this.overview.canvas)
    layer.screens.push(this)
  }

  remove(): void {
    this.layer.screens.splice(this.layer.screens.indexOf(this), 1)
    this.element.remove()
  }

  nodeChanges(node: Node, effect: Effect, details?: readonly Rect[]): void {
    if (details) {
      this.loop.requestPaint()
      this.isUrgent = true
      this.spoil(node, true, details)
      return
    }
    // Told twice, before and after: it may have gone to the other sheet.
    if (effect === 'order') this.spoil(node, false)
    if (node.canWait) this.isUrgent = true
    this.change(node, effect === 'turn', node.canWait)
  }

  private change(node: Node, turns: boolean, canWait: Node['canWait']): void {
    if (!this.ticks) this.loop.requestPaint()
    if (!this.shown || this.changed.has(node) || this.patches?.takes(node, turns, this.loop.now)) return
    this.changed.set(node, node.reachInParent())
    this.spoil(node, canWait)
  }

  viewChanges(): void {
    this.loop.requestPaint()
  }

  clientCorner(): Point {
    const { left, top } = this.element.getBoundingClientRect()
    return { x: left, y: top }
  }

  pictureArrived(url: string, replaces: boolean): void {
    if (replaces) this.redraw()
    else if (!this.shown) this.loop.requestPaint()
    this.live.pictureArrived(url)
  }

  /** Fingers or the wheel begin or cease to move the view. */
  hold(held: boolean): void {
    this.viewHeld = held
    this.loop.requestPaint()
  }

  /** A finger may lift these nodes: the ground is drawn without them while there is time. None when it has gone. */
  expectLift(nodes: readonly Node[]): void {
    this.shown?.forgetBare()
    this.held = nodes
    this.isPressed = nodes.length > 0
    if (nodes.length > 0) this.loop.requestPaint()
  }

  /** Behind a dialog most frames are left to the finger on that. */
  dim(isDimmed: boolean): void {
    this.isDimmed = isDimmed
    this.loop.requestPaint()
  }

  resize(size: Size): void {
    this.size = size
    this.redraw()
  }

  private redraw(): void {
    this.forget()
    this.loop.requestPaint()
  }

  private forget(): void {
    this.shown?.remove()
    this.next?.remove()
    this.shown = null
    this.patches = null
    this.next = null
    this.isBehind = false
    this.isFull = true
    this.overview.hide()
    this.changed.clear()
  }

  /** Whether nothing in sight waits to be drawn. */
  get isCurrent(): boolean {
    return !this.isBehind && this.isFull
  }

  paint(): void {
    if (this.sheetFrom !== this.layer.sheetFrom) {
      this.sheetFrom = this.layer.sheetFrom
      this.forget()
    }
    const { layer, loop, shown } = this
    const { matrix } = layer
    if (!layer.children.some((node) => node.visible && areaOf(node.reachInParent()) > 0)) {
      this.forget()
      this.beganAt = null
      return
    }
    if (!shown && this.waitsForPictures()) return
    // By frames, not by the fingers' moves: after a slow frame the last move is long ago, and the view still moves.
    if (matrix !== this.shownAt) this.movedAt = loop.now
    this.shownAt = matrix
    // Under moving fingers all that counts is that the view follows them.
    const isDue = !this.isDimmed || loop.now - this.tickedAt >= DIMMED_MS
    if (isDue && !this.isBehind && (!this.viewHeld || loop.now - this.movedAt > STILL_MS)) {
      this.tickedAt = loop.now
      this.ticks = true
      this.live.tick(loop.now)
      this.ticks = false
    }
    for (const [node, before] of this.changed) if (node.reachInParent() !== before) this.spoil(node, node.canWait)
    for (const node of this.patches?.outgrown() ?? []) this.spoil(node, false)
    this.changed.clear()

    if (this.viewHeld) this.scaledTo = matrix.a
    const isScaled = shown !== null && shown.matrix.a !== matrix.a
    if (shown && isScaled && matrix.a === this.scaledTo) this.paintScaled(shown)
    else {
      if (isScaled) this.forget()
      this.paintTiles(this.shown ?? this.show(this.newTiling()))
    }
    for (const spoil of this.soon.splice(0)) spoil()
    const pause = this.live.pause
    if (pause === null) return
    if (pause || this.isDimmed) this.wakeIn(this.isDimmed ? DIMMED_MS : pause)
    else loop.requestPaint()
  }

  private paintTiles(shown: Tiling): void {
    const { layer, loop, viewHeld } = this
    const content = layer.reach()
    const view = this.view()
    const inSight = overlap(view, content)
    this.overview.hide()
    shown.follow(layer.matrix)
    this.renew(shown)
    const began = performance.now()
    const until = began + SPARE_MS
    // What jumps to another place is there at once.
    this.isFull = shown.fill(inSight, viewHeld ? began + HURRY_MS : Number.POSITIVE_INFINITY)
    const ahead = this.ahead(view)
    this.seen = view
    shown.keep(union(view, ahead))
    const idleIn = this.movedAt + IDLE_MS - loop.now
    if (!this.isFull || !shown.fill(overlap(ahead, content), until)) loop.requestPaint()
    else if (!this.isBehind && !this.foreseeLift(shown, until)) loop.requestPaint()
    else if (layer.sheetFrom === Number.POSITIVE_INFINITY) return
    else if (idleIn > 0) this.wakeIn(idleIn)
    else if (!shown.prepare(inSight, until)) loop.requestPaint()
  }

  /** False when time runs out. */
  private foreseeLift(shown: Tiling, until: number): boolean {
    const { layer, isPressed } = this
    this.isPressed = false
    if (isPressed) return false
    const held = this.held.filter((node) => node.layer === layer)
    const without = new Set(held)
    const paint: PaintLayer = (ctx, toPixels, area) => this.drawNode(layer, ctx, toPixels, area, without)
    const places = held.flatMap((node) => node.patches().map((place) => mapRect(node.matrixTo(layer), place)))
    return shown.foresee(places, paint, until)
  }

  /** Also where nothing is any more. */
  private renew(shown: Tiling): void {
    const view = this.view()
    const { isUrgent, isBehind } = this
    this.isUrgent = false
    // Twice in a row nobody waits.
    this.isBehind = !shown.renew(view, isUrgent && !isBehind ? 0 : performance.now() + SPARE_MS)
    if (this.soon.length) this.isBehind = true
    if (this.isBehind) this.loop.requestPaint()
    this.patches?.paint(view, this.loop.now)
  }

  /** The part of the layer that will be seen if the view goes on like this. */
  private ahead(view: Rect): Rect {
    const { seen, layer } = this
    const most = AHEAD.px / layer.scale
    const x = clamp((view.x - seen.x) * AHEAD.frames, -most, most)
    const y = clamp((view.y - seen.y) * AHEAD.frames, -most, most)
    return { ...view, x: view.x + x, y: view.y + y }
  }

  private paintScaled(shown: Tiling): void {
    const { layer, loop } = this
    const content = layer.reach()
    const inSight = overlap(this.view(), content)
    shown.follow(layer.matrix)
    this.renew(shown)
    this.overview.follow(this.size, shown.trim(overlap(this.seen, content)))
    if (this.next && this.next.matrix.a !== layer.matrix.a) {
      this.next.remove()
      this.next = null
    }
    const stillIn = this.movedAt + STILL_MS - loop.now
    if (!this.next && this.viewHeld && stillIn > 0) {
      this.wakeIn(stillIn)
      return
    }
    this.next ??= this.newTiling()
    this.next.follow(layer.matrix)
    if (!this.next.fill(inSight, performance.now() + SPARE_MS)) {
      loop.requestPaint()
      return
    }
    const { next } = this
    this.next = null
    this.forget()
    this.paintTiles(this.show(next))
  }

  private show(tiling: Tiling): Tiling {
    this.shown = tiling
    this.patches = new Patches(this.layer, tiling, this.drawNode)
    this.element.append(tiling.element)
    return tiling
  }

  private newTiling(): Tiling {
    const { layer, tile } = this
    const { width, height } = tileSize(this.size, layer.settings.pan === 'y')
    if (width !== tile.width || height !== tile.height) {
      this.tile = { width, height }
      this.spareTiles = []
    }
    return new Tiling(layer.matrix, layer.reach(), this.tile, this.spareTiles, (ctx, toPixels, area, sheet) =>
      this.draw(ctx, toPixels, area, sheet),
    )
  }

  /** A first picture without those of the devices would soon be drawn again. */
  private waitsForPictures(): boolean {
    const { loop, layer, images } = this
    this.beganAt ??= loop.now
    const left = this.beganAt + PICTURES_MS - loop.now
    if (left <= 0 || !picturesAreComing(layer, this.view(), images)) return false
    this.wakeIn(left)
    return true
  }

  private wakeIn(ms: number): void {
    this.wake()
    this.wake = this.loop.after(ms, () => this.loop.requestPaint())
  }

  /** The part of the layer that is in sight. */
  private view(): Rect {
    return mapRect(invert(this.layer.matrix), { x: 0, y: 0, ...this.size })
  }

  private isAbove(child: Node): boolean {
    return child.order >= this.layer.sheetFrom
  }

  private spoil(node: Node, canWait: Node['canWait'], places = node.patches()): void {
    const { layer, shown, next } = this
    if (!shown || node.layer !== layer) return
    this.overview.hide()
    let top = node
    while (top.parent && top.parent !== layer) top = top.parent
    const toLayer = node.matrixTo(layer)
    for (const place of places) {
      const part = mapRect(toLayer, place)
      this.patches?.spoil(part)
      const isAbove = this.isAbove(top)
      if (canWait === 'frame') {
        if (this.held.includes(node)) shown.showBare(part)
        this.soon.push(() => this.shown?.spoil(part, isAbove, false))
      } else shown.spoil(part, isAbove, canWait)
      // Nobody sees that one before all of it is drawn.
      next?.spoil(part, isAbove, false)
    }
  }

  private draw(ctx: CanvasRenderingContext2D, toPixels: Matrix, area: Rect, sheet: Sheet): void {
    Pen.drawTree(this.layer, ctx, toPixels, area, {
      ...this.penOptions,
      skip: (child) => (sheet !== 'both' && this.isAbove(child) !== (sheet === 'above')) || !covers(child, area),
    })
  }

  private readonly drawNode: PaintNode = (node, ctx, toPixels, area, without) => {
    const { layer, penOptions } = this
    if (!node.isShown) return
    const way = node.matrixTo(layer)
    const skip = (child: Node): boolean => node === layer && !covers(child, area)
    let alpha = 1
    for (let up: Node | null = node; up; up = up.parent) alpha *= up.opacity
    const view = mapRect(invert(way), area)
    Pen.drawTree(node, ctx, multiply(toPixels, way), view, { ...penOptions, skip, without }, alpha)
  }

  private get penOptions(): PenOptions {
    return { images: this.images, now: this.tickedAt, pixelRatio: pixelRatio(), ...this.live.pen }
  }
}

/** The box around a wire says little: it may hold half of the panel. */
const covers = (child: Node, area: Rect): boolean => {
  const patches = child.patches()
  return patches.length < 2 || patches.some((patch) => intersects(mapRect(child.matrix, patch), area))
}
