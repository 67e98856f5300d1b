// The symbols of a condition's elements, from the top left of each.

import { comparisonBytes } from '#plc/comparison.ts'
import { plainFormat } from '#plc/display.ts'
import type { DrawnPart } from '#plc/drawing/drawn.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import { asCompared, comparesReals, type Reals } from '#plc/reals.ts'
import type { Dialect, LadderCompare, LadderLogicNode } from '#plc/types.ts'
import { centred, type Drawing, line, wire } from './drawing.ts'
import { COLOURS, CONTACT } from './sizes.ts'

type Symbol = Pick<Drawing, 'parts' | 'pulse'>
export type Leaf = Exclude<LadderLogicNode, { children: unknown }>

/**
 * Leads enter and leave at this height, 36 / 2 = 18. It is also halfway between the ends of the
 * plates, 8 and 28.
 */
const MIDDLE = CONTACT.height / 2
/** Of plates and brackets. */
const TOP = 8
const BOTTOM = CONTACT.height - 8
/** Of an address above its contact. */
const LABEL_TOP = -14
/** Of a text below its element. Where a second one follows, both stand closer: the next branch has its address there. */
export const belowElement = (rows: number) => (rows > 1 ? BOTTOM : CONTACT.height) + 2
const SERIF = 5
const PULSE_WIDTH = 10

const live = { live: true } as const
const symbolLine = (x1: number, y1: number, x2: number, y2: number) =>
  line(x1, y1, x2, y2, { color: COLOURS.symbol, ...live })
const plate = (x: number) => symbolLine(x, TOP, x, BOTTOM)
const lead = (x1: number, x2: number) => ({ ...wire(x1, x2, MIDDLE), ...live })

/**
 * Two leads and two plates, then what `op` asks for: a slash for `nc`, a mark for an edge. Any
 * other op, such as `no`, stays an open contact. The plates stand at 16 and 42; for Siemens each
 * moves 2 inwards, to 18 and 40.
 */
function contact(op: string, label: string, dialect: Dialect): Symbol {
  const inset = CONTACT.inset + (dialect === 'siemens' ? 2 : 0)
  const left = inset
  const right = CONTACT.width - inset
  const middle = CONTACT.width / 2
  const parts: DrawnPart[] = [lead(0, left), lead(right, CONTACT.width), plate(left), plate(right)]
  // Runs 3 past each plate so that it crosses both: with plates at 16 and 42, from (13, 28) up to
  // (45, 8).
  if (op === 'nc') parts.push(symbolLine(left - 3, BOTTOM, right + 3, TOP))
  if (label) parts.push(centred(label, middle, LABEL_TOP, live))
  if (op === 'rising' || op === 'falling') parts.push(edgeMark(op, dialect, middle))
  // A strip about the middle, x from 24 to 34 and y from 8 to 28. It touches no plate in any
  // dialect, as the closest ones stand at 18 and 40.
  const pulse = {
    x: middle - PULSE_WIDTH / 2,
    y: TOP,
    width: PULSE_WIDTH,
    height: BOTTOM - TOP,
    look: 'solid',
  } as const
  return { parts, pulse }
}

function edgeMark(op: 'rising' | 'falling', dialect: Dialect, x: number): DrawnPart {
  if (dialect === 'fx') {
    return centred(op === 'rising' ? '↑' : '↓', x, 10, { color: COLOURS.secondary, bold: true })
  }
  const color = dialect === 'siemens' ? COLOURS.power : COLOURS.secondary
  return centred(op === 'rising' ? 'P' : 'N', x, 11, { color, fontSize: 10, bold: true })
}

/**
 * Inverts the result so far, so it has no address and, unlike a contact, no `pulse`. Outside
 * Siemens the lead runs through the full width and a short slash crosses it.
 */
function negation(dialect: Dialect): Symbol {
  const { width, inset } = CONTACT
  if (dialect !== 'siemens') {
    return { parts: [lead(0, width), symbolLine(width / 2 - 7, BOTTOM, width / 2 + 7, TOP)] }
  }
  // The word needs more room than an address has.
  const left = inset + 2
  // 58 - 16 + 12 = 54, which leaves 36 between the plates instead of a contact's 22. The text is
  // centred between these plates, at 36, not in the middle of the element at 29.
  const right = width - inset + 12
  const text = centred('NOT', (left + right) / 2, 11, { fontSize: 10, bold: true, color: COLOURS.symbol, ...live })
  return { parts: [lead(0, left), lead(right, width), plate(left), plate(right), text] }
}

const BOX_OPERATORS: Record<string, string> = { gt: '>', ge: '>=', eq: '==', lt: '<', le: '<=', ne: '<>' }
/** Siemens names what it compares: bytes, words (integers), double words, real numbers. */
const SIEMENS_WIDTHS = { 1: 'B', 2: 'I', 4: 'D' }
/**
 * `ge` on words gives `>=I` for Siemens and `>=` elsewhere; `eq` gives `==I` and `=`. Reals are
 * asked for first, because their R takes the place of the letter by size. An op without an entry
 * in the table shows its own name in capitals.
 */
const operatorOf = (node: LadderCompare, { dialect, reals }: SymbolTexts) => {
  const sign = BOX_OPERATORS[node.op] ?? node.op.toUpperCase()
  if (dialect !== 'siemens') return node.op === 'eq' ? '=' : sign
  return sign + (comparesReals(reals, node) ? 'R' : SIEMENS_WIDTHS[comparisonBytes(node)])
}

/** [> D0 K5] */
const compareLine = (node: LadderCompare, texts: SymbolTexts) =>
  `${operatorOf(node, texts)} ${texts.formatOperand(node.left)} ${texts.formatOperand(node.right)}`

const COMPARE_WIDTH = { min: 76, max: 240 }

/**
 * Siemens stacks operator and operands, so the widest of the three counts. The others write one
 * row, which gets a fifth more because measured widths are estimates: a row of 50 needs 60 + 28 =
 * 88.
 */
function widthFor(node: LadderCompare, texts: SymbolTexts): number {
  const wanted =
    texts.dialect === 'siemens'
      ? Math.max(
          measureTextWidth(operatorOf(node, texts), 12, true),
          measureTextWidth(texts.formatOperand(node.left), 12),
          measureTextWidth(texts.formatOperand(node.right), 12),
        )
      : Math.ceil(measureTextWidth(compareLine(node, texts), 12) * 1.2)
  // Covers the insets on both sides, 2 * 10 for Siemens and 2 * 8 otherwise, and a little air
  // between text and plates.
  return wanted + 28
}

/** Addresses stand alone where there is no room for their names. */
const fitting = (node: LadderCompare, named: SymbolTexts): SymbolTexts =>
  widthFor(node, named) > COMPARE_WIDTH.max
    ? { ...named, formatOperand: plainFormat(named.dialect).formatOperand }
    : named

/**
 * The limits apply after names may have given way to addresses. A row measured at 30 wants 36 + 28
 * = 64 and gets 76; one at 177 wants 241, so it is measured again with plain addresses. Those can
 * be long too, hence the upper limit still counts.
 */
export function compareWidth(drawn: LadderCompare, named: SymbolTexts): number {
  const node = asCompared(named.reals, drawn)
  return Math.max(COMPARE_WIDTH.min, Math.min(COMPARE_WIDTH.max, widthFor(node, fitting(node, named))))
}

/**
 * `width` should be what `compareWidth` gave for the same node and texts. Both go through
 * `asCompared` and `fitting`, so the text that was measured is the text drawn; change one only
 * together with the other.
 */
function compare(drawn: LadderCompare, named: SymbolTexts, width: number): Symbol {
  const node = asCompared(named.reals, drawn)
  const texts = fitting(node, named)
  const isSiemens = texts.dialect === 'siemens'
  const inset = isSiemens ? 10 : 8
  const [left, right] = [inset, width - inset]
  const parts: DrawnPart[] = [lead(0, left), lead(right, width), plate(left), plate(right)]
  const textTop = Math.floor(CONTACT.height / 2) - 8
  // Only the operator stands between the plates, with the left operand above and the right one
  // below. A comment on the node takes a second row there, so the right operand then moves up from
  // 38 to 30.
  if (isSiemens) {
    parts.push(
      centred(operatorOf(node, texts), width / 2, textTop, { bold: true, ...live }),
      centred(texts.formatOperand(node.left), width / 2, LABEL_TOP, live),
      centred(texts.formatOperand(node.right), width / 2, belowElement(node.comment?.trim() ? 2 : 1), live),
    )
  } else {
    // Short feet pointing inwards turn the plates into brackets, on the left from 8 to 13.
    for (const y of [TOP, BOTTOM]) {
      parts.push(symbolLine(left, y, left + SERIF, y), symbolLine(right - SERIF, y, right, y))
    }
    parts.push(centred(compareLine(node, texts), width / 2, textTop, live))
  }
  return { parts, pulse: { x: left, y: TOP, width: right - left, height: BOTTOM - TOP, look: 'tint' } }
}

/** The relay that is always on, and how each dialect writes the one that is always off. */
function constant(value: boolean, dialect: Dialect, deviceText: (ref: string) => string): Symbol {
  // One relay serves both values: always off is the closed contact of the relay that is always on.
  if (dialect === 'siemens') return contact(value ? 'no' : 'nc', deviceText('SM0'), dialect)
  return contact('no', deviceText(value ? 'M8000' : 'M8001'), dialect)
}

export interface SymbolTexts {
  dialect: Dialect
  /** An address over a contact, with its name where there is room for it. */
  contactLabel: (ref: string) => string
  /**
   * `fitting` replaces this one alone when names make a comparison too wide.
   */
  formatOperand: (operand: LadderCompare['left']) => string
  reals: Reals
}

/**
 * `width` matters to comparisons only; all other leaves are drawn as wide as `CONTACT`, whatever
 * is passed.
 */
export function drawLeaf(node: Leaf, texts: SymbolTexts, width: number): Symbol {
  const { dialect, contactLabel } = texts
  switch (node.type) {
    case 'contact':
      return contact(node.op, contactLabel(node.ref), dialect)
    case 'compare':
      return compare(node, texts, width)
    case 'const':
      return constant(node.value, dialect, contactLabel)
    case 'rlo':
      if (node.op === 'rise' || node.op === 'fall') {
        return contact(node.op === 'rise' ? 'rising' : 'falling', '', dialect)
      }
      return negation(dialect)
  }
}
