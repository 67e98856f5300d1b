import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { Contact, ContactCondition, PowerKind } from '#catalogue/symbols/record.ts'
import { isContactClosed } from '#view/schematic/circuit/contacts.ts'
import { isCoilFed } from '#view/schematic/circuit/loads.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { deviceLabel, symbolLabel } from './describe.ts'
import type { SceneIndex, Solved } from './solve.ts'

const OPEN_WORDS: { readonly [When in ContactCondition]: string } = {
  'device.switchClosed': '未合闸',
  'device.mainClosed': '主触点未闭合',
  'device.noClosed': '常开触点未闭合',
  'device.ncClosed': '常闭触点断开',
  'device.frNoClosed': '常开触点未闭合',
  'device.frNcClosed': '常闭触点断开',
  'device.timeDelayNoClosed': '延时常开触点未闭合',
  'device.timeDelayNcClosed': '延时常闭触点断开',
}

/**
 * Names the one open contact that keeps a coil off since a hand has moved something: an interlock, a tripped relay, a
 * breaker that is off.
 */
export function describeBlocker(before: Solved, after: Solved, index: SceneIndex): string | undefined {
  const known = new Set(findBlockers(before, index))
  return findBlockers(after, index).find((blocker) => !known.has(blocker))
}

/** A button that nobody has pressed yet keeps nothing off. */
const waitsForHand = ({ deviceType }: DeviceRecord, { when }: Contact) =>
  when === 'device.noClosed' && !hasCoil(deviceType)

/** Closed, each of these contacts alone would let a coil pull in. */
function findBlockers({ result, devices }: Solved, index: SceneIndex): string[] {
  const { symbols, lines, pins, loadResults } = result
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  const contacts = symbols.flatMap(({ deviceId, pinIds, conductors }) => {
    const device = deviceId === undefined ? undefined : devices.get(deviceId)
    return conductors.flatMap((contact) => {
      const ends = [pinIds[contact.from], pinIds[contact.to]] as [string, string]
      if (!isContactClosed(contact, device?.state))
        return device && !waitsForHand(device, contact) ? [{ device, when: contact.when!, ends }] : []
      join(...ends)
      return []
    })
  })
  const powers = new Map<string, readonly PowerKind[]>()
  for (const { id, powerSet } of pins) if (powerSet.length > 0) powers.set(find(id), powerSet)
  const coils = symbols
    .filter(({ id, load }) => load === 'coil' && !loadResults.get(id)?.energized)
    .map(({ id, deviceId, pinIds }) => ({ id, deviceId, nodes: pinIds.slice(0, 2).map(find) }))

  return contacts.flatMap(({ device, when, ends }) => {
    const [a, b] = ends.map(find) as [string, string]
    // With power on both sides it isn't this contact that is missing.
    if (a === b || (powers.has(a) && powers.has(b))) return []
    const carried = powers.get(a) ?? powers.get(b) ?? []
    const at = (node: string) => (node === a || node === b ? carried : (powers.get(node) ?? []))
    return coils
      .filter(
        ({ deviceId, nodes }) =>
          // A coil doesn't wait for the contact by which it holds itself.
          deviceId !== device.deviceId &&
          nodes.some((node) => node === a || node === b) &&
          isCoilFed(at(nodes[0]!), at(nodes[1]!)),
      )
      .map(
        ({ id }) => `${deviceLabel(device)} ${OPEN_WORDS[when]}，${symbolLabel(index.symbols.get(id)!)} 线圈不能得电`,
      )
  })
}
