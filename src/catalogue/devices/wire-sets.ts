/** Sets of wires as the checker compares them: nets, orderings and loops, all by pin id. */
export interface PinWire {
  readonly start: string
  readonly end: string
}

export interface PinNets {
  readonly rootByPin: ReadonlyMap<string, string>
  /** Root to the listed pins of its net. */
  readonly groups: ReadonlyMap<string, readonly string[]>
}

/** Largest number of pins, or of bridged groups, whose orderings are all tried. */
export const MAX_PERMUTED_GROUP_SIZE = 7
/** Largest product of candidate counts that is searched exhaustively. */
export const MAX_EXHAUSTIVE_COMBINATIONS = 12_000
/** States that one step of the beam search may make. */
export const BEAM_EXPANSION_BUDGET = 12_000
/** States that survive a step of the beam search. */
export const BEAM_WIDTH = 24
/** Wires on one pin from which the checker advises a terminal. */
export const OVERLOAD_WIRE_COUNT = 3

/** Sets of anything that are joined two by two. What was never joined is a set by itself. */
export const disjointSets = <Member>() => {
  const parents = new Map<Member, Member>()
  const find = (member: Member): Member => {
    let root = member
    for (let next = parents.get(root); next !== undefined; next = parents.get(root)) root = next
    for (let at = member; at !== root; ) {
      const next = parents.get(at)!
      parents.set(at, root)
      at = next
    }
    return root
  }
  /** Joins two sets; false when they were one already. The root of the second goes under that of the first. */
  const join = (first: Member, second: Member) => {
    const a = find(first)
    const b = find(second)
    if (a === b) return false
    parents.set(b, a)
    return true
  }
  return { find, join }
}

export const joinWires = <Wire extends PinWire>(wires: readonly Wire[]) => {
  const { find, join } = disjointSets<string>()
  return {
    /** The wires whose ends were joined already when they came: a spanning forest does without them. */
    loopClosing: wires.filter(({ start, end }) => !join(start, end)),
    /** The pin by which the net of a pin is known. */
    rootOf: find,
  }
}

export const findLoopClosingWires = <Wire extends PinWire>(wires: readonly Wire[]): Wire[] =>
  joinWires(wires).loopClosing

export const buildPinUnionFind = (pins: ReadonlySet<string>, wires: readonly PinWire[]): PinNets => {
  const { rootOf } = joinWires(wires)
  const rootByPin = new Map<string, string>()
  const groups = new Map<string, string[]>()
  for (const pin of pins) {
    const root = rootOf(pin)
    rootByPin.set(pin, root)
    const group = groups.get(root)
    if (group) group.push(pin)
    else groups.set(root, [pin])
  }
  return { rootByPin, groups }
}

/** Every pin that a wire ends on, once. */
export const pinsOfWires = (wires: readonly PinWire[]): ReadonlySet<string> => {
  const pins = new Set<string>()
  for (const { start, end } of wires) pins.add(start).add(end)
  return pins
}

export const isSameWire = (a: PinWire, b: PinWire) =>
  (a.start === b.start && a.end === b.end) || (a.start === b.end && a.end === b.start)

/** All orderings of so many of the items, the list itself first. */
export const listPermutations = <Item>(list: readonly Item[], length = list.length): Item[][] =>
  length === 0
    ? [[]]
    : list.flatMap((item, index) =>
        listPermutations(list.toSpliced(index, 1), length - 1).map((rest) => [item, ...rest]),
      )

export const remapWires = <Wire extends PinWire>(wires: readonly Wire[], mapping: ReadonlyMap<string, string>) => {
  if (mapping.size === 0) return wires
  const mapped = (pin: string) => mapping.get(pin) ?? pin
  return wires.map((wire) => ({ ...wire, start: mapped(wire.start), end: mapped(wire.end) }))
}
