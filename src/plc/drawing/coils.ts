// Coils, and the instructions that look like one: a line of text between brackets, timers and counters of the FX series.
import type { BoxLayout, DrawnPart, DrawnPath } from '#plc/drawing/drawn.ts'
import { formatOperand } from '#plc/operands.ts'
import { fxTimerPresetLabel } from '#plc/timers-counters.ts'
import type { LadderAction } from '#plc/types.ts'
import {
  addressIn,
  COLOURS,
  COUNT_WIDTH,
  counting,
  type Drawer,
  line,
  live,
  type Texts,
  widest,
  wire,
  write,
} from './parts.ts'

/**
 * The least size of a coil. At height 42 the middle is 21, so an address 23 above it has its
 * middle at -2, just over the top edge of the box.
 */
const COIL = { width: 68, height: 42 }
/** An address stands as high above the wire as over a contact. */
const ABOVE = 23

/**
 * The offset of 0 keeps the rung's wire in the middle of the box. Short texts never make a coil
 * narrower than 68; longer ones widen it.
 */
const coilLayout = (width: number, height = COIL.height): BoxLayout => ({
  width: Math.max(COIL.width, width),
  height,
  verticalOffset: 0,
})

/** Half a coil: an arc that opens to the other side. */
function arc(x: number, middle: number, bend: number): DrawnPath {
  // Both ends lie 12 from the wire, which is the height that `tint` covers too.
  const [top, bottom] = [middle - 12, middle + 12]
  // Both control points are shifted by the full bend, so the curve itself reaches three quarters
  // of it. With `left` = 8 the arc starts at x = 13 and has a bend of 7: it comes to 7.75, where
  // the wire ends. A negative bend opens it the other way.
  const path = `M ${x} ${top} C ${x - bend} ${top + 7}, ${x - bend} ${bottom - 7}, ${x} ${bottom}`
  return { kind: 'path', path, width: 2, color: COLOURS.symbol }
}
/** How far an arc bends, which is a little less than its control points. */
const BEND = 5

/** The two arcs from `left` to `right` and the wires that lead to them. */
const coil = (left: number, right: number, width: number, middle: number, ends: 'both' | 'left' = 'both') => [
  wire(0, left, middle),
  ...(ends === 'both' ? [wire(right, width, middle)] : []),
  arc(left + BEND, middle, BEND + 2),
  arc(right - BEND, middle, -BEND - 2),
]
/**
 * The area that lights up: from the ends of one arc to the ends of the other, without the wires.
 * For `left` 8 and `right` 60 it starts at 13 and is 42 wide.
 */
const tint = (left: number, right: number, middle: number) => ({
  x: left + BEND,
  y: middle - 12,
  width: right - left - 2 * BEND,
  height: 24,
})

/**
 * Centres on the box as given to `draw`, which may be wider than the layout asked for. Without
 * `bold` the field stays absent instead of being set to undefined.
 */
const centred = (text: string, { width }: BoxLayout, middle: number, fontSize = 12, bold?: true) =>
  write(text, width / 2, middle, { align: 'center', fontSize, ...(bold && { bold }) })

/** A line of text between brackets. */
function bracket(text: string, { width, height }: BoxLayout): DrawnPart[] {
  // The layouts that lead here add 36 to the text: 8 for the wire and 10 inside the bracket, on
  // each side.
  const [left, right, top, bottom] = [8, width - 8, 8, height - 8]
  // The serifs point inwards and are 2 thick, so the posts run 1 further at both ends to close the
  // corners.
  const serifs = [top, bottom].flatMap((y) => [line(left, y, left + 5, y), line(right - 5, y, right, y)])
  const posts = [left, right].map((x) => line(x, top - 1, x, bottom + 1))
  const middle = height / 2
  return [
    wire(0, left, middle),
    wire(right, width, middle),
    ...serifs,
    ...posts,
    centred(text, { width, height, verticalOffset: 0 }, middle),
  ]
}

/**
 * An absent text leaves an empty bracket of the least width instead of failing.
 */
export const BRACKET: Drawer = {
  layout: (_, { inline = '' }) => coilLayout(widest([inline], 12) + 36),
  draw: (_, { inline = '' }, box) => ({ parts: live(bracket(inline, box)), pins: {} }),
}

/**
 * Layout and drawing both ask this, so the size always belongs to the shape that is drawn.
 */
const isSet = ({ op }: LadderAction) => op === 'set' || op === 'rst'
/**
 * Call it after `isSet` has said yes: `op` is taken as present here.
 */
const setText = (action: LadderAction, texts: Texts) => `${action.op!.toUpperCase()} ${addressIn(action.target, texts)}`

/**
 * Set and reset become text in a bracket; any other operation becomes a coil with the address
 * between its arcs. The 30 added to the address leave 2 free on either side, as the arcs end 13
 * from the edges.
 */
export const FX_COIL: Drawer = {
  layout: (action, texts) =>
    coilLayout(
      isSet(action) ? widest([setText(action, texts)], 12) + 36 : widest([addressIn(action.target, texts)], 12) + 30,
    ),
  draw(action, texts, box) {
    if (isSet(action)) return { parts: live(bracket(setText(action, texts), box)), pins: {} }
    const [left, right, middle] = [8, box.width - 8, box.height / 2]
    const parts = [...coil(left, right, box.width, middle), centred(addressIn(action.target, texts), box, middle)]
    return { parts: live(parts), pulse: tint(left, right, middle), pins: {} }
  },
}

/** The address above the coil and the operation in it, and below it what `below` says. */
const coilUnderAddress = (
  key: 'target' | 'start',
  height: number,
  letters: (action: LadderAction) => string,
  below: (action: LadderAction) => string = () => '',
): Drawer => ({
  // The address alone can widen the box. The coil keeps its 40 in the middle, and the wires take
  // up the rest.
  layout: (action, texts) => coilLayout(widest([addressIn(action[key], texts)], 12) + 4, height),
  draw(action, texts, box) {
    const [centre, middle] = [box.width / 2, box.height / 2]
    const [left, right] = [centre - 20, centre + 20]
    // A single letter such as S is written at 15, a word such as SET at 11, so that it fits
    // between the arcs.
    const word = letters(action)
    // A Siemens coil ends its rung, so no wire leaves it on the right.
    const parts = [
      ...coil(left, right, box.width, middle, texts.dialect === 'siemens' ? 'left' : 'both'),
      centred(addressIn(action[key], texts), box, middle - ABOVE),
      centred(word, box, middle, word.length > 1 ? 11 : 15, true),
      centred(below(action), box, middle + 20, 11),
    ]
    // A plain coil has no letters and mostly nothing below. Those empty texts are dropped here, so
    // that `parts` holds no text without content.
    return {
      parts: live(parts.filter((part) => part.kind !== 'text' || part.text)),
      pulse: tint(left, right, middle),
      pins: {},
    }
  },
})

/**
 * Any other operation, or none, finds no entry and leaves the coil empty.
 */
export const SIEMENS_COIL = coilUnderAddress(
  'target',
  COIL.height,
  ({ op }) => ({ set: 'S', rst: 'R' })[String(op)] ?? '',
)
export const INOVANCE_COIL = coilUnderAddress('target', COIL.height, (action) =>
  isSet(action) ? action.op!.toUpperCase() : '',
)
/**
 * The 66 make room for the count: it stands at 33 + 20 = 53, the address at 33 - 23 = 10. A length
 * of 1 or none shows no number.
 */
export const COIL_RANGE = coilUnderAddress(
  'start',
  66,
  ({ op }) => (op === 'set' ? 'S' : 'R'),
  ({ length = 1 }) => (length > 1 ? String(length) : ''),
)

/** What it counts to above the wire, its number in the coil. */
const output = (key: 'timer' | 'counter', preset: (action: LadderAction) => string): Drawer => {
  // A preset may be an address instead of a constant, and then its name can appear with it.
  const presetText = (action: LadderAction, { named }: Texts) => named(preset(action))
  return {
    layout: (action, texts) =>
      coilLayout(
        Math.max(
          widest([presetText(action, texts)], 12) + 4,
          widest([addressIn(action[key], texts)], 12) + COUNT_WIDTH + 30,
        ),
        54,
      ),
    draw(action, texts, box) {
      const [left, right, middle] = [8, box.width - 8, box.height / 2]
      const number = centred(addressIn(action[key], texts), box, middle)
      // For a timer the number also carries what a running program needs to show the time passed,
      // and the layout has reserved `COUNT_WIDTH` for it.
      const parts = [
        ...coil(left, right, box.width, middle),
        centred(presetText(action, texts), box, middle - ABOVE),
        key === 'timer' ? counting(number, action, texts.dialect) : number,
      ]
      return { parts: live(parts), pulse: tint(left, right, middle), pins: {} }
    },
  }
}
export const FX_TIMER = output('timer', fxTimerPresetLabel)
export const FX_COUNTER = output('counter', (action) => formatOperand(action.preset, 'fx'))
