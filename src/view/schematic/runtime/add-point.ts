import { type CanvasApp, invert, type Matrix, mapPoint, type Point, type Size } from '#view/canvas/index.ts'

export const DEFAULT_POINT: Readonly<Point> = { x: 168, y: 112 }

/** From this width on the symbol picker stands at the right edge, below it at the lower edge. */
const WIDE_WINDOW = 668
const PICKER = { width: 760, widthShare: 0.74, heightShare: 0.64 }
/** However little the picker leaves, symbols come so far from the corner. */
const LEAST = { widthShare: 0.28, width: 180, heightShare: 0.24, height: 140 }
/** A symbol's middle lies so far from its corner. */
const HALF_SYMBOL = 56

/** Where the view lies in its window, px. */
export interface ViewPlace extends Point {
  window: Size
}

/** What the symbol picker leaves of the sheet, from the view's corner on; px. */
export function roomLeft(size: Size, { x, y, window }: ViewPlace): Size {
  const free = { ...size }
  if (window.width >= WIDE_WINDOW) {
    const picker = Math.min(PICKER.width, PICKER.widthShare * window.width)
    free.width = Math.min(size.width, window.width - picker - x)
  } else free.height = Math.min(size.height, window.height * (1 - PICKER.heightShare) - y)
  const width = Math.max(free.width, Math.min(size.width, Math.max(LEAST.widthShare * size.width, LEAST.width)))
  const height = Math.max(free.height, Math.min(size.height, Math.max(LEAST.heightShare * size.height, LEAST.height)))
  return { width, height }
}

/** px at the lower edge, where the page shows what can be done with the selection. */
const TOOLS = 72

export const roomAboveTools = ({ width, height }: Size): Size => ({ width, height: height - TOOLS })

/** Where a new thing goes: in the middle of that room. */
function addPoint({ scene, size }: CanvasApp, place: ViewPlace): Point {
  const { width, height } = roomLeft(size, place)
  const corner = mapPoint(invert(scene.matrix), { x: 0, y: 0 })
  return { x: corner.x + width / scene.scale / 2 - HALF_SYMBOL, y: corner.y + height / scene.scale / 2 }
}

/** The place for new symbols. It stays while several are added, though the view follows each of them. */
export class AddPlace {
  private readonly app: CanvasApp
  private wanted: Point | undefined
  private shown: Matrix | undefined

  constructor(app: CanvasApp) {
    this.app = app
  }

  /** `again`: for one more symbol. Whoever has moved the view since the last one wants it where they look now. */
  find(place: ViewPlace, again: boolean): Point {
    const { matrix } = this.app.scene
    const { shown } = this
    const isMoved = matrix.a !== shown?.a || matrix.e !== shown.e || matrix.f !== shown.f
    if (!again || isMoved || !this.wanted) this.wanted = addPoint(this.app, place)
    this.shown = matrix
    return this.wanted
  }

  /** The view has moved by itself. */
  follow() {
    this.shown = this.app.scene.matrix
  }
}

export const centrePoint = ({ scene, size }: CanvasApp): Point =>
  mapPoint(invert(scene.matrix), { x: size.width / 2, y: size.height / 2 })
