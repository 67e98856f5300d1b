/*
 * Keeps DOM elements in step with the nodes of one layer. Changes draw nothing by themselves: they
 * mark pictures as stale and ask the loop for a paint. That paint walks the tree from bottom to
 * top, combines matrices and opacities on the way down, and hands what it meets to a line or a
 * picture, at a z-index that rises along the walk. What the walk doesn't show is taken out of the
 * DOM at the end.
 */
import { IDENTITY, type Matrix, multiply, type Point, type Size } from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import type { Loop } from '#view/canvas/loop.ts'
import { Group } from '#view/canvas/tree/group.ts'
import type { Layer, LayerScreen } from '#view/canvas/tree/layer.ts'
import type { Effect, Node } from '#view/canvas/tree/node.ts'
import { LiveNodes } from './live-nodes.ts'
import { isPlainLine, LineSheet, LooseLine } from './loose-line.ts'
import { LoosePicture, type PictureOptions } from './loose-picture.ts'

/**
 * Shows a fixed layer that holds few things, most of them under a finger: each has an element of its own, so that moving
 * one draws nothing. One canvas for all would be filled and copied on every frame.
 */
export class LooseScreen implements LayerScreen {
  readonly element = document.createElement('div')
  private readonly layer: Layer
  private readonly loop: Loop
  private readonly images: ImageRegistry
  /**
   * Hidden nodes keep their entry while they belong to the layer, so that a drawing can be used
   * again when they reappear.
   */
  private readonly things = new Map<Node, LooseLine | LoosePicture>()
  /** Lines between which nothing else lies share one. */
  private readonly lineSheets: LineSheet[] = []
  private readonly live = new LiveNodes(
    (node) => node.layer === this.layer,
    (node) => this.nodeChanges(node, 'paint'),
  )
  size: Size = { width: 0, height: 0 }
  /** What has appeared in the last frame, but is to be seen from the next one on. */
  private coming: ReadonlySet<Node> = new Set()
  /** Calls off the next look at what has come to rest. */
  private wake = (): void => {}

  constructor(layer: Layer, loop: Loop, images: ImageRegistry) {
    this.layer = layer
    this.loop = loop
    this.images = images
    Object.assign(this.element.style, { position: 'absolute', inset: '0', contain: 'strict' })
    layer.screens.push(this)
  }

  remove(): void {
    this.layer.screens.splice(this.layer.screens.indexOf(this), 1)
    this.element.remove()
  }

  /**
   * Marks the picture of the node and of all it lies in. The node's own picture survives a new
   * place or order, since `show` sets those by style; a picture around it has the old place drawn
   * in and doesn't. Lines need no mark: they compare their attributes whenever they are shown.
   */
  nodeChanges(node: Node, effect: Effect): void {
    this.loop.requestPaint()
    const staysSame = effect === 'place' || effect === 'order'
    for (let up: Node | null = node; up; up = up.parent) {
      const thing = this.things.get(up)
      if (thing instanceof LoosePicture && !(up === node && staysSame)) thing.stale = true
    }
  }

  viewChanges(): void {
    this.loop.requestPaint()
  }

  clientCorner(): Point {
    const { left, top } = this.element.getBoundingClientRect()
    return { x: left, y: top }
  }

  pictureArrived(url: string, replaces: boolean): void {
    if (replaces) for (const node of this.things.keys()) this.nodeChanges(node, 'paint')
    this.live.pictureArrived(url)
  }

  paint(): void {
    // Before the walk, so that what has moved on is already stale when its turn comes.
    this.live.tick(this.loop.now)
    const hidden = new Set(this.things.keys())
    const coming = new Set<Node>()
    // Holds back a node that isn't shown yet for one paint: the first puts it into `coming`, the
    // next finds it in `this.coming` and lets it through.
    const comesLater = (node: Node): boolean => {
      if (node.canWait !== 'frame' || this.coming.has(node) || this.things.get(node)?.isShown) return false
      coming.add(node)
      return true
    }
    const options = { images: this.images, now: this.loop.now, ...this.live.pen }
    let level = 0
    let sheets = 0
    let sheet: LineSheet | null = null
    const show = (group: Group, toLayer: Matrix, alpha: number): void => {
      for (const node of group.inOrder) {
        const opacity = alpha * node.opacity
        const matrix = multiply(toLayer, node.matrix)
        // A loose group that can't be seen is skipped with all its children, which therefore stay
        // in `hidden`.
        if (!node.visible || opacity <= 0) {
          // Drawn ahead, it can appear under a finger without a delay.
          if (group === this.layer && !isLoose(node)) this.prepare(node, matrix, options)
          continue
        }
        if (isLoose(node)) {
          show(node, matrix, opacity)
          continue
        }
        if (comesLater(node)) continue
        hidden.delete(node)
        const thing = this.thingFor(node)
        if (thing instanceof LooseLine) {
          // Consecutive lines share a sheet and a level; a picture ends the run. Line, line,
          // picture, line gives levels 1, 1, 2, 3 and two sheets.
          sheet ??= this.lineSheet(sheets++, ++level)
          sheet.add(thing)
          thing.show(matrix, opacity)
        } else {
          sheet = null
          thing.show(this.element, ++level, matrix, opacity, this.size, options)
        }
      }
    }
    show(this.layer, IDENTITY, 1)
    for (const node of hidden) {
      this.things.get(node)!.hide()
      if (node.layer !== this.layer) this.things.delete(node)
    }
    for (const { element } of this.lineSheets.splice(sheets)) element.remove()
    this.coming = coming
    // A timer is needed only if no frame follows anyway, as each `show` checks by itself whether
    // its picture is due.
    if (this.live.pause !== null || coming.size) this.loop.requestPaint()
    else this.wakeToSharpen()
  }

  /**
   * Waits for the picture that is due first: with 110 and 40 ms left, it paints in 40. The `?? []`
   * drops pictures that are sharp already, but keeps a 0.
   */
  private wakeToSharpen(): void {
    const pictures = [...this.things.values()].filter((thing) => thing instanceof LoosePicture)
    const pauses = pictures.flatMap((picture) => picture.sharpensIn(this.loop.now) ?? [])
    this.wake()
    if (pauses.length > 0) this.wake = this.loop.after(Math.min(...pauses), () => this.loop.requestPaint())
  }

  private prepare(node: Node, matrix: Matrix, options: PictureOptions): void {
    const thing = this.thingFor(node)
    if (thing instanceof LoosePicture && thing.stale) thing.draw(matrix, this.size, options)
  }

  /**
   * A node can stop or start being a plain line, for example when it gets a fill. Its old element
   * has to go then, because nothing in `things` would lead to it any more.
   */
  private thingFor(node: Node): LooseLine | LoosePicture {
    const known = this.things.get(node)
    const plain = isPlainLine(node)
    if (known && known instanceof LooseLine === plain) return known
    known?.hide()
    const thing = plain ? new LooseLine(node) : new LoosePicture(node)
    this.things.set(node, thing)
    return thing
  }

  /**
   * Sheets are used again by their position in the walk, so `index` is at most one past the last;
   * `paint` cuts off those left over.
   */
  private lineSheet(index: number, level: number): LineSheet {
    let sheet = this.lineSheets[index]
    if (!sheet) {
      sheet = new LineSheet()
      this.lineSheets.push(sheet)
      this.element.append(sheet.element)
    }
    sheet.begin(level)
    return sheet
  }
}

const isLoose = (node: Node): node is Group => node instanceof Group && node.loose
