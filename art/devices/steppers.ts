/*
 * Draws a stepper driver, its motor and a linear slide as SVG strings, and beside them the loose
 * pictures that move on top of these bodies. A `body` gets the device record and joins its shapes
 * with `+`, so whatever comes later in the chain lies over what came before; `drawDevice` then
 * puts the terminals on top. Many coordinates are fixed numbers and only some edges follow the
 * record's width and height, so a new size in the record calls for a look at both. The thread is
 * shared: the slide draws it in place, and it is also exported as a picture of its own.
 */
import type { steppers } from '#catalogue/devices/steppers.ts'
import type { Drawing, Picture } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, LIGHT, TONES } from '../engine/paint.ts'
import { circle, cylinder, disc, group, line, path, rect, repeat, type Svg, screw, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/**
 * The motor's flange and the picture of the carriage share this, so a change of size or tone shows
 * in both.
 */
const bolt = (x: number, y: number): Svg => screw(x, y, 3.4, TONES.metal)

/** A flat amplifier with cooling fins at its back; the connector runs along its right edge. */
const driver: Drawing = {
  body: ({ width, height }) =>
    repeat(13, (i) => solid(0, 6 + i * 16.6, 16, 13, 1, TONES.steel)) +
    solid(10, 0, width - 10, height, 3, TONES.steel) +
    solid(24, 20.5, 121, height - 25, 2, TONES.white) +
    rect(88, 0.8, 58, 19, 1, { fill: '#FFFFFF' }) +
    text('RUN', 107, 25.4, { size: 6 }) +
    text('ALM', 125, 25.4, { size: 6 }) +
    rect(24.8, 54, 76, 2.4, 0, { fill: ACCENT }) +
    text('步进驱动器', 30, 72, { size: 11, align: 'left' }) +
    text('两相混合式', 30, 87, { size: 8, align: 'left', fill: INK_SOFT }) +
    text('DC 24V', 30, 100, { size: 8, align: 'left', fill: INK_SOFT }) +
    ['使能', '方向', '脉冲', '绕组 B', '绕组 A', '电源']
      .map((name, i) => {
        // The index is taken before `slice(2)` drops the first two names, so 脉冲 keeps i = 2 and
        // stands at 38 + 2 × 32.9 = 103.8. Slicing before the map would move the four labels up by
        // 65.8.
        const y = 38 + i * 32.9
        return (
          path(`M120 ${y - 12}H117V${y + 12}H120`, { stroke: INK_SOFT, line: 0.8 }) +
          text(name, 114, y, { size: 7, align: 'right', fill: INK_SOFT })
        )
      })
      .slice(2)
      .join('') +
    solid(144.6, 20.5, 17.5, height - 25, 2, TONES.green),
  // The first marking stands beside the alarm lamp.
  terminals: { side: 'left', gap: 6.6, each: (number) => ({ size: number === 1 ? 6 : 7 }) },
}

/** Seen from the shaft: square flange, four bolts, the round end shield. */
const motor: Drawing = {
  // The twelve ticks are one line turned about the shaft in steps of 30 degrees. They lie 26 to
  // 29.5 from the centre (55, 60), between the engraved circle of 25 and the rim of the disc at
  // 33.
  body: ({ width, height }) =>
    solid(8, 3, 94, 88, 9, TONES.black) +
    disc(55, 60, 33, TONES.metal) +
    circle(55, 60, 25, { stroke: TONES.metal.edge, line: 0.6 }) +
    disc(55, 60, 6.5, TONES.steel) +
    repeat(12, (i) => line(55, 30.5, 55, 34, INK_SOFT, 1, { turn: [30 * i, 55, 60] })) +
    [20, 90].map((x) => bolt(x, 14) + bolt(x, 81)).join('') +
    rect(5, 93.4, 100, 13.4, 2, { fill: '#FFFFFF', stroke: TONES.light.edge }) +
    solid(4, 108, width - 8, height - 108.5, 3, TONES.white),
  terminals: { size: 7, side: 'right', gap: 6.4 },
}

/** One tile of an endless thread. */
const thread: Svg =
  rect(0, 0.5, 250, 10, 0, { fill: TONES.metal.fill }) +
  rect(0, 0.5, 250, 10, 0, { fill: LIGHT.lying }) +
  repeat(93, (i) => line(i * 2.75 - 2, 10.5, i * 2.75 + 0.5, 0.5, '#5B6878', 0.9, { cap: 'butt' }))

/**
 * `ruler` and `SENSORS` are declared further down. That works because `body` runs only when a
 * device is drawn; reading them while this object is built would throw.
 */
const slide: Drawing = {
  // The end block at x = 344 has to follow the thread, as it covers the last slanted strokes,
  // which run past the tile's 250 units.
  body: ({ width }) =>
    solid(0, 32, 88, 66, 4, TONES.black) +
    repeat(6, (i) => line(12 + i * 11, 36, 12 + i * 11, 85, '#5D6A7A', 1)) +
    solid(84, 24, 10, 66, 1.5, TONES.metal) +
    solid(90, 22, width - 100, 76, 2, TONES.light) +
    cylinder(94, 28, 250, 7, 1, TONES.metal) +
    rect(94, 38.5, 250, 12, 1, { fill: '#2A3442' }) +
    group('translate(94 39)', thread) +
    cylinder(94, 54, 250, 7, 1, TONES.metal) +
    ruler +
    solid(344, 24, 26, 66, 2, TONES.metal) +
    solid(width - 30, 30, 30, 54, 3, TONES.grey) +
    rect(0.6, 0.6, 68, 31, 2, { fill: '#FFFFFF', stroke: TONES.light.edge }) +
    SENSORS.map((x) => solid(x, 0.5, 60, 23, 2, TONES.white)).join('') +
    text('左限', 120, 90.5, { size: 7, align: 'left' }) +
    text('原点', 247, 90.5, { size: 7, align: 'left' }) +
    text('右限', 337, 90.5, { size: 7, align: 'right' }) +
    solid(0.5, 99, 83, 14.5, 2, TONES.white),
  terminals: {
    size: 6.4,
    each: (number) => (number > 4 ? { side: 'below', gap: 6.3 } : { side: 'above', gap: 8.6, ink: '#FFFFFF' }),
  },
}

/** Millimetres from the home position, in the scale of the carriage's travel: 230 units for 210 mm. */
const ruler: Svg = repeat(22, (i) => {
  // Marks go from -110 to 100. Each multiple of 50 leaves no remainder, also below zero, and gets
  // the longer line and its number.
  const mm = i * 10 - 110
  // For example, 0 mm lies at 106.25 + 110 × 230 / 210 ≈ 226.7, and the last mark, 100 mm, at
  // 336.25.
  const x = 106.25 + ((mm + 110) * 230) / 210
  return line(x, 63, x, mm % 50 ? 66 : 69, INK, 0.7) + (mm % 50 ? '' : text(`${mm}`, x, 74, { size: 6 }))
})

/** Left ends of the three sensors' terminals. */
const SENSORS = [82.5, 197, 302]

/**
 * The keys must match the type names of the catalogue: a missing or surplus one fails the type
 * check.
 */
export const stepperDrawings = {
  StepperDriverSprite: driver,
  StepperMotorSprite: motor,
  StepperSlideSprite: slide,
} satisfies Record<keyof typeof steppers, Drawing>

/** Pictures of what the panel moves on top of these bodies. */
export const stepperParts: Readonly<Record<string, Picture>> = {
  'sprite/stepper-motor-1.png': {
    width: 14,
    height: 38,
    content:
      solid(3, 8, 8, 30, 2, TONES.blue) +
      path('M7 0.5L12.5 9H1.5Z', { fill: ACCENT, stroke: TONES.blue.edge, line: 0.8 }),
  },
  'sprite/stepper-slide-1.png': {
    width: 32.5,
    height: 74,
    content:
      solid(0, 0, 32.5, 74, 3, TONES.blue) +
      [6, 26.5].map((x) => bolt(x, 8) + bolt(x, 52)).join('') +
      path('M16.25 57L12.5 65H20Z', { fill: '#FFFFFF' }),
  },
  'sprite/stepper-slide-2.png': {
    width: 250,
    height: 11,
    content: thread,
  },
}
