import type { motors } from '#catalogue/devices/motors.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { INK, LIGHT, TONES, YELLOW } from '../engine/paint.ts'
import { circle, cylinder, disc, group, path, recess, rect, repeat, ribs, type Svg, solid } from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/** The fan in its dark well. One blade is marked, so that slow turns show too; the fewer, the faster it may seem to turn. */
export const fanBlades: Svg =
  circle(29.5, 29.5, 25, { fill: '#18202A' }) +
  repeat(3, (i) =>
    path('M26 27C20 22 17 15 20 8.5A23 23 0 0 1 42.5 10.5C43 17 39 23 33 26Z', {
      fill: i ? '#C4D0DE' : '#0D7CFF',
      stroke: '#5A6A7D',
      line: 0.6,
      turn: [i * 120, 29.5, 29.5],
    }),
  ) +
  circle(29.5, 29.5, 6, { fill: TONES.metal.fill, stroke: TONES.metal.edge }) +
  rect(27, 28.6, 5, 1.8, 0.9, { fill: INK })

/** The cowl with the fan at rest, which the panel hides behind the one that it turns. */
const cowl: Svg = disc(28.5, 52, 28.5, TONES.steel) + group('translate(-1 22.5)', fanBlades)

/** The ribbed body lies on its side; its end shield stands out a little. */
const housing = (x: number, y: number, width: number, height: number): Svg =>
  rect(x, y, width, height, 3, { fill: TONES.steel.fill, stroke: TONES.steel.edge }) +
  ribs(x + 2, y + 4, width - 4, Math.floor((height - 6) / 4.6), 4.6, TONES.steel) +
  rect(x, y, width, height, 3, { fill: LIGHT.lying, opacity: 0.75 })

const foot = (x: number): Svg => solid(x, 76, 19, 12, 1.5, TONES.steel) + circle(x + 9.5, 83.5, 2, { fill: '#2A3C52' })

const motor = (rating: string, bottomTerminals = false): Drawing => ({
  body: (device) => {
    const earth = device.pins[3]!.y + 5
    return (
      (bottomTerminals ? '' : foot(40) + foot(84)) +
      housing(30, 24, 76, 56) +
      cylinder(101, 21, 11, 61, 2, TONES.steel) +
      (bottomTerminals ? '' : solid(58.5, 62, 41, 11, 1, TONES.metal) + text(rating, 79, 67.4, { size: 4.9 })) +
      solid(101, earth - 9.5, 26, 19, 2.5, TONES.white) +
      cowl +
      terminalBlock(device, 49, 0, 78, 25) +
      (bottomTerminals ? terminalBlock(device, 49, 66.5, 78, 25.5) : '')
    )
  },
  terminals: { size: 7.5 },
})

/** The ends of the housing are cut away: eccentric weights on the shaft hang down, and fly round while it runs. */
const vibrator: Drawing = {
  body: (device: DeviceRecord, image) => {
    const { height } = device
    const weight = (x: number) => {
      const up = image === 'onImg'
      return (
        recess(x, 27, 17, 46, 3, '#131A23') +
        solid(x + 3, up ? 29.5 : 48, 11, 22, 2, TONES.yellow) +
        cylinder(x, 46.5, 17, 7, 0.5, TONES.metal) +
        (up ? path(`M${x + 2} 66q3 5 7 4M${x + 15} 61q-1 6 -5 8`, { stroke: YELLOW, line: 1.3, cap: 'round' }) : '')
      )
    }
    return (
      cylinder(4, 24, 101, 52, 8, TONES.steel) +
      housing(28, 23, 53, 54) +
      weight(8) +
      weight(84) +
      solid(38, 62, 34, 9, 1, TONES.metal) +
      text('3~ 0.37kW', 55, 66.4, { size: 5 }) +
      solid(98, 37, 22, 24, 3, TONES.white) +
      terminalBlock(device, 8, 0, 104, 25) +
      terminalBlock(device, 8, height - 25, 104, 25)
    )
  },
  terminals: { size: 7.5, side: { 4: 'above' } },
}

export const motorDrawings = {
  ThreePhaseMotorSprite: motor('3~ 0.75kW 50Hz'),
  SinglePhaseMotorSprite: motor('1~ 0.75kW 50Hz'),
  TwoSpeedMotorSprite: motor('', true),
  AsyncMotorSprite: motor('', true),
  VibratingMotorSprite: vibrator,
} satisfies Record<keyof typeof motors, Drawing>
