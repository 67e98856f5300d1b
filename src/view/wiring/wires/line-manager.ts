import { shortId } from '#view/frame/ids.ts'
import { pathByHand } from '#view/wiring/routing/manual-path.ts'
import type { Cell, Joined, Route, Router } from '#view/wiring/routing/route.ts'
import {
  buildEndpointDecoratedCanvasPath,
  buildEndpointDecoratedPath,
  normalizeSavedGridPoints,
  storedPath,
} from '#view/wiring/routing/wire-shape.ts'
import { netsOf } from './nets.ts'
import type { Pin, Point } from './pin.ts'
import type { PinManager } from './pin-manager.ts'
import { tangledWith } from './tangles.ts'
import { type StoredWireData, Wire } from './wire.ts'

export interface WireWatcher {
  wireAdded(wire: Wire): void
  wireRemoved(wire: Wire): void
  /** Its route, colour, width, selection or growth changed. */
  wireChanged(wire: Wire): void
}

const DRAWN_TOGETHER = 16

/**
 * Every wire on the panel. The order of the map is the order in which the wires were last joined to their end; scenes
 * store it and the replay follows it.
 */
export class LineManager {
  readonly lineMap = new Map<string, Wire>()
  curSelectedLine: Wire | null = null
  /** While a replay runs, pins neither start wires nor take taps. */
  lockPin = false
  /** The drawing, when there is one. */
  watcher: WireWatcher | null = null

  private readonly pins: PinManager
  private readonly router: Router

  constructor(pins: PinManager, router: Router) {
    this.pins = pins
    this.router = router
  }

  getShape(id: string): Wire | undefined {
    return this.lineMap.get(id)
  }

  /** Joins two pins. The wire has no route yet: `route` searches one, `restoreRoute` takes a stored one. */
  connect(start: Pin, end: Pin, id?: string, stored?: StoredWireData): Wire {
    // A wire at a supply is always stored as starting there.
    const [first, second] = end.isOrigin && !start.isOrigin ? [end, start] : [start, end]
    const wire = new Wire(this.freeId(id), first, second, stored)
    this.lineMap.set(wire.id, wire)
    for (const pin of [first, second]) {
      pin.toConnect(wire.id)
      this.pins.watcher?.pinChanged(pin)
    }
    this.watcher?.wireAdded(wire)
    return wire
  }

  async route(wire: Wire): Promise<void> {
    await this.routeInTurn([wire])
  }

  /** One after the other, each around those before it. A picture takes longer than a search, so they share some. */
  async routeInTurn(wires: readonly Wire[]): Promise<void> {
    await this.inTurn(wires, (wire, net) => this.findRoute(wire, net))
  }

  /** Gives each of these wires, one after the other, a better way among all others if there is one. */
  async improveInTurn(wires: readonly Wire[]): Promise<void> {
    await this.inTurn(wires, async (wire, net) => {
      if (wire.destroyed || wire.manualPoints) return
      const request = ++wire.routeRequest
      const present = wire.gridPoints
      const route = await this.searchRoute(wire, { net, present })
      if (wire.destroyed || request !== wire.routeRequest || isSameWay(route.gridPoints, present)) return
      await this.takeRoute(wire, route, wire.start.centre, wire.end.centre)
    })
  }

  /** Wires that have just come make others hard to follow, or are so themselves: all of those look for a better way. */
  async untangle(wires: readonly Wire[]): Promise<void> {
    const tangled = tangledWith(wires, this.lineMap.values())
    if (tangled.length === 0) return
    const all = [...new Set([...wires, ...tangled])]
    await this.improveInTurn(all)
    for (const wire of all) await this.makeRoom(wire)
  }

  /** The wire takes its way as if those that it is tangled with weren't there, and they go round it, if that parts them. */
  private async makeRoom(wire: Wire): Promise<void> {
    const others = tangledWith([wire], this.lineMap.values())
    const moved = [wire, ...others]
    if (others.length === 0 || moved.some(({ manualPoints }) => manualPoints)) return
    const countTangled = () => tangledWith(moved, this.lineMap.values()).length
    const before = countTangled()
    const ways = moved.map(({ gridPoints, fullPoints, points, sleeves }) => ({
      gridPoints,
      fullPoints,
      points,
      sleeves,
    }))
    void this.router.removePathPoint(...moved.map(({ id }) => id))
    await this.routeInTurn(moved)
    if (countTangled() < before) return
    const requests = moved.map(({ routeRequest }) => routeRequest)
    for (const [at, back] of moved.entries()) {
      // Meanwhile it may have got another way, or be gone.
      if (back.destroyed || back.routeRequest !== requests[at]) continue
      await this.takeRoute(back, ways[at]!, back.start.centre, back.end.centre)
      this.watcher?.wireChanged(back)
    }
  }

  private async inTurn(wires: readonly Wire[], work: (wire: Wire, net: readonly string[]) => Promise<void>) {
    const nets = new Map<Wire, readonly string[]>()
    for (const net of netsOf(this.lineMap.values())) {
      const ids = net.map(({ id }) => id)
      for (const wire of net) nets.set(wire, ids)
    }
    for (let next = 0; next < wires.length; next += DRAWN_TOGETHER) {
      const some = wires.slice(next, next + DRAWN_TOGETHER)
      for (const wire of some) await work(wire, nets.get(wire) ?? [])
      for (const wire of some) this.watcher?.wireChanged(wire)
    }
  }

  /** Finds the wire its way and registers it, unless a newer search or its end overtakes this one. */
  private async findRoute(wire: Wire, net: readonly string[]): Promise<void> {
    if (wire.destroyed) return
    const request = ++wire.routeRequest
    const from = wire.start.centre
    const to = wire.end.centre
    // Its old way is no obstacle to the new one.
    void this.router.removePathPoint(wire.id)
    const { manualPoints } = wire
    const route = manualPoints ? routeByHand(from, to, manualPoints) : await this.searchRoute(wire, { net })
    if (wire.destroyed || request !== wire.routeRequest) return
    await this.takeRoute(wire, route, from, to)
  }

  private searchRoute({ id, start, end }: Wire, joined: Joined): Promise<Route> {
    return this.router.getPathPoint(id, start.centre, end.centre, [start, end], joined)
  }

  /** The way that the wire would take between these places: through the corners that a hand drew, or around everything. */
  async wayOf({ id, start, end, manualPoints }: Wire, from: Point, to: Point): Promise<Route> {
    return manualPoints ? routeByHand(from, to, manualPoints) : this.router.getPathPoint(id, from, to, [start, end])
  }

  /** Takes the corners that a scene stored. Those drawn by hand count as long as the wire still runs through them. */
  async restoreRoute(wire: Wire, corners: readonly Cell[], manualPoints: readonly Point[] | null = null) {
    if (wire.destroyed) return
    const from = wire.start.centre
    const to = wire.end.centre
    const byHand = manualPoints && routeByHand(from, to, manualPoints)
    const isDrawn = byHand && isSameWay(byHand.gridPoints, corners)
    wire.manualPoints = isDrawn ? manualPoints : null
    const inOrder = normalizeSavedGridPoints(from, to, corners)
    await this.takeRoute(wire, isDrawn ? byHand : buildEndpointDecoratedPath(from, to, inOrder), from, to)
    this.watcher?.wireChanged(wire)
  }

  /** Takes the points that an older scene stored, as drawn. */
  async restorePath(wire: Wire, points: readonly Point[]): Promise<void> {
    if (wire.destroyed) return
    const from = wire.start.centre
    const to = wire.end.centre
    await this.takeRoute(wire, storedPath(from, to, points), from, to)
    this.watcher?.wireChanged(wire)
  }

  private async takeRoute(wire: Wire, route: Route, from: Point, to: Point) {
    wire.routeRequest++
    wire.applyRoute(route, from, to)
    await this.router.addPathPoint(wire.id, wire.gridPoints)
  }

  removeLine(id: string) {
    const wire = this.lineMap.get(id)
    if (!wire) return
    wire.destroyed = true
    wire.routeRequest++
    this.lineMap.delete(id)
    if (this.curSelectedLine === wire) this.curSelectedLine = null
    for (const pin of [wire.start, wire.end]) {
      pin.lines = pin.lines.filter((line) => line !== id)
      this.pins.watcher?.pinChanged(pin)
    }
    void this.router.removePathPoint(id)
    this.watcher?.wireRemoved(wire)
  }

  removeAll() {
    const ids = [...this.lineMap.keys()]
    void this.router.removePathPoint(...ids)
    for (const id of ids) this.removeLine(id)
  }

  reset() {
    this.removeAll()
    this.lockPin = false
  }

  /** The wires named come first, in this order. Each pin lists its own in the same order, as current takes them. */
  reorder(ids: readonly string[]) {
    const wires = new Map(this.lineMap)
    this.lineMap.clear()
    for (const id of ids) {
      const wire = wires.get(id)
      if (wire) this.lineMap.set(id, wire)
    }
    for (const [id, wire] of wires) this.lineMap.set(id, wire)
    for (const pin of this.pins.pinList) pin.lines = []
    for (const { id, start, end } of this.lineMap.values()) for (const pin of [start, end]) pin.toConnect(id)
  }

  /** The wire between these two pins, other than the one to skip. Two pins never keep two. */
  checkSameLine(skip: string, a: Pin, b: Pin): Wire | null {
    for (const id of a.lines) {
      const wire = this.lineMap.get(id)
      if (wire && id !== skip && wire.far(a) === b) return wire
    }
    return null
  }

  select(wire: Wire | null) {
    const before = this.curSelectedLine
    if (before === wire) return
    this.curSelectedLine = wire
    for (const touched of [before, wire]) {
      if (!touched) continue
      touched.selected = touched === wire
      this.watcher?.wireChanged(touched)
    }
  }

  private freeId(wanted?: string) {
    if (wanted && !this.lineMap.has(wanted)) return wanted
    let id = shortId()
    while (this.lineMap.has(id)) id = shortId()
    return id
  }
}

const routeByHand = (from: Point, to: Point, corners: readonly Point[]) =>
  buildEndpointDecoratedCanvasPath(from, to, pathByHand(from, to, corners))

const isSameWay = (a: readonly Cell[], b: readonly Cell[]) =>
  a.length === b.length && a.every(({ x, y }, at) => x === b[at]!.x && y === b[at]!.y)

/** Drops corners on a straight line between their neighbours, and repeated ones. */
export function simplifyManualPoints(points: readonly Point[]): Point[] {
  const kept = [...points]
  for (let i = 0; i + 2 < kept.length; ) {
    const [a, b, c] = kept.slice(i, i + 3) as [Point, Point, Point]
    if ((b.y - a.y) * (c.x - b.x) === (c.y - b.y) * (b.x - a.x)) kept.splice(i + 1, 1)
    else i++
  }
  return kept
}
