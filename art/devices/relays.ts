/*
 * Composes the SVG pictures of thermal, plug-in, time, safety and solid-state relays, back to
 * front. Small helpers supply the parts that several relays share: a setting dial, a pair of caps
 * and the clear cube, which shows by its springs and lamp whether the relay has pulled in. Two
 * factories return drawings that differ only in a name or in the layout of captions. Boxes from
 * the device record place displays, lamps and the timer's dial, and the terminals settings beside
 * a body steer the captions at the clamps. The timer's pointer is exported as a picture of its own
 * and has to agree with the scale drawn beneath it.
 */
import type { relays } from '#catalogue/devices/relays.ts'
import type { Drawing } from '../engine/drawing.ts'
import { GLASS, INK, INK_SOFT, PAPER, RED, TONES, YELLOW } from '../engine/paint.ts'
import {
  arc,
  circle,
  cylinder,
  disc,
  groove,
  group,
  led,
  line,
  pane,
  path,
  polar,
  recess,
  rect,
  repeat,
  type Svg,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'
import { dinHousing } from './din-rail.ts'

/** Setting dial with its scale, as on an overload relay. */
const currentDial = (x: number, y: number, radius: number, ink = INK): Svg =>
  path(arc(x, y, radius + 2.5, -120, 120), { stroke: ink, line: 0.8 }) +
  repeat(5, (i) =>
    line(...polar(x, y, -120 + i * 60, radius + 1), ...polar(x, y, -120 + i * 60, radius + 4), ink, 0.8),
  ) +
  disc(x, y, radius, TONES.blue) +
  line(x, y, ...polar(x, y, 30, radius - 2), PAPER, 1.8)

/** Stop and reset: a red cap and a blue one, each in its collar. */
const testAndReset = (x: number, y: number): Svg =>
  [TONES.red, TONES.blue]
    .map((tone, i) => recess(x - 15.5 + i * 19, y - 5.5, 12, 11, 2, '#8492A2') + disc(x - 9.5 + i * 19, y, 4.6, tone))
    .join('')

const thermalRelay: Drawing = {
  body: (device) => {
    const { width, height } = device
    // The labels are aligned by hand with the caps: called with x 45, the helper puts them at 35.5
    // and 54.5, and the two texts use the same numbers. Moving the caps means moving the texts as
    // well.
    return (
      solid(0, 0, width, height, 3, TONES.light) +
      terminalBlock(device, 1, 1, width - 2, 25, TONES.white) +
      solid(14, 27.5, width - 28, 31, 2, TONES.white) +
      testAndReset(45, 39) +
      text('测试', 35.5, 51, { size: 6, fill: INK_SOFT }) +
      text('复位', 54.5, 51, { size: 6, fill: INK_SOFT }) +
      solid(33.5, 65, width - 67, 27, 2, TONES.dark) +
      currentDial(45, 78, 6.5, PAPER) +
      text('1.6-2.5A', 45, 61.6, { size: 4.8, fill: INK_SOFT })
    )
  },
  terminals: { size: 6.2, side: { 8: 'above', 9: 'above' } },
}

/** The relay hangs below a contactor; its auxiliary contacts sit in the wing on the right. */
const thermalRelayWithWing: Drawing = {
  // Nothing is read from the record here, so the coordinates fix the size at 125 by 82. The wing
  // comes first because the main body, which ends at 89, covers its left edge at 86 and hides the
  // seam. In the sign on the wing the upper lever crosses its post and is closed; the lower one
  // ends 4.5 above its contact and is open.
  body: () =>
    solid(86, 0, 39, 82, 3, TONES.light) +
    line(90, 62, 121, 62, TONES.light.edge, 0.5) +
    solid(0, 0, 89, 64, 3, TONES.light) +
    solid(1, 22.5, 87, 26, 2, TONES.white) +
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
    // Terminals 7 and 8 get their caption above and those from 9 on below, smaller than the rest.
    // Up to 6 nothing is returned, so they bring no settings of their own.
    each: (number) => (number > 6 ? { side: number > 8 ? 'below' : 'above', size: 5.8, gap: 6.2 } : undefined),
  },
}

/** The clear cube of a plug-in relay: coil at the bottom, contact springs above it, and the lamp that tells its state. */
const plugIn = (x: number, y: number, width: number, height: number, on = false): Svg => {
  // The inner parts are measured from this middle and from shares of the width and height, so the
  // cube can be drawn at any size.
  const middle = x + width / 2
  // The box of the coil. With x 7 and width 50 the middle is 32 and the coil runs from 17 to 47;
  // it begins at half the height and ends at 88 percent of it, just below the feet of the springs
  // at 48 percent.
  const [left, top, across, deep] = [middle - width * 0.3, y + height * 0.5, width * 0.6, height * 0.38]
  // The glass comes first, the works inside it next, then the pane, and the lamp last so that the
  // pane does not cover it. Spreading the white tone makes a new object, which leaves the shared
  // one unchanged. The turns of the coil lie 2.4 apart and are rounded down: a coil 30 wide gets
  // 12, the last at 28 from its left edge.
  return (
    solid(x, y, width, height, 3, { ...TONES.white, fill: GLASS, edge: '#6C8CAA' }) +
    rect(x + 3, y + 3, width - 6, height - 6, 2, { fill: '#A9C3DA', opacity: 0.55 }) +
    // The springs lean back, or are drawn over to the other contact.
    [-0.25, 0.25]
      .map((at) => {
        // The springs stand a quarter of the width to either side of the middle, at 19.5 and 44.5
        // for x 7 and width 50.
        const foot = middle + at * width
        // The foot stays fixed while the tip moves from 3.4 left to 3.4 right when the relay is
        // on. A thin light line over a thick dark one gives the spring its edges.
        return (
          line(foot, y + height * 0.48, foot + (on ? 3.4 : -3.4), y + 5, '#8A6820', 1.9) +
          line(foot, y + height * 0.48, foot + (on ? 3.4 : -3.4), y + 5, '#F0D48A', 0.8)
        )
      })
      .join('') +
    cylinder(left, top, across, deep, 1.5, TONES.copper) +
    repeat(Math.floor(across / 2.4), (i) =>
      line(left + 1.6 + i * 2.4, top + 1, left + 1.6 + i * 2.4, top + deep - 1, TONES.copper.edge, 0.6, {
        opacity: 0.6,
      }),
    ) +
    [left - 2.4, left + across - 1].map((at) => solid(at, top - 1.5, 3.4, deep + 3, 0.8, TONES.dark)).join('') +
    pane(x + 1, y + 1, width - 2, height - 2, 2.5) +
    led(x + 6, y + 5.5, 2.2, '#FF4B4B', on)
  )
}

/**
 * Returns the drawing for one of two socket layouts. The flag changes only the captions; the body
 * is the same for both.
 */
const socketRelay = (dense: boolean): Drawing => ({
  body: ({ width, height }, image) =>
    solid(0, 0, width, height, 4, TONES.light) +
    solid(1, 23, width - 2, height - 46, 2, TONES.white) +
    solid(4, 48.5, width - 8, 44.5, 3, TONES.dark) +
    plugIn(7, 51, width - 14, 39.5, image === 'onImg'),
  terminals: {
    size: dense ? 6 : 6.2,
    gap: 6.5,
    // Pins above y 60 get their caption below and the others above, so the captions face the relay
    // in the middle. The dense layout stacks those labels that end in COM, the other one those of
    // pins lower than y 120. A pin without a label counts as not ending in COM.
    each: (_, { label = '', y }) => ({
      side: y < 60 ? 'below' : 'above',
      stacked: dense ? label.endsWith('COM') : y > 120,
    }),
  },
})

/** The message covers the cube from NO down to just above COM. */
const slimRelay: Drawing = {
  body: ({ width, height }, image) =>
    solid(0, 0, width, height, 3, TONES.light) +
    solid(0.5, 45.5, width - 1, 54.5, 2, TONES.white) +
    plugIn(4, 46.5, width - 8, 28, image === 'onImg'),
  terminals: {
    size: 6,
    gap: 6,
    // COM captions are smaller and closer to the clamp. A pin without a mark falls through to the
    // second case, where y 100 divides below from above.
    each: (_, { y, mark }) =>
      mark?.startsWith('COM') ? { side: 'above', size: 5.2, gap: 4.9 } : { side: y < 100 ? 'below' : 'above' },
  },
}

/**
 * Both delay types share this front and differ only in the name printed on it.
 */
const digitalTimer = (name: string): Drawing => ({
  body: ({ width, height, screens }) => {
    // The window is built around the display box, 12 wider on each side and 3 higher above and
    // below: a box of 40 by 14 sits in a window of 64 by 20.
    const { x, y, width: w, height: h } = screens!.display!
    // The keys begin at 14 and 80 and are 18 wide, with the signs at their middles, 23 and 89. The
    // margins are equal on a housing 112 wide.
    return (
      dinHousing(width, height, 1) +
      solid(8, 31, width - 16, 86, 4, TONES.dark) +
      recess(x - 12, y - 3, w + 24, h + 6, 2, '#0F141A') +
      pane(x - 12, y - 3, w + 24, h + 6, 2) +
      text(name, width / 2, 71, { size: 8, fill: PAPER }) +
      ['−', '+']
        .map((sign, i) => solid(14 + i * 66, 84, 18, 14, 2.5, TONES.light) + text(sign, 23 + i * 66, 91, { size: 10 }))
        .join('') +
      text('AC 50Hz', width / 2, 91, { size: 6.4, fill: '#C4D0DE' }) +
      text('瞬动 1-3-4', 33, 108.5, { size: 7, fill: PAPER }) +
      text('延时 8-5-6', 79, 108.5, { size: 7, fill: PAPER })
    )
  },
  terminals: { size: 7.5 },
})

/** Dial from 0 to 60 seconds over 278 degrees; the panel turns the pointer and lights the lamps. */
const DIAL = { sweep: 278, seconds: 60 }
/**
 * Draws the scale, the hub and the sockets of the lamps. The pointer is left out, because it has
 * to turn on its own.
 */
const dialTimer: Drawing = {
  body: ({ width, height, parts, screens }) => {
    // These coordinates are used directly as the centre of the dial, unlike the lamps, whose boxes
    // are given by their corner and need 5 added.
    const { x, y } = parts!.pointer!
    // Spreads the seconds evenly about the upright: 0 lies at -139 degrees, 30 at 0 and 60 at 139.
    // The exported pointer starts from the same half sweep, so a change to DIAL moves both
    // together.
    const angle = (seconds: number) => -DIAL.sweep / 2 + (seconds / DIAL.seconds) * DIAL.sweep
    return (
      dinHousing(width, height, 1) +
      solid(5, 27, width - 10, 91, 4, TONES.white) +
      circle(x, y, 38.5, { fill: '#FFFFFF', stroke: '#AEBAC7', line: 0.8 }) +
      repeat(13, (i) => {
        // Thirteen ticks, one for every 5 seconds from 0 to 60, about 23.2 degrees apart.
        const a = angle(i * 5)
        // Even steps are the multiples of 10; they get the longer, thicker tick and the number.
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
    // The frame reaches 9 past the clock on the left but 5 on the right, 5 above and 3 below. The
    // glass is 2 smaller on every side, which leaves an even rim.
    const { x, y, width: w, height: h } = screens!.clock!
    // The two captions sit at 26 and 74 percent of the width, near the middles of the halves that
    // the upright groove divides.
    return (
      solid(0, 0, width, height, 5, TONES.white) +
      recess(x - 9, y - 5, w + 14, h + 8, 3, '#3A4350') +
      rect(x - 7, y - 3, w + 10, h + 4, 2, { fill: '#CFDCCB' }) +
      pane(x - 7, y - 3, w + 10, h + 4, 2) +
      repeat(4, (i) => solid(13 + i * 18.5, 62, 14.5, 9, 2, TONES.grey)) +
      groove(4, 78, width - 4, 78) +
      groove(width / 2, 80, width / 2, height - 3) +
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
        // The keys of the list above are names in the record's screens; a renamed lamp there
        // breaks this lookup when the code runs, not when it compiles.
        const { x, y, width: w, height: h } = screens![name]!
        return (
          rect(x - 1, y - 1, w + 2, h + 2, 2, { fill: '#5B3335', stroke: INK_SOFT, line: 0.7 }) +
          text(label, x + w / 2, y + h + 6, { size: 5.5 })
        )
      })
      .join(''),
  terminals: { size: 7, gap: 6.6 },
}

/** A metal base that carries off the heat, the moulded body, and a clear cover over the four large screws. */
const solidState: Drawing = {
  // A screw is drawn for each pin, 5 in from the corner the record gives, and the dark plate is
  // painted afterwards. Lamp and lettering follow, and the clear cover comes last because it lies
  // over everything.
  body: ({ width, height, pins }, image) =>
    solid(0, 0, width, height, 3, TONES.metal) +
    solid(2.5, 1.5, width - 5, height - 3, 3, TONES.light) +
    pins.map(({ x, y }) => disc(x + 5, y + 5, 7.4, TONES.brass)).join('') +
    solid(2.5, 17.5, width - 5, height - 36, 2, TONES.dark) +
    text('SSR-40DA', width / 2, 25, { size: 7.6, fill: PAPER }) +
    text('输出 24-380V~', width / 2, 36, { size: 6, fill: '#DCE4EC' }) +
    text('输入 3-32V', width / 2 - 3, 45, { size: 6, fill: '#DCE4EC' }) +
    path(`M${width / 2 + 16} 44H${width / 2 + 23}M${width / 2 + 16} 46.4H${width / 2 + 23}`, {
      stroke: '#DCE4EC',
      line: 0.8,
    }) +
    path('M20 64V56L27 60ZM27 56V64M36 64L43 60L36 56ZM43 56V64M14 60H20M27 60H36M43 60H50', {
      stroke: PAPER,
      line: 0.9,
    }) +
    led(width / 2 - 14, 71.5, 2.6, '#FF4B4B', image === 'onImg') +
    text('INPUT', width / 2 - 8, 71.5, { size: 5.8, align: 'left', fill: PAPER }) +
    text('+', 10, 71.5, { size: 9, fill: PAPER }) +
    text('−', width - 10, 71.5, { size: 9, fill: PAPER }) +
    rect(2, 1.5, width - 4, height - 3, 3, { stroke: '#6DA6DA', line: 0.8, opacity: 0.7 }) +
    pane(2, 1.5, width - 4, height - 3, 3),
  terminals: { size: 7.5, gap: 8.4, side: { 1: 'left', 2: 'right', 3: 'right', 4: 'left' } },
}

/**
 * The factories run once when the module loads, so a sprite refers to a finished drawing. The type
 * check keeps the keys equal to those of the catalogue.
 */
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
