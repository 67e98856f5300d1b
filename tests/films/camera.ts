import { holds, inflate, type Rect, union } from '#view/canvas/index.ts'
import type { panelOn } from '../panel-on-page.ts'
import { type Box, PAGE_WIDTH, PICTURE } from './cutter.ts'

/** Of the page, as much as the film's picture shows at once. */
export const SHOWN_HEIGHT = (PAGE_WIDTH * PICTURE.height) / PICTURE.width
/** The editor's bar above its panel. */
export const TOP_BAR = 44

/** px of the film, which is as broad as a phone, to a unit of the panel: markings are read from 1 on. */
const CLOSE = { least: 1.02, most: 1.45 }
/** Around terminals, for their markings. */
const AROUND = 46
/** Between a wire and the edge of the picture. */
const EDGE = 10

/** Chooses what is seen of a panel: all of it, or terminals so close that their markings can be read. */
export function cameraAt({
  scale,
  bounds,
  ways,
  terminal,
  nameBeside,
}: Awaited<ReturnType<Awaited<ReturnType<typeof panelOn>>>>) {
  const closeTo = (places: readonly Rect[], most: number): Box => {
    const { x, y, width, height } = places.reduce(union)
    const zoom = Math.max(1, Math.min(PAGE_WIDTH / width, SHOWN_HEIGHT / height, most / scale))
    const view = { width: PAGE_WIDTH / zoom, height: SHOWN_HEIGHT / zoom }
    const within = (middle: number, size: number, from: number, room: number) =>
      Math.max(from, Math.min(middle - size / 2, from + room - size))
    return {
      x: within(x + width / 2, view.width, 0, PAGE_WIDTH),
      y: within(y + height / 2, view.height, TOP_BAR, SHOWN_HEIGHT),
      ...view,
    }
  }
  const isClose = (view: Box) => (PAGE_WIDTH / view.width) * scale >= CLOSE.least
  /** A terminal with its marking and, if there is room, with its device's name. */
  const around = (end: string, named: boolean): Rect[] => {
    const name = named && nameBeside(end)
    return [inflate({ ...terminal(end), width: 0, height: 0 }, AROUND * scale), ...(name ? [inflate(name, 4)] : [])]
  }

  return {
    whole: closeTo(
      [
        ...bounds.map((box) => inflate(box, AROUND * scale)),
        ...ways.map((corner) => inflate({ ...corner, width: 0, height: 0 }, EDGE)),
      ],
      CLOSE.most,
    ),
    /**
     * Where the two ends of the first of these wires are seen. The view moves only if it must, and then to a place for many
     * of them; if the ends lie too far apart, it goes from one to the other.
     */
    viewsOf(wires: readonly string[], now: Box): [Box, Box] {
      for (const named of [true, false]) {
        const [ends = [], ...later] = wires.map((wire) => wire.split(' ').flatMap((end) => around(end, named)))
        if (isClose(now) && ends.every((end) => holds(now, end, (AROUND * scale) / 2))) return [now, now]
        if (!isClose(closeTo(ends, CLOSE.most))) continue
        const together = [...ends]
        for (const more of later) {
          if (!isClose(closeTo([...together, ...more], CLOSE.most))) break
          together.push(...more)
        }
        const view = closeTo(together, CLOSE.least)
        return [view, view]
      }
      const [from = '', to = ''] = wires[0]!.split(' ')
      return [closeTo(around(from, true), CLOSE.least), closeTo(around(to, true), CLOSE.least)]
    },
  }
}
