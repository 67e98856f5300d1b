import type { Point } from './geometry.ts'
import { Group } from './group.ts'
import type { Node } from './node.ts'

/** What shows a layer on the screen. Without a browser a layer has none. */
export interface LayerScreen {
  /** Called before the node changes, and once more when it has come or gone. */
  nodeChanges(node: Node): void
  /** The whole layer has moved or been scaled. */
  viewChanges(): void
  clientCorner(): Point
}

/** The root of a tree that is drawn on one surface. */
export class Layer extends Group {
  screen: LayerScreen | null = null

  override get layer(): Layer {
    return this
  }

  clientCorner(): Point {
    return this.screen?.clientCorner() ?? { x: 0, y: 0 }
  }

  nodeChanges(node: Node): void {
    if (node === this) this.screen?.viewChanges()
    else this.screen?.nodeChanges(node)
  }
}
