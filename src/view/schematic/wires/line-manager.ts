import { distanceToSegment } from '#view/canvas/index.ts'
import { shortId } from '#view/frame/ids.ts'
import type { PinManager, SchemPin } from '#view/schematic/model/pins.ts'
import type { LineRecord, Point } from '#view/schematic/model/scene-json.ts'
import { pinPlace, snapPoint } from '#view/schematic/model/symbol-shape.ts'
import { type Anchors, ensureOrthPoints, guessRouteMode, pointEquals, renderedAnchors } from './anchors.ts'
import { SchemLine } from './line.ts'
import { approachPoint, obstacleOf, type WiredSymbol } from './obstacles.ts'
import { findGridRoute } from './router.ts'

export interface WiredSheet {
  readonly symbols: ReadonlyMap<string, WiredSymbol>
  readonly pinManager: PinManager
}

/** What a new line may be told; else it finds its way itself. */
export type LineOptions = Omit<LineRecord, 'id' | 'startPinId' | 'endPinId'>

interface End {
  pin: SchemPin
  symbol: WiredSymbol
  place: Point
  onGrid: Point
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
    for (const { pin } of [start, end]) pin.addLine(line.id)
    return line
  }

  removeLine(id: string) {
    const line = this.lineMap.get(id)
    if (!line) return
    for (const pinId of [line.startPinId, line.endPinId]) this.sheet.pinManager.get(pinId)?.removeLine(id)
    this.lineMap.delete(id)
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
    const course = line.waypoints ?? this.anchorsOf(line)
    const known = this.records.get(line)
    if (known?.course === course) return known.record
    const record = recordOf(line, course)
    this.records.set(line, { course, record })
    return record
  }

  /** The middle of a terminal on the sheet. */
  placeOf(pin: SchemPin): Point | undefined {
    const symbol = this.sheet.symbols.get(pin.symbolId)
    return symbol && pinPlace(symbol, pin.pinIndex)
  }

  private endAt(pinId: string): End | undefined {
    const pin = this.sheet.pinManager.get(pinId)
    const symbol = pin && this.sheet.symbols.get(pin.symbolId)
    const place = symbol && pinPlace(symbol, pin.pinIndex)
    return place && { pin, symbol, place, onGrid: snapPoint(place) }
  }

  /** The line's course on the grid; empty when one of its terminals is gone. */
  anchorsOf(line: SchemLine): Anchors {
    const { found, waypoints, routeMode } = line
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    if (!start || !end) return []
    const through = (points: readonly Point[]) => ensureOrthPoints([start.onGrid, ...points, end.onGrid], routeMode)
    if (waypoints) return through(waypoints)
    if (found && pointEquals(found[0], start.onGrid) && pointEquals(found.at(-1), end.onGrid)) return found
    const way = this.findRoute({
      start: approachPoint(start.symbol, start.place, start.onGrid),
      end: approachPoint(end.symbol, end.place, end.onGrid),
      routeMode,
      obstacles: Array.from(this.sheet.symbols.values(), obstacleOf).filter((box) => box !== undefined),
      others: this.apartFrom(line),
    })
    line.isBlocked = way.length < 2
    line.found = through(way)
    return line.found
  }

  /** The courses of lines that end elsewhere. Those at its own terminals may share a way. */
  private apartFrom(line: SchemLine): Anchors[] {
    const ends = [line.startPinId, line.endPinId]
    const others = [...this.lineMap.values()].filter(
      ({ startPinId, endPinId }) => !ends.includes(startPinId) && !ends.includes(endPinId),
    )
    return others.flatMap((other) => (other.waypoints ? [this.anchorsOf(other)] : other.found ? [other.found] : []))
  }

  /** Its lines look for a new way when a symbol has moved. */
  reroute(symbol: WiredSymbol) {
    for (const pin of symbol.pinList) for (const id of pin.lines) this.lineMap.get(id)!.found = undefined
  }

  /** As it is drawn, from terminal to terminal. */
  courseOf(line: SchemLine): Point[] {
    const [start, end] = [this.endAt(line.startPinId), this.endAt(line.endPinId)]
    return start && end ? renderedAnchors(this.anchorsOf(line), start.place, end.place) : []
  }

  /** The lines within reach of a place, the nearest first. */
  linesNear(point: Point, reach: number): SchemLine[] {
    return Array.from(this.lineMap.values(), (line) => ({ line, far: distanceTo(this.courseOf(line), point) }))
      .filter(({ far }) => far <= reach)
      .sort((a, b) => a.far - b.far || (a.line.id < b.line.id ? -1 : 1))
      .map(({ line }) => line)
  }
}

function recordOf({ id, startPinId, endPinId, routeMode, waypoints }: SchemLine, course: readonly Point[]): LineRecord {
  const record = { id, startPinId, endPinId, routeMode }
  if (waypoints) return { ...record, autoRoute: false, waypoints: [...waypoints], displayWaypoints: [] }
  const [displayStart, displayEnd] = [course[0], course.at(-1)]
  return { ...record, autoRoute: true, waypoints: [], displayWaypoints: course.slice(1, -1), displayStart, displayEnd }
}

const distanceTo = (course: readonly Point[], point: Point) =>
  course
    .slice(1)
    .reduce((least, to, i) => Math.min(least, distanceToSegment(point, course[i]!, to)), Number.POSITIVE_INFINITY)
