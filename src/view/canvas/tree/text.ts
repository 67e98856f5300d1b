import { inflate, type Rect, type Size } from '#view/canvas/geometry.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import { type Effect, Node, type NodeProps, properties } from './node.ts'

/** For nodes that write texts themselves. */
export const FONT_FAMILY = "-apple-system, 'PingFang SC', 'Noto Sans SC', 'Microsoft YaHei', sans-serif"
/** Device pixels; a lower text is a smudge, and drawing it only costs time. */
const SMALLEST_TEXT = 5

export interface TextProps extends NodeProps {
  text?: string
  fontSize?: number
  fontFamily?: string
  bold?: boolean
  underline?: boolean
  letterSpacing?: number
  lineHeight?: number
  wraps?: boolean
  fill?: string
  outline?: string | null
  align?: 'left' | 'center' | 'right'
  verticalAlign?: 'top' | 'middle' | 'bottom'
  background?: string | null
  cornerRadius?: number
  padding?: number
}

/** Text. With a width it wraps, without one it is as wide as its longest line; the height works alike. */
export class TextNode extends Node {
  declare text: string
  declare fontSize: number
  declare fontFamily: string
  declare bold: boolean
  declare underline: boolean
  declare letterSpacing: number
  /** As a multiple of the font size. */
  declare lineHeight: number
  /** Whether a width breaks its lines. Those that are known to fit are never measured. */
  declare wraps: boolean
  declare fill: string
  /** A rim round the letters, for light ones on a light ground. */
  declare outline: string | null
  declare align: 'left' | 'center' | 'right'
  declare verticalAlign: 'top' | 'middle' | 'bottom'
  /** Fills the box behind the text. */
  declare background: string | null
  /** Of the background. */
  declare cornerRadius: number
  /** Room around the text on all sides, inside the box. */
  declare padding: number
  private laid: Layout | null = null

  constructor(props?: TextProps) {
    super(props)
  }

  private get font(): string {
    return `${this.bold ? 'bold ' : ''}${this.fontSize}px ${this.fontFamily}`
  }

  /** One by one: not every browser spaces letters on a canvas by itself. */
  private paintLetters(ctx: CanvasRenderingContext2D, text: string, left: number, y: number): void {
    let x = left
    for (const letter of text) {
      ctx.fillText(letter, x, y)
      x += letterWidth(letter, this.font, this.fontSize) + this.letterSpacing
    }
  }

  private layOut(): Layout {
    if (this.laid) return this.laid
    const { font, letterSpacing, fontSize, lineHeight, padding, width, height } = this
    const measure = (text: string): number => {
      if (!letterSpacing) return textWidth(text, font, fontSize)
      return [...text].reduce((width, letter) => width + letterWidth(letter, font, fontSize) + letterSpacing, 0)
    }
    const room = width ? Math.max(0, width - 2 * padding) : Number.POSITIVE_INFINITY
    // Measuring takes longer than drawing: a text that fits by its letters is never measured.
    const isPlain = width > 0 && !letterSpacing && !this.underline
    const isShort = isPlain && (!this.wraps || widthByLetters(this.text, font, fontSize) <= room)
    const lines = this.text
      .split('\n')
      .flatMap((line) => (isShort ? { text: line, width: null } : wrap(line, room, measure)))
    const widest = width ? 0 : lines.reduce((widest, line) => Math.max(widest, line.width ?? 0), 0)
    const textHeight = this.text ? lines.length * fontSize * lineHeight : 0
    const size = {
      width: width || (this.text ? widest + 2 * padding : 0),
      height: height || (this.text ? textHeight + 2 * padding : 0),
    }
    this.laid = { lines, size, textHeight }
    return this.laid
  }

  override box(): Rect {
    return { x: 0, y: 0, ...this.layOut().size }
  }

  /** Letters may stick out of a box that is too low for them. */
  protected override findReach(): Rect {
    const { size, textHeight } = this.layOut()
    const out = Math.max(0, textHeight - size.height) + this.fontSize / 4
    return inflate({ x: 0, y: 0, ...size }, Math.max(out, this.hitSpread))
  }

  /** In a box of fixed size, another text mostly covers the same: then nothing around it needs measuring. */
  protected override afterChange(effect: Effect): void {
    const { knownReach } = this
    if (effect !== 'shape' || !knownReach || !this.width || !this.height) {
      super.afterChange(effect)
      return
    }
    this.laid = null
    const { x, width, height } = this.findReach()
    if (x !== knownReach.x || width !== knownReach.width || height !== knownReach.height) super.afterChange(effect)
  }

  protected override forgetMeasures(shape: boolean): void {
    if (shape) this.laid = null
    super.forgetMeasures(shape)
  }

  override paint({ ctx, scale }: Pen): void {
    if (!this.text && !this.background) return
    const { lines, size } = this.layOut()
    if (this.background) {
      ctx.fillStyle = this.background
      ctx.beginPath()
      ctx.roundRect(0, 0, size.width, size.height, this.cornerRadius)
      ctx.fill()
    }
    const { fontSize, lineHeight, padding, align, verticalAlign, letterSpacing, underline } = this
    if (!this.text || fontSize * scale * devicePixelRatio < SMALLEST_TEXT) return
    const lineGap = fontSize * lineHeight
    const free = size.height - 2 * padding - lines.length * lineGap
    let y = padding + (verticalAlign === 'middle' ? free / 2 : verticalAlign === 'bottom' ? free : 0) + lineGap / 2
    ctx.font = this.font
    ctx.fillStyle = this.fill
    ctx.textBaseline = 'middle'
    if (this.outline) {
      ctx.strokeStyle = this.outline
      ctx.lineWidth = fontSize / 8
      ctx.lineJoin = 'round'
    }
    for (const { text, width } of lines) {
      const rest = size.width - 2 * padding - (width ?? 0)
      const x = padding + (align === 'center' ? rest / 2 : align === 'right' ? rest : 0)
      if (width === null) ctx.textAlign = align
      if (this.outline) ctx.strokeText(text, x, y)
      if (letterSpacing) this.paintLetters(ctx, text, x, y)
      else ctx.fillText(text, x, y)
      if (underline) ctx.fillRect(x, y + fontSize * 0.55, width ?? 0, Math.max(0.5, fontSize / 16))
      y += lineGap
    }
    ctx.textAlign = 'left'
  }
}

properties<TextNode>(TextNode, 'shape', {
  text: '',
  fontSize: 12,
  fontFamily: FONT_FAMILY,
  bold: false,
  letterSpacing: 0,
  lineHeight: 1.5,
  wraps: true,
  padding: 0,
})
properties<TextNode>(TextNode, 'paint', {
  fill: '#000000',
  outline: null,
  underline: false,
  align: 'left',
  verticalAlign: 'top',
  background: null,
  cornerRadius: 0,
})

interface Layout {
  lines: readonly Line[]
  size: Size
  textHeight: number
}

interface Line {
  text: string
  /** Null where nobody needs it. */
  width: number | null
}

/** Breaks at blanks and between Chinese characters; a word longer than the line breaks anywhere. */
const wrap = (text: string, room: number, measure: (text: string) => number): Line[] => {
  const whole = measure(text)
  if (whole <= room) return [{ text, width: whole }]
  const lines: Line[] = []
  let line = ''
  const close = (): void => {
    const text = line.trimEnd()
    lines.push({ text, width: measure(text) })
    line = ''
  }
  for (const word of text.match(/[\u2e80-\uffef]|[^\s\u2e80-\uffef]+|\s+/g) ?? []) {
    if (measure(line + word.trimEnd()) <= room) {
      line += word
      continue
    }
    if (line) close()
    if (!word.trim()) continue
    for (const letter of word) {
      if (line && measure(line + letter) > room) close()
      line += letter
    }
  }
  if (line || !lines.length) close()
  return lines
}

let measuring: CanvasRenderingContext2D | null = null

/**
 * Without a browser the width is an estimate: a Chinese character is as wide as high, a bold capital nearly so, other letters
 * a bit over half.
 */
const textWidth = (text: string, font: string, fontSize: number): number => {
  if (typeof document === 'undefined') {
    let units = 0
    for (const letter of text) units += letter > '\u2e7f' ? 1 : /[A-Z]/.test(letter) ? 0.85 : 0.56
    return units * fontSize
  }
  measuring ??= newMeasure()
  measuring.font = font
  return measuring.measureText(text).width
}

/** By font and letter: each is measured once. */
const letterWidths = new Map<string, number>()

const letterWidth = (letter: string, font: string, fontSize: number): number => {
  const key = letter + font
  const known = letterWidths.get(key)
  if (known !== undefined) return known
  const width = textWidth(letter, font, fontSize)
  letterWidths.set(key, width)
  return width
}

/** What a text takes at most: by themselves letters stand no closer. */
const widthByLetters = (text: string, font: string, fontSize: number): number => {
  let width = 0
  for (const letter of text) width += letterWidth(letter, font, fontSize)
  return width
}

/** Beside the page, a canvas has its own idea of what "sans-serif" is, unless it knows the page's language. */
function newMeasure() {
  const canvas = document.createElement('canvas')
  canvas.lang = document.documentElement.lang
  return canvas.getContext('2d')!
}
