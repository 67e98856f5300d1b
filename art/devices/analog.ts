/*
 * Draws potentiometer, transmitters, tachometer and braking resistor as SVG text. Each body joins
 * its fragments in painting order, so whatever comes later covers what came before. Where a device
 * shows a value, the window is placed from the screens of its record, and the case is drawn around
 * it. The table at the end ties the drawings to the catalogue's names: satisfies makes a missing
 * or surplus name a type error, while import type keeps the catalogue out at run time.
 */
import type { analog } from '#catalogue/devices/analog.ts'
import type { Drawing } from '../engine/drawing.ts'
import { INK, INK_SOFT, TONES } from '../engine/paint.ts'
import {
  circle,
  disc,
  drum,
  hexNut,
  line,
  pane,
  path,
  polar,
  recess,
  repeat,
  ribs,
  type Svg,
  screw,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/**
 * The scale has eleven ticks 27° apart, from -135° to 135°; those at i = 0, 5 and 10 are longer
 * and heavier, and the outer two end beside the printed 0 and 10. Ticks, ridges and discs share
 * the centre (23, 32), which has to be changed in all of them together.
 */
const potentiometer: Drawing = {
  body: (device) => {
    const { width, height } = device
    return (
      solid(0, 2, 46, 60, 4, TONES.metal) +
      terminalBlock(device, 42, 0, width - 42, height) +
      circle(23, 32, 20.5, { fill: '#FFFFFF', opacity: 0.55 }) +
      repeat(11, (i) =>
        line(23, 12, 23, i % 5 ? 14 : 15.4, INK, i % 5 ? 0.8 : 1.3, { turn: [-135 + 27 * i, 23, 32] }),
      ) +
      disc(23, 32, 15.5, TONES.black) +
      repeat(24, (i) => line(23, 17.4, 23, 19.6, '#5D6A7A', 0.8, { turn: [15 * i, 23, 32] })) +
      disc(23, 32, 10.5, TONES.dark) +
      line(23, 19.4, 23, 26, '#FFFFFF', 2) +
      text('0', 8, 53, { size: 6.4 }) +
      text('10', 38, 53, { size: 6.4 }) +
      text('10kΩ', 23, 57, { size: 5, fill: INK_SOFT })
    )
  },
  terminals: { side: 'left', size: 6, gap: 6.4 },
}

/** A round cast head with a glass window for the value and its gland on top; below it what reaches into the process. */
const transmitter = (unit: string, signal: string, probe: (width: number, height: number) => Svg): Drawing => ({
  // The probe comes first so that the head hides its upper end, and the terminal block comes last,
  // over the right side of the head.
  body: (device) => {
    const { width, height, pins, screens } = device
    // The record must have a screen named value, or taking it apart throws.
    const { x, y, width: w, height: h } = screens!.value!
    // The centre lies 5 below that of the window, which leaves room for unit and signal: a window
    // at y 20 and 16 high gives cy = 33.
    const [cx, cy] = [30, y + h / 2 + 5]
    // This takes the last pin in the record's order, not the lowest one, so the bottom pin has to
    // be listed last.
    const foot = pins.at(-1)!.y + 22
    return (
      probe(width, height) +
      drum(cx - 9, 0, 14, 8, 1.5, TONES.black) +
      disc(cx, cy, 30, TONES.cast) +
      circle(cx, cy, 26, { stroke: '#4C5B6C', line: 1, opacity: 0.7 }) +
      circle(cx, cy, 25, { stroke: '#FFFFFF', line: 0.8, opacity: 0.5 }) +
      [-135, 135].map((angle) => screw(...polar(cx, cy, angle, 27.6), 1.5, TONES.metal)).join('') +
      recess(x - 1, y - 1, w + 2, h + 2, 4, '#141C26') +
      pane(x - 1, y - 1, w + 2, h + 2, 4) +
      text(unit, cx - 5, y + h + 8, { size: 8.5, fill: '#FFFFFF' }) +
      text(signal, cx - 4, y + h + 16.5, { size: 6, fill: '#FFFFFF' }) +
      terminalBlock(device, 48, 0, width - 48, foot)
    )
  },
  terminals: { side: 'below', size: 6, gap: 6.4 },
})

/**
 * The tube ends 1 above the lower edge whatever the height. The nut is drawn last and covers the
 * top of the brass thread.
 */
const immersionTube = (_: number, height: number): Svg =>
  drum(25, 80, 10, height - 81, 4, TONES.metal) +
  drum(22, 74, 16, 14, 1, TONES.brass) +
  repeat(4, (i) => line(22.6, 79 + i * 2.4, 37.4, 78.2 + i * 2.4, '#6B4E14', 0.7)) +
  hexNut(16, 64, 28, 12, TONES.brass, true)

/**
 * Thread lines fill what height there is: at 110 there are floor(28 / 2.6) = 10, the last starting
 * at 105.4.
 */
const threadedPort = (_: number, height: number): Svg =>
  drum(22, 74, 16, height - 75, 1.5, TONES.metal) +
  repeat(Math.floor((height - 82) / 2.6), (i) => line(22.6, 82 + i * 2.6, 37.4, 81 + i * 2.6, '#44515F', 0.8)) +
  hexNut(15, 63, 30, 15, TONES.metal, true)

const tachometer: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    const { x, y, width: w, height: h } = screens!.speed!
    return (
      solid(0, 0, width, height, 4, TONES.black) +
      terminalBlock(device, 3, 0.5, width - 6, 25) +
      recess(x - 2, y - 1.5, w + 4, h + 3, 3, '#0A0D11') +
      pane(x - 2, y - 1.5, w + 4, h + 3, 3) +
      text('转速', 9, 65.5, { size: 7, align: 'left', fill: '#FFFFFF' }) +
      text('r/min', width - 9, 65.5, { size: 7, align: 'right', fill: '#C9D4E0' })
    )
  },
  terminals: { side: 'below', size: 6.5, gap: 6.4 },
}

/** A ribbed aluminium case on its feet; the mark warns of its heat. */
const resistor: Drawing = {
  // The terminal block reaches down to 26 and the case begins at 22, so the block is painted last
  // to cover the seam.
  body: (device) => {
    const { width, height } = device
    return (
      solid(0, height - 9, width, 9, 1.5, TONES.metal) +
      [4.5, width - 4.5].map((x) => screw(x, height - 4.5, 2, TONES.metal)).join('') +
      drum(4, 22, width - 8, height - 28, 2, TONES.brass) +
      ribs(5, 29, width - 10, 10, 4.6, TONES.brass) +
      solid(8, 38, width - 16, 29, 1, TONES.white) +
      text('75Ω', width / 2, 43.5, { size: 6.6 }) +
      text('780W', width / 2, 50.5, { size: 6 }) +
      path('M15 64C13 62 17 60.5 15 57M20 64C18 62 22 60.5 20 57M25 64C23 62 27 60.5 25 57', {
        stroke: '#E0393E',
        line: 1.2,
        cap: 'round',
      }) +
      terminalBlock(device, 0, 0, width, 26)
    )
  },
  terminals: { side: 'below', size: 7 },
}

/**
 * The two signal variants of a transmitter differ only in the printed range.
 */
export const analogDrawings = {
  PotentiometerSprite: potentiometer,
  TemperatureTransmitterSprite: transmitter('°C', '0-10V', immersionTube),
  TemperatureTransmitterMASprite: transmitter('°C', '4-20mA', immersionTube),
  PressureTransmitterSprite: transmitter('MPa', '0-10V', threadedPort),
  PressureTransmitterMASprite: transmitter('MPa', '4-20mA', threadedPort),
  TachometerSprite: tachometer,
  BrakingResistorSprite: resistor,
} satisfies Record<keyof typeof analog, Drawing>
