/*
 * Describes proximity and photoelectric sensors, a pressure gauge with limit contacts, a float
 * switch and a liquid level relay as records. Small builders lay out the pins, and helpers from
 * looks.ts are spread in for the pictures and states. A pin's number is its place in the list,
 * counted from 1, and `loads`, `joins` and `groups` all rely on it. Simple contacts state their
 * joint here with `joins` and `when`, while the sensors with separate supply pins, the gauge and
 * the relay list pins without joints.
 */
import { dcBubbles, onOff, staticSprite, upDown, upOffDown } from './looks.ts'
import type { DeviceFamily, DeviceRecord, Pin } from './record.ts'

/** Sensors drive their output from their supply terminals while both are fed, so the devices keep those joints. */
const contact = (x: number, bottom: number): Pin[] => [
  { mark: '1', x, y: 1 },
  { mark: '2', x, y: bottom, joins: 1, when: 'on' },
]
/**
 * The supply pins come first because the records that use this name 1 and 2 as their load; OUT is
 * pin 3 although it stands between them. For example, output(1, 47.5, 23.5) puts the pins at y 1,
 * 47.5 and 23.5. The minus mark is the sign U+2212, not the hyphen of the light curtains, so a
 * comparison by mark has to use the same character.
 */
const output = (x: number, bottom: number, middle: number): Pin[] => [
  { mark: '+', x, y: 1 },
  { mark: '−', x, y: bottom },
  { mark: 'OUT', x, y: middle },
]
/** The first output is live while a target is present, the second one while none is. */
const FOUR_WIRES: Pin[] = [
  { mark: '+', x: 2.5, y: 2.5 },
  { mark: '−', x: 2.5, y: 78 },
  { mark: 'NO', x: 2.5, y: 27.5 },
  { mark: 'NC', x: 2.5, y: 52.5 },
]

/**
 * Both polarities share the one FOUR_WIRES array, so changing a pin object in place would change
 * both devices. The images are keyed `on` and `off` like the states themselves, which is why
 * `states` maps each name to itself.
 */
const fourWire = (type: 'NPN' | 'PNP'): DeviceRecord => {
  // 'NPN' gives proximity-sensor-npn-4wire, to which the images add -1 for on and -0 for off. The
  // title keeps the capitals.
  const file = `proximity-sensor-${type.toLowerCase()}-4wire`
  return {
    title: `${type}接近开关(4线)`,
    code: `${type.toLowerCase()}jjkg4x`,
    resistsDc: true,
    width: 147,
    height: 90.5,
    loads: [[1, 2]],
    pins: FOUR_WIRES,
    images: { on: staticSprite(`${file}-1`), off: staticSprite(`${file}-0`) },
    thumb: 'off',
    states: { on: 'on', off: 'off' },
    first: 'off',
    caption: { text: `${type}接近传感器(4线)`, x: 30, y: 70 },
    bubbles: dcBubbles(58, 19),
  }
}

/**
 * Size of the sensors with two or three terminals; the four-wire ones are larger and set their
 * own.
 */
const PROXIMITY = { width: 118, height: 61 }
/**
 * The terminals stand at x 109 of these 120, against x 1 on the proximity sensors.
 */
const PHOTO = { width: 120, height: 61 }
/** They stand on the right; a long caption would cover the lowest. */
const BESIDE_TERMINALS = { x: -12, y: 45 }

/**
 * Order counts inside a record, since a later property replaces an earlier one: the float switch
 * sets `thumb` and `first` after spreading `upDown`, so it starts in `down`, with its blue wire
 * joined to black. Changeover groups name the common pin first, as in [4, 3, 5] for COM, NO and NC
 * of the level relay.
 */
export const sensors = {
  ProximitySensorSprite: {
    title: '接近开关',
    code: 'jjkg',
    resistsDc: true,
    ...PROXIMITY,
    pins: contact(1, 47.5),
    ...onOff('proximitySensor', 'sprite/proximity-sensor'),
    caption: { text: '接近传感器', x: 25, y: 45 },
  },
  ProximityNPNSensorSprite: {
    title: 'NPN接近开关',
    code: 'npnjjkg',
    resistsDc: true,
    ...PROXIMITY,
    loads: [[1, 2]],
    pins: output(1, 47.5, 23.5),
    ...onOff('proximityNPNSensor', 'sprite/proximity-sensor-npn'),
    caption: { text: 'NPN接近传感器', x: 25, y: 45 },
    bubbles: dcBubbles(36, 7),
  },
  ProximityPNPSensorSprite: {
    title: 'PNP接近开关',
    code: 'pnpjjkg',
    resistsDc: true,
    ...PROXIMITY,
    loads: [[1, 2]],
    pins: output(1, 47.5, 23.5),
    ...onOff('proximityPNPSensor', 'sprite/proximity-sensor-pnp'),
    caption: { text: 'PNP接近传感器', x: 25, y: 45 },
    bubbles: dcBubbles(36, 7),
  },
  ProximityNPNSensor4WireSprite: fourWire('NPN'),
  ProximityPNPSensor4WireSprite: fourWire('PNP'),
  PhotoElectricSensorSprite: {
    title: '光电开关',
    code: 'gdkg',
    resistsDc: true,
    ...PHOTO,
    pins: contact(109, 49.8),
    ...onOff('photoElectricSensor', 'sprite/photo-electric-sensor'),
    caption: { text: '光电传感器', x: 25, y: 45 },
  },
  PhotoElectricNPNSensorSprite: {
    title: 'NPN光电开关',
    code: 'npngdkg',
    resistsDc: true,
    ...PHOTO,
    loads: [[1, 2]],
    pins: output(109, 49.8, 24.7),
    ...onOff('photoElectricNPNSensor', 'sprite/photo-electric-sensor-npn'),
    caption: { text: 'NPN光电传感器', ...BESIDE_TERMINALS },
    bubbles: dcBubbles(8, 6),
  },
  PhotoElectricPNPSensorSprite: {
    title: 'PNP光电开关',
    code: 'pnpgdkg',
    resistsDc: true,
    ...PHOTO,
    loads: [[1, 2]],
    pins: output(109, 49.8, 24.7),
    ...onOff('photoElectricPNPSensor', 'sprite/photo-electric-sensor-pnp'),
    caption: { text: 'PNP光电传感器', ...BESIDE_TERMINALS },
    bubbles: dcBubbles(8, 6),
  },
  EContactGaugeSprite: {
    title: '电接点压力表',
    code: 'djdylb',
    letters: 'SP',
    alsoCalled: '压力开关',
    resistsDc: true,
    width: 89,
    height: 83,
    // The pointer reaches one limit or the other; nothing flows back from a limit into it, so the device keeps the joints.
    pins: [
      { mark: 'COM', x: 64.5, y: 2 },
      { mark: '下限', x: 51, y: 70 },
      { mark: '上限', x: 76, y: 70 },
    ],
    ...upOffDown('eContactGauge', 'sprite/e-contact-gauge'),
    // Left of the wire that leaves the lower limit's terminal downwards.
    caption: { text: '正常压力', x: 2, y: 85 },
  },
  FloatSwitchSprite: {
    title: '浮球开关',
    code: 'fqkg',
    letters: 'SL',
    alsoCalled: '液位开关',
    width: 91,
    height: 98,
    pins: [
      { mark: '棕', x: 7, y: 1, joins: 3, when: 'up' },
      { mark: '蓝', x: 27, y: 1, joins: 3, when: 'down' },
      { mark: '黑', x: 47, y: 1 },
    ],
    groups: [{ pins: [3, 2, 1], label: '转换触点', changeover: true }],
    ...upDown('floatSwitch', 'sprite/float-switch'),
    thumb: 'downImg',
    first: 'down',
  },
  LiquidLevelRelaySprite: {
    title: '液位继电器',
    code: 'ywjdq',
    letters: 'KA',
    width: 154,
    height: 72,
    loads: [[1, 2]],
    pins: [
      { mark: 'A1', x: 91.5, y: 59 },
      { mark: 'A2', x: 116.5, y: 59 },
      { mark: 'NO', x: 141.5, y: 59 },
      { mark: 'COM', x: 141.5, y: 4 },
      { mark: 'NC', x: 116.5, y: 4 },
    ],
    groups: [{ pins: [4, 3, 5], label: '转换触点', changeover: true }],
    imageSet: 'liquidLevelRelay',
    images: { fullImg: 'sprite/liquid-level-relay-1.png', emptyImg: 'sprite/liquid-level-relay-0.png' },
    thumb: 'emptyImg',
    states: { full: 'fullImg', empty: 'emptyImg' },
    first: 'empty',
    screens: {
      power: { x: 61.5, y: 57, width: 5, height: 5 },
      output: { x: 61.5, y: 64.5, width: 5, height: 5 },
    },
    bubbles: {
      empty: { text: '运行|NO闭合', x: 60, y: 20 },
      full: { text: '运行|NC闭合', x: 60, y: 20 },
      wrongSupply: { text: '仅支持AC', x: 60, y: 20 },
    },
  },
} satisfies DeviceFamily
