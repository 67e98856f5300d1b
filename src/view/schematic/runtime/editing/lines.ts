import type { Desk } from '#view/schematic/runtime/desk.ts'
import type { LineWork } from '#view/schematic/runtime/line-work.ts'

/** A line, else the chosen one, turns its corners the other way. The bends that a hand has given it stay. */
export function toggleRouteMode(desk: Desk, lineId = desk.selection.line?.id): boolean {
  const { lineManager } = desk.sheet
  const line = lineManager.get(lineId)
  if (!line) return false
  return desk.edits.edit('line.flip', () => {
    line.routeMode = line.routeMode === 'h' ? 'v' : 'h'
    if (line.waypoints) line.waypoints = lineManager.anchorsOf(line).slice(1, -1)
    else line.found = undefined
  })
}

/** A line that a hand has led, else the chosen one, finds its way itself again. */
export function straighten(desk: Desk, lineId = desk.selection.line?.id): boolean {
  const line = desk.sheet.lineManager.get(lineId)
  if (!line?.waypoints) return false
  const done = desk.edits.edit('line.straighten', () => {
    line.waypoints = line.found = undefined
  })
  if (done && desk.selection.line?.id === lineId) hideBends(desk)
  return done
}

/** All lines find their ways anew. Many take long: they are led as in a drawing that has just been opened. */
export function beautifyAll(desk: Desk & { readonly lineWork: LineWork }): boolean {
  const { lineManager } = desk.sheet
  const done = desk.edits.edit('line.beautify', () => {
    for (const line of lineManager.getAll()) {
      line.waypoints = line.found = undefined
      lineManager.letWait(line)
    }
  })
  if (done) {
    desk.lineWork.opened()
    hideBends(desk)
  }
  return done
}

function hideBends({ selection }: Desk) {
  const { target } = selection
  if (target.kind === 'line' && target.canBend) selection.select({ ...target, canBend: false })
}
