import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** By where its pins are now: a device may just have moved. */
const distance = ({ start: { centre: a }, end: { centre: b } }: Wire) => Math.abs(a.x - b.x) + Math.abs(a.y - b.y)
const rightmost = ({ start, end }: Wire) => Math.max(start.centre.x, end.centre.x)

/** Short wires take the direct ways; of equal ones the one further to the right goes first. */
const shortestFirst = (wires: Iterable<Wire>): Wire[] =>
  [...wires].sort((a, b) => distance(a) - distance(b) || rightmost(b) - rightmost(a))

/** Gives the wires at a device that moved a fresh way. */
export async function routeWiresOf({ lines, router }: Panel, device: Sprite): Promise<void> {
  const ids = new Set(device.pins.flatMap((pin) => pin.lines))
  // None has to avoid where another ran before.
  void router.removePathPoint(...ids)
  const wires = Array.from(ids, (id) => lines.getShape(id))
  await lines.routeInTurn(shortestFirst(wires.filter((wire) => wire !== undefined)))
}

/** Gives every wire a fresh way, also those whose corners were drawn by hand. */
export async function reBeautify(panel: Panel): Promise<void> {
  const wires = shortestFirst(panel.lines.lineMap.values())
  for (const wire of wires) wire.manualPoints = null
  await panel.router.refreshObstacle(panel.devices(), panel.sources())
  await panel.lines.routeInTurn(wires)
}
