import { netsOf } from './nets.ts'
import type { Wire } from './wire.ts'

/** Lines so close, in px, look like one. */
const APART = 5

/** Wires of other nets that run along one of these, or of which one turns on the other: nobody can tell them apart. */
export function tangledWith(wires: readonly Wire[], all: Iterable<Wire>): Wire[] {
  const tangled: Wire[] = []
  const ways = new Map(wires.map((wire) => [wire, stretchesOf(wire)]))
  for (const net of netsOf(all)) {
    const strangers = [...ways].flatMap(([wire, way]) => (net.includes(wire) ? [] : way))
    for (const wire of net)
      if (stretchesOf(wire).some((a) => strangers.some((b) => areTangled(a, b)))) tangled.push(wire)
  }
  return tangled
}

/** Between two corners. */
interface Stretch {
  left: number
  right: number
  top: number
  bottom: number
}

const stretchesOf = ({ fullPoints }: Wire): Stretch[] =>
  fullPoints.slice(1).map((to, at) => {
    const from = fullPoints[at]!
    return {
      left: Math.min(from.x, to.x),
      right: Math.max(from.x, to.x),
      top: Math.min(from.y, to.y),
      bottom: Math.max(from.y, to.y),
    }
  })

const isUpright = ({ left, right }: Stretch) => left === right
const areClose = (a: number, b: number) => Math.abs(a - b) < APART

/** Two that cross may do so anywhere but where one of them ends. */
function areTangled(a: Stretch, b: Stretch): boolean {
  if (a.left - b.right >= APART || b.left - a.right >= APART) return false
  if (a.top - b.bottom >= APART || b.top - a.bottom >= APART) return false
  if (isUpright(a) === isUpright(b)) return true
  const [upright, level] = isUpright(a) ? [a, b] : [b, a]
  return (
    [level.left, level.right].some((end) => areClose(end, upright.left)) ||
    [upright.top, upright.bottom].some((end) => areClose(end, level.top))
  )
}
