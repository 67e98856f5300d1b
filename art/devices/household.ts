import { ACCENT, LIGHT, TONES } from '../engine/paint.ts'
import { circle, line, recess, rect, type Svg, solid } from '../engine/svg.ts'

/** Blocks of the house wiring: wall plates, rockers and socket holes. */

/** The flush-mounting box with its terminal strips, and the white plate in front of it. */
export const wallPlate = (width: number, height: number, top: number, bottom: number): Svg =>
  solid(0, 0, width, height, 3, TONES.light) + solid(0, top, width, height - top - bottom, 5, TONES.white)

/** The shallow bowl in which the holes of a socket lie. */
export const socketWell = (x: number, y: number): Svg =>
  circle(x, y + 0.8, 29.6, { fill: '#FFFFFF' }) +
  circle(x, y, 29, { fill: '#E4E9EF', stroke: '#B3BECB', line: 0.8 }) +
  circle(x, y, 29, { fill: LIGHT.hollow, opacity: 0.22 })

/** A rocker: the pressed end lies deep and in the shade, the raised end catches the light. */
export const rocker = (x: number, y: number, width: number, height: number, on: boolean): Svg => {
  const half = height / 2
  const deep = on ? y : y + half
  const raised = on ? y + half : y
  return (
    recess(x - 1, y - 1, width + 2, height + 2, 3, '#7D8A99') +
    rect(x, deep, width, half, 2, { fill: '#B9C4D0' }) +
    rect(x, deep, width, half, 2, {
      fill: LIGHT.hollow,
      opacity: 0.45,
      turn: on ? undefined : [180, x + width / 2, deep + half / 2],
    }) +
    solid(x, raised, width, half, 2, TONES.white) +
    line(x, y + half, x + width, y + half, '#8E9BAA', 0.8) +
    rect(x + width / 2 - 4, y + height * 0.78 - 1.2, 8, 2.6, 1.3, { fill: on ? ACCENT : '#8E9BAA' })
  )
}

const HOLE = '#27313E'
export const slot = (x: number, y: number, turn: number, length = 8): Svg =>
  rect(x - 1.9, y - length / 2 - 0.5, 3.8, length + 1, 0.9, { fill: '#FFFFFF', turn: [turn, x, y] }) +
  rect(x - 1.4, y - length / 2, 2.8, length, 0.6, { fill: HOLE, turn: [turn, x, y] })

/** Two holes for flat and round pins. */
export const socket2 = (x: number, y: number): Svg =>
  [x - 6.5, x + 6.5].map((at) => circle(at, y, 2.1, { fill: HOLE }) + slot(at, y, 0, 7)).join('')

/** Earth above, neutral left, live right. */
export const socket3 = (x: number, y: number): Svg =>
  slot(x, y - 6, 0) + slot(x - 7, y + 5, 30) + slot(x + 7, y + 5, -30)
