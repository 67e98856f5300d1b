import { joinWires, type PinWire } from '#catalogue/devices/wire-sets.ts'
import type { Device } from './current-paths.ts'
import { followCoil, isClosedIn, isRelay, type Joint } from './device-states.ts'

export interface Load {
  /** Its device, and the place of that in the list. */
  readonly device: Device
  readonly of: number
  readonly ends: readonly [string, string]
  /** Nobody minds which of its ends is which. */
  readonly mayTurn: boolean
}

/** What the ends of a load get: a bit for each supply, those of the phases first. */
export type Ends = readonly number[]
const PHASES = 0b111
/** One phase is as good as another. */
export const kindOf = (supplies: number) => (supplies & PHASES ? 1 : supplies)
const isSingle = (supplies: number) => (supplies & (supplies - 1)) === 0
export const isFed = ([one = 0, other = 0]: Ends) => one > 0 && other > 0 && (one !== other || !isSingle(one))

export interface Rest {
  readonly states: readonly string[]
  /** What feeds each load: nothing, or the kinds of its two supplies. */
  readonly shown: readonly string[]
}

/** Wires on devices whose states somebody changes. */
export class WorkedCircuit {
  private readonly loads: readonly Load[]
  private readonly endsOfLoads: readonly (readonly number[])[]
  private readonly links: readonly { joint: Joint; from: number; to: number }[]
  private readonly supplied: readonly number[]
  private readonly rests = new Map<string, Rest | null>()

  constructor(
    wires: readonly PinWire[],
    joints: readonly Joint[],
    loads: readonly Load[],
    supplies: readonly string[],
  ) {
    const { rootOf } = joinWires(wires)
    const nets = [...new Set([...supplies, ...[...joints, ...loads].flatMap(({ ends }) => ends)].map(rootOf))]
    const numbers = new Map(nets.map((net, at) => [net, at]))
    const numberOf = (pin: string) => numbers.get(rootOf(pin))!
    this.loads = loads
    this.endsOfLoads = loads.map(({ ends }) => ends.map(numberOf))
    this.links = joints.map((joint) => ({ joint, from: numberOf(joint.ends[0]), to: numberOf(joint.ends[1]) }))
    const supplied = nets.map(() => 0)
    for (const [at, pin] of supplies.entries()) supplied[numberOf(pin)]! |= 1 << at
    this.supplied = supplied
  }

  feed(isClosed: (joint: Joint) => boolean): Ends[] {
    const carried = [...this.supplied]
    const closed = this.links.filter(({ joint }) => isClosed(joint))
    for (let grows = true; grows; ) {
      grows = false
      for (const { from, to } of closed) {
        if (carried[from] === carried[to]) continue
        carried[from] = carried[to] = carried[from]! | carried[to]!
        grows = true
      }
    }
    return this.endsOfLoads.map((ends) => ends.map((net) => carried[net]!))
  }

  /** Where the relays come to rest, if they do, whichever of them is the quickest. */
  settle(states: readonly string[]): Rest | null {
    const key = states.join()
    const known = this.rests.get(key)
    if (known !== undefined) return known
    // Whatever comes back here goes round for ever.
    this.rests.set(key, null)
    const fed = this.feed((joint) => isClosedIn(joint, states[joint.of]!))
    const next = this.loads.flatMap(({ of, device }, at) => {
      const state = isRelay(device) ? followCoil(device, states[of]!, isFed(fed[at]!)) : states[of]!
      return state === states[of] ? [] : [this.settle(states.with(of, state))]
    })
    const [rest = { states, shown: fed.map((ends, at) => show(ends, this.loads[at]!)) }] = next
    const isSame = next.every((other) => other?.states.join() === rest?.states.join())
    this.rests.set(key, isSame ? rest : null)
    return isSame ? rest : null
  }
}

function show(ends: Ends, { mayTurn }: Load) {
  const kinds = isFed(ends) ? ends.map(kindOf) : []
  return (mayTurn ? kinds.sort() : kinds).join()
}
