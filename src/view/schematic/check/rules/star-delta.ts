import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'
import { findButtons, MOST_BUTTONS, openTrial } from '#view/schematic/check/trial.ts'
import { isTimer } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** A timer must lead from star to delta: the other way round the motor starts with its full current. */
export const checkStarFirst: Rule = function* (context) {
  const timer = context.devices.find(({ deviceType }) => isTimer(deviceType))
  const motors = context.symbols.filter(({ symbolType }) => symbolType === 'star_delta_motor')
  const buttons = findButtons(context, true)
  if (!timer || motors.length === 0 || buttons.length > MOST_BUTTONS) return
  const { push } = openTrial(context)
  const started = buttons.map((button) => push([button]).closed)
  for (const motor of motors) {
    const contactors = contactorsOf(motor, context)
    const isStar = (device: DeviceRecord) => joinsStar(device, context)
    const [stars, deltas] = [contactors.filter(isStar), contactors.filter((device) => !isStar(device))]
    const at = started.findIndex((closed) => {
      const isClosed = ({ deviceId }: DeviceRecord) => closed.has(deviceId)
      return stars.length > 0 && deltas.some(isClosed) && !stars.some(isClosed)
    })
    if (at < 0) continue
    const button = context.sheet.deviceRegistry.get(buttons[at]!)!.tagName
    yield about(motor, '电机检查', {
      severity: 'warning',
      title: '启动时接成了三角形',
      detail: `按下 ${button}，电动机直接接成三角形，启动电流没有降低。星三角启动应先接成星形，延时以后再换成三角形。`,
      suggestedAction: `检查 ${timer.tagName} 的延时触点：常闭触点串入星形接触器的线圈回路，常开触点串入三角形接触器的线圈回路。轻载时换成星形的节电电路除外。`,
    })
  }
}

const mainOf = ({ deviceId }: DeviceRecord, context: CheckContext): SchemaSymbol | undefined =>
  context.membersOf(deviceId).find(({ symbolRole }) => symbolRole === 'main')

/** Those whose main contacts are wired to the far ends of its windings. */
function contactorsOf(motor: SchemaSymbol, context: CheckContext): DeviceRecord[] {
  const ends = [3, 4, 5].map((pin) => context.conductorOf(motor, pin))
  return context.devices.filter((device) => {
    const main = device.deviceType === 'contactor' ? mainOf(device, context) : undefined
    return main?.pinList.some((_, pin) => ends.includes(context.conductorOf(main, pin)))
  })
}

/** All poles of one side hang together. */
function joinsStar(device: DeviceRecord, context: CheckContext): boolean {
  const main = mainOf(device, context)!
  return [
    [0, 1, 2],
    [3, 4, 5],
  ].some((side) => new Set(side.map((pin) => context.conductorOf(main, pin))).size === 1)
}
