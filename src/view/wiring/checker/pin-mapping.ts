import {
  buildInterchangeGroupKeys,
  collectBridgedGroupSets,
  type LabelledPanel,
} from '#catalogue/devices/pin-labels.ts'
import {
  buildPinUnionFind,
  joinWires,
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
  for (const [pin, key] of buildInterchangeGroupKeys(panel)) {
    const group = groups.get(key)
    if (group) group.push([pin])
    else groups.set(key, [[pin]])
  }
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
  const nameOf = joinWires(bridges).rootOf
  const namesOn = (wires: readonly PinWire[]) => new Set(Array.from(pinsOfWires(wires), nameOf))

  const userRootOf = joinWires([...bridges, ...user]).rootOf
  const userNets = new Map<string, UserNet>()
  for (const name of namesOn(user)) {
    const root = userRootOf(name)
    const net = userNets.get(root)
    if (net) net.size++
    else userNets.set(root, { size: 1, met: false })
  }
  const userNetOf = (name: string) => userNets.get(userRootOf(name))

  const pinsByName = new Map<string, readonly string[]>()
  for (const terminals of alike) for (const pins of terminals) pinsByName.set(nameOf(pins[0]!), pins)
  const terminalOf = (name: string): Terminal => ({ pins: pinsByName.get(name) ?? [name], net: userNetOf(name) })

  const roles = new Map<string, Role>()
  for (const names of buildPinUnionFind(namesOn(reference), [...bridges, ...reference]).groups.values()) {
    const net: Role[] = []
    for (const name of names) {
      const terminal = terminalOf(name)
      const role = { pins: terminal.pins, net, terminal }
      net.push(role)
      roles.set(name, role)
    }
  }

  const choices: Choice[] = []
  for (const terminals of alike) {
    const names = terminals.map(([first]) => nameOf(first!))
    const needed = names.filter((name) => roles.has(name))
    const wired = names.filter(userNetOf)
    if (needed.length === 0 || wired.length === 0) continue
    // While the user wired too few, some of the reference's own have to serve.
    let toWire = needed.length - wired.length
    const candidates = names.filter((name) => userNetOf(name) || (roles.has(name) && toWire-- > 0))
    if (candidates.length > MAX_PERMUTED_GROUP_SIZE) continue
    const exchanged = needed.map((name) => roles.get(name)!)
    choices.push({
      roles: exchanged,
      options: listPermutations(candidates.map(terminalOf), needed.length),
      nets: [...new Set(exchanged.map(({ net }) => net))],
    })
  }
  fillRoles(choices)

  const mapping = new Map<string, string>()
  for (const { roles } of choices)
    for (const { pins, terminal } of roles)
      pins.forEach((pin, at) => {
        mapping.set(pin, terminal?.pins[at] ?? pin)
      })
  return mapping
}
