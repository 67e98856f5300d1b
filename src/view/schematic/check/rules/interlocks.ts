import type { Finding, Rule } from '#view/schematic/check/finding.ts'
import { findButtons, MOST_BUTTONS, openTrial } from '#view/schematic/check/trial.ts'

/** Two start buttons that are pressed together must not pull in two contactors that join different phases. */
export const checkInterlocks: Rule = function* (context) {
  const contactors = context.devices.filter(({ deviceType, members }) => {
    const roles = members.map((id) => context.sheet.symbols.get(id)?.symbolRole)
    return deviceType === 'contactor' && roles.includes('coil') && roles.includes('main')
  })
  const buttons = findButtons(context, true)
  if (contactors.length < 2 || buttons.length < 2 || buttons.length > MOST_BUTTONS) return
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
      const names = together.map(({ tagName }) => tagName).join('、')
      if (!isShort || together.length < 2 || told.has(names)) continue
      told.add(names)
      yield missing(
        names,
        [one, other].map((id) => context.sheet.deviceRegistry.get(id)!.tagName),
        together.flatMap(({ members }) => members),
      )
    }
}

const missing = (contactors: string, buttons: readonly string[], [first, ...others]: readonly string[]): Finding => ({
  severity: 'warning',
  category: '电源冲突',
  title: `${contactors} 缺少互锁`,
  detail: `同时按下 ${buttons.join(' 和 ')}，${contactors} 会一起吸合，主触头造成短路。`,
  suggestedAction: '在每个线圈的回路里串入对方接触器的常闭触点。',
  symbolId: first,
  relatedSymbolIds: others,
})
