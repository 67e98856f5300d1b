import type { relays } from '#catalogue/devices/relays.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, COPPER, GLASS, INK, INK_SOFT, PAPER, RED, TONES, YELLOW } from '../engine/paint.ts'
import { arc, circle, disc, group, line, path, polar, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import { dinHousing } from './din-rail.ts'

/** Setting dial with its scale, as on an overload relay. */
const currentDial = (x: number, y: number, radius: number): Svg =>
  path(arc(x, y, radius + 2.5, -120, 120), { stroke: INK, line: 0.8 }) +
  repeat(5, (i) =>
    line(...polar(x, y, -120 + i * 60, radius + 1), ...polar(x, y, -120 + i * 60, radius + 4), INK, 0.8),
  ) +
  disc(x, y, radius, TONES.blue) +
  line(x, y, ...polar(x, y, 30, radius - 2), PAPER, 1.8)

const testAndReset = (x: number, y: number): Svg =>
  solid(x - 14, y - 4, 9, 8, 1.5, TONES.red) + solid(x + 5, y - 4, 9, 8, 1.5, TONES.blue)

const thermalRelay: Drawing = {
  body: ({ width, height }) =>
    solid(0, 0, width, height, 3, TONES.white) +
    solid(14, 27, width - 28, 31, 2, TONES.light) +
    testAndReset(45, 39) +
    text('测试', 35.5, 51, { size: 6, fill: INK_SOFT }) +
    text('复位', 54.5, 51, { size: 6, fill: INK_SOFT }) +
    solid(33.5, 66, width - 67, 26, 2, TONES.light) +
    currentDial(45, 79, 6.5),
  terminals: { size: 6.2, side: { 8: 'above', 9: 'above' } },
}

/** The relay hangs below a contactor; its auxiliary contacts sit in the wing on the right. */
const thermalRelayWithWing: Drawing = {
  body: () =>
    solid(86, 0, 39, 82, 3, TONES.light) +
    line(90, 62, 121, 62, TONES.light.edge, 0.5) +
    solid(0, 0, 89, 64, 3, TONES.white) +
    currentDial(28, 35.5, 6) +
    testAndReset(62, 35) +
    solid(92, 5, 28, 28, 2, TONES.white) +
    path('M95 14H101.5L110.5 10.5M109.5 8.5V14H117M95 25H101.5L110 20.5M109.5 25H117', {
      stroke: INK,
      line: 1.1,
      cap: 'round',
    }),
  terminals: {
    size: 6.4,
    gap: 6.6,
    each: (number) => (number > 6 ? { side: number > 8 ? 'below' : 'above', size: 5.8, gap: 6.2 } : undefined),
  },
}

/** The clear cube of a plug-in relay: coil at the bottom, contact springs above it. */
const plugIn = (x: number, y: number, width: number, height: number): Svg => {
  const middle = x + width / 2
  return (
    rect(x, y, width, height, 3, { fill: GLASS, stroke: '#7FA3C4', line: 1 }) +
    rect(middle - width * 0.28, y + height * 0.5, width * 0.56, height * 0.36, 1.5, {
      fill: COPPER,
      stroke: TONES.copper.edge,
      line: 0.7,
    }) +
    repeat(4, (i) =>
      line(
        middle - width * 0.28,
        y + height * (0.56 + i * 0.08),
        middle + width * 0.28,
        y + height * (0.56 + i * 0.08),
        TONES.copper.edge,
        0.6,
      ),
    ) +
    [-0.25, 0.25]
      .map((at) => line(middle + at * width, y + 4, middle + at * width, y + height * 0.44, TONES.metal.edge, 1.6))
      .join('') +
    rect(x + 2, y + 2, 2.4, height - 4, 1.2, { fill: PAPER, opacity: 0.8 })
  )
}

const socketRelay = (dense: boolean): Drawing => ({
  body: ({ width, height }) =>
    solid(0, 0, width, height, 4, TONES.white) +
    rect(1.5, 22.8, width - 3, 0.8, 0, { fill: TONES.white.edge, opacity: 0.5 }) +
    solid(4, 48.5, width - 8, 44.5, 3, TONES.dark) +
    plugIn(7, 51, width - 14, 39.5),
  terminals: {
    size: dense ? 5.8 : 6.2,
    gap: 6.5,
    each: (_, { label = '', y }) => ({
      side: y < 60 ? 'below' : 'above',
      stacked: dense ? label.endsWith('COM') : y > 120,
    }),
  },
})

/** The message covers the cube from NO down to just above COM. */
const slimRelay: Drawing = {
  body: ({ width, height }) =>
    solid(0, 0, width, height, 3, TONES.white) +
    plugIn(4, 46.5, width - 8, 28) +
    line(2, 100.5, width - 2, 100.5, TONES.white.edge, 0.5),
  terminals: {
    size: 5.9,
    gap: 6,
    each: (_, { y, mark }) =>
      mark?.startsWith('COM') ? { side: 'above', size: 5.2, gap: 4.9 } : { side: y < 100 ? 'below' : 'above' },
  },
}

const digitalTimer = (name: string): Drawing => ({
  body: ({ width, height, screens }) => {
    const { x, y, width: w, height: h } = screens!.display!
    return (
      dinHousing(width, height, 1) +
      solid(8, 30, width - 16, 88, 4, TONES.dark) +
      recess(x - 7, y - 2, w + 14, h + 4, 2, '#0F141A') +
      text(name, width / 2, 68, { size: 7, fill: PAPER }) +
      ['−', '+']
        .map((sign, i) => solid(17 + i * 62, 84, 16, 12, 2.5, TONES.grey) + text(sign, 25 + i * 62, 90, { size: 9 }))
        .join('') +
      text('秒', width / 2, 111, { size: 6.5, fill: '#B7C2CE' })
    )
  },
  terminals: { size: 7.5 },
})

/** Dial from 0 to 60 seconds over 278 degrees; the panel turns the pointer and lights the lamps. */
const DIAL = { sweep: 278, seconds: 60 }
const dialTimer: Drawing = {
  body: ({ width, height, parts, screens }) => {
    const { x, y } = parts!.pointer!
    const angle = (seconds: number) => -DIAL.sweep / 2 + (seconds / DIAL.seconds) * DIAL.sweep
    return (
      dinHousing(width, height, 1) +
      solid(5, 27, width - 10, 91, 4, TONES.white) +
      circle(x, y, 38.5, { fill: '#FFFFFF', stroke: '#AEBAC7', line: 0.8 }) +
      repeat(13, (i) => {
        const a = angle(i * 5)
        const main = i % 2 === 0
        return (
          line(...polar(x, y, a, main ? 32 : 34), ...polar(x, y, a, 37), INK, main ? 1.2 : 0.7) +
          (main ? text(`${i * 5}`, ...polar(x, y, a, 26.5), { size: 7 }) : '')
        )
      }) +
      text('s', x, y + 30, { size: 8, fill: INK_SOFT }) +
      disc(x, y, 13.6, TONES.dark) +
      Object.values(screens!)
        .map((lamp) => circle(lamp.x + 5, lamp.y + 5, 6, { fill: '#5B3335', stroke: INK_SOFT, line: 0.8 }))
        .join('')
    )
  },
  terminals: { size: 7 },
}

/** Points to 0 seconds; the panel turns it clockwise. */
export const relayPointer: Svg = group(
  `rotate(${-DIAL.sweep / 2} 44.25 44.25)`,
  path('M44.25 19.5L47.6 32H40.9Z', { fill: RED, stroke: '#8C171B', line: 0.5 }),
  disc(44.25, 44.25, 14, TONES.dark),
  line(44.25, 31.5, 44.25, 44, PAPER, 2),
)

const timeSwitch: Drawing = {
  body: ({ width, height, screens }) => {
    const { x, y, width: w, height: h } = screens!.clock!
    return (
      solid(0, 0, width, height, 5, TONES.white) +
      recess(x - 9, y - 5, w + 14, h + 8, 3, '#3A4350') +
      rect(x - 7, y - 3, w + 10, h + 4, 2, { fill: '#CFDCCB' }) +
      repeat(4, (i) => solid(13 + i * 18.5, 62, 14.5, 9, 2, TONES.grey)) +
      line(8, 78, width - 8, 78, '#C3CCD6') +
      line(width / 2, 82, width / 2, height - 4, '#C3CCD6') +
      text('进线', width * 0.26, 86, { size: 7, fill: INK_SOFT }) +
      text('出线', width * 0.74, 86, { size: 7, fill: INK_SOFT })
    )
  },
  terminals: { size: 8 },
}

const safetyRelay: Drawing = {
  body: ({ width, height, screens }) =>
    solid(0, 0, width, height, 3, TONES.light) +
    solid(16, 23, width - 32, height - 46, 2, TONES.white) +
    rect(17, 24, width - 34, 3, 0, { fill: YELLOW }) +
    rect(17, height - 27, width - 34, 3, 0, { fill: YELLOW }) +
    Object.entries({ power: 'POWER', ch1: 'CH1', ch2: 'CH2' })
      .map(([name, label]) => {
        const { x, y, width: w, height: h } = screens![name]!
        return (
          rect(x - 1, y - 1, w + 2, h + 2, 2, { fill: '#5B3335', stroke: INK_SOFT, line: 0.7 }) +
          text(label, x + w / 2, y + h + 6, { size: 5.5 })
        )
      })
      .join(''),
  terminals: { size: 7, gap: 6.6 },
}

const solidState: Drawing = {
  body: ({ width, height }) =>
    solid(0, 0, width, height, 4, TONES.metal) +
    solid(2, 20, width - 4, height - 40, 3, TONES.white) +
    text('SSR', width / 2, 28, { size: 8, fill: ACCENT }) +
    path('M25 70L31 64V76ZM31 64V76M41 64L47 70L41 76Z', { fill: INK_SOFT, stroke: INK_SOFT, line: 0.8 }) +
    path('M34 68L38 66M34 73L38 71', { stroke: RED, line: 1, cap: 'round' }),
  terminals: { size: 7.5, side: { 1: 'left', 2: 'right', 3: 'right', 4: 'left' } },
}

export const relayDrawings = {
  ThermalRelaySprite: thermalRelay,
  ThermalRelay1Sprite: thermalRelayWithWing,
  IntermediateRelayAc8Sprite: socketRelay(false),
  IntermediateRelayAc14Sprite: socketRelay(true),
  IntermediateRelayDc8Sprite: socketRelay(false),
  IntermediateRelayDc14Sprite: socketRelay(true),
  IntermediateRelay1Sprite: slimRelay,
  IntermediateRelay2Sprite: slimRelay,
  OnDelayTimeRelaySprite: digitalTimer('通电延时'),
  OffDelayTimeRelaySprite: digitalTimer('断电延时'),
  OnDelayRelaySprite: dialTimer,
  OffDelayRelaySprite: dialTimer,
  TimeSwitchSprite: timeSwitch,
  SafetyRelay1Sprite: safetyRelay,
  SolidStateRelaySprite: solidState,
} satisfies Record<keyof typeof relays, Drawing>
