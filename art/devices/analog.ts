import type { analog } from '#catalogue/devices/analog.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, TONES } from '../engine/paint.ts'
import { disc, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

const potentiometer: Drawing = {
  body: ({ width, height }) =>
    solid(0, 2, 46, 60, 4, TONES.light) +
    solid(42, 0, width - 42, height, 2, TONES.white) +
    repeat(11, (i) => line(23, 10.5, 23, 13.5, INK, 0.9, { turn: [-135 + 27 * i, 23, 32] })) +
    disc(23, 32, 15, TONES.black) +
    disc(23, 32, 9.5, TONES.dark) +
    line(23, 19, 23, 26, '#FFFFFF', 2) +
    text('0', 9, 53, { size: 6, fill: INK_SOFT }) +
    text('10', 37, 53, { size: 6, fill: INK_SOFT }),
  terminals: { side: 'left', size: 6, gap: 6.4 },
}

/** A head with a window for the value; below it what reaches into the process. */
const transmitter = (unit: string, signal: string, probe: (width: number, height: number) => Svg): Drawing => ({
  body: (device) => {
    const { width, height, pins, screens } = device
    const { x, y, width: w, height: h } = screens!.value!
    const foot = pins.at(-1)!.y + 22
    return (
      probe(width, height) +
      solid(0, 8, 62, 62, 8, TONES.steel) +
      solid(48, 0, width - 48, foot, 3, TONES.white) +
      rect(x - 1, y - 1, w + 2, h + 2, 3, { fill: '#10151B' }) +
      rect(x, y, w, h, 2, { fill: '#1E2B3A' }) +
      text(unit, 24, y + h + 8, { size: 9, fill: '#FFFFFF' }) +
      text(signal, 24, y + h + 18, { size: 6.5, fill: '#FFFFFF' })
    )
  },
  terminals: { side: 'below', size: 6, gap: 6.4 },
})

const immersionTube = (_: number, height: number): Svg =>
  solid(22, 70, 18, 14, 1.5, TONES.brass) +
  solid(27, 82, 8, height - 82, 4, TONES.metal) +
  line(29.5, 88, 29.5, height - 6, '#FFFFFF', 1, { opacity: 0.7 })

const threadedPort = (_: number, height: number): Svg =>
  solid(18, 68, 26, 13, 1.5, TONES.brass) +
  solid(23, 80, 16, height - 80, 1.5, TONES.metal) +
  repeat(6, (i) => line(23.5, 84 + i * 4, 38.5, 82.5 + i * 4, TONES.metal.edge, 0.8))

const tachometer: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    const { x, y, width: w, height: h } = screens!.speed!
    return (
      solid(0, 0, width, height, 4, TONES.dark) +
      solid(6, 0.5, width - 12, 24.5, 2, TONES.white) +
      rect(x - 1, y - 1, w + 2, h + 2, 3, { fill: '#0C1015' }) +
      rect(x, y, w, h, 2, { fill: '#1A1214' }) +
      text('转速', 9, 65, { size: 7, align: 'left', fill: '#C9D4E0' }) +
      rect(width - 24, 62.5, 16, 4, 1, { fill: ACCENT })
    )
  },
  terminals: { side: 'below', size: 6.5, gap: 6.4 },
}

/** A ribbed aluminium case; the mark warns of its heat. */
const resistor: Drawing = {
  body: ({ width, height }) =>
    solid(4, 24, width - 8, height - 26, 2, TONES.metal) +
    repeat(9, (i) => line(5, 30 + i * 6, width - 5, 30 + i * 6, TONES.metal.edge, 1.1)) +
    solid(11, 40, width - 22, 30, 1.5, TONES.white) +
    path('M15 62C12.5 59 17.5 57 15 53.5M20 62C17.5 59 22.5 57 20 53.5M25 62C22.5 59 27.5 57 25 53.5', {
      stroke: '#E0393E',
      line: 1.3,
      cap: 'round',
    }) +
    line(14, 65.5, 26, 65.5, INK, 1.3) +
    text('R', width / 2, 47, { size: 8 }) +
    solid(0, 0, width, 26, 2.5, TONES.white),
  terminals: { side: 'below', size: 7 },
}

export const analogDrawings = {
  PotentiometerSprite: potentiometer,
  TemperatureTransmitterSprite: transmitter('°C', '0-10V', immersionTube),
  TemperatureTransmitterMASprite: transmitter('°C', '4-20mA', immersionTube),
  PressureTransmitterSprite: transmitter('MPa', '0-10V', threadedPort),
  PressureTransmitterMASprite: transmitter('MPa', '4-20mA', threadedPort),
  TachometerSprite: tachometer,
  BrakingResistorSprite: resistor,
} satisfies Record<keyof typeof analog, Drawing>
