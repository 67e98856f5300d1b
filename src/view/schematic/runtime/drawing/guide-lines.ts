import { type CanvasApp, Group, mapPoint, type Point, Polyline } from '#view/canvas/index.ts'

const STROKE = '#9AA5B3'
/** Terminals within this distance stand in one row. */
const ROW = 4
const MOST_OF_AN_AXIS = 6

/** Through these places of the sheet run upright and level guides. */
export interface Guides {
  xs: readonly number[]
  ys: readonly number[]
}

/** The rows and columns in which most of the places lie. */
export const guidesThrough = (places: readonly Point[]): Guides => ({
  xs: rowsOf(places.map(({ x }) => x)),
  ys: rowsOf(places.map(({ y }) => y)),
})

function rowsOf(values: readonly number[]): number[] {
  const rows = new Map<number, number[]>()
  for (const value of values) {
    const row = Math.round(value / ROW)
    rows.set(row, [...(rows.get(row) ?? []), value])
  }
  return [...rows.values()]
    .map((row) => ({ at: row.reduce((sum, value) => sum + value, 0) / row.length, count: row.length }))
    .sort((a, b) => b.count - a.count || a.at - b.at)
    .slice(0, MOST_OF_AN_AXIS)
    .map(({ at }) => at)
}

/** Thin dashed lines across the view, by which a finger lines terminals up. */
export class GuideLineLayer {
  private readonly app: CanvasApp
  private readonly group = new Group({ loose: true, visible: false, hittable: false, order: 999 })
  private readonly lines: Polyline[] = []

  constructor(app: CanvasApp) {
    this.app = app
    app.overlay.add(this.group)
  }

  /** `offset`: by how much what they run through has been moved. */
  show({ xs, ys }: Guides, offset: Point = { x: 0, y: 0 }) {
    const { scene, size } = this.app
    const ways = [
      ...xs.map((x) => {
        const at = mapPoint(scene.matrix, { x: x + offset.x, y: 0 }).x
        return [at, 0, at, size.height]
      }),
      ...ys.map((y) => {
        const at = mapPoint(scene.matrix, { x: 0, y: y + offset.y }).y
        return [0, at, size.width, at]
      }),
    ]
    while (this.lines.length < ways.length) {
      const line = new Polyline({ stroke: STROKE, strokeWidth: 1, dash: [5, 5] })
      this.lines.push(line)
      this.group.add(line)
    }
    this.lines.forEach((line, i) => {
      line.visible = i < ways.length
      if (ways[i]) line.points = ways[i]
    })
    this.group.visible = true
  }

  showCrosshair = ({ x, y }: Point) => this.show({ xs: [x], ys: [y] })

  hide() {
    this.group.visible = false
  }
}
