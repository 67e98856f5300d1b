/*
 * Draws the fronts of programmable controllers in two layouts, one with a single row of terminals
 * on each side and one with two staggered rows. Lamps, mode switch and buttons are placed by the
 * boxes in the device's `screens`, so the drawn sockets stay under whatever is shown in those
 * boxes. Housing and dark panels are painted first, then the lamps and print that lie on them.
 * Neither body looks at the image name, so a controller's drawing is the same in every state.
 */
import type { plcs } from '#catalogue/devices/plcs.ts'
import type { Box, DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, TONES } from '../engine/paint.ts'
import { line, rect, repeat, type Svg, solid, vents } from '../engine/svg.ts'
import { CLAMP_RADIUS, terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

const PALE = '#C9D4E0'

/** A row of dark lamps, which code lights, with their digits 0 to 7 underneath. */
const lampRow = ({ x, width, height, y }: Box, count: number, size?: number): Svg => {
  // Lamps are squares as wide as the box is high, and the last one ends flush with the box: width
  // 120, height 8 and 8 lamps give a pitch of 112 / 7 = 16. A count of 1 would divide by zero.
  const pitch = (width - height) / (count - 1)
  // Digits start again after 7, so a row of 16 reads 0 to 7 twice. Without `size` the row has no
  // digits.
  return repeat(
    count,
    (i) =>
      rect(x + pitch * i - 0.5, y - 0.5, height + 1, height + 1, 0.6, { fill: '#2D3748', stroke: '#0B0F14' }) +
      (size ? text(`${i % 8}`, x + height / 2 + pitch * i, y + height + 0.6 * size, { size, fill: PALE }) : ''),
  )
}

/** Closed hatches where the panel puts its two buttons. */
const hatches = ({ monitor, download }: Record<string, Box>): Svg =>
  [monitor!, download!]
    .map(
      ({ x, y, width, height }) =>
        solid(x + 1, y + 1, width - 2, height - 2, 3, TONES.grey) +
        line(x + 10, y + height - 8, x + width - 10, y + height - 8, INK, 1.6, { opacity: 0.45 }),
    )
    .join('')

/**
 * Right-aligned, so that names of different length all end 3 before their row.
 */
const heading = (name: string, { x, y, height }: Box): Svg =>
  text(name, x - 3, y + height / 2, { size: 6, align: 'right', fill: PALE })

/** A socket for a lamp that code lights, with its name beside it. */
const lamp = (name: string, { x, y, width, height }: Box, fill: string): Svg =>
  rect(x - 0.8, y - 0.8, width + 1.6, height + 1.6, 1.2, { fill: '#10151B' }) +
  text(name, x + width + 3, y + height / 2, { size: 6, align: 'left', fill })

/** One row of terminals above and one below, their markings turned. */
const twoRows = (outputs: string, supply: string): Drawing => ({
  body: (device) => {
    const { width, height, screens } = device
    // The `!` checks nothing at run time: a device drawn this way must have `screens` with every
    // box named below, as well as `monitor` and `download` for the hatches.
    const s = screens!
    return (
      solid(0, 12, width, height - 16, 4, TONES.light) +
      terminalBlock(device, 8, 16, width - 16, 42) +
      terminalBlock(device, 58, height - 58, width - 66, 42) +
      rect(1, 60.5, width - 2, 2.2, 0, { fill: ACCENT }) +
      rect(s.mode!.x - 4, s.mode!.y - 1, s.mode!.width + 4, s.mode!.height + 3, 2, { fill: '#FFFFFF' }) +
      lamp('RUN', s.status!, INK) +
      lamp('STOP', s.stop!, INK) +
      lamp('ERROR', s.error!, INK) +
      solid(148, 65, 196, 98, 3, TONES.black) +
      ['inputs0', 'inputs1', 'inputs2', 'outputs0', 'outputs1'].map((name) => lampRow(s[name]!, 8, 6)).join('') +
      heading('I0', s.inputs0!) +
      heading('I1', s.inputs1!) +
      heading('I2', s.inputs2!) +
      heading('Q0', s.outputs0!) +
      heading('Q1', s.outputs1!) +
      line(154, 125, 338, 125, '#5D6A7A', 0.8) +
      hatches(s) +
      text('可编程控制器', 64, 178, { size: 11, align: 'left', fill: INK }) +
      text(`24 点输入 · 16 点${outputs}输出`, 64, 193, { size: 8, align: 'left', fill: INK_SOFT }) +
      text(`电源 ${supply}`, 64, 206, { size: 8, align: 'left', fill: INK_SOFT }) +
      vents(200, 176, 140, 7, 4.6)
    )
  },
  terminals: { turn: -90, size: 7, each: (_, { y }) => ({ side: y < 100 ? 'below' : 'above' }) },
})

/** Two staggered rows above and below. The outer row's markings stand behind the inner row's, each on its lead. */
const INNER = 2.6
/**
 * Used both for the markings of the outer row and for the length of their leads, so that they move
 * together.
 */
const OUTER = 10.2
const staggered = (outputs: string): Drawing => ({
  body: (device) => {
    const { width, height, screens } = device
    const s = screens!
    // The leads have to follow the two white strips, which would otherwise cover them.
    return (
      solid(0, 0, width, height, 4, TONES.dark) +
      solid(66, 1, 217, 45, 2, TONES.white) +
      solid(61, height - 46, 224, 45, 2, TONES.white) +
      leads(device) +
      rect(1, 48, width - 2, 2, 0, { fill: ACCENT }) +
      rect(1, s.mode!.y - 1, 64, s.mode!.height + 2, 2, { fill: '#FFFFFF' }) +
      text('24 点输入', 60, 61, { size: 7.5, align: 'left', fill: '#FFFFFF' }) +
      text(`24 点${outputs}输出`, 60, 119, { size: 7.5, align: 'left', fill: '#FFFFFF' }) +
      text('可编程控制器', 60, 90, { size: 11, align: 'left', fill: '#FFFFFF' }) +
      solid(136, 51, 160, 97, 3, TONES.black) +
      lampRow(s.inputsA!, 16, 5) +
      lampRow(s.inputsB!, 8) +
      lampRow(s.outputsA!, 16, 5) +
      lampRow(s.outputsB!, 8) +
      hatches(s) +
      heading('X0', s.inputsA!) +
      heading('X10', s.inputsB!) +
      heading('Y0', s.outputsA!) +
      heading('Y10', s.outputsB!) +
      text('X20', 226, 71, { size: 6, align: 'left', fill: PALE }) +
      text('Y20', 226, 129.5, { size: 6, align: 'left', fill: PALE }) +
      lamp('PWR', s.power!, PALE) +
      lamp('RUN', s.run!, PALE) +
      lamp('BAT', s.battery!, PALE) +
      lamp('ERR', s.error!, PALE)
    )
  },
  terminals: {
    each: (_, { y, mark }) => {
      // The same limits as in `leads`; if they differed, markings would lose their leads or leads
      // would end at nothing. A pin at y = 5 or y = 185 is in an outer row, one at y = 30 in an
      // inner row.
      const outer = y < 10 || y > 180
      // Markings face the middle of the device: below the pins in the upper half, above them in
      // the lower. Outer ones stand 13 + 10.2 beyond the clamp's radius, inner ones only 2.6.
      // Those that begin with COM are set smaller, and a pin without a mark gets the usual size.
      return {
        side: y < 98 ? 'below' : 'above',
        gap: CLAMP_RADIUS + (outer ? 13 + OUTER : INNER),
        size: mark?.startsWith('COM') ? 4.9 : 5.5,
      }
    },
  },
})

/**
 * Declared after `staggered`, which works because the body calls it only when a device is drawn,
 * not while the module loads.
 */
const leads = ({ pins }: DeviceRecord): Svg =>
  pins
    .filter(({ y }) => y < 10 || y > 180)
    .map(({ x, y }) => {
      // The sign turns the lead towards the middle of the device: down from the upper row, up from
      // the lower.
      const away = y < 98 ? 1 : -1
      // The lead ends at the clamp's radius plus 22.2, which is 1 short of the gap of 23.2 kept
      // for the marking, so the line doesn't run into the text.
      return line(x + 5, y + 5 + 6 * away, x + 5, y + 5 + (CLAMP_RADIUS + 12 + OUTER) * away, INK_SOFT, 0.5)
    })
    .join('')

/**
 * The sprites of each pair share a layout and differ only in the printed output type and, for the
 * first pair, the supply.
 */
export const plcDrawings = {
  Plc2Sprite: twoRows('继电器', 'AC 220V'),
  Plc2ST40Sprite: twoRows('晶体管', 'DC 24V：L1 接正，N 接负'),
  Plc3umrSprite: staggered('继电器'),
  Plc3umtSprite: staggered('晶体管'),
} satisfies Record<keyof typeof plcs, Drawing>
