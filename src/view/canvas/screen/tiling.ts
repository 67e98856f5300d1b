import {
  IDENTITY,
  inflate,
  intersects,
  invert,
  type Matrix,
  mapRect,
  multiply,
  type Point,
  type Rect,
  type Size,
  union,
} from '#view/canvas/geometry.ts'
import { snapped, zoomed } from './picture.ts'
import { QUICK_PIXELS } from './print.ts'
import { type PaintSheet, type Sheet, Tile, type TilePlace } from './tile.ts'

/** Draws a part of the layer; `toPixels` maps the layer to the canvas. */
export type PaintLayer = (ctx: CanvasRenderingContext2D, toPixels: Matrix, area: Rect, sheet: Sheet) => void

/** High and narrow ones leave little unseen at the sides of a phone held upright. */
const TILE_WIDTH = 300
/** Tile sides are multiples of so many px: with nearly all screens those are whole pixels too, so that no gap shows. */
const STEP = 8
/** px by which the first tiles reach beyond the view: when it begins to move, they are there. */
const MARGIN = 40
/** Unused tiles whose memory is kept. */
const MOST_SPARE = 16

/**
 * Canvas pixels to a px: those of the screen. Only where there are four, three will do; other tiles that the browser has
 * to scale would end between pixels and show the ground.
 */
export const pixelRatio = (): number => (devicePixelRatio === 4 ? 3 : devicePixelRatio)

/** Canvas pixels in a step. */
const pixelStep = (): number => {
  const step = STEP * pixelRatio()
  return Number.isInteger(step) ? step : 1
}

/** Equal parts into which a length is cut. */
const partOf = (length: number, count: number): number => {
  const step = pixelStep()
  return Math.ceil(length / count / step) * step
}

/** How high the pieces are, one below the other, that make up a picture and whose memory is got at once. */
const pieceHeight = (width: number, height: number): number => {
  const step = pixelStep()
  const highest = Math.max(1, Math.floor(QUICK_PIXELS / width / step)) * step
  return partOf(height, Math.ceil(height / highest))
}

/**
 * Some whole tiles fill a view that shows the content's corner: what hangs over would be drawn for nobody. `wide`: each
 * reaches across the view, for one that moves up and down only.
 */
export const tileSize = (view: Size, wide: boolean): Size => {
  const step = pixelStep()
  const pixels = (length: number): number => length * pixelRatio() + step
  const [across, down] = [pixels(view.width), pixels(view.height)]
  const width = partOf(across, wide ? 1 : Math.max(1, Math.round(across / TILE_WIDTH)))
  return { width, height: pieceHeight(width, down) }
}

/** The same for what lies over a view's tiles. With about as many pixels it gets the memory that a tile has just left. */
export const roomyHeight = (width: number, height: number, view: Size): number => {
  const tile = tileSize(view, false)
  const piece = pieceHeight(width, height)
  const roomy = partOf((tile.width * tile.height) / width, 1)
  return 2 * piece > roomy ? Math.max(piece, roomy) : piece
}

/** The tiles begin where the content does, if that is in sight. */
const rimBefore = (start: number): number => {
  const step = pixelStep()
  return Math.min(Math.round(MARGIN * pixelRatio()), -Math.floor(start / step) * step)
}

/**
 * A layer's picture at one scale, in tiles that are drawn when they come into sight. They move with the view, so that
 * nothing is drawn twice.
 */
export class Tiling {
  readonly element = document.createElement('div')
  /** The layer's when the tiling was begun. */
  readonly matrix: Matrix
  private readonly ratio = pixelRatio()
  /** How far the first tile reaches beyond the view's corner, in canvas pixels. */
  private readonly rim: Point
  /** From the layer to canvas pixels, counted from the corner of the first tile. */
  private readonly toPixels: Matrix
  private readonly size: Size
  private readonly spare: Tile[]
  private readonly paint: PaintLayer
  private readonly tiles = new Map<string, Tile>()
  /** What lies over the tiles, and the pixels that it covers. */
  private readonly above = new Map<HTMLElement, Rect>()
  /** From the view as it was then to the view as it is now. */
  private way: Matrix = IDENTITY

  /**
   * `content` is the part of the layer that holds anything. `spare`: tiles that nobody uses, to take from and to give back
   * to. New memory is slow to get.
   */
  constructor(matrix: Matrix, content: Rect, size: Size, spare: Tile[], paint: PaintLayer) {
    this.matrix = matrix
    this.size = size
    this.spare = spare
    this.paint = paint
    const toPixels = zoomed(matrix, this.ratio)
    const { x, y } = mapRect(toPixels, content)
    this.rim = { x: rimBefore(x), y: rimBefore(y) }
    // Whole pixels keep straight lines sharp.
    this.toPixels = { ...toPixels, e: Math.round(toPixels.e) + this.rim.x, f: Math.round(toPixels.f) + this.rim.y }
    Object.assign(this.element.style, { position: 'absolute', left: '0', top: '0', willChange: 'transform' })
  }

  /** Moves and scales it with the layer. */
  follow(now: Matrix): void {
    const before = this.way
    const way = multiply(now, invert(this.matrix))
    const isScaled = now.a !== this.matrix.a
    this.way = isScaled ? way : { ...IDENTITY, e: snapped(way.e), f: snapped(way.f) }
    const { a, e, f } = this.way
    if (a === before.a && e === before.e && f === before.f) return
    this.element.style.transform = isScaled ? '' : `translate(${e}px, ${f}px)`
    if (!isScaled && before.a === 1) return
    for (const tile of this.tiles.values()) this.place(tile.print.canvas, this.areaOf(tile))
    for (const [element, area] of this.above) this.place(element, area)
  }

  /** What is scaled ends on whole pixels of the screen: else the ground would shine through between the tiles. */
  private place({ style }: HTMLElement, { x, y, width, height }: Rect): void {
    const { ratio, rim, way } = this
    const [left, top, across, down] = [(x - rim.x) / ratio, (y - rim.y) / ratio, width / ratio, height / ratio]
    if (way.a === 1) {
      style.transform = `translate(${left}px, ${top}px)`
      return
    }
    const at = { x: snapped(left * way.a + way.e), y: snapped(top * way.d + way.f) }
    const end = { x: snapped((left + across) * way.a + way.e), y: snapped((top + down) * way.d + way.f) }
    style.transform = `matrix(${(end.x - at.x) / across}, 0, 0, ${(end.y - at.y) / down}, ${at.x}, ${at.y})`
  }

  /** Something in a part of the layer has changed, on the sheet above or below; it can wait when it moves by itself. */
  spoil(part: Rect, above: boolean, canWait: boolean): void {
    for (const [tile, area] of this.tilesOn(part)) tile.spoil(area, above, canWait)
  }

  /** The pixels that a part of the layer touches. */
  pixelsOf(part: Rect): Rect {
    // One px more, for soft edges.
    const { x, y, width, height } = inflate(mapRect(this.toPixels, part), this.ratio)
    const [left, top] = [Math.floor(x), Math.floor(y)]
    return { x: left, y: top, width: Math.ceil(x + width) - left, height: Math.ceil(y + height) - top }
  }

  /** From the layer to pixels, counted from the corner of an area. */
  pixelsFrom({ x, y }: Rect): Matrix {
    return { ...this.toPixels, e: this.toPixels.e - x, f: this.toPixels.f - y }
  }

  /** Lays something over an area of the tiles. */
  lay(element: HTMLElement, area: Rect): void {
    this.above.set(element, area)
    Object.assign(element.style, { width: `${area.width / this.ratio}px`, height: `${area.height / this.ratio}px` })
    this.place(element, area)
    this.element.append(element)
  }

  lift(element: HTMLElement): void {
    this.above.delete(element)
    element.remove()
  }

  /** Draws again what has changed in a part of the layer. False when time runs out for what can wait. */
  renew(part: Rect, until: number): boolean {
    const tiles = Array.from(this.places(part), (place) => this.tileAt(place)).filter((tile) => tile !== undefined)
    for (const tile of tiles) if (tile.isStale) this.draw(tile)
    for (const tile of tiles) {
      if (!tile.isLate) continue
      if (performance.now() > until) return false
      this.draw(tile)
    }
    // Whatever lay over the others goes now.
    for (const tile of this.tiles.values()) tile.hurry()
    return true
  }

  /** Draws ahead how parts of the layer will look without what lies there. False when time runs out. */
  foresee(parts: readonly Rect[], paint: PaintLayer, until: number): boolean {
    const areas = new Map<Tile, Rect>()
    for (const [tile, area] of parts.flatMap((part) => this.tilesOn(part)))
      areas.set(tile, union(areas.get(tile) ?? area, area))
    for (const [tile, area] of areas) {
      if (tile.isBareKnown) continue
      if (performance.now() > until) return false
      tile.foresee(area, this.painterOf(tile, paint))
    }
    return true
  }

  /** Shows it so until it is drawn again. */
  showBare(part: Rect): void {
    for (const [tile] of this.tilesOn(part)) tile.showBare()
  }

  forgetBare(): void {
    for (const tile of this.tiles.values()) tile.forgetBare()
  }

  /** The tiles that show a part of the layer, and where on each that lies. */
  private tilesOn(part: Rect): [Tile, Rect][] {
    const area = this.pixelsOf(part)
    return [...this.tiles.values()].flatMap((tile) => {
      const own = this.areaOf(tile)
      return intersects(area, own) ? [[tile, { ...area, x: area.x - own.x, y: area.y - own.y }]] : []
    })
  }

  /** Draws what a part of the layer lacks. False when time runs out. */
  fill(part: Rect, until: number): boolean {
    for (const place of this.places(part)) {
      const tile = this.tileAt(place)
      if (tile && !tile.isStale) continue
      if (performance.now() > until) return false
      this.draw(tile ?? this.add(place))
    }
    return true
  }

  /** Has the sheet below ready in a part of the layer, for changes above it. False when time runs out. */
  prepare(part: Rect, until: number): boolean {
    for (const place of this.places(part)) {
      const tile = this.tileAt(place)
      if (!tile?.lacksGround) continue
      if (performance.now() > until) return false
      tile.prepare(this.painterOf(tile))
    }
    return true
  }

  /** Forgets the tiles outside of a part of the layer. */
  keep(part: Rect): void {
    const area = mapRect(this.toPixels, part)
    for (const tile of this.tiles.values()) if (!intersects(this.areaOf(tile), area)) this.drop(tile)
  }

  /** Keeps just the tiles that show a part of the layer, and tells what they show together. */
  trim(part: Rect): Rect {
    this.fill(part, Number.POSITIVE_INFINITY)
    const wanted = new Set([...this.places(part)].map((place) => this.tileAt(place)))
    let all: Rect | null = null
    for (const tile of this.tiles.values()) {
      const area = this.areaOf(tile)
      if (!wanted.has(tile)) this.drop(tile)
      else all = all ? union(all, area) : area
    }
    return mapRect(invert(this.toPixels), all ?? { x: 0, y: 0, width: 0, height: 0 })
  }

  remove(): void {
    for (const tile of this.tiles.values()) this.drop(tile)
    this.element.remove()
  }

  private *places(part: Rect): Generator<TilePlace> {
    const { x, y, width, height } = mapRect(this.toPixels, part)
    if (!width || !height) return
    const { size } = this
    for (let row = Math.floor(y / size.height); row * size.height < y + height; row++) {
      for (let column = Math.floor(x / size.width); column * size.width < x + width; column++) yield { column, row }
    }
  }

  private tileAt({ column, row }: TilePlace): Tile | undefined {
    return this.tiles.get(`${column} ${row}`)
  }

  private areaOf({ place: { column, row } }: Tile): Rect {
    const { width, height } = this.size
    return { x: column * width, y: row * height, width, height }
  }

  private add(place: TilePlace): Tile {
    const { size, ratio } = this
    const tile = this.spare.pop() ?? new Tile(size)
    tile.reuse(place)
    this.tiles.set(`${place.column} ${place.row}`, tile)
    const { canvas } = tile.print
    Object.assign(canvas.style, { width: `${size.width / ratio}px`, height: `${size.height / ratio}px` })
    this.place(canvas, this.areaOf(tile))
    if (canvas.parentElement !== this.element) this.element.prepend(canvas)
    return tile
  }

  private drop(tile: Tile): void {
    const { column, row } = tile.place
    this.tiles.delete(`${column} ${row}`)
    const { canvas } = tile.print
    if (this.spare.length === MOST_SPARE) {
      canvas.remove()
      return
    }
    this.spare.push(tile)
    // Taken off the page, it would lose its memory.
    canvas.style.transform = 'scale(0)'
  }

  private draw(tile: Tile): void {
    tile.draw(this.painterOf(tile))
  }

  private painterOf(tile: Tile, paint = this.paint): PaintSheet {
    const matrix = this.pixelsFrom(this.areaOf(tile))
    const back = invert(matrix)
    return (ctx, area, sheet) => paint(ctx, matrix, mapRect(back, area), sheet)
  }
}
