import {
  buildPinUnionFind,
  disjointSets,
  findLoopClosingWires,
  isSameWire,
  joinWires,
  type PinWire,
  pinsOfWires,
  remapWires,
} from '#catalogue/devices/wire-sets.ts'

/** Each list in the order of the wiring that it is taken from. */
export interface Differences<Wire> {
  /** How many joints between pins are as in the reference. */
  correct: number
  /** Wires of the user that join what the reference keeps apart. */
  wrong: Wire[]
  /** The fewest wires of the reference that complete its nets. */
  missing: PinWire[]
  /** Wires of the user that a right net doesn't need. */
  extra: Wire[]
}

/** Compares what is joined to what, whatever wires were used. Bridged pins are joined in both wirings. */
export function compareWirings<Wire extends PinWire>(
  reference: readonly PinWire[],
  user: readonly Wire[],
  bridges: readonly PinWire[],
): Differences<Wire> {
  const { rootOf: referenceNet } = joinWires([...bridges, ...reference])
  const { rootOf: userNet, loopClosing } = joinWires<PinWire>([...bridges, ...user])

  const wrong = user.filter(({ start, end }) => referenceNet(start) !== referenceNet(end))

  // A wire that leads from one of the user's nets to another is missing, unless those before it in its net do the same.
  const completed = disjointSets<string>()
  const missing = reference.filter(({ start, end }) => {
    const from = userNet(start)
    const to = userNet(end)
    if (from === to) return false
    const within = referenceNet(start)
    return completed.join(`${within} ${from}`, `${within} ${to}`)
  })

  const faulty = new Set(Array.from(pinsOfWires([...wrong, ...missing]), referenceNet))
  const rightPins = [...pinsOfWires(reference)].filter((pin) => !faulty.has(referenceNet(pin)))
  const rightNets = new Set(rightPins.map(referenceNet))

  // In a net with a fault, only the joints that its wires make: nobody has made those of its bridges.
  const within = user.filter(
    ({ start, end }) => referenceNet(start) === referenceNet(end) && faulty.has(referenceNet(start)),
  )
  const idle = new Set(findLoopClosingWires<PinWire>([...bridges, ...within]))

  const loops = new Set(loopClosing.map(({ start }) => referenceNet(start)))
  const mayHaveExtra = ({ start }: PinWire) => rightNets.has(referenceNet(start)) && loops.has(referenceNet(start))
  return {
    correct: rightPins.length - rightNets.size + within.filter((wire) => !idle.has(wire)).length,
    wrong,
    missing,
    extra: findExtraWires(reference.filter(mayHaveExtra), user.filter(mayHaveExtra), bridges),
  }
}

/** Wires that close a loop. Those that the reference has too are needed, even where it has loops itself. */
function findExtraWires<Wire extends PinWire>(
  reference: readonly PinWire[],
  user: readonly Wire[],
  bridges: readonly PinWire[],
): Wire[] {
  const { rootByPin } = buildPinUnionFind(pinsOfWires([...reference, ...user]), bridges)
  const wanted = [...remapWires(reference, rootByPin)]
  const isWanted = (wire: PinWire) => {
    const at = wanted.findIndex((other) => isSameWire(wire, other))
    if (at >= 0) wanted.splice(at, 1)
    return at >= 0
  }
  const unwanted = new Set(remapWires(user, rootByPin).flatMap((wire, at) => (isWanted(wire) ? [] : [user[at]!])))
  const wantedFirst = [...user.filter((wire) => !unwanted.has(wire)), ...unwanted]
  const closing = new Set(findLoopClosingWires<PinWire>([...bridges, ...wantedFirst]))
  return user.filter((wire) => unwanted.has(wire) && closing.has(wire))
}
