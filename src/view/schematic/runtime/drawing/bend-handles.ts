/*
 * Puts a box on each editable segment of one line and remembers which segment it stands for, so
 * that a touched node can be turned back into a segment. `shown`, the group and the map change
 * together in `show` and `hide`.
 */
import { Box, clamp, Group, type Node } from '#view/canvas/index.ts'
import type { Anchors } from '#view/schematic/wires/anchors.ts'
import { type EditableSegment, editableSegments } from '#view/schematic/wires/segment-handles.ts'

const LONGEST = 56
const THICK = 20
const LOOK = { fill: '#ffffff', stroke: '#0176FF', strokeWidth: 2, cornerRadius: THICK / 2, hitSpread: 4 } as const

/** A handle on each stretch of the chosen line, by which a finger pushes it aside. */
export class BendHandles {
  private readonly group = new Group({ loose: true, order: 80 })
  private readonly segments = new Map<Node, EditableSegment>()

  private shown: Anchors | undefined

  constructor(sky: Group) {
    sky.add(this.group)
  }

  show(anchors: Anchors) {
    // Compared by identity: the same anchors object keeps its boxes, another one rebuilds them
    // all.
    if (anchors === this.shown) return
    this.hide()
    this.shown = anchors
    for (const segment of editableSegments(anchors)) {
      const { isLevel, middle, length } = segment
      // A stretch of 200 gets a handle 56 long, one of 30 gets 30, one of 5 a square of 20.
      const long = clamp(length, THICK, LONGEST)
      const [width, height] = isLevel ? [long, THICK] : [THICK, long]
      const handle = new Box({ ...LOOK, x: middle.x - width / 2, y: middle.y - height / 2, width, height })
      this.segments.set(handle, segment)
      this.group.add(handle)
    }
  }

  hide() {
    if (!this.shown) return
    this.shown = undefined
    this.group.clear()
    this.segments.clear()
  }

  segmentAt = (node: Node | null) => (node ? this.segments.get(node) : undefined)
}
