import type { LabelledPanel } from '#catalogue/devices/pin-labels.ts'
import { buildPinUnionFind, joinWires, type PinWire, pinsOfWires } from '#catalogue/devices/wire-sets.ts'
import { compareWirings } from './compare-wirings.ts'
import { readDevices } from './current-paths.ts'
import { joinNets } from './equal-circuits.ts'
import { watchWork } from './same-work.ts'

/**
 * Whoever has found another way to do the same is right. Answers the reference with the user's wires in place of its own,
 * as far as it goes on doing its work.
 */
export function followUser(
  reference: readonly PinWire[],
  user: readonly PinWire[],
  panel: LabelledPanel,
  bridges: readonly PinWire[],
): readonly PinWire[] {
  const pins = pinsOfWires([...reference, ...user])
  const doesSame = watchWork(reference, panel, bridges, pins)
  const netsOf = (wires: readonly PinWire[]) => [...buildPinUnionFind(pins, [...bridges, ...wires]).groups.values()]

  /** One end of a wire goes to the net of another pin, or to none, with all that the user has joined to it otherwise. */
  const move = (wires: readonly PinWire[], wire: PinWire, pin: string, to?: string) => {
    const nets = netsOf(wires)
    const from = nets.find((net) => net.includes(pin))!
    const others = user.filter((other) => other !== wire && from.includes(other.start) && from.includes(other.end))
    const { rootOf } = joinWires([...bridges, ...others])
    const moved = from.filter((other) => rootOf(other) === rootOf(pin))
    const rest = nets.map((net) => net.filter((other) => !moved.includes(other)))
    const target = rest.find((net) => to && net.includes(to)) ?? []
    return joinNets([...rest.filter((net) => net !== target), [...target, ...moved]], wires, bridges)
  }
  const compare = (wires: readonly PinWire[]) => {
    const { wrong, missing } = compareWirings(wires, user, bridges)
    return { wires, wrong, missing, faults: wrong.length + missing.length }
  }

  const first = compare(reference)
  const own = joinNets(netsOf(user), reference, bridges)
  let best = doesSame(own) ? compare(own) : first
  const improve = () =>
    [...best.wrong, ...best.missing].some((wire, at) =>
      [
        [wire.start, wire.end],
        [wire.end, wire.start],
      ].some(([pin, other]) => {
        const isWrong = at < best.wrong.length
        const next = compare(move(best.wires, wire, pin!, isWrong ? other : undefined))
        const isBetter = next.faults < best.faults && doesSame(next.wires)
        if (isBetter) best = next
        return isBetter
      }),
    )
  while (improve());

  // A wire that changes nothing is one too many, unless it belongs to a contact that helps another one.
  const { rootOf } = joinWires([...bridges, ...user])
  const contacts = readDevices(panel, pins).flatMap(({ switched }) =>
    switched.filter(([one, other]) => rootOf(one) !== rootOf(other)),
  )
  for (const wire of first.wrong) {
    const ends = [wire.start, wire.end]
    for (const pin of ends) {
      const without = compare(move(best.wires, wire, pin))
      const used = pinsOfWires(without.wires)
      const isHelping = contacts.some(
        (contact) =>
          contact.some((end) => used.has(end)) && contact.some((end) => ends.includes(end) && !used.has(end)),
      )
      if (!isHelping && without.faults > best.faults && doesSame(without.wires)) best = without
    }
  }
  return best.wires
}
