/*
 * Draws sockets, solenoid valves, a heating tube and a ballast as SVG strings. The sockets share
 * one builder that takes only the pattern of holes, and the two air valves are put together from
 * the same block and coil. Valves and heater that show their state compare the image name with
 * 'onImg' and treat any other name as off; the remaining drawings ignore it. Painting order
 * matters throughout, because parts overlap to hide each other's ends.
 */
import type { loads } from '#catalogue/devices/loads.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GLASS, INK, INK_SOFT, PAPER, TONES } from '../engine/paint.ts'
import {
  circle,
  cylinder,
  drum,
  groove,
  group,
  hexNut,
  led,
  line,
  path,
  polar,
  recess,
  rect,
  repeat,
  type Svg,
  screw,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'
import { slot, socket2, socket3, socketWell, wallPlate } from './household.ts'

/**
 * `holes` must be drawn round the origin (0, 0), as the group scales it by 1.3 and then moves it
 * to the middle of the well. A hole 10 from the origin thus ends up 13 from the centre.
 */
const socket = (holes: Svg): Drawing => ({
  // Devices taller than 110 keep a strip of 22 free below the plate and have their well at 57; the
  // others get 4 and 61. Well and holes work out the same centre separately, so both conditions
  // must change together.
  body: ({ width, height }) =>
    wallPlate(width, height, 23, height > 110 ? 22 : 4) +
    socketWell(width / 2, height > 110 ? 57 : 61) +
    group(`translate(${width / 2} ${height > 110 ? 57 : 61}) scale(1.3)`, holes),
  terminals: { size: 8 },
})

/** Sockets for three-phase plugs: flat pins round the earth pin. */
const SOCKET_4 = slot(0, -15, 90, 11) + slot(-14, 2, 0, 11) + slot(14, 2, 0, 11) + slot(0, 17, 0, 11)
/**
 * Five holes 72° apart, the first one larger. Enlarged by the socket's scale, their circle of 14
 * becomes 18.2, which leaves even the large hole inside the well of radius 29.
 */
const SOCKET_5 = repeat(5, (i) => circle(...polar(0, 0, i * 72, 14), i === 0 ? 4.2 : 3.4, { fill: '#27313E' }))

/** A threaded port that stands out of a block, its thread seen from the side. */
const port = (x: number, y: number, height: number): Svg =>
  drum(x - 6, y, 12, height, 1, TONES.brass) +
  repeat(Math.floor((height - 4) / 2.6), (i) =>
    line(x - 5.4, y + 2.6 + i * 2.6, x + 5.4, y + 2 + i * 2.6, '#6B4E14', 0.7),
  )

/** A flat aluminium block; while energised, air runs from port to port. */
const airBlock = (x: number, width: number, open: boolean): Svg => {
  const middle = x + width / 2
  // Each arrow is stroked twice, broad and pale and then narrow and coloured, which leaves a pale
  // edge of 1.1 on both sides. The head is set 5 above `to`, so this suits arrows that point down,
  // with `to` greater than `from`.
  const arrow = (at: number, from: number, to: number) =>
    [PAPER, ACCENT]
      .map((stroke, i) =>
        path(`M${at} ${from}V${to}M${at - 4} ${to - 5}L${at} ${to}L${at + 4} ${to - 5}`, {
          stroke,
          line: i ? 2.4 : 4.6,
          cap: 'round',
        }),
      )
      .join('')
  // Ports come before the block, which covers 2 of their inner ends: the top port runs to 33 and
  // the block starts at 31. When open, arrows lead in at the top and out at the lower right; when
  // closed, a bar stands across each of the three ports.
  return (
    [middle - 12, middle + 12].map((at) => port(at, 64, 21)).join('') +
    port(middle, 12, 21) +
    solid(x, 31, width, 35, 2, TONES.metal) +
    groove(x + 3, 37, x + width - 3, 37) +
    groove(x + 3, 60, x + width - 3, 60) +
    [x + 7, x + width - 7].map((at) => screw(at, 48.5, 2.8, TONES.metal)).join('') +
    (open
      ? arrow(middle, 4, 27) + arrow(middle + 12, 70, 93)
      : path(`M${middle - 6} 7H${middle + 6}M${middle + 6} 90H${middle + 18}M${middle - 18} 90H${middle - 6}`, {
          stroke: INK,
          line: 2.6,
          cap: 'round',
        }))
  )
}

/** A square coil with its terminals under the cap, and the lamp that burns while it is fed. */
const valveCoil = (x: number, width: number, lit: boolean): Svg =>
  solid(x, 15, width, 80, 3, TONES.black) +
  solid(x + 2.5, 17.5, width - 5, 9, 1.5, TONES.dark) +
  led(x + width / 2 - 6, 22, 2.4, '#FF5A5F', lit)

const airValve: Drawing = {
  // The coil starts at 64 and the block ends at 66, so the two overlap and show no gap. The coil
  // is painted last and lies on top.
  body: (_, image) => airBlock(0, 66, image === 'onImg') + valveCoil(64, 48, image === 'onImg'),
  terminals: { size: 8, ink: PAPER },
}

const doubleAirValve: Drawing = {
  body: ({ width }, image) => {
    // One flag steers the air path, the left coil's lamp and the spool, so they can't disagree.
    // For 'onImg' the spool lies from 2 to 24 right of the middle, otherwise just as far to the
    // left, within its recess of 48.
    const left = image === 'onImg'
    const middle = width / 2
    return (
      airBlock(40, width - 80, left) +
      valveCoil(0, 42, left) +
      valveCoil(width - 42, 42, false) +
      // The spool stays where the last pulse pushed it.
      recess(middle - 24, 39, 48, 7, 3, '#5F6D7D') +
      cylinder(left ? middle + 2 : middle - 24, 39, 22, 7, 3, TONES.blue)
    )
  },
  terminals: { size: 8, ink: PAPER },
}

/** A brass body with hexagonal ends and the coil upright on it. */
const waterValve: Drawing = {
  // Everything has fixed coordinates except what the terminal block takes from the device. The
  // coil goes over the body and the metal cap, whose lower ends it hides.
  body: (device) =>
    cylinder(8, 55, 38, 19, 3, TONES.brass) +
    drum(16, 49, 22, 29, 5, TONES.brass) +
    hexNut(0, 52, 11, 25, TONES.brass) +
    hexNut(43, 52, 11, 25, TONES.brass) +
    path('M19 66H34M30 62.5L34.5 66L30 69.5', { stroke: '#5E4410', line: 1.8, cap: 'round' }) +
    drum(21, 2, 12, 10, 2, TONES.metal) +
    solid(10, 8, 34, 41, 3, TONES.black) +
    rect(12.5, 10.5, 4, 34, 1, { fill: TONES.metal.fill }) +
    terminalBlock(device, 47, 0, 30, 74),
  terminals: { size: 7.5 },
}

const heatingTube: Drawing = {
  body: (device, image) => {
    const { width } = device
    const on = image === 'onImg'
    // One path serves for every layer. Stroked at 8.4 and then 5.8, it gets an edge of 1.3 on each
    // side, and the line of 2 makes the shine; the glow of 14 must lie beneath them all. The legs
    // stand at 9 and 33 whatever the width, while nut and terminals follow `width`.
    const tube = 'M9 24V80C9 96 33 96 33 80V24'
    return (
      (on ? path(tube, { stroke: '#FF7A2F', line: 14, opacity: 0.35, cap: 'round' }) : '') +
      path(tube, { stroke: on ? '#A3200F' : '#5F6D7D', line: 8.4 }) +
      path(tube, { stroke: on ? '#FF4B1F' : '#B9C4CF', line: 5.8 }) +
      path(tube, { stroke: on ? '#FFD08A' : PAPER, line: 2, opacity: 0.9 }) +
      hexNut(1, 23, width - 2, 10, TONES.brass, true) +
      terminalBlock(device, 0, 0, width, 25)
    )
  },
  terminals: { size: 7.5 },
}

/** On its lid stands how the tube is wired. */
const electronicBallast: Drawing = {
  // The plates and grooves follow the device's size, but the print and the wiring diagram have
  // fixed coordinates inside the white field from 24 to 100.
  body: ({ width, height }) =>
    solid(0, 0, width, height, 3, TONES.light) +
    solid(24, 0.5, 76, height - 1, 1.5, TONES.white) +
    text('电子镇流器', 62, 9, { size: 8 }) +
    text('T8 36W 220V 50Hz', 62, 18, { size: 5.6, fill: INK_SOFT }) +
    rect(40, 31, 42, 9, 4, { fill: GLASS, stroke: INK, line: 0.9 }) +
    path('M96 24H34V33H45M34 38H45M34 38V47H96M88 24V33H77M88 47V38H77', { stroke: INK, line: 0.9 }) +
    text('1 2', 93, 27.8, { size: 4.6, fill: INK_SOFT }) +
    text('3 4', 93, 43.4, { size: 4.6, fill: INK_SOFT }) +
    text('L N', 30, 53, { size: 5, fill: INK_SOFT }) +
    groove(100.8, 1, 100.8, height - 1) +
    groove(101, height / 2, width - 1, height / 2) +
    groove(1, height / 2, 23, height / 2),
  terminals: { size: 7.5, ink: INK },
}

/**
 * The first socket combines two patterns in one well: its two-pin holes sit 16 above the centre
 * and its three-pin holes 9 below, or 20.8 and 11.7 after scaling.
 */
export const loadDrawings = {
  ReceptacleSprite: socket(socket2(0, -16) + socket3(0, 9)),
  Receptacle3Sprite: socket(socket3(0, 0)),
  Receptacle4Sprite: socket(SOCKET_4),
  Receptacle5Sprite: socket(SOCKET_5),
  SolenoidValveSprite: airValve,
  SolenoidValve2Sprite: doubleAirValve,
  SolenoidWaterValveSprite: waterValve,
  HeatingTubeSprite: heatingTube,
  ElectronicBallastSprite: electronicBallast,
} satisfies Record<keyof typeof loads, Drawing>
