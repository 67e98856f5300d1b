import { type LabelledPanel, listContacts } from '#catalogue/devices/pin-labels.ts'
import { buildPinUnionFind, joinWires, type PinWire, pinsOfWires } from '#catalogue/devices/wire-sets.ts'
import { type Device, isOverloadRelay, mainPins, readDevices } from './current-paths.ts'
import {
  areContactsKnown,
  isClosedIn,
  isRelay,
  type Joint,
  listJoints,
  statesOf,
  usualState,
  workingState,
} from './device-states.ts'
import { traceMainLine } from './main-line.ts'
import { workSideBySide } from './side-by-side.ts'
import { isFed, kindOf, type Load, WorkedCircuit } from './worked-circuit.ts'

const isLight = ({ letters }: Device) => letters === 'HL' || letters === 'HA'
/** Its contacts, coils and lights may be wired in any way that does the same. At other devices each wire counts. */
const isControl = (device: Device) =>
  isLight(device) || (/^(K[AMT]|S[ABLQ]|FR)$/.test(device.letters ?? '') && listContacts(device.record).length > 0)

/** One end of each coil and light stays on its supply: no contact may stand there but those of overload relays. */
const findLasting = (circuit: WorkedCircuit, devices: readonly Device[]) =>
  circuit
    .feed(({ of, when }) => {
      const device = devices[of]!
      return !when || !isControl(device) || (isOverloadRelay(device) && when.includes(usualState(device)))
    })
    .map((ends) => ends.map(kindOf))

/**
 * Counts what reaches each load whatever other devices do. A fuse keeps everything from it; a stop button or an interlock
 * keeps it from coils; a start button from a coil that hasn't pulled in.
 */
function watchBarriers(devices: readonly Device[], loads: readonly Load[]) {
  const coils = loads.filter((load) => !isLight(load.device))
  const barriers = devices.flatMap((device, of) => {
    if (!isControl(device)) return { isClosed: (joint: Joint) => joint.of !== of, behind: loads }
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
  return (circuit: WorkedCircuit) =>
    barriers.flatMap(({ isClosed, behind }) => {
      const fed = circuit.feed(isClosed)
      return behind.map((load) => {
        const ends = fed[loads.indexOf(load)]!
        return ends.filter(Boolean).length + Number(isFed(ends))
      })
    })
}

/**
 * Answers whether another wiring of the control circuit does the same as the reference and is as safe. To know, both are
 * worked side by side.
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

  const theirs = open(reference)
  const mainNets = readMainNets(reference)
  const lasting = findLasting(theirs, devices)
  const countLive = watchBarriers(devices, loads)
  const live = countLive(theirs)

  const isUnderstood =
    supplies.filter((pin) => phases.has(pin)).length === 3 &&
    devices.every(areContactsKnown) &&
    readMainNets([...reference, ...contacts]) === mainNets &&
    workSideBySide(devices, loads, theirs, theirs)?.size === loads.length
  return (wires) => {
    if (!isUnderstood || [wires, [...wires, ...contacts]].some((all) => readMainNets(all) !== mainNets)) return false
    const mine = open(wires)
    return (
      findLasting(mine, devices).every((ends, at) => lasting[at]!.every((kind) => kind === 0 || ends.includes(kind))) &&
      workSideBySide(devices, loads, theirs, mine) !== null &&
      countLive(mine).every((count, at) => count <= live[at]!)
    )
  }
}
