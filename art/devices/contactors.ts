import type { contactors } from '#catalogue/devices/contactors.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { PAPER, TONES } from '../engine/paint.ts'
import { plate } from '../engine/plate.ts'
import { line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { type Side, terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'
import { dinHousing } from './din-rail.ts'

/** Power terminals above and below, each in its chamber, and the front that stands out between them. */
const frame = (device: DeviceRecord): Svg =>
  solid(0, 0, 114, 160, 3, TONES.light) +
  terminalBlock(device, 17, 1, 80, 31, TONES.light) +
  terminalBlock(device, 17, 128, 80, 31, TONES.light) +
  solid(0.5, 29.5, 113, 100, 2.5, TONES.white)

/**
 * The magnet housing. In its window the bridge that carries the contacts hangs above the magnet, or has been pulled down
 * on it; the letter that it leaves free reads O or I, above the message that covers the middle.
 */
const magnet = (down: boolean): Svg => {
  const y = down ? 64 : 50
  return (
    solid(27, 43, 60, 74, 3, TONES.dark) +
    recess(32, 48, 50, 48, 2, '#131A23') +
    text(down ? 'I' : 'O', 57, down ? 56 : 88.6, { size: 9, fill: PAPER }) +
    [35, 73].map((x) => rect(x, 88.5, 6, 6, 0.8, { fill: TONES.copper.fill })).join('') +
    solid(34, y, 46, 31, 2, TONES.blue) +
    solid(51, y + 2.5, 12, 26, 1.5, TONES.blue) +
    repeat(3, (i) => line(37, y + 7 + i * 6, 48, y + 7 + i * 6, PAPER, 0.9, { opacity: 0.45 })) +
    repeat(3, (i) => line(66, y + 7 + i * 6, 77, y + 7 + i * 6, PAPER, 0.9, { opacity: 0.45 })) +
    [35, 73].map((x) => rect(x, y + 25.5, 6, 3.5, 0.6, { fill: TONES.metal.fill })).join('') +
    plate(30, 99, 54, 15, 'AC-3  380V  12A', '线圈 AC 50Hz')
  )
}

const industrial = (side: Partial<Record<number, Side>> = {}): Drawing => ({
  body: (device, image) => frame(device) + magnet(image === 'onImg'),
  terminals: { side: { 1: 'left', 8: 'left', ...side }, size: 7 },
})

/** A small window in which a slide runs to the right when the contactor pulls in. */
const slide = (x: number, y: number, width: number, height: number, down: boolean): Svg => {
  const half = width / 2
  return (
    recess(x, y, width, height, 1.2, '#0D131A') +
    text(down ? 'I' : 'O', x + half * (down ? 0.5 : 1.5), y + height / 2, { size: 6, fill: PAPER }) +
    solid(x + (down ? half : 0.4), y + 0.4, half - 0.4, height - 0.8, 1, TONES.blue)
  )
}

/**
 * Markings of the auxiliary block stand in the corners of their clamps: wires leave upwards, downwards and to the sides,
 * and the message has the middle.
 */
const withFrontBlock: Drawing = {
  body: (device, image) =>
    frame(device) +
    solid(6, 43, 102, 76, 3, TONES.white) +
    solid(6.5, 71.5, 101, 16.5, 1, TONES.dark) +
    [11, 81].map((x) => slide(x, 75, 22, 9.5, image === 'onImg')).join('') +
    text('AC-3 380V', 57, 76.7, { size: 5.8, fill: PAPER }) +
    text('12A', 57, 83.2, { size: 5.8, fill: PAPER }),
  terminals: {
    size: 7,
    side: { 1: 'left', 8: 'left' },
    each: (number, { y }) =>
      number > 11
        ? { side: 'right', stacked: true, size: 6.2, gap: 6.5, shift: { [number]: [0, y < 80 ? -7.8 : 7.8] } }
        : undefined,
  },
}

const household: Drawing = {
  body: ({ width, height }, image) =>
    dinHousing(width, height, 1) +
    solid(19, 35.5, 34, 35, 2, TONES.dark) +
    slide(24, 38, 24, 7.2, image === 'onImg') +
    text('AC-7a', 36, 54, { size: 6.2, fill: PAPER }) +
    text('25A 220V~', 36, 62, { size: 5.2, fill: '#C4D0DE' }),
  // The message in the middle reaches down to A2, whose marking therefore stands below it, beside that of the first pole.
  terminals: { size: 6.2, gap: 6.8, side: { 2: 'below' }, shift: { 2: [0, 0.2], 4: [6.9, 0] } },
}

export const contactorDrawings = {
  AcNoContactorSprite: industrial(),
  AcNcContactorSprite: industrial(),
  AcContactorSprite: industrial({ 12: 'right', 13: 'right', 14: 'above', 15: 'below', 16: 'above', 17: 'below' }),
  AcA1ContactorSprite: industrial({ 13: 'above', 14: 'below' }),
  AcNo3ContactorSprite: withFrontBlock,
  AcNc3ContactorSprite: withFrontBlock,
  HomeAc2NoContactorSprite: household,
  HomeAc1Nc1NoContactorSprite: household,
} satisfies Record<keyof typeof contactors, Drawing>
