import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { CircuitDevice, Protection } from './device.ts'

export interface ShortCircuit {
  /** The armed protection passed last on the way: the one nearest to the fault. */
  nearest: Protection | null
}

/** The protections passed so far, newest first. Branches share their common past. */
type Passed = { protection: Protection; before: Passed } | null

/**
 * Looks for a path from one supply to a different one over wires and closed contacts. Earth is only ever the far end:
 * whatever earth reaches, another start reaches too.
 */
export function findShortCircuit(
  starts: readonly (Pin | undefined)[],
  earth: Pin | undefined,
  lines: LineManager,
): ShortCircuit | null {
  const targets = new Set<Pin>()
  for (const pin of [...starts, earth]) if (pin) targets.add(pin)
  for (const start of starts) {
    if (!start || !targets.has(start)) continue
    targets.delete(start)
    const found = search(start, targets, lines)
    if (found) return found
    targets.add(start)
  }
  return null
}

/** The first way from the start to one of the targets. */
export function search(start: Pin, targets: ReadonlySet<Pin>, lines: LineManager): ShortCircuit | null {
  const visited = new Set<Pin>()
  const stack: { pin: Pin; passed: Passed }[] = [{ pin: start, passed: null }]
  while (stack.length > 0) {
    const { pin, passed } = stack.pop()!
    if (visited.has(pin)) continue
    visited.add(pin)
    const found = { nearest: passed?.protection ?? null }
    if (targets.has(pin)) return found
    for (const id of pin.lines) {
      const far = lines.getShape(id)?.far(pin)
      if (!far) continue
      if (targets.has(far)) return found
      stack.push({ pin: far, passed })
    }
    for (const next of pin.getNeighbor()) {
      if (visited.has(next)) continue
      const device = pin.owner as CircuitDevice | null
      const inside = device !== null && device === next.owner
      // The terminals of a DC source hang on the supply, yet a fault behind them is the source's, not the breaker's.
      if (inside && (next.wireDcPolarity !== 'inherit' || !device.conductsShort(pin, next))) continue
      stack.push({ pin: next, passed: inside ? pass(passed, device.protection) : passed })
    }
  }
  return null
}

function pass(passed: Passed, protection: Protection | null): Passed {
  if (!protection?.isArmed()) return passed
  for (let link = passed; link; link = link.before) if (link.protection === protection) return passed
  return { protection, before: passed }
}
