import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Finding, Rule } from '#view/schematic/check/finding.ts'
import { findButtons, MOST_BUTTONS, openTrial } from '#view/schematic/check/trial.ts'
import { isTimer } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'

/** Contactors that join different phases must not pull in together, whatever is pressed and however slowly they let go. */
export const checkInterlocks: Rule = function* (context) {
  const contactors = context.devices.filter(({ deviceId, deviceType }) => {
    const roles = context.membersOf(deviceId).map(({ symbolRole }) => symbolRole)
    return deviceType === 'contactor' && roles.includes('coil') && roles.includes('main')
  })
  const buttons = findButtons(context, true)
  if (contactors.length < 2 || buttons.length > MOST_BUTTONS) return
  yield* pressedTogether(context, contactors, buttons)
  if (context.devices.some(({ deviceType }) => isTimer(deviceType))) yield* handedOver(context, contactors, buttons)
}

/** By two start buttons. */
function* pressedTogether(context: CheckContext, contactors: readonly DeviceRecord[], buttons: readonly string[]) {
  if (buttons.length < 2) return
  const { push } = openTrial(context)
  // What one button does alone is seen when it is pressed.
  const starters = buttons.filter((button) => {
    const { isShort, closed } = push([button])
    return !isShort && contactors.some(({ deviceId }) => closed.has(deviceId))
  })
  const told = new Set<string>()
  for (const [at, one] of starters.entries())
    for (const other of starters.slice(at + 1)) {
      const { isShort, closed } = push([one, other])
      const together = contactors.filter(({ deviceId }) => closed.has(deviceId))
      const names = namesOf(together)
      if (!isShort || together.length < 2 || told.has(names)) continue
      told.add(names)
      const pressed = [one, other].map((id) => context.sheet.deviceRegistry.get(id)!.tagName).join(' 和 ')
      yield missing(together, `同时按下 ${pressed}，${names} 会一起吸合，主触头造成短路。`)
    }
}

/** By a timer that releases one and starts the other. */
function* handedOver(context: CheckContext, contactors: readonly DeviceRecord[], buttons: readonly string[]) {
  const { push } = openTrial(context)
  const between = openTrial(context, true)
  const told = new Set<string>()
  for (const button of buttons) {
    const before = push([button])
    if (before.isShort || !between.push([button]).isShort) continue
    const elapsed = Array.from(before.states, ([id, state]) => [id, { ...state, delayedEnergized: true }] as const)
    const after = push([], new Map(elapsed))
    const changed = contactors.filter(({ deviceId }) => before.closed.has(deviceId) !== after.closed.has(deviceId))
    const names = namesOf(changed)
    if (after.isShort || changed.length < 2 || told.has(names)) continue
    told.add(names)
    yield missing(
      changed,
      `${names} 只靠时间继电器切换：一个还没有断开，或者主触头熔焊，另一个就吸合，主触头造成短路。`,
    )
  }
}

const namesOf = (devices: readonly DeviceRecord[]) => devices.map(({ tagName }) => tagName).join('、')

function missing(contactors: readonly DeviceRecord[], detail: string): Finding {
  const [first, ...others] = contactors.flatMap(({ members }) => members)
  return {
    severity: 'warning',
    category: '电源冲突',
    title: `${namesOf(contactors)} 缺少互锁`,
    detail,
    suggestedAction: '在每个线圈的回路里串入对方接触器的常闭触点。',
    symbolId: first,
    relatedSymbolIds: others,
  }
}
