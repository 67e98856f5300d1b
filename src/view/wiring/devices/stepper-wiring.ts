import type { Circuit } from '#view/wiring/run/circuit.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'

/** The ends of the two windings, as drivers, motors and slides mark them. */
export type Winding = 'A+' | 'A-' | 'B+' | 'B-'
export const WINDINGS: readonly Winding[] = ['A+', 'A-', 'B+', 'B-']

const isWinding = (label: string): label is Winding => (WINDINGS as readonly string[]).includes(label)

/** 1 turns as the driver says, -1 the other way: one winding reversed, or both exchanged whole. */
export type PhaseDirection = 1 | -1

export type PhaseWiring = { ok: true; phaseDirection: PhaseDirection } | { ok: false; reason: string }
export type Coupling<Device> =
  { ok: true; phaseDirection: PhaseDirection; device: Device } | { ok: false; reason: string }

const signOf = (end: Winding) => (end[1] === '+' ? 1 : -1)

/** Judges which ends of the other device the four ends A+, A-, B+ and B- are wired to. */
export function checkStepperPhaseWiring(ends: readonly Winding[]): PhaseWiring {
  const [aPlus, aMinus, bPlus, bMinus] = ends as [Winding, Winding, Winding, Winding]
  if (new Set(ends).size < WINDINGS.length) return { ok: false, reason: 'duplicate phase terminal' }
  if (aPlus[0] !== aMinus[0]) return { ok: false, reason: 'A winding crossed' }
  if (bPlus[0] !== bMinus[0]) return { ok: false, reason: 'B winding crossed' }
  const turns = (aPlus[0] === 'A' ? 1 : -1) * signOf(aPlus) * signOf(bPlus)
  return { ok: true, phaseDirection: turns > 0 ? 1 : -1 }
}

/**
 * Follows four winding ends, in the order A+, A-, B+, B-, over wires, terminals and closed contacts. All must lead to
 * one device; `find` answers whether a pin's owner is of the kind that is looked for.
 */
export function resolveWindings<Device>(
  circuit: Circuit,
  starts: readonly Pin[],
  kind: string,
  find: (pin: Pin) => Device | undefined,
): Coupling<Device> {
  const ends: Winding[] = []
  let device: Device | undefined
  for (const [at, start] of starts.entries()) {
    const end = circuit.findConnectedPin(start, (pin) => isWinding(pin.label) && find(pin) !== undefined)
    if (!end) return { ok: false, reason: `${WINDINGS[at]} open` }
    const owner = find(end)!
    device ??= owner
    if (owner !== device) return { ok: false, reason: `split ${kind}` }
    ends.push(end.label as Winding)
  }
  const wiring = checkStepperPhaseWiring(ends)
  return wiring.ok ? { ...wiring, device: device! } : wiring
}
