/*
 * Builds the records for the things a circuit drives: motors, lamps, sounders and a receptacle.
 * Shared traits sit in base objects that are spread first, so each entry adds its own name,
 * pictures and states, and the bases hold only what their whole family has in common. States are
 * numbers that index into `images`, while `socket` holds indices into `pins`, so the order of
 * either list cannot change without its numbers.
 */
import { frames, LEFT, OFF_ON, polePins, type SymbolPin, type SymbolRecord } from './record.ts'

/** Terminals of a motor: a row above, perhaps one below, and the earth terminal last. */
const motorPins = (above: string[], below: string[], earth: SymbolPin): SymbolPin[] => [
  ...above.map((mark, i) => ({ x: 7 + 42 * i, y: 0, mark })),
  ...below.map((mark, i) => ({ x: 7 + 42 * i, y: 154, mark })),
  { ...earth, mark: 'PE', guideIgnore: true },
]

/**
 * Height and pins are left out because they differ: a motor with a lower row needs height 154, the
 * y at which motorPins puts that row. The label box runs from -26 to -2, so it ends just left of
 * the symbol.
 */
const motor = {
  role: 'motor',
  width: 119,
  label: { at: 'left', x: -26, width: 24 },
  tag: 'M',
} as const

/**
 * OFF_ON maps off to picture 0 and on to picture 1, so each lamp must list its dark picture first.
 * The colours share 'lamp-0' and differ only in the lit one. polePins gives pin 0 at (35, 0) and
 * pin 1 at (35, 70).
 */
const lamp = {
  role: 'lamp',
  width: 70,
  height: 70,
  pins: polePins([35], 70),
  label: { at: 'left', x: -15 },
  states: OFF_ON,
  load: 'lamp',
} as const

/**
 * States are left to each entry, since the buzzer's differ from the plain off and on of the
 * others. Its `on: [0, 1]` plays both pictures in turn, where a single number would hold one
 * still.
 */
const sounder = {
  role: 'other',
  width: 56,
  height: 56,
  pins: polePins([35], 56),
  label: LEFT,
  tag: 'HA',
  load: 'indicator',
} as const

/**
 * A motor's pins count the upper row, then the lower one, then PE: for star_delta_motor U1, V1, W1
 * are 0 to 2, W2, U2, V2 are 3 to 5 and PE is 6. In the receptacle PE stands in the middle as pin
 * 1, so its socket is [0, 2], N and L.
 */
export const LOADS = {
  motor_3phase: {
    ...motor,
    name: '三相电动机',
    height: 126,
    pins: motorPins(['U', 'V', 'W'], [], { x: 105, y: 126 }),
    images: frames('three-phase-motor', 3),
    states: { stop: 0, forward: 1, reverse: 2 },
    load: 'motor_3phase',
    picker: { desc: 'M 三相电动机，按相序正转或反转', prefix: 'M', requiresTag: true },
  },
  star_delta_motor: {
    ...motor,
    name: '星三角电动机',
    height: 154,
    // Delta joins each terminal with the one below it: the end of another winding, never of its own.
    pins: motorPins(['U1', 'V1', 'W1'], ['W2', 'U2', 'V2'], { x: 119, y: 84 }),
    images: frames('three-phase-motor-star-delta', 5),
    states: { stop: 0, star_forward: 1, star_reverse: 2, delta_forward: 3, delta_reverse: 4 },
    load: 'star_delta_motor',
    picker: { desc: 'M 星三角电动机，支持星形启动和三角形运行', prefix: 'M', requiresTag: true },
  },
  two_speed_motor: {
    ...motor,
    name: '双速电动机',
    height: 154,
    pins: motorPins(['1U', '1V', '1W'], ['2U', '2V', '2W'], { x: 119, y: 84 }),
    images: frames('two-speed-motor', 5),
    states: { stop: 0, low_forward: 1, low_reverse: 2, high_forward: 3, high_reverse: 4 },
    load: 'two_speed_motor',
    picker: {
      desc: 'M 双速电动机，低速三角形、高速双星形。端子标 1U～2W 的，两种速度接相同的相序，转向不变（IEC 60034-8）；标 U1～W2 的老电动机，高速时要对调两相',
      prefix: 'M',
      requiresTag: true,
    },
  },
  lamp: {
    ...lamp,
    name: '指示灯',
    images: ['lamp-0', 'lamp-1'],
    picker: { desc: 'HL 指示灯，两端有电压时点亮', prefix: 'HL', requiresTag: true },
  },
  lamp_red: {
    ...lamp,
    name: '红灯',
    images: ['lamp-0', 'lamp-1-red'],
    picker: { desc: 'HR 红色指示灯，两端有电压时点亮', prefix: 'HR', requiresTag: true },
  },
  lamp_green: {
    ...lamp,
    name: '绿灯',
    images: ['lamp-0', 'lamp-1-green'],
    picker: { desc: 'HG 绿色指示灯，两端有电压时点亮', prefix: 'HG', requiresTag: true },
  },
  alarm: {
    ...sounder,
    name: '报警器',
    images: frames('alarm', 2),
    states: OFF_ON,
    picker: { desc: 'HA 报警器，得电后发出声光报警', prefix: 'HA', requiresTag: true },
  },
  bell: {
    ...sounder,
    name: '电铃',
    images: frames('bell', 2),
    states: OFF_ON,
    picker: { desc: 'HA 电铃，得电后响铃', prefix: 'HA', requiresTag: true },
  },
  buzzer: {
    ...sounder,
    name: '蜂鸣器',
    images: frames('buzzer', 2),
    states: { off: 0, on: [0, 1] },
    sound: 'buzz',
    picker: { desc: 'HA 蜂鸣器，得电后鸣响', prefix: 'HA', requiresTag: true },
  },
  receptacle: {
    name: '插座',
    role: 'other',
    width: 70,
    height: 56,
    pins: [
      { x: 14, y: 0, mark: 'N' },
      { x: 35, y: 0, mark: 'PE', guideIgnore: true },
      { x: 56, y: 0, mark: 'L' },
    ],
    label: { at: 'left', x: -35 },
    tag: 'XS',
    images: ['receptacle'],
    states: { normal: 0 },
    socket: [0, 2],
    picker: { desc: 'XS 插座，左孔N接零线，右孔L接火线，上孔PE接地线', prefix: 'XS', requiresTag: true },
  },
} satisfies Record<string, SymbolRecord>
