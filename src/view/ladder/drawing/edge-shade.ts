import { Node, type Pen } from '#view/canvas/index.ts'

const WIDTH = 14
const SHADE = ['rgba(71, 85, 105, 0)', 'rgba(71, 85, 105, 0.18)'] as const

/** Darkens one end of a condition behind which more of it lies: there is something to scroll to. */
export class EdgeShade extends Node {
  private readonly end: 'left' | 'right'

  constructor(end: 'left' | 'right') {
    super({ width: WIDTH, hittable: false, visible: false })
    this.end = end
  }

  /** `edge`: where the condition is cut off. */
  place(edge: number, y: number, height: number) {
    this.x = this.end === 'left' ? edge : edge - WIDTH
    this.y = y
    this.height = height
  }

  override paint({ ctx }: Pen) {
    const gradient = ctx.createLinearGradient(0, 0, WIDTH, 0)
    const [clear, dark] = this.end === 'right' ? SHADE : SHADE.toReversed()
    gradient.addColorStop(0, clear!)
    gradient.addColorStop(1, dark!)
    ctx.fillStyle = gradient
    ctx.fillRect(0, 0, WIDTH, this.height)
  }
}
