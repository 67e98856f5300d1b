/*
 * Draws the round indicators, the buzzer, the bulb and the tube lamp as SVG strings. Each body
 * takes the device and the name of the image wanted, and adds up shapes in painting order, so a
 * later shape covers an earlier one. The name 'on' gives the full lit look; indicators, buzzer and
 * tube show any other name dark, while the bulb looks its colours up by name. No state is kept, so
 * the same device and name give the same picture. The exported table is checked against the keys
 * of the catalogue's lamps.
 */
import type { lamps } from '#catalogue/devices/lamps.ts'
import type { Drawing } from '../engine/drawing.ts'
import { AMBER, GLASS, INK, INK_SOFT, LIGHT, PAPER, TONES } from '../engine/paint.ts'
import { circle, cylinder, disc, drum, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'

/** Lens colours: lit, dark, and the rim between lens and light. */
const LENSES = {
  red: ['#FF5A5F', '#7A1E22', '#B32429'],
  green: ['#3BE37A', '#155C31', '#178A41'],
  blue: ['#4DA3FF', '#123F78', '#0A5CC0'],
  yellow: ['#FFD83D', '#7A5A08', '#C48F00'],
  white: ['#FFFFFF', '#8C97A4', '#B4BEC9'],
} as const

/**
 * `from` and `to` are distances from the centre (x, y), not coordinates. The half step added to i
 * keeps the first ray off the horizontal: with the bulb's 10 rays it points at 18°, and the others
 * follow 36° apart.
 */
const rays = (x: number, y: number, from: number, to: number, colour: string, count = 8): Svg =>
  repeat(count, (i) => {
    const angle = ((i + 0.5) / count) * 2 * Math.PI
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
    return line(x + dx * from, y + dy * from, x + dx * to, y + dy * to, colour, 1.6)
  })

const indicator = (colour: keyof typeof LENSES): Drawing => ({
  body: ({ width, height }, image) => {
    // The order here must match the tuples in LENSES: lit, dark, rim.
    const [lit, dark, rim] = LENSES[colour]
    const on = image === 'on'
    const x = width / 2
    const y = height / 2
    // The halo of radius 25 goes beneath the metal ring of 21.5, so only a rim 3.5 wide glows
    // round it. The dome shading and the dark outline are left out while lit, since they would
    // dull the bright lens.
    return (
      solid(x - 14, 0.5, 28, height - 1, 3, TONES.light) +
      (on ? circle(x, y, 25, { fill: rim, opacity: 0.28 }) : '') +
      disc(x, y, 21.5, TONES.metal) +
      circle(x, y, 18.6, { fill: '#3A4654' }) +
      circle(x, y, 17.5, { fill: on ? lit : dark, stroke: rim, line: 1.2 }) +
      (on ? '' : circle(x, y, 17, { fill: LIGHT.dome, opacity: 0.75 })) +
      [6, 11].map((r) => circle(x, y, r, { stroke: on ? PAPER : rim, line: 0.7, opacity: 0.5 })).join('') +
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

/** A red slotted face, which flashes while it sounds. */
const buzzer: Drawing = {
  body: ({ width, height }, image) => {
    const x = width / 2
    const y = height / 2
    const on = image === 'on'
    // Plate, halo and ring repeat the measures of the indicators, so that both look like one
    // family on the panel; a change of size there has to be made here too.
    return (
      solid(x - 14, 0.5, 28, height - 1, 3, TONES.light) +
      (on ? circle(x, y, 25, { fill: '#FF3B40', opacity: 0.35 }) : '') +
      disc(x, y, 21.5, TONES.metal) +
      circle(x, y, 17.6, { fill: on ? '#FF4B50' : '#A32327', stroke: '#6E1417', line: 1 }) +
      circle(x, y, 17.2, { fill: LIGHT.dome, opacity: 0.8 }) +
      [-10, -5, 0, 5, 10]
        .map((at) => {
          // Half the chord of a circle of radius 13.5 at height `at`, so the slots follow the
          // round face: 13.5 at the centre, about 9.07 at ±10. An offset beyond 13.5 would give
          // NaN.
          const half = Math.sqrt(13.5 ** 2 - at ** 2)
          return rect(x - half, y + at - 1.2, 2 * half, 2.6, 1.3, { fill: on ? '#FFE3A8' : '#2B0A0B' })
        })
        .join('')
    )
  },
}

/** Bulb in its holder: L goes to the foot contact, N to the thread. */
const bulb: Drawing = {
  body: (_, image) => {
    // Only these three names have colours. The `!` merely quiets the compiler; another name would
    // leave the fill undefined.
    const glass = { on: '#FFE27A', halfOn: '#F6C98F', off: GLASS }[image]!
    const filament = { on: '#FF8A00', halfOn: '#D9661F', off: INK_SOFT }[image]!
    // Halo and rays come first, so that the glass, about 22 in radius, hides the inner ends of
    // rays that start at 20. A half-lit bulb gets a warm colour and the thick filament, but
    // neither halo nor rays.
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
      drum(20, 56, 20, 12, 1, TONES.metal) +
      repeat(3, (i) => line(20.6, 59 + i * 3, 39.4, 60.2 + i * 3, '#4C5B6C', 0.9)) +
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
    const ferrule = (x: number): Svg => cylinder(x, y - 9, 8, 18, 1, TONES.metal)
    // The end caps are painted last because they cover the tube's ends: the tube starts at 15, and
    // the left cap reaches from 0.5 to 18. The right end mirrors this from `width`, so the lamp
    // stretches with its device while caps and ferrules keep their size.
    return (
      (on ? rect(20, y - 14, width - 40, 28, 12, { fill: '#BFE3FF', opacity: 0.5 }) : '') +
      rect(15, y - 9, width - 30, 18, 5, {
        fill: on ? PAPER : GLASS,
        stroke: on ? '#6DB8F5' : TONES.metal.edge,
        line: 1.2,
      }) +
      (on ? '' : rect(15, y - 9, width - 30, 18, 5, { fill: LIGHT.lying, opacity: 0.45 })) +
      line(32, y - 4.5, width - 32, y - 4.5, PAPER, 2, { opacity: 0.9 }) +
      [17, width - 25].map(ferrule).join('') +
      [28, width - 36]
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
