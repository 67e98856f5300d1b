/*
 * Describes a hand-held remote with its receiver and two light curtains as plain records. Pins are
 * numbered from 1 by their place in `pins`, and `loads` and `joins` refer to those numbers. Both
 * curtains come from one builder and differ in title, code and the state that closes their
 * outputs; in `off` neither output is joined. The remote's pins carry no joints, and its `taps`
 * are boxes: key(1, 35, 70) covers x 130 to 175 and y 35 to 70.
 */
import { dcBubbles, single } from './looks.ts'
import type { Box, DeviceFamily, DeviceRecord, Pin } from './record.ts'

/** Two columns of four keys on the hand-held sender. */
const key = (column: 0 | 1, top: number, bottom: number): Box => ({
  x: column ? 130 : 98,
  y: top,
  width: column ? 45 : 32,
  height: bottom - top,
})

/**
 * These must stay the first four pins of a curtain, in this order. The supply pair 1 and 2 is its
 * load, and the outputs appended behind them join 3 and 4, so NPN goes to COM- and PNP to COM+. A
 * pin put in front would shift those references.
 */
const CURTAIN_PINS: Pin[] = [
  { mark: '+', x: 2.5, y: 188.5 },
  { mark: '-', x: 34, y: 188.5 },
  { mark: 'COM-', x: 84.5, y: 188.5 },
  { mark: 'COM+', x: 124, y: 188.5 },
]

/** The beam is unbroken in "on" and broken in "block". Each common is joined to the output of its polarity. */
const curtain = (title: string, code: string, closed: 'on' | 'block'): DeviceRecord => ({
  title,
  code,
  alsoCalled: '光幕',
  resistsDc: true,
  width: 187,
  height: 201.5,
  loads: [[1, 2]],
  pins: [
    ...CURTAIN_PINS,
    { mark: 'NPN', x: 149, y: 188.5, joins: 3, when: closed },
    { mark: 'PNP', x: 174, y: 188.5, joins: 4, when: closed },
  ],
  imageSet: 'grating',
  images: { onImg: 'sprite/grating-1.png', offImg: 'sprite/grating-0.png', blockImg: 'sprite/grating-2.png' },
  thumb: 'offImg',
  states: { on: 'onImg', off: 'offImg', block: 'blockImg' },
  first: 'off',
  caption: { text: title, x: 70, y: 155 },
  bubbles: dcBubbles(62, 70),
})

/** Devices whose two halves see each other through the air. */
export const remotes = {
  VehicleRemoteSprite: {
    title: '行车遥控器',
    code: 'xcykq',
    resistsDc: true,
    width: 213,
    height: 316,
    loads: [[1, 2]],
    pins: [
      { mark: 'L', x: 7, y: 246 },
      { mark: 'N', x: 7, y: 276 },
      { mark: 'COM', x: 7, y: 304 },
      { mark: '停', x: 45, y: 304 },
      { mark: '东', x: 70, y: 304 },
      { mark: '北', x: 95, y: 304 },
      { mark: '西', x: 120.5, y: 304 },
      { mark: '南', x: 146, y: 304 },
      { mark: '上', x: 172, y: 304 },
      { mark: '下', x: 198, y: 304 },
    ],
    ...single('vehicleRemote', 'sprite/vehicle-remote-0.png', 'off', 'on'),
    bubbles: { sender: { text: '信号: 上', x: 115, y: 180 }, receiver: { text: '运行', x: 15, y: 180 } },
    taps: {
      stop: key(0, 35, 70),
      up: key(1, 35, 70),
      start: key(0, 70, 100),
      down: key(1, 70, 100),
      north: key(0, 100, 134),
      east: key(1, 100, 134),
      south: key(0, 134, 170),
      west: key(1, 134, 170),
    },
  },
  GratingNcSprite: curtain('光栅(常闭)', 'gscb', 'on'),
  GratingNoSprite: curtain('光栅(常开)', 'gsck', 'block'),
} satisfies DeviceFamily
