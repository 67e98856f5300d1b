/*
 * Draws ballasts, transformers, a temperature controller and a switching power supply, building
 * the wound parts from two shared helpers, `laminations` for the iron and `coil` for the wire. The
 * bodies paint from back to front: core, winding, label, then the terminal blocks, which cover the
 * edges of what lies beneath. `terminalBlock` gets the whole device because it divides the block
 * by the pins in the record. Only the controller and the power supply look at the image name, and
 * `onImg` is the one that lights them.
 */
import type { supplies } from '#catalogue/devices/supplies.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import {
  circle,
  cylinder,
  disc,
  drum,
  groove,
  group,
  hexNut,
  led,
  line,
  pane,
  path,
  recess,
  repeat,
  type Svg,
  screw,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/** A wound coil seen from the side: turns of enamelled wire round an upright former. */
const coil = (x: number, y: number, width: number, height: number): Svg =>
  drum(x, y, width, height, 2, TONES.copper) +
  repeat(Math.floor((height - 2) / 2.6), (i) =>
    line(x + 1, y + 2.4 + i * 2.6, x + width - 1, y + 2.4 + i * 2.6, TONES.copper.edge, 0.7, { opacity: 0.7 }),
  )

/**
 * Sheets seen on edge: dark and faint white lines take turns, 3 units apart. The count is rounded
 * down so that the last line stays at least 4 units inside the right edge: a width of 40 gives 12
 * lines, from x + 3 to x + 36.
 */
const laminations = (x: number, y: number, width: number, height: number): Svg =>
  solid(x, y, width, height, 1.5, TONES.grey) +
  repeat(Math.floor((width - 4) / 3), (i) =>
    line(x + 3 + i * 3, y + 1.5, x + 3 + i * 3, y + height - 1.5, i % 2 ? '#FFFFFF' : TONES.grey.edge, 0.6, {
      opacity: i % 2 ? 0.35 : 0.6,
    }),
  )

/**
 * The coil leaves 24 units of core free at both ends, and the label starts 15 units inside the
 * coil. The block on the left hides the core up to x = 26, so the left screw sits at 33, in the
 * strip of iron that still shows before the coil begins at 42.
 */
const ballast: Drawing = {
  body: (device) => {
    const { width, height } = device
    return (
      laminations(18, 6, width - 18, height - 12) +
      coil(42, 9, width - 66, height - 18) +
      solid(57, 16, width - 96, height - 32, 1, TONES.white) +
      text('36W 220V', 57 + (width - 96) / 2, height / 2, { size: 5 }) +
      [33, width - 12].map((x) => screw(x, height / 2, 3.4, TONES.metal)).join('') +
      terminalBlock(device, 0, 0, 26, height)
    )
  },
  terminals: { size: 7.5 },
}

/**
 * The can and the block follow the width, but the lamp symbol and the rating are centred on x =
 * 20.5, which is the middle only at a width of 41. The block comes last to cover the top 6 units
 * of the can.
 */
const starter: Drawing = {
  body: (device) => {
    const { width, height } = device
    return (
      drum(4, 18, width - 8, height - 19, 7, TONES.white) +
      path('M15 36V50M26 36V50M15 43H19M22 43H26', { stroke: INK_SOFT, line: 1.3, cap: 'round' }) +
      circle(20.5, 43, 9, { stroke: INK_SOFT, line: 1 }) +
      text('4-65W', 20.5, 59, { size: 6 }) +
      terminalBlock(device, 0, 0, width, 24)
    )
  },
  terminals: { size: 7.5 },
}

/** The conductor runs through the ring from P1 to P2; S1 and S2 end the winding. */
const currentTransformer: Drawing = {
  // The copper bar follows the rings and the dark hole, so it passes in front of them; drawn
  // earlier, it would vanish behind the ring.
  body: ({ height }) =>
    solid(10, 0, 80, height - 1.5, 5, TONES.dark) +
    disc(50, 36, 24, TONES.black) +
    disc(50, 36, 18, TONES.steel) +
    circle(50, 36, 14, { fill: '#0F151D' }) +
    drum(45, 1.5, 10, height - 4, 1, TONES.copper) +
    text('100/5A', 26, 60, { size: 5.6, fill: PAPER }) +
    text('0.5', 79, 60, { size: 5.6, fill: PAPER }),
  terminals: { size: 7.5, ink: PAPER, side: { 1: 'right', 2: 'right', 3: 'below', 4: 'below' } },
}

/** A square panel meter: what is measured in red, what is wanted in green. The thermocouple hangs on its lead. */
const controller: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    // Any other image name gives the dim digits of a dead display.
    const on = image === 'onImg'
    const face = { x: 97, y: 47.5, width: width - 99, height: height - 49 }
    // The digits are centred 6 units to the right of this, which leaves room for PV and SV at the
    // left.
    const middle = face.x + face.width / 2
    return (
      solid(0, 0, width, height, 4, TONES.light) +
      terminalBlock(device, 1, 1, 37, height - 2) +
      terminalBlock(device, 91, 1, 33, 45.5) +
      // The terminals of a DC output, beside their markings.
      device.pins
        .map(({ y, wire }) => {
          // A pin without a wire, or whose wire has no DC polarity, gets no sign; any polarity but
          // `positive` prints a minus. So one drawing serves both controller types.
          if (!wire?.wireDcPolarity) return ''
          return text(wire.wireDcPolarity === 'positive' ? '+' : '−', 31.5, y + 5, { size: 8, fill: INK_SOFT })
        })
        .join('') +
      path('M97 86C88 86 92 104 80 104H74', { stroke: '#7A421A', line: 3.2 }) +
      path('M97 86C88 86 92 104 80 104H74', { stroke: '#F2994A', line: 1.8, dash: '2 1.2', cap: 'butt' }) +
      hexNut(66, 100, 8, 8, TONES.brass) +
      cylinder(43, 101.5, 24, 5, 2, TONES.metal) +
      text('K 0-400°C', 62, 93, { size: 6, fill: INK_SOFT }) +
      solid(face.x, face.y, face.width, face.height, 4, TONES.black) +
      recess(face.x + 5, face.y + 4.5, face.width - 10, 36, 2, '#0A0D11') +
      text('PV', face.x + 12, face.y + 15, { size: 5.6, fill: '#9AA7B6' }) +
      text('SV', face.x + 12, face.y + 31.5, { size: 5.6, fill: '#9AA7B6' }) +
      text('88.8', middle + 6, face.y + 15, { size: 16, fill: on ? '#FF4B4B' : '#3C1F22' }) +
      text('88.8', middle + 6, face.y + 31.5, { size: 12, fill: on ? '#3BE37A' : '#1B3324' }) +
      pane(face.x + 5, face.y + 4.5, face.width - 10, 36, 2) +
      ['SET', '◂', '▾', '▴']
        .map((_, i) => {
          const x = face.x + 6.5 + i * 15.4
          // Each sign is drawn around (0, 0) and moved to the middle of its key, 6.5 and 5.5 units
          // in from the corner. The first is a bare line, visible only by its stroke. This list
          // needs one entry for each name above, since the index comes from there.
          const sign = ['M-3 0H3', 'M2 -3L-2 0L2 3Z', 'M-3 -1.5H3L0 2.5Z', 'M-3 1.5H3L0 -2.5Z'][i]!
          return (
            solid(x, face.y + 46, 13, 11, 2, TONES.light) +
            group(`translate(${x + 6.5} ${face.y + 51.5})`, path(sign, { fill: INK, stroke: INK, line: 1 }))
          )
        })
        .join('')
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
  body: (device, image) => {
    const { width, height } = device
    return (
      solid(0, 0, width, height, 3, TONES.metal) +
      repeat(11, (row) =>
        repeat(13, (column) => {
          // Odd rows shift left by half a pitch, so the holes are staggered: row 0 starts at x =
          // 19, row 1 at 14.5. The white circle, slightly larger and 0.6 lower, leaves a bright
          // lower rim. The label drawn afterwards hides the holes in the middle.
          const [x, y] = [19 + column * 9 - (row % 2) * 4.5, 17 + row * 8.5]
          return circle(x, y + 0.6, 2.5, { fill: PAPER, opacity: 0.7 }) + circle(x, y, 2.3, { fill: '#33404F' })
        }),
      ) +
      [6, width - 6].map((x) => screw(x, 7, 2.6, TONES.metal)).join('') +
      solid(34, 27, width - 68, 68, 2, TONES.white) +
      text('S-120-24', width / 2, 35, { size: 6.4, fill: INK_SOFT }) +
      text('24V', width / 2 - 8, 46, { size: 11, fill: ACCENT }) +
      line(width / 2 + 8, 44, width / 2 + 20, 44, ACCENT, 1.4) +
      line(width / 2 + 8, 47.5, width / 2 + 20, 47.5, ACCENT, 1.4, { dash: '2.5 2', cap: 'butt' }) +
      groove(38, 55, width - 38, 55) +
      text('输出 24V  5A', width / 2, 64, { size: 6.5 }) +
      text('输入 220V~', width / 2, 74, { size: 6.5 }) +
      text('50Hz 1.2A', width / 2, 84, { size: 6.5 }) +
      terminalBlock(device, 4, 115, width - 8, height - 116) +
      screw(width - 11, 131, 3.4, TONES.yellow) +
      led(width - 11, 121, 2.6, '#2FD36B', image === 'onImg')
    )
  },
  terminals: { size: 7, gap: 7.2 },
}

/**
 * The core reaches one unit under each terminal block, while the coils stop one unit short of
 * them.
 */
const autoTransformer: Drawing = {
  body: (device) => {
    const { width, height } = device
    return (
      laminations(3, 22, width - 6, height - 44) +
      [19, 65, 111].map((x) => coil(x - 13, 24, 27, height - 48)).join('') +
      terminalBlock(device, 0, 0, width, 23) +
      terminalBlock(device, 0, height - 23, width, 23)
    )
  },
  terminals: { size: 7, gap: 6.8 },
}

/**
 * The words on the blocks must come after the blocks, or they would be covered. The inner `join`
 * of the screws matters too: without it each pair would be turned into text with a comma between.
 */
const controlTransformer: Drawing = {
  body: (device) => {
    const { width, height } = device
    return (
      laminations(8, 22, width - 16, height - 44) +
      coil(32, 27, width - 64, height - 54) +
      [14, width - 14].map((x) => [30, height - 30].map((y) => screw(x, y, 2.8, TONES.metal)).join('')).join('') +
      solid(44, 42, width - 88, 24, 1, TONES.white) +
      text('BK-100', width / 2, 49.5, { size: 7 }) +
      text('100VA 50Hz', width / 2, 59, { size: 6, fill: INK_SOFT }) +
      terminalBlock(device, 0, 0, width, 24) +
      terminalBlock(device, 0, height - 24, width, 24) +
      text('输出', 24, height - 12, { size: 7.5, fill: INK_SOFT }) +
      text('输入', width - 40, 12, { size: 7.5, fill: INK_SOFT })
    )
  },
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
