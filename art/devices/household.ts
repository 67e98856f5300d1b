import { ACCENT, INK, INK_SOFT, TONES } from '../engine/paint.ts'
import { circle, line, rect, type Svg, solid } from '../engine/svg.ts'

/** Blocks of the house wiring: wall plates, rockers and socket holes. */

/** The flush-mounting box with its terminal strips, and the white plate in front of it. */
export const wallPlate = (width: number, height: number, top: number, bottom: number): Svg =>
  solid(0, 0, width, height, 3, TONES.light) + solid(0, top, width, height - top - bottom, 5, TONES.white)

/** A rocker: the pressed end lies deep and in the shade, the raised end catches the light. */
export const rocker = (x: number, y: number, width: number, height: number, on: boolean): Svg => {
  const half = height / 2
  const deep = on ? y : y + half
  const raised = on ? y + half : y
  return (
    rect(x - 1, y - 1, width + 2, height + 2, 3, { fill: INK, opacity: 0.35 }) +
    rect(x, deep, width, half, 2, { fill: '#BCC7D3' }) +
    rect(x, raised, width, half, 2, { fill: '#FFFFFF' }) +
    line(x + 2, on ? y + 1.2 : y + height - 1.2, x + width - 2, on ? y + 1.2 : y + height - 1.2, INK_SOFT, 2, {
      opacity: 0.8,
    }) +
    line(x, y + half, x + width, y + half, '#8E9BAA', 0.8) +
    rect(x + width / 2 - 4, y + height * 0.78 - 1.2, 8, 2.6, 1.3, { fill: on ? ACCENT : '#AEB9C5' })
  )
}

const HOLE = '#27313E'
export const slot = (x: number, y: number, turn: number, length = 8): Svg =>
  rect(x - 1.4, y - length / 2, 2.8, length, 0.6, { fill: HOLE, turn: [turn, x, y] })

/** Two holes for flat and round pins. */
export const socket2 = (x: number, y: number): Svg =>
  [x - 6.5, x + 6.5].map((at) => circle(at, y, 2.1, { fill: HOLE }) + slot(at, y, 0, 7)).join('')

/** Earth above, neutral left, live right. */
export const socket3 = (x: number, y: number): Svg =>
  slot(x, y - 6, 0) + slot(x - 7, y + 5, 30) + slot(x + 7, y + 5, -30)
