import { measureTextWidth } from '#plc/drawing/text-width.ts'
import { type Point, TextNode, type TextProps } from '#view/canvas/index.ts'

/** A title in its room. A finger finds it where its letters are: about there, since measuring them takes long. */
export class TitleNode extends TextNode {
  constructor(props?: TextProps) {
    super({ hitSpread: 4, wraps: false, ...props })
  }

  protected override covers(point: Point, slack: number): boolean {
    if (!super.covers(point, slack)) return false
    if (!this.width) return true
    const widths = this.text.split('\n').map((line) => measureTextWidth(line, this.fontSize))
    return this.align === 'center' || point.x <= Math.max(...widths) + this.hitSpread
  }
}
