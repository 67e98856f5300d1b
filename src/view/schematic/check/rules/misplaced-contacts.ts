import { recordOf } from '#catalogue/symbols/index.ts'
import type { ContactCondition } from '#catalogue/symbols/record.ts'
import { type CheckContext, isOutput, takesCurrent } from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import { withSingleButtons } from '#view/schematic/check/single-buttons.ts'
import { openTrial } from '#view/schematic/check/trial.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { hasCoil, isTimer } from '#view/schematic/model/device-state.ts'
import { isButton, isMomentary, isSensor } from '#view/schematic/symbols/hands.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { readRelay } from './overloads.ts'

type Words = Pick<Finding, 'severity' | 'title' | 'detail' | 'suggestedAction'>

/** A coil and what its circuit can be fed through. */
interface Circuit {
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

/** Contacts of the wrong kind, or in the wrong place, by which a coil can't start or can't be stopped. */
export const checkMisplacedContacts: Rule = function* (drawn) {
  const context = withSingleButtons(drawn)
  const hands = findHands(context)
  for (const coil of context.symbols) {
    if (coil.symbolRole !== 'coil' || !coil.deviceId || context.wiredPins(coil).length < 2) continue
    const isFedWithout: Circuit['isFedWithout'] = (open) =>
      [0, 1].every((pin) => context.isFedWithout(coil, pin, new Set(open)))
    if (!isFedWithout([])) continue
    const own = context.membersOf(coil.deviceId)
    const startsItself = hands.untouched.has(coil.deviceId) && isFedWithout([...own, ...hands.starters])
    const circuit = { coil, context, own, hands, startsItself, isFedWithout }
    const fault =
      findWrongHold(circuit) ??
      findOpenStop(circuit) ??
      findClosedBesideStart(circuit) ??
      findBypassedStart(circuit) ??
      findStartWithoutSupply(circuit) ??
      findOpposedContacts(circuit) ??
      findTrippedContact(circuit)
    if (fault) yield about(coil, '线圈检查', fault)
  }
}

/** It has contacts of this kind and no others. */
const isAll = (symbol: SchemaSymbol, kind: ContactCondition) => {
  const contacts = contactsOf(symbol)
  return contacts.length > 0 && contacts.every(({ when }) => when === kind)
}

/** Until something presses it or pulls it in. */
const isOpenAtRest = (symbol: SchemaSymbol) => {
  const contacts = contactsOf(symbol)
  return contacts.length > 0 && contacts.every(({ when = '' }) => /([nN]o|main)Closed$/.test(when))
}

/** What hands work on the sheet. */
interface Hands {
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

function findHands(context: CheckContext): Hands {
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
        !recordOf(symbol).guard &&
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
      (symbol) => recordOf(symbol).senses || (isMomentary(symbol) && isAll(symbol, 'device.noClosed')),
    ),
    untouched: openTrial(context).push([]).closed,
  }
}

type Way = readonly [string, string]

const endsOf = (symbol: SchemaSymbol, context: CheckContext): Way => [
  context.conductorOf(symbol, 0),
  context.conductorOf(symbol, 1),
]

/** What a contact joins, also behind the switch or the button for jogging that may lie in series with it. */
function waysThrough(contact: SchemaSymbol, context: CheckContext, { parting }: Hands): Way[] {
  const [a, b] = endsOf(contact, context)
  const beyond = (place: string) =>
    parting.flatMap((symbol) => {
      const [one, other] = endsOf(symbol, context)
      return one === place ? [other] : other === place ? [one] : []
    })
  return [[a, b], ...beyond(a).map((end): Way => [end, b]), ...beyond(b).map((end): Way => [a, end])]
}

/** Whether a contact leads past a button. */
function isAcross(contact: SchemaSymbol, button: SchemaSymbol, { context, hands }: Circuit): boolean {
  const ends = endsOf(button, context)
  return waysThrough(contact, context, hands).some((way) => ends.every((end) => way.includes(end)))
}

/** A closed contact beside a start button, or an open one beside a stop button. */
function findWrongHold(circuit: Circuit): Words | undefined {
  const { coil, own, hands, isFedWithout } = circuit
  const besides = (kind: ContactCondition, other: ContactCondition, starters: readonly SchemaSymbol[] = []) =>
    hands.buttons.find((button) => {
      const open = [button, ...starters]
      const feeds = (one: SchemaSymbol) => isFedWithout(open) && !isFedWithout([one, ...open])
      return isAll(button, other) && own.some((one) => isAll(one, kind) && isAcross(one, button, circuit) && feeds(one))
    })
  const name = displayNameOf(coil)
  // One that holds itself may also keep another one from being stopped before it.
  const stop = !besides('device.noClosed', 'device.noClosed') && besides('device.noClosed', 'device.ncClosed')
  if (stop) {
    const button = displayNameOf(stop)
    return {
      severity: 'warning',
      title: `自锁触点与常闭按钮 ${button} 并联`,
      detail: `${button} 不按也是接通的，自锁触点起不到作用；${name} 吸合时按下 ${button}，电流改从自锁触点通过，${name} 不释放。`,
      suggestedAction: '自锁触点要与常开的启动按钮并联。',
    }
  }
  const start = besides('device.ncClosed', 'device.noClosed', hands.starters)
  return (
    start && {
      severity: 'warning',
      title: '用常闭触点作了自锁',
      detail: `${name} 的常闭触点跨过了 ${displayNameOf(start)}：不按按钮线圈也得电，一吸合触点又断开，会不停地吸合、释放。`,
      suggestedAction: `自锁要用 ${name} 的常开触点。`,
    }
  )
}

/** A button that has to be held down though the coil holds itself: a stop button that should be closed. */
function findOpenStop(circuit: Circuit): Words | undefined {
  const { coil, context, own, hands, isFedWithout } = circuit
  const buttons = hands.buttons.filter((button) => isAll(button, 'device.noClosed'))
  const holds = own.filter((one) => isAll(one, 'device.noClosed'))
  const starters = buttons.filter((button) => holds.some((one) => isAcross(one, button, circuit)))
  // It may be another coil that the contact starts or holds.
  if (starters.length === 0 || isFedWithout([...holds, ...starters])) return undefined
  const emergency = context.symbols.filter(isEmergencyStop).filter((button) => isAll(button, 'device.noClosed'))
  const stop = [...buttons, ...emergency].find((button) => !starters.includes(button) && !isFedWithout([button]))
  if (!stop) return undefined
  const [name, button] = [displayNameOf(coil), displayNameOf(stop)]
  const [pressed, released] = isMomentary(stop) ? ['按住', '松开'] : ['按下', '复位']
  return {
    severity: 'warning',
    title: `线圈串入了常开按钮 ${button}`,
    detail: `${name} 有自锁触点，却只有${pressed} ${button} 才能吸合，${released} ${button} 就释放。`,
    suggestedAction: `${button} 作停止按钮时，改用常闭按钮。`,
  }
}

/** The closed contact of a jog button, or a closed button taken for the start button, lies beside an open one. */
function findClosedBesideStart({ context, own, hands, startsItself, isFedWithout }: Circuit): Words | undefined {
  if (!startsItself) return undefined
  const starters = [...own, ...hands.starters]
  for (const closed of hands.buttons) {
    const start = hands.buttons.find(
      (button) => isAll(button, 'device.noClosed') && context.areSideBySide(closed, button) && button !== closed,
    )
    if (!start || !isAll(closed, 'device.ncClosed') || isFedWithout([...starters, closed])) continue
    const [button, name] = [displayNameOf(start), displayNameOf(closed)]
    return {
      severity: 'warning',
      title: `不按 ${button} 也会吸合`,
      detail: `${name} 的常闭触点与 ${button} 的常开触点并联：电源一合上，线圈就经 ${name} 得电。`,
      suggestedAction: '停止按钮要串联在线圈回路中，点动按钮的常闭触点要与自锁触点串联。',
    }
  }
  return undefined
}

/** A closed button beside the start button, in place of in front of it. */
function findBypassedStart(circuit: Circuit): Words | undefined {
  const { own, hands, isFedWithout } = circuit
  const { buttons, stops, others } = hands
  const holds = own.filter((one) => isAll(one, 'device.noClosed'))
  const start = buttons.find(
    (button) => isAll(button, 'device.noClosed') && holds.some((one) => isAcross(one, button, circuit)),
  )
  if (!start) return undefined
  if (!isFedWithout(others)) return undefined
  // A sensor may well start the machine by itself.
  const bypass = stops.find((stop) => !isSensor(stop) && !isFedWithout([...others, stop]) && isFedWithout([stop]))
  if (!bypass) return undefined
  const [button, name] = [displayNameOf(start), displayNameOf(bypass)]
  return {
    severity: 'warning',
    title: `不按 ${button} 也会吸合`,
    detail: `常闭按钮 ${name} 绕过了 ${button}：电源一合上，线圈就经 ${name} 得电。`,
    suggestedAction: '停止和急停按钮要串联在线圈回路中。',
  }
}

/**
 * A wire past the start button: the one that should feed it ends behind it, or that of the coil before it. Either way one
 * of its sides leads nowhere.
 */
function findStartWithoutSupply({ coil, context, own, hands, startsItself }: Circuit): Words | undefined {
  if (!startsItself) return undefined
  const coilEnds = endsOf(coil, context)
  const holds = own.filter((one) => isAll(one, 'device.noClosed')).flatMap((one) => waysThrough(one, context, hands))
  const isOnCoil = (place: string) => coilEnds.includes(place)
  const isWithout = (button: SchemaSymbol, pin: number) => {
    const [before, behind] = [context.conductorOf(button, pin), context.conductorOf(button, 1 - pin)] as const
    if (before === behind) return false
    const beyond = (from: number, avoided: string) => {
      const avoids = (id: string) => {
        const place = context.ownerOf(id)
        return place !== undefined && context.conductorOf(place.symbol, place.pin) === avoided
      }
      const joined = context.joinedPins([button.pinList[from]!.id], { throughContacts: true, avoids })
      return [...joined].flatMap((id) => context.ownerOf(id) ?? [])
    }
    const isHeld = holds.some((ends) => ends.includes(before) && ends.some((end) => end === behind || isOnCoil(end)))
    const isPassed = holds.some((ends) => ends.includes(behind) && ends.some(isOnCoil))
    // A timer's coil hangs beside the one that is meant.
    const isDirect = isOnCoil(behind) && !isTimer(coil.deviceType) && context.wiredPins(button).length === 2
    if (!isHeld && !isPassed && !isDirect) return false
    const places = beyond(pin, behind)
    if (places.some(isOutput) || !beyond(1 - pin, before).some(({ symbol }) => symbol === coil)) return false
    // It may switch something of its own, such as a lamp that the coil's contact lights, too.
    return isHeld
      ? !leadsToLoad(before, behind, coil, context)
      : !places.some(({ symbol }) => takesCurrent(symbol) && symbol !== coil)
  }
  const start = hands.buttons.find(
    (button) => isAll(button, 'device.noClosed') && [0, 1].some((pin) => isWithout(button, pin)),
  )
  if (!start) return undefined
  const button = displayNameOf(start)
  return {
    severity: 'warning',
    title: `不按 ${button} 也会吸合`,
    detail: `电源一合上，${displayNameOf(coil)} 就自行吸合：线圈接到了电源上，没有经过 ${button}。`,
    suggestedAction: `检查 ${button} 两端的导线，使线圈经过 ${button} 得电。`,
  }
}

/** Whether anything but the coil takes current from this place while nobody presses a button and nothing has pulled in. */
function leadsToLoad(place: string, avoided: string, coil: SchemaSymbol, context: CheckContext): boolean {
  const parts = context.symbols.filter((symbol) => symbol !== coil && !isOpenAtRest(symbol))
  const reached = new Set([place])
  // The set grows while it is walked.
  for (const at of reached)
    for (const symbol of parts) {
      const pins = [...symbol.pinList.keys()].filter((pin) => context.conductorOf(symbol, pin) === at)
      if (pins.length > 0 && takesCurrent(symbol)) return true
      for (const { to } of pins.flatMap((pin) => context.linksAt(symbol, pin))) {
        const next = context.conductorOf(symbol, to)
        if (next !== avoided) reached.add(next)
      }
    }
  return false
}

const isEmergencyStop = ({ symbolRole, deviceType }: SchemaSymbol) =>
  symbolRole === 'switch' && deviceType === 'emergency_switch'
const isStop = (symbol: SchemaSymbol) => isEmergencyStop(symbol) || isMomentary(symbol)

/** One device's open and closed contact in a row never conduct together. */
function findOpposedContacts({ own, hands, isFedWithout }: Circuit): Words | undefined {
  if (!isFedWithout(own)) return undefined
  for (const { tagName, open, closed } of hands.opposed) {
    if (isFedWithout([...own, ...open]) || isFedWithout([...own, ...closed])) continue
    return {
      severity: 'warning',
      title: `线圈串入了 ${tagName} 的常开和常闭触点`,
      detail: `${tagName} 动作时，常开触点闭合，常闭触点断开，两者不会同时接通：线圈永远不会得电。`,
      suggestedAction: '检查触点编号：联锁要串入对方按钮的常闭触点。',
    }
  }
  return undefined
}

/** The overload relay behind a contactor must open its circuit, not close it. */
function findTrippedContact({ coil, context, isFedWithout }: Circuit): Words | undefined {
  for (const device of context.devices) {
    const contacts = context.membersOf(device.deviceId).filter((symbol) => isAll(symbol, 'device.frNoClosed'))
    if (contacts.length === 0 || isFedWithout(contacts)) continue
    if (!readRelay(device, context)?.contactors.some(({ deviceId }) => deviceId === coil.deviceId)) continue
    const name = device.tagName
    return {
      severity: 'warning',
      title: `线圈串入了 ${name} 的常开触点`,
      detail: `${name} 没有动作时，常开触点断开，线圈不能得电；电动机过载以后，线圈反而能得电。`,
      suggestedAction: `改用 ${name} 的常闭触点：过载时它断开线圈回路。`,
    }
  }
  return undefined
}
