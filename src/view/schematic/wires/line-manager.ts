import { distanceToSegment } from '#view/canvas/index.ts'
import { shortId } from '#view/frame/ids.ts'
import type { PinManager, SchemPin } from '#view/schematic/model/pins.ts'
import type { LineRecord, Point } from '#view/schematic/model/scene-json.ts'
import { type Anchors, ensureOrthPoints, guessRouteMode, pointEquals, renderedAnchors } from './anchors.ts'
import { type Crossings, lineCrossings, type Wire } from './crossings.ts'
import { SchemLine } from './line.ts'
import { type Exit, footprintOf, type WiredSymbol } from './obstacles.ts'
import type { ObstacleBox } from './route.ts'
import { findGridRoute } from './router.ts'
import { netsOf } from './touches.ts'

export interface WiredSheet {
  readonly symbols: ReadonlyMap<string, WiredSymbol>
  readonly pinManager: PinManager
}

/** What a new line may be told; else it finds its way itself. */
export type LineOptions = Omit<LineRecord, 'id' | 'startPinId' | 'endPinId'>

/** A line's course, good as long as what it was made of stays the same. */
interface Laid {
  of: readonly unknown[]
  course: readonly Point[]
}

/**
 * The lines of a sheet. Nothing tells a line that its terminals have moved: its way is looked for when somebody asks and
 * the last one found no longer fits.
 */
export class SchemaLineManager {
  /** In the order in which they came. */
  readonly lineMap = new Map<string, SchemLine>()
  private readonly sheet: WiredSheet
  private readonly findRoute: typeof findGridRoute
  private readonly records = new WeakMap<SchemLine, { course: readonly Point[]; record: LineRecord }>()
  private readonly bent = new WeakMap<SchemLine, Laid>()
  private readonly drawn = new WeakMap<SchemLine, Laid>()
  /** Stored without a way that fits. Each runs the shortest way until somebody has the time to find it a better one. */
  private readonly waiting = new Set<SchemLine>()
  /** Their symbol was carried off, and they hang as they have followed it until somebody has the time to lead them. */
  private readonly hanging = new Map<SchemLine, readonly Point[]>()
  /** Until a line comes or goes. */
  private nets: ((pinId: string) => string) | undefined

  constructor(sheet: WiredSheet, findRoute = findGridRoute) {
    this.sheet = sheet
    this.findRoute = findRoute
  }

  get = (id: string | undefined) => (id === undefined ? undefined : this.lineMap.get(id))
  getAll = (): Iterable<SchemLine> => this.lineMap.values()

  /** None when one of the terminals isn't there. */
  createLine(startPinId: string, endPinId: string, options: LineOptions = {}): SchemLine | undefined {
    return this.addLine({ ...options, id: shortId(), startPinId, endPinId })
  }

  /** Brings a stored line back, or to what the record says. */
  addLine(record: LineRecord): SchemLine | undefined {
    const [start, end] = [this.endAt(record.startPinId), this.endAt(record.endPinId)]
    if (!start || !end) return undefined
    const line = new SchemLine(record, guessRouteMode(start.onGrid, end.onGrid))
    this.lineMap.set(line.id, line)
    this.nets = undefined
    for (const pinId of [line.startPinId, line.endPinId]) this.sheet.pinManager.get(pinId)!.addLine(line.id)
    return line
  }

  /** Puts the search for its way off, if it needs one. `known`: a way that it had before. */
  letWait(line: SchemLine, known?: Anchors) {
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    if (line.waypoints || !start || !end) return
    const way = [line.found, known].find(
      (way) => way && pointEquals(way[0], start.onGrid) && pointEquals(way.at(-1), end.onGrid),
    )
    line.found = way
    if (!way) this.waiting.add(line)
  }

  /** Puts the search for its new way off, if it needs one. */
  letHang(line: SchemLine, course: readonly Point[]) {
    if (!line.waypoints && !line.found && !this.waiting.has(line)) this.hanging.set(line, course)
  }

  get isAnyHanging(): boolean {
    return this.hanging.size > 0
  }

  /** Finds the way of one that hangs. Says whether there was any. */
  leadHanging(): boolean {
    const [line] = this.hanging.keys()
    if (!line) return false
    this.hanging.delete(line)
    this.anchorsOf(line)
    return true
  }

  isWaiting = (line: SchemLine) => this.waiting.has(line) && !line.waypoints

  /** Finds the way of one that waits. Says whether there was any. */
  leadNext(): boolean {
    const [line] = this.waiting
    if (!line) return false
    this.waiting.delete(line)
    this.anchorsOf(line)
    return true
  }

  removeLine(id: string) {
    const line = this.lineMap.get(id)
    if (!line) return
    for (const pinId of [line.startPinId, line.endPinId]) this.sheet.pinManager.get(pinId)?.removeLine(id)
    this.lineMap.delete(id)
    this.waiting.delete(line)
    this.hanging.delete(line)
    this.nets = undefined
  }

  /** Of terminals that are gone too. */
  clear() {
    this.lineMap.clear()
    this.waiting.clear()
    this.hanging.clear()
    this.nets = undefined
  }

  /** Names the net of a terminal: equal names, joined by lines. */
  netOf(pinId: string): string {
    this.nets ??= netsOf(this.lineMap.values())
    return this.nets(pinId)
  }

  hasLineBetween(a: string, b: string): SchemLine | undefined {
    for (const line of this.lineMap.values()) {
      const { startPinId, endPinId } = line
      if ((startPinId === a && endPinId === b) || (startPinId === b && endPinId === a)) return line
    }
    return undefined
  }

  serialize = (): LineRecord[] => Array.from(this.lineMap.values(), (line) => this.serializeLine(line))

  /** The same object as long as the line stays as it is. */
  serializeLine(line: SchemLine): LineRecord {
    const isLed = !this.isWaiting(line) && !this.hanging.has(line)
    const course = line.waypoints ?? (isLed ? this.anchorsOf(line) : NO_WAY)
    const known = this.records.get(line)
    if (known?.course === course && known.record.routeMode === line.routeMode) return known.record
    const record = recordOf(line, course)
    this.records.set(line, { course, record })
    return record
  }

  /** The middle of a terminal on the sheet. */
  placeOf(pin: SchemPin): Point | undefined {
    const symbol = this.sheet.symbols.get(pin.symbolId)
    return symbol && footprintOf(symbol).exits[pin.pinIndex]?.place
  }

  private endAt(pinId: string): Exit | undefined {
    const pin = this.sheet.pinManager.get(pinId)
    const symbol = pin && this.sheet.symbols.get(pin.symbolId)
    return symbol && footprintOf(symbol).exits[pin.pinIndex]
  }

  /** The line's course on the grid; empty when one of its terminals is gone. */
  anchorsOf(line: SchemLine): Anchors {
    const { found, waypoints, routeMode } = line
    const hung = this.hanging.get(line)
    if (hung) return hung
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    if (!start || !end) return []
    if (waypoints)
      return this.known(this.bent, line, [waypoints, start, end, routeMode], () =>
        ensureOrthPoints([start.onGrid, ...waypoints, end.onGrid], routeMode),
      )
    if (this.waiting.has(line))
      return this.known(this.bent, line, [start, end, routeMode], () =>
        ensureOrthPoints([start.onGrid, end.onGrid], routeMode),
      )
    if (found && pointEquals(found[0], start.onGrid) && pointEquals(found.at(-1), end.onGrid)) return found
    const way = this.search(line, start, end)
    line.isBlocked = way.length < 2
    line.found = ensureOrthPoints([start.onGrid, ...way, end.onGrid], routeMode)
    return line.found
  }

  /** Leads a line around what it mustn't run on, near the way that it has or wherever it likes. */
  leadAround(line: SchemLine, isFree = false) {
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    const way = start && end ? this.search(line, start, end, isFree ? undefined : this.anchorsOf(line)) : []
    if (!start || !end || way.length < 2) return
    const anchors = ensureOrthPoints([start.onGrid, ...way, end.onGrid], line.routeMode)
    if (line.waypoints) line.waypoints = anchors.slice(1, -1)
    else line.found = anchors
  }

  private search(line: SchemLine, start: Exit, end: Exit, hand?: Anchors): Point[] {
    const net = this.netOf(line.startPinId)
    const foreign: Anchors[] = []
    const doorsteps: Point[] = []
    for (const other of this.lineMap.values()) {
      if (this.netOf(other.startPinId) === net) continue
      const course = other.waypoints ? this.anchorsOf(other) : other.found
      if (course) foreign.push(course)
    }
    const obstacles: ObstacleBox[] = []
    const texts: ObstacleBox[] = []
    for (const symbol of this.sheet.symbols.values()) {
      const { obstacle, text, exits } = footprintOf(symbol)
      if (obstacle) obstacles.push(obstacle)
      if (text) texts.push(text)
      exits.forEach(({ onGrid, approach }, i) => {
        const pin = symbol.pinList[i]
        if (!pin || this.netOf(pin.id) === net) return
        foreign.push([onGrid])
        doorsteps.push(approach)
      })
    }
    return this.findRoute({
      start: start.approach,
      end: end.approach,
      terminals: [start.onGrid, end.onGrid],
      routeMode: line.routeMode,
      obstacles,
      texts,
      foreign,
      doorsteps,
      hand,
    })
  }

  /** Its lines look for a new way when a symbol has moved. */
  reroute(symbol: WiredSymbol) {
    for (const pin of symbol.pinList) for (const id of pin.lines) this.lineMap.get(id)!.found = undefined
  }

  /** As it is drawn, from terminal to terminal. */
  courseOf(line: SchemLine): readonly Point[] {
    const hung = this.hanging.get(line)
    if (hung) return hung
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    if (!start || !end) return []
    const anchors = this.anchorsOf(line)
    return this.known(this.drawn, line, [anchors, start, end], () => renderedAnchors(anchors, start.place, end.place))
  }

  /** What tells joints from crossings, on each line that has its way. */
  crossings(): Map<string, Crossings> {
    const wireOf = (line: SchemLine): Wire => ({ net: this.netOf(line.startPinId), course: this.courseOf(line) })
    const led = [...this.lineMap.values()].filter((line) => !this.isWaiting(line))
    return lineCrossings(new Map(led.map((line) => [line.id, wireOf(line)])), this.leads())
  }

  /** Where wires go on inside the symbols at which they end. */
  private *leads(): Generator<Wire> {
    for (const symbol of this.sheet.symbols.values())
      for (const [i, { place, onGrid, approach }] of footprintOf(symbol).exits.entries()) {
        const pin = symbol.pinList[i]
        if (!pin || pin.lines.length < 2) continue
        const inside = { x: place.x + Math.sign(onGrid.x - approach.x), y: place.y + Math.sign(onGrid.y - approach.y) }
        yield { net: this.netOf(pin.id), course: [place, inside] }
      }
  }

  private known(laid: WeakMap<SchemLine, Laid>, line: SchemLine, of: readonly unknown[], lay: () => readonly Point[]) {
    const last = laid.get(line)
    if (last?.of.every((value, i) => value === of[i])) return last.course
    const course = lay()
    laid.set(line, { of, course })
    return course
  }

  /** The lines within reach of a place, the nearest first. */
  linesNear(point: Point, reach: number): SchemLine[] {
    return Array.from(this.lineMap.values(), (line) => ({ line, far: distanceTo(this.courseOf(line), point) }))
      .filter(({ far }) => far <= reach)
      .sort((a, b) => a.far - b.far || (a.line.id < b.line.id ? -1 : 1))
      .map(({ line }) => line)
  }
}

const NO_WAY: Anchors = []

function recordOf({ id, startPinId, endPinId, routeMode, waypoints }: SchemLine, course: readonly Point[]): LineRecord {
  const record = { id, startPinId, endPinId, routeMode }
  if (waypoints) return { ...record, autoRoute: false, waypoints: [...waypoints], displayWaypoints: [] }
  const [displayStart, displayEnd] = [course[0], course.at(-1)]
  if (!displayStart) return { ...record, autoRoute: true, waypoints: [], displayWaypoints: [] }
  return { ...record, autoRoute: true, waypoints: [], displayWaypoints: course.slice(1, -1), displayStart, displayEnd }
}

const distanceTo = (course: readonly Point[], point: Point) =>
  course
    .slice(1)
    .reduce((least, to, i) => Math.min(least, distanceToSegment(point, course[i]!, to)), Number.POSITIVE_INFINITY)
