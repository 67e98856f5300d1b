import type { Point, Rect } from '#view/canvas/geometry.ts'
import { Group } from './group.ts'
import type { Effect, Node } from './node.ts'

/** What shows a layer, or some of its children, on the screen. */
export interface LayerScreen {
  /** Called before the node changes, and once more when it has come or gone. `details`: all that changes of it. */
  nodeChanges(node: Node, effect: Effect, details?: readonly Rect[]): void
  /** The whole layer has moved or been scaled. */
  viewChanges(): void
  clientCorner(): Point
}

/** The root of a drawing tree. */
export class Layer extends Group {
  /** From the bottom to the top. */
  readonly screens: LayerScreen[] = []

  override get layer(): Layer {
    return this
  }

  clientCorner(): Point {
    return this.screens[0]?.clientCorner() ?? { x: 0, y: 0 }
  }

  nodeChanges(node: Node, effect: Effect, details?: readonly Rect[]): void {
    for (const screen of this.screens) {
      if (node === this) screen.viewChanges()
      else screen.nodeChanges(node, effect, details)
    }
  }
}
