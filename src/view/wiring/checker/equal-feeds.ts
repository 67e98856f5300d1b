import type { LabelledPanel } from '#catalogue/devices/pin-labels.ts'
import {
  buildPinUnionFind,
  joinWires,
  listPermutations,
  type PinWire,
  pinsOfWires,
} from '#catalogue/devices/wire-sets.ts'
import {
  type Device,
  followLoads,
  isBreaker,
  isContactor,
  isMeter,
  isMotor,
  isOverloadRelay,
  isSource,
  mainPins,
  type Net,
  type Nets,
  netOf,
  type Pair,
  readDevices,
} from './current-paths.ts'
import { joinNets } from './equal-circuits.ts'
import { isProtectedBy, traceMainLine } from './main-line.ts'

/** How the user's wiring compares with a reference. */
export interface Comparison {
  countFaults(reference: readonly PinWire[]): number
  /** Where the user has what this reference has at a pin: the name of a net. */
  findPlaces(reference: readonly PinWire[]): (pin: string) => string
  isWired(pin: string): boolean
}

interface User extends Pick<Comparison, 'isWired'> {
  /** Where the user has a pin of the nets that are looked at. */
  placeOf(pin: string): string
}

/** Answers the reference in the form with the fewest faults: goes from each form to the best of its like. */
const chooseForm =
  (formsLike: (nets: Nets, devices: readonly Device[], user: User) => Nets[]) =>
  (
    reference: readonly PinWire[],
    panel: LabelledPanel,
    bridges: readonly PinWire[],
    { countFaults, findPlaces, isWired }: Comparison,
  ): readonly PinWire[] => {
    const wired = pinsOfWires(reference)
    const devices = readDevices(panel, wired)
    let next: Nets | undefined = [...buildPinUnionFind(wired, [...bridges, ...reference]).groups.values()]
    let [best, fewest] = [reference, countFaults(reference)]
    while (next && fewest >= 1) {
      const forms = formsLike(next, devices, { placeOf: findPlaces(best), isWired })
      next = undefined
      for (const form of forms) {
        const wires = joinNets(form, reference, bridges)
        const faults = countFaults(wires)
        if (faults < fewest) [best, fewest, next] = [wires, faults, form]
      }
    }
    return best
  }

/**
 * Overload contacts, and only these, may also stand behind the coils, in neutral. Whoever has left one out is told where
 * the drawing has it.
 */
export const moveOverloadContacts = chooseForm((nets, devices, { isWired }) => {
  const forms: Nets[] = []
  const contacts = devices.filter(isOverloadRelay).flatMap(({ closedContacts }) => closedContacts)
  for (const contact of contacts.filter((ends) => ends.some(isWired)))
    forms.push(...moveBehindLoads(contact, forms.at(-1) ?? nets, devices))
  return forms
})

/** Contactors and overload relays may follow each other in other orders, as long as the same currents pass them. */
export const reorderLine = chooseForm((nets, devices) => [
  ...listFedByOthers(nets, devices),
  ...listOverloadFirst(nets, devices),
  ...devices.flatMap((device) => turnContactor(device, nets, devices)),
])

/** Three phases may enter a breaker in turn. Meters, though, are told which ones they measure. */
export const turnSupply = chooseForm((nets, devices) =>
  devices.some(isMeter) ? [] : devices.filter(isBreaker).flatMap((device) => shiftPhases(device, nets, devices)),
)

/** Phases may be others, as long as motors turn the same way and meters measure the same. */
export const changePhases = chooseForm((nets, devices, user) => [
  ...devices
    .filter((device) => !isBreaker(device))
    .flatMap((device) => [...turnContactor(device, nets, devices), ...shiftPhases(device, nets, devices)]),
  ...moveTaps(nets, devices, user),
])

function moveBehindLoads(contact: Pair, all: Nets, devices: readonly Device[]): Nets[] {
  const nets = all.map((net) => net.filter((pin) => !contact.includes(pin)))
  const [one, other] = contact.map((pin) => nets[all.indexOf(netOf(all, pin))])
  if (!one || !other || one === other) return []
  const [before, behind] = isSource(other, devices) ? [other, one] : [one, other]
  const { ends } = followLoads(behind, nets, devices, (net) => net === before || isSource(net, devices))
  const end = netOf(nets, [...ends][0] ?? '')
  if (end === before || [...ends].some((pin) => !end.includes(pin))) return []
  return [
    [
      ...nets.filter((net) => net !== before && net !== behind && net !== end),
      [...before, ...behind],
      [...ends, contact[0]],
      [...end.filter((pin) => !ends.has(pin)), contact[1]],
    ],
  ]
}

const exchange = (nets: Nets, pins: Iterable<Pair>): Nets => {
  const by = new Map(pins)
  return nets.map((net) => net.map((pin) => by.get(pin) ?? pin))
}

const moveTo = (nets: Nets, moved: ReadonlyMap<string, Net>): Nets =>
  nets.map((net) => [
    ...net.filter((pin) => !moved.has(pin)),
    ...[...moved.keys()].filter((pin) => moved.get(pin) === net),
  ])

const joinsInStar = ({ poles }: Device, nets: Nets) =>
  [0, 1].some((side) => new Set(poles.map((pole) => netOf(nets, pole[side]!)[0])).size === 1)

/** Contactors that join the ends of a motor's windings, in star or in delta, do so either way round. */
function turnContactor(device: Device, nets: Nets, devices: readonly Device[]): Nets[] {
  const isStar = (other: Device) => isContactor(other) && joinsInStar(other, nets)
  const sharesEnds = (star: Device) =>
    [0, 1].some((side) =>
      device.poles.every((pole) => star.poles.flat().some((pin) => netOf(nets, pole[side]!).includes(pin))),
    )
  if (!isContactor(device) || !(isStar(device) || devices.some((other) => isStar(other) && sharesEnds(other))))
    return []
  return [exchange(nets, [...device.poles, ...device.poles.map(([above, below]): Pair => [below, above])])]
}

/** The terminals by which three phases enter a breaker or an overload relay, leave a contactor or end on a motor. */
function trioOf(device: Device): string[] {
  if (isBreaker(device)) return device.poles.map(([above]) => above)
  if (isContactor(device)) return device.poles.map(([, below]) => below)
  if (isOverloadRelay(device)) return device.through.map(([above]) => above)
  return isMotor(device) ? [...new Set(device.loads.map(([end]) => end))] : []
}

/** A motor turns the same way when each phase takes the place of the next, also one beside the panel. Lamps take any. */
function shiftPhases(device: Device, nets: Nets, devices: readonly Device[]): Nets[] {
  const trio = trioOf(device)
  if (trio.length !== 3 || new Set(trio.map((pin) => netOf(nets, pin)[0])).size < 3) return []
  const behind = trio.flatMap((pin) => netOf(nets, pin)).filter((pin) => !trio.includes(pin))
  const hasOnlyLamps =
    !devices.some(isMotor) && behind.every((pin) => devices.some(({ loads }) => loads.flat().includes(pin)))
  const isShift = ([first, second]: string[]) => trio.indexOf(second!) === (trio.indexOf(first!) + 1) % 3
  return listPermutations(trio)
    .slice(1)
    .filter((order) => hasOnlyLamps || isShift(order))
    .map((order) =>
      exchange(
        nets,
        trio.map((pin, at): Pair => [pin, order[at]!]),
      ),
    )
    .filter((form) => feedsWindings(form, devices))
}

/** A winding between two phases does nothing when both its ends come to lie on one, which depends on the contactors. */
function feedsWindings(nets: Nets, devices: readonly Device[]) {
  const closed = devices.flatMap((device) => [
    ...device.through,
    ...(joinsInStar(device, nets) ? [] : device.poles),
    ...nets.flatMap((net) => net.map((pin): Pair => [net[0]!, pin])),
  ])
  const { rootOf } = joinWires(closed.map(([start, end]) => ({ start, end })))
  // Those of a motor with three terminals are joined inside it.
  const windings = devices.filter(isMotor).flatMap(({ loads }) => (new Set(loads.flat()).size === 6 ? loads : []))
  return windings.every(([start, end]) => rootOf(start) !== rootOf(end))
}

/**
 * A contactor that only pulls in with another one may be fed from before or from behind it: the one for delta, say. Where
 * there is no other motor, the overload relay may lie between them.
 */
function listFedByOthers(nets: Nets, devices: readonly Device[]): Nets[] {
  const contactors = devices.filter(isContactor)
  const heaters = devices.filter(isMotor).length === 1 ? devices.filter(isOverloadRelay) : []
  const acrossHeater = (net: Net) =>
    heaters.flatMap(({ through }) =>
      through
        .filter((pair) => pair.some((pin) => net.includes(pin)))
        .map((pair) => pair.find((pin) => !net.includes(pin))!),
    )
  return contactors.flatMap((one) =>
    contactors.flatMap((other) => {
      if (one === other || !isWaitingFor(one, other, nets, devices)) return []
      const lines = other.poles.map((pole) =>
        [...pole, ...pole.flatMap((pin) => acrossHeater(netOf(nets, pin)))].map((pin) => netOf(nets, pin)),
      )
      return [0, 1, 2].flatMap((place) => {
        const moved = new Map<string, Net>()
        for (const pin of one.poles.flat())
          for (const line of lines)
            if (line[place] && line.some((net) => net.includes(pin))) moved.set(pin, line[place])
        return new Set(moved.values()).size === 3 ? [moveTo(nets, moved)] : []
      })
    }),
  )
}

/** An overload relay behind a motor's contactors may as well stand before them. */
function listOverloadFirst(nets: Nets, devices: readonly Device[]): Nets[] {
  return devices.filter(isOverloadRelay).flatMap(({ through }) => {
    const isOnRelay = (pin: string) => through.some(([above]) => netOf(nets, above).includes(pin))
    const poles = devices
      .filter((device) => isContactor(device) && device.poles.every(([, below]) => isOnRelay(below)))
      .flatMap((device) => device.poles)
    const tops = poles.map(([top]) => top)
    const changed = through.map(([above, below]) => {
      const [entry, exit] = [netOf(nets, above), netOf(nets, below)]
      const supply = netOf(nets, poles.find(([, end]) => entry.includes(end))?.[0] ?? '')
      return {
        old: [entry, exit, supply],
        now: [
          [...supply.filter((pin) => !tops.includes(pin)), above],
          [...supply.filter((pin) => tops.includes(pin)), below],
          [...entry, ...exit].filter((pin) => pin !== above && pin !== below),
        ],
      }
    })
    const old = new Set(changed.flatMap((phase) => phase.old))
    const isLine = old.size === 9 && [...old].every(({ length }) => length > 0)
    return isLine ? [[...nets.filter((net) => !old.has(net)), ...changed.flatMap(({ now }) => now)]] : []
  })
}

/** Whether the first one's coil can only be fed by a contact of the other one, or from where that one's coil is. */
function isWaitingFor(one: Device, other: Device, nets: Nets, devices: readonly Device[]) {
  const coil: Net = one.loads[0] ?? []
  const own = [...other.openContacts, ...other.poles].flat()
  const paths = devices.flatMap((device) =>
    [...device.through, ...device.switched].filter(
      (path) => device !== other || !path.every((pin) => own.includes(pin)),
    ),
  )
  const isFed = (end: string, past: Net) => {
    const met = new Set([netOf(nets, end)])
    // The set grows while it is walked.
    for (const net of met)
      for (const path of paths)
        if (path.some((pin) => net.includes(pin)))
          for (const next of path.map((pin) => netOf(nets, pin))) if (next !== past) met.add(next)
    return [...met].some((net) => isSource(net, devices))
  }
  return (other.loads[0] ?? []).some((pin) => {
    const past = netOf(nets, pin)
    return !isSource(past, devices) && coil.every((end) => !past.includes(end)) && coil.some((end) => !isFed(end, past))
  })
}

/**
 * What hangs between one phase and neutral may take any phase, and a load between two phases any two, as long as the same
 * devices protect it. Only meters are told which ones they measure. On which side of a current transformer something hangs
 * makes no difference. Each goes to where the user has it.
 */
function moveTaps(nets: Nets, devices: readonly Device[], { placeOf }: User): Nets[] {
  const { feeds, pins, isShared } = traceMainLine(nets, devices)
  const isAt = (place: string) => (net: Net) => net.some((pin) => pins.has(pin) && placeOf(pin) === place)
  const phaseAt = (pin: string) => feeds.get([...feeds.keys()].find(isAt(placeOf(pin))) ?? [])?.phase

  const fixed = new Set([...pins, ...devices.filter((device) => !isBreaker(device)).flatMap(mainPins)])
  const moved = new Map<string, Net>()
  for (const pin of devices.flatMap(({ pins }) => pins)) {
    const from = netOf(nets, pin)
    const feed = feeds.get(from)
    if (fixed.has(pin) || !feed || isAt(placeOf(pin))(from)) continue
    const { ends, hasOrder } = followLoads([pin], nets, devices, isShared)
    const others = [...ends].filter((end) => feeds.has(netOf(nets, end)))
    const isOnSame = (end: string) => feeds.get(netOf(nets, end))!.phase === feed.phase
    const mayChange = others.every((end) =>
      isOnSame(end) ? phaseAt(end) === phaseAt(pin) : !hasOrder && phaseAt(end) !== phaseAt(pin),
    )
    const to = [...feeds].find(
      ([net, { phase, behind }]) =>
        isProtectedBy(behind, feed.behind) && (mayChange || phase === feed.phase) && isAt(placeOf(pin))(net),
    )
    if (to) moved.set(pin, to[0])
  }
  return moved.size > 0 ? [moveTo(nets, moved)] : []
}
