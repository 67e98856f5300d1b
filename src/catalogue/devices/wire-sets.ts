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

const disjointSets = () => {
  const parents = new Map<string, string>()
  const find = (pin: string): string => {
    let root = pin
    for (let next = parents.get(root); next !== undefined && next !== root; next = parents.get(root)) root = next
    for (let at = pin; at !== root; ) {
      const next = parents.get(at)!
      parents.set(at, root)
      at = next
    }
    return root
  }
  /** Joins two sets; false when they were one already. The root of the end goes under that of the start. */
  const join = (start: string, end: string) => {
    const [a, b] = [find(start), find(end)]
    if (a === b) return false
    parents.set(b, a)
    return true
  }
  return { find, join }
}

export const buildPinUnionFind = (pins: readonly string[], wires: readonly PinWire[]): PinNets => {
  const sets = disjointSets()
  for (const { start, end } of wires) sets.join(start, end)
  const rootByPin = new Map(pins.map((pin) => [pin, sets.find(pin)]))
  const groups = new Map<string, string[]>()
  for (const [pin, root] of rootByPin) {
    const group = groups.get(root)
    if (group) group.push(pin)
    else groups.set(root, [pin])
  }
  return { rootByPin, groups }
}

/** Every pin that a wire ends on, once. */
export const pinsOfWires = (wires: readonly PinWire[]): string[] => [
  ...new Set(wires.flatMap(({ start, end }) => [start, end])),
]

export const isSameWire = (a: PinWire, b: PinWire) =>
  (a.start === b.start && a.end === b.end) || (a.start === b.end && a.end === b.start)

/** The wires whose ends were joined already when they came: a spanning forest does without them. */
export const findLoopClosingWires = <Wire extends PinWire>(wires: readonly Wire[]): Wire[] => {
  const sets = disjointSets()
  return wires.filter(({ start, end }) => !sets.join(start, end))
}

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
