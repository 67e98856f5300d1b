/*
 * Describes five kinds of motor for the device catalogue as plain data, with nothing computed but
 * the spreads from `single` and `restAndWork`. In each record `loads` holds pairs of pin numbers,
 * counted from 1 in the order of `pins`, so moving a pin means renumbering the pairs. In the async
 * motor [1, 7] joins W1 to W2, the seventh pin. PE is pin 4 throughout and stands in no load. Four
 * records share the same fan and run states, while the vibrating motor has its own two states and
 * a bubble in place of a moving part. `satisfies` checks the records yet keeps their exact keys
 * for the type names.
 */
import { editorSprite, restAndWork, single, staticSprite } from './looks.ts'
import { PANEL_PICTURES } from './panel-pictures.ts'
import type { DeviceFamily, MovingPart } from './record.ts'

/**
 * One object shared by reference among the four motors of 127 by 92 units, so a change of place or
 * size here shows on all of them.
 */
const FAN: Record<'fan', MovingPart> = {
  fan: { image: PANEL_PICTURES.fan, x: 28.5, y: 52, width: 59, height: 59 },
}
/**
 * Spread as the last arguments of `single`, so the names arrive in this order, with `stop` ahead
 * of the two directions. The vibrating motor doesn't use the list, as it knows only `stop` and
 * `run`.
 */
const RUNS = ['stop', 'forward', 'reverse']

/** Motors say how they run in their caption, whose text their state gives. */
export const motors = {
  ThreePhaseMotorSprite: {
    title: '三相电机',
    code: 'sxdj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    width: 127,
    height: 92,
    loads: [
      [1, 2],
      [2, 3],
      [3, 1],
    ],
    pins: [
      { label: 'W', x: 110, y: 2.5 },
      { label: 'V', x: 82.37, y: 2.5 },
      { label: 'U', x: 55.25, y: 2.5 },
      { label: 'PE', x: 114.26, y: 50.18 },
    ],
    ...single(undefined, editorSprite('three-phase-motor'), ...RUNS),
    caption: { text: '', x: 25, y: 100 },
    parts: FAN,
  },
  SinglePhaseMotorSprite: {
    title: '单相电机',
    code: 'dxdj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    width: 127,
    height: 92,
    loads: [
      [1, 2],
      [1, 3],
    ],
    pins: [
      { mark: 'N', x: 110, y: 2.5 },
      { mark: '反转', x: 82.38, y: 2.5 },
      { mark: '正转', x: 55.25, y: 2.5 },
      { mark: 'PE', x: 114.35, y: 50.25 },
    ],
    ...single(undefined, staticSprite('single-phase-motor'), ...RUNS),
    caption: { text: '', x: 25, y: 100 },
    parts: FAN,
  },
  TwoSpeedMotorSprite: {
    title: '双速电机',
    code: 'ssdj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    width: 127,
    height: 92,
    // 1U, 1V, 1W feed the low speed, 2U, 2V, 2W the high one.
    loads: [
      [1, 5],
      [5, 2],
      [2, 6],
      [6, 3],
      [3, 7],
      [7, 1],
    ],
    pins: [
      { mark: '1W', x: 110, y: 2.5 },
      { mark: '1V', x: 82.38, y: 2.5 },
      { mark: '1U', x: 55.25, y: 2.5 },
      { mark: 'PE', x: 114.24, y: 48.59 },
      { mark: '2W', x: 110, y: 79 },
      { mark: '2V', x: 82.38, y: 79 },
      { mark: '2U', x: 55.25, y: 79 },
    ],
    ...single('twoSpeedMotor', 'sprite-v2/two-speed-motor.png', ...RUNS),
    caption: { text: '', x: -20, y: 90 },
    parts: FAN,
  },
  AsyncMotorSprite: {
    title: '异步电机',
    code: 'ybdj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    width: 127,
    height: 92,
    loads: [
      [1, 7],
      [2, 5],
      [3, 6],
    ],
    pins: [
      { label: 'W1', x: 110, y: 2.5 },
      { label: 'V1', x: 82.37, y: 2.5 },
      { label: 'U1', x: 55.25, y: 2.5 },
      { label: 'PE', x: 114.25, y: 50.15 },
      { label: 'V2', x: 110, y: 79 },
      { label: 'U2', x: 82.37, y: 79 },
      { label: 'W2', x: 55.25, y: 79 },
    ],
    ...single(undefined, editorSprite('async-motor'), ...RUNS),
    caption: { text: '', x: -20, y: 90 },
    parts: FAN,
  },
  VibratingMotorSprite: {
    title: '震动电机',
    code: 'zddj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    width: 120,
    height: 100,
    loads: [
      [1, 7],
      [2, 5],
      [3, 6],
    ],
    pins: [
      { mark: 'W1', x: 93, y: 3 },
      { mark: 'V1', x: 57, y: 3 },
      { mark: 'U1', x: 18.5, y: 3 },
      { mark: 'PE', x: 106, y: 47 },
      { mark: 'V2', x: 93, y: 86 },
      { mark: 'U2', x: 56, y: 87 },
      { mark: 'W2', x: 18.5, y: 86 },
    ],
    ...restAndWork('vibratingMotor', 'sprite/vibrating-motor.png', 'stop', 'run'),
    states: { stop: 'defaultImg', run: ['onImg', 'defaultImg'] },
    caption: { text: '', x: 0, y: 90 },
    bubbles: { run: { text: '振动', x: 40, y: 40 } },
  },
} satisfies DeviceFamily
