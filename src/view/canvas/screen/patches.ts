import {
  areaOf,
  centreOf,
  contains,
  holds,
  inflate,
  intersects,
  invert,
  type Matrix,
  mapPoint,
  mapRect,
  type Rect,
  rotationOf,
  scaleOf,
  union,
} from '#view/canvas/geometry.ts'
import type { Layer } from '#view/canvas/tree/layer.ts'
import type { Node } from '#view/canvas/tree/node.ts'
import { newCanvas } from './picture.ts'
import { Print } from './print.ts'
import type { Tiling } from './tiling.ts'

/** Draws a node, or the layer, without some that lie in it; `toPixels` maps the layer to the canvas. */
export type PaintNode = (
  node: Node,
  ctx: CanvasRenderingContext2D,
  toPixels: Matrix,
  area: Rect,
  without?: ReadonlySet<Node>,
) => void

/** Who changes twice within so long is worth a patch. */
const AGAIN_MS = 1000
/** Of 255: seams within a picture of a device lack a little. */
const OPAQUE = 250
/** Canvas pixels; filling a larger patch would take longer than drawing on the tiles. */
const LARGEST = 500_000
/** Canvas pixels by which the picture of what lies over a disc reaches further. */
const RIM = 4
/** What lies where no patch can be isn't looked at again for so long. */
const LATER_MS = 5000

/** What a patch covers, in the layer's axes and in whole pixels of the tiling. */
interface Place {
  part: Rect
  area: Rect
}

/** What a patch consists of, and how a part of it is brought up to date: some of its pixels, or all. */
interface Look {
  element: HTMLElement
  renew: (part: Rect | null) => void
}

/** A node by itself over the tiles. */
interface Patch extends Look, Place {
  /** What lies above it, as of when its siblings, and those of all that it lies in, had this order. */
  above: readonly Node[]
  orders: readonly (readonly Node[])[]
  isStale: boolean
  /** What has changed in the node since it was drawn, and where each lay before, in the node's axes; null for all. */
  changed: Map<Node, Rect> | null
}

/**
 * The busy nodes in sight, each on a small canvas over the tiles: a change then draws nothing but the node. Discs that turn
 * are drawn once, and turned by the browser. A patch lasts until something else changes where it lies.
 */
export class Patches {
  private readonly layer: Layer
  private readonly tiling: Tiling
  private readonly paintNode: PaintNode
  private readonly patches = new Map<Node, Patch>()
  private readonly changedAt = new Map<Node, number>()
  private readonly notBefore = new Map<Node, number>()
  private readonly wanted = new Set<Node>()
  /** Changed since their patch was drawn, which has ended. */
  private readonly left: Node[] = []

  constructor(layer: Layer, tiling: Tiling, paintNode: PaintNode) {
    this.layer = layer
    this.tiling = tiling
    this.paintNode = paintNode
  }

  /** Whether a patch will show a change of the node, so that the tiles needn't. `turns`: nothing but its angle changes. */
  takes(node: Node, turns: boolean, now: number): boolean {
    const busy = busyAround(node)
    if (!busy || (busy.busy === 'disc' && !turns)) return false
    const patch = this.patches.get(busy)
    if (patch) {
      patch.isStale = true
      if (node === busy) patch.changed = null
      else if (patch.changed?.has(node) === false) patch.changed.set(node, reachIn(busy, node))
      return true
    }
    const before = this.changedAt.get(busy)
    this.changedAt.set(busy, now)
    // Several changes of one moment are one.
    const isAgain = before !== undefined && before < now && now - before < AGAIN_MS
    if (isAgain && now >= (this.notBefore.get(busy) ?? 0)) this.wanted.add(busy)
    return false
  }

  /** Something has changed in a part of the layer. */
  spoil(part: Rect): void {
    for (const [node, patch] of this.patches) if (intersects(patch.part, part)) this.end(node, patch)
  }

  /** Ends the patches that no longer fit their node, and tells which nodes the tiles have to show from now on. */
  outgrown(): Node[] {
    const { layer, patches, left } = this
    for (const [node, patch] of patches) {
      if (!patch.isStale) continue
      // At rest a disc is sharper on the tiles.
      const isDue = node.busy !== 'disc' || node.moves
      const fits = isDue && node.layer === layer && holds(patch.part, reachOn(layer, node), 0)
      if (!fits || !keepsPlace(node, patch)) this.end(node, patch)
    }
    return left.splice(0)
  }

  paint(inSight: Rect, now: number): void {
    for (const node of this.wanted) if (!this.begin(node, inSight)) this.notBefore.set(node, now + LATER_MS)
    this.wanted.clear()
    for (const [node, patch] of this.patches) {
      if (!patch.isStale || !intersects(patch.part, inSight)) continue
      patch.isStale = false
      patch.renew(patch.changed && this.pixelsOf(node, patch, patch.changed))
      patch.changed = new Map()
    }
  }

  /** Those of the patch that show what has changed in its node. */
  private pixelsOf(node: Node, { area }: Place, changed: ReadonlyMap<Node, Rect>): Rect {
    const parts = Array.from(changed, ([child, before]) => union(before, reachIn(node, child)))
    const { x, y, width, height } = this.tiling.pixelsOf(mapRect(node.matrixTo(this.layer), parts.reduce(union)))
    return { x: x - area.x, y: y - area.y, width, height }
  }

  /** False where there can't be one. */
  private begin(node: Node, inSight: Rect): boolean {
    const { layer, tiling } = this
    if (node.layer !== layer) return false
    const reach = reachOn(layer, node)
    if (!reach.width || !reach.height || !intersects(reach, inSight)) return false
    const area = tiling.pixelsOf(reach)
    if (areaOf(area) > LARGEST) return false
    const toPixels = tiling.pixelsFrom(area)
    const part = mapRect(invert(toPixels), { ...area, x: 0, y: 0 })
    // One would show the other as it was.
    for (const patch of this.patches.values()) if (intersects(patch.part, part)) return false
    const above = nodesAbove(node, part)
    if (!above || above.some(({ moves }) => moves)) return false
    const place = { area, part }
    const look = node.busy === 'disc' ? this.turned(node, above, place) : this.drawn(node, above, place)
    if (!look) return false
    tiling.lay(look.element, area)
    this.patches.set(node, { ...look, ...place, above, orders: ordersAround(node), isStale: true, changed: null })
    return true
  }

  /** Draws the node between what lies below and above it. Null where the tiles would shine through. */
  private drawn(node: Node, above: readonly Node[], { area, part }: Place): Look | null {
    const toPixels = this.tiling.pixelsFrom(area)
    const draw = (paint: (ctx: CanvasRenderingContext2D) => void): HTMLCanvasElement => {
      const canvas = Object.assign(document.createElement('canvas'), { width: area.width, height: area.height })
      paint(canvas.getContext('2d', { willReadFrequently: true })!)
      return canvas
    }
    const ground = draw((ctx) => this.paintNode(this.layer, ctx, toPixels, part, new Set([node, ...above])))
    if (!isOpaque(ground)) return null
    const cover = above.length
      ? draw((ctx) => above.forEach((node) => void this.paintNode(node, ctx, toPixels, part)))
      : null
    const canvas = Object.assign(newCanvas(), { width: area.width, height: area.height })
    const ctx = canvas.getContext('2d', { willReadFrequently: true })!
    const toLayer = invert(toPixels)
    const renew = (pixels: Rect | null): void => {
      ctx.save()
      if (pixels) {
        ctx.beginPath()
        ctx.rect(pixels.x, pixels.y, pixels.width, pixels.height)
        ctx.clip()
      }
      ctx.globalCompositeOperation = 'copy'
      ctx.drawImage(ground, 0, 0)
      ctx.globalCompositeOperation = 'source-over'
      this.paintNode(node, ctx, toPixels, pixels ? mapRect(toLayer, pixels) : part)
      if (cover) ctx.drawImage(cover, 0, 0)
      ctx.restore()
    }
    return { element: canvas, renew }
  }

  /** Has the browser turn a picture of the disc. The tiles go on showing one at some angle below it. */
  private turned(node: Node, above: readonly Node[], { area, part }: Place): Look {
    const { layer, tiling } = this
    const toPixels = tiling.pixelsFrom(area)
    const element = document.createElement('div')
    Object.assign(element.style, { position: 'absolute', left: '0', top: '0', transformOrigin: '0 0' })
    const add = (paint: (ctx: CanvasRenderingContext2D) => void): HTMLCanvasElement => {
      const print = new Print()
      print.make(area, paint)
      Object.assign(print.canvas.style, { width: '100%', height: '100%' })
      element.append(print.canvas)
      return print.canvas
    }
    const disc = add((ctx) => this.paintNode(node, ctx, toPixels, part))
    const middle = mapPoint(toPixels, centreOf(reachOn(layer, node)))
    disc.style.willChange = 'transform'
    disc.style.transformOrigin = `${(100 * middle.x) / area.width}% ${(100 * middle.y) / area.height}%`
    if (above.length) {
      add((ctx) => {
        for (const other of above) this.paintNode(other, ctx, toPixels, part)
        // Beside the disc the tiles show it already. A little larger, so that no soft rim lies over it.
        ctx.globalCompositeOperation = 'destination-in'
        ctx.drawImage(disc, -RIM, -RIM, area.width + 2 * RIM, area.height + 2 * RIM)
        ctx.globalCompositeOperation = 'source-over'
      })
    }
    const angle = (): number => rotationOf(node.matrixTo(layer))
    const drawnAt = angle()
    const renew = (): void => {
      disc.style.transform = `rotate(${angle() - drawnAt}deg)`
    }
    return { element, renew }
  }

  private end(node: Node, patch: Patch): void {
    this.tiling.lift(patch.element)
    this.patches.delete(node)
    this.changedAt.delete(node)
    if (patch.isStale) this.left.push(node)
    this.tiling.spoil(patch.part, false, false)
  }
}

const isOpaque = (canvas: HTMLCanvasElement): boolean => {
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
  for (let at = 3; at < data.length; at += 4) if (data[at]! < OPAQUE) return false
  return true
}

const reachOn = (layer: Layer, node: Node): Rect => {
  const matrix = node.matrixTo(layer)
  if (node.busy !== 'disc') return mapRect(matrix, node.reach())
  // However it is turned.
  const box = node.box()
  const { x, y } = mapPoint(matrix, centreOf(box))
  return inflate({ x, y, width: 0, height: 0 }, (scaleOf(matrix) * Math.min(box.width, box.height)) / 2)
}

const reachIn = (node: Node, child: Node): Rect => mapRect(child.matrixTo(node), child.reach())

const ordersAround = (node: Node): (readonly Node[])[] =>
  node.parent ? [node.parent.inOrder, ...ordersAround(node.parent)] : []

/** Whether still the same lies above it. */
const keepsPlace = (node: Node, patch: Patch): boolean => {
  const orders = ordersAround(node)
  if (orders.every((order, at) => order === patch.orders[at])) return true
  patch.orders = orders
  const above = nodesAbove(node, patch.part)
  return above?.length === patch.above.length && above.every((other, at) => other === patch.above[at])
}

const busyAround = (node: Node): Node | null => {
  for (let up: Node | null = node; up; up = up.parent) if (up.busy) return up
  return null
}

/** What is drawn over a node in a part of the layer, from the bottom to the top; null if pins are. */
const nodesAbove = (node: Node, part: Rect): Node[] | null => {
  const above: Node[] = []
  for (let below = node; below.parent; below = below.parent) {
    const { inOrder, pins } = below.parent
    const own = mapRect(invert(below.parent.matrixTo(below.layer!)), part)
    const isInSight = (other: Node) =>
      other.visible &&
      intersects(other.reachInParent(), own) &&
      other.patches().some((patch) => intersects(mapRect(other.matrix, patch), own))
    above.push(...inOrder.slice(inOrder.indexOf(below) + 1).filter(isInSight))
    if (pins.some(({ x, y, radius }) => contains(own, { x, y }, radius + 1))) return null
  }
  return above
}
