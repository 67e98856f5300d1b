import type { Point, SceneJson } from '#view/schematic/model/scene-json.ts'
import type { SchemLine } from './line.ts'
import type { SchemaLineManager, WiredSheet } from './line-manager.ts'
import { runsThrough } from './obstacles.ts'
import { type Drawn, findTouches, netsOf } from './touches.ts'

type Sheet = WiredSheet & { readonly lineManager: SchemaLineManager }

/** Where a line says what isn't so: it looks joined to another net, or to a symbol that it crosses. */
export interface FalseJoint {
  line: SchemLine
  /** A line, a terminal or a symbol. */
  otherId: string
  at: Point
}

export function findFalseJoints({ symbols, pinManager, lineManager }: Sheet): FalseJoint[] {
  const lines = Array.from(lineManager.getAll(), (line) => ({ line, course: lineManager.courseOf(line) }))
  const drawn: Drawn[] = lines.map(({ line: { id, startPinId }, course }) => {
    return { id, net: lineManager.netOf(startPinId), course }
  })
  for (const pin of pinManager.pinMap.values()) {
    const place = lineManager.placeOf(pin)
    if (place) drawn.push({ id: pin.id, net: lineManager.netOf(pin.id), course: [place] })
  }
  const touches = findTouches(drawn).flatMap(({ id, otherId, at }) =>
    [
      { line: lineManager.get(id), otherId, at },
      { line: lineManager.get(otherId), otherId: id, at },
    ].filter((joint): joint is FalseJoint => joint.line !== undefined),
  )
  const crossings = lines.flatMap(({ line, course }) =>
    [...symbols.values()]
      .filter((symbol) => runsThrough([symbol], course))
      .map(({ id }) => ({ line, otherId: id, at: course[0]! })),
  )
  return [...touches, ...crossings]
}

/** What one line gives way to may stand elsewhere after the next one has. */
const MOST_TRIES = 3
/** A line that the edit has left alone gives way after two tries of the others. */
const STANDS = 3

/**
 * After an edit: leads lines around what they look joined to since then, first those that the edit has changed. What
 * stood like that before stays as its author left it.
 */
export function keepApart(sheet: Sheet, before: SceneJson) {
  const tries = new Map<SchemLine, number>()
  const triesOf = ({ line }: FalseJoint) => tries.get(line) ?? 0
  let changes: ReturnType<typeof changesSince> | undefined
  for (;;) {
    const joints = findFalseJoints(sheet).filter((joint) => triesOf(joint) < MOST_TRIES)
    if (joints.length === 0) return
    changes ??= changesSince(sheet, before)
    const { isChanged, wereJoined } = changes
    const turnOf = (joint: FalseJoint) => 2 * triesOf(joint) + (isChanged(joint.line.id) ? 0 : STANDS)
    const [next] = joints
      .filter(({ line, otherId }) => isChanged(line.id) || isChanged(otherId) || wereJoined(line.id, otherId))
      .sort((a, b) => turnOf(a) - turnOf(b))
    if (!next) return
    tries.set(next.line, triesOf(next) + 1)
    sheet.lineManager.leadAround(next.line, triesOf(next) > 1)
  }
}

function changesSince({ symbols, pinManager, lineManager }: Sheet, before: SceneJson) {
  const oldLines = new Map(before.lines.map((record) => [record.id, record]))
  const oldSymbols = new Map(before.symbols.map((record) => [record.id, record]))
  const oldNet = netsOf(before.lines)
  const netBefore = (id: string) => oldNet(oldLines.get(id)?.startPinId ?? id)
  /** Of a symbol, or of the one that a terminal belongs to. */
  const hasMoved = (id: string) => {
    const symbol = symbols.get(pinManager.get(id)?.symbolId ?? id)
    const old = symbol && oldSymbols.get(symbol.id)
    return !old || old.x !== symbol.x || old.y !== symbol.y || (old.rotation ?? 0) !== (symbol.rotation ?? 0)
  }
  return {
    isChanged(id: string): boolean {
      const line = lineManager.get(id)
      if (!line) return hasMoved(id)
      const { startPinId, endPinId } = line
      return lineManager.serializeLine(line) !== oldLines.get(id) || hasMoved(startPinId) || hasMoved(endPinId)
    },
    /** Lines of one net may share a way; a line between them is gone. */
    wereJoined: (id: string, otherId: string) => netBefore(id) === netBefore(otherId),
  }
}
