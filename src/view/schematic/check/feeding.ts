/** From a conductor to the next. */
interface Way<Part> {
  to: number
  through: Part
  /** No contact of the part lies in it. */
  isFixed: boolean
}

/** The parts whose contacts lie between a conductor and what feeds it; none when nothing does. */
type Contacts<Part> = readonly Part[] | undefined

/**
 * Conductors, the parts that join them and those that feed them. Of each coil the rules ask what would still feed it
 * while these or those contacts stay open, on a large sheet a hundred thousand times.
 */
export class Feeding<Part extends object> {
  private readonly numbers = new Map<string, number>()
  private readonly ways: Way<Part>[][] = []
  private readonly sources: Part[][] = []
  /** By the part that asks, then by conductor: how it is fed while everything is closed. */
  private readonly known = new WeakMap<Part, Map<number, Contacts<Part>>>()

  private numberOf(conductor: string): number {
    const known = this.numbers.get(conductor)
    if (known !== undefined) return known
    this.numbers.set(conductor, this.ways.length)
    this.sources.push([])
    return this.ways.push([]) - 1
  }

  addSource(conductor: string, part: Part) {
    this.sources[this.numberOf(conductor)]!.push(part)
  }

  addWay(from: string, to: string, through: Part, isFixed = false) {
    if (from !== to) this.ways[this.numberOf(from)]!.push({ to: this.numberOf(to), through, isFixed })
  }

  /** Whether any part but the one that asks feeds the conductor while the contacts of the open ones stay open. */
  isFed(conductor: string, asking: Part, open: ReadonlySet<Part>): boolean {
    const start = this.numberOf(conductor)
    const contacts = this.whenClosed(start, asking)
    if (!contacts?.some((part) => open.has(part))) return contacts !== undefined
    return this.search(start, asking, open) !== undefined
  }

  private whenClosed(start: number, asking: Part): Contacts<Part> {
    const known = this.known.get(asking) ?? new Map<number, Contacts<Part>>()
    this.known.set(asking, known)
    if (!known.has(start)) known.set(start, this.search(start, asking, new Set()))
    return known.get(start)
  }

  private search(start: number, asking: Part, open: ReadonlySet<Part>): Contacts<Part> {
    const { ways, sources } = this
    /** By conductor, how the search has come there. */
    const reached = new Map<number, { from: number; way: Way<Part> } | undefined>([[start, undefined]])
    // The map grows while it is walked.
    for (const at of reached.keys()) {
      if (sources[at]!.some((source) => source !== asking)) {
        const contacts: Part[] = []
        for (let step = reached.get(at); step; step = reached.get(step.from))
          if (!step.way.isFixed) contacts.push(step.way.through)
        return contacts
      }
      for (const way of ways[at]!)
        if (!reached.has(way.to) && way.through !== asking && (way.isFixed || !open.has(way.through)))
          reached.set(way.to, { from: at, way })
    }
    return undefined
  }
}
