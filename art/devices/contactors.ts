import type { contactors } from '#catalogue/devices/contactors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK_SOFT, TONES } from '../engine/paint.ts'
import { line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import type { Side } from '../engine/terminals.ts'
import { dinHousing } from './din-rail.ts'

/** Terminal blocks above and below, the dark magnet housing between them with the armature's indicator. */
const frame = (indicator: Svg): Svg =>
  solid(0, 0, 114, 160, 3, TONES.light) +
  [17.5, 43, 70.5, 96.5]
    .map(
      (x) =>
        rect(x - 1, 2, 2, 26, 1, { fill: TONES.light.edge, opacity: 0.45 }) +
        rect(x - 1, 132, 2, 26, 1, { fill: TONES.light.edge, opacity: 0.45 }),
    )
    .join('') +
  indicator

const armature: Svg =
  solid(27, 46, 60, 68, 3, TONES.dark) +
  recess(37, 55, 40, 50, 2, '#151B23') +
  solid(41, 59, 32, 42, 1.5, TONES.black) +
  repeat(5, (i) => line(45, 67 + i * 6.5, 69, 67 + i * 6.5, '#5D6A7A', 1.2)) +
  rect(27.8, 49, 58.4, 2.4, 0, { fill: ACCENT })

const industrial = (side: Partial<Record<number, Side>> = {}): Drawing => ({
  body: () => frame(armature),
  terminals: { side: { 1: 'left', 8: 'left', ...side }, size: 7 },
})

/**
 * Markings of the auxiliary block stand in the corners of their clamps: wires leave upwards, downwards and to the sides,
 * and the message has the middle.
 */
const withFrontBlock: Drawing = {
  body: () =>
    frame(
      solid(6, 43, 102, 76, 3, TONES.white) +
        rect(6.8, 79.5, 100.4, 2.4, 0, { fill: ACCENT }) +
        line(6.5, 84, 107.5, 84, INK_SOFT, 0.4),
    ),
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
  body: ({ width, height }) =>
    dinHousing(width, height, 1) +
    solid(19, 36, 32, 34, 2, TONES.dark) +
    recess(25, 42, 20, 9, 1.5) +
    rect(26, 43, 9, 7, 1, { fill: ACCENT }),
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
