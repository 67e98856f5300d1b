import { distanceToSegment, intersects, mapRect, type Rect } from '#view/canvas/index.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { CELL, centreOfCell, expandPolyline } from '#view/wiring/routing/grid.ts'
import { netsOf } from '#view/wiring/wires/nets.ts'
import { PIN_SIZE, type Pin, type Point } from '#view/wiring/wires/pin.ts'
import { MARKING } from '#view/wiring/wires/potentials.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import type { LineCell } from '#workers/protocol.ts'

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

/** A wire's way through a cell. It mostly runs down the middle, but ends in a terminal, of which a cell may hold two. */
interface Run {
  net: Net
  isUpright: boolean
  /** Its x, or its y where it runs level. */
  line: number
}

/** That of the drawn stretch which comes closest to the cell's middle. */
function lineIn(cell: LineCell, { fullPoints }: Wire): number {
  const across = cell.d ? 'x' : 'y'
  const middle = centreOfCell(cell)
  const stretches = fullPoints.slice(1).map((to, at) => ({ from: fullPoints[at]!, to }))
  const away = stretches
    .filter(({ from, to }) => from[across] === to[across])
    .map(({ from, to }) => ({ line: to[across], distance: distanceToSegment(middle, from, to) }))
  return away.reduce((best, next) => (next.distance < best.distance ? next : best)).line
}

const runTogether = (a: Run, b: Run) =>
  a.net !== b.net && a.isUpright === b.isUpright && Math.abs(a.line - b.line) < CELL / 2

/** `markingsOf` tells what is printed beside a type's terminals, and where on the device. */
export function flawsOf(
  panel: Panel,
  markingsOf: (type: string) => readonly Rect[] = () => [],
): WireFlaws & { crossings: number; length: number } {
  const wires = [...panel.lines.lineMap.values()]
  const nets = new Map([...netsOf(wires)].flatMap((net) => net.map((wire) => [wire, net] as const)))
  const flaws = { cells: 0, corners: 0, screws: 0, captions: 0, markings: 0, devices: 0, crossings: 0, length: 0 }
  const cells = new Map<string, Run[]>()
  for (const wire of wires) {
    const net = nets.get(wire)!
    for (const cell of expandPolyline(wire.gridPoints)) {
      const key = `${cell.x},${cell.y}`
      cells.set(key, [...(cells.get(key) ?? []), { net, isUpright: cell.d === 1, line: lineIn(cell, wire) }])
    }
    flaws.length += lengthOf(wire.fullPoints)
  }
  for (const runs of cells.values()) {
    const some = (test: (a: Run, b: Run) => boolean) => runs.some((a) => runs.some((b) => test(a, b)))
    const turns = some((a, b) => a.net === b.net && a.isUpright !== b.isUpright)
    if (some(runTogether)) flaws[turns ? 'corners' : 'cells']++
    else if (some((a, b) => a.net !== b.net)) flaws.crossings++
  }
  for (const wire of wires) {
    for (const pin of panel.pins.pinList)
      if (pin !== wire.start && pin !== wire.end && passesNear(wire, pin.centre, PIN_SIZE / 2)) flaws.screws++
    for (const device of panel.devices()) {
      const isEnd = wire.start.owner === device || wire.end.owner === device
      const printed = markingsOf(device.type).map((box) => mapRect(device.node.matrix, box))
      if (!isBridge(wire)) flaws.markings += printed.filter((box) => passesThrough(wire.points, box)).length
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

/** It joins two terminals side by side. Its sleeves alone cover what is printed between them: there is no other way. */
const isBridge = ({ start, end, fullPoints }: Wire) => start.owner === end.owner && lengthOf(fullPoints) <= 30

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
