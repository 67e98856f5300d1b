import {
  buildInterchangeGroupKeys,
  collectBridgedGroupSets,
  type LabelledPanel,
} from '#catalogue/devices/pin-labels.ts'
import {
  buildPinUnionFind,
  listPermutations,
  MAX_PERMUTED_GROUP_SIZE,
  type PinWire,
  pinsOfWires,
} from '#catalogue/devices/wire-sets.ts'
import { type Choice, fillRoles, type Role, type Terminal, type UserNet } from './swap-search.ts'

/** The pins of each terminal, in one order: a single one, or all of a bridged group. */
type Terminals = readonly (readonly string[])[]

/** For each device the sets of its terminals that serve the same purpose. */
export function collectAlikeTerminals(panel: LabelledPanel): Terminals[] {
  const groups = new Map<string, string[][]>()
  for (const [pin, key] of buildInterchangeGroupKeys(panel)) groups.set(key, [...(groups.get(key) ?? []), [pin]])
  return [...groups.values(), ...collectBridgedGroupSets(panel)]
}

/**
 * Pin of the reference to the pin that does its work in the user's wiring; only pins whose device has others like them
 * are listed. Alike terminals are exchanged as it suits the user best, also while some of them aren't wired yet.
 */
export function findBestPinMapping(
  reference: readonly PinWire[],
  user: readonly PinWire[],
  alike: readonly Terminals[],
  bridges: readonly PinWire[],
): ReadonlyMap<string, string> {
  // Bridged pins are one terminal, named by one of them.
  const { rootByPin } = buildPinUnionFind(pinsOfWires([...reference, ...user, ...bridges]), bridges)
  const nameOf = (pin: string) => rootByPin.get(pin) ?? pin
  const netsOf = (wires: readonly PinWire[]) =>
    [...buildPinUnionFind(pinsOfWires(wires), [...bridges, ...wires]).groups.values()].map(
      (pins) => new Set(pins.map(nameOf)),
    )
  const alikeNames = alike.map((terminals) => terminals.map(([first]) => nameOf(first!)))
  const pinsByName = new Map(alike.flatMap((terminals) => terminals.map((pins) => [nameOf(pins[0]!), pins])))

  const userNets = new Map<string, UserNet>()
  for (const names of netsOf(user)) {
    const net = { size: names.size, met: false }
    for (const name of names) userNets.set(name, net)
  }
  const terminalOf = (name: string): Terminal => ({
    pins: pinsByName.get(name) ?? [name],
    net: userNets.get(name) ?? null,
  })
  const roles = new Map<string, Role>()
  for (const names of netsOf(reference)) {
    const net: Role[] = []
    for (const name of names) {
      const terminal = terminalOf(name)
      const role = { pins: terminal.pins, net, terminal }
      net.push(role)
      roles.set(name, role)
    }
  }

  const choices: Choice[] = []
  for (const names of alikeNames) {
    const needed = names.filter((name) => roles.has(name))
    const wired = names.filter((name) => userNets.has(name))
    const candidates = candidatesAmong(names, needed, wired)
    if (needed.length === 0 || wired.length === 0 || candidates.length > MAX_PERMUTED_GROUP_SIZE) continue
    const exchanged = needed.map((name) => roles.get(name)!)
    choices.push({
      roles: exchanged,
      options: listPermutations(candidates.map(terminalOf), needed.length),
      nets: [...new Set(exchanged.map(({ net }) => net))],
    })
  }
  fillRoles(choices)

  const mapping = new Map<string, string>()
  for (const { pins, terminal } of choices.flatMap(({ roles }) => roles))
    pins.forEach((pin, at) => {
      mapping.set(pin, terminal?.pins[at] ?? pin)
    })
  return mapping
}

/** The terminals that the user wired and, while these are too few, some of the reference's own, in the device's order. */
function candidatesAmong(names: readonly string[], needed: readonly string[], wired: readonly string[]) {
  const toWire = needed.filter((name) => !wired.includes(name)).slice(0, Math.max(0, needed.length - wired.length))
  return names.filter((name) => wired.includes(name) || toWire.includes(name))
}
