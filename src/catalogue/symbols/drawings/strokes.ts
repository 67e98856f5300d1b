/**
 * A symbol's picture as data, in the units of its box: the view draws it, and art/ makes the picker's pictures of it.
 * Later marks lie above earlier ones.
 */
export type SymbolDrawing = readonly Mark[]
export type Mark = Stroke | Word

export interface Stroke {
  /** SVG path data, drawn in the one line weight unless it is only filled. */
  path: string
  fill?: string
  stroke?: string
  /** Lengths of dash and gap. */
  dash?: readonly number[]
  width?: number
}

/** It stands upright however the symbol is turned. */
export interface Word {
  text: string
  /** The middle of the text, which may have several lines. */
  x: number
  y: number
  size: number
  fill: string
  bold?: boolean
}

/** As wide as a wire, and of its colour: where they meet there is no seam. */
export const LINE_WEIGHT = 2
export const INK = '#333333'
const INK_SOFT = '#4e5761'

/** From line to line, as a part of the size. */
export const LINE_HEIGHT = 1.1

/** A mechanical link. */
const LINK = [4, 3]

export const ink = (path: string): Stroke => ({ path, stroke: INK })
export const solid = (path: string, fill = INK): Stroke => ({ path, fill })
export const link = (path: string): Stroke => ({ path, stroke: INK, dash: LINK })
/** A mark beside a terminal. */
export const mark = (text: string, x: number, y: number, size = 9): Word => ({ text, x, y, size, fill: INK_SOFT })
/** Letters that say what the symbol is. */
export const letter = (text: string, x: number, y: number, size: number): Word => ({
  text,
  x,
  y,
  size,
  fill: INK,
  bold: true,
})

export const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1 ${-2 * r} 0Z`
export const box = (x: number, y: number, width: number, height: number) => `M${x} ${y}h${width}v${height}h${-width}Z`

/** Half-circles in a row downwards. */
export const coilDown = (x: number, from: number, turns: number, r: number, side: 'left' | 'right') =>
  `M${x} ${from}${`a${r} ${r} 0 0 ${side === 'right' ? 1 : 0} 0 ${2 * r}`.repeat(turns)}`
/** Half-circles in a row to the right. */
export const coilAcross = (from: number, y: number, turns: number, r: number, side: 'up' | 'down') =>
  `M${from} ${y}${`a${r} ${r} 0 0 ${side === 'up' ? 1 : 0} ${2 * r} 0`.repeat(turns)}`
