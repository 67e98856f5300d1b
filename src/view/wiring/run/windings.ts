import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Winding } from './device.ts'
import { findShortCircuit, type ShortCircuit, search } from './short-circuit.ts'

/** Trips the protection in the winding's own circuit or, without one, the nearest before the transformer. */
export function findWindingShort(
  { taps, end, primary }: Winding,
  mains: readonly (Pin | undefined)[],
  lines: LineManager,
): ShortCircuit | null {
  const short = findShortCircuit([...taps, end], undefined, lines)
  if (!short) return null
  const feeds = primary.flatMap((pin) => {
    for (const source of mains) {
      const feed = source && search(source, new Set([pin]), lines)
      if (feed) return [feed]
    }
    return []
  })
  // Since the last run the transformer may have lost its supply.
  if (feeds.length < 2) return null
  return short.nearest ? short : (feeds.find(({ nearest }) => nearest) ?? short)
}

/**
 * With its end earthed, current also returns to the winding over earth: the pins at which it leaves the loads, and the
 * end itself, wherever the earth wire was put.
 */
export function findEarthReturns(
  { taps, end }: Winding,
  earth: readonly Pin[],
  walk: (starts: Iterable<Pin>) => Iterable<Pin>,
): ReadonlySet<Pin> {
  const earthed = new Set(walk(earth))
  if (!earthed.has(end)) return new Set()
  const loads = new Set(Array.from(walk(taps), ({ owner }) => owner))
  return new Set([...earthed].filter(({ owner }) => owner && loads.has(owner)))
}
