/*
 * Describes lamps, indicator lights and the buzzer as loads between two pins, numbered from one in
 * list order. The indicators and the buzzer come from one builder, while the two lighting lamps
 * are written out.
 */
import { editorSprite } from './looks.ts'
import type { DeviceFamily, DeviceRecord } from './record.ts'

/**
 * Colour only selects the picture files; title and code are passed separately. Codes may repeat,
 * as green and blue share one, so a code alone does not identify a record. The load power is a
 * ten-thousandth of the bulb's 1.
 */
const light = (title: string, code: string, colour: string): DeviceRecord => ({
  title,
  code,
  letters: 'HL',
  alsoCalled: '信号灯',
  width: 50,
  height: 86,
  loads: [[1, 2]],
  loadPower: 0.0001,
  pins: [
    { mark: 'X1', x: 20, y: 2 },
    { mark: 'X2', x: 20, y: 73 },
  ],
  groups: [{ pins: [1, 2], label: '接线端子' }],
  images: { on: editorSprite(`${colour}-light-1`), off: editorSprite(`${colour}-light-0`) },
  thumb: 'on',
  states: { on: 'on', off: 'off' },
  first: 'off',
})

/**
 * The tube's load runs from pin 1 to pin 3, and the lower end on each side joins the upper, so
 * either terminal of a side serves. The buzzer overrides the light it spreads: its images and
 * states replace the old ones whole, and on becomes a list of two pictures that alternate at fps
 * 2.
 */
export const lamps = {
  LampSprite: {
    title: '灯泡',
    code: 'dp',
    letters: 'EL',
    alsoCalled: '电灯 照明灯 白炽灯',
    resistsDc: true,
    width: 60,
    height: 103,
    // Not joined, yet it passes live on to lamps behind it: see the device.
    loads: [[1, 2]],
    loadPower: 1,
    pins: [
      { label: 'L', x: 3, y: 90.5 },
      { label: 'N', x: 47.5, y: 71.5 },
    ],
    images: { on: editorSprite('lamp-1'), off: editorSprite('lamp-0'), halfOn: editorSprite('lamp-2') },
    thumb: 'off',
    states: { on: 'on', off: 'off', halfOn: 'halfOn' },
    first: 'off',
  },
  LampTubeSprite: {
    title: '荧光灯管',
    code: 'ygdg',
    letters: 'EL',
    alsoCalled: '日光灯',
    resistsDc: true,
    width: 153.5,
    height: 46,
    loads: [[1, 3]],
    pins: [
      { label: '左上端子', mark: '1', x: 2.5, y: 2.5 },
      { label: '左下端子', mark: '2', x: 2.5, y: 33, joins: 1 },
      { label: '右上端子', mark: '3', x: 140.5, y: 2.5 },
      { label: '右下端子', mark: '4', x: 140.5, y: 33, joins: 3 },
    ],
    groups: [
      { pins: [1, 2], label: '火线端子' },
      { pins: [3, 4], label: '零线端子' },
    ],
    images: { on: editorSprite('lamp-tube-1'), off: editorSprite('lamp-tube-0') },
    thumb: 'off',
    states: { on: 'on', off: 'off' },
    first: 'off',
  },
  RedLightSprite: light('指示灯(红)', 'zsdh', 'red'),
  GreenLightSprite: light('指示灯(绿)', 'zsdl', 'green'),
  BlueLightSprite: light('指示灯(蓝)', 'zsdl', 'blue'),
  YellowLightSprite: light('指示灯(黄)', 'zsdh', 'yellow'),
  WhiteLightSprite: light('指示灯(白)', 'zsdb', 'white'),
  BuzzerSprite: {
    ...light('蜂鸣器', 'fmq', 'red'),
    letters: 'HA',
    alsoCalled: '电铃',
    images: { on: editorSprite('buzzer-1'), off: editorSprite('buzzer-0') },
    thumb: 'off',
    states: { on: ['on', 'off'], off: 'off' },
    fps: 2,
  },
} satisfies DeviceFamily
