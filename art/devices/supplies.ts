import type { supplies } from '#catalogue/devices/supplies.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import { circle, disc, line, path, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/** A wound coil seen from the side. */
const coil = (x: number, y: number, width: number, height: number): Svg =>
  rect(x, y, width, height, 2, { fill: TONES.copper.fill, stroke: TONES.copper.edge }) +
  repeat(Math.floor((height - 3) / 3), (i) =>
    line(x + 1, y + 3 + i * 3, x + width - 1, y + 3 + i * 3, TONES.copper.edge, 0.7, { opacity: 0.7 }),
  )

const laminations = (x: number, y: number, width: number, height: number): Svg =>
  solid(x, y, width, height, 1.5, TONES.grey) +
  repeat(Math.floor((width - 4) / 4), (i) =>
    line(x + 4 + i * 4, y + 1.5, x + 4 + i * 4, y + height - 1.5, TONES.grey.edge, 0.5, { opacity: 0.6 }),
  )

const ballast: Drawing = {
  body: ({ width, height }) =>
    laminations(18, 6, width - 18, height - 12) +
    coil(42, 10, width - 66, height - 20) +
    [30, width - 12].map((x) => circle(x, height / 2, 3, { fill: '#3A4350' })).join('') +
    solid(0, 0, 26, height, 3, TONES.white),
  terminals: { size: 7.5 },
}

const starter: Drawing = {
  body: ({ width, height }) =>
    solid(4, 20, width - 8, height - 20, 8, TONES.white) +
    rect(10, 28, 3, height - 40, 1.5, { fill: PAPER }) +
    path('M15 36V50M26 36V50M15 43H19M22 43H26', { stroke: INK_SOFT, line: 1.3, cap: 'round' }) +
    circle(20.5, 43, 9, { stroke: INK_SOFT, line: 1 }) +
    solid(0, 0, width, 24, 3, TONES.light),
  terminals: { size: 7.5 },
}

/** The conductor runs through the ring from P1 to P2; S1 and S2 end the winding. */
const currentTransformer: Drawing = {
  body: ({ height }) =>
    solid(10, 0, 80, height - 2, 5, TONES.dark) +
    disc(50, 37, 24, TONES.steel) +
    circle(50, 37, 14, { fill: '#DDE6F0', stroke: INK, line: 0.8 }) +
    solid(45, 2, 10, height - 4, 1, TONES.copper),
  terminals: { size: 7.5, ink: PAPER, side: { 1: 'right', 2: 'right', 3: 'below', 4: 'below' } },
}

/** Terminals on the left, the controller's face on the right. Its one picture also stands for no supply: nothing is lit. */
const controller: Drawing = {
  body: ({ width, height }) => {
    const face = { x: 98, y: 48, width: width - 102, height: height - 52 }
    const middle = face.x + face.width / 2
    return (
      solid(0, 0, width, height, 4, TONES.white) +
      line(24, 4, 24, height - 4, '#C3CCD6') +
      solid(face.x, face.y, face.width, face.height, 4, TONES.black) +
      recess(face.x + 6, face.y + 6, face.width - 12, 30, 2, '#0C1015') +
      text('88.8', middle, face.y + 15, { size: 13, fill: '#5A2A2B' }) +
      text('88.8', middle, face.y + 29, { size: 9, fill: '#24472F' }) +
      repeat(4, (i) => solid(face.x + 7 + i * 14.5, face.y + 44, 11.5, 9, 2, TONES.grey)) +
      rect(55, 72, 7, 24, 3.5, { fill: PAPER, stroke: INK_SOFT, line: 1.2 }) +
      rect(57.2, 82, 2.6, 16, 1.3, { fill: '#E0393E' }) +
      circle(58.5, 99, 5.5, { fill: '#E0393E', stroke: INK_SOFT, line: 1.2 }) +
      repeat(4, (i) => line(65, 75 + i * 5, 69, 75 + i * 5, INK_SOFT, 1))
    )
  },
  terminals: {
    size: 6.4,
    gap: 6.6,
    // COM keeps clear of the message on its right, the alarm contact of the way its wires take.
    each: (_, { mark }) => ({ side: /COM|ALM/.test(mark!) ? 'below' : 'right' }),
  },
}

const switchPower: Drawing = {
  body: ({ width, height }) =>
    solid(0, 0, width, height, 3, TONES.metal) +
    repeat(11, (row) =>
      repeat(13, (column) => circle(19 + column * 9 - (row % 2) * 4.5, 17 + row * 8.5, 2, { fill: '#5F6D7D' })),
    ) +
    solid(34, 30, width - 68, 66, 3, TONES.white) +
    text('24V', width / 2 - 8, 39, { size: 10, fill: ACCENT }) +
    line(width / 2 + 8, 37, width / 2 + 20, 37, ACCENT, 1.4) +
    line(width / 2 + 8, 40.5, width / 2 + 20, 40.5, ACCENT, 1.4, { dash: '2.5 2', cap: 'butt' }) +
    text('输入 220V~', width / 2, 90, { size: 6.5, fill: INK_SOFT }) +
    solid(4, 116, width - 8, height - 117, 2, TONES.white) +
    disc(width - 11, 131, 4, TONES.yellow) +
    line(width - 13.5, 131, width - 8.5, 131, INK, 0.9) +
    circle(width - 11, 122, 2, { fill: '#34513D', stroke: INK, line: 0.5 }),
  terminals: { size: 7, gap: 7.2 },
}

const autoTransformer: Drawing = {
  body: ({ width, height }) =>
    laminations(3, 22, width - 6, height - 44) +
    [19, 65, 111].map((x) => coil(x - 12, 25, 25, height - 50)).join('') +
    solid(0, 0, width, 23, 2.5, TONES.white) +
    solid(0, height - 23, width, 23, 2.5, TONES.white),
  terminals: { size: 7, gap: 6.8 },
}

const controlTransformer: Drawing = {
  body: ({ width, height }) =>
    laminations(10, 22, width - 20, height - 44) +
    coil(34, 30, width - 68, height - 60) +
    solid(0, 0, width, 24, 2.5, TONES.white) +
    solid(0, height - 24, width, 24, 2.5, TONES.white) +
    text('输出', 24, height - 12, { size: 7.5, fill: INK_SOFT }) +
    text('输入', width - 40, 12, { size: 7.5, fill: INK_SOFT }),
  terminals: { size: 7, gap: 6.8 },
}

export const supplyDrawings = {
  InductiveBallastSprite: ballast,
  GlowStarterSprite: starter,
  InstrumentTransformerSprite: currentTransformer,
  TemperatureControllerSprite: controller,
  TemperatureControllerSsrSprite: controller,
  SwitchPowerSprite: switchPower,
  AutoTransformerSprite: autoTransformer,
  ControlTransformerSprite: controlTransformer,
} satisfies Record<keyof typeof supplies, Drawing>
