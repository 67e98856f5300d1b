import type { DevicePart } from '#catalogue/devices/pin-labels.ts'
import {
  buildPinUnionFind,
  joinWires,
  listPermutations,
  MAX_PERMUTED_GROUP_SIZE,
  type PinWire,
  pinsOfWires,
} from '#catalogue/devices/wire-sets.ts'
import { type Choice, fillRoles, type Role, type Terminal, type UserNet } from './swap-search.ts'

/** A contact, a coil or a place on a strip. */
interface Part extends Pick<DevicePart, 'changeover' | 'isDirected'> {
  /** What each of its terminals does in the reference, if anything. */
  readonly ends: readonly { readonly role: Role | undefined; readonly terminal: Terminal }[]
  readonly isNeeded: boolean
  readonly isWired: boolean
}

/** The terminals with which the second part can do the work of the first. */
function turnsOf({ ends, changeover, isDirected }: Part, by: Part): Terminal[][] {
  const terminals = by.ends.map(({ terminal }) => terminal)
  const needed = terminals.filter((_, at) => ends[at]!.role)
  const isContact = !isDirected && (!changeover || (needed.length === 2 && ends[0]!.role))
  if (!isContact) return [needed]
  const others = changeover ? [] : terminals.filter((_, at) => !ends[at]!.role)
  return listPermutations([...needed, ...others], needed.length)
}

/** Every way in which some of the candidates do the work of these parts, each for one of them. */
function listOptions([part, ...others]: readonly Part[], candidates: readonly Part[]): Terminal[][] {
  if (!part) return [[]]
  return candidates.flatMap((by, at) => {
    const rest = listOptions(others, candidates.toSpliced(at, 1))
    return turnsOf(part, by).flatMap((turn) => rest.map((terminals) => [...turn, ...terminals]))
  })
}

/**
 * Pin of the reference to the pin that does its work in the user's wiring; only pins whose device has others like them
 * are listed. Equal parts, and the ends of each, are exchanged as it suits the user best, also while some of them aren't
 * wired yet.
 */
export function findBestPinMapping(
  reference: readonly PinWire[],
  user: readonly PinWire[],
  equalParts: readonly (readonly DevicePart[])[],
  bridges: readonly PinWire[],
): ReadonlyMap<string, string> {
  // Bridged pins are one terminal, named by one of them.
  const nameOf = joinWires(bridges).rootOf
  const namesOn = (wires: readonly PinWire[]) => new Set(Array.from(pinsOfWires(wires), nameOf))

  const userRootOf = joinWires([...bridges, ...user]).rootOf
  const userNets = new Map<string, UserNet>()
  for (const name of namesOn(user)) {
    const root = userRootOf(name)
    if (!userNets.has(root)) userNets.set(root, { met: false })
  }
  const userNetOf = (name: string) => userNets.get(userRootOf(name))

  const pinsByName = new Map<string, readonly string[]>()
  for (const { terminals } of equalParts.flat()) for (const pins of terminals) pinsByName.set(nameOf(pins[0]!), pins)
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
  for (const set of equalParts) {
    const parts = set.map(({ terminals, ...kind }): Part => {
      const names = terminals.map(([first]) => nameOf(first!))
      const ends = names.map((name) => ({ role: roles.get(name), terminal: terminalOf(name) }))
      const isNeeded = ends.some(({ role }) => role)
      return { ends, ...kind, isNeeded, isWired: ends.some(({ terminal }) => terminal.net) }
    })
    const needed = parts.filter(({ isNeeded }) => isNeeded)
    const wired = parts.filter(({ isWired }) => isWired)
    if (needed.length === 0 || wired.length === 0) continue
    // While the user wired too few, some of the reference's own have to serve.
    let toWire = needed.length - wired.length
    const ownFirst = [...needed, ...wired.filter(({ isNeeded }) => !isNeeded)]
    const candidates = ownFirst.filter(({ isWired }) => isWired || toWire-- > 0)
    if (candidates.length > MAX_PERMUTED_GROUP_SIZE) continue
    const exchanged = needed.flatMap(({ ends }) => ends.flatMap(({ role }) => role ?? []))
    choices.push({
      roles: exchanged,
      options: listOptions(needed, candidates),
      nets: [...new Set(exchanged.map(({ net }) => net))],
    })
  }
  fillRoles(choices)

  const mapping = new Map<string, string>()
  for (const { roles } of choices)
    for (const { pins, terminal } of roles)
      pins.forEach((pin, at) => {
        mapping.set(pin, terminal?.pins[at] ?? terminal?.pins[0] ?? pin)
      })
  return mapping
}
