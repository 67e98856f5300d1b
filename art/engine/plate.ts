import { ACCENT, INK, TONES } from './paint.ts'
import { rect, type Svg, solid } from './svg.ts'
import { text } from './text.ts'

/** A rating plate: lines of small print, the first one bold in size, and a strip of our blue at its left. */
export const plate = (x: number, y: number, width: number, height: number, ...lines: string[]): Svg => {
  const pitch = (height - 2) / lines.length
  const size = Math.min(6.5, pitch * 0.86)
  return (
    solid(x, y, width, height, 1, { ...TONES.white, shine: '#FFFFFF00' }) +
    rect(x + 0.8, y + 0.8, 2, height - 1.6, 0, { fill: ACCENT }) +
    lines.map((line, i) => text(line, x + 1.4 + width / 2, y + 1 + pitch * (i + 0.5), { size, fill: INK })).join('')
  )
}
