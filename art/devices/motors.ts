import type { motors } from '#catalogue/devices/motors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { INK, TONES } from '../engine/paint.ts'
import { circle, disc, group, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'

/** The fan in its dark well. One blade is marked, so that slow turns show too. */
export const fanBlades: Svg =
  circle(29.5, 29.5, 25, { fill: '#18202A' }) +
  repeat(6, (i) =>
    path('M29.5 25C33 17 31 9 24.5 6C20 12 23 20 27.5 26Z', {
      fill: i ? '#C4D0DE' : '#0D7CFF',
      stroke: '#5A6A7D',
      line: 0.6,
      turn: [i * 60, 29.5, 29.5],
    }),
  ) +
  circle(29.5, 29.5, 6, { fill: TONES.metal.fill, stroke: TONES.metal.edge }) +
  rect(27, 28.6, 5, 1.8, 0.9, { fill: INK })

/** The cowl with the fan at rest, which the panel hides behind the one that it turns. */
const cowl: Svg = disc(28.5, 52, 28.5, TONES.steel) + group('translate(-1 22.5)', fanBlades)

const ribs = (from: number, to: number, x1: number, x2: number): Svg =>
  repeat(Math.floor((to - from) / 6) + 1, (i) =>
    line(x1, from + i * 6, x2, from + i * 6, TONES.steel.edge, 1, { opacity: 0.55 }),
  )

const motor = (bottomTerminals: boolean): Drawing => ({
  body: () =>
    (bottomTerminals ? '' : solid(42, 74, 14, 14, 1.5, TONES.steel) + solid(90, 74, 14, 14, 1.5, TONES.steel)) +
    solid(30, 24, 76, 56, 4, TONES.steel) +
    ribs(32, 74, 56, 100) +
    solid(101, 28, 26, 48, 4, TONES.light) +
    cowl +
    solid(49, 0, 78, 26, 2.5, TONES.white) +
    (bottomTerminals ? solid(49, 66, 78, 26, 2.5, TONES.white) : ''),
  terminals: { size: 7.5 },
})

/** Two eccentric weights on the shaft shake the housing. */
const vibrator: Drawing = {
  body: ({ width, height }) =>
    solid(10, 20, 96, 60, 8, TONES.steel) +
    ribs(30, 72, 34, 88) +
    [17, width - 38]
      .map(
        (x) =>
          disc(x, 50, 17, TONES.grey) +
          path(`M${x - 11} 50A11 11 0 0 0 ${x + 11} 50Z`, { fill: INK, opacity: 0.8 }) +
          disc(x, 50, 3.5, TONES.metal),
      )
      .join('') +
    solid(99, 38, 21, 28, 3, TONES.light) +
    solid(8, 0, 104, 25, 2.5, TONES.white) +
    solid(8, height - 25, 104, 25, 2.5, TONES.white),
  terminals: { size: 7.5, side: { 4: 'above' } },
}

export const motorDrawings = {
  ThreePhaseMotorSprite: motor(false),
  SinglePhaseMotorSprite: motor(false),
  TwoSpeedMotorSprite: motor(true),
  AsyncMotorSprite: motor(true),
  VibratingMotorSprite: vibrator,
} satisfies Record<keyof typeof motors, Drawing>
