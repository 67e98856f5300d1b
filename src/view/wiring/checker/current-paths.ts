import { findDevice } from '#catalogue/devices/index.ts'
import { type LabelledPanel, listContacts } from '#catalogue/devices/pin-labels.ts'
import type { DeviceRecord, PinPair } from '#catalogue/devices/record.ts'

/** What the checker knows of where currents pass inside devices, and of the nets between them. */

export type Net = readonly string[]
export type Nets = readonly Net[]
export type Pair = readonly [string, string]

export interface Device {
  readonly record: DeviceRecord
  readonly letters: string | undefined
  readonly pins: Net
  /** Main poles, each from above to below. */
  readonly poles: readonly Pair[]
  readonly loads: readonly Pair[]
  /** Joined in every state. */
  readonly through: readonly Pair[]
  readonly switched: readonly Pair[]
  /** Where the current passes that a transformer measures. */
  readonly primary: readonly Pair[]
  readonly closedContacts: readonly Pair[]
  /** Those that close at the moment at which it pulls in. */
  readonly openContacts: readonly Pair[]
}

/** The devices that one of these pins belongs to. */
export const readDevices = ({ sprites }: LabelledPanel, wired: ReadonlySet<string>): Device[] =>
  [...sprites].flatMap(({ type = '', pins }) => {
    const ids = pins.map(({ id = '' }) => id)
    const record = findDevice(type)
    return record && ids.some((id) => wired.has(id)) ? readDevice(record, ids) : []
  })

function readDevice(record: DeviceRecord, pins: Net): Device {
  const named = (pairs: readonly PinPair[] = []) => pairs.map(([a, b]): Pair => [pins[a - 1]!, pins[b - 1]!])
  const joined = (isSwitched: boolean) =>
    record.pins.flatMap(({ joins = [], when }, at) =>
      (when !== undefined) === isSwitched ? [joins].flat().map((other): PinPair => [other, at + 1]) : [],
    )
  const groups = (...labels: string[]) =>
    named(record.groups?.filter(({ label }) => labels.includes(label)).map(({ pins: [a, b] }): PinPair => [a!, b!]))
  return {
    record,
    letters: record.letters,
    pins,
    poles: named(record.poles),
    loads: named(record.loads),
    through: named(joined(false)),
    switched: named([...joined(true), ...listContacts(record)]),
    primary: named(record.induces && record.measures),
    closedContacts: groups('NC'),
    // Those of a safety or level relay wait for more than its coil.
    openContacts: record.bubbles?.pulledIn ? groups('NO', '转换触点', '瞬动触点') : [],
  }
}

export const isContactor = ({ letters, poles }: Device) => letters === 'KM' && poles.length === 3
export const isOverloadRelay = ({ letters }: Device) => letters === 'FR'
export const isMotor = ({ letters }: Device) => letters === 'M'
export const isMeter = ({ letters = '' }: Device) => /^P|^TA$/.test(letters)
export const isBreaker = ({ letters }: Device) => letters === 'QF' || letters === 'QS'

/** Pins that a main circuit runs through, or ends on. */
export const mainPins = (device: Device): Net =>
  isBreaker(device) || isMotor(device)
    ? device.pins
    : [...device.poles, ...device.primary, ...(isOverloadRelay(device) ? device.through : [])].flat()

export const netOf = (nets: Nets, pin: string): Net => nets.find((net) => net.includes(pin)) ?? []

/** Letters of what a main circuit runs through on its way to a contactor. */
const IN_LINE = new Set(['QF', 'QS', 'KV', 'FU', 'TA', 'PA', 'PJ', 'FR'])
export const linePairs = ({ letters = '', through, switched }: Device): Pair[] =>
  IN_LINE.has(letters) ? [...through, ...switched] : []

/** A breaker, a fuse or the supply itself, which is no device, is on it. */
export const isSource = (net: Net, devices: readonly Device[]) =>
  net.some((pin) => {
    const device = devices.find(({ pins }) => pins.includes(pin))
    return !device || isBreaker(device) || device.letters === 'FU'
  })

/** From these pins through contacts and loads to nets that others share. */
export function followLoads(from: Net, nets: Nets, devices: readonly Device[], isShared: (net: Net) => boolean) {
  const met = new Set(from)
  /** The pins by which one comes to those nets. */
  const ends = new Set<string>()
  /** Not only loads that any two phases feed alike. */
  let hasOrder = false
  for (const pin of met) {
    const device = devices.find(({ pins }) => pins.includes(pin))
    if (!device) continue
    const paths = [...device.through, ...device.switched, ...device.loads]
    const own = paths.filter((path) => path.includes(pin)).flat()
    // A meter, say, tells of no path.
    const partners = own.length > 0 ? own : device.pins.filter((other) => !paths.flat().includes(other))
    hasOrder ||= own.length === 0 || isMotor(device)
    for (const partner of partners) {
      const net = netOf(nets, partner)
      if (partner === pin) continue
      if (isShared(net)) ends.add(partner)
      else for (const next of [partner, ...net]) met.add(next)
    }
  }
  return { ends, hasOrder }
}
