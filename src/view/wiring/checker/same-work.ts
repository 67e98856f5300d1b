import { type LabelledPanel, listContacts } from '#catalogue/devices/pin-labels.ts'
import { buildPinUnionFind, joinWires, type PinWire, pinsOfWires } from '#catalogue/devices/wire-sets.ts'
import { type Device, isOverloadRelay, mainPins, readDevices } from './current-paths.ts'
import {
  areContactsKnown,
  BRIDGING,
  CHANGING,
  elapse,
  isClosedIn,
  isRelay,
  isTimer,
  type Joint,
  listJoints,
  statesOf,
  usualState,
  workingState,
} from './device-states.ts'
import { traceMainLine } from './main-line.ts'
import { isFed, kindOf, type Load, type Rest, WorkedCircuit } from './worked-circuit.ts'

/** How many devices are out of their usual positions at a time. */
const MOST_OPERATED = 3
/** Circuits larger than those of exercises aren't worked through. */
const MOST_SITUATIONS = 500

const isLight = ({ letters }: Device) => letters === 'HL' || letters === 'HA'
/** Its contacts, coils and lights may be wired in any way that does the same. At other devices each wire counts. */
const isControl = (device: Device) =>
  isLight(device) || (/^(K[AMT]|S[ABLQ]|FR)$/.test(device.letters ?? '') && listContacts(device.record).length > 0)

/**
 * Answers whether another wiring of the control circuit does the same as the reference and is as safe. To know, both are
 * worked as a tester does: every switch and timer in every order, some of them at a time.
 */
export function watchWork(
  reference: readonly PinWire[],
  panel: LabelledPanel,
  bridges: readonly PinWire[],
  wired = pinsOfWires(reference),
): (wires: readonly PinWire[]) => boolean {
  const devices = readDevices(panel, wired)
  const nets = [...buildPinUnionFind(wired, [...bridges, ...reference]).groups.values()]
  const phases = new Set([...traceMainLine(nets, devices).feeds.values()].flatMap(({ phase }) => phase))
  const joints = listJoints(devices)
  const loads = devices.filter(isControl).flatMap((device) => {
    const placeOf = (pin: string) => device.pins.indexOf(pin) + 1
    const groups = device.record.groups ?? []
    return device.loads.map((ends): Load => {
      const mayTurn = groups.some(({ pins }) => ends.every((end) => pins.includes(placeOf(end))))
      return { device, of: devices.indexOf(device), ends, mayTurn }
    })
  })
  const supplies = [...wired]
    .filter((pin) => !devices.some(({ pins }) => pins.includes(pin)))
    .sort((a, b) => Number(phases.has(b)) - Number(phases.has(a)))
  const open = (wires: readonly PinWire[]) => new WorkedCircuit([...bridges, ...wires], joints, loads, supplies)

  const mainEnds = [...supplies, ...devices.flatMap((device) => (isControl(device) ? mainPins(device) : device.pins))]
  const contacts = joints.flatMap(({ ends: [start, end] }) =>
    mainEnds.includes(start) && mainEnds.includes(end) ? [] : { start, end },
  )
  /** Which ends of the main circuit are joined. */
  const readMainNets = (wires: readonly PinWire[]) => {
    const roots = mainEnds.map(joinWires([...bridges, ...wires]).rootOf)
    return roots.map((root) => roots.indexOf(root)).join()
  }

  /** One end of each coil and light stays on its supply: no contact may stand there but those of overload relays. */
  const findLasting = (circuit: WorkedCircuit) =>
    circuit
      .feed(({ of, when }) => {
        const device = devices[of]!
        return !when || !isControl(device) || (isOverloadRelay(device) && when.includes(usualState(device)))
      })
      .map((ends) => ends.map(kindOf))

  /**
   * What is kept from loads whatever other devices do: by a fuse; from coils also by a stop button or an interlock; and from
   * a coil that hasn't pulled in by its start button.
   */
  const barriers = devices.flatMap((device, of) => {
    if (!isControl(device)) return { isClosed: (joint: Joint) => joint.of !== of, behind: loads }
    const coils = loads.filter((load) => !isLight(load.device))
    if (isRelay(device))
      return {
        isClosed: (joint: Joint) => joint.of !== of || isClosedIn(joint, workingState(device)),
        behind: coils,
      }
    return statesOf(device).flatMap((state) => {
      const isClosed = (joint: Joint) => joint.of !== of || isClosedIn(joint, state)
      const resting = coils.map((coil) => ({
        isClosed: (joint: Joint) =>
          isClosed(joint) && (joint.of !== coil.of || isClosedIn(joint, usualState(coil.device))),
        behind: [coil],
      }))
      return [{ isClosed, behind: coils }, ...resting]
    })
  })
  const countLive = (circuit: WorkedCircuit) =>
    barriers.flatMap(({ isClosed, behind }) => {
      const fed = circuit.feed(isClosed)
      return behind.map((load) => {
        const ends = fed[loads.indexOf(load)]!
        return ends.filter(Boolean).length + Number(isFed(ends))
      })
    })

  const theirs = open(reference)
  const mainNets = readMainNets(reference)
  const lasting = findLasting(theirs)
  const live = countLive(theirs)
  const everFed = new Set<Load>()

  const usual = devices.map(usualState)
  const places = [...devices.keys()]
  const timers = places.filter((of) => isTimer(devices[of]!))
  const switches = places.filter(
    (of) => !isRelay(devices[of]!) && joints.some((joint) => joint.of === of && joint.when),
  )

  const showsSame = (one: Rest, other: Rest) =>
    loads.every(({ device }, at) => {
      const [shown, own] = [one.shown[at], other.shown[at]]
      // A timer may go on after its work is done.
      return shown === own || (isTimer(device) && (!shown || !own))
    })

  function worksAlike(mine: WorkedCircuit) {
    const set = ([one, other]: readonly [Rest, Rest], of: number, state: string, own = state) =>
      [theirs.settle(one.states.with(of, state)), mine.settle(other.states.with(of, own))] as const
    const met = new Set<string>()
    const situations = [[theirs.settle(usual), mine.settle(usual)] as const]
    for (const [one, other] of situations) {
      // Two contactors that race for their interlocks do so in both.
      if (!one && !other) continue
      if (!one || !other) return false
      if (!showsSame(one, other)) return false
      for (const [at, load] of loads.entries()) if (one.shown[at]) everFed.add(load)
      const key = `${one.states} ${other.states}`
      if (met.has(key)) continue
      met.add(key)
      if (met.size > MOST_SITUATIONS) return false

      for (const of of timers) {
        const over = [one, other].map(({ states }) => elapse(devices[of]!, states[of]!))
        situations.push(set([one, other], of, over[0]!, over[1]))
      }
      const operated = switches.filter((of) => one.states[of] !== usual[of])
      for (const of of switches) {
        if (operated.length === MOST_OPERATED && !operated.includes(of)) continue
        for (const between of [CHANGING, BRIDGING]) {
          const [first, second] = set([one, other], of, between)
          if (!first !== !second) return false
          if (!first || !second) continue
          if (between === BRIDGING && !showsSame(first, second)) return false
          for (const state of statesOf(devices[of]!))
            if (state !== one.states[of]) situations.push(set([first, second], of, state))
        }
      }
    }
    return true
  }

  const isUnderstood =
    supplies.filter((pin) => phases.has(pin)).length === 3 &&
    devices.every(areContactsKnown) &&
    readMainNets([...reference, ...contacts]) === mainNets &&
    worksAlike(theirs) &&
    everFed.size === loads.length
  return (wires) => {
    if (!isUnderstood || [wires, [...wires, ...contacts]].some((all) => readMainNets(all) !== mainNets)) return false
    const mine = open(wires)
    return (
      findLasting(mine).every((ends, at) => lasting[at]!.every((kind) => kind === 0 || ends.includes(kind))) &&
      worksAlike(mine) &&
      countLive(mine).every((count, at) => count <= live[at]!)
    )
  }
}
