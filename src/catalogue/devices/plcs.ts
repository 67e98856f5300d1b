/*
 * Builds the records of four controllers from two housings, each of which comes with relay or
 * transistor outputs. `plc` gives the naming and the picture, while `fortyPoints` or
 * `fortyEightPoints` gives size, terminals, loads, lamps and buttons; the two halves share no key,
 * so they can be spread together. Terminals are made by `terminal`, which picks the wire settings
 * from the marking alone. `withLoads` then finds pins by their marking and numbers them from 1 by
 * position, so the order of the rows fixes the pin numbers.
 */
import type { Box, DeviceFamily, DeviceRecord, Pin, PinPair, WireSettings } from './record.ts'

/**
 * The fallback for any terminal that is neither mains nor sensor supply, thus for inputs, outputs
 * and their commons.
 */
const CONTROL: WireSettings = { wireCircuitType: 'control' }

/** The controller's own supply for sensors and switches. */
const sensor24 = (wireDcPolarity: 'positive' | 'negative'): WireSettings => ({
  ...CONTROL,
  wireDcPolarity,
  wireDcSourceGroup: 'sensor24',
  wireDcVoltage: 24,
})
/**
 * Looked up by the exact marking: `M` is the supply's minus, but `1M` and `2M` aren't listed and
 * get the plain control settings.
 */
const SENSOR_SUPPLY: Record<string, WireSettings> = {
  'L+': sensor24('positive'),
  M: sensor24('negative'),
  '24V': sensor24('positive'),
  '0V': sensor24('negative'),
}

/** Wires on the mains terminals take after what they lead to. */
const MAINS = new Set(['L', 'L1', 'N', 'E'])

/**
 * Mains terminals get no `wire` key at all. `extendWidth` is 1 unless the caller asks for more.
 */
const terminal = (mark: string, x: number, y: number, extendWidth = 1): Pin =>
  MAINS.has(mark) ? { mark, x, y, extendWidth } : { mark, x, y, extendWidth, wire: SENSOR_SUPPLY[mark] ?? CONTROL }

/** It draws current itself, and so does each input that has voltage against their common. */
const withLoads = (pins: readonly Pin[]): Pick<DeviceRecord, 'pins' | 'loads'> => {
  // Gives pin numbers, not array positions, hence the `+ 1`.
  const find = (pattern: RegExp) => pins.flatMap(({ mark }, at) => (pattern.test(mark!) ? [at + 1] : []))
  const common = find(/^(1M|S\/S)$/)[0]!
  // The anchors keep out `L+`, `1L` and `2L+`. The larger housing yields [26, 27], the smaller one
  // [16, 17].
  const supply: PinPair = [find(/^L1?$/)[0]!, find(/^N$/)[0]!]
  // Both housings have 24 inputs, which makes 25 loads with the supply. On the larger one the
  // common is pin 1 and the inputs run from [1, 2] to [1, 25].
  return { pins, loads: [supply, ...find(/^[IX]\d/).map((input): PinPair => [common, input])] }
}

/**
 * The only state is `default`, which `first` has to name. `as const` keeps `limitGroup` from
 * widening to a plain string.
 */
const plc = (title: string, code: string, alsoCalled: string, imageSet: string, file: string) => ({
  title,
  code,
  alsoCalled,
  limitGroup: 'PLC' as const,
  imageSet,
  images: { defaultImg: `sprite/simplc-${file}.png` },
  thumb: 'defaultImg',
  states: { default: 'defaultImg' },
  first: 'default',
})

/** `count` lamps of `size` units, `pitch` apart. */
const lamps = (x: number, y: number, count: number, pitch: number, size: number): Box => ({
  x,
  y,
  width: pitch * (count - 1) + size,
  height: size,
})

// The larger pair: one row of terminals above, one below.

const TOP_X = [
  15, 26.7, 37.9, 49.7, 61.5, 73, 84.5, 96, 107.5, 118.9, 130.4, 141.9, 153.5, 164.9, 176.4, 187.9, 199.4, 210.9, 222.6,
  234.1, 245.6, 257.1, 268.8, 281.1, 291.6, 303.3, 314.9, 326.7,
]
/**
 * 22 places: 20 for the marks a model passes in, then `L+` and `M`.
 */
const BOTTOM_X = [
  78.5, 90.3, 102.1, 113.9, 124.7, 136.5, 148.3, 160, 171.8, 183.5, 195.2, 206.7, 218.5, 230.3, 241.8, 253.3, 264.8,
  276.3, 287.8, 299.6, 311.4, 323.2,
]
/**
 * Numbers bits in bytes of eight, with `to` left out: bits('Q', 12, 16) gives Q1.4 to Q1.7, as 12
 * >> 3 is 1 and 12 & 7 is 4.
 */
const bits = (area: string, from: number, to: number) =>
  Array.from({ length: to - from }, (_, i) => `${area}${(from + i) >> 3}.${(from + i) & 7}`)

/**
 * Pairs marks and places by position. There must be no more marks than places; the `!` would hide
 * a missing x from the type check.
 */
const row = (marks: string[], xs: number[], y: number) => marks.map((mark, i) => terminal(mark, xs[i]!, y))

/**
 * Used for both `screens` and `taps`, so the drawn button and the area that answers a finger stay
 * the same.
 */
const LARGER_BUTTONS = {
  monitor: { x: 6, y: 168, width: 44, height: 50 },
  download: { x: 6, y: 218, width: 44, height: 50 },
}

/**
 * `bottom` must hold exactly 20 marks to fill the lower row up to `L+`. The upper row comes first
 * and takes pins 1 to 28, the lower one 29 to 50.
 */
const fortyPoints = (bottom: string[]) => ({
  width: 352,
  height: 276,
  ...withLoads([
    ...row(['1M', ...bits('I', 0, 24), 'L1', 'N', 'E'], TOP_X, 24.2),
    ...row([...bottom, 'L+', 'M'], BOTTOM_X, 246.6),
  ]),
  screens: {
    mode: { x: 20, y: 68, width: 118, height: 14 },
    status: { x: 36, y: 108, width: 6, height: 6 },
    stop: { x: 36, y: 120, width: 6, height: 6 },
    error: { x: 36, y: 130, width: 6, height: 6 },
    inputs0: lamps(168, 68, 8, 8.5, 6),
    inputs1: lamps(260, 68, 8, 8.5, 6),
    inputs2: lamps(174, 100, 8, 8.5, 6),
    outputs0: lamps(174, 142, 8, 8.5, 6),
    outputs1: lamps(266.5, 142, 8, 8.5, 6),
    ...LARGER_BUTTONS,
  },
  taps: LARGER_BUTTONS,
})

// The smaller pair: two staggered rows above, two below, numbered in octal.

const STAGGERED: { y: number; terminals: [mark: string, x: number][] }[] = [
  {
    y: 4,
    terminals: [
      ['E', 78],
      ['S/S', 91],
      ['0V', 104],
      ['X0', 117],
      ['X2', 129.7],
      ['X4', 142.4],
      ['X6', 155.1],
      ['X10', 167.8],
      ['X12', 180.5],
      ['X14', 193.2],
      ['X16', 205.9],
      ['X20', 218.8],
      ['X22', 231.5],
      ['X24', 244.4],
      ['X26', 257.1],
    ],
  },
  {
    y: 17,
    terminals: [
      ['L', 71.8],
      ['N', 84.8],
      ['24V', 110.8],
      ['X1', 123.8],
      ['X3', 136.8],
      ['X5', 149.8],
      ['X7', 162.5],
      ['X11', 175.2],
      ['X13', 187.9],
      ['X15', 200.6],
      ['X17', 213.3],
      ['X21', 226],
      ['X23', 238.7],
      ['X25', 251.4],
      ['X27', 264.1],
    ],
  },
  {
    y: 169.8,
    terminals: [
      ['Y0', 74],
      ['Y2', 87],
      ['Y4', 113.5],
      ['Y6', 126.7],
      ['Y10', 153],
      ['Y12', 165.8],
      ['Y14', 193.2],
      ['Y16', 205.9],
      ['Y20', 219.8],
      ['Y22', 232.5],
      ['Y24', 245.4],
      ['Y26', 258.1],
      ['COM', 270],
    ],
  },
  {
    y: 183,
    terminals: [
      ['COM1', 68],
      ['Y1', 80],
      ['Y3', 93],
      ['COM2', 107],
      ['Y5', 119.5],
      ['Y7', 132.5],
      ['COM3', 146],
      ['Y11', 159.5],
      ['Y13', 172.5],
      ['COM4', 186],
      ['Y15', 199],
      ['Y17', 212],
      ['Y21', 226],
      ['Y23', 238.7],
      ['Y25', 251.4],
      ['Y27', 264.1],
    ],
  },
]
/** The longer the marking, the further a finger may miss the terminal. */
const reachOf = (mark: string) => (/^COM\d/.test(mark) ? 1.4 : /^[XY]\d\d/.test(mark) ? 1.3 : 1)

const SMALLER_BUTTONS = {
  monitor: { x: 12, y: 100, width: 40, height: 46 },
  download: { x: 12, y: 147, width: 40, height: 46 },
}

/**
 * `commons` maps a marking in the table to the one printed on this model. Only the text changes,
 * so both models number their 59 pins alike. A renamed terminal has reach 1: COM1 reaches 1.4
 * under its own name, but 1 as `+V0`.
 */
const fortyEightPoints = (commons: Record<string, string> = {}) => ({
  width: 300,
  height: 196,
  ...withLoads(
    STAGGERED.flatMap(({ y, terminals }) =>
      terminals.map(([mark, x]) => terminal(commons[mark] ?? mark, x, y, commons[mark] ? 1 : reachOf(mark))),
    ),
  ),
  screens: {
    mode: { x: 2, y: 13, width: 68, height: 14 },
    runSwitch: { x: 16, y: 60, width: 36, height: 14 },
    power: { x: 260, y: 77, width: 6, height: 6 },
    run: { x: 260, y: 87, width: 6, height: 6 },
    battery: { x: 260, y: 98, width: 6, height: 6 },
    error: { x: 260, y: 109, width: 6, height: 6 },
    inputsA: lamps(163, 57, 16, 7.6, 5),
    inputsB: lamps(163, 68, 8, 7.6, 5),
    outputsA: lamps(162, 115.5, 16, 7.6, 5),
    outputsB: lamps(162, 126.5, 8, 7.6, 5),
    ...SMALLER_BUTTONS,
  },
  // The switch is small; a finger isn't.
  taps: { runSwitch: { x: 4, y: 50, width: 56, height: 34 }, ...SMALLER_BUTTONS },
})

/**
 * The keys are the type names under which the palette lists these devices. In the first record
 * each output group of four starts with its own common: for `first` 4 and `i` 1 that is 2L, then
 * Q0.4 to Q0.7.
 */
export const plcs = {
  Plc2Sprite: {
    ...plc('200SM(继电器输出)', '200smartmt40', '西门子', 'plc2', '200smjd'),
    ...fortyPoints([0, 4, 8, 12].flatMap((first, i) => [`${i + 1}L`, ...bits('Q', first, first + 4)])),
  },
  Plc2ST40Sprite: {
    ...plc('200SM(晶体管输出)', '200smartst40', '西门子', 'plc2ST40', '200smjt'),
    ...fortyPoints(['2L+', '2M', ...bits('Q', 0, 8), '3L+', '3M', ...bits('Q', 8, 16)]),
  },
  Plc3umrSprite: {
    ...plc('3U(继电器输出)', 'fx3u48mr', '三菱', 'plc3umr', '3ujd'),
    ...fortyEightPoints(),
  },
  Plc3umtSprite: {
    ...plc('3U(晶体管输出)', 'fx3u48mt', '三菱', 'plc3umt', '3ujt'),
    ...fortyEightPoints({ COM1: '+V0', COM2: '+V1', COM3: '+V2', COM4: '+V3', COM: '+V4' }),
  },
} satisfies DeviceFamily
