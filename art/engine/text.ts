import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import opentype from 'opentype.js'
import type { Box } from '#catalogue/devices/record.ts'
import { INK } from './paint.ts'
import { round, type Svg } from './svg.ts'

// Text goes into the pictures as outlines of a font that we ship: the fonts of the machine have no say in it.
const file = createRequire(import.meta.url).resolve(
  '@expo-google-fonts/noto-sans-sc/600SemiBold/NotoSansSC_600SemiBold.ttf',
)
const bytes = readFileSync(file)
// Of its thirty thousand characters only those that we write are read.
const font = opentype.parse(bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length) as ArrayBuffer, {
  lowMemory: true,
})

/** Height of capitals and digits, as a part of the font size. */
const CAPITALS = 0.733

export interface TextStyle {
  size?: number
  fill?: string
  /** Which point of the text stands at x; y is always the middle of the line. */
  align?: 'left' | 'center' | 'right'
  /** Turned by this many degrees about (x, y): -90 reads upwards. */
  turn?: 0 | 90 | -90
}

const shapes = new Map<string, { d: string; left: number; right: number; top: number; bottom: number }>()

/** The outline of a line of text at size 1000, starting at the origin. Each text is shaped once. */
const shape = (text: string) => {
  let found = shapes.get(text)
  if (!found) {
    const outline = font.getPath(text, 0, 0, 100)
    const { x1, y1, x2, y2 } = outline.getBoundingBox()
    found = { d: outline.toPathData(1), left: x1, right: x2, top: y1, bottom: y2 }
    shapes.set(text, found)
  }
  return found
}

export const textWidth = (text: string, size: number) => {
  const { left, right } = shape(text)
  return ((right - left) * size) / 100
}

/** The place that a text covers. */
const textBox = (text: string, x: number, y: number, { size = 7, align = 'center', turn = 0 }: TextStyle = {}): Box => {
  const { top, bottom } = shape(text)
  const width = textWidth(text, size)
  const height = ((bottom - top) * size) / 100
  const across = { left: 0, center: -width / 2, right: -width }[align]
  const up = (top * size) / 100 + (CAPITALS * size) / 2
  if (turn === 0) return { x: x + across, y: y + up, width, height }
  return turn === -90
    ? { x: x + up, y: y - across - width, width: height, height: width }
    : { x: x - up - height, y: y + across, width: height, height: width }
}

/** One line of text. It says in the SVG what it reads and where it lies, which the tests go by. */
export const text = (content: string, x: number, y: number, style: TextStyle = {}): Svg => {
  if (!content) return ''
  const { size = 7, align = 'center', turn = 0, fill = INK } = style
  const { d, left } = shape(content)
  const width = textWidth(content, size)
  const across = { left: 0, center: -width / 2, right: -width }[align] - (left * size) / 100
  const place = `translate(${round(x)} ${round(y)})${turn ? ` rotate(${turn})` : ''} translate(${round(across)} ${round((CAPITALS * size) / 2)}) scale(${round(size) / 100})`
  const { x: bx, y: by, width: bw, height: bh } = textBox(content, x, y, style)
  const name = content.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  return `<path data-text="${name}" data-box="${[bx, by, bw, bh].map(round).join(' ')}" fill="${fill}" transform="${place}" d="${d}"/>`
}
