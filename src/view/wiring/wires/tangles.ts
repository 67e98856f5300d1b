import type { Cell } from '#workers/protocol.ts'
import { netsOf } from './nets.ts'
import type { Wire } from './wire.ts'

/** Wires of other nets that run along one of these, or of which one turns on the other: nobody can tell them apart. */
export function tangledWith(wires: readonly Wire[], all: Iterable<Wire>): Wire[] {
  const tangled = new Set<Wire>()
  for (const net of netsOf(all)) {
    const strangers = wires.filter((wire) => !net.includes(wire))
    for (const wire of net) if (strangers.some((stranger) => areTangled(wire, stranger))) tangled.add(wire)
  }
  return [...tangled]
}

const areTangled = (one: Wire, other: Wire) =>
  stretches(one).some((a) =>
    stretches(other).some((b) => meet(a, b) && (isUpright(a) === isUpright(b) || isTurn(a, b))),
  )

type Stretch = readonly [from: Cell, to: Cell]

const stretches = ({ gridPoints }: Wire): Stretch[] => gridPoints.slice(1).map((to, at) => [gridPoints[at]!, to])

const isUpright = ([from, to]: Stretch) => from.x === to.x

const meet = (a: Stretch, b: Stretch) => overlap(a, b, 'x') && overlap(a, b, 'y')

const overlap = ([a, b]: Stretch, [c, d]: Stretch, along: 'x' | 'y') =>
  Math.max(Math.min(a[along], b[along]), Math.min(c[along], d[along])) <=
  Math.min(Math.max(a[along], b[along]), Math.max(c[along], d[along]))

/** Whether one of two that cross ends where it meets the other. */
function isTurn(a: Stretch, b: Stretch): boolean {
  const [upright, level] = isUpright(a) ? [a, b] : [b, a]
  const [{ x }, { y }] = [upright[0], level[0]]
  return [...a, ...b].some((end) => end.x === x && end.y === y)
}
