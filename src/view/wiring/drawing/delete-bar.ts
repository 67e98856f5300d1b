import { Box, type CanvasApp, contains, ImageNode, type Point, TextNode } from '#view/canvas/index.ts'

const HEIGHT = 55
const ICON = 16

const BIN = { shut: 'pages/editor/static/trash-off.png', open: 'pages/editor/static/trash-on.png' }
const COLOUR = { shut: '#FF4B45', open: '#CC3C37' }
const TEXT = { wire: '点击此处即可删除选中连线', device: '拖动到此处删除元器件', open: '松手即可删除' }

/** The red bar at the lower edge: a tap on it deletes the chosen wire, a device dropped on it is gone. */
export class DeleteBar {
  /** Tapped while it offers to delete a wire. */
  onTap: (() => void) | null = null
  onToggle: ((visible: boolean) => void) | null = null
  private readonly app: CanvasApp
  private readonly bar = new Box({ order: 1000, visible: false, hitArea: 'box', canWait: 'frame' })
  private readonly icon = new ImageNode({ y: 8, width: ICON, height: ICON, hittable: false })
  private readonly label = new TextNode({ y: 31, fontSize: 12, fill: '#fff', align: 'center', hittable: false })
  private offer: 'wire' | 'device' = 'device'
  /** What the phone keeps free at its lower edge, px. */
  private inset = 0

  constructor(app: CanvasApp) {
    this.app = app
    this.bar.add(this.icon, this.label)
    app.overlay.add(this.bar)
    app.on('resize', () => this.layOut())
    this.bar.on('press', (event) => event.stop())
    this.bar.on('tap', (event) => {
      event.stop()
      if (this.offer === 'wire') this.onTap?.()
    })
    this.layOut()
    // Ready for the first device that a finger lifts.
    this.setOpen(false)
  }

  setBottomInset(inset: number) {
    this.inset = inset
    this.layOut()
  }

  show(offer: 'wire' | 'device') {
    this.offer = offer
    this.setOpen(false)
    this.toggle(true)
  }

  hide() {
    this.toggle(false)
  }

  /** Whether a finger (px from the container's corner) is on the bar. */
  covers(at: Point): boolean {
    return this.bar.visible && contains(this.bar.bounds(), at)
  }

  /** The bin opens for what is held over it. */
  setOpen(open: boolean) {
    const look = open ? 'open' : 'shut'
    this.bar.fill = COLOUR[look]
    this.icon.url = `/${BIN[look]}`
    this.label.text = open ? TEXT.open : TEXT[this.offer]
  }

  private toggle(visible: boolean) {
    if (this.bar.visible === visible) return
    this.bar.visible = visible
    this.onToggle?.(visible)
  }

  private layOut() {
    const { width, height } = this.app.size
    const tall = HEIGHT + this.inset
    this.bar.set({ y: height - tall, width, height: tall })
    this.icon.x = width / 2 - ICON / 2
    this.label.width = width
  }
}
