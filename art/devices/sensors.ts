/*
 * Draws proximity and photoelectric sensors, a contact gauge, a float switch and a level relay,
 * together with what they sense. The image name picks the scene: a metal target, a returning beam,
 * a pointer position or a water level. Bodies measure themselves from the device's width and
 * height and add the terminal block, whose size some of them fix through a parameter. Pieces are
 * joined in painting order, so what should look hidden, such as the end of a cable, has to come
 * before the part that covers it.
 */
import type { sensors } from '#catalogue/devices/sensors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, AMBER, GREEN, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import {
  circle,
  cylinder,
  disc,
  drum,
  hexNut,
  led,
  line,
  path,
  recess,
  rect,
  repeat,
  type Svg,
  screw,
  solid,
} from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/**
 * Accepts both names for the active image, so the sensors that use it work with either. Any other
 * name counts as off.
 */
const isOn = (image: string) => image === 'on' || image === 'onImg'

/** Field lines that end in the metal target, which only stands there while the sensor sees it. */
const proximity = (block: number): Drawing => ({
  // The parameter sets the width of the terminal block, and everything to its right moves along
  // with it.
  body: (device, image) => {
    const { width, height } = device
    // The axis of the barrel: tall devices, above 70, have it at 36 and the others at 24. The
    // parts of the barrel, the field lines and the target are placed from it.
    const y = height > 70 ? 36 : 24
    const left = block + 12
    // The front of the sensor. The 22 left over holds the field lines and the target, which starts
    // 14 in front of it.
    const face = width - 22
    const nut = (x: number) => hexNut(x, y - 15, 6.5, 30, TONES.brass)
    // The thread fills what length remains, one slanted line for every 3. With width 160 and a
    // block of 12, the barrel runs from 24 to 129 and 29 lines fit, the last starting at 124. The
    // nuts are painted over the thread, and the blue cap closes the barrel.
    return (
      terminalBlock(device, 0, 0, block + 8, height) +
      cylinder(left - 7, y - 5, 12, 10, 2, TONES.black) +
      cylinder(left, y - 11.5, face - left - 9, 23, 2, TONES.metal) +
      repeat(Math.floor((face - left - 26) / 3), (i) =>
        line(left + 16 + i * 3, y - 11, left + 14.6 + i * 3, y + 11, '#44515F', 0.8, { opacity: 0.75 }),
      ) +
      nut(left + 20) +
      nut(left + 34) +
      cylinder(face - 11, y - 10.5, 10, 21, 2, TONES.blue) +
      led(left + 7.5, y, 2.4, AMBER, isOn(image)) +
      (isOn(image)
        ? [4, 8]
            .map((d) =>
              path(`M${face + d - 2} ${y - d - 2}Q${face + d + 3} ${y} ${face + d - 2} ${y + d + 2}`, {
                stroke: ACCENT,
                line: 1.4,
              }),
            )
            .join('') + solid(width - 8, y - 16, 7, 32, 1, TONES.steel)
        : '')
    )
  },
  terminals: { side: 'right', size: 6.6, gap: 6.4 },
})

/** The beam leaves to the left and comes back from what stands there. */
const photoelectric: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    const on = isOn(image)
    // When on, the target takes the first 7 units and the beams start at 9, solid and red, with
    // arrowheads pointing out on the upper and back on the lower one. When off, they run dashed
    // from 2 because nothing stands in the way.
    return (
      (on ? solid(0, 6, 7, 36, 1.5, TONES.steel) : '') +
      [18, 29]
        .map((y) => line(on ? 9 : 2, y, 38, y, on ? RED : '#9AA7B6', 1.4, { dash: on ? undefined : '2 3' }))
        .join('') +
      (on ? path('M14 15L9.5 18L14 21M33 26L37.5 29L33 32', { stroke: RED, line: 1.3 }) : '') +
      solid(38, 3, 50, 40, 4, TONES.black) +
      recess(38.6, 11, 5, 25, 1.5, '#8C171B') +
      [18, 29].map((y) => circle(41, y, 2, { fill: on ? '#FF7A7E' : '#C4262B' })).join('') +
      solid(47, 5.5, 39, 12, 1.5, TONES.dark) +
      led(56, 11.5, 2.4, AMBER, on) +
      led(72, 11.5, 2.4, '#2FD36B', on) +
      screw(62, 29, 5.6, TONES.yellow) +
      repeat(7, (i) => line(62, 20, 62, 21.6, PAPER, 0.7, { turn: [-120 + 40 * i, 62, 29] })) +
      terminalBlock(device, width - 37, 0, 37, height)
    )
  },
  // The caption runs up to the lowest clamp.
  terminals: { size: 6.6, gap: 6.4, side: { 1: 'left', 2: 'above', 3: 'left' } },
}

/** Two adjustable limits and the measuring pointer between them or at one of them. */
const POINTER: Record<string, number> = { downImg: -95, offImg: 0, upImg: 95 }
const contactGauge: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    const [x, y] = [32, 34]
    // Draws the hand upright and then turns it about the centre, with a tail of 3 behind the
    // pivot. Angle 0 therefore points straight up.
    const hand = (angle: number, length: number, colour: string, thick: number) =>
      line(x, y + 3, x, y - length, colour, thick, { turn: [angle, x, y] })
    // The stem and nut come first so that the dial covers the top of the stem. Eleven ticks run
    // from -135 to 135 degrees in steps of 27, with long ones at both ends and in the middle. The
    // pointer is painted after the limits at -95 and 95; being 2 longer and slightly thinner, it
    // leaves the limit's colour visible when it lies on it. The image has to be a key of the
    // pointer table.
    return (
      drum(x - 4.5, 60, 9, 9, 1, TONES.brass) +
      hexNut(x - 8, 67, 16, height - 68, TONES.brass, true) +
      disc(x, y, 32, TONES.metal) +
      circle(x, y, 28.6, { fill: '#5B6878' }) +
      circle(x, y, 27.2, { fill: PAPER }) +
      repeat(11, (i) =>
        line(x, y - 26, x, y - (i % 5 ? 23 : 21), INK, i % 5 ? 0.7 : 1.2, { turn: [-135 + 27 * i, x, y] }),
      ) +
      hand(-95, 21, GREEN, 2) +
      hand(95, 21, RED, 2) +
      hand(POINTER[image]!, 23, INK, 1.6) +
      disc(x, y, 4, TONES.dark) +
      text('MPa', x, y + 15, { size: 7, fill: INK_SOFT }) +
      path(`M${x - 22} ${y - 8}A24 24 0 0 1 ${x + 8} ${y - 22.5}`, {
        stroke: '#BFD6EC',
        line: 3,
        cap: 'round',
        opacity: 0.6,
      }) +
      solid(width - 32, 0, 32, 24, 3, TONES.white) +
      terminalBlock(device, 46, height - 27, width - 46, 27)
    )
  },
  terminals: { size: 6.6, side: { 1: 'below', 2: 'above', 3: 'above' } },
}

/**
 * The surface is one wave in four quarters: the first curve rises and each following one mirrors
 * the one before, so crest and trough alternate. At width 80 each quarter is 20 long.
 */
const water = (x: number, y: number, width: number, height: number): Svg =>
  rect(x, y, width, height, 2, { fill: '#8CC4F5' }) +
  path(`M${x} ${y + 1}q${width / 8} -3 ${width / 4} 0t${width / 4} 0t${width / 4} 0t${width / 4} 0`, {
    stroke: ACCENT,
    line: 1.4,
  })

/** The float hangs on its cable, or swims up and tips over. */
const floatSwitch: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    // Any image other than this one shows the float hanging.
    const up = image === 'upImg'
    // The level also shortens the water, so its lower edge stays at the device's height: at 110
    // high it is 66 deep when up and 28 when down. The float is drawn around its own origin,
    // tilted there first and then moved into place, and its neck covers the end of the cable in
    // both positions. The terminal block comes last and hides the cable's upper end.
    return (
      water(0, up ? 44 : 82, width, height - (up ? 44 : 82)) +
      path(up ? 'M32 22V50C32 70 46 66 54 58' : 'M32 22V58', { stroke: INK, line: 2.4 }) +
      `<g transform="${up ? 'translate(66 52) rotate(-118)' : 'translate(32 72)'}">` +
      drum(-5, -20, 10, 8, 2, TONES.black) +
      drum(-13, -15, 26, 32, 10, TONES.blue) +
      rect(-13, -1.5, 26, 1.6, 0, { fill: '#064A9E', opacity: 0.6 }) +
      path('M-3.5 4.5L0 8.5L3.5 4.5', { stroke: PAPER, line: 2, cap: 'round' }) +
      '</g>' +
      terminalBlock(device, 0, 0, 66, 25)
    )
  },
  terminals: { side: 'below', size: 7.5 },
}

/** Three electrodes in the tank tell the relay how high the water stands. */
const levelRelay: Drawing = {
  body: (device, image) => {
    const { width, height, screens } = device
    // Only this image fills the tank; any other shows the low level.
    const full = image === 'fullImg'
    // Both levels end at 68.5, on the floor of the tank. The electrodes reach down to 30, 46 and
    // 64, so water standing at 26 touches all three, while at 60 it touches only the longest.
    // Their leads run to 60 and the case, which starts at 58 and is painted later, covers the
    // ends.
    return (
      rect(2, 12, 52, 58, 1, { fill: '#FFFFFF', opacity: 0.7 }) +
      water(3.5, full ? 26 : 60, 49, full ? 42.5 : 8.5) +
      path('M2 14V70H54V14', { stroke: TONES.metal.edge, line: 3 }) +
      path('M1.6 14V70', { stroke: PAPER, line: 0.9, opacity: 0.7 }) +
      [
        [16, 30],
        [28, 46],
        [40, 64],
      ]
        .map(([x, depth]) => line(x!, 4, x!, depth!, '#4C5B6C', 2.2) + line(x! - 0.4, 4, x! - 0.4, depth!, PAPER, 0.7))
        .join('') +
      path('M16 4H60M28 7H60M40 10H60', { stroke: INK, line: 1.1 }) +
      solid(58, 0, width - 58, height, 3, TONES.light) +
      solid(58.5, 20.5, width - 59, 33, 1.5, TONES.white) +
      terminalBlock(device, 105, 1, width - 106, 19.5, TONES.light) +
      terminalBlock(device, 82, height - 18.5, width - 83, 17.5, TONES.light) +
      text('H M L', 72, 7, { size: 6 }) +
      text('电极', 72, 14.5, { size: 5.6, fill: INK_SOFT }) +
      text('液位继电器', 106, 31, { size: 8 }) +
      text('AC 220V', 106, 43, { size: 6.4, fill: INK_SOFT }) +
      Object.entries({ power: '电源', output: '输出' })
        .map(([name, label]) => {
          // The lamp's centre lies 2.5 in from this corner and its label starts at 7. Both names
          // must exist in the record's screens.
          const { x, y } = screens![name]!
          return (
            circle(x + 2.5, y + 2.5, 3.2, { fill: '#3A4654' }) +
            text(label, x + 7, y + 2.5, { size: 5.4, align: 'left' })
          )
        })
        .join('')
    )
  },
  // Between the rows stands the message.
  terminals: { size: 6, gap: 6.3, side: 'left' },
}

/**
 * The number passed to proximity grows with the terminal block it has to hold: 12 gives a block 20
 * wide, 24 one of 32.
 */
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
