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
  const starts = findStarts(starters, push)
  const doesNothing = (stop: string, coil: string) => {
    const first = starts.find(({ started }) => started.closed.has(coil))
    return starts.some(({ starter, before, presses, started }) => {
      if (presses !== first?.presses || !started.closed.has(coil)) return false
      if (push([starter, stop], before).closed.has(coil)) return false
      // Where anything answers to the button, the rest may follow later.
      const { closed } = push([stop], started.states)
      return [...started.closed].every((id) => closed.has(id))
    })
  }
  /** On purpose: as long as the coil is on, the button must not stop another one. It then has a stop button of its own. */
  const keepsOrder = (stop: string, coil: string) => {
    const releasedFrom = ({ started }: Start) => {
      const { closed } = push([stop], started.states)
      return [...started.closed].filter((id) => !closed.has(id))
    }
    const [beside, alone] = [true, false].map((isOn) =>
      starts.filter(({ started }) => started.closed.has(coil) === isOn),
    )
    const stopped = new Set(alone!.flatMap(releasedFrom))
    for (const id of beside!.flatMap(releasedFrom)) stopped.delete(id)
    const kept = [...stopped].filter((id) => beside!.some(({ started }) => started.closed.has(id)))
    const own = context.membersOf(coil).filter(({ symbolRole }) => symbolRole === 'no')
    return (
      kept.length > 0 &&
      stops.some((other) => {
        if (other === stop) return false
        if (beside!.some(({ started }) => !push([other], started.states).closed.has(coil))) return true
        // Or it should stop this one, and is passed by, too.
        const pressed = context.membersOf(other)
        return (
          !isFedWithout(coil, [...own, ...pressed], context) && kept.some((id) => isFedWithout(id, pressed, context))
        )
      })
    )
  }
  for (const { stop, coil } of bypassed) {
    if (!doesNothing(stop, coil.deviceId) || keepsOrder(stop, coil.deviceId)) continue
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

type Push = ReturnType<typeof openTrial>['push']
type States = ReturnType<Push>['states']

interface Start {
  starter: string
  /** Of other buttons, one after the other. */
  presses: number
  before: States | undefined
  started: ReturnType<Push>
}

/** Enough for three machines that start one after the other. */
const MOST_PLACES = 8

/** What comes of the start buttons, pressed one after the other: many a machine waits until another one runs. */
function findStarts(starters: readonly string[], push: Push): Start[] {
  const starts: Start[] = []
  const places: { presses: number; states: States | undefined }[] = [{ presses: 0, states: undefined }]
  const seen = new Set<string>()
  // The list grows while it is walked.
  for (const { presses, states } of places)
    for (const starter of starters) {
      const started = push([], push([starter], states).states)
      if (started.isShort) continue
      starts.push({ starter, presses, before: states, started })
      const key = [...started.closed].sort().join()
      if (seen.has(key) || places.length >= MOST_PLACES) continue
      seen.add(key)
      places.push({ presses: presses + 1, states: started.states })
    }
  return starts
}

/** Unless somebody presses it or something has pulled in. */
const staysClosed = (symbol: SchemaSymbol) => {
  const { guard, contacts } = SYMBOLS[symbol.symbolType]
  return guard || contacts?.every(({ when = '' }) => /[nN]cClosed$/.test(when))
}

const isFedWithout = (device: string, open: readonly SchemaSymbol[], context: CheckContext) =>
  context
    .membersOf(device)
    .some((one) => one.symbolRole === 'coil' && [0, 1].every((pin) => context.isFedWithout(one, pin, new Set(open))))

/** Whether a coil is fed by its own contact, with none but closed ones in the way, while the button is pressed. */
function holdsItselfPast(button: string, coil: string, context: CheckContext): boolean {
  const isOpen = (symbol: SchemaSymbol) =>
    symbol.deviceId === button ||
    (symbol.deviceId !== coil &&
      // A sensor that only the way past the button leads through lets the machine come to its end.
      (!staysClosed(symbol) || (isSensor(symbol) && isFedWithout(coil, [symbol], context))) &&
      symbol.pinList.some((_, pin) => context.canOpen(symbol, pin)))
  return isFedWithout(coil, context.symbols.filter(isOpen), context)
}
