import { drawScreen, type ScreenFrame } from '#drives/md200/screen.ts'
import type { PanelState } from '#drives/md200/state.ts'
import { Box, Group, type Rect, TextNode, type TextProps } from '#view/canvas/index.ts'

const SCREEN = { x: 41, y: 31, width: 92, height: 38 }
const BACKLIGHT = { on: '#331105', off: '#130b08' }
const LAMP = { lit: '#ff8a45', dark: '#7f493f' }
const INK = '#ff3b1f'
/** Corner and width of each indicator's word. */
const INDICATORS = [
  [43, 14],
  [57, 22],
  [79, 28],
  [107, 24],
] as const

const SIZES: Readonly<Record<ScreenFrame['role'], number>> = { output: 21, fault: 21, parameter: 18, edit: 18 }
/** A long number is written smaller, so that it fits. */
const sizeOf = ({ text, role }: ScreenFrame) => Math.min(SIZES[role], 84 / (0.62 * Math.max(1, text.length)))

const LABEL = '#303438'
const SELECTOR = { x: 111, y: 213, width: 22, height: 9 }

/** What changes on the drive's body: its screen and the selector of the analog input. */
export class Md200Display {
  readonly node: Group
  private readonly backlight = box(SCREEN, { fill: BACKLIGHT.off, cornerRadius: 1 })
  private readonly indicators = INDICATORS.map(([x, width]) =>
    text({ x, y: 33, width, height: 6 }, { fontSize: 4.6, align: 'center' }),
  )
  private readonly number = text({ x: 43, y: 40, width: 88, height: 26 }, { align: 'center', fill: INK })
  private readonly plate = box({ x: 45, y: 57, width: 84, height: 11 }, { cornerRadius: 3 })
  private readonly message = text({ ...SCREEN, y: 57, height: 11 }, { fontSize: 7, align: 'center', fill: '#fff' })
  private readonly lever = box({ ...SELECTOR, y: 214, width: 10, height: 7 }, { fill: '#e8edf0', cornerRadius: 2 })

  constructor() {
    const word = (words: string, x: number, width: number, align: TextProps['align']) =>
      text({ x, y: 213, width, height: 9 }, { text: words, fontSize: 6.5, fill: LABEL, align })
    this.node = new Group({
      order: 3,
      hittable: false,
      children: [
        new Group({
          busy: true,
          children: [this.backlight, ...this.indicators, this.number, this.plate, this.message],
        }),
        ...[word('1号拨码', 71, 28, 'left'), word('U', 98, 10, 'right'), word('I', 136, 6, 'left')],
        ...[box(SELECTOR, { fill: '#555d63', cornerRadius: 3 }), this.lever],
      ],
    })
  }

  show(state: PanelState) {
    const frame = drawScreen(state)
    this.backlight.set({ fill: frame ? BACKLIGHT.on : BACKLIGHT.off })
    for (const [at, word] of this.indicators.entries()) {
      const { label = '', isLit = false } = frame?.indicators[at] ?? {}
      word.set({ text: label, fill: isLit ? LAMP.lit : LAMP.dark })
    }
    this.number.set({ text: frame?.text ?? '', fontSize: frame ? sizeOf(frame) : SIZES.output })
    this.plate.set({ fill: frame?.message ? 'rgba(0,0,0,0.68)' : null })
    this.message.text = frame?.message ?? ''
    this.lever.set({ x: SELECTOR.x + (state.analogInputMode === 'U' ? 1 : 11) })
  }
}

function box(place: Rect, look: { fill?: string; cornerRadius: number }) {
  return new Box({ ...place, hittable: false, ...look })
}

function text(place: Rect, look: TextProps) {
  return new TextNode({ ...place, verticalAlign: 'middle', bold: true, hittable: false, ...look })
}
