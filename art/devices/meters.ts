/*
 * Draws energy meters and pointer instruments as SVG strings. Two builders turn a few settings
 * into a drawing, whose body then works out its layout from the device's size and, for energy
 * meters, its pins. The image name decides the rest: lamp, disc mark and arrow on an energy meter,
 * the pointer's angle on a dial. Windows get their glass pane after their contents, so that it
 * lies over them.
 */
import type { meters } from '#catalogue/devices/meters.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import { circle, disc, led, line, pane, path, recess, rect, repeat, type Svg, screw, solid } from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/**
 * The diagram over the terminals: one element for each phase, through which its current passes from the first to the
 * last of the phase's terminals. Its voltage lies between the middle terminal, or the current's way in, and N.
 */
const elements = ({ pins }: DeviceRecord, phases: number[][], y: number): Svg => {
  // Terminal numbers start at 1 and the array at 0, so terminal 1 is `pins[0]`. A number without a
  // pin would throw here.
  const at = (number: number) => pins[number - 1]!.x + 5
  // N has to be the last pin of the device; the voltage line is led there.
  const neutral = at(pins.length)
  const draw = (d: string, stroke = INK_SOFT) => path(d, { stroke, line: 1.1, cap: 'round' })
  const drawn = phases.map((phase) => {
    // Only the outer terminals of a phase set its position. A third lead drops from halfway
    // between them, not from the middle pin's own x, so it meets that terminal only where the pins
    // are evenly spaced.
    const [from, to] = [at(phase[0]!), at(phase.at(-1)!)]
    const middle = (from + to) / 2
    // The filled circle follows the wires, because it has to hide the stretch of line that runs
    // through it.
    return (
      draw(`M${from} ${y + 26}V${y}H${to}V${y + 26}M${middle} ${y - 7}V${y - 13}`) +
      (phase.length > 2 ? draw(`M${middle} ${y + 7}V${y + 26}`) : '') +
      circle(middle, y, 7, { fill: PAPER, stroke: INK_SOFT, line: 1.1 }) +
      text('W', middle, y, { size: 6.5, fill: INK_SOFT })
    )
  })
  // The voltage line starts above the first element and runs at y - 13, the height at which each
  // element's stub ends, so all of them join it on the way to N. This needs at least one phase;
  // the caller skips the diagram for an empty list.
  const first = (at(phases[0]![0]!) + at(phases[0]!.at(-1)!)) / 2
  return draw(`M${first} ${y - 13}H${neutral}V${y + 26}`, ACCENT) + drawn.join('')
}

/** Turning disc, counter and pulse lamp behind a window; the lamp and the disc's mark tell that it counts. */
const energyMeter = (title: string, digits: string, phases: number[][] = []): Drawing => ({
  body: (device, image) => {
    const { width, height, pins } = device
    const on = image === 'on' || image === 'onImg'
    // The terminal cover begins 14 above the highest pin. A device without pins would give
    // Infinity and spoil every measure below.
    const cover = Math.min(...pins.map(({ y }) => y)) - 14
    const middle = width / 2
    // The window starts at 20, so a height of `cover - 20` makes it end exactly where the terminal
    // cover begins.
    const window = { x: 3, width: width - 6, height: cover - 20 }
    // Digits are 12 wide at most and shrink to leave 8 of the window free: in a window 68 wide,
    // six digits get (68 - 8) / 6 = 10 each.
    const figure = Math.min(12, (window.width - 8) / digits.length)
    const left = middle - (figure * digits.length) / 2
    // The diagram reaches from `cover - 51` to `cover - 12`, while the arrow under the disc ends
    // at 74. A meter with phases therefore needs a cover at about 125 or lower down to keep them
    // apart.
    return (
      solid(0, 0, width, height, 6, TONES.light) +
      [7, width - 7].map((x) => screw(x, 10, 2.6, TONES.brass)).join('') +
      recess(window.x, 20, window.width, window.height, 4, '#FFFFFF') +
      text(title, middle, 11, { size: Math.min(9, width / 11) }) +
      recess(left - 2, 28, figure * digits.length + 4, 17, 2, '#1A222C') +
      [...digits]
        .map(
          (digit, i) =>
            rect(left + figure * i + 0.6, 30, figure - 1.2, 13, 1, {
              fill: i === digits.length - 1 ? RED : '#3A4654',
            }) + text(digit, left + figure * (i + 0.5), 36.5, { size: 9, fill: PAPER }),
        )
        .join('') +
      text('kWh', middle, 52, { size: 7, fill: INK_SOFT }) +
      recess(middle - 26, 58, 52, 8.4, 1.5, '#4A5868') +
      rect(middle - 23, 60.4, 46, 3.6, 0, { fill: TONES.metal.fill, stroke: INK_SOFT, line: 0.5 }) +
      repeat(15, (i) => line(middle - 21 + i * 3, 60.6, middle - 21 + i * 3, 61.6, INK, 0.5)) +
      rect(on ? middle + 6 : middle - 18, 60.4, 6, 3.6, 0, { fill: RED }) +
      (on
        ? path(`M${middle - 14} 71H${middle + 12}M${middle + 7} 68L${middle + 12} 71L${middle + 7} 74`, {
            stroke: ACCENT,
            line: 1.5,
          })
        : '') +
      led(window.x + window.width - 8, 53, 2.6, '#FF3B40', on) +
      (phases.length ? elements(device, phases, cover - 38) : '') +
      pane(window.x, 20, window.width, window.height, 4) +
      terminalBlock(device, 1, cover, width - 2, height - cover - 1)
    )
  },
  terminals: { side: 'above', size: 7 },
})

/**
 * At least two marks are needed, as the scale is divided by their number less one. An empty text
 * still holds its place, which is how the ammeter gets a full scale with only its 0 printed.
 */
interface Scale {
  letter: string
  /** Texts at equal distances along the scale. */
  marks: string[]
}

/** A square panel meter; `value` runs from 0 to 1 along the scale. */
const dial = ({ letter, marks }: Scale, value: (image: string) => number): Drawing => ({
  body: (device, image) => {
    const { width, height } = device
    const [x, y, radius] = [width / 2, 62, 40]
    // A share of 0 lies at -135°, 0.5 at -90° and 1 at -45°. With y growing downwards, negative
    // angles point up, so the pointer swings from upper left to upper right.
    const angle = (share: number) => ((-135 + 90 * share) * Math.PI) / 180
    const at = (share: number, r: number) => [x + r * Math.cos(angle(share)), y + r * Math.sin(angle(share))] as const
    const tick = (share: number, length: number, thick: number): Svg => {
      const [x1, y1] = at(share, radius - 8)
      const [x2, y2] = at(share, radius - 8 + length)
      return line(x1, y1, x2, y2, INK, thick)
    }
    // The tip ends at 38, as do the long ticks, which run from 32 to 38.
    const [px, py] = at(value(image), radius - 2)
    // Five steps between neighbouring marks: five marks give 20 intervals and 21 ticks, and each
    // fifth tick, counted from 0, is long and stands at a mark.
    const intervals = (marks.length - 1) * 5
    return (
      solid(0, 0, width, height, 5, TONES.black) +
      recess(5, 5, width - 10, 63, 3, PAPER) +
      repeat(intervals + 1, (i) => tick(i / intervals, i % 5 ? 3 : 6, i % 5 ? 0.6 : 1.1)) +
      marks
        .map((mark, i) => {
          const [mx, my] = at(i / (marks.length - 1), radius + 3)
          return text(mark, mx, my, { size: 5.5 })
        })
        .join('') +
      // Beside the pivot, where no reading takes the pointer.
      text(letter, x + 24, 60, { size: 12, fill: INK_SOFT }) +
      line(x + 1, y + 1.4, px + 1, py + 1.4, INK, 1.4, { opacity: 0.18 }) +
      line(x, y, px, py, RED, 1.6) +
      text('2.5', 14, 60, { size: 5, fill: INK_SOFT }) +
      disc(x, y + 3, 8, TONES.black) +
      screw(x, y + 1.5, 2.4, TONES.metal) +
      pane(5, 5, width - 10, 63, 3) +
      rect(1, 68, width - 2, 2, 0, { fill: ACCENT }) +
      terminalBlock(device, 1, height - 27, width - 2, 26)
    )
  },
  terminals: { side: 'above', size: 7.5 },
})

/**
 * Keys are image names. The voltmeter divides these figures by 400, the last mark of its scale, so
 * the two must change together: 220 gives 0.55, an angle of -85.5°. A name without a row would
 * give NaN for the pointer.
 */
const VOLTS: Record<string, number> = {
  v0Img: 0,
  v24Img: 24,
  v36Img: 36,
  v110Img: 110,
  v127Img: 127,
  v220Img: 220,
  v380Img: 380,
}

export const meterDrawings = {
  SpemSprite: energyMeter('单相电能表', '00186'),
  SpemDcSprite: energyMeter('三相四线电能表 · 直接接入', '001864', [
    [1, 2],
    [3, 4],
    [5, 6],
  ]),
  SpemTcSprite: energyMeter('三相四线电能表 · 经互感器接入', '001864', [
    [1, 2, 3],
    [4, 5, 6],
    [7, 8, 9],
  ]),
  // The panel knows that current flows, not how much: no figures for the pointer to tell.
  AmmeterSprite: dial({ letter: 'A', marks: ['0', '', '', '', ''] }, (image) => (image === 'onImg' ? 0.3 : 0)),
  VoltmeterSprite: dial({ letter: 'V', marks: ['0', '100', '200', '300', '400'] }, (image) => VOLTS[image]! / 400),
} satisfies Record<keyof typeof meters, Drawing>
