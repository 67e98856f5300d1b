import type { Device } from './current-paths.ts'
import { BRIDGING, CHANGING, elapse, isRelay, isSwitched, isTimer, statesOf, usualState } from './device-states.ts'
import type { Load, Rest, WorkedCircuit } from './worked-circuit.ts'

/** How many devices are out of their usual positions at a time. */
const MOST_OPERATED = 3
/** Circuits larger than those of exercises aren't worked through. */
const MOST_SITUATIONS = 500

const showsSame = (loads: readonly Load[], one: Rest, other: Rest) =>
  loads.every(({ device }, at) => {
    const [shown, own] = [one.shown[at], other.shown[at]]
    // A timer may go on after its work is done.
    return shown === own || (isTimer(device) && (!shown || !own))
  })

/**
 * Works two wirings of the same devices as a tester does: every switch and timer in every order, some of them at a time.
 * Answers the loads that were fed, or null when the two don't do the same.
 */
export function workSideBySide(
  devices: readonly Device[],
  loads: readonly Load[],
  first: WorkedCircuit,
  second: WorkedCircuit,
): Set<Load> | null {
  const usual = devices.map(usualState)
  const places = [...devices.keys()]
  const timers = places.filter((of) => isTimer(devices[of]!))
  const switches = places.filter((of) => !isRelay(devices[of]!) && isSwitched(devices[of]!))
  const set = ([one, other]: readonly [Rest, Rest], of: number, state: string, own = state) =>
    [first.settle(one.states.with(of, state)), second.settle(other.states.with(of, own))] as const

  const everFed = new Set<Load>()
  const met = new Set<string>()
  const situations = [[first.settle(usual), second.settle(usual)] as const]
  for (const [one, other] of situations) {
    // Two contactors that race for their interlocks do so in both.
    if (!one && !other) continue
    if (!one || !other || !showsSame(loads, one, other)) return null
    for (const [at, load] of loads.entries()) if (one.shown[at]) everFed.add(load)
    const key = `${one.states} ${other.states}`
    if (met.has(key)) continue
    met.add(key)
    if (met.size > MOST_SITUATIONS) return null

    for (const of of timers) {
      const over = [one, other].map(({ states }) => elapse(devices[of]!, states[of]!))
      situations.push(set([one, other], of, over[0]!, over[1]))
    }
    const operated = switches.filter((of) => one.states[of] !== usual[of])
    for (const of of switches) {
      if (operated.length === MOST_OPERATED && !operated.includes(of)) continue
      for (const between of [CHANGING, BRIDGING]) {
        const [oneBetween, otherBetween] = set([one, other], of, between)
        if (!oneBetween !== !otherBetween) return null
        if (!oneBetween || !otherBetween) continue
        if (between === BRIDGING && !showsSame(loads, oneBetween, otherBetween)) return null
        for (const state of statesOf(devices[of]!))
          if (state !== one.states[of]) situations.push(set([oneBetween, otherBetween], of, state))
      }
    }
  }
  return everFed
}
