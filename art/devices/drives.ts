/*
 * Draws the variable-frequency drives, each a case with terminal blocks, a dark operating panel, a
 * screen and keys. Screens and keys take their boxes from the device record, so that what is
 * printed lies where code shows its text and where a finger presses; cases and panels are mostly
 * laid out with fixed numbers that have to agree with those boxes. Panels are painted before the
 * glass and keys that lie on them. How markings stand is chosen terminal by terminal, by number or
 * position.
 */
import type { drives } from '#catalogue/devices/drives.ts'
import type { Box, DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, INK, INK_SOFT, TONES, type Tone } from '../engine/paint.ts'
import { disc, line, path, recess, rect, repeat, type Svg, solid, vents } from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'

/**
 * A line break in the legend gives a key with two lines. Without a tone the key is light, and
 * without a size its text is 7 high.
 */
interface Key {
  legend: string
  tone?: Tone
  size?: number
}

/**
 * The outlines are centred on the origin, so that moving them to the middle of a key is enough.
 * Legends that aren't listed here, ◁ and ▷ among them, are set as text; a size has no effect on
 * the listed ones.
 */
const ARROWS: Record<string, string> = {
  '▲': 'M-4 2.5L0 -2.5L4 2.5Z',
  '▼': 'M-4 -2.5L0 2.5L4 -2.5Z',
  '▶': 'M-2.5 -4L2.5 0L-2.5 4Z',
}

/** A printed key fills the area in which a finger presses it. */
const key = ({ x, y, width, height }: Box, { legend, tone = TONES.light, size = 7 }: Key): Svg => {
  const middle = [x + width / 2, y + height / 2] as const
  // Tones are compared by identity, so a copy of the light or white tone would get white print.
  const ink = tone === TONES.light || tone === TONES.white ? INK : '#FFFFFF'
  // The lines are spread evenly about the middle: two lines of size 6.5 stand 3.25 above and below
  // it, a single one right on it.
  const lines = legend.split('\n')
  return (
    solid(x + 1.5, y + 1.5, width - 3, height - 3, Math.min(5, height * 0.2), tone) +
    (ARROWS[legend]
      ? `<g transform="translate(${middle[0]} ${middle[1]})">${path(ARROWS[legend], { fill: ink, stroke: ink, line: 1 })}</g>`
      : lines
          .map((part, i) => text(part, middle[0], middle[1] + (i - (lines.length - 1) / 2) * size, { size, fill: ink }))
          .join(''))
  )
}

/**
 * Each legend's name has to be among the device's taps, or reading its box throws. A tap without a
 * legend is simply not drawn.
 */
const keys = (device: DeviceRecord, legends: Record<string, Key>): Svg =>
  Object.entries(legends)
    .map(([name, legend]) => key(device.taps![name]!, legend))
    .join('')

const STOP: Key = { legend: 'STOP', tone: TONES.red, size: 8 }
const RUN: Key = { legend: 'RUN', tone: TONES.green, size: 8 }

/** Where code shows the screen: dark glass in a frame. */
const glass = ({ x, y, width, height }: Box, margin = 4): Svg =>
  solid(x - margin, y - margin, width + 2 * margin, height + 2 * margin, 3, TONES.black) +
  recess(x, y, width, height, 1, '#141A16')

/**
 * The point given is the middle of the sign, not its corner: the triangle reaches from 6 above it
 * to 5 below.
 */
const warning = (x: number, y: number): Svg =>
  path(`M${x} ${y - 6}L${x + 6.5} ${y + 5}H${x - 6.5}Z`, { fill: '#F5B50A', stroke: INK, line: 1 }) +
  path(`M${x + 0.8} ${y - 2.5}L${x - 1.5} ${y + 1}H${x + 0.8}L${x - 0.5} ${y + 3.6}`, { stroke: INK, line: 0.9 })

/**
 * Four terminal blocks frame the case, the side ones leaving 32 free at top and bottom for the
 * others. A fifth, narrow one lies above the panel.
 */
const generic: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    return (
      solid(0, 0, width, height, 4, TONES.grey) +
      terminalBlock(device, 1.5, 1.5, width - 3, 28) +
      terminalBlock(device, 1.5, height - 29.5, width - 3, 28) +
      terminalBlock(device, 1.5, 32, 35, height - 64) +
      terminalBlock(device, width - 36.5, 32, 35, height - 64) +
      solid(37.5, 50, 135, 190, 5, TONES.dark) +
      terminalBlock(device, 20, 33, 152, 15.5) +
      glass(screens!.display!, 3) +
      keys(device, {
        leftSoft: { legend: '复位', size: 8 },
        up: { legend: '▲' },
        rightSoft: { legend: '设置', size: 8 },
        control: { legend: 'LOC\nREM', size: 6.5 },
        down: { legend: '▼' },
        direction: { legend: '换向', size: 8 },
        stop: { legend: '停止', tone: TONES.red, size: 10 },
        start: { legend: '启动', tone: TONES.green, size: 10 },
      }) +
      text('变频器', 104, 62, { size: 9, fill: '#FFFFFF' })
    )
  },
  terminals: {
    size: 6.6,
    shift: { 9: [3, 0], 17: [-3, 0] },
    // The link to the example begins right of the first terminal on the left.
    each: (number, { x, y }) =>
      number === 18 || y < 30 ? { side: 'below' } : y > 270 ? { side: 'above' } : { side: x < 100 ? 'right' : 'left' },
  },
}

/**
 * The two terminal blocks form an L and both end at y 371; the lower one is drawn second and
 * covers the corner where they overlap.
 */
const assistant: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    return (
      solid(0, 0, width, height, 4, TONES.light) +
      terminalBlock(device, 1, 44, 41, 327) +
      terminalBlock(device, 36.5, 342, width - 37.5, 29) +
      vents(60, 10, 105, 4) +
      solid(49.5, 26, 106, 172, 6, TONES.dark) +
      glass(screens!.display!, 5) +
      keys(device, {
        leftSoft: { legend: '◁' },
        up: { legend: '▲' },
        rightSoft: { legend: '▷' },
        control: { legend: 'LOC\nREM', size: 5.5 },
        down: { legend: '▼' },
        help: { legend: '?', size: 10 },
        stop: STOP,
        start: { legend: 'START', tone: TONES.green, size: 8 },
      }) +
      solid(52, 206, 122, 126, 4, TONES.white) +
      rect(52.8, 218, 120.4, 2.4, 0, { fill: ACCENT }) +
      vents(62, 234, 102, 9, 6) +
      warning(66, 305) +
      text('断电后等待 5 分钟', 78, 301, { size: 7.5, align: 'left', fill: INK_SOFT }) +
      text('再打开端盖', 78, 311, { size: 7.5, align: 'left', fill: INK_SOFT })
    )
  },
  terminals: {
    size: 6.2,
    shift: { 28: [2, 0] },
    // The last three stand beside the first power terminal.
    each: (number) =>
      number > 27 ? { side: 'above', stacked: true } : { side: 'right', size: number > 24 ? 5.5 : 6.2 },
  },
}

/** The short markings of a dense row are turned, and stand on the side away from where wires leave. */
const dense = { turn: -90, side: 'above', size: 6.4 } as const

/**
 * The case begins 8 below the top of the picture, and its height is reduced by as much, so it
 * still ends at the lower edge.
 */
const twoRows: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    return (
      solid(0, 8, width, height - 8, 5, TONES.light) +
      terminalBlock(device, 58, 9.5, 160, 42) +
      solid(48, 56, 198, 112, 5, TONES.dark) +
      glass(screens!.display!, 4) +
      rect(213, 67, 13, 13, 2, { fill: '#10151B' }) +
      keys(device, {
        stop: { legend: 'O', tone: TONES.red, size: 11 },
        run: { legend: 'I', tone: TONES.green, size: 11 },
        menu: { legend: 'M', size: 11 },
        ok: { legend: 'OK', size: 10 },
        up: { legend: '▲' },
        down: { legend: '▼' },
      }) +
      vents(50, 184, 194, 9, 6) +
      rect(1, 244, width - 2, 2.4, 0, { fill: ACCENT }) +
      terminalBlock(device, 2, 255, width - 4, 88) +
      line(5, 304, 205, 304, TONES.light.edge, 0.6)
    )
  },
  terminals: {
    size: 7,
    // The dense rows are recognised by the exact y of their pins, 290 and 313. If those pins move
    // in the catalogue, these numbers must follow, or the markings fall back to lying flat.
    each: (_, { y }) => (y === 290 || y === 313 ? dense : { side: y > 290 ? 'above' : 'below' }),
  },
}

/** Names of the lamps that code draws on the rim of the display; those on its right have no room beside them. */
const lampNames = ({ run, forward, reverse, stop }: Record<string, Box>): Svg => {
  // Names aligned to the right end at the given x, so those of different length finish level
  // beside their lamps.
  const name = (content: string, x: number, y: number, align: 'right' | 'center') =>
    text(content, x, y, { size: 5.6, align, fill: '#C4D0DE' })
  // The names follow their lamps, 2.5 inside the edge of each box, so all four boxes must be in
  // the record. PLC is placed by fixed numbers, as no box is read for it.
  return (
    name('RUN', 22.5, run!.y + 2.5, 'right') +
    name('FWD', 22.5, forward!.y + 2.5, 'right') +
    name('REV', 22.5, reverse!.y + 2.5, 'right') +
    name('STOP', stop!.x + 2.5, 11.4, 'center') +
    name('PLC', 116, 70.4, 'center')
  )
}

/**
 * The knob's discs, its ticks and the centre (145.5, 41) belong together; the ticks start at
 * radius 21, just outside the black disc of 19.
 */
const withKnob: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    return (
      solid(0, 0, width, height, 5, TONES.dark) +
      glass(screens!.display!, 4) +
      lampNames(screens!) +
      disc(145.5, 41, 19, TONES.black) +
      repeat(11, (i) => {
        // Here 0° points right and angles grow clockwise, since y runs downwards: the first tick
        // at -225° lies at the lower left, the sixth at -90° on top and the last at 45° at the
        // lower right.
        const angle = ((-225 + 27 * i) * Math.PI) / 180
        const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
        return line(145.5 + 21 * dx, 41 + 21 * dy, 145.5 + 23.5 * dx, 41 + 23.5 * dy, '#C4D0DE', 0.9)
      }) +
      disc(145.5, 41, 14, TONES.grey) +
      keys(device, {
        run: RUN,
        stop: { legend: 'STOP\nRESET', tone: TONES.red, size: 6.8 },
        up: { legend: '▲' },
        down: { legend: '▼' },
        mode: { legend: 'MODE', size: 7.5 },
        enter: { legend: 'ENTER', size: 7.5 },
      }) +
      vents(22, 136, 138, 8, 6) +
      terminalBlock(device, 1.5, 192, width - 3, 80) +
      rect(1, 278, width - 2, 2.4, 0, { fill: ACCENT }) +
      warning(width / 2 - 34, 292) +
      text('断电等待 5 分钟', width / 2 - 22, 292, { size: 6.8, align: 'left', fill: '#FFFFFF' }) +
      terminalBlock(device, 1.5, 304, width - 3, 38.5)
    )
  },
  terminals: {
    size: 7,
    // The dense rows are again found by the exact y of their pins; the remaining terminals have
    // upright markings above them.
    each: (_, { y }) => (y === 227 || y === 259 ? dense : { side: 'above' }),
  },
}

/**
 * The panel and both terminal blocks have fixed places down the case, so a change of height in the
 * record moves just the lower edge.
 */
const compact: Drawing = {
  body: (device) => {
    const { width, height, screens } = device
    return (
      solid(0, 0, width, height, 5, TONES.light) +
      solid(30, 14, 114, 130, 6, TONES.dark) +
      glass(screens!.display!, 3) +
      keys(device, {
        program: { legend: 'PRG', size: 6.5 },
        up: { legend: '▲' },
        enter: { legend: 'ENTER', size: 5 },
        multi: { legend: 'MF.K', size: 6 },
        down: { legend: '▼' },
        shift: { legend: '▶' },
        run: RUN,
        stop: { legend: 'STOP/RES', tone: TONES.red, size: 6.5 },
      }) +
      vents(24, 156, 126, 8, 6) +
      terminalBlock(device, 1.5, 206, width - 3, 42) +
      rect(1, 256, width - 2, 2.4, 0, { fill: ACCENT }) +
      terminalBlock(device, 8, 266, 136, 74)
    )
  },
  terminals: {
    size: 7,
    // Pins above y 240 belong to the upper block, where smaller print and a narrower gap are used;
    // a pin at 240 or below gets the size of 7.
    each: (_, { y }) => (y < 240 ? { side: 'above', size: 5.6, gap: 6.2 } : { side: 'above' }),
  },
}

/**
 * Each drawing reads its own set of tap names, so an entry can't be given another's drawing unless
 * the record has those taps as well.
 */
export const driveDrawings = {
  VFDSprite: generic,
  ACS510Sprite: assistant,
  V20Sprite: twoRows,
  MS300Sprite: withKnob,
  MD200Sprite: compact,
} satisfies Record<keyof typeof drives, Drawing>
