/*
 * Draws push buttons, emergency stop, selectors, button stations and limit switches in each of
 * their positions. The image name passed to a body picks the position, so the names used here have
 * to match those the catalogue gives its devices. Push buttons, emergency stop and selectors share
 * the contact block and the terminal style; stations and limit switches have their own. Fragments
 * are painted in the order they are joined, and several parts rely on being covered by the next.
 */
import type { buttons } from '#catalogue/devices/buttons.ts'
import type { Drawing } from '../engine/drawing.ts'
import { INK, INK_SOFT, LIGHT, TONES, type Tone, YELLOW } from '../engine/paint.ts'
import {
  circle,
  cylinder,
  disc,
  groove,
  group,
  hexNut,
  line,
  path,
  rect,
  repeat,
  type Svg,
  screw,
  solid,
} from '../engine/svg.ts'
import type { TerminalStyle } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/** Buttons are seen from the side: contact block behind the panel, cap in front of it, so its travel shows. */
/** The palette places them turned to the left, so that the cap looks up; then the markings read upright. */
const CONTACTS: TerminalStyle = {
  turn: 90,
  size: 6.4,
  stacked: true,
  gap: 6.6,
  // Markings go towards the middle of the block: a terminal at y 10 gets its marking below, one at
  // y 40 above. Exactly 20 counts as the lower half.
  each: (_, { y }) => ({ side: y < 20 ? 'below' : 'above' }),
}
/**
 * The stem at x 33 is drawn before the block, which hides its first unit. Only the height varies;
 * the grooves cut the face into four equal fields at any height.
 */
const contactBlock = (height: number): Svg =>
  cylinder(33, 11, 14, height - 22, 1, TONES.grey) +
  solid(0, 0, 34, height, 2.5, TONES.white) +
  groove(1, height / 2, 33, height / 2) +
  groove(17, 1, 17, height - 1)

/**
 * This has to be drawn after the cap: the bezel reaches to x 56, while a pressed cap begins at 52
 * and a released one's neck does too, so the bezel hides the rear 4 of either.
 */
const panelAndBezel = (height: number): Svg =>
  rect(44, 0.5, 3.4, height - 1, 0.5, { fill: TONES.grey.fill, stroke: TONES.grey.edge, line: 0.6 }) +
  cylinder(47, 6, 9, height - 12, 2, TONES.metal)

/** Released, the cap stands on its neck well in front of the bezel; pressed, it lies against it. */
const pushButton = (cap: Tone): Drawing => ({
  body: ({ height }, image) => {
    const isDown = image === 'downImg'
    // Both pairs are 19 apart, so the cap keeps its length and just moves by 10. The neck ends at
    // 65, 3 inside the released cap, which leaves no gap between them.
    const [from, to] = isDown ? [52, 71] : [62, 81]
    return (
      contactBlock(height) +
      (isDown ? '' : cylinder(52, 13, 13, height - 26, 0, TONES.dark)) +
      cylinder(from, 9.5, to - from, height - 19, 4, cap) +
      rect(to - 3.4, 12, 1.4, height - 24, 0.7, { fill: '#FFFFFF', opacity: 0.35 }) +
      panelAndBezel(height)
    )
  },
  terminals: CONTACTS,
})

/** A mushroom head that stays in when hit, on its yellow collar. */
const emergencyStop: Drawing = {
  body: ({ height }, image) => {
    // The head is shifted by the travel and the stem shortened by it, so the stem ends 4 inside
    // the head either way: at 72 against 68 released, at 64 against 60 when hit. The head's
    // outline has fixed heights around y 25.5 and lines up with the other parts when the block is
    // 51 high.
    const travel = image === 'downImg' ? 8 : 0
    return (
      contactBlock(height) +
      cylinder(50, 15, 22 - travel, height - 30, 1, TONES.metal) +
      group(
        `translate(${-travel} 0)`,
        path('M68 2.5H73C81 6 84 14 84 25.5S81 45 73 48.5H68Z', { fill: TONES.red.fill, stroke: TONES.red.edge }),
        path('M68 2.5H73C81 6 84 14 84 25.5S81 45 73 48.5H68Z', { fill: LIGHT.lying, opacity: 0.8 }),
      ) +
      panelAndBezel(height) +
      rect(47.5, 4, 5, height - 8, 1.5, { fill: YELLOW, stroke: '#A87400' })
    )
  },
  terminals: CONTACTS,
}

/** Selectors are seen from the front: the knob points to its position. */
const selector = (angles: Record<string, number>): Drawing => ({
  body: ({ height }, image) => {
    const [x, y] = [67, height / 2]
    // Angles count clockwise from the top, as in the SVG rotation of the knob below, so dots and
    // pointer agree: -45 at radius 22.3 lies about 15.8 left of the centre and 15.8 above it.
    const at = (angle: number, radius: number): [number, number] => [
      x + Math.sin((angle * Math.PI) / 180) * radius,
      y - Math.cos((angle * Math.PI) / 180) * radius,
    ]
    // The knob is drawn pointing up and then turned about its centre. Its angle is looked up by
    // image name, so each image of the device needs an entry in angles; the same name also picks
    // the larger blue dot.
    return (
      contactBlock(height) +
      solid(41.5, 0, 51, height, 4, TONES.light) +
      disc(x, y, 19, TONES.metal) +
      Object.entries(angles)
        .map(([name, angle]) =>
          circle(...at(angle, 22.3), name === image ? 2 : 1.4, { fill: name === image ? '#0D7CFF' : INK_SOFT }),
        )
        .join('') +
      disc(x, y, 15.5, TONES.black) +
      group(
        `rotate(${angles[image]} ${x} ${y})`,
        solid(x - 4.5, y - 15.5, 9, 31, 2.5, TONES.dark),
        line(x, y - 13, x, y - 4, '#FFFFFF', 2),
      )
    )
  },
  terminals: CONTACTS,
})

/** A station's cover with one button for each row of terminals. */
const station = (caps: readonly [string, Tone, number][]): Drawing => ({
  body: ({ width, height }, image) => {
    // These are the buttons held down in each image. An image that isn't listed, such as the one
    // at rest, leaves all of them up.
    const pressed: Record<string, readonly string[]> = {
      onImg: ['up', 'mid', 'down'],
      upOnImg: ['up'],
      midOnImg: ['mid'],
      downOnImg: ['down'],
      topMidOnImg: ['up', 'mid'],
      downMidOnImg: ['mid', 'down'],
      topDownOnImg: ['up', 'down'],
    }
    return (
      solid(0, 0, 55, height, 3, TONES.white) +
      solid(55, 0, width - 55, height, 5, TONES.grey) +
      [8, height - 8].map((y) => repeat(2, (i) => screw(62 + i * (width - 69), y, 2.4, TONES.metal))).join('') +
      caps
        .map(([name, tone, y]) => {
          // A pressed cap is drawn smaller (13 instead of 16), 2.5 lower and under a dark veil; a
          // released one gets a gloss arc instead.
          const down = pressed[image]?.includes(name)
          // The caps are centred on the cover, which begins at x 55: a width of 139 puts them at
          // 97.
          const x = (55 + width) / 2
          return (
            disc(x, y, 20, TONES.metal) +
            circle(x, y, 16.5, { fill: INK, opacity: 0.8 }) +
            disc(x, y + (down ? 1 : -1.5), down ? 13 : 16, tone) +
            (down
              ? circle(x, y + 1, 13, { fill: INK, opacity: 0.28 })
              : path(`M${x - 10} ${y - 6}A12 12 0 0 1 ${x + 2} ${y - 12.5}`, {
                  stroke: '#FFFFFF',
                  line: 2,
                  opacity: 0.55,
                  cap: 'round',
                }))
          )
        })
        .join('')
    )
  },
  terminals: { size: 7, turn: 90, each: (_, { x }) => ({ side: x > 30 ? 'left' : 'right' }) },
})

/** The roller lever stands upright until something pushes it aside. The cast body has its gland at the side. */
const limitSwitch: Drawing = {
  // The lever turns about (37, 34), the centre of the disc on the head, and is drawn first so that
  // the head hides its lower end. Moving the head means moving that pivot too. The body likewise
  // covers the inner edge of the gland's nut.
  body: (_, image) =>
    group(
      `rotate(${image === 'onImg' ? 36 : 0} 37 34)`,
      solid(33.5, 8, 7, 28, 3, TONES.metal),
      disc(37, 8, 7.5, TONES.black),
      screw(37, 8, 2.4, TONES.metal),
    ) +
    solid(19, 25, 36, 23, 3, TONES.cast) +
    disc(37, 34, 7, TONES.metal) +
    screw(37, 34, 3, TONES.metal) +
    [23, 51].map((x) => screw(x, 43, 1.7, TONES.metal)).join('') +
    cylinder(1, 78, 7, 11, 1.5, TONES.black) +
    hexNut(6, 75.5, 8, 16, TONES.brass) +
    solid(12, 45, 49, 70, 3, TONES.cast) +
    solid(15, 48.5, 43.5, 65, 2, TONES.white) +
    [19, 55].map((x) => screw(x, 84, 2.1, TONES.metal)).join('') +
    text('AC-15', 37, 80.5, { size: 6 }) +
    text('220V 3A', 37, 88, { size: 5.6, fill: INK_SOFT }),
  terminals: { size: 6.6, side: { 1: 'below', 2: 'below', 3: 'above', 4: 'above' } },
}

/**
 * One drawing for each colour, shared by the entries below that look alike.
 */
const capOf = {
  green: pushButton(TONES.green),
  red: pushButton(TONES.red),
  black: pushButton(TONES.black),
  blue: pushButton(TONES.blue),
  white: pushButton(TONES.white),
  yellow: pushButton(TONES.yellow),
}

/**
 * The keys given to selector are image names: the two-position switch has no offImg and therefore
 * no dot in the middle.
 */
export const buttonDrawings = {
  SelfLockSwitchGreenSprite: capOf.green,
  SelfLockSwitchRedSprite: capOf.red,
  SelfLockSwitchBlackSprite: capOf.black,
  SelfLockSwitchBlueSprite: capOf.blue,
  SelfLockSwitchWhiteSprite: capOf.white,
  SelfLockSwitchYellowSprite: capOf.yellow,
  SelfLockSwitchTwoNoSprite: capOf.green,
  SelfLockSwitchTwoNcSprite: capOf.red,
  StopSwitchSprite: emergencyStop,
  ComplexSwitchGreenSprite: capOf.green,
  ComplexSwitchRedSprite: capOf.red,
  ComplexSwitchBlackSprite: capOf.black,
  ComplexSwitchBlueSprite: capOf.blue,
  ComplexSwitchWhiteSprite: capOf.white,
  ComplexSwitchYellowSprite: capOf.yellow,
  ComplexSwitchTwoNoSprite: capOf.green,
  ComplexSwitchTwoNcSprite: capOf.red,
  RotarySwitch2Sprite: selector({ upImg: -45, downImg: 45 }),
  RotarySwitchSprite: selector({ upImg: -45, offImg: 0, downImg: 45 }),
  LimitSwitchSprite: limitSwitch,
  LimitCompSwitchSprite: limitSwitch,
  TwoSwitchSprite: station([
    ['up', TONES.green, 38],
    ['down', TONES.red, 111],
  ]),
  ThreeSwitchSprite: station([
    ['up', TONES.green, 37],
    ['mid', TONES.black, 110],
    ['down', TONES.red, 183],
  ]),
} satisfies Record<keyof typeof buttons, Drawing>
