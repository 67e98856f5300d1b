import { type Cell, isCell, type ObstacleItem, type PathQuery } from './protocol.ts'

/** What a wire finds on a cell, as bits. */
export const DEVICE = 1
export const SCREW = 2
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
export const FLAGS = 256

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
  flags: Uint8Array
}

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
    const ownTracks = Array.from(new Set([...net, lineId]), (id) => this.tracks.get(id)).filter((track) => !!track)
    for (const track of ownTracks) this.count(map, track, -1)
    const ends = [...exemptCells, start, end].map((cell) => indexIn(map, cell)).filter((at) => at >= 0)
    const before = ends.map((at) => flags[at]!)
    for (const at of ends) if (flags[at]! & DEVICE) flags[at] = (flags[at]! & ~DEVICE) | OWN_DEVICE
    for (const at of ends.slice(-2)) flags[at]! &= ~SCREW
    const answer = look(map)
    for (const [i, at] of ends.entries()) flags[at] = before[i]!
    for (const track of ownTracks) this.count(map, track, 1)
    return answer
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
    const flags = new Uint8Array(width * height).fill(OUTSIDE)
    const map = { left, top, width, height, flags }
    for (let y = devices.top - 1; y <= devices.bottom + 1; y++) {
      const row = (y - top) * width - left
      flags.fill(0, row + devices.left - 1, row + devices.right + 2)
    }
    for (const { cells, isCaption, isPin, screw } of things) {
      const kind = isCaption ? CAPTION : isPin ? ROOM : DEVICE
      for (const cell of cells) flags[indexIn(map, cell)]! |= kind
      if (screw) flags[indexIn(map, screw)]! |= SCREW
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
