import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Rule } from '#view/schematic/check/finding.ts'
import { findButtons, MOST_BUTTONS, openTrial } from '#view/schematic/check/trial.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import { isSensor } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** What holds a coil must not lead past the stop button that keeps it from starting. */
export const checkStopButtons: Rule = function* (context) {
  const starters = findButtons(context, true)
  const stops = findButtons(context, false)
  if (starters.length + stops.length > MOST_BUTTONS) return
  const coils = context.devices.filter(({ deviceType }) => hasCoil(deviceType))
  const bypassed = stops.flatMap((stop) =>
    coils.filter(({ deviceId }) => holdsItselfPast(stop, deviceId, context)).map((coil) => ({ stop, coil })),
  )
  if (bypassed.length === 0) return
  const { push } = openTrial(context)
  const doesNothing = (stop: string, coil: string) =>
    starters.some((starter) => {
      const started = push([], push([starter]).states)
      if (started.isShort || !started.closed.has(coil) || push([starter, stop]).closed.has(coil)) return false
      // Where anything answers to the button, the rest may follow later.
      const { closed } = push([stop], started.states)
      return [...started.closed].every((id) => closed.has(id))
    })
  for (const { stop, coil } of bypassed) {
    if (!doesNothing(stop, coil.deviceId)) continue
    const { tagName: button, members } = context.sheet.deviceRegistry.get(stop)!
    yield {
      severity: 'warning',
      category: '线圈检查',
      title: `${button} 不能使 ${coil.tagName} 停止`,
      detail: `${coil.tagName} 吸合以后，保持它的回路绕过了 ${button}：按下 ${button}，它不释放。`,
      suggestedAction: `自锁触点只与启动按钮并联，从 ${button} 的后面取电。`,
      symbolId: members[0],
    }
  }
}

/** Unless somebody presses it or something has pulled in. */
const staysClosed = (symbol: SchemaSymbol) => {
  const { guard, contacts } = SYMBOLS[symbol.symbolType]
  return guard || contacts?.every(({ when = '' }) => /[nN]cClosed$/.test(when))
}

/** Whether a coil is fed by its own contact, with none but closed ones in the way, while the button is pressed. */
function holdsItselfPast(button: string, coil: string, context: CheckContext): boolean {
  const coils = context.membersOf(coil).filter(({ symbolRole }) => symbolRole === 'coil')
  const isFedWithout = (others: readonly SchemaSymbol[]) =>
    coils.some((symbol) => [0, 1].every((pin) => context.isFedWithout(symbol, pin, new Set(others))))
  const isOpen = (symbol: SchemaSymbol) =>
    symbol.deviceId === button ||
    (symbol.deviceId !== coil &&
      // A sensor that only the way past the button leads through lets the machine come to its end.
      (!staysClosed(symbol) || (isSensor(symbol) && isFedWithout([symbol]))) &&
      symbol.pinList.some((_, pin) => context.canOpen(symbol, pin)))
  return isFedWithout(context.symbols.filter(isOpen))
}
