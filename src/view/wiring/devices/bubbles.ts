/*
 * Keeps the coloured text boxes of one device, one per name, as children of the node handed in. A
 * box carries its text, place and type as its own name, so a repeated message is recognised and
 * nothing is rebuilt. The map finds the box again for replacing, removing or reading back its
 * words.
 */
import { BUBBLE_SIZES } from '#catalogue/devices/record.ts'
import { Box, type Group, TextNode } from '#view/canvas/index.ts'

export interface Message {
  text: string
  x?: number
  y?: number
  type?: 'works' | 'warning' | 'error'
}

const COLOUR = { works: '#1FA463', warning: '#F79B31', error: '#FF4B4B' }

/** What a device tells its user, each message under a name of its own. They stay upright however the device is turned. */
export class Bubbles {
  private readonly node: Group
  private readonly order: number
  private readonly shown = new Map<string, Group>()

  constructor(node: Group, order: number) {
    this.node = node
    this.order = order
  }

  show(name: string, { text, x, y, type = 'error' }: Message) {
    const content = `${text} ${x} ${y} ${type}`
    // An empty text returns before the hide below, so it leaves the bubble under that name
    // standing; taking one away needs hide.
    if (!text || this.shown.get(name)?.name === content) return
    this.hide(name)
    const { fontSize, padding } = BUBBLE_SIZES[type === 'works' ? type : 'fault']
    const words = new TextNode({ text, fontSize, x: padding, y: padding, fill: '#fff', hittable: false })
    const { width, height } = words.box()
    // Only the corner itself means that no place was given.
    const place = x || y ? { x: x ?? 25, y: y ?? 100 } : { x: 25, y: 100 }
    // An x of 40 without a y lands at 40, 100, while 0, 0 lands at 25, 100.
    const bubble = new Box({
      name: content,
      ...place,
      width: width + 2 * padding,
      height: height + 2 * padding,
      fill: COLOUR[type],
      cornerRadius: 6,
      order: this.order,
      upright: true,
      hittable: false,
      children: [words],
    })
    this.shown.set(name, bubble)
    this.node.add(bubble)
  }

  hide(name: string) {
    this.shown.get(name)?.remove()
    this.shown.delete(name)
  }

  textOf(name: string): string {
    const [words] = this.shown.get(name)?.children ?? []
    return words instanceof TextNode ? words.text : ''
  }
}
