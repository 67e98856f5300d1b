import { BEAM_EXPANSION_BUDGET, BEAM_WIDTH, MAX_EXHAUSTIVE_COMBINATIONS } from '#catalogue/devices/wire-sets.ts'

/** One net of the user's wiring. */
export interface UserNet {
  /** Met already, while the parts of a reference net are counted. */
  met: boolean
}

/** A terminal on the panel: a pin, or several that are bridged. The user may have left it unwired. */
export interface Terminal {
  readonly pins: readonly string[]
  readonly net: UserNet | undefined
}

/** The part that a terminal plays in the reference. */
export interface Role {
  /** The reference's pins. */
  readonly pins: readonly string[]
  readonly net: ReferenceNet
  /** The one that plays it in the user's wiring; none while that is open. */
  terminal: Terminal | null
}

type ReferenceNet = readonly Role[]

/** Roles whose terminals may be exchanged; each option names them in the order of the roles. */
export interface Choice {
  readonly roles: readonly Role[]
  readonly options: readonly (readonly Terminal[])[]
  /** The nets that these roles belong to. */
  readonly nets: readonly ReferenceNet[]
}

/** Gives every role the terminal with which most wires are right; of equal options the first counts. */
export function fillRoles(choices: readonly Choice[]) {
  for (const cluster of clustersOf(choices)) {
    const combinations = cluster.reduce((product, { options }) => product * options.length, 1)
    const best = combinations <= MAX_EXHAUSTIVE_COMBINATIONS ? tryAll(cluster) : tryPromising(cluster)
    cluster.forEach((choice, at) => {
      fill(choice, best[at]!)
    })
  }
}

type Option = Choice['options'][number]

const fill = ({ roles }: Choice, option: Option) => {
  for (let at = 0; at < roles.length; at++) roles[at]!.terminal = option[at]!
}

/**
 * Choices without a common net don't touch each other's worth, so each cluster is searched by itself. In it a choice
 * follows those whose nets it shares: the sooner a net is complete, the sooner it tells.
 */
function* clustersOf(choices: readonly Choice[]): Iterable<readonly Choice[]> {
  const waiting = new Set(choices)
  while (waiting.size > 0) {
    const cluster: Choice[] = []
    const met = new Set<ReferenceNet>()
    let [next] = waiting
    while (next) {
      waiting.delete(next)
      cluster.push(next)
      for (const net of next.nets) met.add(net)
      next = undefined
      let most = 0
      for (const choice of waiting) {
        const share = choice.nets.filter((net) => met.has(net)).length / choice.nets.length
        if (share > most) [next, most] = [choice, share]
      }
    }
    yield cluster
  }
}

/** Every combination. A net is weighed once, when the last of its roles is filled. */
function tryAll(cluster: readonly Choice[]): Option[] {
  const lastOf = new Map<ReferenceNet, Choice>()
  for (const choice of cluster) for (const net of choice.nets) lastOf.set(net, choice)
  const complete = cluster.map((choice) => choice.nets.filter((net) => lastOf.get(net) === choice))
  const current: Option[] = []
  let best: Option[] = []
  let bestWorth = -1
  const descend = (at: number, worth: number) => {
    const choice = cluster[at]
    if (!choice) {
      if (worth > bestWorth) [best, bestWorth] = [[...current], worth]
      return
    }
    for (const option of choice.options) {
      fill(choice, option)
      current[at] = option
      descend(at + 1, worth + weigh(complete[at]!))
    }
  }
  descend(0, 0)
  return best
}

/** Less than any wire: of equal combinations the one that exchanges the fewest terminals goes on. */
const PLAIN = 0.001

/** One choice after the other; only the most promising combinations so far go on. */
function tryPromising(cluster: readonly Choice[]): Option[] {
  for (const { roles } of cluster) empty(roles)
  let kept: { options: Option[]; worth: number }[] = [{ options: [], worth: 0 }]
  for (const choice of cluster) {
    const { roles, options, nets } = choice
    const room = Math.max(1, Math.floor(BEAM_EXPANSION_BUDGET / options.length))
    const next: { before: Option[]; option: Option; worth: number }[] = []
    for (const { options: before, worth } of kept.slice(0, room)) {
      before.forEach((option, at) => {
        fill(cluster[at]!, option)
      })
      empty(roles)
      const others = worth - weigh(nets)
      for (const option of options) {
        fill(choice, option)
        const isPlain = option === options[0]
        next.push({ before, option, worth: others + weigh(nets) + (isPlain ? PLAIN : 0) })
      }
    }
    next.sort((a, b) => b.worth - a.worth)
    kept = next.slice(0, BEAM_WIDTH).map(({ before, option, worth }) => ({ options: [...before, option], worth }))
  }
  return kept[0]!.options
}

const empty = (roles: readonly Role[]) => {
  for (const role of roles) role.terminal = null
}

const weigh = (nets: readonly ReferenceNet[]) => {
  let worth = 0
  for (const net of nets) worth += worthOf(net)
  return worth
}

/** How many of the user's wires join these terminals to each other, loops apart. */
function worthOf(net: ReferenceNet): number {
  let filled = 0
  let parts = 0
  for (const { terminal } of net) {
    if (!terminal) continue
    filled++
    if (terminal.net?.met) continue
    parts++
    if (terminal.net) terminal.net.met = true
  }
  for (const { terminal } of net) if (terminal?.net) terminal.net.met = false
  return filled - parts
}
