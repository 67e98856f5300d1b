/*
 * Describes relays as data: which terminals are joined in which state, where the coil lies and
 * what is drawn on top. Devices that differ only in places or wording share a builder, which lays
 * fixed names and joints over a list of positions by index. All joints, groups and loads count
 * pins from 1 by their place in the list, not by the number printed at the terminal, and the two
 * often differ. A `when` takes effect only if its word is among the states that the record's looks
 * declare, such as `off` and `on` or `stop`, `working` and `finished`.
 */
import { editorSprite, restAndWork, single } from './looks.ts'
import { THREE_POLES } from './poles.ts'
import { type Bubble, coil, type DeviceFamily, type DeviceRecord, type Pin, type PinGroup } from './record.ts'

/** One changeover contact: its common terminal (by number) and where NC and NO stand. */
const off = (common: number) => ({ joins: common, when: 'off' })
/**
 * Spread into the NO pin, as `off` is into the NC pin, while the common pin carries no joint of
 * its own. With `off(3)` on pin 1 and `on(3)` on pin 2, COM at pin 3 meets pin 1 at rest and pin 2
 * when pulled in, never both. The argument is a place in the list: in the safety relay `on(2)`
 * means the terminal marked 13, because pin 13 there is A2.
 */
const on = (common: number) => ({ joins: common, when: 'on' })

/** The relay's changeovers by their common terminals; NC and NO stand so many places before COM. */
const changeovers = (commons: readonly number[], toNo = 1, toNc = 2): PinGroup[] =>
  commons.map((common) => ({ pins: [common, common - toNo, common - toNc], label: '转换触点', changeover: true }))

/**
 * `as const` keeps `type` the literal that `Bubble` asks for; as a plain string it would not fit.
 * The relay that is only 40 wide passes a shorter chatter text and puts both bubbles at one place.
 */
const pulledIn = (x: number, y: number, chatterX: number, chatterY: number, chatter = '异常:电路震荡') => ({
  pulledIn: { text: '吸合', x, y, type: 'works' as const },
  chatter: { text: chatter, x: chatterX, y: chatterY },
})

/**
 * Pins 1 to 7 of two relays; each adds A2 right behind as pin 8, so that the coil is 7 and 8 in
 * both. Here the contacts stand in rows instead of triples, which is why `changeovers` gets the
 * distances 2 and 4: COM 5 gives 5, 3, 1 and COM 6 gives 6, 4, 2. The double relay repeats the
 * pattern from pin 9, so COM 13 gives 13, 11, 9. Inserting a pin would break the joints, groups
 * and loads of both.
 */
const TWO_CHANGEOVERS: Pin[] = [
  { mark: 'NC1', x: 2.5, y: 2.5, ...off(5) },
  { mark: 'NC2', x: 27.5, y: 2.5, ...off(6) },
  { mark: 'NO1', x: 2.5, y: 27.5, ...on(5) },
  { mark: 'NO2', x: 27.5, y: 27.5, ...on(6) },
  { mark: 'COM1', x: 2.5, y: 83 },
  { mark: 'COM2', x: 27.5, y: 83 },
  { mark: 'A1', x: 2.5, y: 108 },
]

/** Socket relays with 8 and with 14 pins. `ends` names the coil's A1 (14) and A2 (13). */
const socket8 = (title: string, code: string, kind: 'Ac' | 'Dc', ends: [string, string]): DeviceRecord => ({
  title,
  code,
  letters: 'KA',
  width: 66,
  height: 149,
  loads: [[7, 8]],
  pins: [
    { label: '1/NC', x: 47.38, y: 6.88, ...off(3) },
    { label: '5/NO', x: 47.88, y: 30.38, ...on(3) },
    { label: '9/COM', x: 47.88, y: 108.5 },
    { label: '4/NC', x: 27.38, y: 6.88, ...off(6) },
    { label: '8/NO', x: 7.88, y: 30.38, ...on(6) },
    { label: '12/COM', x: 8, y: 108.5 },
    { label: ends[0], x: 7.75, y: 134 },
    { label: ends[1], x: 28, y: 134 },
  ],
  groups: [...changeovers([3, 6]), ...(kind === 'Ac' ? [coil(7, 8)] : [])],
  ...restAndWork(`intermediateRelay${kind}8`, `sprite-v2/intermediate-relay-${kind.toLowerCase()}8.png`, 'off', 'on'),
  bubbles: { ...pulledIn(14, 62, -10, 62), ...wrongCoil(kind, -2) },
})

/**
 * Pins come in triples of NC, NO and COM, so the default distances of `changeovers` fit: COM 12
 * gives 12, 11, 10. The coil follows as pins 13 and 14, crosswise to the printed numbers, for pin
 * 13 is labelled 14 and pin 14 is labelled 13. Only the AC kind gets a `coil` group, since the
 * pins of a group may be exchanged and a DC coil here has a fixed polarity.
 */
const socket14 = (title: string, code: string, kind: 'Ac' | 'Dc', ends: [string, string]): DeviceRecord => ({
  title,
  code,
  letters: 'KA',
  width: 76,
  height: 149,
  loads: [[13, 14]],
  pins: [
    { label: '1/NC', x: 59.39, y: 7, ...off(3) },
    { label: '5/NO', x: 59.69, y: 27.8, ...on(3) },
    { label: '9/COM', x: 59.67, y: 108.4 },
    { label: '2/NC', x: 41.64, y: 7, ...off(6) },
    { label: '6/NO', x: 41.93, y: 27.8, ...on(6) },
    { label: '10/COM', x: 41.9, y: 108.38 },
    { label: '3/NC', x: 23.87, y: 7, ...off(9) },
    { label: '7/NO', x: 24.16, y: 27.8, ...on(9) },
    { label: '11/COM', x: 24.14, y: 108.39 },
    { label: '4/NC', x: 6.39, y: 133.36, ...off(12) },
    { label: '8/NO', x: 6.36, y: 27.8, ...on(12) },
    { label: '12/COM', x: 6.37, y: 108.4 },
    { label: ends[0], x: 24.14, y: 133.93 },
    { label: ends[1], x: 41.91, y: 133.93 },
  ],
  groups: [...changeovers([3, 6, 9, 12]), ...(kind === 'Ac' ? [coil(13, 14)] : [])],
  ...restAndWork(`intermediateRelay${kind}14`, `sprite-v2/intermediate-relay-${kind.toLowerCase()}14.png`, 'off', 'on'),
  bubbles: { ...pulledIn(19, 62, -10, 62), ...wrongCoil(kind, 3) },
})

/**
 * Only the DC kind can be connected the wrong way round, so only it has `reversed`; its text
 * speaks of the printed terminals 14 and 13, not of pin numbers. The socket builders above use
 * this constant before its line is reached. That works because they are first called while
 * `relays` is built further down; a call placed above this line would throw.
 */
const wrongCoil = (kind: 'Ac' | 'Dc', x: number): Record<string, Bubble> =>
  kind === 'Ac'
    ? { wrongSupply: { text: '仅支持AC', x, y: 62 } }
    : { wrongSupply: { text: '仅支持DC', x, y: 62 }, reversed: { text: '14正13负', x, y: 62 } }

/**
 * In pin order: the upper main terminals from right to left, the lower ones from left to right,
 * then the two auxiliary contacts. Pin 1 is therefore 5/L3, and 1/L1 is pin 3.
 */
const THERMAL_NAMES = ['5/L3', '3/L2', '1/L1', '2/T1', '4/T2', '6/T3', '97/NO', '98/NO', '95/NC', '96/NC'] as const
/**
 * Keyed by pin number, from 1. Pin 4 (2/T1) joins pin 3 (1/L1), and so on outwards. The main paths
 * have no `when`, so an overload does not interrupt them; it only closes 97 to 98 and opens 95 to
 * 96, and the control circuit has to do the rest. Pins without an entry are the far ends of these
 * joints.
 */
const THERMAL_JOINTS: Partial<Record<number, Pick<Pin, 'joins' | 'when'>>> = {
  4: { joins: 3 },
  5: { joins: 2 },
  6: { joins: 1 },
  8: { joins: 7, when: 'overload' },
  10: { joins: 9, when: 'normal' },
}
/**
 * Expects ten places in the order of `THERMAL_NAMES`; both thermal relays differ only in these.
 * The index counts from 0 and the joints from 1, hence the + 1: the fourth place has index 3, is
 * named 2/T1 and takes joint 4, which leads to pin 3. Spreading an undefined joint adds nothing.
 * `THREE_POLES` pairs the same pins as the main joints, so the two must change together.
 */
const thermal = (places: readonly (readonly [number, number])[]): Pick<DeviceRecord, 'pins' | 'groups' | 'poles'> => ({
  pins: places.map(([x, y], index) => ({ label: THERMAL_NAMES[index], x, y, ...THERMAL_JOINTS[index + 1] })),
  groups: [
    { pins: [7, 8], label: 'NO' },
    { pins: [9, 10], label: 'NC' },
  ],
  poles: THREE_POLES,
})

/** Terminals of the time relays in pin order; the two tops and bottoms differ by fractions of a unit. */
const timed = (
  places: readonly (readonly [number, number])[],
  closed: readonly [no3: string[], nc3: string[], nc4: string[], no4: string[]],
): Pin[] => {
  // Printed numbers and pin numbers part after the first terminal: 1/COM is pin 3 and 8/COM is pin
  // 4. The 3 and 4 in the element names of `closed` are these common pins. The second contact
  // mirrors the first, with NC before NO, and `closed` must follow that order. For each common,
  // the states of its NO and NC together should name `stop`, `working` and `finished` once each; a
  // state missing from both would leave COM unconnected, one in both would join all three.
  const names = ['2/A1', '7/A2', '1/COM', '8/COM', '3/NO', '4/NC', '5/NC', '6/NO']
  const joints = [
    { joins: 3, when: closed[0] },
    { joins: 3, when: closed[1] },
    { joins: 4, when: closed[2] },
    { joins: 4, when: closed[3] },
  ]
  // The first four places are the coil and the commons; for them `index - 4` is negative, the
  // lookup gives undefined and the spread adds nothing. The place with index 6 becomes 5/NC and
  // takes `joints[2]`, so it joins pin 4 in the states of `closed[2]`.
  return places.map(([x, y], index) => ({ label: names[index], x, y, ...joints[index - 4] }))
}

/** Changeovers 1-3-4 and 8-6-5. */
const timedContacts = (first: string, second: string): PinGroup[] => [
  { pins: [3, 5, 6], label: first, changeover: true },
  { pins: [4, 8, 7], label: second, changeover: true },
  coil(1, 2),
]

/**
 * Shared by the two relays with a display. Their changeovers carry different labels, so the
 * checker does not accept one for the other. This matches the joints: with on-delay, the first
 * contact has already switched in `working` and the second waits for `finished`; with off-delay,
 * the first is back at rest in `working` while the second still holds. `as const` also keeps
 * `works` a literal for the bubbles.
 */
const DIGITAL = {
  width: 112,
  height: 149,
  groups: timedContacts('瞬动触点', '延时触点'),
  screens: { display: { x: 32, y: 37.5, width: 52, height: 22 } },
  bubbles: {
    counting: { text: '计时', x: 43.5, y: 81, type: 'works' },
    switched: { text: '动作', x: 43.5, y: 81, type: 'works' },
    wrongSupply: { text: '仅支持AC', x: 13, y: 62 },
  },
} as const

/**
 * Both changeovers bear the same label, so either may serve as the delayed contact. That holds
 * because the dial relays give both the same timing: with on-delay, each NO closes only in
 * `finished`. Lamps are left to the records, as one type has two and the other has one.
 */
const DIAL = { width: 109, height: 149, groups: timedContacts('延时触点', '延时触点') }
/**
 * Takes the centre of a lamp, whereas a `Box` starts at its corner: `lamp(89.37, 32.86)` gives a
 * box at 84.37, 27.86.
 */
const lamp = (x: number, y: number) => ({ x: x - 5, y: y - 5, width: 10, height: 10 })
/**
 * Unlike a `Box`, a moving part is placed by its centre, about which it turns. 54.5 is half the
 * dial's width of 109, so the pointer spans 10.25 to 98.75 across. `relayPointer` is looked up
 * among the images, so it goes with `dialLooks`.
 */
const POINTER = { pointer: { image: 'relayPointer', x: 54.5, y: 71.75, width: 88.5, height: 88.5 } }
/**
 * `images` must come after the spread: it replaces the whole map from `single` instead of adding
 * to it. That is why `defaultImg` is listed again beside the pointer. Both dial relays draw the
 * same pointer file, but each has a body picture of its own, such as `on-delay-relay-0.png`.
 */
const dialLooks = (imageSet: string, file: string, ...states: string[]) => ({
  ...single(imageSet, `${file}-0.png`, ...states),
  images: { defaultImg: `${file}-0.png`, relayPointer: 'sprite-v2/relay-pointer.png' },
})

/** Relays with a coil, thermal relays and the timed ones. */
export const relays = {
  ThermalRelaySprite: {
    title: '热继电器(两侧触点)',
    code: 'rjdq',
    letters: 'FR',
    alsoCalled: '热保护器 过载保护',
    width: 90,
    height: 115,
    ...thermal([
      [57.5, 2],
      [32.5, 2],
      [7.5, 2],
      [12.5, 102.2],
      [39.5, 102.2],
      [64.5, 102.2],
      [2.5, 82.2],
      [2.5, 62],
      [77.5, 62],
      [77.5, 82.2],
    ]),
    ...single(undefined, editorSprite('thermal-relay-0'), 'normal', 'overload'),
    bubbles: { overload: { text: '过载', x: 25, y: 32 } },
  },
  ThermalRelay1Sprite: {
    title: '热继电器(右侧触点)',
    code: 'rjdq',
    letters: 'FR',
    alsoCalled: '热保护器 过载保护',
    width: 125,
    height: 82,
    ...thermal([
      [68.38, 3.88],
      [40.87, 3.9],
      [13.37, 3.91],
      [13.38, 56.88],
      [40.87, 56.9],
      [68.38, 56.9],
      [89.39, 69.93],
      [113.89, 69.94],
      [89.39, 43.93],
      [113.89, 43.93],
    ]),
    ...single('thermalRelay1', 'sprite-v2/thermal-relay-1.png', 'normal', 'overload'),
    bubbles: { overload: { text: '过载', x: 80, y: 5 } },
    obstacle: [
      { x: 0, y: 0, width: 87.5, height: 64 },
      { x: 87.5, y: 0, width: 37.5, height: 82 },
    ],
  },
  IntermediateRelayAc8Sprite: socket8('AC中间继电器8脚', 'aczjjdq8j', 'Ac', ['14/A1', '13/A2']),
  IntermediateRelayAc14Sprite: socket14('AC中间继电器14脚', 'aczjjdq14j', 'Ac', ['14/A1', '13/A2']),
  IntermediateRelayDc8Sprite: socket8('DC中间继电器8脚', 'dczjjdq8j', 'Dc', ['14/A1+', '13/A2-']),
  IntermediateRelayDc14Sprite: socket14('DC中间继电器14脚', 'dczjjdq14j', 'Dc', ['14/+', '13/-']),
  IntermediateRelay1Sprite: {
    title: '中间继电器',
    code: 'zjjdq',
    letters: 'KA',
    width: 40,
    height: 121,
    loads: [[7, 8]],
    pins: [...TWO_CHANGEOVERS, { mark: 'A2', x: 27.5, y: 108 }],
    groups: [...changeovers([5, 6], 2, 4), coil(7, 8)],
    ...single(undefined, editorSprite('intermediate-relay-1'), 'off', 'on'),
    bubbles: pulledIn(0.5, 45, 0.5, 45, '异常'),
  },
  IntermediateRelay2Sprite: {
    title: '双路中间继电器',
    code: 'slzjjdq',
    letters: 'KA',
    width: 89,
    height: 123,
    loads: [[7, 8]],
    pins: [
      ...TWO_CHANGEOVERS,
      { mark: 'A2', x: 76.5, y: 108 },
      { mark: 'NC3', x: 51.2, y: 2.5, ...off(13) },
      { mark: 'NC4', x: 76.5, y: 2.5, ...off(14) },
      { mark: 'NO3', x: 51.2, y: 27.5, ...on(13) },
      { mark: 'NO4', x: 76.5, y: 27.5, ...on(14) },
      { mark: 'COM3', x: 51.2, y: 83 },
      { mark: 'COM4', x: 76.5, y: 83 },
    ],
    groups: [...changeovers([5, 6, 13, 14], 2, 4), coil(7, 8)],
    ...restAndWork(undefined, editorSprite('intermediate-relay-2'), 'off', 'on'),
    bubbles: pulledIn(25, 43, 0.5, 45),
  },
  OnDelayTimeRelaySprite: {
    title: '通电延时继电器(带瞬动)',
    code: 'tdysjdq',
    letters: 'KT',
    alsoCalled: '时间继电器 延时继电器',
    ...DIGITAL,
    loads: [[1, 2]],
    pins: timed(
      [
        [9.63, 135.39],
        [92.14, 135.39],
        [37.13, 135.43],
        [64.63, 135.42],
        [9.62, 4.4],
        [37.13, 4.37],
        [64.64, 4.37],
        [92.14, 4.39],
      ],
      [['working', 'finished'], ['stop'], ['stop', 'working'], ['finished']],
    ),
    ...single('onDelayTimeRelay', 'sprite-v2/on-delay-time-relay.png', 'stop', 'working', 'finished'),
  },
  OffDelayTimeRelaySprite: {
    title: '断电延时继电器(带瞬动)',
    code: 'ddysjdq',
    letters: 'KT',
    alsoCalled: '时间继电器 延时继电器',
    ...DIGITAL,
    loads: [[1, 2]],
    pins: timed(
      [
        [9.63, 135.39],
        [92.14, 135.39],
        [37.13, 135.39],
        [64.63, 135.39],
        [9.62, 4.41],
        [37.13, 4.4],
        [64.64, 4.39],
        [92.15, 4.41],
      ],
      [['finished'], ['stop', 'working'], ['stop'], ['finished', 'working']],
    ),
    ...single('offDelayTimeRelay', 'sprite-v2/off-delay-time-relay.png', 'stop', 'working', 'finished'),
  },
  OnDelayRelaySprite: {
    title: '通电延时继电器(双延时)',
    code: 'tdysjdq',
    letters: 'KT',
    alsoCalled: '时间继电器 延时继电器',
    ...DIAL,
    loads: [[1, 2]],
    pins: timed(
      [
        [13.38, 135.38],
        [85.39, 135.39],
        [37.37, 135.39],
        [61.38, 135.39],
        [13.37, 4.4],
        [37.38, 4.39],
        [61.39, 4.4],
        [85.38, 4.38],
      ],
      [['finished'], ['stop', 'working'], ['stop', 'working'], ['finished']],
    ),
    ...dialLooks('onDelayRelay', 'sprite-v2/on-delay-relay', 'stop', 'working', 'finished'),
    parts: POINTER,
    screens: { upLight: lamp(89.37, 32.86), onLight: lamp(88.86, 109.36) },
  },
  OffDelayRelaySprite: {
    title: '断电延时继电器(双延时)',
    code: 'ddysjdq',
    letters: 'KT',
    alsoCalled: '时间继电器 延时继电器',
    ...DIAL,
    loads: [[1, 2]],
    pins: timed(
      [
        [13.37, 135.37],
        [85.39, 135.38],
        [37.38, 135.37],
        [61.39, 135.37],
        [13.37, 4.39],
        [37.38, 4.38],
        [61.39, 4.38],
        [85.38, 4.38],
      ],
      [['working', 'finished'], ['stop'], ['stop'], ['working', 'finished']],
    ),
    ...dialLooks('offDelayRelay', 'sprite-v2/off-delay-relay', 'stop', 'working', 'finished'),
    parts: POINTER,
    screens: { powerLight: lamp(89.84, 36.34) },
  },
  TimeSwitchSprite: {
    title: '时控开关',
    code: 'skkg',
    letters: 'KT',
    alsoCalled: '定时开关 定时器',
    width: 96,
    height: 117,
    pins: [
      { label: '进线端子L', mark: 'L', x: 3.5, y: 104.5, joins: 4, when: 'on', oneWay: true },
      { label: '进线端子N', mark: 'N', x: 29, y: 104.5, joins: 3, when: 'on', oneWay: true },
      { label: '出线端子N', mark: 'N', x: 55.5, y: 104.5 },
      { label: '出线端子L', mark: 'L', x: 81.5, y: 104.5 },
    ],
    ...single('timeSwitch', 'sprite/time-switch.png', 'off', 'on'),
    screens: { clock: { x: 24, y: 20, width: 54, height: 24 } },
    bubbles: { on: { text: '吸合', x: 25, y: 40, type: 'works' } },
  },
  SafetyRelay1Sprite: {
    title: '安全继电器',
    code: 'aqjdq',
    letters: 'KA',
    width: 90,
    height: 140,
    loads: [[1, 13]],
    pins: [
      { mark: 'A1', x: 2.5, y: 2.5 },
      { mark: '13', x: 2.5, y: 28 },
      { mark: '23', x: 2.5, y: 78 },
      { mark: '33', x: 78, y: 28 },
      { mark: 'S52', x: 28, y: 2.5 },
      { mark: 'S34', x: 53, y: 2.5 },
      { mark: '41', x: 78, y: 78 },
      { mark: '42', x: 78, y: 103, ...off(7) },
      { mark: 'S11', x: 2.5, y: 128 },
      { mark: 'S12', x: 28, y: 128 },
      { mark: 'S21', x: 53, y: 128 },
      { mark: 'S22', x: 78, y: 128 },
      { mark: 'A2', x: 78, y: 2.5 },
      { mark: '14', x: 2.5, y: 53, ...on(2) },
      { mark: '24', x: 2.5, y: 103, ...on(3) },
      { mark: '34', x: 78, y: 53, ...on(4) },
    ],
    groups: [
      { pins: [2, 14], label: 'NO' },
      { pins: [3, 15], label: 'NO' },
      { pins: [4, 16], label: 'NO' },
      { pins: [7, 8], label: 'NC' },
    ],
    ...single('safetyRelay1', 'sprite/safety-relay-1.png', 'off', 'on'),
    caption: { text: '安全继电器', x: 20, y: 150 },
    screens: {
      power: { x: 39, y: 30, width: 12, height: 12 },
      ch1: { x: 39, y: 59, width: 12, height: 12 },
      ch2: { x: 39, y: 89, width: 12, height: 12 },
    },
  },
  SolidStateRelaySprite: {
    title: '固态继电器',
    code: 'gtjdq',
    letters: 'KA',
    width: 72,
    height: 96,
    loads: [[3, 4]],
    pins: [
      { mark: '1', x: 59, y: 2.5 },
      { mark: '2', x: 2.5, y: 2.5, ...on(1) },
      { mark: 'A1', x: 2.5, y: 82.5 },
      { mark: 'A2', x: 59, y: 82.5 },
    ],
    ...restAndWork('solidStateRelay', 'sprite/solid-state-relay.png', 'off', 'on'),
    bubbles: {
      pulledIn: { text: '吸合', x: 23, y: 58, type: 'works' },
      wrongSupply: { text: '仅支持DC', x: -6, y: 30 },
      reversed: { text: 'A1正A2负', x: -6, y: 30 },
    },
  },
} satisfies DeviceFamily
