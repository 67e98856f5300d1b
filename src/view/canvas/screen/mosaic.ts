import type { Matrix, Rect, Size } from '#view/canvas/geometry.ts'
import type { Loop } from '#view/canvas/loop.ts'
import type { Damage } from './damage.ts'
import { follow, snapped } from './picture.ts'
import { Print } from './print.ts'

/** What a drawn sheet looks like: `ratio` pixels of its canvas to each px, drawn with this matrix. */
export interface SheetPicture {
  canvas: HTMLCanvasElement
  matrix: Matrix
  ratio: number
}

/** A sheet that the mosaic may stand in for. */
export interface Sheet {
  /** Null while it shows nothing. */
  readonly picture: SheetPicture | null
  /** Told when the canvas changes: in the damaged places, or as a whole. */
  onDraw: (damage: Damage | null) => void
  cover(covered: boolean): void
}

interface Tile {
  /** px from the container's corner. */
  area: Rect
  print: Print
  /** Of the print. */
  ratio: number
  stale: boolean
}

/** px² of a tile: few tiles are quick to show, small ones quick to make. */
const TILE_AREA = 25_600
const TILE_WIDTH = 200
/** Tile sides are about multiples of this many px: whole pixels at most pixel ratios, also while sheets are rough. */
const STEP = 8
/** px by which prints reach under their neighbours: else the ground shines through between scaled ones. */
const OVERLAP = 1
/** After this time without a new drawing the sheets have settled. */
const SETTLED_MS = 100
/** What a frame can spare for prints: while something moves, and at rest. */
const BUSY_MS = 5
const IDLE_MS = 25
/** When more than this share changes at once, the sheets show themselves quicker. */
const MUCH = 0.5
/** What a finger has just lifted leaves marks all over once, but not in so many frames on end. */
const ON_END = 4

/**
 * Stands in for sheets that have settled: prints of all of them together, piece by piece, made anew where something
 * changes. The browser has less to show, and what moves above them costs nothing below.
 */
export class Mosaic {
  readonly element = document.createElement('div')
  private readonly loop: Loop
  private readonly sheets: readonly Sheet[]
  private tiles: Tile[] = []
  private shown = false
  private madeFor: Matrix | null = null
  private settledAt = 0
  private changesOnEnd = 0
  private wakes = false
  /** Something is moved by a finger. */
  busy = false

  constructor(loop: Loop, sheets: readonly Sheet[]) {
    this.loop = loop
    this.sheets = sheets
    Object.assign(this.element.style, { position: 'absolute', inset: '0', transformOrigin: '0 0', display: 'none' })
    for (const sheet of sheets) sheet.onDraw = (damage) => this.spoil(damage)
  }

  resize({ width, height }: Size): void {
    const columns = Math.max(1, Math.round(width / TILE_WIDTH))
    const across = snapped(Math.ceil(width / columns / STEP) * STEP)
    const down = snapped(Math.floor(TILE_AREA / across / STEP) * STEP)
    this.tiles = []
    for (let y = 0; y < height; y += down) {
      for (let x = 0; x < width; x += across) {
        const print = new Print()
        Object.assign(print.canvas.style, { left: `${x}px`, top: `${y}px` })
        this.tiles.push({ area: { x, y, width: across, height: down }, print, ratio: 0, stale: true })
      }
    }
    this.element.replaceChildren(...this.tiles.map(({ print }) => print.canvas))
    this.hide()
  }

  /** To call after the sheets have been painted; `matrix` is their layer's. */
  paint(matrix: Matrix): void {
    const pictures = this.sheets.map(({ picture }) => picture).filter((picture) => picture !== null)
    const [first] = pictures
    // Sheets that were drawn for different views don't fit together.
    if (!first || pictures.some((picture) => picture.matrix !== first.matrix)) {
      this.hide()
      return
    }
    if (first.matrix !== this.madeFor) {
      this.hide()
      this.madeFor = first.matrix
    }
    if (!this.shown) {
      const wait = this.settledAt - this.loop.now
      if (wait > 0) {
        this.wakeAfter(wait)
        return
      }
      if (!this.makeStale(pictures, this.busy ? BUSY_MS : IDLE_MS)) {
        this.loop.requestPaint()
        return
      }
      this.toggle(true)
    } else this.makeStale(pictures, Number.POSITIVE_INFINITY)
    follow(this.element, first.matrix, matrix)
  }

  /** Makes prints anew for so long. True when none is out of date. */
  private makeStale(pictures: readonly SheetPicture[], ms: number): boolean {
    const until = performance.now() + ms
    // One of them is still rough: it will be drawn once more.
    const ratio = Math.min(...pictures.map((picture) => picture.ratio))
    for (const tile of this.tiles) {
      if (!tile.stale) continue
      if (performance.now() > until) return false
      tile.stale = false
      const { x, y, width, height } = tile.area
      const [across, down] = [Math.round((width + OVERLAP) * ratio), Math.round((height + OVERLAP) * ratio)]
      if (tile.ratio !== ratio) {
        tile.ratio = ratio
        Object.assign(tile.print.canvas.style, { width: `${across / ratio}px`, height: `${down / ratio}px` })
      }
      tile.print.make(across, down, (ctx) => {
        ctx.imageSmoothingEnabled = pictures.some((picture) => picture.ratio !== ratio)
        for (const { canvas, ratio: own } of pictures) {
          const [left, top] = [Math.round(x * own), Math.round(y * own)]
          ctx.drawImage(canvas, left, top, (across * own) / ratio, (down * own) / ratio, 0, 0, across, down)
        }
      })
    }
    return true
  }

  private spoil(damage: Damage | null): void {
    let count = 0
    for (const tile of this.tiles) {
      if (damage && !damage.touches(tile.area)) continue
      tile.stale = true
      count++
    }
    if (count <= this.tiles.length * MUCH) {
      this.changesOnEnd = 0
      return
    }
    this.changesOnEnd++
    if (!this.shown) this.settledAt = this.loop.now + SETTLED_MS
    else if (this.changesOnEnd > (this.busy ? ON_END : 0)) this.hide()
  }

  private hide(): void {
    this.settledAt = this.loop.now + SETTLED_MS
    this.changesOnEnd = 0
    for (const tile of this.tiles) tile.stale = true
    this.toggle(false)
  }

  private toggle(shown: boolean): void {
    if (shown === this.shown) return
    this.shown = shown
    this.element.style.display = shown ? '' : 'none'
    for (const sheet of this.sheets) sheet.cover(shown)
  }

  private wakeAfter(ms: number): void {
    if (this.wakes) return
    this.wakes = true
    this.loop.after(ms, () => {
      this.wakes = false
      this.loop.requestPaint()
    })
  }
}
