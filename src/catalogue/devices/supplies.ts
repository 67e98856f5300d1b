/*
 * Describes ballast, starter, transformers, temperature controllers and a DC supply as records
 * that combine pins, wire settings and looks. Pins count from 1 in list order, and `loads`,
 * `joins`, `measures`, `induces` and `groups` refer to those numbers. Joints from input to output
 * are marked `oneWay` and hold in the state `on`: the DC supply's L goes to pins 6 and 7, its N to
 * 4 and 5. Outputs with a known kind of circuit carry `wire` settings, built by `dc24` or taken
 * from CONTROL.
 */
import { restAndWork, single, staticSprite } from './looks.ts'
import type { DeviceFamily, WireSettings } from './record.ts'

/**
 * Settings for one pole of a 24 V output. Both poles carry the same source group and voltage and
 * differ in polarity alone, so on the DC supply -V1 and -V2 get 'negative' and +V1 and +V2
 * 'positive'. The solid-state controller uses it for LO and NO, and therefore names the same group
 * as the DC supply.
 */
const dc24 = (wireDcPolarity: 'positive' | 'negative'): WireSettings => ({
  wireCircuitType: 'control',
  wireDcPolarity,
  wireDcSourceGroup: 'dc24',
  wireDcVoltage: 24,
})
/**
 * Marks the control transformer's four output pins, 3 to 6, as a control circuit without stating a
 * polarity or voltage. They share this one object. Its input L3 is listed last, as pin 7, although
 * it stands in the upper row: putting it beside L would renumber the outputs that L and L3 both
 * join as [3, 4, 5], and the load [2, 7].
 */
const CONTROL: WireSettings = { wireCircuitType: 'control' }

/**
 * Appended as the last two pins of both temperature controllers, so their numbers depend on what
 * stands before them. The relay version has five pins in front and groups them as 6 and 7; the
 * solid-state version has four and groups them as 5 and 6. A terminal added to either has to be
 * followed by a change to its alarm group.
 */
const CONTROLLER_ALARM = [
  { mark: 'ALM11', x: 102.5, y: 2.5 },
  { mark: 'ALM12', x: 102.5, y: 27.5 },
]
/**
 * Shared by both controllers, whose pictures have the same size, 171 by 116. The two texts stand
 * at the same point and would cover each other if shown together. There is no entry for `off`.
 */
const CONTROLLER_BUBBLES = {
  on: { text: '稳态运行', x: 25, y: 30 },
  alarm: { text: '超限告警', x: 25, y: 30 },
}

/** Ballasts, transformers, temperature controllers and the 24 V supply. */
export const supplies = {
  InductiveBallastSprite: {
    title: '电感镇流器',
    code: 'dgzlq',
    resistsDc: true,
    width: 128,
    height: 48,
    pins: [
      { mark: '1', x: 1, y: 1.5 },
      { mark: '2', x: 1, y: 36.5, joins: 1 },
    ],
    ...single('inductiveBallast', 'sprite/inductive-ballast.png', 'default'),
  },
  GlowStarterSprite: {
    title: '启辉器',
    code: 'qhq',
    resistsDc: true,
    width: 41,
    height: 73,
    pins: [
      { mark: '1', x: 2.5, y: 2 },
      { mark: '2', x: 28.5, y: 2 },
    ],
    ...single('glowStarter', 'sprite/glow-starter.png', 'default'),
    bubbles: { glow: { text: '放电', x: 1, y: 23 }, open: { text: '断开', x: 1, y: 23 } },
  },
  InstrumentTransformerSprite: {
    title: '互感器',
    code: 'hgq',
    letters: 'TA',
    alsoCalled: '电流互感器',
    resistsDc: true,
    width: 100,
    height: 70,
    measures: [[1, 2]],
    induces: [3, 4],
    pins: [
      { label: 'P1', x: 45, y: 2 },
      { label: 'P2', x: 45, y: 58, joins: 1 },
      { label: 'S1', x: 14.5, y: 2 },
      { label: 'S2', x: 75, y: 2 },
    ],
    groups: [{ pins: [1, 2], label: '等价端子' }],
    ...single('instrumentTransformer', 'sprite/instrument-transformer.png', 'default'),
    bubbles: { open: { text: '二次侧开路', x: 12, y: 24 } },
  },
  // The joints of the two controllers also follow their alarm, so the devices keep them.
  TemperatureControllerSprite: {
    title: '温度控制器',
    code: 'wdkzq',
    resistsDc: true,
    width: 171,
    height: 116,
    loads: [[1, 2]],
    pins: [
      { mark: 'A1', x: 2.5, y: 2.5 },
      { mark: 'A2', x: 2.5, y: 27.5 },
      { mark: 'COM', x: 2.5, y: 52.5 },
      { mark: 'NO', x: 2.5, y: 77.5 },
      { mark: 'NC', x: 2.5, y: 102.5 },
      ...CONTROLLER_ALARM,
    ],
    groups: [
      { pins: [3, 4, 5], label: '转换触点', changeover: true },
      { pins: [6, 7], label: '报警触点' },
    ],
    ...restAndWork('temperatureController', 'sprite/temperature-controller.png', 'off', 'on'),
    caption: { text: '继电器输出型温控器', x: 25, y: 125 },
    bubbles: CONTROLLER_BUBBLES,
  },
  TemperatureControllerSsrSprite: {
    title: '温控器固态输出',
    code: 'wkqgtsc',
    resistsDc: true,
    width: 171,
    height: 116,
    loads: [[1, 2]],
    pins: [
      { mark: 'A1', x: 2.5, y: 2.5 },
      { mark: 'A2', x: 2.5, y: 27.5 },
      { mark: 'LO', x: 2.5, y: 77.5, wire: dc24('positive') },
      { mark: 'NO', x: 2.5, y: 102.5, wire: dc24('negative') },
      ...CONTROLLER_ALARM,
    ],
    groups: [{ pins: [5, 6], label: '报警触点' }],
    ...restAndWork('temperatureControllerSsr', 'sprite/temperature-controller-ssr.png', 'off', 'on'),
    caption: { text: '固态输出型温控器', x: 25, y: 125 },
    bubbles: CONTROLLER_BUBBLES,
  },
  SwitchPowerSprite: {
    title: '开关电源',
    code: 'kgdy',
    alsoCalled: '直流电源 24V',
    limit: 1,
    width: 144,
    height: 160.25,
    loads: [[1, 2]],
    pins: [
      { label: 'L', x: 11.88, y: 148.96, joins: [6, 7], when: 'on', oneWay: true },
      { label: 'N', x: 28.9, y: 148.91, joins: [4, 5], when: 'on', oneWay: true },
      { label: 'PE', x: 45.9, y: 148.93 },
      { label: '-V1', x: 62.92, y: 148.92, wire: dc24('negative') },
      { label: '-V2', x: 79.93, y: 148.91, wire: dc24('negative') },
      { label: '+V1', x: 96.95, y: 148.96, wire: dc24('positive') },
      { label: '+V2', x: 113.96, y: 148.96, wire: dc24('positive') },
    ],
    groups: [
      { pins: [4, 5], label: '-V输出端子', bridged: true },
      { pins: [6, 7], label: '+V输出端子', bridged: true },
    ],
    ...restAndWork('switchPower', 'sprite-v2/switch-power.png', 'off', 'on'),
    bubbles: { on: { text: '通电', x: 50, y: 50 } },
  },
  AutoTransformerSprite: {
    title: '自耦变压器',
    code: 'zobyq',
    resistsDc: true,
    width: 131,
    height: 80,
    // X, Y, Z close the star point; each input A, B, C has two taps below it.
    loads: [
      [1, 2],
      [3, 4],
      [5, 6],
    ],
    pins: [
      { mark: 'X', x: 2.5, y: 2.5 },
      { mark: 'A', x: 25.5, y: 2.5, joins: [7, 8], when: 'on', oneWay: true },
      { mark: 'Y', x: 49, y: 2.5 },
      { mark: 'B', x: 72, y: 2.5, joins: [9, 10], when: 'on', oneWay: true },
      { mark: 'Z', x: 95, y: 2.5 },
      { mark: 'C', x: 118, y: 2.5, joins: [11, 12], when: 'on', oneWay: true },
      { mark: 'a1', x: 2.5, y: 67.5 },
      { mark: 'a2', x: 25.5, y: 67.5 },
      { mark: 'b1', x: 49, y: 67.5 },
      { mark: 'b2', x: 72, y: 67.5 },
      { mark: 'c1', x: 95, y: 67.5 },
      { mark: 'c2', x: 118, y: 67.5 },
    ],
    ...single(undefined, staticSprite('autotransformer-0'), 'off', 'on'),
    bubbles: { on: { text: '接通', x: 45.5, y: 20 } },
  },
  ControlTransformerSprite: {
    title: '控制变压器',
    code: 'kzbyq',
    letters: 'TC',
    resistsDc: true,
    limit: 1,
    width: 141,
    height: 107,
    loads: [
      [1, 2],
      [2, 7],
    ],
    pins: [
      { mark: 'L', x: 27.5, y: 2.5, joins: [3, 4, 5], when: 'on', oneWay: true },
      { label: '输入N', mark: 'N', x: 2.5, y: 2.5, joins: 6, when: 'on', oneWay: true },
      { mark: '127V', x: 53, y: 94, wire: CONTROL },
      { mark: '36V', x: 78, y: 94, wire: CONTROL },
      { mark: '24V', x: 103, y: 94, wire: CONTROL },
      { label: '输出N', mark: 'N', x: 128, y: 94, wire: CONTROL },
      { mark: 'L3', x: 52.5, y: 2.5, joins: [3, 4, 5], when: 'on', oneWay: true },
    ],
    ...single('controlTransformer', 'sprite/control-transformer.png', 'off', 'on'),
    bubbles: { leakage: { text: '漏电', x: 30, y: 40 } },
  },
} satisfies DeviceFamily
