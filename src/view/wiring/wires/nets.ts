import type { Pin } from './pin.ts'
import type { Wire } from './wire.ts'

/** Wires that are joined to each other, straight or through others, are one net. */
export function netsOf(wires: Iterable<Wire>): Iterable<readonly Wire[]> {
  const nets = new Map<Pin, Wire[]>()
  for (const wire of wires) {
    const { start, end } = wire
    const [a, b] = [nets.get(start) ?? [], nets.get(end) ?? []]
    const [net, joined] = a.length < b.length ? [b, a] : [a, b]
    for (const other of net === joined ? [wire] : [...joined, wire]) {
      net.push(other)
      nets.set(other.start, net).set(other.end, net)
    }
  }
  return new Set(nets.values())
}
