/*
 * Describes frequency converters: terminals with the settings their wires take, places for screens
 * and keys, and one picture per model. Small builders turn rows of names and x values into pins;
 * they pair the two lists by index, so both must be equally long. The rows are then joined into
 * one list, and groups address terminals by their one-based place in it, so the order of rows
 * matters as much as the order within them. Key areas measured on the double-sized picture go
 * through half: 118, 232, 49, 52 becomes 59, 116, 24.5, 26.
 */
import type { Box, DeviceFamily, Pin, PinGroup, WireSettings } from './record.ts'

/**
 * The fallback for control terminals that give no supply, and the base of the polarity settings
 * below, which therefore remain control wires.
 */
const CONTROL: WireSettings = { wireCircuitType: 'control' }
const POWER: WireSettings = { wireCircuitType: 'power' }
/**
 * Adds only the polarity. Which source it belongs to, and at what voltage, comes from the two
 * supply fragments.
 */
const POSITIVE: WireSettings = { ...CONTROL, wireDcPolarity: 'positive' }
const NEGATIVE: WireSettings = { ...CONTROL, wireDcPolarity: 'negative' }

/** The two supplies that a drive gives its control terminals. */
const ANALOG_10 = { wireDcSourceGroup: 'analog10', wireDcVoltage: 10 }
/**
 * A source group ties the plus and minus of one supply together and keeps them apart from the
 * other supply's, which a polarity alone could not do.
 */
const CONTROL_24 = { wireDcSourceGroup: 'control24', wireDcVoltage: 24 }
/**
 * Merges to circuit type control, polarity positive, source group analog10 and 10 volts. The
 * fragments have no key in common, so the order of the spreads does not matter here.
 */
const PLUS_10: WireSettings = { ...POSITIVE, ...ANALOG_10 }
const MINUS_10: WireSettings = { ...NEGATIVE, ...ANALOG_10 }
const PLUS_24: WireSettings = { ...POSITIVE, ...CONTROL_24 }
const MINUS_24: WireSettings = { ...NEGATIVE, ...CONTROL_24 }

/**
 * All four states must be keys of the record although they look alike, because the changing parts
 * are drawn over the picture.
 */
const STATES = ['off', 'stop', 'run', 'error']
/**
 * The image name is passed in because it serves as key of images, as thumb and as the target of
 * each state, and the three have to agree. For V20Sprite, off, stop, run and error all lead to
 * bodyImg, whose path is sprite/v20-voriva.png. That prefix makes the image table count it as a
 * store picture, to be fetched before the device is added or loaded.
 */
const looks = (imageSet: string, image: string, file: string) => ({
  limitGroup: 'VFD' as const,
  imageSet,
  images: { [image]: `sprite/${file}.png` },
  thumb: image,
  states: Object.fromEntries(STATES.map((state) => [state, image])),
  first: 'off',
})

/** Terminals in a row, by the checker's names, which are also printed. */
const across = (labels: string[], xs: number[], y: number, wire?: WireSettings): Pin[] =>
  labels.map((label, i) => ({ label, x: xs[i]!, y, wire }))

/** A row of control terminals, some of which give a supply. */
const control = (labels: string[], xs: number[], y: number, supplies: Record<string, WireSettings> = {}): Pin[] =>
  labels.map((label, i) => ({ label, x: xs[i]!, y, extendWidth: 1, wire: supplies[label] ?? CONTROL }))

/** The rectifier takes the phases in any order. */
const mains = (...pins: [r: number, s: number, t: number]): PinGroup => ({ pins, label: '三相输入' })
/**
 * For terminals that share one potential inside the drive. The numbers are places in the finished
 * pins list, not the numbers printed on the terminals.
 */
const bridged = (pins: number[], label: string): PinGroup => ({ pins, label, bridged: true })

/** A key or screen given in pixels of a picture twice as large as the device. */
const half = (x: number, y: number, width: number, height: number): Box => ({
  x: x / 2,
  y: y / 2,
  width: width / 2,
  height: height / 2,
})

// The drive with a plain keypad.

/** The checker only counts this drive's terminals. */
const printed = (marks: string[], xs: number[], y: number, wire: WireSettings): Pin[] =>
  marks.map((mark, i) => ({ mark, x: xs[i]!, y, wire }))

/**
 * Looked up by the printed mark, so the three AGND terminals all get the minus of the 10 V supply.
 * A mark that is not a key here, such as DI1, falls back to plain control wiring.
 */
const GENERIC_WIRES: Record<string, WireSettings> = {
  '+10V': PLUS_10,
  AGND: MINUS_10,
  '+24V': PLUS_24,
  GND: MINUS_24,
}
/**
 * Suits columns: place receives the index and returns both coordinates, where the row builders
 * have a fixed y.
 */
const generic = (marks: string[], place: (i: number) => { x: number; y: number }): Pin[] =>
  marks.map((mark, i) => ({ mark, ...place(i), wire: GENERIC_WIRES[mark] ?? CONTROL }))

/**
 * Since these pins carry no labels, their order alone identifies them. The power row takes 1 to 8,
 * the relay row 9 to 17, the left column 18 to 26 and the right column 27 to 35. The first
 * terminal on the left sits at 43.5, off the regular step; the next follows at 43 + 25 = 68.
 */
const GENERIC_PINS: Pin[] = [
  ...printed(
    ['U1', 'V1', 'W1', 'BRK+', 'BRK-', 'U2', 'V2', 'W2'],
    [2.5, 30.5, 58.5, 86, 114, 142, 169.5, 197],
    284.5,
    POWER,
  ),
  ...printed(
    ['RO1C', 'RO1A', 'RO1B', 'RO2C', 'RO2A', 'RO2B', 'RO3C', 'RO3A', 'RO3B'],
    [2.5, 27, 51.5, 75.5, 100, 124.5, 148.5, 173.5, 198],
    2.5,
    CONTROL,
  ),
  ...generic(['SCR', 'AI1', 'AGND', '+10V', 'AI2', 'AGND', 'AO1', 'AO2', 'AGND'], (i) => ({
    x: 2.5,
    y: i ? 43 + 25 * i : 43.5,
  })),
  ...generic(['+24V', 'GND', 'DCOM', 'DI1', 'DI2', 'DI3', 'DI4', 'DI5', 'DI6'], (i) => ({ x: 197, y: 44.5 + 25 * i })),
]

// The drive with an assistant panel: 27 control terminals in one column, the power terminals below.

/** Whether a tap on the drive's lower half shows its terminals enlarged. So far zooming on the panel does. */
const ACS510_TERMINAL_VIEW = false

/**
 * Listed from top to bottom, because the place in this list becomes the number in the label: the
 * first relay contact is entry 19 and is labelled 19 RO1C. The AGND entries are 3, 6 and 9, as the
 * bridge in the record expects. Inputs step by 12 from DCOM, so DI1 lies at 192.16; relays step by
 * 36 and their contacts by 12, which puts RO2A at 265.16 + 36 + 12 = 313.16. The tuple annotations
 * stop the mapped entries from widening to mixed arrays.
 */
const ACS510_CONTROL: [name: string, y: number, wire?: WireSettings][] = [
  ['SCR', 47.36],
  ['AI1', 59.28],
  ['AGND', 71.19, MINUS_10],
  ['+10V', 83.11, PLUS_10],
  ['AI2', 95.02],
  ['AGND', 106.94, MINUS_10],
  ['AO1', 118.86],
  ['AO2', 130.77],
  ['AGND', 142.69, MINUS_10],
  ['+24V', 156.16, PLUS_24],
  ['GND', 168.16, MINUS_24],
  ['DCOM', 180.16],
  ...[1, 2, 3, 4, 5, 6].map((n): [string, number] => [`DI${n}`, 180.16 + 12 * n]),
  ...[1, 2, 3].flatMap((relay) =>
    ['C', 'A', 'B'].map((contact, i): [string, number] => [`RO${relay}${contact}`, 265.16 + 36 * (relay - 1) + 12 * i]),
  ),
]

// The compact drives: a row or two of control terminals below the keys.

const V20_CONTROL = [
  '10V',
  'AI1',
  'AI2',
  'AO1',
  '0V',
  'P+',
  'N-',
  'DI1',
  'DI2',
  'DI3',
  'DI4',
  'DIC',
  '24V',
  '0V',
  'DO1+',
  'DO1-',
]
/**
 * Four power-side pins come first, so a control terminal printed n is pin n + 4: 5 0V is pin 9 and
 * 14 0V is pin 18, the pair bridged in the record. The printed number is part of the label and
 * also of the supply key, which lets the two 0V terminals belong to different supplies. The row of
 * three takes 21 to 23, which makes the motor-side PE pin 24.
 */
const V20_PINS: Pin[] = [
  { mark: 'PE', label: 'PE（输入侧）', x: 74, y: 14 },
  ...across(['L1', 'L2', 'L3'], [120, 155, 190], 25, POWER),
  ...control(
    V20_CONTROL.map((name, i) => `${i + 1} ${name}`),
    V20_CONTROL.map((_, i) => 12 * (i + 1)),
    290,
    { '1 10V': PLUS_10, '5 0V': MINUS_10, '13 24V': PLUS_24, '14 0V': MINUS_24 },
  ),
  ...control(['17 DO2 NC', '18 DO2 NO', '19 DO2 C'], [215, 228, 241], 313),
  { mark: 'PE', label: 'PE（电机侧）', x: 24, y: 330 },
  ...across(['U', 'V', 'W', 'DC-', 'DC+'], [57, 90, 123.5, 156.5, 189.5], 330, POWER),
]

/**
 * The rows hold 5, 3, 12 and 6 pins. The third therefore starts at 9, its two +24V terminals are
 * 16 and 17, its two DCM terminals 18 and 19, and the mains phases begin at 21. Supply keys must
 * match the suffixed names exactly, or the terminal falls back to plain control wiring.
 */
const MS300_PINS: Pin[] = [
  ...control(['+10V', 'ACM', 'AVI', 'ACI', 'AFM'], [17.5, 30, 42, 54, 66], 227, { '+10V': PLUS_10, ACM: MINUS_10 }),
  ...control(['RA', 'RB', 'RC'], [133, 146, 159], 205),
  ...control(
    ['MI1', 'MI2', 'MI3', 'MI4', 'MI5', 'MI6', 'MI7', '+24V-1', '+24V-2', 'DCM-1', 'DCM-2', 'DFM'],
    [15.5, 27.7, 39.9, 52, 64, 76, 88, 100, 112, 124, 136, 148],
    259,
    { '+24V-1': PLUS_24, '+24V-2': PLUS_24, 'DCM-1': MINUS_24, 'DCM-2': MINUS_24 },
  ),
  ...across(['R/L1', 'S/L2', 'T/L3', 'U/T1', 'V/T2', 'W/T3'], [24.5, 48.5, 73, 97, 121, 145], 323, POWER),
]

/**
 * Eleven control terminals put R, S and T at 12 to 14. BR and (+) have a call of their own because
 * they get no wire settings, unlike their neighbours. The two PE terminals, pins 17 and 21, print
 * the same mark and are told apart by label.
 */
const MD200_PINS: Pin[] = [
  ...control(
    ['DI1', 'DI2', 'DI3', 'DI4', 'COM', 'AI', 'AO', '10V', 'GND', 'TA', 'TC'],
    [6.2, 18.8, 31.4, 44, 56.5, 69, 81.5, 93.5, 106.5, 143, 155.5],
    235.1,
    { COM: MINUS_24, '10V': PLUS_10, GND: MINUS_10 },
  ),
  ...across(['R', 'S', 'T'], [20, 44.5, 68.5], 286, POWER),
  ...across(['BR', '(+)'], [93, 118], 286),
  { label: 'PE（输入侧）', mark: 'PE', x: 33.2, y: 317.5, wire: POWER },
  ...across(['U', 'V', 'W'], [57.2, 81.2, 105.2], 317.5, POWER),
  { label: 'PE（电机侧）', mark: 'PE', x: 129.2, y: 317.5, wire: POWER },
]

/** Frequency converters. Their screens and lamps are drawn by code, on the places given here; their keys are printed. */
export const drives = {
  VFDSprite: {
    title: '变频器',
    code: 'bpq',
    width: 210,
    height: 298,
    pins: GENERIC_PINS,
    ...looks('vfd', 'defaultImg', 'vfd'),
    screens: { link: { x: 24, y: 35, width: 56, height: 13 }, display: { x: 46, y: 74, width: 121, height: 50 } },
    taps: {
      leftSoft: { x: 40, y: 135, width: 30, height: 40 },
      up: { x: 70, y: 135, width: 60, height: 40 },
      rightSoft: { x: 130, y: 135, width: 37, height: 40 },
      control: { x: 40, y: 175, width: 30, height: 25 },
      down: { x: 70, y: 175, width: 60, height: 25 },
      direction: { x: 130, y: 175, width: 37, height: 25 },
      stop: { x: 40, y: 200, width: 53, height: 36 },
      start: { x: 116, y: 200, width: 51, height: 36 },
      example: { x: 24, y: 35, width: 56, height: 15 },
    },
  },
  ACS510Sprite: {
    title: 'ACS510 变频器',
    code: 'acs510bpq',
    width: 183.5,
    height: 372,
    pins: [
      ...ACS510_CONTROL.map(([name, y, wire], i) => ({
        label: `${i + 1} ${name}`,
        x: 1.99,
        y,
        extendWidth: 1,
        wire: wire ?? CONTROL,
      })),
      ...across(
        ['U1/L1', 'V1/L2', 'W1/L3', 'BRK+', 'BRK-', 'U2', 'V2', 'W2'],
        [38.23, 56.58, 75.31, 93.66, 112.01, 130.74, 149.09, 167.83],
        357.87,
        POWER,
      ),
    ],
    groups: [bridged([3, 6, 9], 'AGND内部等电位')],
    ...looks('acs510', 'bodyImg', 'acs510-voriva'),
    screens: {
      display: { x: 58.87, y: 48.89, width: 84.1, height: 55 },
      analogModes: { x: 0.38, y: 26.74, width: 29.05, height: 16.04 },
    },
    taps: {
      leftSoft: half(118, 232, 49, 52),
      rightSoft: half(235, 232, 52, 52),
      up: half(168, 232, 66, 52),
      down: half(164, 286, 74, 46),
      control: half(118, 286, 45, 48),
      help: half(241, 286, 41, 48),
      stop: half(111, 335, 91, 54),
      start: half(205, 335, 90, 54),
      screen: half(100, 62, 207, 168),
      // Larger than the two switches as drawn: a finger is.
      voltage1: { x: 0, y: 20, width: 46, height: 14 },
      voltage2: { x: 0, y: 34, width: 46, height: 12.3 },
      ...(ACS510_TERMINAL_VIEW ? { terminals: half(69, 313, 229, 276) } : {}),
    },
  },
  V20Sprite: {
    title: 'V20 变频器',
    code: 'v20bpq',
    width: 271,
    height: 344,
    pins: V20_PINS,
    groups: [mains(2, 3, 4), bridged([1, 24], 'PE内部等电位'), bridged([9, 18], '0V内部等电位')],
    ...looks('v20', 'bodyImg', 'v20-voriva'),
    screens: { display: { x: 68, y: 67, width: 120, height: 44 }, status: { x: 215, y: 69, width: 9, height: 9 } },
    taps: {
      screen: half(132, 128, 250, 102),
      stop: half(132, 268, 46, 54),
      run: half(198, 268, 46, 54),
      menu: half(264, 268, 46, 54),
      ok: half(330, 268, 52, 54),
      up: half(408, 164, 58, 64),
      down: half(408, 234, 58, 64),
    },
  },
  MS300Sprite: {
    title: 'MS300变频器',
    code: 'ms300bpq',
    width: 182.5,
    height: 344,
    pins: MS300_PINS,
    groups: [mains(21, 22, 23), bridged([16, 17], '+24V internal common'), bridged([18, 19], 'DCM internal common')],
    ...looks('ms300', 'bodyImg', 'ms300-voriva'),
    screens: {
      display: { x: 28, y: 19, width: 86, height: 44 },
      run: { x: 26, y: 23, width: 5, height: 5 },
      forward: { x: 26, y: 40, width: 5, height: 5 },
      reverse: { x: 26, y: 56, width: 5, height: 5 },
      stop: { x: 109.5, y: 29, width: 5, height: 5 },
      plc: { x: 109.5, y: 38, width: 5, height: 5 },
    },
    taps: {
      screen: half(54, 36, 176, 94),
      run: half(42, 142, 80, 48),
      stop: half(42, 196, 80, 52),
      up: half(142, 142, 80, 48),
      down: half(142, 196, 80, 52),
      mode: half(242, 142, 80, 48),
      enter: half(242, 196, 80, 52),
    },
  },
  MD200Sprite: {
    title: 'MD200变频器',
    code: 'md200bpq',
    width: 173,
    height: 344,
    pins: MD200_PINS,
    groups: [mains(12, 13, 14), bridged([17, 21], 'PE内部等电位')],
    ...looks('md200', 'bodyImg', 'md200-voriva'),
    screens: {
      display: { x: 41, y: 31, width: 92, height: 38 },
      analogMode: { x: 70, y: 211, width: 74, height: 13 },
    },
    taps: {
      screen: half(80, 58, 188, 84),
      program: half(88, 142, 40, 42),
      up: half(152, 142, 40, 42),
      enter: half(216, 142, 42, 42),
      multi: half(88, 188, 40, 42),
      down: half(152, 188, 40, 42),
      shift: half(216, 188, 42, 42),
      run: half(94, 236, 68, 34),
      stop: half(180, 236, 80, 34),
      analogMode: { x: 70, y: 208, width: 74, height: 24 },
    },
  },
} satisfies DeviceFamily
