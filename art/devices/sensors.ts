import type { sensors } from '#catalogue/devices/sensors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, AMBER, GREEN, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import { circle, disc, line, path, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

const isOn = (image: string) => image === 'on' || image === 'onImg'

/** Field lines that end in the metal target, which only stands there while the sensor sees it. */
const proximity = (cable: number): Drawing => ({
  body: ({ width, height }, image) => {
    const y = height > 70 ? 36 : 24
    const left = cable + 12
    const face = width - 22
    return (
      solid(0, 0, cable + 8, height, 3, TONES.white) +
      solid(left - 6, y - 5, 10, 10, 2, TONES.black) +
      solid(left, y - 12, face - left - 9, 24, 2, TONES.metal) +
      repeat(Math.floor((face - left - 30) / 4), (i) =>
        line(left + 16 + i * 4, y - 11.5, left + 14 + i * 4, y + 11.5, TONES.metal.edge, 0.8),
      ) +
      solid(left + 22, y - 15, 7, 30, 1.5, TONES.brass) +
      solid(face - 11, y - 11, 10, 22, 2, TONES.blue) +
      circle(left + 8, y, 2.8, { fill: isOn(image) ? AMBER : '#6B7786', stroke: INK_SOFT, line: 0.6 }) +
      (isOn(image)
        ? [4, 8]
            .map((d) =>
              path(`M${face + d - 2} ${y - d - 2}Q${face + d + 3} ${y} ${face + d - 2} ${y + d + 2}`, {
                stroke: ACCENT,
                line: 1.4,
              }),
            )
            .join('') + solid(width - 8, y - 16, 8, 32, 1, TONES.steel)
        : '')
    )
  },
  terminals: { side: 'right', size: 6.6, gap: 6.4 },
})

/** The beam leaves to the left and comes back from what stands there. */
const photoelectric: Drawing = {
  body: ({ width, height }, image) => {
    const on = isOn(image)
    return (
      (on ? solid(0, 6, 8, 36, 1.5, TONES.steel) : '') +
      [18, 29]
        .map((y) => line(on ? 9 : 2, y, 38, y, on ? RED : '#B7C1CC', 1.3, { dash: on ? undefined : '2 3' }))
        .join('') +
      (on ? path('M14 15L9.5 18L14 21M33 26L37.5 29L33 32', { stroke: RED, line: 1.2 }) : '') +
      solid(38, 4, 50, 39, 4, TONES.black) +
      rect(39, 12, 5, 23, 1.5, { fill: RED, opacity: 0.85 }) +
      circle(56, 12, 3, { fill: on ? AMBER : '#56637A' }) +
      circle(68, 12, 3, { fill: on ? GREEN : '#56637A' }) +
      disc(62, 29, 7, TONES.yellow) +
      line(58, 29, 66, 29, INK, 1.5) +
      solid(width - 37, 0, 37, height, 3, TONES.white)
    )
  },
  // The caption runs up to the lowest clamp.
  terminals: { size: 6.6, gap: 6.4, side: { 1: 'left', 2: 'above', 3: 'left' } },
}

/** Two adjustable limits and the measuring pointer between them or at one of them. */
const POINTER: Record<string, number> = { downImg: -95, offImg: 0, upImg: 95 }
const contactGauge: Drawing = {
  body: ({ width, height }, image) => {
    const [x, y] = [32, 34]
    const hand = (angle: number, length: number, colour: string, thick: number) =>
      line(x, y + 3, x, y - length, colour, thick, { turn: [angle, x, y] })
    return (
      solid(x - 6, 62, 12, height - 62, 2, TONES.brass) +
      disc(x, y, 32, TONES.metal) +
      circle(x, y, 27.5, { fill: PAPER, stroke: INK_SOFT, line: 0.8 }) +
      repeat(11, (i) =>
        line(x, y - 26, x, y - (i % 5 ? 23 : 21), INK, i % 5 ? 0.7 : 1.2, { turn: [-135 + 27 * i, x, y] }),
      ) +
      hand(-95, 21, GREEN, 2) +
      hand(95, 21, RED, 2) +
      hand(POINTER[image]!, 23, INK, 1.6) +
      circle(x, y, 3.5, { fill: INK }) +
      text('MPa', x, y + 15, { size: 7, fill: INK_SOFT }) +
      solid(width - 32, 0, 32, 24, 3, TONES.white) +
      solid(46, height - 27, width - 46, 27, 3, TONES.white)
    )
  },
  terminals: { size: 6.6, side: { 1: 'below', 2: 'above', 3: 'above' } },
}

const water = (x: number, y: number, width: number, height: number): Svg =>
  rect(x, y, width, height, 2, { fill: '#8CC4F5' }) +
  path(`M${x} ${y + 1}q${width / 8} -3 ${width / 4} 0t${width / 4} 0t${width / 4} 0t${width / 4} 0`, {
    stroke: ACCENT,
    line: 1.4,
  })

/** The float hangs on its cable, or swims up and tips over. */
const floatSwitch: Drawing = {
  body: ({ width, height }, image) => {
    const up = image === 'upImg'
    return (
      water(0, up ? 44 : 82, width, height - (up ? 44 : 82)) +
      path(up ? 'M32 22V50C32 70 46 66 54 58' : 'M32 22V58', { stroke: INK, line: 2.4 }) +
      `<g transform="${up ? 'translate(66 52) rotate(-118)' : 'translate(32 72)'}">` +
      solid(-13, -15, 26, 32, 10, TONES.blue) +
      solid(-5, -20, 10, 8, 2, TONES.black) +
      path('M-3.5 4.5L0 8.5L3.5 4.5', { stroke: PAPER, line: 2, cap: 'round' }) +
      '</g>' +
      solid(0, 0, 66, 25, 3, TONES.white)
    )
  },
  terminals: { side: 'below', size: 7.5 },
}

/** Three electrodes in the tank tell the relay how high the water stands. */
const levelRelay: Drawing = {
  body: ({ width, height }, image) => {
    const full = image === 'fullImg'
    return (
      path('M2 14V70H54V14', { stroke: INK_SOFT, line: 2.4 }) +
      water(3.5, full ? 26 : 60, 49, full ? 42.5 : 8.5) +
      [
        [16, 30],
        [28, 46],
        [40, 64],
      ]
        .map(([x, depth]) => line(x!, 4, x!, depth!, INK, 2) + circle(x!, depth!, 2, { fill: INK }))
        .join('') +
      path('M16 4H58M28 4H58M40 4H58', { stroke: INK, line: 1.2 }) +
      solid(58, 0, width - 58, height, 4, TONES.light) +
      solid(86, 1, width - 87, 24, 2.5, TONES.white) +
      solid(86, height - 25, width - 87, 24, 2.5, TONES.white) +
      [30, 42].map((y) => circle(68, y, 3, { fill: '#C9D4E0', stroke: INK_SOFT, line: 0.6 })).join('')
    )
  },
  // Between the rows stands the message.
  terminals: { size: 5.8, gap: 6.3, side: 'left' },
}

export const sensorDrawings = {
  ProximitySensorSprite: proximity(12),
  ProximityNPNSensorSprite: proximity(22),
  ProximityPNPSensorSprite: proximity(22),
  ProximityNPNSensor4WireSprite: proximity(24),
  ProximityPNPSensor4WireSprite: proximity(24),
  PhotoElectricSensorSprite: photoelectric,
  PhotoElectricNPNSensorSprite: photoelectric,
  PhotoElectricPNPSensorSprite: photoelectric,
  EContactGaugeSprite: contactGauge,
  FloatSwitchSprite: floatSwitch,
  LiquidLevelRelaySprite: levelRelay,
} satisfies Record<keyof typeof sensors, Drawing>
