import { type Rect, type Size, union } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { CELL } from '#view/wiring/routing/grid.ts'
import { PIN_SIZE } from '#view/wiring/wires/pin.ts'
import { MARKING } from '#view/wiring/wires/potentials.ts'

/** What a screen has for a panel, in px, and how much larger than life nobody needs it. */
export interface Room extends Size {
  most: number
}

/** Devices in rows, and how far apart they stand. */
export interface Arrangement {
  rows: readonly (readonly Sprite[])[]
  across: number
  down: number
  /** How large the panel is then seen. */
  scale: number
}

/** Wires find their way through all of these; they are easier to follow through wide ones. */
const GAPS = { across: [60, 50, 40, 30, 20], down: [60, 50, 40, 30] }
/** What is hardly larger isn't worth narrower gaps. */
const STEP = 0.05

/** From the top, as panels are built: what protects and measures, contactors and relays, what commands them, loads. */
const ORDER = [/^Q/, /^(F[^R]|P|T)/, /^KM/, /^K/, /^FR/, /^S/, /^H/, /./]

/** Those of one kind stand as their text names them: limit switches in the order in which a table meets them. */
function inOrder(devices: Iterable<Sprite>): Sprite[] {
  const rank = ({ alias }: Sprite) => ORDER.findIndex((letters) => letters.test(alias))
  const letters = ({ alias }: Sprite) => alias.replace(/\d.*/, '')
  return [...devices].sort((a, b) => rank(a) - rank(b) || letters(a).localeCompare(letters(b), 'en'))
}

const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0)
const onGrid = (at: number) => Math.ceil(at / CELL) * CELL
/** With its name and its caption. */
const boxOf = (device: Sprite): Rect => device.captionBoxes().reduce(union, device.bounds)
const suppliesOf = (panel: Panel): Rect =>
  Array.from(panel.sources(), ({ x, y }) => ({
    x,
    y: y + MARKING.y,
    width: PIN_SIZE,
    height: PIN_SIZE - MARKING.y,
  })).reduce(union)

/** Every way to put the devices in rows, those first that show the largest terminals in this room. */
export function arrangements(panel: Panel, room: Room): Arrangement[] {
  const devices = inOrder(panel.devices())
  const boxes = new Map(devices.map((device) => [device, boxOf(device)]))
  const supplies = suppliesOf(panel)
  const found: (Arrangement & { torn: number })[] = []
  for (let breaks = 0; breaks < 2 ** (devices.length - 1); breaks++) {
    const rows: Sprite[][] = [[]]
    let torn = 0
    for (const [at, device] of devices.entries()) {
      if (at > 0 && breaks & (1 << (at - 1))) {
        if (device.type === devices[at - 1]!.type) torn++
        rows.push([])
      }
      rows.at(-1)!.push(device)
    }
    const sizes = rows.map((row) => row.map((device) => boxes.get(device)!))
    const widths = sizes.map((row) => sum(row.map(({ width }) => width)))
    const heights = sizes.map((row) => Math.max(...row.map(({ height }) => height)))
    const sizedBy = (across: number, down: number): Arrangement => {
      const width = Math.max(supplies.width, ...widths.map((own, at) => own + across * (rows[at]!.length - 1)))
      const height = supplies.height + sum(heights) + down * rows.length
      return { rows, across, down, scale: Math.min(room.width / width, room.height / height, room.most) }
    }
    const all = GAPS.across.flatMap((across) => GAPS.down.map((down) => sizedBy(across, down)))
    found.push({ ...all.reduce((best, next) => (rank(next) > rank(best) ? next : best)), torn })
  }
  return found.sort((a, b) => rank(b) - rank(a) || a.torn - b.torn || gaps(b) - gaps(a))
}

const rank = ({ scale }: Arrangement) => Math.round(scale / STEP)
const gaps = ({ across, down }: Arrangement) => across + down

/** How large the panel can be seen with all of its wires. */
export function scaleWithWires({ lines }: Panel, room: Room): number {
  const points = [...lines.lineMap.values()].flatMap((wire) => wire.points)
  const [across, down] = [points.map(({ x }) => x), points.map(({ y }) => y)]
  const width = Math.max(...across) - Math.min(...across)
  const height = Math.max(...down) - Math.min(...down)
  return Math.min(room.width / width, room.height / height, room.most)
}

/** Puts the devices there. What a row leaves free goes between them and beside them. */
export function arrange(panel: Panel, { rows, across, down }: Arrangement) {
  const supplies = suppliesOf(panel)
  const boxes = rows.map((row) => row.map(boxOf))
  const widths = boxes.map((row) => sum(row.map(({ width }) => width)))
  const whole = Math.max(supplies.width, ...widths.map((own, at) => own + across * (rows[at]!.length - 1)))
  let top = supplies.y + supplies.height + down
  for (const [at, row] of rows.entries()) {
    const gap = Math.max(across, (whole - widths[at]!) / (row.length + 1))
    let left = supplies.x + (whole - widths[at]! - gap * (row.length - 1)) / 2
    for (const [place, device] of row.entries()) {
      const box = boxes[at]![place]!
      // The body stands on the grid, whatever its name takes beside it.
      const { x, y } = device.bounds
      device.moveTo({
        x: device.x - x + onGrid(left + x - box.x - CELL / 2),
        y: device.y - y + onGrid(top + y - box.y - CELL / 2),
      })
      left += box.width + gap
    }
    top += Math.max(...boxes[at]!.map(({ height }) => height)) + down
  }
}
