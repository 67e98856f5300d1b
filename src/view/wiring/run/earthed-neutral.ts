import type { LineManager } from '#view/wiring/wires/line-manager.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { CircuitDevice, Protection } from './device.ts'
import { carriesShort, type Passed, pass, polesBeside } from './short-circuit.ts'

/** Neutral touches earth. Both have one potential: nothing flows there, and what hangs on neutral works on. */
export interface EarthedNeutral {
  /** What neutral reaches by itself, not over earth. */
  readonly pins: ReadonlySet<Pin>
  /** They meet behind a protection, not at their supplies. */
  readonly isMisplaced: boolean
  /** The residual-current device nearest to such a joint: part of the current returns past it. */
  readonly residual: Protection | null
}

export function findEarthedNeutral(
  neutral: Pin | undefined,
  earth: Pin | undefined,
  lines: LineManager,
): EarthedNeutral | null {
  if (!neutral || !earth) return null
  const pins = new Set<Pin>()
  const touched: { pin: Pin; passed: Passed }[] = []
  // All that no protection parts from the supply comes first: a joint there is found as what it is.
  let front: { pin: Pin; passed: Passed }[] = [{ pin: neutral, passed: null }]
  while (front.length > 0) {
    const behind: typeof front = []
    for (let step = front.pop(); step; step = front.pop()) {
      const { pin, passed } = step
      if (pins.has(pin)) continue
      if (pin === earth || deviceOf(pin)?.isForEarth(pin)) {
        touched.push(step)
        continue
      }
      pins.add(pin)
      for (const far of farEnds(pin, lines)) front.push({ pin: far, passed })
      for (const next of joined(pin)) {
        const after = pass(passed, deviceOf(pin)!.protection)
        const queue = after === passed ? front : behind
        queue.push({ pin: next, passed: after })
      }
    }
    front = behind
  }
  if (touched.length === 0) return null

  const own = new Set([earth])
  for (const pin of own) for (const next of [...farEnds(pin, lines), ...joined(pin)]) if (!pins.has(next)) own.add(next)
  const joints = touched.filter(({ pin }) => own.has(pin))
  if (joints.length === 0) return null
  const residual = joints.map(({ passed }) => nearestResidual(passed)).find(Boolean) ?? null
  return { pins, isMisplaced: joints.some(({ passed }) => passed), residual }
}

const deviceOf = (pin: Pin) => pin.owner as CircuitDevice | null
const farEnds = (pin: Pin, lines: LineManager) => pin.lines.flatMap((id) => lines.getShape(id)?.far(pin) ?? [])
const joined = (pin: Pin) => [...pin.getNeighbor().filter((next) => carriesShort(pin, next)), ...polesBeside(pin)]

function nearestResidual(passed: Passed): Protection | null {
  for (let link = passed; link; link = link.before) if (link.protection.isResidual) return link.protection
  return null
}
