import type { loads } from '#catalogue/devices/loads.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, AMBER, INK, PAPER, TONES } from '../engine/paint.ts'
import { circle, group, line, path, polar, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import { slot, socket2, socket3, wallPlate } from './household.ts'

const socket = (holes: Svg): Drawing => ({
  body: ({ width, height }) =>
    wallPlate(width, height, 23, height > 110 ? 22 : 4) +
    group(`translate(${width / 2} ${height > 110 ? 57 : 61}) scale(1.3)`, holes),
  terminals: { size: 8 },
})

/** Sockets for three-phase plugs: flat pins round the earth pin. */
const SOCKET_4 = slot(0, -15, 90, 11) + slot(-14, 2, 0, 11) + slot(14, 2, 0, 11) + slot(0, 17, 0, 11)
const SOCKET_5 =
  circle(0, 0, 23, { stroke: '#AEB9C5', line: 1.2 }) +
  repeat(5, (i) => circle(...polar(0, 0, i * 72, 14), i === 0 ? 4.2 : 3.4, { fill: '#27313E' }))

/** The valve block; while energised, air runs from port to port. */
const airBlock = (x: number, width: number, open: boolean): Svg => {
  const middle = x + width / 2
  return (
    solid(x, 32, width, 34, 2, TONES.metal) +
    [middle - 12, middle + 12].map((at) => solid(at - 6, 63, 12, 24, 2, TONES.brass)).join('') +
    solid(middle - 6, 10, 12, 24, 2, TONES.brass) +
    (open
      ? path(`M${middle} 4V26M${middle - 4} 22L${middle} 27L${middle + 4} 22`, {
          stroke: ACCENT,
          line: 2.2,
          cap: 'round',
        }) +
        path(`M${middle + 12} 70V92M${middle + 8} 88L${middle + 12} 93L${middle + 16} 88`, {
          stroke: ACCENT,
          line: 2.2,
          cap: 'round',
        })
      : path(`M${middle - 5} 6H${middle + 5}M${middle + 7} 91H${middle + 17}M${middle - 17} 91H${middle - 7}`, {
          stroke: INK,
          line: 2.2,
          cap: 'round',
        }))
  )
}
const valveCoil = (x: number, width: number, lit: boolean): Svg =>
  solid(x, 16, width, 80, 4, TONES.black) +
  circle(x + width / 2, 22.5, 2.6, { fill: lit ? '#FF5A5F' : '#6E2A2D', stroke: PAPER, line: 0.5 })

const airValve: Drawing = {
  body: (_, image) => airBlock(0, 66, image === 'onImg') + valveCoil(64, 48, image === 'onImg'),
  terminals: { size: 8, ink: PAPER },
}

const doubleAirValve: Drawing = {
  body: ({ width }, image) => {
    const left = image === 'onImg'
    const middle = width / 2
    return (
      airBlock(40, width - 80, left) +
      valveCoil(0, 42, left) +
      valveCoil(width - 42, 42, false) +
      // The spool stays where the last pulse pushed it.
      rect(middle - 24, 36, 48, 6, 3, { fill: '#8795A4' }) +
      rect(left ? middle + 2 : middle - 24, 36, 22, 6, 3, { fill: ACCENT })
    )
  },
  terminals: { size: 8, ink: PAPER },
}

const waterValve: Drawing = {
  body: ({ height }) =>
    solid(0, 54, 56, 20, 2, TONES.brass) +
    [0, 48].map((x) => solid(x, 50, 9, 28, 1.5, TONES.brass)).join('') +
    path('M17 64H38M33 60L38.5 64L33 68', { stroke: '#1E6FBF', line: 2, cap: 'round' }) +
    solid(10, 12, 36, 42, 4, TONES.dark) +
    solid(42, 0, 35, height - 6, 3, TONES.white),
  terminals: { size: 7.5 },
}

const heatingTube: Drawing = {
  body: ({ width }, image) => {
    const on = image === 'onImg'
    const tube = 'M9 24V80C9 96 33 96 33 80V24'
    return (
      (on ? path(tube, { stroke: '#FF7A2F', line: 13, opacity: 0.35, cap: 'round' }) : '') +
      path(tube, { stroke: on ? '#B3261E' : TONES.metal.edge, line: 8 }) +
      path(tube, { stroke: on ? '#FF5A2A' : '#BFC9D4', line: 6 }) +
      path(tube, { stroke: on ? '#FFD08A' : PAPER, line: 1.8, opacity: 0.9 }) +
      solid(0, 0, width, 25, 2.5, TONES.white) +
      solid(2, 24, width - 4, 7, 1.5, TONES.brass)
    )
  },
  terminals: { size: 7.5 },
}

const electronicBallast: Drawing = {
  body: ({ width, height }) =>
    solid(0, 0, width, height, 3, TONES.white) +
    solid(26, 5, 66, height - 10, 3, TONES.steel) +
    text('~', 34, height / 2, { size: 10, fill: PAPER }) +
    rect(30, height - 11, 58, 2, 1, { fill: AMBER }) +
    line(95, height / 2, width - 4, height / 2, '#C3CCD6'),
  terminals: { size: 7.5, ink: INK },
}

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
