import type { Point, Rect, Size } from '#view/canvas/index.ts'

/** Free on every side of a device, so that wires pass and its name may stand below it. In units of the scene. */
const APART = 60
const BESIDE_WIRE = 4
/** Wires also go round the first device, in sight. */
const EDGE = 40

export interface Surroundings {
  devices: readonly Rect[]
  /** The first row begins below them. */
  supplies: readonly Rect[]
  /** The part of the scene in sight. Rows are as wide as that. */
  seen: Rect
  /** What a text must not lie on: the stretches of wires. */
  wires?: readonly Rect[]
  /** Devices stand on whole cells of the grid on which wires run. */
  cell: number
}

/** Where a new device stands in line with others: in the first gap of the rows in sight or below, else in a new row. */
export function freePlace({ width, height }: Size, { devices, supplies, wires = [], seen, cell }: Surroundings): Point {
  const onGrid = (at: number) => Math.ceil(at / cell) * cell
  const below = (boxes: readonly Rect[]) => onGrid(Math.max(...boxes.map((box) => box.y + box.height)) + APART)
  const top = below(supplies)
  const rows = [...new Set(devices.map(({ y }) => onGrid(y)))].filter((y) => y >= Math.max(seen.y, top))
  if (rows.length === 0) rows.push(Math.max(onGrid(seen.y + EDGE), top))
  const spare = seen.width - width
  const left = onGrid(seen.x + (spare < 0 ? EDGE : Math.min(EDGE, spare / 2)))
  const last = seen.x + seen.width - APART - width
  const near = (boxes: readonly Rect[], x: number, y: number, apart: number) =>
    boxes.find(
      (box) =>
        x < box.x + box.width + apart &&
        box.x < x + width + apart &&
        y < box.y + box.height + apart &&
        box.y < y + height + apart,
    )
  for (const y of rows.sort((a, b) => a - b))
    for (let x = left; x === left || x <= last; ) {
      const device = near([...devices, ...supplies], x, y, APART)
      const wire = near(wires, x, y, BESIDE_WIRE)
      if (!device && !wire) return { x, y }
      const ends = [device && device.x + device.width + APART, wire && wire.x + wire.width + cell]
      x = Math.max(x + cell, ...ends.flatMap((end) => (end === undefined ? [] : onGrid(end))))
    }
  return { x: left, y: below([...devices, ...wires]) }
}
