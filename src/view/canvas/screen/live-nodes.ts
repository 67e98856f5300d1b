import type { Node } from '#view/canvas/tree/node.ts'
import type { PenOptions } from './pen.ts'

/** The drawn nodes that will change without being touched: some move by themselves, others wait for their picture. */
export class LiveNodes {
  /** For the pen, which finds them. */
  readonly pen: Pick<PenOptions, 'onMover' | 'onMissing'> = {
    onMover: (node) => this.movers.add(node),
    onMissing: (node, url) => this.awaited.set(url, (this.awaited.get(url) ?? new Set()).add(node)),
  }
  private readonly movers = new Set<Node>()
  private readonly awaited = new Map<string, Set<Node>>()
  private readonly holds: (node: Node) => boolean
  private readonly changes: (node: Node, byItself: boolean) => void
  private readonly sees: (node: Node) => boolean

  /** `holds` tells which nodes still count, `changes` is told of those that need a new picture, `sees` which are in sight. */
  constructor(
    holds: (node: Node) => boolean,
    changes: (node: Node, byItself: boolean) => void,
    sees = (_node: Node): boolean => true,
  ) {
    this.holds = holds
    this.changes = changes
    this.sees = sees
  }

  /** In how many ms the next of those in sight moves on: 0 is the next frame. Null if none does. */
  get pause(): number | null {
    let least: number | null = null
    for (const node of this.movers)
      if (least !== 0 && node.isShown && this.sees(node)) least = Math.min(node.pause, least ?? node.pause)
    return least
  }

  tick(now: number): void {
    for (const node of this.movers) {
      if (!node.moves || !this.holds(node)) this.movers.delete(node)
      else if (node.isShown && this.sees(node) && node.tick(now)) this.changes(node, true)
    }
  }

  pictureArrived(url: string): void {
    const nodes = this.awaited.get(url) ?? []
    this.awaited.delete(url)
    for (const node of nodes) this.changes(node, false)
  }
}
