import { POTENTIAL } from '#view/wiring/wires/potentials.ts'

/** A voltage by its size and phase, as a point. */
export type Vector = readonly [x: number, y: number]

/** What the mains hold against neutral. The phases follow each other by a third of a turn; live is none of them. */
export const MAINS_VOLTAGES: ReadonlyMap<number, Vector> = new Map([
  [POTENTIAL.neutral, [0, 0]],
  [POTENTIAL.live, [0.5, 0.87]],
  [POTENTIAL.l1, [1, 0]],
  [POTENTIAL.l2, [-0.5, 0.87]],
  [POTENTIAL.l3, [-0.5, -0.87]],
])

/** What a supply holds a point at, or the number of a net that hangs on loads alone. */
export type End = Vector | number

const isNet = (end: End): end is number => typeof end === 'number'

/** The voltage of every net that hangs only on loads, one behind the other, between supplies. Each tells what it draws. */
export function findNetVoltages(loads: readonly (readonly [End, End, power: number])[], nets: number): Vector[] {
  // What flows into a net flows out: one equation for each, with the supplies' share in the last two columns.
  const rows = Array.from({ length: nets }, () => new Float64Array(nets + 2))
  const add = (net: End, other: End, power: number) => {
    if (!isNet(net) || net === other) return
    const row = rows[net]!
    row[net]! += power
    if (isNet(other)) row[other]! -= power
    else {
      row[nets]! += power * other[0]
      row[nets + 1]! += power * other[1]
    }
  }
  for (const [a, b, power] of loads) {
    add(a, b, power)
    add(b, a, power)
  }
  for (const [net, row] of rows.entries())
    for (const other of rows) {
      const factor = other === row ? 0 : other[net]! / row[net]!
      if (factor) for (let column = net; column < nets + 2; column++) other[column]! -= factor * row[column]!
    }
  return rows.map((row, net) => [row[nets]! / row[net]!, row[nets + 1]! / row[net]!])
}
