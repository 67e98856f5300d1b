import type { lamps } from '#catalogue/devices/lamps.ts'
import type { Drawing } from '../engine/drawing.ts'
import { AMBER, GLASS, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import { circle, disc, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'

/** Lens colours: lit, dark, and the rim between lens and light. */
const LENSES = {
  red: ['#FF5A5F', '#7A1E22', '#B32429'],
  green: ['#3BE37A', '#155C31', '#178A41'],
  blue: ['#4DA3FF', '#123F78', '#0A5CC0'],
  yellow: ['#FFD83D', '#7A5A08', '#C48F00'],
  white: ['#FFFFFF', '#8C97A4', '#B4BEC9'],
} as const

const rays = (x: number, y: number, from: number, to: number, colour: string, count = 8): Svg =>
  repeat(count, (i) => {
    const angle = ((i + 0.5) / count) * 2 * Math.PI
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
    return line(x + dx * from, y + dy * from, x + dx * to, y + dy * to, colour, 1.6)
  })

const indicator = (colour: keyof typeof LENSES): Drawing => ({
  body: ({ width, height }, image) => {
    const [lit, dark, rim] = LENSES[colour]
    const on = image === 'on'
    const x = width / 2
    const y = height / 2
    return (
      solid(x - 14, 0.5, 28, height - 1, 3, TONES.light) +
      (on ? circle(x, y, 25, { fill: rim, opacity: 0.28 }) : '') +
      disc(x, y, 21.5, TONES.metal) +
      circle(x, y, 17.5, { fill: on ? lit : dark, stroke: rim, line: 1.2 }) +
      (on ? circle(x, y, 10, { fill: PAPER, opacity: 0.55 }) + circle(x, y, 5.5, { fill: PAPER, opacity: 0.7 }) : '') +
      path(`M${x - 11} ${y - 7}A13 13 0 0 1 ${x + 2} ${y - 13}`, {
        stroke: PAPER,
        line: 2,
        opacity: on ? 0.9 : 0.35,
        cap: 'round',
      }) +
      (on ? '' : circle(x, y, 17.5, { stroke: INK, line: 1, opacity: 0.25 }))
    )
  },
})

const buzzer: Drawing = {
  body: ({ width, height }, image) => {
    const x = width / 2
    const y = height / 2
    return (
      solid(x - 14, 0.5, 28, height - 1, 3, TONES.light) +
      disc(x, y, 21.5, TONES.black) +
      [15.5, 11.5, 7.5]
        .map((r) => circle(x, y, r, { stroke: '#7D8997', line: 1.4, dash: `${r * 0.55} ${r * 0.3}` }))
        .join('') +
      circle(x, y, 3, { fill: image === 'on' ? '#FF5A5F' : '#8A96A5' }) +
      (image === 'on' ? circle(x, y, 19.5, { stroke: '#FF5A5F', line: 1.6 }) : '')
    )
  },
}

/** Bulb in its holder: L goes to the foot contact, N to the thread. */
const bulb: Drawing = {
  body: (_, image) => {
    const glass = { on: '#FFE27A', halfOn: '#F6C98F', off: GLASS }[image]!
    const filament = { on: '#FF8A00', halfOn: '#D9661F', off: INK_SOFT }[image]!
    return (
      (image === 'on' ? circle(30, 28, 28, { fill: '#FFE27A', opacity: 0.35 }) : '') +
      (image === 'on' ? rays(30, 28, 20, 28, '#FFC01F', 10) : '') +
      path('M21 57C21 48 8 42 8 27A22 22 0 0 1 52 27C52 42 39 48 39 57Z', {
        fill: glass,
        stroke: TONES.metal.edge,
        line: 1.1,
      }) +
      path('M26 56V38L22 28M34 56V38L38 28', { stroke: INK_SOFT, line: 1 }) +
      path('M22 28L26 32L30 27L34 32L38 28', { stroke: filament, line: image === 'off' ? 1.2 : 2.2 }) +
      path('M15 22A16 16 0 0 1 26 11', { stroke: PAPER, line: 2.2, cap: 'round', opacity: 0.9 }) +
      rect(20, 56, 20, 12, 1, { fill: TONES.metal.fill, stroke: TONES.metal.edge }) +
      repeat(3, (i) => line(20, 59 + i * 3, 40, 60.2 + i * 3, TONES.metal.edge, 0.9)) +
      solid(0, 85, 46, 17.5, 3, TONES.dark) +
      solid(15, 66, 44.5, 25, 3, TONES.dark)
    )
  },
  terminals: { ink: PAPER, side: { 1: 'right', 2: 'left' }, size: 8 },
}

const tube: Drawing = {
  body: ({ width, height }, image) => {
    const on = image === 'on'
    const y = height / 2
    const cap = (x: number): Svg => solid(x, 1, 17.5, height - 2, 3, TONES.light)
    return (
      (on ? rect(20, y - 14, width - 40, 28, 12, { fill: '#BFE3FF', opacity: 0.5 }) : '') +
      rect(15, y - 9, width - 30, 18, 5, {
        fill: on ? PAPER : GLASS,
        stroke: on ? '#6DB8F5' : TONES.metal.edge,
        line: 1.2,
      }) +
      line(26, y - 4.5, width - 26, y - 4.5, PAPER, 2, { opacity: 0.9 }) +
      [22, width - 30]
        .map((x) => path(`M${x} ${y}q2 -4 4 0t4 0`, { stroke: on ? AMBER : INK_SOFT, line: 1.2 }))
        .join('') +
      cap(0.5) +
      cap(width - 18)
    )
  },
  terminals: { side: { 1: 'right', 2: 'right', 3: 'left', 4: 'left' }, size: 7.5, gap: 11 },
}

export const lampDrawings = {
  LampSprite: bulb,
  LampTubeSprite: tube,
  RedLightSprite: indicator('red'),
  GreenLightSprite: indicator('green'),
  BlueLightSprite: indicator('blue'),
  YellowLightSprite: indicator('yellow'),
  WhiteLightSprite: indicator('white'),
  BuzzerSprite: buzzer,
} satisfies Record<keyof typeof lamps, Drawing>
