import { dcBubbles, single, staticSprite } from './looks.ts'
import type { Box, DeviceFamily, Pin } from './record.ts'

/** The value stands in a dark window, which takes twelve-unit digits. */
const reading = (y: number): Record<'value', Box> => ({ value: { x: 2.5, y: y - 3, width: 46, height: 19 } })

/** Three wires: the output is a voltage between `OUT` and the negative supply. */
const THREE_WIRE: Pin[] = [
  { mark: '+24V', x: 65, y: 2, joins: 3, oneWay: true },
  { mark: '0V', x: 65, y: 25 },
  { mark: 'OUT', x: 65, y: 48 },
]

/** Two wires: the transmitter draws its current from the supply, and the same current is the signal. */
const TWO_WIRE: Pin[] = [
  { mark: '+24V', x: 65, y: 2, joins: 2, oneWay: true },
  { mark: 'OUT', x: 65, y: 25 },
]

const TEMPERATURE = { width: 78, height: 134, screens: reading(25) }
const PRESSURE = { width: 78, height: 108, screens: reading(22) }

/** Devices that give an analog signal or show one, and the resistor that a drive brakes with. */
export const analog = {
  PotentiometerSprite: {
    title: '电位器',
    code: 'dwq',
    letters: 'RP',
    resistsDc: true,
    width: 72,
    height: 64,
    pins: [
      { mark: '+10V', x: 60, y: 2 },
      { mark: 'OUT', x: 60, y: 26 },
      { mark: 'GND', x: 60, y: 50 },
    ],
    ...single(undefined, staticSprite('potentiometer-0'), 'default'),
  },
  TemperatureTransmitterSprite: {
    title: '电压温度变送器',
    code: 'dywdbsq',
    resistsDc: true,
    ...TEMPERATURE,
    loads: [[1, 2]],
    pins: THREE_WIRE,
    ...single(undefined, staticSprite('temperature-transmitter'), 'off', 'on'),
    bubbles: dcBubbles(2, 76),
    caption: { text: '电压信号型', x: 0, y: 140 },
  },
  TemperatureTransmitterMASprite: {
    title: '电流温度变送器',
    code: 'dlwdbsq',
    resistsDc: true,
    ...TEMPERATURE,
    pins: TWO_WIRE,
    ...single(undefined, staticSprite('temperature-transmitter-ma'), 'off', 'on'),
    caption: { text: '电流信号型', x: 0, y: 140 },
  },
  PressureTransmitterSprite: {
    title: '电压压力变送器',
    code: 'dyylbsq',
    resistsDc: true,
    ...PRESSURE,
    loads: [[1, 2]],
    pins: THREE_WIRE,
    ...single(undefined, staticSprite('pressure-transmitter'), 'off', 'on'),
    bubbles: dcBubbles(2, 72),
    caption: { text: '电压信号型', x: 0, y: 110 },
  },
  PressureTransmitterMASprite: {
    title: '电流压力变送器',
    code: 'dlylbsq',
    resistsDc: true,
    ...PRESSURE,
    pins: TWO_WIRE,
    ...single(undefined, staticSprite('pressure-transmitter-ma'), 'off', 'on'),
    caption: { text: '电流信号型', x: 0, y: 110 },
  },
  TachometerSprite: {
    title: '转速表',
    code: 'zsb',
    resistsDc: true,
    width: 100,
    height: 73,
    loads: [[1, 2]],
    pins: [
      { mark: 'L/+', x: 13, y: 2 },
      { mark: 'N/-', x: 36, y: 2 },
      { mark: 'IN+', x: 59, y: 2 },
      { mark: 'IN-', x: 82, y: 2 },
    ],
    ...single(undefined, staticSprite('tachometer'), 'working', 'off'),
    caption: { text: '转速表', x: 30, y: 80 },
    screens: { speed: { x: 6, y: 30, width: 88, height: 26 } },
    bubbles: {
      badSignal: { text: '模拟量信号异常', x: 10, y: 30 },
      badVoltage: { text: '错误的检测', x: 10, y: 30 },
    },
  },
  BrakingResistorSprite: {
    title: '制动电阻',
    code: 'zddz',
    resistsDc: true,
    width: 40,
    height: 86,
    pins: [
      { mark: '1', x: 2.5, y: 2, joins: 2, oneWay: true },
      { mark: '2', x: 27, y: 2.5 },
    ],
    ...single(undefined, staticSprite('braking-resistor-0'), 'default'),
  },
} satisfies DeviceFamily
