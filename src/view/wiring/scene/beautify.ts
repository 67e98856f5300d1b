import { inflate, intersects, type Rect } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { CELL } from '#view/wiring/routing/grid.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** By where its pins are now: a device may just have moved. */
const distance = ({ start: { centre: a }, end: { centre: b } }: Wire) => Math.abs(a.x - b.x) + Math.abs(a.y - b.y)
const rightmost = ({ start, end }: Wire) => Math.max(start.centre.x, end.centre.x)

/** Short wires take the direct ways; of equal ones the one further to the right goes first. */
const shortestFirst = (wires: Iterable<Wire>): Wire[] =>
  [...wires].sort((a, b) => distance(a) - distance(b) || rightmost(b) - rightmost(a))

/** Gives the wires at a device that came or moved a fresh way, and those that it now stands on. */
export async function routeWiresOf(panel: Panel, device: Sprite): Promise<void> {
  const { lines } = panel
  const ids = device.pins.flatMap((pin) => pin.lines)
  const own = ids.map((id) => lines.getShape(id)).filter((wire) => wire !== undefined)
  const wires = [...new Set([...own, ...wiresUnder(lines.lineMap.values(), device)])]
  // None has to avoid where another ran before.
  void panel.router.removePathPoint(...wires.map(({ id }) => id))
  await lines.routeInTurn(shortestFirst(wires))
  await lines.untangle(wires)
}

/** Only the wires that run across a new name look for another way. Where there is none it lies above them. */
export async function clearName({ lines }: Panel, device: Sprite): Promise<void> {
  const name = device.nameBox
  if (name) await lines.routeInTurn(shortestFirst(wiresAcross(lines.lineMap.values(), [name])))
}

/** Those that a hand drew stay where they are. */
function wiresUnder(wires: Iterable<Wire>, device: Sprite): Wire[] {
  if (!device.isObstacle) return []
  const boxes = [...device.obstacleBoxes(), ...device.captionBoxes()]
  return wiresAcross(
    wires,
    boxes.map((box) => inflate(box, CELL / 2)),
  )
}

const wiresAcross = (wires: Iterable<Wire>, boxes: readonly Rect[]): Wire[] =>
  [...wires].filter(
    ({ fullPoints, manualPoints }) =>
      !manualPoints &&
      fullPoints.some((to, at) => {
        const from = fullPoints[at - 1] ?? to
        const [x, y] = [Math.min(from.x, to.x), Math.min(from.y, to.y)]
        const stretch = { x, y, width: Math.abs(from.x - to.x), height: Math.abs(from.y - to.y) }
        return boxes.some((box) => intersects(box, stretch))
      }),
  )

/** Gives every wire a fresh way, also those whose corners were drawn by hand. */
export async function reBeautify(panel: Panel): Promise<void> {
  const wires = shortestFirst(panel.lines.lineMap.values())
  for (const wire of wires) wire.manualPoints = null
  await panel.router.refreshObstacle(panel.devices(), panel.sources())
  await panel.lines.routeInTurn(wires)
  // Each now sees all others.
  await panel.lines.improveInTurn(wires)
  await panel.lines.untangle(wires)
}
