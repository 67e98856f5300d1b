import { type Group, inflate, Path, type Rect } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { plainPath } from '#view/schematic/wires/line-path.ts'

export const LINE_ORDER = 30

const WIDTH = 2
const CHOSEN_WIDTH = 3.5
/** What a crossing hops out of the line's course, and half of the widest stroke. */
const MARGIN = 9

const FLOW = { stroke: 'rgba(255,255,255,0.96)', strokeWidth: 1.6, dash: [6, 10], cap: 'round' } as const
/** Units a second. */
const FLOW_SPEED = 17

/** A path along a line. It covers little of its box, so each stretch counts for itself. */
class CoursePath extends Path {
  course: readonly Point[] = []

  override patches(): readonly Rect[] {
    return this.course.slice(1).map((to, i) => {
      const from = this.course[i]!
      const box = { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y) }
      return inflate({ ...box, width: Math.abs(to.x - from.x), height: Math.abs(to.y - from.y) }, MARGIN)
    })
  }
}

export interface LineLook {
  colour: string
  isChosen: boolean
  /** 1 or -1 while the current is shown, else 0. */
  flow: 1 | -1 | 0
}

/** One line as drawn. */
export class LineView {
  private readonly ground: Group
  private readonly line = new CoursePath({ order: LINE_ORDER, hittable: false, strokeWidth: WIDTH, join: 'round' })
  private flow: CoursePath | undefined

  constructor(ground: Group) {
    this.ground = ground
    ground.add(this.line)
  }

  follow(course: readonly Point[], path: string) {
    for (const node of [this.line, this.flow]) {
      if (!node || node.path === path) continue
      // The old place is cleared by the old course.
      node.path = path
      node.course = course
    }
  }

  paint({ colour, isChosen, flow }: LineLook) {
    this.line.set({ stroke: colour, strokeWidth: isChosen ? CHOSEN_WIDTH : WIDTH })
    if (flow && !this.flow) {
      this.flow = new CoursePath({ ...FLOW, order: LINE_ORDER + 1, hittable: false, path: this.line.path })
      this.flow.course = this.line.course
      this.ground.add(this.flow)
    }
    this.flow?.set({ visible: flow !== 0, dashSpeed: flow * FLOW_SPEED })
  }

  /** Into the sky while its symbol is carried, and back. */
  moveTo(ground: Group) {
    ground.add(this.line)
    if (this.flow) this.flow.visible = false
  }

  stretch(course: readonly Point[]) {
    this.follow(course, plainPath(course))
  }

  remove() {
    this.line.remove()
    this.flow?.remove()
  }
}
