/*
 * Draws wall switches, a key card holder and a foot pedal, each in the state that the image name
 * asks for. `wallSwitch` builds the plain plates for any number of gangs from a table of image
 * names, while the other drawings compare the name themselves. A name that the table lacks is no
 * error: every rocker is then drawn released, which is how the off picture comes about.
 */
import type { switches } from '#catalogue/devices/switches.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import { group, line, path, recess, rect, repeat, solid } from '../engine/svg.ts'
import { rocker, socket2, socket3, wallPlate } from './household.ts'

/** Gangs side by side; `on` tells for each image which of them are pressed. */
const wallSwitch = (gangs: number, on: Record<string, readonly number[]>, top = 22, bottom = 22): Drawing => ({
  body: ({ width, height }, image) => {
    const gap = 5
    const room = width - 16
    // What remains after a margin of 8 at both sides and the gaps is shared equally: a width of 86
    // gives two gangs 32.5 each, three gangs 20 each.
    const each = (room - gap * (gangs - 1)) / gangs
    return (
      wallPlate(width, height, top, bottom) +
      repeat(gangs, (i) =>
        rocker(8 + i * (each + gap), top + 9, each, height - top - bottom - 18, !!on[image]?.includes(i)),
      )
    )
  },
  terminals: { each: (_, { y }) => ({ side: y < 20 ? 'below' : 'above' }) },
})

const switchWithSocket: Drawing = {
  body: ({ width, height }, image) =>
    wallPlate(width, height, 21, 21) +
    socket2(26, 33) +
    socket3(26, 60) +
    line(51, 26, 51, height - 26, '#C3CCD6') +
    rocker(57, 29, 25, height - 58, image === 'onImg'),
}

/** The key card stands in its slot while the room has power. */
const keyCard: Drawing = {
  // The card goes between the slot and the front lip. The lip starts at y = 43 and covers the
  // card's lower edge, so the card seems to stand in the slot.
  body: ({ width, height }, image) =>
    solid(4, 70, width - 8, height - 70, 3, TONES.light) +
    solid(0, 14, width, 66, 5, TONES.white) +
    recess(13, 40, width - 26, 6, 1.5) +
    (image === 'onImg'
      ? solid(16, 0.5, width - 32, 43, 3, TONES.blue) +
        rect(21, 7, 12, 8, 1.5, { fill: '#FFD24A' }) +
        line(21, 21, width - 21, 21, PAPER, 1.6) +
        line(21, 26, width - 30, 26, PAPER, 1.6, { opacity: 0.7 })
      : '') +
    solid(8, 43, width - 16, 30, 3, TONES.light) +
    path(`M${width / 2 - 6} 54L${width / 2} 60L${width / 2 + 6} 54`, {
      stroke: image === 'onImg' ? ACCENT : INK_SOFT,
      line: 2,
      cap: 'round',
    }),
}

/** Seen from the side: the pedal stands up by its spring and lies flat under the foot. */
const pedal: Drawing = {
  // Here `upImg` is the name that counts, and any other shows the pedal flat without its spring. A
  // negative angle lifts the right end about (40, 37): at x = 120 by about 18 units. The hinge is
  // drawn last, over the pedal's end.
  body: ({ width, height }, image) =>
    solid(0, 0, 34, height, 3, TONES.light) +
    solid(28, 42, width - 28, height - 42, 3, TONES.white) +
    (image === 'upImg' ? path('M92 42L96 36L88 31L96 26L90 22', { stroke: INK_SOFT, line: 1.6 }) : '') +
    group(
      `rotate(${image === 'upImg' ? -13 : 0} 40 37)`,
      solid(36, 31, width - 40, 10, 3, TONES.blue),
      repeat(9, (i) => line(48 + i * 8, 32.2, 48 + i * 8, 35, INK, 1.2, { opacity: 0.5 })),
    ) +
    rect(35, 33, 9, 9, 4.5, { fill: TONES.metal.fill, stroke: TONES.metal.edge }),
  terminals: { size: 8 },
}

/**
 * In `DpmtSwitchSprite`, `terminals` must follow the spread. It replaces the whole style of
 * `wallSwitch`, so the rule that picks a side by the pin's y doesn't apply there.
 */
export const switchDrawings = {
  OnOffSprite: wallSwitch(1, { onImg: [0] }),
  SpstSwitchSprite: wallSwitch(1, { onImg: [0] }),
  SpmtSwitchSprite: wallSwitch(1, { onImg: [0] }),
  ReceptacleSpstSwitchSprite: switchWithSocket,
  ReceptacleSpdcSwitchSprite: switchWithSocket,
  DpdtSwitchSprite: wallSwitch(2, { onImg: [0, 1], leftOnImg: [0], rightOnImg: [1] }),
  DpmtSwitchSprite: {
    ...wallSwitch(2, { onImg: [0, 1], leftOnImg: [0], rightOnImg: [1] }),
    terminals: { side: { 2: 'above' } },
  },
  TpdtSwitchSprite: wallSwitch(3, {
    onImg: [0, 1, 2],
    leftOnImg: [0],
    midOnImg: [1],
    rightOnImg: [2],
    leftMidOnImg: [0, 1],
    leftRightOnImg: [0, 2],
    midRightOnImg: [1, 2],
  }),
  CardSwitchSprite: keyCard,
  FootSwitchOpenSprite: pedal,
  FootSwitchCloseSprite: pedal,
} satisfies Record<keyof typeof switches, Drawing>
