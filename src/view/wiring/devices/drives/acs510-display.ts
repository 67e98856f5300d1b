/*
 * Shows the state of a drive on its body with text nodes and boxes that are made once and then
 * changed in place. The constructor scales the places of the drawing to the real size and builds a
 * header, a footer, five line slots, one message slot and two selectors. After that each call of
 * show turns the panel state into screen lines, writes them into the slots and moves the levers.
 * Position and style of a slot are touched just when its line moves or changes its look.
 */
import type { AnalogModes } from '#drives/acs510/analog.ts'
import { drawScreen, type LineRole, type ScreenLine } from '#drives/acs510/screen.ts'
import type { PanelState } from '#drives/acs510/state.ts'
import { Box, Group, type Rect, TextNode, type TextProps } from '#view/canvas/index.ts'

/** The places below are given on a drawing of this size. */
const DRAWING = { width: 240, height: 487 }
/**
 * The screen on the drawing; the tops of lines are percentages of its height.
 */
const SCREEN = { x: 77, y: 64, width: 110, height: 72 }
const LIT = '#9bdc27'
const DARK = '#18211a'
const INK = '#152016'
const BAR = '#18220f'
const BAR_INK = '#9ddd2d'

/**
 * Font size and bar height for each role, in units of the drawing, so both still need the vertical
 * scale.
 */
const ROLES: Readonly<Record<LineRole, { size: number; height: number; bold: boolean }>> = {
  large: { size: 14, height: 13, bold: true },
  value: { size: 10, height: 11, bold: true },
  title: { size: 7.2, height: 8.5, bold: true },
  small: { size: 6.2, height: 8.5, bold: false },
  normal: { size: 7, height: 8.5, bold: false },
}
/**
 * The order here is also the order of the text nodes in the header and in each slot, which are
 * found by index.
 */
const SIDES = ['left', 'center', 'right'] as const

/**
 * One line of the screen: a bar behind it, three texts over the same width, and the line last
 * written there, kept for comparison.
 */
interface Slot {
  shown: ScreenLine | undefined
  bar: Box
  texts: readonly TextNode[]
}

/** What changes on the drive's body: its screen, the selectors of the analog inputs, a pressed key. */
export class Acs510Display {
  readonly node: Group
  private readonly scale: { x: number; y: number }
  private readonly backlight: Box
  private readonly header: readonly TextNode[]
  private readonly footer: readonly TextNode[]
  private readonly slots: readonly Slot[]
  private readonly message: Slot
  private readonly levers: readonly Box[]

  constructor(width: number, height: number) {
    // The two directions scale apart: a body 120 wide halves each x, whatever its height.
    this.scale = { x: width / DRAWING.width, y: height / DRAWING.height }
    const row = (y: number, size: number, sides: readonly ('left' | 'center' | 'right')[]) =>
      sides.map((align) => this.text({ x: 81, y, width: 102, height: 10 }, { align, bold: true, fontSize: size }))
    this.backlight = this.box(SCREEN, DARK)
    this.header = row(66, 8, SIDES)
    // Just two nodes, so index 1 is the right side here, while in the header it is the centre.
    this.footer = row(125, 7, ['left', 'right'])
    this.slots = Array.from({ length: 5 }, () => this.slot())
    this.message = this.slot()
    const selectors = [35, 45].flatMap((y, at) => this.selector(y, `AI${at + 1}`))
    this.levers = [35, 45].map((y) => this.box({ x: 8, y: y + 1, width: 6, height: 5 }, '#f4f4f4'))
    const lines = [...this.slots, this.message].flatMap(({ bar, texts }) => [bar, ...texts])
    this.node = new Group({
      order: 3,
      hittable: false,
      children: [
        this.backlight,
        new Group({ busy: true, children: [...this.header, ...this.footer, ...lines] }),
        ...[this.box({ x: 0.5, y: 34, width: 38, height: 21 }, '#b3261e'), ...selectors, ...this.levers],
      ],
    })
  }

  show(state: PanelState, modes: AnalogModes) {
    const { powered, header, lines, footer, overlayMessage } = drawScreen(state)
    this.backlight.set({ fill: powered ? LIT : DARK })
    for (const [at, side] of SIDES.entries()) this.header[at]!.text = header[side]
    this.footer[0]!.text = powered ? footer.left : ''
    this.footer[1]!.text = powered ? footer.right : ''
    // Slots beyond the last line get undefined, which empties them.
    for (const [at, slot] of this.slots.entries()) this.showLine(slot, lines[at])
    const center = overlayMessage
    // The overlay message borrows the form of a selected line. Without a message the slot is
    // emptied like the others.
    this.showLine(this.message, center ? { key: 'message', top: 71, center, role: 'small', selected: true } : undefined)
    // The slot of a selector runs from 7 to 21 and a lever is 6 wide, so 8 puts it in the left
    // half beside the U and 14 in the right half beside the I.
    for (const [at, mode] of modes.entries()) this.levers[at]!.set({ x: (mode === 'U' ? 8 : 14) * this.scale.x })
  }

  private showLine(slot: Slot, line: ScreenLine | undefined) {
    const { bar, texts, shown } = slot
    // The former line was read out above, so the comparison below still sees it after this
    // assignment.
    slot.shown = line
    for (const [at, side] of SIDES.entries()) texts[at]!.text = line?.[side] ?? ''
    // A running drive changes figures, and leaves them where they are.
    if (line?.top === shown?.top && line?.role === shown?.role && line?.selected === shown?.selected) return
    const { size, height, bold } = ROLES[line?.role ?? 'normal']
    // The message at top 71 gives 64 + 72 * 71 / 100 = 115.12 on the drawing, before the scale is
    // applied.
    const y = SCREEN.y + (SCREEN.height * (line?.top ?? 0)) / 100
    // Without a fill the bar of an unselected or emptied line is not seen.
    bar.set({ y: (y - 0.5) * this.scale.y, height: height * this.scale.y, fill: line?.selected ? BAR : null })
    for (const text of texts)
      text.set({
        y: (y - 0.5) * this.scale.y,
        height: height * this.scale.y,
        fontSize: size * this.scale.y,
        bold,
        fill: line?.selected ? BAR_INK : INK,
      })
  }

  private slot(): Slot {
    const place = { x: 81, y: SCREEN.y, width: 102, height: 8.5 }
    return {
      shown: undefined,
      bar: this.box(place, null),
      texts: SIDES.map((align) => this.text({ ...place, x: 82, width: 100 }, { align, fontSize: 7 })),
    }
  }

  private selector(y: number, name: string) {
    const letter = (text: string, x: number, width: number, align: 'left' | 'right' = 'left') =>
      this.text({ x, y: y - 0.5, width, height: 8 }, { text, fontSize: 6, fill: '#fff', align, bold: true })
    const slot = this.box({ x: 7, y, width: 14, height: 7 }, '#3a0f0c')
    return [letter('U', 1, 6), letter('I', 22, 4), letter(name, 25, 12, 'right'), slot]
  }

  private box(place: Rect, fill: string | null) {
    return new Box({ ...this.fit(place), fill, hittable: false })
  }

  /**
   * The font size is taken out of the look because it must be scaled; the remaining look comes
   * last and can replace the defaults, as the white letters of the selectors do.
   */
  private text(place: Rect, { fontSize = 7, ...look }: TextProps) {
    const style = { verticalAlign: 'middle', fill: INK, hittable: false, ...look } as const
    return new TextNode({ ...this.fit(place), fontSize: fontSize * this.scale.y, ...style })
  }

  /**
   * Turns a place on the drawing into one on the body. With both scales at 0.5 the screen goes to
   * 38.5, 32 and measures 55 by 36.
   */
  private fit({ x, y, width, height }: Rect): Rect {
    return { x: x * this.scale.x, y: y * this.scale.y, width: width * this.scale.x, height: height * this.scale.y }
  }
}
