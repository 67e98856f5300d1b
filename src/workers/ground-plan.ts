import { type Cell, isCell, type ObstacleItem, type PathQuery } from './protocol.ts'

/** What a wire finds on a cell, as bits. */
export const DEVICE = 1
/** In the way of wires that run across, and of those that run up or down. */
export const SCREW = 2
export const SCREW_UPRIGHT = 256
export const CAPTION = 4
/** Wires of other nets, across and upright; a corner is both. */
export const LEVEL = 8
export const UPRIGHT = 16
/** In front of a terminal, where its wire leaves. */
export const ROOM = 32
/** The device around the wire's own pin: it may leave straight over it, but a turn there would cover letters. */
export const OWN_DEVICE = 64
/** Further out than one track around all devices. */
export const OUTSIDE = 128
/** All of them together are less than this. */
export const FLAGS = 512

/** Room for wires around everything else, in cells. */
const MARGIN = 40
/** A panel of 100 devices has 50,000 cells. Whoever scatters them over more than this gets plain ways. */
const LARGEST = 1_000_000

/** The whole panel, cell by cell and row by row. */
export interface GroundMap {
  left: number
  top: number
  width: number
  height: number
  flags: Uint16Array
}

/**
 * A wire runs down the middle of its cells but ends in its screw, beside the middle. So far apart, in cells, two of them
 * reach theirs side by side through the same cells.
 */
const APART = 0.5
/** Terminals so many cells further on may belong to the same device. */
const NEAR = 6

/** A wire's cells by their place on the map: doubled, and one more where it runs upright. */
type Track = Int32Array

/**
 * Everything on the panel, and a map of it by which ways are judged. Wires come and go on the map; when anything else
 * changes it is drawn anew.
 */
export class GroundPlan {
  private readonly things = new Map<string, ObstacleItem>()
  private readonly routes = new Map<string, ObstacleItem>()
  /** None for a panel that is too large. */
  private map: GroundMap | null | undefined
  private readonly tracks = new Map<string, Track>()
  /** The screws in each cell. */
  private readonly screws = new Map<number, Cell[]>()
  /** How many wires run across each cell, and how many upright. */
  private wires = new Uint16Array(0)

  /** Without a name an item only repeats a part of what is known. */
  add(item: ObstacleItem) {
    const { lineId, key } = item
    if (lineId !== undefined) {
      this.forget(lineId)
      this.routes.set(lineId, item)
      if (this.map && !this.enter(this.map, lineId, item)) this.map = undefined
    } else if (key !== undefined) {
      this.things.set(key, item)
      this.map = undefined
    }
  }

  remove({ lineId, key }: ObstacleItem) {
    if (lineId !== undefined) this.forget(lineId)
    if (key !== undefined && this.things.delete(key)) this.map = undefined
  }

  clear() {
    this.things.clear()
    this.routes.clear()
    this.tracks.clear()
    this.map = undefined
  }

  /** Shows the map as this wire sees it: without its own net, and with its own pins free. */
  show<Answer>({ lineId, start, end, exemptCells, net = [] }: PathQuery, look: (map: GroundMap) => Answer) {
    if (this.map === undefined) this.map = this.draw()
    const { map } = this
    if (!map || indexIn(map, start) < 0 || indexIn(map, end) < 0) return null
    const { flags } = map
    const own = new Set([...net, lineId])
    const hidden = Array.from(own, (id) => this.tracks.get(id)).filter((track) => !!track)
    hidden.push(...this.findBeside(map, [start, end], own))
    for (const track of hidden) this.count(map, track, -1)
    const ends = [...exemptCells, start, end].map((cell) => indexIn(map, cell)).filter((at) => at >= 0)
    const passed = [start, end].flatMap((cell) => this.findPassed(map, cell))
    const before = [...ends, ...passed.map(({ at }) => at)].map((at) => [at, flags[at]!] as const)
    for (const at of ends) if (flags[at]! & DEVICE) flags[at] = (flags[at]! & ~DEVICE) | OWN_DEVICE
    for (const at of ends.slice(-2)) flags[at]! &= ~(SCREW | SCREW_UPRIGHT)
    for (const { at, flag } of passed) flags[at]! &= ~flag
    const answer = look(map)
    for (const [at, flag] of before) flags[at] = flag
    for (const track of hidden) this.count(map, track, 1)
    return answer
  }

  /** None where two share a cell: nobody knows which of them is meant. */
  private screwIn(map: GroundMap, cell: Cell): Cell | undefined {
    const screws = this.screws.get(indexIn(map, cell)) ?? []
    return screws.length === 1 ? screws[0] : undefined
  }

  /** Last stretches of other wires, beside which there is room for the one that ends in these cells. */
  private findBeside(map: GroundMap, ends: readonly Cell[], own: ReadonlySet<string>): Track[] {
    const found: Track[] = []
    for (const [lineId, { cells, startPoint, endPoint }] of this.routes) {
      if (own.has(lineId)) continue
      const places = new Set<number>()
      for (const end of [startPoint, endPoint]) {
        const d = end && ends.map((cell) => this.wayBeside(map, cell, end)).find((way) => way !== null)
        if (d === undefined || d === null) continue
        const way = end === startPoint ? cells : cells.toReversed()
        for (const cell of way) {
          if (!('d' in cell) || cell.d !== d) break
          places.add(2 * indexIn(map, cell) + d)
        }
      }
      if (places.size > 0) found.push(Int32Array.from(places))
    }
    return found
  }

  /** Whether wires come to two screws side by side: across, or upright. */
  private wayBeside(map: GroundMap, cell: Cell, other: Cell): 0 | 1 | null {
    const d = cell.x === other.x ? 1 : cell.y === other.y ? 0 : null
    if (d === null || Math.abs(cell.x - other.x) + Math.abs(cell.y - other.y) > NEAR) return null
    const [screw, beside] = [this.screwIn(map, cell), this.screwIn(map, other)]
    if (!screw || !beside) return null
    return Math.abs(d ? beside.x - screw.x : beside.y - screw.y) < APART ? null : d
  }

  /** Screws of others that a wire passes by on its last stretch to this cell, above or below it or at its sides. */
  private findPassed(map: GroundMap, cell: Cell): { at: number; flag: number }[] {
    const screw = this.screwIn(map, cell)
    if (!screw) return []
    const found: { at: number; flag: number }[] = []
    for (let by = -NEAR; by <= NEAR; by++) {
      const [above, beside] = [indexIn(map, { x: cell.x, y: cell.y + by }), indexIn(map, { x: cell.x + by, y: cell.y })]
      const isClear = (at: number, side: 'x' | 'y') =>
        this.screws.get(at)?.every((other) => Math.abs(other[side] - screw[side]) >= APART)
      if (isClear(above, 'x')) found.push({ at: above, flag: SCREW_UPRIGHT })
      if (isClear(beside, 'y')) found.push({ at: beside, flag: SCREW })
    }
    return found
  }

  private forget(lineId: string) {
    const track = this.tracks.get(lineId)
    if (track && this.map) this.count(this.map, track, -1)
    this.tracks.delete(lineId)
    this.routes.delete(lineId)
  }

  /** False for a wire that leaves the map. */
  private enter(map: GroundMap, lineId: string, { cells }: ObstacleItem): boolean {
    const track = Int32Array.from(cells, (cell) => 2 * indexIn(map, cell) + ('d' in cell ? cell.d : 0))
    if (track.some((place) => place < 0)) return false
    this.tracks.set(lineId, track)
    this.count(map, track, 1)
    return true
  }

  private count({ flags }: GroundMap, track: Track, by: 1 | -1) {
    const { wires } = this
    for (const place of track) {
      wires[place]! += by
      const bit = place & 1 ? UPRIGHT : LEVEL
      if (wires[place]) flags[place >> 1]! |= bit
      else flags[place >> 1]! &= ~bit
    }
  }

  private draw(): GroundMap | null {
    const things = [...this.things.values()]
    const devices = boundsOf(things.filter(({ isCaption }) => !isCaption))
    const all = boundsOf([...things, ...this.routes.values()])
    const [left, top] = [all.left - MARGIN, all.top - MARGIN]
    const width = all.right + MARGIN + 1 - left
    const height = all.bottom + MARGIN + 1 - top
    if (!(width * height <= LARGEST)) return null
    const flags = new Uint16Array(width * height).fill(OUTSIDE)
    const map = { left, top, width, height, flags }
    this.screws.clear()
    for (let y = devices.top - 1; y <= devices.bottom + 1; y++) {
      const row = (y - top) * width - left
      flags.fill(0, row + devices.left - 1, row + devices.right + 2)
    }
    for (const { cells, isCaption, isPin, screw } of things) {
      const kind = isCaption ? CAPTION : isPin ? ROOM : DEVICE
      for (const cell of cells) flags[indexIn(map, cell)]! |= kind
      if (!screw) continue
      const at = indexIn(map, { x: Math.floor(screw.x), y: Math.floor(screw.y) })
      flags[at]! |= SCREW | SCREW_UPRIGHT
      this.screws.set(at, [...(this.screws.get(at) ?? []), screw])
    }
    this.wires = new Uint16Array(2 * flags.length)
    this.tracks.clear()
    for (const [lineId, route] of this.routes) this.enter(map, lineId, route)
    return map
  }
}

/** Below 0 for a cell that isn't on the map. */
export function indexIn({ left, top, width, height }: Omit<GroundMap, 'flags'>, { x, y }: Cell): number {
  const [column, row] = [x - left, y - top]
  return column >= 0 && row >= 0 && column < width && row < height ? row * width + column : -1
}

function boundsOf(items: readonly ObstacleItem[]) {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (const { cells } of items)
    for (const cell of cells) {
      if (!isCell(cell)) continue
      bounds.left = Math.min(bounds.left, cell.x)
      bounds.top = Math.min(bounds.top, cell.y)
      bounds.right = Math.max(bounds.right, cell.x)
      bounds.bottom = Math.max(bounds.bottom, cell.y)
    }
  return bounds
}
