import { BEAM_EXPANSION_BUDGET, BEAM_WIDTH, MAX_EXHAUSTIVE_COMBINATIONS } from '#catalogue/devices/wire-sets.ts'

/** One net of the user's wiring. */
export interface UserNet {
  /** How many terminals it joins. */
  size: number
  /** Met already, while the parts of a reference net are counted. */
  met: boolean
}

/** A terminal on the panel: a pin, or several that are bridged. The user may have left it unwired. */
export interface Terminal {
  readonly pins: readonly string[]
  readonly net: UserNet | null
}

/** What a terminal does in the reference, and the one that does it in the user's wiring; none while that is open. */
export interface Role {
  /** The reference's pins. */
  readonly pins: readonly string[]
  readonly net: ReferenceNet
  player: Terminal | null
}

export type ReferenceNet = readonly Role[]

/** Roles whose players may be exchanged, each option in the order of the roles. */
export interface Choice {
  readonly roles: readonly Role[]
  readonly options: readonly (readonly Terminal[])[]
  /** The nets that these roles belong to. */
  readonly nets: readonly ReferenceNet[]
}

/** A net that the user wired as a whole counts more than any number of single wires. */
const WHOLE_NET = 100_000

/** Gives every role the player with which most nets are as in the reference; of equal choices the first counts. */
export function castRoles(choices: readonly Choice[]) {
  for (const cluster of independentClusters(choices)) {
    const combinations = cluster.reduce((product, { options }) => product * options.length, 1)
    const best = combinations <= MAX_EXHAUSTIVE_COMBINATIONS ? tryAll(cluster) : tryPromising(cluster)
    cluster.forEach((choice, at) => {
      cast(choice, best[at]!)
    })
  }
}

type Option = Choice['options'][number]

const cast = ({ roles }: Choice, option: Option) => {
  for (let at = 0; at < roles.length; at++) roles[at]!.player = option[at]!
}

/** Choices without a common net don't touch each other's worth, so each cluster is searched by itself. */
function independentClusters(choices: readonly Choice[]): Choice[][] {
  let clusters: { members: Set<Choice>; nets: Set<ReferenceNet> }[] = []
  for (const choice of choices) {
    const joined = { members: new Set([choice]), nets: new Set(choice.nets) }
    clusters = clusters.filter(({ members, nets }) => {
      if (!choice.nets.some((net) => nets.has(net))) return true
      for (const member of members) joined.members.add(member)
      for (const net of nets) joined.nets.add(net)
      return false
    })
    clusters.push(joined)
  }
  return clusters.map(({ members }) => choices.filter((choice) => members.has(choice)))
}

/** Every combination. A net is weighed once, when the last of its roles is cast. */
function tryAll(cluster: readonly Choice[]): Option[] {
  const complete = cluster.map(({ nets }, at) =>
    nets.filter((net) => !cluster.slice(at + 1).some((later) => later.nets.includes(net))),
  )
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
      cast(choice, option)
      current[at] = option
      descend(at + 1, worth + weigh(complete[at]!))
    }
  }
  descend(0, 0)
  return best
}

/** One choice after the other, and only the most promising casts so far go on. */
function tryPromising(cluster: readonly Choice[]): Option[] {
  for (const role of cluster.flatMap(({ roles }) => roles)) role.player = null
  let casts: { cast: Option[]; worth: number }[] = [{ cast: [], worth: 0 }]
  for (const choice of cluster) {
    const { roles, options, nets } = choice
    const room = Math.max(1, Math.floor(BEAM_EXPANSION_BUDGET / options.length))
    const next: typeof casts = []
    for (const before of casts.slice(0, room)) {
      before.cast.forEach((option, at) => {
        cast(cluster[at]!, option)
      })
      for (const role of roles) role.player = null
      const rest = before.worth - weigh(nets)
      for (const option of options) {
        cast(choice, option)
        next.push({ cast: [...before.cast, option], worth: rest + weigh(nets) })
      }
    }
    casts = next.sort((a, b) => b.worth - a.worth).slice(0, BEAM_WIDTH)
  }
  return casts[0]!.cast
}

const weigh = (nets: readonly ReferenceNet[]) => {
  let worth = 0
  for (const net of nets) worth += worthOf(net)
  return worth
}

/** Whether the players are, or can still become, a whole net of the user's; and how many wires between them are right. */
function worthOf(net: ReferenceNet): number {
  let cast = 0
  let parts = 0
  let fits = true
  for (const { player } of net) {
    if (!player) continue
    cast++
    if (player.net?.met) continue
    parts++
    if (player.net) player.net.met = true
    fits &&= player.net?.size === net.length
  }
  for (const { player } of net) if (player?.net) player.net.met = false
  return (fits && parts <= 1 ? WHOLE_NET : 0) + cast - parts
}
