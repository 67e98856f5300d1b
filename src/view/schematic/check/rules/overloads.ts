import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Rule } from '#view/schematic/check/finding.ts'
import { findButtons, MOST_BUTTONS, openTrial } from '#view/schematic/check/trial.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { isCurrentTransformer } from './current-transformers.ts'

/** An overload relay must stop the contactor that feeds it. Only a hint: fire pumps run on and raise an alarm. */
export const checkOverloads: Rule = function* (context) {
  const relays = context.devices.flatMap((device) => readRelay(device, context) ?? [])
  const buttons = findButtons(context, true)
  if (relays.length === 0 || buttons.length > MOST_BUTTONS) return
  const { push } = openTrial(context)
  type Moment = ReturnType<typeof push>
  /** A master contactor may have cut off its motor, and what brakes one with direct current doesn't drive it. */
  const drives = ({ closed, phasesAt }: Moment, { inlets }: Relay, id: string) =>
    closed.has(id) && phasesAt(inlets).length > 1
  /** By contactor: the circuit since it drives its motor and goes on by itself. */
  const running = new Map<string, Moment['states']>()
  let now = push([])
  const follow = () => {
    for (const relay of relays)
      for (const { deviceId } of relay.contactors)
        if (!running.has(deviceId) && drives(now, relay, deviceId)) running.set(deviceId, now.states)
  }
  follow()
  const contactors = new Set(relays.flatMap((relay) => relay.contactors.map(({ deviceId }) => deviceId)))
  // Twice: what starts in order may have its buttons in another one.
  for (const button of [...buttons, ...buttons]) {
    if ([...contactors].every((id) => running.has(id))) break
    const held = push([button], now.states)
    if (held.isShort) continue
    now = push([], held.states)
    follow()
  }
  for (const relay of relays) {
    const { device } = relay
    const runsOn = relay.contactors.filter(({ deviceId }) => {
      const states = running.get(deviceId)
      const tripped = states && new Map(states).set(device.deviceId, { ...states.get(device.deviceId)!, tripped: true })
      return tripped && drives(push([], tripped), relay, deviceId)
    })
    if (runsOn.length === 0) continue
    const [tag, names] = [device.tagName, runsOn.map(({ tagName }) => tagName).join('、')]
    yield {
      severity: 'info',
      category: '电机检查',
      title: `${tag} 动作后 ${names} 不断电`,
      detail: `${tag} 的触点断不开 ${names} 的线圈回路：电动机过载时仍继续运行，可能烧毁。`,
      suggestedAction: `把 ${tag} 的常闭触点串入 ${names} 的线圈回路。过载只报警、不停机的消防水泵除外。`,
      deviceId: device.deviceId,
      symbolId: device.members[0],
    }
  }
}

interface Relay {
  device: DeviceRecord
  inlets: readonly string[]
  /** Those whose main contacts lead to it. */
  contactors: readonly DeviceRecord[]
}

/** An overload relay behind contactors. One without contacts is told as incomplete. */
export function readRelay(device: DeviceRecord, context: CheckContext): Relay | undefined {
  const symbols = context.membersOf(device.deviceId)
  const body = symbols.find(({ symbolRole }) => symbolRole === 'fr_control')
  if (device.deviceType !== 'overload' || !body || symbols.length < 2) return undefined
  const [heaters, outlets] = halves(body)
  const joinedTo = (pins: readonly string[]) =>
    context.joinedPins(pins, { throughContacts: false, avoids: (id) => outlets.includes(id) })
  const metered = meteredBy(joinedTo(heaters), context)
  const inlets = metered.length > 0 ? metered : heaters
  const joined = joinedTo(inlets)
  const isFeeder = (symbol: SchemaSymbol) =>
    symbol.symbolRole === 'main' && halves(symbol)[1].some((id) => joined.has(id))
  const contactors = context.devices.filter(
    ({ deviceType, deviceId }) => deviceType === 'contactor' && context.membersOf(deviceId).some(isFeeder),
  )
  return contactors.length > 0 ? { device, inlets, contactors } : undefined
}

/** Where the motor's current enters the transformers whose secondaries begin at one of these pins. */
const meteredBy = (joined: ReadonlySet<string>, { symbols }: CheckContext) =>
  symbols
    .filter((symbol) => isCurrentTransformer(symbol) && joined.has(symbol.pinList[2]!.id))
    .map(({ pinList }) => pinList[0]!.id)

/** Above and below. */
function halves({ pinList }: SchemaSymbol): [string[], string[]] {
  const ids = pinList.map(({ id }) => id)
  return [ids.slice(0, ids.length / 2), ids.slice(ids.length / 2)]
}
