import type { Contact } from '#catalogue/devices/pin-labels.ts'
import {
  buildPinUnionFind,
  disjointSets,
  findLoopClosingWires,
  joinWires,
  listPermutations,
  type PinWire,
  pinsOfWires,
} from '#catalogue/devices/wire-sets.ts'

/** More parts in a row than exercises have aren't put in other orders. */
const MOST_IN_ROW = 4

/** Contacts between two points: a single one, several one behind the other, or several side by side. */
type Block = Contact | Row | { readonly beside: readonly Block[] }
interface Row {
  /** From the first point to the second one. */
  readonly inRow: readonly Block[]
}
interface Link {
  readonly from: string
  readonly to: string
  block: Block
}

const isRow = (block: Block): block is Row => 'inRow' in block

/** The pins of a block at its first or last point. */
function pinsAt(block: Block, side: 0 | 1): string[] {
  if ('ends' in block) return [block.ends[side]]
  if (isRow(block)) return pinsAt(block.inRow.at(-side)!, side)
  return block.beside.flatMap((part) => pinsAt(part, side))
}

function turn(block: Block): Block {
  if ('ends' in block) return { ends: [block.ends[1], block.ends[0]] }
  if (isRow(block)) return { inRow: block.inRow.map(turn).reverse() }
  return { beside: block.beside.map(turn) }
}

const fromPoint = ({ from, block }: Link, point: string) => (from === point ? block : turn(block))

/** Puts contacts together as long as two stand side by side, or one behind the other with nothing else between them. */
function putTogether(contacts: readonly Link[], isTapped: (point: string) => boolean): Link[] {
  let links = [...contacts]
  const replace = (one: Link, other: Link, by: Link) => {
    links = [...links.filter((link) => link !== one && link !== other), by]
  }
  const joinNext = () => {
    for (const [at, one] of links.entries())
      for (const other of links.slice(at + 1)) {
        const shared = [one.from, one.to].filter((point) => point === other.from || point === other.to)
        if (shared.length === 2) {
          const parts = [one.block, fromPoint(other, one.from)]
          const beside = parts.flatMap((part) => ('beside' in part ? part.beside : [part]))
          replace(one, other, { ...one, block: { beside } })
          return true
        }
        const [point] = shared
        const isBetween = ({ from, to }: Link) => from === point || to === point
        if (!point || isTapped(point) || links.filter(isBetween).length > 2) continue
        const from = one.from === point ? one.to : one.from
        const to = other.from === point ? other.to : other.from
        const parts = [fromPoint(one, from), fromPoint(other, point)]
        const inRow = parts.flatMap((part) => (isRow(part) ? part.inRow : [part]))
        replace(one, other, { from, to, block: { inRow } })
        return true
      }
    return false
  }
  while (joinNext());
  return links
}

/** The block with the parts of every row in it in every order; first as it is. */
function formsOf(block: Block): Block[] {
  if ('ends' in block) return [block]
  if (!isRow(block)) return formsOfEach(block.beside).map((beside) => ({ beside }))
  const { inRow } = block
  return formsOfEach(inRow).flatMap((parts) =>
    (parts.length > MOST_IN_ROW ? [parts] : listPermutations(parts)).map((inRow) => ({ inRow })),
  )
}

const formsOfEach = ([first, ...others]: readonly Block[]): Block[][] =>
  first ? formsOfEach(others).flatMap((rest) => formsOf(first).map((form) => [form, ...rest])) : [[]]

/** The nets inside a block, between the parts of its rows. */
function netsIn(block: Block): string[][] {
  if ('ends' in block) return []
  if (!isRow(block)) return block.beside.flatMap(netsIn)
  const { inRow } = block
  const between = inRow.slice(1).map((part, at) => [...pinsAt(inRow[at]!, 1), ...pinsAt(part, 0)])
  return [...between, ...inRow.flatMap(netsIn)]
}

/** The contacts that the wiring uses, put together as far as possible, and what else hangs on the points between them. */
function readRows(reference: readonly PinWire[], contacts: readonly Contact[], bridges: readonly PinWire[]) {
  const { rootOf } = joinWires([...bridges, ...reference])
  const pins = pinsOfWires(reference)
  const wired = contacts.filter(({ ends: [a, b] }) => pins.has(a) && pins.has(b) && rootOf(a) !== rootOf(b))
  // A changeover that switches between two wires is no contact in a row.
  const used = wired.filter(({ ends }) => !wired.some((other) => other.ends !== ends && other.ends[0] === ends[0]))
  const switched = new Set(used.flatMap(({ ends }) => ends))
  const others = new Set([...pins].filter((pin) => !switched.has(pin)))
  const tapped = buildPinUnionFind(others, [...bridges, ...reference]).groups
  const links = putTogether(
    used.map((block) => ({ from: rootOf(block.ends[0]), to: rootOf(block.ends[1]), block })),
    (point) => tapped.has(point),
  )
  const wire = (links: readonly Link[], joined: readonly string[] = []) => {
    const nets = new Map<string, string[]>()
    const add = (point: string, pins: readonly string[]) => {
      const at = joined.includes(point) ? joined[0]! : point
      nets.set(at, [...(nets.get(at) ?? []), ...pins])
    }
    for (const [point, pins] of tapped) add(point, pins)
    for (const { from, to, block } of links) {
      add(from, pinsAt(block, 0))
      add(to, pinsAt(block, 1))
    }
    return joinNets([...nets.values(), ...links.flatMap(({ block }) => netsIn(block))], reference, bridges)
  }
  return { rootOf, tapped, links, wire }
}

/**
 * Contacts in a row switch the same in any order: a stop button before or behind the start button. Answers the reference
 * with its rows in the order in which `countFaults` finds the fewest.
 */
export function orderRows(
  reference: readonly PinWire[],
  contacts: readonly Contact[],
  bridges: readonly PinWire[],
  countFaults: (reference: readonly PinWire[]) => number,
): readonly PinWire[] {
  const { links, wire } = readRows(reference, contacts, bridges)
  let [best, fewest] = [reference, countFaults(reference)]
  for (const link of links) {
    let kept = link.block
    for (const form of formsOf(link.block).slice(1)) {
      if (fewest < 1) return best
      link.block = form
      const wires = wire(links)
      const faults = countFaults(wires)
      if (faults < fewest) [best, fewest, kept] = [wires, faults, form]
    }
    link.block = kept
  }
  return best
}

/**
 * Two-way switches and what lies between them may also be fed from the other end: nobody minds which of them live comes
 * to. Nor does an intermediate one among them mind which way round it lies. Answers the reference turned like this where
 * `countFaults` finds fewer then.
 */
export function turnSwitches(
  reference: readonly PinWire[],
  changeovers: readonly (readonly string[])[],
  bridges: readonly PinWire[],
  countFaults: (reference: readonly PinWire[]) => number,
): readonly PinWire[] {
  const pins = pinsOfWires(reference)
  const { groups } = buildPinUnionFind(pins, [...bridges, ...reference])
  const used = changeovers.map((changeover) => changeover.filter((pin) => pins.has(pin)))
  const switched = new Set(used.flat())
  let nets: (readonly string[])[] = [...groups.values()]
  let [best, fewest] = [reference, countFaults(reference)]
  /** The two nets of each pair exchange what they hold beside these pins. */
  const exchange = (pairs: readonly (readonly (readonly string[])[])[], isInside: (pin: string) => boolean) => {
    const changed = pairs.flatMap((pair) =>
      pair.map((net, at) => [...net.filter(isInside), ...pair[1 - at]!.filter((pin) => !isInside(pin))]),
    )
    const turned = [...nets.filter((net) => !pairs.flat().includes(net)), ...changed]
    const wires = joinNets(turned, reference, bridges)
    const faults = countFaults(wires)
    if (faults < fewest) [best, fewest, nets] = [wires, faults, turned]
  }

  const between = nets.filter((net) => net.every((pin) => switched.has(pin)))
  const { find, join } = disjointSets<string>()
  for (const [first, ...others] of [...used, ...between]) for (const pin of others) join(first!, pin)
  for (const root of new Set(Array.from(switched, find))) {
    const isInside = (pin: string) => switched.has(pin) && find(pin) === root
    const ends = nets.filter((net) => net.some(isInside) && !between.includes(net))
    if (ends.length === 2) exchange([ends], isInside)
  }

  const netOf = (pin: string) => nets.find((net) => net.includes(pin))!
  for (const [at, one] of used.entries())
    for (const other of used.slice(at + 1)) {
      const [common, ...ways] = one.map(netOf)
      const ends = [common!, ways[0]!, netOf(other[0]!), ways[1]!]
      const isCrossed = ways.every((net) => other.slice(1).some((pin) => net.includes(pin)))
      if (isCrossed && new Set(ends.filter((net) => between.includes(net))).size === 4)
        exchange([ends.slice(0, 2), ends.slice(2)], (pin) => one.includes(pin) || other.includes(pin))
    }
  return best
}

/** Wires for these nets: those of the reference as far as they fit, and what is missing then. */
export function joinNets(
  nets: readonly (readonly string[])[],
  reference: readonly PinWire[],
  bridges: readonly PinWire[],
): PinWire[] {
  const netOf = new Map(nets.flatMap((pins) => pins.map((pin) => [pin, pins])))
  const fitting = reference.filter(({ start, end }) => netOf.get(start) === netOf.get(end))
  const links = nets.flatMap((pins) => pins.slice(1).map((end, at): PinWire => ({ start: pins[at]!, end })))
  const spare = new Set(findLoopClosingWires([...bridges, ...fitting, ...links]))
  return [...fitting, ...links.filter((link) => !spare.has(link))]
}
