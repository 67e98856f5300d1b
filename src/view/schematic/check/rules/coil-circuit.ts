import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { ContactCondition } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Finding } from '#view/schematic/check/finding.ts'
import { openTrial } from '#view/schematic/check/trial.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import { isButton, isMomentary } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

export type Words = Pick<Finding, 'severity' | 'title' | 'detail' | 'suggestedAction'>

/** A coil and what its circuit can be fed through. */
export interface Circuit {
  coil: SchemaSymbol
  context: CheckContext
  /** Of the coil's device. */
  own: readonly SchemaSymbol[]
  /** The same for all coils. */
  hands: Hands
  /** It pulls in as soon as the breakers are closed, and no sensor is what does it. */
  startsItself: boolean
  isFedWithout(open: readonly SchemaSymbol[]): boolean
}

/** It has contacts of this kind and no others. */
export const isAll = (symbol: SchemaSymbol, kind: ContactCondition) => {
  const contacts = contactsOf(symbol)
  return contacts.length > 0 && contacts.every(({ when }) => when === kind)
}

/** Until something presses it or pulls it in. */
export const isOpenAtRest = (symbol: SchemaSymbol) => {
  const contacts = contactsOf(symbol)
  return contacts.length > 0 && contacts.every(({ when = '' }) => /([nN]o|main)Closed$/.test(when))
}

/** What hands work on the sheet. */
export interface Hands {
  buttons: readonly SchemaSymbol[]
  /** What lets a machine jog where it lies in series with the contact that holds. */
  parting: readonly SchemaSymbol[]
  /** Closed until they are pressed. */
  stops: readonly SchemaSymbol[]
  /** All other contacts that may stand open, but for those that only protect. */
  others: readonly SchemaSymbol[]
  /** Of each device with open and closed contacts, and no others. */
  opposed: readonly { tagName: string; open: readonly SchemaSymbol[]; closed: readonly SchemaSymbol[] }[]
  /** Buttons and sensors that start a machine. An end switch that only stops one is closed until then. */
  starters: readonly SchemaSymbol[]
  /** The devices that pull in as soon as the breakers are closed. */
  untouched: ReadonlySet<string>
}

export function findHands(context: CheckContext): Hands {
  const { symbols, devices } = context
  const switches = symbols.filter(({ symbolRole }) => symbolRole === 'switch')
  const stops = switches.filter((symbol) => isAll(symbol, 'device.ncClosed') && isStop(symbol))
  const isStopping = new Set(stops)
  return {
    // A limit switch may well be held closed by a cover, and opened by nobody's hand.
    buttons: switches.filter(isButton),
    parting: switches.filter(
      (symbol) => symbol.deviceType === 'switch' && (isAll(symbol, 'device.ncClosed') || !isMomentary(symbol)),
    ),
    stops,
    others: symbols.filter(
      (symbol) =>
        !isStopping.has(symbol) &&
        !SYMBOLS[symbol.symbolType].guard &&
        !isAll(symbol, 'device.frNcClosed') &&
        symbol.pinList.some((_, pin) => context.canOpen(symbol, pin)),
    ),
    opposed: devices.flatMap(({ deviceId, deviceType, tagName }) => {
      if (hasCoil(deviceType)) return []
      const members = context.membersOf(deviceId)
      const open = members.filter((symbol) => isAll(symbol, 'device.noClosed'))
      const closed = members.filter((symbol) => isAll(symbol, 'device.ncClosed'))
      const areAll = open.length + closed.length === members.length
      return open.length > 0 && closed.length > 0 && areAll ? [{ tagName, open, closed }] : []
    }),
    starters: switches.filter(
      (symbol) => SYMBOLS[symbol.symbolType].senses || (isMomentary(symbol) && isAll(symbol, 'device.noClosed')),
    ),
    untouched: openTrial(context).push([]).closed,
  }
}

type Way = readonly [string, string]

export const endsOf = (symbol: SchemaSymbol, context: CheckContext): Way => [
  context.conductorOf(symbol, 0),
  context.conductorOf(symbol, 1),
]

/** What a contact joins, also behind the switch or the button for jogging that may lie in series with it. */
export function waysThrough(contact: SchemaSymbol, context: CheckContext, { parting }: Hands): Way[] {
  const [a, b] = endsOf(contact, context)
  const beyond = (place: string) =>
    parting.flatMap((symbol) => {
      const [one, other] = endsOf(symbol, context)
      return one === place ? [other] : other === place ? [one] : []
    })
  return [[a, b], ...beyond(a).map((end): Way => [end, b]), ...beyond(b).map((end): Way => [a, end])]
}

/** Whether a contact leads past a button. */
export function isAcross(contact: SchemaSymbol, button: SchemaSymbol, { context, hands }: Circuit): boolean {
  const ends = endsOf(button, context)
  return waysThrough(contact, context, hands).some((way) => ends.every((end) => way.includes(end)))
}

export const isEmergencyStop = ({ symbolRole, deviceType }: SchemaSymbol) =>
  symbolRole === 'switch' && deviceType === 'emergency_switch'
const isStop = (symbol: SchemaSymbol) => isEmergencyStop(symbol) || isMomentary(symbol)
