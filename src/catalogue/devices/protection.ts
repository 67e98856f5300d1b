/*
 * Describes the protective devices as plain data, mostly put together by small builders. Pins are
 * known by their place in the list, counted from 1, so `joins`, `groups`, `poles` and `loads` hold
 * only while the order of the pins stands. The residual-current devices take pins from `poles`,
 * whose contacts close in state `on`; fuse poles and the through conductors of the motor
 * protectors carry no `when` and stay joined in every state. The looks spread into a record supply
 * its state names, and a pin's `when` has to use the same words. `satisfies` checks the records
 * yet keeps their exact keys in the type.
 */
import { onOff, single } from './looks.ts'
import { PHASE_POLES, poles, THREE_POLES, TWO_POLES } from './poles.ts'
import type { Box, DeviceFamily, DeviceRecord, Pin } from './record.ts'

/**
 * Marks by pole from the left, upper terminal first. They replace the default numbering, which
 * would print 7 and 8 at the fourth pole. The 3P+N device takes all four rows, the 1P+N one only
 * the first and the last, giving 1 over 2 and N over N. `poles` assigns marks before it reverses
 * the incoming pins, so with four columns pin 1 is the upper N at x 94 and pin 4 is the one marked
 * 1 at x 11.5. `as const` keeps each row a pair, as `marks` demands; plain string arrays would not
 * fit.
 */
const THREE_AND_N = [
  ['1', '2'],
  ['3', '4'],
  ['5', '6'],
  ['N', 'N'],
] as const

/** Poles in pin order, each with its upper and its lower terminal. They conduct until a short circuit blows them. */
const fusePoles = (columns: readonly number[]): Pin[] =>
  columns.flatMap((x, pole) => {
    // A single pole needs no ordinal, so its labels are just 进线端子 and 出线端子. Otherwise the pole's
    // index picks a numeral from a string of four, which makes four poles the most that can be
    // named. The pins of a pole are neighbours here, unlike in `poles`, where all upper terminals
    // come first: the third pole (index 2) yields pins 5 and 6, and pin 6 joins 2 * 2 + 1 = 5.
    const name = columns.length === 1 ? '' : `第${'一二三四'[pole]}个`
    return [
      { label: `${name}进线端子`, mark: `${2 * pole + 1}`, x, y: 5.5 },
      { label: `${name}出线端子`, mark: `${2 * pole + 2}`, x, y: 90.5, joins: 2 * pole + 1 },
    ]
  })

/**
 * The number of columns decides everything but the pin positions: three columns give a width of
 * 87, the code `rdq3p` and the picture `fuse-3p.png`, so a new pole count also needs a picture
 * under that name. Each pole forms its own group, pins 1 and 2, then 3 and 4, and so on. As they
 * share one label, the checker accepts any pole in place of another and either end of a pole
 * first.
 */
const fuse = (columns: readonly number[]): DeviceRecord => ({
  title: `熔断器(${columns.length}P)`,
  code: `rdq${columns.length}p`,
  letters: 'FU',
  alsoCalled: '保险丝',
  width: columns.length * 29,
  height: 106,
  pins: fusePoles(columns),
  groups: columns.map((_, pole) => ({ pins: [2 * pole + 1, 2 * pole + 2], label: '熔芯' })),
  ...single(`fuse${columns.length}p`, `sprite-v2/fuse-${columns.length}p.png`, 'default'),
})

/**
 * `lines` runs from left to right and sets the pin numbers: with four lines they are pins 1 to 4
 * and earth is pin 5, always the last. No pin has `joins`, so the record declares no conducting
 * path between the lines or to earth. `earthX` is passed in because the earth clamp sits near the
 * middle of the row rather than under a line: 24 for lines at 10 and 37.5.
 */
const surge = (lines: readonly (readonly [number, string])[], earthX: number): DeviceRecord => ({
  title: `浪涌保护器(${lines.length}P)`,
  code: `lybhq${lines.length}p`,
  letters: 'FV',
  alsoCalled: '防雷器 避雷器',
  width: lines.length * 29,
  height: 106,
  pins: [
    ...lines.map(([x, mark], index) => ({
      label: lines.length === 1 ? '进线端子' : `第${'一二三四'[index]}个进线端子`,
      mark,
      x,
      y: 5.5,
    })),
    { label: '接地端子', mark: 'PE', x: earthX, y: 90.5 },
  ],
  ...single(`surge${lines.length}pProtector`, `sprite-v2/surge-${lines.length}p-protector.png`, 'default'),
})

/** Lamps and countdown of a voltage protector. */
const voltageScreens = (lampX: number, countX: number, countWidth: number): Record<string, Box> => ({
  powerLamp: { x: lampX, y: 55, width: 12, height: 6 },
  protectLamp: { x: lampX, y: 66, width: 12, height: 6 },
  countdown: { x: countX, y: 46, width: countWidth, height: 12 },
})

/**
 * These have to be spread first into a device's pins, because their joints count from the start of
 * the list. The upper row runs from right to left and the lower one from left to right, so pin 4
 * at x 20 lies under pin 3 at x 22 and joins it. Without `when` the three paths conduct even in
 * `overload` and `phaseLoss`: the protector acts on a circuit only through its auxiliary contact.
 */
const THROUGH_POLES: Pin[] = [
  { mark: '1', x: 102, y: 2 },
  { mark: '2', x: 62, y: 2 },
  { mark: '3', x: 22, y: 2 },
  { mark: '4', x: 20, y: 110, joins: 3 },
  { mark: '5', x: 60, y: 110, joins: 2 },
  { mark: '6', x: 104, y: 110, joins: 1 },
]
/**
 * Spread straight after the six through poles, these become pins 7 and 8, which is what `loads:
 * [[7, 8]]` refers to, and the auxiliary contact follows as pins 9 and 10. The JD8 record leaves
 * them out, so there the contact moves up to 7 and 8, its joint names pin 7, and no load is
 * listed.
 */
const PROTECTOR_SUPPLY: Pin[] = [
  { mark: 'A1', x: 82, y: 20 },
  { mark: 'A2', x: 122, y: 20 },
]
/** Its two lamps tell a running motor and a fault; without a supply of its own it has only the second one. */
const protectorLooks = (imageSet: string, file: string, hasSupply = true) => ({
  imageSet,
  images: {
    defaultImg: file,
    ...(hasSupply ? { runImg: file.replace('.png', '-run.png') } : {}),
    faultImg: file.replace('.png', '-fault.png'),
  },
  thumb: 'defaultImg',
  states: {
    normal: 'defaultImg',
    overload: 'faultImg',
    ...(hasSupply ? { on: 'runImg' } : {}),
    phaseLoss: 'faultImg',
    // The contact has closed again.
    phaseLossOver: 'faultImg',
  },
  first: 'normal',
})
/**
 * The keys repeat state names from `protectorLooks`, which is what ties a bubble to its state;
 * rename both together. The device is in one state at a time, so all may stand at the same place.
 * `phaseLossOver` keeps the text of `phaseLoss`, just as it keeps the fault picture, although the
 * contact is joined again: the NC pair of the JD5 is open only in `overload` and `phaseLoss`,
 * while the NO pair is open in `normal` as well. JD8 has no `on` state, so that entry has no state
 * to go with there.
 */
const PROTECTOR_BUBBLES = {
  on: { text: '运行', x: 50, y: 50 },
  overload: { text: '过载', x: 50, y: 50 },
  phaseLoss: { text: '断相', x: 50, y: 50 },
  phaseLossOver: { text: '断相', x: 50, y: 50 },
}

/** Residual-current devices, fuses, surge and voltage protectors, phase monitor and motor protectors. */
export const protection = {
  Fuse1PSprite: fuse([9.5]),
  Fuse2PSprite: fuse([10, 37.5]),
  Fuse3PSprite: fuse([10.5, 38, 65.5]),
  Fuse4PSprite: fuse([11.5, 39, 66.5, 94]),
  Rcd1PNSprite: {
    title: '漏保(1P+N)',
    code: 'lb1pn',
    letters: 'QF',
    alsoCalled: '漏电断路器 漏电开关 漏保',
    width: 58,
    height: 106,
    pins: poles([10, 37.5], 5.5, 90.5, { neutral: true, marks: [THREE_AND_N[0], THREE_AND_N[3]] }),
    ...onOff('rcd1pn', 'sprite-v2/rcd-1pn'),
  },
  Rcd2PSprite: {
    title: '漏电保护器(2P)',
    code: 'ldbhq2p',
    letters: 'QF',
    alsoCalled: '漏电断路器 漏电开关 漏保',
    width: 87,
    height: 106,
    pins: poles([11.5, 39], 5.5, 90.5),
    poles: TWO_POLES,
    ...onOff('rcd2p', 'sprite-v2/rcd-2p'),
  },
  Rcd3PSprite: {
    title: '漏电保护器(3P)',
    code: 'ldbhq3p',
    letters: 'QF',
    alsoCalled: '漏电断路器 漏电开关 漏保',
    width: 116,
    height: 106,
    pins: poles([11.5, 39, 66.5], 5.5, 90.5),
    poles: THREE_POLES,
    ...onOff('rcd3p', 'sprite-v2/rcd-3p'),
  },
  Rcd3PNSprite: {
    title: '漏电保护器(3P+N)',
    code: 'ldbhq3pn',
    letters: 'QF',
    alsoCalled: '漏电断路器 漏电开关 漏保',
    width: 116,
    height: 106,
    pins: poles([11.5, 39, 66.5, 94], 5.5, 90.5, { neutral: true, marks: THREE_AND_N }),
    poles: PHASE_POLES,
    ...onOff('rcd3pn', 'sprite-v2/rcd-3pn'),
  },
  Rcd4PSprite: {
    title: '漏电保护器(4P)',
    code: 'ldbhq4p',
    letters: 'QF',
    alsoCalled: '漏电断路器 漏电开关 漏保',
    width: 145,
    height: 106,
    pins: poles([11.5, 39, 66.5, 94], 5.5, 90.5),
    poles: PHASE_POLES,
    ...onOff('rcd4p', 'sprite-v2/rcd-4p'),
  },
  Surge1PProtectorSprite: surge([[9.5, 'L']], 9.5),
  Surge2PProtectorSprite: surge(
    [
      [10, 'L'],
      [37.5, 'N'],
    ],
    24,
  ),
  Surge3PProtectorSprite: surge(
    [
      [10.5, 'L1'],
      [38, 'L2'],
      [65.5, 'L3'],
    ],
    38.5,
  ),
  Surge4PProtectorSprite: surge(
    [
      [11.5, 'L1'],
      [39, 'L2'],
      [66.5, 'L3'],
      [94, 'N'],
    ],
    53,
  ),
  Ouvp2PSprite: {
    title: '过欠压保护器(2P)',
    code: 'gqybhq2p',
    letters: 'KV',
    resistsDc: true,
    width: 58,
    height: 106,
    pins: [
      { label: 'OUT-N', x: 10, y: 5.5, joins: 3, when: 'on' },
      { label: 'OUT-L', x: 37.5, y: 5.5, joins: 4, when: 'on' },
      { label: 'IN-N', x: 10, y: 90.5 },
      { label: 'IN-L', x: 37.5, y: 90.5 },
    ],
    ...single('ouvp2p', 'sprite-v2/ouvp-2p.png', 'off', 'delay', 'on', 'fault'),
    screens: voltageScreens(7.5, 36, 20),
  },
  Ouvp4PSprite: {
    title: '过欠压保护器(4P)',
    code: 'gqybhq4p',
    letters: 'KV',
    resistsDc: true,
    width: 116,
    height: 106,
    pins: [
      { label: 'OUT-N', x: 11.5, y: 5.5, joins: 5, when: 'on' },
      { label: 'OUT-L2', x: 39, y: 5.5, joins: 6, when: 'on' },
      { label: 'OUT-L4', x: 66.5, y: 5.5, joins: 7, when: 'on' },
      { label: 'OUT-L6', x: 94, y: 5.5, joins: 8, when: 'on' },
      { label: 'IN-N', x: 11.5, y: 90.5 },
      { label: 'IN-L1', x: 39, y: 90.5 },
      { label: 'IN-L3', x: 66.5, y: 90.5 },
      { label: 'IN-L5', x: 94, y: 90.5 },
    ],
    ...single('ouvp4p', 'sprite-v2/ouvp-4p.png', 'off', 'delay', 'on', 'fault'),
    screens: voltageScreens(12.4, 66, 22),
  },
  // Its contacts follow the supply at once, not the state, so the device keeps their joints.
  PhaseMonitorRelaySprite: {
    title: '断相与相序保护继电器',
    code: 'dxyxxbhjdq',
    letters: 'KV',
    width: 97,
    height: 149,
    pins: [
      { label: '8/NC', x: 7.5, y: 4.3 },
      { label: '7/NC', x: 31.5, y: 4.3 },
      { label: '6/NO', x: 55.5, y: 4.3 },
      { label: '5/NO', x: 79.5, y: 4.3 },
      { label: '1/A(L1)', x: 7.5, y: 135.5 },
      { label: '2/B(L2)', x: 31.5, y: 135.5 },
      { label: '3/C(L3)', x: 55.5, y: 135.5 },
    ],
    groups: [
      { pins: [1, 2], label: 'NC' },
      { pins: [3, 4], label: 'NO' },
    ],
    ...single('phaseMonitorRelay', 'sprite-v2/phase-monitor-relay.png', 'fault', 'normal'),
    screens: {
      statusLight: { x: 42.5, y: 95, width: 12, height: 12 },
      powerLight: { x: 20.5, y: 95, width: 12, height: 12 },
    },
    bubbles: {
      phaseLoss: { text: '缺相', x: 28, y: 60 },
      phaseReverse: { text: '相序颠倒', x: 16, y: 60 },
      chatter: { text: '异常: 电路震荡', x: 9, y: 66 },
    },
  },
  MotorIntegratedProtectorNcSprite: {
    title: '电机保护JD5旧',
    code: 'djbhjd5j',
    letters: 'FR',
    resistsDc: true,
    width: 138,
    height: 123,
    loads: [[7, 8]],
    pins: [
      ...THROUGH_POLES,
      ...PROTECTOR_SUPPLY,
      { mark: 'NC1', x: 2.5, y: 20 },
      { mark: 'NC2', x: 42, y: 20, joins: 9, when: ['normal', 'on', 'phaseLossOver'] },
    ],
    groups: [{ pins: [9, 10], label: 'NC' }],
    ...protectorLooks('motorIntegratedProtectorNc', 'sprite/motor-integrated-protector-nc.png'),
    caption: { text: '电机综合保护器JD-5旧款', x: 15, y: 130 },
    bubbles: PROTECTOR_BUBBLES,
  },
  MotorIntegratedProtectorNoSprite: {
    title: '电机保护JD5新',
    code: 'djbhjd5x',
    letters: 'FR',
    resistsDc: true,
    width: 138,
    height: 123,
    loads: [[7, 8]],
    pins: [
      ...THROUGH_POLES,
      ...PROTECTOR_SUPPLY,
      { mark: 'NO1', x: 2.5, y: 20 },
      { mark: 'NO2', x: 42, y: 20, joins: 9, when: ['on', 'phaseLossOver'] },
    ],
    groups: [{ pins: [9, 10], label: 'NO' }],
    ...protectorLooks('motorIntegratedProtectorNo', 'sprite/motor-integrated-protector-no.png'),
    caption: { text: '电机综合保护器JD-5新款', x: 15, y: 130 },
    bubbles: PROTECTOR_BUBBLES,
  },
  MotorIntegratedProtectorNcJd8Sprite: {
    title: '电机保护器JD8',
    code: 'djbhqjd8',
    letters: 'FR',
    resistsDc: true,
    width: 131,
    height: 123,
    pins: [
      ...THROUGH_POLES,
      { mark: 'NC1', x: 2.5, y: 20 },
      { mark: 'NC2', x: 42, y: 20, joins: 7, when: ['normal', 'phaseLossOver'] },
    ],
    groups: [{ pins: [7, 8], label: 'NC' }],
    ...protectorLooks('motorIntegratedProtectorNcJd8', 'sprite/motor-integrated-protector-nc-jd8.png', false),
    caption: { text: '电机综合保护器JD-8', x: 20, y: 130 },
    bubbles: PROTECTOR_BUBBLES,
  },
} satisfies DeviceFamily
