import { staticSprite, upOffDown } from './looks.ts'
import type { DeviceFamily, Pin, PinGroup } from './record.ts'

const rotary = (imageSet: string, file: string) => ({
  width: 177.5,
  height: 82,
  ...upOffDown(imageSet, `sprite/rotary-universal-switch-${file}`),
})

/** Where each pair of terminals stands, from the right: the odd one above, the even one below. */
const PAIRS = [120.5, 97, 74, 50.5, 26, 2.5]

/** The twelve terminals of a cam switch, each with what it is joined to. */
const cams = (joints: Record<number, Pick<Pin, 'joins' | 'when'>>): Pin[] =>
  PAIRS.flatMap((x, i) => [
    { mark: `${2 * i + 1}`, x, y: 2.5, ...joints[2 * i + 1] },
    { mark: `${2 * i + 2}`, x, y: 69.5, ...joints[2 * i + 2] },
  ])

/** Contacts that close in the same position are equal. */
const camGroups = (...positions: string[]): PinGroup[] =>
  positions.map((position, at) => ({ pins: [2 * at + 1, 2 * at + 2], label: position }))

/** Switches that are turned or pulled to one of three positions. */
export const selectors = {
  RotaryUniversalSwitchASprite: {
    title: '万能开关A',
    code: 'wnkga',
    letters: 'SA',
    alsoCalled: '转换开关',
    pins: cams({
      2: { joins: 1, when: 'up' },
      4: { joins: 3, when: 'down' },
      6: { joins: 5, when: 'up' },
      8: { joins: 7, when: 'down' },
      10: { joins: 9, when: 'up' },
      12: { joins: 11, when: 'down' },
    }),
    groups: camGroups('up', 'down', 'up', 'down', 'up', 'down'),
    ...rotary('rotaryUniversalSwitchA', 'a'),
  },
  RotaryUniversalSwitchBSprite: {
    title: '万能开关B',
    code: 'wnkgb',
    letters: 'SA',
    alsoCalled: '转换开关',
    pins: cams({
      2: { joins: 1, when: 'up' },
      4: { joins: 3, when: 'up' },
      6: { joins: 5, when: 'off' },
      8: { joins: 7, when: 'off' },
      10: { joins: 9, when: 'down' },
      12: { joins: 11, when: 'down' },
    }),
    groups: camGroups('up', 'up', 'off', 'off', 'down', 'down'),
    ...rotary('rotaryUniversalSwitchB', 'b'),
  },
  // Three phases in two orders: up joins 1-2-4-5 and 3-6-7-8, down joins 1-5-6-8 and 2-3-4-7, both join 9 to 12.
  RotaryUniversalSwitchCSprite: {
    title: '正反转万能开关',
    code: 'zfzwnkg',
    letters: 'SA',
    alsoCalled: '转换开关',
    pins: cams({
      1: { joins: [2, 4], when: 'up' },
      2: { joins: [3, 4, 7], when: 'down' },
      3: { joins: [6, 7, 8], when: 'up' },
      5: { joins: 1, when: ['up', 'down'] },
      6: { joins: [1, 8], when: 'down' },
      9: { joins: [10, 11, 12], when: ['up', 'down'] },
    }),
    ...rotary('rotaryUniversalSwitchC', 'c'),
  },
  // One way the phases pass straight through, the other way the first two change places.
  ReversingSwitchSprite: {
    title: '倒顺开关',
    code: 'dskg',
    letters: 'QS',
    width: 140,
    height: 75,
    pins: [
      { mark: 'L1', x: 76, y: 9.5, joins: 4, when: 'up' },
      { mark: 'T1', x: 76, y: 57, joins: 1, when: 'down' },
      { mark: 'L2', x: 50.5, y: 9.5, joins: 2, when: 'up' },
      { mark: 'T2', x: 50.5, y: 57, joins: 3, when: 'down' },
      { mark: 'L3', x: 26, y: 9.5 },
      { mark: 'T3', x: 26, y: 57, joins: 5, when: ['up', 'down'] },
    ],
    ...upOffDown('reversingSwitch', 'sprite/reversing-switch'),
  },
  // A hoist's limiter, once for each of two phases: the phase comes in at the middle clamp and leaves towards the
  // contactor for each direction. At the end of the way the rope pulls a lever, which opens that direction.
  LimitSwitch2Sprite: {
    title: '断火限位器',
    code: 'dhxwq',
    letters: 'SQ',
    alsoCalled: '限位开关',
    width: 96,
    height: 55,
    pins: [
      { mark: '上1', x: 78, y: 2.5, joins: 3, when: ['off', 'down'] },
      { mark: '上2', x: 78, y: 42, joins: 4, when: ['off', 'down'] },
      { mark: '进1', x: 52.5, y: 2.5 },
      { mark: '进2', x: 52.5, y: 42 },
      { mark: '下1', x: 28, y: 2.5, joins: 3, when: ['off', 'up'] },
      { mark: '下2', x: 28, y: 42, joins: 4, when: ['off', 'up'] },
      { mark: 'PE', x: 66, y: 22 },
    ],
    images: {
      upImg: staticSprite('limit-switch2-up'),
      offImg: staticSprite('limit-switch2-0'),
      downImg: staticSprite('limit-switch2-down'),
    },
    thumb: 'offImg',
    states: { up: 'upImg', off: 'offImg', down: 'downImg' },
    first: 'off',
    caption: { text: '断火限位器', x: 24, y: 56 },
  },
} satisfies DeviceFamily
