// Siemens boxes with inputs on lanes of their own, and timers.
import type { BoxLayout, DrawnPart } from '#plc/drawing/drawn.ts'
import { formatConstOperand, toPresetOperand } from '#plc/operands.ts'
import { effectiveTimeBase, timerPresetOperand } from '#plc/timers-counters.ts'
import type { LadderAction } from '#plc/types.ts'
import {
  addressIn,
  body,
  COLOURS,
  COUNT_WIDTH,
  counting,
  type Drawer,
  lead,
  stub,
  type Texts,
  WIRE_ROW,
  widest,
  wire,
  write,
} from './parts.ts'

/** The height of a branch of the rung. */
const LANE = 70
/** From one pin to the value below it, which needs no branch. */
const VALUE_ROW = 26
/**
 * The least width of a body, without the value on its left and the wire on its right.
 */
const BODY = 76
const EDGE = 10

const baseOf = ({ timer, type, timeBaseMs }: LadderAction) => effectiveTimeBase(timer, type, 'siemens', timeBaseMs)

/** What a timer or counter counts to stands left of its box. */
const presetText = (action: LadderAction, { named }: Texts) => {
  // A timer's preset is worked out with its time base, a counter's comes straight from the field.
  // A constant is then formatted as a number; an address may get its name.
  const preset = action.timer ? timerPresetOperand(action, baseOf(action)) : toPresetOperand(action.preset)
  return preset.kind === 'const' ? formatConstOperand(preset.value, 'siemens') : named(preset.ref)
}
/** Room for it. */
const leftOf = (action: LadderAction, texts: Texts) => Math.max(14, widest([presetText(action, texts)], 11) + 6)

const title = (text: string, x: number, y: number) => write(text, x, y, { align: 'center', fontSize: 12, bold: true })

interface InputBox {
  /**
   * From top to bottom. `PV`, if there is one, comes last: the height of the box counts on that.
   */
  pins: readonly string[]
  /** The field of its address, which stands above. */
  key: 'counter' | 'bit'
}

/** Where the pins are: one lane apart, below what the rung's condition and the branches above fill already. */
function pinRows(pins: readonly string[], { height, verticalOffset, offsetLanes = 0, pinLanes = {} }: BoxLayout) {
  // The first pin lies on the rung's own wire, and `y` then moves down from pin to pin.
  let y = height / 2 - verticalOffset
  return pins.map((pin, index) => {
    // `PV` shows a value and has no branch, so it needs just a short row, below the lanes that the
    // branch of the pin before it fills.
    if (pin === 'PV') y += VALUE_ROW + LANE * (pinLanes[pins[index - 1]!] ?? 0)
    else if (index) y += LANE * (1 + (index === 1 ? offsetLanes : (pinLanes[pins[index - 1]!] ?? 0)))
    return { pin, y }
  })
}

const inputBox = ({ pins, key }: InputBox): Drawer => {
  const hasPreset = pins.includes('PV')
  // The steps of a full lane between pins: neither the first pin nor `PV` adds one. CU, CD, R and
  // PV make 2.
  const lanes = pins.length - (hasPreset ? 2 : 1)
  const room = (action: LadderAction, texts: Texts) => (hasPreset ? leftOf(action, texts) : 14)
  return {
    // The size without extra lanes. Height and offset grow together, so the first pin always lies
    // at 32 - 8 = 24 from the top. Lanes of branches arrive later, in the box given to `draw`.
    layout: (action, texts) => ({
      width: Math.max(room(action, texts) + BODY + EDGE, widest([addressIn(action[key], texts)], 13) + 20),
      height: LANE * lanes + 64,
      verticalOffset: (LANE * lanes + 16) / 2,
    }),
    draw(action, texts, box) {
      const rows = pinRows(pins, box)
      const [first, last] = [rows[0]!.y, rows.at(-1)!.y]
      const [left, right] = [room(action, texts), box.width - EDGE]
      // The body follows the pins, not the height of the box, so extra lanes stretch it.
      const [top, bottom] = [first - 16, last + 12]
      const parts: DrawnPart[] = [
        lead(left, first),
        wire(right, box.width, first),
        body(left, top, right - left, bottom - top),
        write(addressIn(action[key], texts), (left + right) / 2, top - 9, { align: 'center', fontSize: 13 }),
        write(texts.visual.title, right - 6, first, { align: 'right', fontSize: 12, bold: true }),
      ]
      for (const { pin, y } of rows) {
        // The first pin already has the live wire; a stub would lie on top of it.
        if (y !== first) parts.push(stub(2, left, y))
        parts.push(write(pin, left + 6, y, { fontSize: 11 }))
        if (pin === 'PV')
          parts.push(write(presetText(action, texts), left - 4, y - 8, { align: 'right', fontSize: 11 }))
      }
      // The pins end at the left edge of the body, where the branches have to arrive. `PV` is
      // among them, though it shows its value there.
      return { parts, pins: Object.fromEntries(rows.map(({ pin, y }) => [pin, { x: left, y }])) }
    },
  }
}

/**
 * These names are also the keys of `pinLanes` and of the returned `pins`, so they must match what
 * the branches use.
 */
export const UP_COUNTER = inputBox({ pins: ['CU', 'R', 'PV'], key: 'counter' })
export const DOWN_COUNTER = inputBox({ pins: ['CD', 'LD', 'PV'], key: 'counter' })
export const UP_DOWN_COUNTER = inputBox({ pins: ['CU', 'CD', 'R', 'PV'], key: 'counter' })
export const SET_FIRST = inputBox({ pins: ['S1', 'R'], key: 'bit' })
export const RESET_FIRST = inputBox({ pins: ['S', 'R1'], key: 'bit' })

const TIMER_HEIGHT = 80
export const SIEMENS_TIMER: Drawer = {
  // The width must hold both the preset with the body and the address with its running count. The
  // offset of 40 - 27 = 13 puts the IN pin on the rung's wire.
  layout: (action, texts) => ({
    width: Math.max(
      leftOf(action, texts) + BODY + EDGE,
      widest([addressIn(action.timer, texts)], 12) + COUNT_WIDTH + 20,
    ),
    height: TIMER_HEIGHT,
    verticalOffset: TIMER_HEIGHT / 2 - WIRE_ROW,
  }),
  draw(action, texts, { width, height }) {
    const [left, right, presetRow] = [leftOf(action, texts), width - EDGE, height - 20]
    // The body starts at 6, so an address at -3 stands above it and slightly over the box's top
    // edge.
    const number = title(addressIn(action.timer, texts), (left + right) / 2, -3)
    const parts: DrawnPart[] = [
      lead(left, WIRE_ROW),
      body(left, 6, right - left, height - 12),
      stub(2, left, presetRow),
      counting(number, action, 'siemens'),
      write(texts.visual.title, right - 6, 17, { align: 'right', fontSize: 12, bold: true }),
      write('IN', left + 6, WIRE_ROW, { fontSize: 11, bold: true }),
      write('PT', left + 6, presetRow, { fontSize: 11, bold: true }),
      write(`${baseOf(action)}ms`, right - 6, presetRow, { align: 'right', fontSize: 11, color: COLOURS.caption }),
      write(presetText(action, texts), left - 4, presetRow - 8, { align: 'right', fontSize: 11 }),
    ]
    // PT has a line and a value but takes no branch, so no pin is reported.
    return { parts, pins: {} }
  },
}
