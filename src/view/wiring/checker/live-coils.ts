import type { Contact } from '#catalogue/devices/pin-labels.ts'
import { type PinWire, pinsOfWires } from '#catalogue/devices/wire-sets.ts'
import { type Device, isSource } from './current-paths.ts'
import { fromPoint, isRow, type Link, readRows } from './equal-circuits.ts'

/**
 * What waits for a contactor's own contact may as well hang on its coil, which is live at the same time: a second motor
 * that only starts after the first one, or a lamp. Answers the reference like this, or the other way round, where
 * `countFaults` finds fewer then.
 */
export function hangOnCoils(
  reference: readonly PinWire[],
  contacts: readonly Contact[],
  devices: readonly Device[],
  bridges: readonly PinWire[],
  countFaults: (reference: readonly PinWire[]) => number,
): readonly PinWire[] {
  let [best, fewest] = [reference, countFaults(reference)]
  for (let next: readonly PinWire[] | undefined = reference; next && fewest >= 1; ) {
    const forms: Iterable<readonly PinWire[]> = [...listForms(next, contacts, devices, bridges)]
    next = undefined
    for (const wires of forms) {
      const faults = countFaults(wires)
      if (faults < fewest) [best, fewest, next] = [wires, faults, wires]
    }
  }
  return best
}

const rowFrom = (link: Link, point: string) => {
  const block = fromPoint(link, point)
  return isRow(block) ? block.inRow : [block]
}

function* listForms(
  reference: readonly PinWire[],
  contacts: readonly Contact[],
  devices: readonly Device[],
  bridges: readonly PinWire[],
): Generator<readonly PinWire[]> {
  const { rootOf, tapped, links, wire } = readRows(reference, contacts, bridges)
  const wired = pinsOfWires(reference)
  /** The points that contacts can join with this one. */
  const reach = (point: string, without: Link, past?: string) => {
    const met = new Set([point])
    // The set grows while it is walked.
    for (const at of met)
      for (const { from, to } of links.filter((link) => link !== without))
        if (from === at || to === at) for (const next of [from, to]) if (next !== past) met.add(next)
    return met
  }
  const isFed = (points: ReadonlySet<string>) => [...points].some((point) => isSource(tapped.get(point) ?? [], devices))

  for (const link of links)
    for (const [start, end] of [
      [link.from, link.to],
      [link.to, link.from],
    ] as const) {
      if (isFed(reach(end, link))) continue
      const others = links.filter((other) => other !== link)
      const row = rowFrom(link, start)
      for (const { letters = '', loads, openContacts } of devices) {
        if (!/^K[AM]$/.test(letters)) continue
        for (const coil of (loads[0] ?? []).map(rootOf)) {
          const own = row.find(
            (part) => 'ends' in part && openContacts.some((contact) => contact.every((pin) => part.ends.includes(pin))),
          )
          // The coil is only fed from where the row begins, so that this is live with it.
          if (own && coil !== end && reach(coil, link).has(start) && !isFed(reach(coil, link, start))) {
            const inRow = row.filter((part) => part !== own)
            if (inRow.length === 0) yield wire(others, [coil, end])
            else yield wire([...others, { from: coil, to: end, block: { inRow } }])
          }
          const spare = openContacts.find((ends) => !ends.some((pin) => wired.has(pin)))
          if (coil !== start || !spare) continue
          for (const feeder of others.filter(({ from, to }) => from === coil || to === coil)) {
            const from = feeder.from === coil ? feeder.to : feeder.from
            if (!isFed(reach(from, feeder, coil))) continue
            const rest = others.filter((other) => other !== feeder)
            const way = rowFrom(feeder, from)
            // It may branch off anywhere on the way to the coil.
            for (const at of way.keys()) {
              const branch = at === 0 ? from : 'branch'
              const before = { from, to: branch, block: { inRow: way.slice(0, at) } }
              const behind = { from: branch, to: coil, block: { inRow: way.slice(at) } }
              for (const inRow of [
                [{ ends: spare }, ...row],
                [...row, { ends: spare }],
              ])
                yield wire([
                  ...rest,
                  ...(at === 0 ? [] : [before]),
                  behind,
                  { from: branch, to: end, block: { inRow } },
                ])
            }
          }
        }
      }
    }
}
