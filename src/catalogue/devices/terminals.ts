/*
 * Describes terminal blocks, strips, rail terminals, the N and PE bars and the mounting rail.
 * Builders turn positions into pins and matching `bridged` groups, and the joints carry no `when`,
 * so the records tie them to no state. Pins are numbered from 1 in list order: pair `index` holds
 * 2 * index + 1 and 2 * index + 2, so the third pair is pins 5 and 6, and pin 6 joins 5. The rail
 * alone has no pins and is not marked as a junction.
 */
import { editorSprite, single } from './looks.ts'
import type { DeviceFamily, DeviceRecord, Pin, PinGroup } from './record.ts'

/**
 * Pairs of pins, each joined and bridged, with its number printed once. `places` holds the first and the second pin
 * of each pair.
 */
const pairs = (
  places: readonly (readonly [number, number, number, number])[],
  unit: '组' | '列',
  sides: readonly [string, string],
): { pins: Pin[]; groups: PinGroup[] } => ({
  pins: places.flatMap(([x1, y1, x2, y2], index) => [
    { label: `第${index + 1}${unit}${sides[0]}端子`, mark: `${index + 1}`, x: x1, y: y1 },
    { label: `第${index + 1}${unit}${sides[1]}端子`, mark: '', x: x2, y: y2, joins: 2 * index + 1 },
  ]),
  groups: places.map((_, index) => ({
    pins: [2 * index + 1, 2 * index + 2],
    label: '端子',
    bridged: true,
  })),
})

/**
 * Positions of the six pairs along a strip, giving twelve pins. The horizontal strip reads them as
 * x, with rows at y 2 and 26.8; the vertical one reads them as y, with columns at x 2 and 27. A
 * change here moves the terminals of both.
 */
const STRIP = [2, 27.5, 52.5, 77.5, 102.5, 127.5]

/**
 * `columns` goes into the title, code, image set and file name, while the pins come from `places`
 * alone. Nothing compares the two, so the caller must pass as many places as columns: block(2, …)
 * with two places gives terminalBlock2p, 2p-tb.png and four pins.
 */
const block = (
  columns: number,
  width: number,
  places: readonly (readonly [number, number, number, number])[],
): DeviceRecord => ({
  title: `${columns}列端子排`,
  code: `${columns}ldzp`,
  letters: 'XT',
  isJunction: true,
  width,
  height: 45,
  ...pairs(places, '列', ['上', '下']),
  ...single(`terminalBlock${columns}p`, `sprite-v2/${columns}p-tb.png`, 'default'),
})

/**
 * `colour` must be capitalised: 'Gray' is kept as it is in the image set, dinRailTerminalGray, and
 * lowered for the file, din-rail-terminal-gray.png. The code is not unique, as gray, black, yellow
 * and red share one and green and blue another, so it cannot serve as a key.
 */
const railTerminal = (title: string, code: string, colour: string): DeviceRecord => ({
  title,
  code,
  isJunction: true,
  width: 21,
  height: 64,
  pins: [
    { label: '上端端子', mark: '1', x: 5.38, y: 4.38 },
    { label: '下端端子', mark: '2', x: 5.37, y: 48.41, joins: 1 },
  ],
  groups: [{ pins: [1, 2], label: '导轨端子', bridged: true }],
  ...single(`dinRailTerminal${colour}`, `sprite-v2/din-rail-terminal-${colour.toLowerCase()}.png`, 'default'),
})

/**
 * Pins 2 to 5 each join pin 1 directly, not their neighbour. For index 0 the spread of `false`
 * adds nothing, so the first pin has no `joins` and does not point at itself. The group lists its
 * five pins by hand and has to grow with the x positions. `name` selects the image set and the
 * file and prefixes the labels, N1 to N5 or PE1 to PE5.
 */
const bar = (title: string, code: string, name: 'N' | 'PE', alsoCalled: string): DeviceRecord => ({
  title,
  code,
  alsoCalled,
  isJunction: true,
  width: 128,
  height: 15.25,
  pins: [22.38, 41.39, 58.9, 76.41, 93.91].map((x, index) => ({
    label: `${name}${index + 1}`,
    mark: `${index + 1}`,
    x,
    y: 2.4,
    ...(index > 0 && { joins: 1 }),
  })),
  groups: [{ pins: [1, 2, 3, 4, 5], label: title, bridged: true }],
  ...single(name === 'N' ? 'nBar' : 'peBar', `sprite-v2/${name.toLowerCase()}-bar.png`, 'default'),
})

/** Devices that only join wires, and the rail that carries others. */
export const terminals = {
  // The rail draws itself at any length; its picture serves the palette alone.
  DinRailSprite: {
    title: '导轨',
    code: 'dg',
    width: 420,
    height: 46,
    pins: [],
    imageSet: 'dinRail',
    images: { thumb: 'sprite/din-rail.png' },
    thumb: 'thumb',
    states: {},
    first: 'default',
    obstacle: false,
  },
  DinRailTerminalGraySprite: railTerminal('导轨端子(灰色)', 'dgdzhs', 'Gray'),
  DinRailTerminalBlackSprite: railTerminal('导轨端子(黑色)', 'dgdzhs', 'Black'),
  DinRailTerminalGreenSprite: railTerminal('导轨端子(绿色)', 'dgdzls', 'Green'),
  DinRailTerminalBlueSprite: railTerminal('导轨端子(蓝色)', 'dgdzls', 'Blue'),
  DinRailTerminalYellowSprite: railTerminal('导轨端子(黄色)', 'dgdzhs', 'Yellow'),
  DinRailTerminalRedSprite: railTerminal('导轨端子(红色)', 'dgdzhs', 'Red'),
  NBarSprite: bar('零排', 'lp', 'N', '零线排'),
  PEBarSprite: bar('地排', 'dp', 'PE', '地线排 接地排'),
  TerminalBlock2PSprite: block(2, 76.5, [
    [21.88, 5.4, 21.88, 29.4],
    [43.88, 5.4, 43.89, 29.4],
  ]),
  TerminalBlock3PSprite: block(3, 98, [
    [21.88, 5.42, 21.88, 29.43],
    [43.88, 5.42, 43.89, 29.44],
    [65.89, 5.42, 65.9, 29.44],
  ]),
  TerminalBlock4PSprite: block(4, 119.5, [
    [21.87, 5.42, 21.88, 29.42],
    [43.88, 5.42, 43.88, 29.43],
    [65.88, 5.42, 65.89, 29.43],
    [87.89, 5.43, 87.89, 29.43],
  ]),
  TerminalBlock5PSprite: block(5, 141, [
    [21.88, 5.4, 21.87, 29.41],
    [43.88, 5.4, 43.88, 29.41],
    [65.89, 5.4, 65.89, 29.41],
    [87.9, 5.4, 87.88, 29.41],
    [109.91, 5.39, 109.9, 29.4],
  ]),
  TerminalBlock6PSprite: block(6, 163, [
    [21.88, 5.42, 21.88, 29.42],
    [43.89, 5.42, 43.89, 29.42],
    [65.89, 5.41, 65.89, 29.42],
    [87.9, 5.41, 87.89, 29.42],
    [109.9, 5.41, 109.91, 29.41],
    [131.92, 5.4, 131.91, 29.41],
  ]),
  TerminalStripHorizontalSprite: {
    title: '端子排(横向)',
    code: 'dzphx',
    letters: 'XT',
    isJunction: true,
    width: 173,
    height: 40,
    ...pairs(
      STRIP.map((x) => [x, 2, x, 26.8] as const),
      '组',
      ['上', '下'],
    ),
    ...single(undefined, editorSprite('terminal-strip-Horizontal'), 'default'),
  },
  TerminalStripVerticalSprite: {
    title: '端子排(纵向)',
    code: 'dzpzx',
    letters: 'XT',
    isJunction: true,
    width: 40,
    height: 173,
    ...pairs(
      STRIP.map((y) => [2, y, 27, y] as const),
      '组',
      ['左', '右'],
    ),
    ...single(undefined, editorSprite('terminal-strip-vertical'), 'default'),
  },
} satisfies DeviceFamily
