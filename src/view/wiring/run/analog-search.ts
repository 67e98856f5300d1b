import type { AnalogSignal } from '#drives/analog-signal.ts'
import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { CircuitDevice } from './device.ts'

/**
 * The signal that reaches an analog input: the nearest one offered on the way over wires, terminals and closed contacts.
 * The way ends at supplies, and at whatever sends signals itself: inside, its output hangs on the supply that it shares
 * with others.
 */
export function findAnalogSignal(input: Pin, lines: LineManager): AnalogSignal | null {
  const reached = new Set([input])
  for (const pin of reached) {
    const device = pin.owner as CircuitDevice | null
    if (pin !== input) {
      const signal = device?.getAnalogSignal?.(pin, input)
      if (signal) return signal
      if (pin.isOrigin || pin.wireDcSourceId) continue
      if (device && !device.getAnalogSignal) for (const next of pin.getNeighbor()) reached.add(next)
    }
    for (const id of pin.lines) {
      const far = lines.getShape(id)?.far(pin)
      if (far) reached.add(far)
    }
  }
  return null
}
