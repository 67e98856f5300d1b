import type { LineRecord, Point } from '#view/schematic/model/scene-json.ts'
import { snapPoint } from '#view/schematic/model/symbol-shape.ts'
import { type Anchors, ensureOrthPoints } from './anchors.ts'
import type { RouteMode } from './route.ts'

/** A line that joins two terminals. */
export class SchemLine {
  readonly id: string
  readonly startPinId: string
  readonly endPinId: string
  /** Which way it turns first. */
  routeMode: RouteMode
  /** The bends of a line that a hand has led; none where it finds its way itself. */
  waypoints: readonly Point[] | undefined
  /** The way that it found, good as long as both its terminals are at its ends. */
  found: Anchors | undefined
  /** There was no way around the symbols: it runs straight across them. */
  isBlocked = false

  /** `guess`: its route mode if the record has none. */
  constructor(record: LineRecord, guess: RouteMode) {
    const { waypoints, displayWaypoints = [], displayStart, displayEnd } = record
    this.id = record.id
    this.startPinId = record.startPinId
    this.endPinId = record.endPinId
    this.routeMode = record.routeMode === 'h' || record.routeMode === 'v' ? record.routeMode : guess
    if (record.autoRoute === false || waypoints?.length) this.waypoints = (waypoints ?? []).map(snapPoint)
    else if (displayStart && displayEnd)
      this.found = ensureOrthPoints([displayStart, ...displayWaypoints, displayEnd], this.routeMode)
  }
}
