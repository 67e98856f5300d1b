import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import type { CircuitDevice, Protection } from './device.ts'

export interface ShortCircuit {
  /** The armed protection passed last on the way: the one nearest to the fault. */
  nearest: Protection | null
}

/** The protections passed so far, newest first. Branches share their common past. */
export type Passed = { protection: Protection; before: Passed } | null

/** The pins that current reaches, by the supply it comes from and what it has passed on the way. */
type Reached = Map<Pin, { from: Pin; passed: Passed }>

/**
 * Looks for a path from one supply to a different one over wires and closed contacts. Earth is only ever the far end:
 * whatever earth reaches, another start reaches too. From neutral, which comes last, nothing flows there.
 */
export function findShortCircuit(
  starts: readonly (Pin | undefined)[],
  earth: Pin | undefined,
  lines: LineManager,
): ShortCircuit | null {
  const targets = new Set<Pin>()
  for (const pin of [...starts, earth]) if (pin) targets.add(pin)
  const reached: Reached = new Map()
  for (const start of starts) {
    if (!start || !targets.has(start)) continue
    targets.delete(start)
    if (earth && start.pinType === POTENTIAL.neutral) targets.delete(earth)
    const found = search(start, targets, lines, reached)
    if (found) return found
    targets.add(start)
  }
  return null
}

/**
 * The first way from the start to one of the targets. Meters and some switches are passed in one direction only, from
 * the supply: behind them two supplies never reach each other, but they meet.
 */
export function search(
  start: Pin,
  targets: ReadonlySet<Pin>,
  lines: LineManager,
  reached: Reached = new Map(),
): ShortCircuit | null {
  const stack: { pin: Pin; passed: Passed }[] = [{ pin: start, passed: null }]
  const isHot = start.isOrigin && start.pinType !== POTENTIAL.neutral
  while (stack.length > 0) {
    const { pin, passed } = stack.pop()!
    const before = reached.get(pin)
    if (before?.from === start) continue
    if (before) return { nearest: join(before.passed, passed)?.protection ?? null }
    const found = { nearest: passed?.protection ?? null }
    if (targets.has(pin)) return found
    reached.set(pin, { from: start, passed })
    for (const id of pin.lines) {
      const far = lines.getShape(id)?.far(pin)
      if (!far) continue
      if (targets.has(far)) return found
      stack.push({ pin: far, passed })
    }
    for (const next of pin.getNeighbor()) {
      if (reached.get(next)?.from === start) continue
      if (!carriesShort(pin, next)) continue
      stack.push({ pin: next, passed: pass(passed, (pin.owner as CircuitDevice).protection) })
    }
    if (isHot) for (const next of outputsBeside(pin)) stack.push({ pin: next, passed })
  }
  return null
}

/**
 * Whether a short circuit's current passes between two joined pins of a device. The terminals of a DC source hang on the
 * supply, yet a fault behind them is the source's, not the breaker's.
 */
export const carriesShort = (pin: Pin, next: Pin) =>
  next.wireDcPolarity === 'inherit' && (pin.owner as CircuitDevice).conductsShort(pin, next)

/**
 * Where the mains go on inside a supply once a wire has brought them to one of its outputs: a few turns or diodes are no
 * load for them, and no real supply survives it.
 */
export function outputsBeside(pin: Pin): readonly Pin[] {
  const secondary = (pin.owner as CircuitDevice | null)?.secondary
  return secondary?.includes(pin) ? secondary : polesBeside(pin)
}

/** A DC source may offer each of its poles at several terminals. */
export function polesBeside(pin: Pin): readonly Pin[] {
  const { wireDcSourceId: source, wireDcPolarity: polarity, owner } = pin
  if (!source) return []
  const isBeside = (other: Pin) => other !== pin && other.wireDcSourceId === source && other.wireDcPolarity === polarity
  return (owner as CircuitDevice).pins.filter(isBeside)
}

/** On from where two ways meet, back along the second one. */
function join(first: Passed, second: Passed): Passed {
  let all = first
  for (let link = second; link; link = link.before) all = pass(all, link.protection)
  return all
}

export function pass(passed: Passed, protection: Protection | null): Passed {
  if (!protection?.isArmed()) return passed
  for (let link = passed; link; link = link.before) if (link.protection === protection) return passed
  return { protection, before: passed }
}
