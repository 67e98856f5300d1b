import { editorSprite, onOff, upDown, upOffDown } from './looks.ts'
import type { Caption, DeviceFamily, DeviceRecord, Pin, PinGroup } from './record.ts'

type Contacts = { pins: readonly Pin[]; groups: readonly PinGroup[] }

/** Contact A joins pins 1 and 4, contact B pins 2 and 3. */
const contacts = (a: 'NO' | 'NC', b: 'NO' | 'NC', names: readonly [string, string, string, string]): Contacts => {
  const when = (kind: 'NO' | 'NC') => (kind === 'NO' ? 'down' : 'up')
  return {
    pins: [
      { label: `${names[0]}/${a}`, x: 21.8, y: 1.2 },
      { label: `${names[1]}/${b}`, x: 1.2, y: 1.2 },
      { label: `${names[2]}/${b}`, x: 1.2, y: 39.6, joins: 2, when: when(b) },
      { label: `${names[3]}/${a}`, x: 21.8, y: 39.6, joins: 1, when: when(a) },
    ],
    groups: [
      { pins: [1, 4], label: a },
      { pins: [2, 3], label: b },
    ],
  }
}
const CHANGEOVER = contacts('NC', 'NO', ['11', '23', '24', '12'])
const TWO_NO = contacts('NO', 'NO', ['13', '23', '24', '14'])
const TWO_NC = contacts('NC', 'NC', ['11', '21', '22', '12'])

const UPRIGHT = { y: 0, width: 51, textAlign: 'center' } as const
const LATCHING: Caption = { text: '自锁', x: 14, y: 50, minus90: UPRIGHT }
const MOMENTARY: Caption = { text: '自复位', x: 8, y: 50, minus90: UPRIGHT }

const ownButton = (file: string) => ({
  images: { upImg: editorSprite(`${file}-up`), downImg: editorSprite(`${file}-down`) },
  thumb: 'upImg',
  states: { up: 'upImg', down: 'downImg' },
  first: 'up',
})
const GREEN = ownButton('self-lock-switch-green')
const RED = ownButton('self-lock-switch-red')
const BLACK = upDown('selfLockSwitchBlack', 'sprite-v2/self-lock-switch-black')
const BLUE = upDown('selfLockSwitchBlue', 'sprite-v2/self-lock-switch-blue')
const WHITE = upDown('selfLockSwitchWhite', 'sprite-v2/self-lock-switch-white')
const YELLOW = upDown('selfLockSwitchYellow', 'sprite-v2/self-lock-switch-yellow')
const NO_LOOKS = upDown('selfLockSwitchTwoNo', 'sprite-v2/self-lock-switch-two-no')
const NC_LOOKS = upDown('selfLockSwitchTwoNc', 'sprite-v2/self-lock-switch-two-nc')

const button = (
  title: string,
  code: string,
  looks: ReturnType<typeof upDown> | typeof GREEN,
  caption?: Caption,
  terminals = CHANGEOVER,
): DeviceRecord => ({
  title,
  code,
  letters: 'SB',
  alsoCalled: caption === LATCHING ? '' : '启动按钮 停止按钮 点动按钮',
  width: 85,
  height: 51,
  ...terminals,
  ...looks,
  caption,
})

/** Each button of a station has two contacts, which no other button's can stand for. */
const stationContacts = (...buttons: number[]): PinGroup[] =>
  buttons.flatMap((first) => [
    { pins: [first, first + 3], label: `NC-${first}` },
    { pins: [first + 1, first + 2], label: `NO-${first}` },
  ])

/** Terminal pairs of one button of a station, left column x, top y and bottom y. Their contacts follow the button. */
const stationButton = (first: number, left: number, top: number, bottom: number, lastLeft = left): Pin[] => [
  { mark: `${first}1`, x: 39, y: top },
  { mark: `${first}3`, x: left, y: top },
  { mark: `${first}4`, x: 39, y: bottom },
  { mark: `${first}2`, x: lastLeft, y: bottom },
]

const LIMIT_SWITCH = {
  width: 61,
  height: 115,
  pins: [
    { mark: '13/NO', x: 23, y: 53 },
    { mark: '14/NO', x: 49, y: 53, joins: 1, when: 'on' },
    { mark: '11/NC', x: 23, y: 102.5 },
    { mark: '12/NC', x: 49, y: 102.5, joins: 3, when: 'off' },
  ],
  groups: [
    { pins: [1, 2], label: 'NO' },
    { pins: [3, 4], label: 'NC' },
  ],
  ...onOff('limitSwitch', 'sprite/limit-switch'),
}

export const buttons = {
  SelfLockSwitchGreenSprite: button('自锁按钮(绿)', 'zsanl', GREEN, LATCHING),
  SelfLockSwitchRedSprite: button('自锁按钮(红)', 'zsanh', RED, LATCHING),
  SelfLockSwitchBlackSprite: button('自锁按钮(黑)', 'zsanh', BLACK, LATCHING),
  SelfLockSwitchBlueSprite: button('自锁按钮(蓝)', 'zsanl', BLUE, LATCHING),
  SelfLockSwitchWhiteSprite: button('自锁按钮(白)', 'zsanb', WHITE, LATCHING),
  SelfLockSwitchYellowSprite: button('自锁按钮(黄)', 'zsanh', YELLOW, LATCHING),
  SelfLockSwitchTwoNoSprite: button('自锁按钮(双常开)', 'zsansck', NO_LOOKS, LATCHING, TWO_NO),
  SelfLockSwitchTwoNcSprite: button('自锁按钮(双常闭)', 'zsanscb', NC_LOOKS, LATCHING, TWO_NC),
  StopSwitchSprite: button('急停按钮', 'jtan', ownButton('stop-switch')),
  ComplexSwitchGreenSprite: button('自复位按钮(绿)', 'zfwanl', GREEN, MOMENTARY),
  ComplexSwitchRedSprite: button('自复位按钮(红)', 'zfwanh', RED, MOMENTARY),
  ComplexSwitchBlackSprite: button('自复位按钮(黑)', 'zfwanh', BLACK, MOMENTARY),
  ComplexSwitchBlueSprite: button('自复位按钮(蓝)', 'zfwanl', BLUE, MOMENTARY),
  ComplexSwitchWhiteSprite: button('自复位按钮(白)', 'zfwanb', WHITE, MOMENTARY),
  ComplexSwitchYellowSprite: button('自复位按钮(黄)', 'zfwanh', YELLOW, MOMENTARY),
  ComplexSwitchTwoNoSprite: button('自复位按钮(双常开)', 'zfwansck', NO_LOOKS, MOMENTARY, TWO_NO),
  ComplexSwitchTwoNcSprite: button('自复位按钮(双常闭)', 'zfwanscb', NC_LOOKS, MOMENTARY, TWO_NC),
  RotarySwitch2Sprite: {
    title: '两档旋钮开关',
    code: 'ldxnkg',
    letters: 'SA',
    alsoCalled: '转换开关',
    width: 95,
    height: 51,
    pins: CHANGEOVER.pins.map(({ label, ...pin }) => ({ ...pin, mark: label })),
    groups: CHANGEOVER.groups,
    ...upDown('rotarySwitch2', 'sprite-v2/rotary-switch-1'),
    caption: { text: '二档旋钮开关', x: 0, y: 50, width: 95, textAlign: 'center', minus90: UPRIGHT },
  },
  RotarySwitchSprite: {
    title: '旋钮开关',
    code: 'xnkg',
    letters: 'SA',
    alsoCalled: '转换开关',
    width: 95,
    height: 51,
    pins: [
      { mark: '23/NO', x: 1.2, y: 1.2 },
      { mark: '13/NO', x: 21.8, y: 1.2 },
      { mark: '24/NO', x: 1.2, y: 39.6, joins: 1, when: 'down' },
      { mark: '14/NO', x: 21.8, y: 39.6, joins: 2, when: 'up' },
    ],
    groups: [
      { pins: [1, 3], label: 'NO-1' },
      { pins: [2, 4], label: 'NO-2' },
    ],
    ...upOffDown('rotarySwitch', 'sprite-v2/rotary-switch'),
    caption: { text: '旋钮开关', x: 0, y: 50, width: 95, textAlign: 'center', minus90: UPRIGHT },
  },
  TwoSwitchSprite: {
    title: '按钮盒(2)',
    code: 'anh2',
    letters: 'SB',
    alsoCalled: '启动按钮 停止按钮',
    width: 111,
    height: 149,
    pins: [...stationButton(1, 4.5, 2.5, 46), ...stationButton(2, 4.5, 95, 137, 4)],
    groups: stationContacts(1, 5),
    imageSet: 'twoSwitch',
    images: {
      onImg: 'sprite/two-switch-3.png',
      offImg: 'sprite/two-switch-0.png',
      upOnImg: 'sprite/two-switch-1.png',
      downOnImg: 'sprite/two-switch-2.png',
    },
    thumb: 'offImg',
    states: { off: 'offImg', upOn: 'upOnImg', downOn: 'downOnImg', upOff: 'offImg', downOff: 'offImg' },
    first: 'off',
    taps: {
      up: { x: 0, y: 0, width: 111, height: 74.5 },
      down: { x: 0, y: 74.5, width: 111, height: 74.5 },
    },
  },
  ThreeSwitchSprite: {
    title: '按钮盒(3)',
    code: 'anh3',
    letters: 'SB',
    alsoCalled: '启动按钮 停止按钮',
    width: 113,
    height: 220,
    pins: [...stationButton(1, 3.5, 2.5, 46), ...stationButton(2, 3.5, 88, 130), ...stationButton(3, 3.5, 165, 207)],
    groups: stationContacts(1, 5, 9),
    imageSet: 'threeSwitch',
    images: {
      onImg: 'sprite/three-switch-7.png',
      upOnImg: 'sprite/three-switch-1.png',
      midOnImg: 'sprite/three-switch-2.png',
      downOnImg: 'sprite/three-switch-3.png',
      topMidOnImg: 'sprite/three-switch-4.png',
      downMidOnImg: 'sprite/three-switch-5.png',
      topDownOnImg: 'sprite/three-switch-6.png',
      offImg: 'sprite/three-switch-0.png',
    },
    thumb: 'offImg',
    states: {
      off: 'offImg',
      upOn: 'upOnImg',
      midOn: 'midOnImg',
      downOn: 'downOnImg',
      upOff: 'offImg',
      midOff: 'offImg',
      downOff: 'offImg',
    },
    first: 'off',
    taps: {
      up: { x: 0, y: 0, width: 113, height: 220 / 3 },
      mid: { x: 0, y: 220 / 3, width: 113, height: 220 / 3 },
      down: { x: 0, y: 440 / 3, width: 113, height: 220 / 3 },
    },
  },
  LimitSwitchSprite: {
    title: '行程开关(自锁)',
    code: 'xckgzs',
    letters: 'SQ',
    alsoCalled: '限位开关',
    ...LIMIT_SWITCH,
  },
  LimitCompSwitchSprite: {
    title: '行程开关(复位)',
    code: 'xckgfw',
    letters: 'SQ',
    alsoCalled: '限位开关',
    ...LIMIT_SWITCH,
  },
} satisfies DeviceFamily
