import { distanceToSegment, intersects, mapRect, type Rect } from '#view/canvas/index.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { expandPolyline } from '#view/wiring/routing/grid.ts'
import { netsOf } from '#view/wiring/wires/nets.ts'
import { PIN_SIZE, type Pin, type Point } from '#view/wiring/wires/pin.ts'
import { MARKING } from '#view/wiring/wires/potentials.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** What makes wires hard to follow, counted over a whole panel. */
export interface WireFlaws {
  /** Cells in which wires of different nets run along each other. */
  cells: number
  /** Cells in which a wire turns on one of another net. */
  corners: number
  /** Wires across terminals that aren't theirs. */
  screws: number
  captions: number
  /** Wires across what is printed beside terminals. */
  markings: number
  /** Wires across bodies of devices at which they don't end. */
  devices: number
}

type Net = readonly Wire[]

/** `markingsOf` tells what is printed beside a type's terminals, and where on the device. */
export function flawsOf(
  panel: Panel,
  markingsOf: (type: string) => readonly Rect[] = () => [],
): WireFlaws & { crossings: number; length: number } {
  const wires = [...panel.lines.lineMap.values()]
  const nets = new Map([...netsOf(wires)].flatMap((net) => net.map((wire) => [wire, net] as const)))
  const flaws = { cells: 0, corners: 0, screws: 0, captions: 0, markings: 0, devices: 0, crossings: 0, length: 0 }
  const cells = new Map<string, Record<'level' | 'upright' | 'turning', Set<Net>>>()
  for (const wire of wires) {
    const net = nets.get(wire)!
    const route = expandPolyline(wire.gridPoints)
    for (const [at, { x, y, d }] of route.entries()) {
      const key = `${x},${y}`
      const cell = cells.get(key) ?? { level: new Set(), upright: new Set(), turning: new Set() }
      cells.set(key, cell)
      cell[d ? 'upright' : 'level'].add(net)
      const next = route[at + 1]
      if (next?.x === x && next.y === y) cell.turning.add(net)
    }
    flaws.length += lengthOf(wire.fullPoints)
  }
  for (const { level, upright, turning } of cells.values()) {
    const all = new Set([...level, ...upright])
    if (all.size > 1 && turning.size > 0) flaws.corners++
    else if (level.size > 1 || upright.size > 1) flaws.cells++
    else if (all.size > 1) flaws.crossings++
  }
  for (const wire of wires) {
    for (const pin of panel.pins.pinList)
      if (pin !== wire.start && pin !== wire.end && passesNear(wire, pin.centre, PIN_SIZE / 2)) flaws.screws++
    for (const device of panel.devices()) {
      const isEnd = wire.start.owner === device || wire.end.owner === device
      const printed = markingsOf(device.type).map((box) => mapRect(device.node.matrix, box))
      flaws.markings += printed.filter((box) => passesThrough(wire.points, box)).length
      if (!isEnd && device.obstacleBoxes().some((box) => passesThrough(wire.fullPoints, box))) flaws.devices++
    }
    for (const box of [
      ...[...panel.devices()].flatMap((device) => device.captionBoxes()),
      ...[...panel.sources()].map(markingOf),
    ])
      if (passesThrough(wire.fullPoints, box)) flaws.captions++
  }
  flaws.length = Math.round(flaws.length)
  return flaws
}

const lengthOf = (points: readonly Point[]) =>
  points.slice(1).reduce((sum, { x, y }, at) => sum + Math.abs(x - points[at]!.x) + Math.abs(y - points[at]!.y), 0)

/** As it is drawn: its ends differ from its route. */
const passesNear = ({ points }: Wire, place: Point, reach: number) =>
  points.slice(1).some((to, at) => distanceToSegment(place, points[at]!, to) < reach)

const passesThrough = (points: readonly Point[], { x, y, width, height }: Rect) =>
  points.slice(1).some((to, at) => {
    const from = points[at]!
    const inner = { x: x + 1, y: y + 1, width: width - 2, height: height - 2 }
    const line = { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y) }
    return intersects(inner, { ...line, width: Math.abs(from.x - to.x), height: Math.abs(from.y - to.y) })
  })

const markingOf = ({ x, y }: Pin): Rect => ({ x: x + MARKING.x, y: y + MARKING.y, width: 12, height: 15 })
