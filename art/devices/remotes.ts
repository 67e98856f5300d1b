/*
 * Draws a crane remote with its receiver and a light curtain as SVG strings, painted in the order
 * they are joined. The remote takes the places of its keys from the record and their look from a
 * table, and does not depend on the image. The curtain is redrawn for each of its three states,
 * and its beams and lenses must keep the same spacing.
 */
import type { remotes } from '#catalogue/devices/remotes.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GREEN, INK, INK_SOFT, RED, TONES, type Tone } from '../engine/paint.ts'
import { circle, disc, drum, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/**
 * The names must match the tap areas in the record, since each entry is looked up there.
 */
const KEYS: Record<string, [legend: string, tone: Tone]> = {
  stop: ['停', TONES.red],
  start: ['启', TONES.green],
  up: ['上', TONES.light],
  down: ['下', TONES.light],
  north: ['北', TONES.light],
  south: ['南', TONES.light],
  east: ['东', TONES.light],
  west: ['西', TONES.light],
}

/**
 * The ends lie at 0.6 and 0.8 of the radius, which is exactly on the circle around the given
 * point: radius 12 gives 7.2 and 9.6. The arcs are drawn upright and then turned about that point.
 */
const waves = (x: number, y: number, turn: number): Svg =>
  [7, 12, 17]
    .map((r) =>
      path(`M${x - r * 0.6} ${y - r * 0.8}A${r} ${r} 0 0 1 ${x + r * 0.6} ${y - r * 0.8}`, {
        stroke: ACCENT,
        line: 1.8,
        cap: 'round',
        turn: [turn, x, y],
      }),
    )
    .join('')

/** The hand-held sender at the top right, and the receiver with its relays below. */
const crane: Drawing = {
  body: (device) => {
    const { width, height, taps } = device
    // Both aerials come before the case they belong to, so their feet disappear behind it.
    return (
      solid(132, 0, 10, 14, 3, TONES.black) +
      solid(90, 10, 93, 166, 12, TONES.yellow) +
      solid(95, 28, 83, 143, 7, TONES.black) +
      rect(126, 18, 21, 5, 2.5, { fill: INK }) +
      Object.entries(KEYS)
        .map(([name, [legend, tone]]) => {
          const { x, y, width: w, height: h } = taps![name]!
          const [cx, cy] = [x + w / 2, y + h / 2]
          // The tone is compared as an object, so the table has to use the shared light tone
          // itself; a copy would get a white legend.
          return (
            disc(cx, cy, 13.5, tone) + text(legend, cx, cy, { size: 11, fill: tone === TONES.light ? INK : '#FFFFFF' })
          )
        })
        .join('') +
      drum(46, 120, 5, 92, 2.5, TONES.black) +
      circle(48.5, 120, 4, { fill: INK }) +
      waves(48.5, 118, 40) +
      solid(0, 206, width, height - 206, 5, TONES.dark) +
      terminalBlock(device, 1.5, 234, 36, height - 235.5) +
      terminalBlock(device, 36, 284, width - 37.5, height - 285.5) +
      text('接收器', 60, 218.5, { size: 10, align: 'left', fill: '#FFFFFF' }) +
      repeat(7, (i) => solid(46 + 23.2 * i, 246, 19, 28, 2, TONES.blue)) +
      rect(1, 230, width - 2, 2.2, 0, { fill: ACCENT })
    )
  },
  terminals: { size: 8, each: (number) => ({ side: number < 4 ? 'right' : 'above', size: number === 3 ? 6.5 : 8 }) },
}

/**
 * The image must be one of the three names in the colour table, which has no fallback. The lenses
 * use the same 22 and 18 as the beams.
 */
const post = (x: number, lenses: number, image: string): Svg =>
  solid(x, 2, 26, 166, 3, TONES.yellow) +
  rect(x + 7, 12, 12, 146, 2, { fill: '#20272F' }) +
  repeat(lenses, (i) => circle(x + 13, 22 + 18 * i, 2.6, { fill: image === 'offImg' ? '#5D6A7A' : '#FF6B6B' })) +
  circle(x + 13, 7, 2.4, { fill: { offImg: '#5D6A7A', onImg: '#2FD36B', blockImg: RED }[image] })

/** Eight beams between two posts. What interrupts them throws a shadow on the receiver. */
const curtain: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    return (
      repeat(8, (i) => {
        const y = 22 + 18 * i
        // Beams 2 to 5 lie at y 58 to 112, within the obstacle that spans 48 to 120. They stop at
        // 84, just past its left edge at 82, and it is painted over their ends.
        const broken = image === 'blockImg' && i > 1 && i < 6
        if (image === 'offImg') return line(40, y, 150, y, INK_SOFT, 0.6, { dash: '2 4', opacity: 0.5 })
        return line(40, y, broken ? 84 : 150, y, broken ? RED : GREEN, 1.3, { opacity: 0.8 })
      }) +
      (image === 'blockImg' ? drum(82, 48, 28, 72, 6, TONES.steel) : '') +
      post(11, 8, image) +
      post(150, 8, image) +
      terminalBlock(device, 0, 167, width, height - 167)
    )
  },
  terminals: { side: 'above', size: 7 },
}

/**
 * Both curtain variants look alike, so they share one drawing.
 */
export const remoteDrawings = {
  VehicleRemoteSprite: crane,
  GratingNcSprite: curtain,
  GratingNoSprite: curtain,
} satisfies Record<keyof typeof remotes, Drawing>
