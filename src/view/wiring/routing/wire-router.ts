import { areaOf, inflate } from '#view/canvas/index.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { MARKING } from '#view/wiring/wires/potentials.ts'
import { PathWorkerClient, type PathWorkerClientOptions } from '#workers/path-worker-client.ts'
import { type Cell, isCell, type ObstacleItem } from '#workers/protocol.ts'
import { CELL, cellOf, cellsIn, expandPolyline, inCells, pinCells, routeLength } from './grid.ts'
import type { Joined, Obstacle, Route, Router } from './route.ts'
import { WireSegmentIndex } from './segment-index.ts'
import { directOrthogonalPath } from './wire-path.ts'
import { buildEndpointDecoratedPath } from './wire-shape.ts'

export interface WireRouterOptions extends PathWorkerClientOptions {
  /** Paths cross from the worker as plain numbers: HarmonyOS loses lists of objects. */
  isOh?: boolean
}

/** Cells from a route within which there is no cell but its own. */
const OWN_CELL = 0.99
/**
 * Routes are kept cell by cell, here and in the worker. All of a panel's together may be so long, many times more than
 * hands draw: what a hostile scene holds beyond that is in nobody's way.
 */
const MOST_ROUTE_CELLS = 300_000

/**
 * Lets a worker find the wires' ways. Nobody has to wait until the worker confirms an obstacle: it handles messages in
 * the order sent. A worker that fails costs wires their detours, never a load or an edit.
 */
export class WireRouter implements Router {
  private readonly client: PathWorkerClient
  private readonly isOh: boolean
  private readonly gridIndex = new WireSegmentIndex()
  /** How many cells the route of each wire passes. */
  private readonly routeLengths = new Map<string, number>()
  private routeCells = 0

  constructor({ isOh = false, ...options }: WireRouterOptions) {
    this.client = new PathWorkerClient(options)
    this.isOh = isOh
  }

  async getPathPoint(wireId: string, from: Point, to: Point, ends: readonly Pin[], joined?: Joined): Promise<Route> {
    const start = cellOf(from)
    const end = cellOf(to)
    const exemptCells = ends.flatMap(pinCells)
    let corners: Cell[] = []
    if (isCell(start) && isCell(end))
      corners = await this.client
        .findPath({ lineId: wireId, start, end, isOh: this.isOh, exemptCells, ...joined })
        .catch(() => corners)
    if (corners[0]?.x !== start.x || corners[0].y !== start.y) corners = [start, ...corners]
    // Also a wire that found no way lies in others' way, and is found by a tap.
    if (corners.length < 2) corners = directOrthogonalPath(from, to).map(cellOf)
    return buildEndpointDecoratedPath(from, to, corners)
  }

  async addPathPoint(wireId: string, corners: readonly Cell[]): Promise<void> {
    this.forget([wireId])
    const length = routeLength(corners)
    if (this.routeCells + length > MOST_ROUTE_CELLS) return
    this.routeLengths.set(wireId, length)
    this.routeCells += length
    this.gridIndex.updateLine(wireId, corners)
    this.client.addObstacle(lineKey(wireId), {
      isLine: true,
      isPin: false,
      cells: expandPolyline(corners),
      lineId: wireId,
      startPoint: corners[0],
      endPoint: corners.at(-1),
    })
  }

  async removePathPoint(...wireIds: string[]): Promise<void> {
    this.forget(wireIds)
  }

  wiresAt(point: Point, within = 0): string[] {
    return this.gridIndex.findLinesAtPoint(cellOf(point), OWN_CELL + within / CELL)
  }

  async addObstacle(item: Obstacle | Pin): Promise<void> {
    const obstacles = obstaclesOf(item)
    // Words that it has no longer are in nobody's way.
    if (!obstacles.has(captionKey(item))) this.client.removeObstacles([captionKey(item)])
    this.client.addObstacles(obstacles)
  }

  async removeObstacle(item: Obstacle | Pin): Promise<void> {
    this.client.removeObstacles(obstaclesOf(item).keys())
  }

  async refreshObstacle(devices: Iterable<Obstacle>, sources: Iterable<Pin>): Promise<void> {
    this.reset()
    const obstacles = new Map<string, ObstacleItem>()
    for (const item of [...devices, ...sources]) for (const [key, cells] of obstaclesOf(item)) obstacles.set(key, cells)
    this.client.addObstacles(obstacles)
  }

  reset() {
    this.routeLengths.clear()
    this.routeCells = 0
    this.gridIndex.clearAllLines()
    this.client.clearObstacle()
  }

  destroy() {
    this.client.destroy()
  }

  private forget(wireIds: readonly string[]) {
    const known = [...new Set(wireIds)].filter((id) => this.routeLengths.has(id))
    for (const id of known) {
      this.routeCells -= this.routeLengths.get(id)!
      this.routeLengths.delete(id)
      this.gridIndex.removeLine(id)
    }
    this.client.removeObstacles(known.map(lineKey))
  }
}

/** A wire runs in the middle of its cells: words that reach so little into one stay clear of it. */
const BESIDE_WORDS = 2

/** In square units, far above a heading or a paragraph: larger words, which only a hostile scene has, block nothing. */
const LARGEST_WORDS = 200_000

/** As wide as two letters. */
const markingOf = ({ x, y }: Pin) => ({ x: x + MARKING.x, y: y + MARKING.y, width: 12, height: 15 })

const lineKey = (id: string) => `line-${id}`
const captionKey = ({ id }: Obstacle | Pin) => `caption-${id}`

/** What a device, or a supply, puts in the wires' way: its body and its pins, each under a name of its own. */
function obstaclesOf(item: Obstacle | Pin): Map<string, ObstacleItem> {
  const isSource = 'isOrigin' in item
  const pins = isSource ? [item] : item.pins
  const body = isSource ? pinCells(item) : item.isObstacle ? item.obstacleBoxes().flatMap(cellsIn) : []
  const obstacles = new Map<string, ObstacleItem>()
  if (body.length > 0) obstacles.set(`item-${item.id}`, { isLine: false, isPin: false, cells: body })
  const words = (isSource ? [markingOf(item)] : item.captionBoxes()).filter((box) => areaOf(box) <= LARGEST_WORDS)
  if (words.length > 0)
    obstacles.set(captionKey(item), {
      isLine: false,
      isPin: false,
      isCaption: true,
      cells: words.flatMap((box) => cellsIn(inflate(box, -BESIDE_WORDS))),
    })
  for (const pin of pins)
    obstacles.set(`pin-${pin.id}`, { isLine: false, isPin: true, cells: pinCells(pin), screw: inCells(pin.centre) })
  return obstacles
}
