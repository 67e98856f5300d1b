import { readDisplay, symbolsOf } from '#drives/v20/display.ts'
import type { PanelState } from '#drives/v20/state.ts'
import { Box, Group, type Rect, TextNode, type TextProps } from '#view/canvas/index.ts'

const INK = '#101710'
const LIGHT = { on: '#9db866', off: '#59644f' }
const LED = { off: '#354034', fault: '#d7352d', choosing: '#d98b22', ready: '#70c52c' }
/** Long texts need smaller letters. */
const sizeFor = (text: string) => (text.length > 6 ? 13 : text.length > 5 ? 17 : 22)

/** What changes on the drive's body: its screen and the lamp beside it. */
export class V20Display {
  readonly node: Group
  private readonly backlight: Box
  private readonly led: Box
  private readonly symbols = line(70, 7)
  private readonly main = line(80, 22, 'center')
  private readonly unit = line(103, 6, 'right')
  /** Under the digit that is edited. */
  private readonly cursor = new Box({ height: 1.5, hittable: false })

  constructor(display: Rect, status: Rect) {
    this.backlight = new Box({ ...display, cornerRadius: 1, hittable: false })
    this.led = new Box({ ...status, cornerRadius: 1, hittable: false })
    const children = [this.backlight, this.led, this.symbols, this.main, this.unit, this.cursor]
    this.node = new Group({ order: 3, busy: true, hittable: false, children })
  }

  show(state: PanelState) {
    const { powered, faultCode, menu } = state
    const { main, unit, digitCursor } = readDisplay(state)
    const lamp = faultCode ? 'fault' : menu === 'FREQUENCY_SELECTION' ? 'choosing' : 'ready'
    this.backlight.set({ fill: powered ? LIGHT.on : LIGHT.off })
    this.led.set({ fill: LED[powered ? lamp : 'off'] })
    this.symbols.text = powered ? symbolsOf(state) : ''
    this.main.set({ text: main, fontSize: sizeFor(main) })
    this.unit.text = digitCursor === undefined ? unit : 'EDIT'
    this.cursor.set({ fill: digitCursor === undefined ? null : INK })
    if (digitCursor !== undefined) this.cursor.set(this.placeOf(main, digitCursor))
  }

  private placeOf(text: string, at: number) {
    const { x, y, width, height, fontSize } = this.main
    const widthOf = (part: string) => new TextNode({ text: part, fontSize, bold: true }).box().width
    const left = x + (width - widthOf(text)) / 2 + widthOf(text.slice(0, at))
    return { x: left, y: y + height / 2 + fontSize * 0.45, width: widthOf(text.charAt(at)) }
  }
}

function line(y: number, fontSize: number, align: TextProps['align'] = 'left') {
  const place = { x: 72, y, width: 113, height: Math.round(fontSize * 1.2) }
  return new TextNode({ ...place, fontSize, align, verticalAlign: 'middle', bold: true, fill: INK, hittable: false })
}
