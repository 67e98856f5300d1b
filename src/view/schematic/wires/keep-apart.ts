import type { Point, SceneJson } from '#view/schematic/model/scene-json.ts'
import type { SchemLine } from './line.ts'
import type { SchemaLineManager, WiredSheet } from './line-manager.ts'
import { footprintOf, runsThrough, type WiredSymbol } from './obstacles.ts'
import { netsOf, touchOf } from './touches.ts'

type Sheet = WiredSheet & { readonly lineManager: SchemaLineManager }

/** Where a line says what isn't so: it looks joined to another net, or to a symbol that it crosses. */
export interface FalseJoint {
  line: SchemLine
  /** A line or a symbol. */
  other: SchemLine | WiredSymbol
  at: Point
}

export function findFalseJoints(sheet: Sheet): FalseJoint[] {
  const lines = [...sheet.lineManager.getAll()]
  return lines.flatMap((line, i) => [
    ...jointsWithLines(sheet, line, lines.slice(i + 1)),
    ...jointsWithSymbols(sheet, line, sheet.symbols.values()),
  ])
}

function jointsWithLines({ lineManager }: Sheet, line: SchemLine, others: Iterable<SchemLine>): FalseJoint[] {
  const course = lineManager.courseOf(line)
  const net = lineManager.netOf(line.startPinId)
  return Array.from(others).flatMap((other) => {
    if (lineManager.netOf(other.startPinId) === net) return []
    const at = touchOf(course, lineManager.courseOf(other))
    return at ? [{ line, other, at }] : []
  })
}

function jointsWithSymbols({ lineManager }: Sheet, line: SchemLine, symbols: Iterable<WiredSymbol>): FalseJoint[] {
  const course = lineManager.courseOf(line)
  const net = lineManager.netOf(line.startPinId)
  return Array.from(symbols).flatMap((symbol) => {
    const { exits } = footprintOf(symbol)
    const touched = symbol.pinList.findIndex(
      ({ id }, i) => lineManager.netOf(id) !== net && exits[i] && touchOf([exits[i].place], course),
    )
    if (touched < 0 && !runsThrough([symbol], course)) return []
    return [{ line, other: symbol, at: exits[touched]?.place ?? course[0]! }]
  })
}

/** So many lines at most look for another way after one edit: a drawing may be too crowded for all. */
const MOST_LED = 16

/**
 * After an edit: leads lines around what they look joined to since then, first those that the edit has changed. What
 * stood like that before stays as its author left it. Between two lines there is time for something else, but not for
 * another edit.
 */
export function* keepApart(sheet: Sheet, before: SceneJson): Generator<void, void> {
  const { lineManager, symbols } = sheet
  const { hasMoved, isChanged, hasMovedWhole, parted } = changesSince(sheet, before)
  const lines = [...lineManager.getAll()].filter((line) => !lineManager.isWaiting(line))
  const changed = lines.filter(isChanged)
  const isNew = new Set(changed)
  const standing = lines.filter((line) => !isNew.has(line))
  const moved = [...symbols.values()].filter(hasMoved)
  let left = MOST_LED
  const lead = (line: SchemLine, isFree: boolean) => {
    if (left-- > 0) lineManager.leadAround(line, isFree)
  }
  const isFalse = (line: SchemLine) =>
    jointsWithLines(sheet, line, lines).length > 0 || jointsWithSymbols(sheet, line, symbols.values()).length > 0

  const meetsMoved = (line: SchemLine) => jointsWithSymbols(sheet, line, moved).length > 0

  // Lines that moved along as they were keep their form, unless something is still in their way when all others that
  // must give way have done so.
  const stretched = changed.filter((line) => !hasMovedWhole(line))
  const first = stretched.length < changed.length ? [...stretched, ...standing] : []
  // What one line gives way to may stand elsewhere after the next one has.
  for (const isFree of [false, true])
    for (const line of first) {
      if (isNew.has(line) ? isFalse(line) : meetsMoved(line)) lead(line, isFree)
      yield
    }
  for (const isFree of [false, true]) {
    for (const line of changed) {
      if (isFalse(line)) lead(line, isFree)
      yield
    }
    for (const line of standing) {
      if (meetsMoved(line) || jointsWithLines(sheet, line, changed).length > 0) lead(line, isFree)
      yield
    }
  }
  for (const net of parted)
    for (const [i, line] of net.entries()) {
      if (jointsWithLines(sheet, line, net.slice(i + 1)).length > 0) lead(line, false)
      yield
    }
}

function changesSince({ symbols, pinManager, lineManager }: Sheet, before: SceneJson) {
  const oldLines = new Map(before.lines.map((record) => [record.id, record]))
  const oldSymbols = new Map(before.symbols.map((record) => [record.id, record]))
  const hasMoved = (symbol: WiredSymbol | undefined) => {
    const old = symbol && oldSymbols.get(symbol.id)
    return !old || old.x !== symbol.x || old.y !== symbol.y || (old.rotation ?? 0) !== (symbol.rotation ?? 0)
  }
  const symbolOf = (pinId: string) => symbols.get(pinManager.get(pinId)?.symbolId ?? '')
  const isChanged = (line: SchemLine) =>
    lineManager.serializeLine(line) !== oldLines.get(line.id) ||
    hasMoved(symbolOf(line.startPinId)) ||
    hasMoved(symbolOf(line.endPinId))

  const hasMovedWhole = (line: SchemLine) =>
    oldLines.has(line.id) && [line.startPinId, line.endPinId].every((pinId) => hasMoved(symbolOf(pinId)))

  // Lines of one net may share a way. Where one is gone, the others may be of several nets now.
  const oldNet = netsOf(before.lines)
  const gone = before.lines.filter(({ id }) => !lineManager.get(id)).map(({ startPinId }) => oldNet(startPinId))
  const parted = Array.from(new Set(gone), (net) =>
    Array.from(lineManager.getAll()).filter(({ startPinId }) => oldNet(startPinId) === net),
  )
  return { hasMoved, isChanged, hasMovedWhole, parted }
}
