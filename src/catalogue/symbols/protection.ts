/*
 * Builds protective and isolating devices, mostly through functions that take the number of poles
 * and derive pins, width and pictures from it. Two pin orders are in use: `columns` lists the
 * whole upper row before the lower one, while `polePins` goes pole by pole. Contacts and positions
 * are indices into those lists, so each must be paired with the helper that matches: `poles` fits
 * only the second order. Devices bound by `deviceType` close through a flag of that device, and
 * those with `positions` keep a state of their own.
 */
import {
  CLOSED_OPEN,
  columns,
  type DeviceType,
  frames,
  LEFT,
  OFF_ON,
  OPEN_CLOSED,
  polePins,
  poles,
  SWITCHED,
  type SymbolRecord,
} from './record.ts'

/**
 * Indexed by count - 1, like the two tables below; the three must stay in step. Poles are 42
 * apart, three grid steps.
 */
const POLE_XS = [[28], [14, 56], [14, 56, 98], [14, 56, 98, 140]] as const
/**
 * From two poles on, the width is the last pole's x plus 14: 98 + 14 = 112 for three. A single
 * pole sits in the middle of 56.
 */
const WIDTHS = [56, 70, 112, 154] as const
const COUNT_WORDS = ['单极', '两极', '三极', '四极'] as const

/**
 * Keeps count - 1 within 0 to 3. The subtraction itself has type number, which is why the lookups
 * carry a `!`.
 */
type PoleCount = 1 | 2 | 3 | 4

/**
 * For three poles the pins are 0 to 2 above and 3 to 5 below, and the contacts 0-3, 1-4 and 2-5
 * all wait for the same device flag, so the poles switch together. `stem` must have pictures
 * ending in -0 for off and -1 for on, for each pole count.
 */
const manualSwitch = (deviceType: DeviceType, count: PoleCount, name: string, stem: string, desc: string) =>
  ({
    name: `${name} ${count}P`,
    role: 'switch',
    width: WIDTHS[count - 1]!,
    height: 56,
    ...columns(POLE_XS[count - 1]!, 56, 'device.switchClosed'),
    label: count === 1 ? { at: 'left', x: -15 } : LEFT,
    deviceType,
    images: frames(`${stem}-${count}p`, 2),
    states: OFF_ON,
    words: SWITCHED,
    hand: 'toggle',
    guard: 'breaker',
    picker: { desc, prefix: deviceType === 'circuit_breaker' ? 'QF' : 'QS', requiresTag: true },
  }) satisfies SymbolRecord

const breaker = (count: PoleCount) =>
  manualSwitch(
    'circuit_breaker',
    count,
    '断路器',
    'circuit-breaker',
    `QF ${COUNT_WORDS[count - 1]}断路器，用于回路保护，点击可分闸或合闸`,
  )

const isolator = (count: PoleCount) =>
  manualSwitch(
    'isolation_switch',
    count,
    '隔离开关',
    'isolation-switch',
    `QS ${COUNT_WORDS[count - 1]}隔离开关，用于隔离电源，点击可分闸或合闸`,
  )

/**
 * It has no deviceType, so it conducts by its own position: nothing is joined when off, and
 * poles(0, 1) joins [0, 1] and [2, 3] when on with two poles. The width is passed in because it
 * does not grow evenly: the margin after the last pole is 28, but 14 with four.
 */
const protectedBreaker = (count: PoleCount, width: number) =>
  ({
    name: `断路器带过流过载保护 ${count}P`,
    role: 'other',
    width,
    height: 84,
    pins: polePins([42, 84, 126, 168].slice(0, count), 84),
    label: { at: 'left', x: -20 },
    tag: 'QF',
    images: frames(`circuit-breaker-with-protection-${count}p`, 2),
    states: OFF_ON,
    words: SWITCHED,
    positions: { off: [], on: poles(...[0, 1, 2, 3].slice(0, count)) },
    hand: 'toggle',
    guard: 'breaker',
    picker: {
      desc: `QF ${COUNT_WORDS[count - 1]}断路器，带过流和过载保护，点击可分闸或合闸`,
      prefix: 'QF',
      requiresTag: true,
    },
  }) satisfies SymbolRecord

/** The neutral pole of a "P+N" device is never switched. */
const residualCurrentBreaker = (poleText: string, stem: string, xs: readonly number[], neutral: number[]) =>
  ({
    name: `漏电保护器 ${poleText}`,
    role: 'other',
    width: xs.length === 2 ? 70 : 154,
    height: 56,
    pins: polePins(xs, 56),
    label: { at: 'left', x: -30 },
    tag: 'QF',
    images: frames(stem, 2),
    states: OFF_ON,
    words: SWITCHED,
    positions: { off: poles(...neutral), on: poles(...xs.keys()) },
    turning: poles(...neutral),
    hand: 'toggle',
    guard: 'rcd',
    picker: {
      desc: `QF ${poleText} 漏电保护器，${neutral.length ? 'N 极始终导通，' : ''}点击切换断开或闭合`,
      prefix: 'QF',
      requiresTag: true,
    },
  }) satisfies SymbolRecord

const normal = { normal: 0 }

/**
 * No condition is given to `columns`, so the contacts are always closed. There is one picture and
 * one state, and the tag is not asked for, which palette.test.ts allows for types that begin with
 * fuse.
 */
const fuse = (count: PoleCount) =>
  ({
    name: count === 1 ? '熔断器' : `熔断器 ${count}P`,
    role: 'other',
    width: WIDTHS[count - 1]!,
    height: 56,
    ...columns(POLE_XS[count - 1]!, 56),
    label: count === 1 ? { at: 'left', x: -12 } : LEFT,
    tag: 'FU',
    images: [count === 1 ? 'fuse-0' : `fuse-${count}p`],
    states: normal,
    guard: 'fuse',
    picker: { desc: `FU ${COUNT_WORDS[count - 1]}熔断器，用于短路保护`, prefix: 'FU' },
  }) satisfies SymbolRecord

/**
 * Has no contacts, so an entry that adds none conducts nothing, as with surge_protector. That
 * entry lists `pins` after the spread, which replaces these with marked ones.
 */
const part = {
  role: 'other',
  width: 56,
  height: 56,
  pins: polePins([28], 56),
  label: { at: 'left', x: -12 },
  states: normal,
} as const

/**
 * The last argument of residualCurrentBreaker lists neutral poles by index: [3] in rcd_3pn keeps
 * pins 6 and 7 joined when off and while turning. With [] `turning` is an empty list rather than
 * absent, so nothing stays joined on the way. In thermal_relay the measures pair the same pins as
 * its contacts, upper i with lower i + 3. Its NO and NC contacts each put the resting picture
 * first, open for one and closed for the other, hence OPEN_CLOSED and CLOSED_OPEN.
 */
export const PROTECTION = {
  circuit_breaker_1p: breaker(1),
  circuit_breaker_2p: breaker(2),
  circuit_breaker_3p: breaker(3),
  circuit_breaker_4p: breaker(4),
  circuit_breaker_with_protection_1p: protectedBreaker(1, 70),
  circuit_breaker_with_protection_2p: protectedBreaker(2, 112),
  circuit_breaker_with_protection_3p: protectedBreaker(3, 154),
  circuit_breaker_with_protection_4p: protectedBreaker(4, 182),
  rcd_1pn: residualCurrentBreaker('1P+N', 'rcd-1pn', [14, 56], [1]),
  rcd_2p: residualCurrentBreaker('2P', 'rcd-2p', [14, 56], []),
  rcd_3pn: residualCurrentBreaker('3P+N', 'rcd-3pn', [14, 56, 98, 140], [3]),
  rcd_4p: residualCurrentBreaker('4P', 'rcd-4p', [14, 56, 98, 140], []),
  isolation_switch_1p: isolator(1),
  isolation_switch_2p: isolator(2),
  isolation_switch_3p: isolator(3),
  isolation_switch_4p: isolator(4),
  fuse: fuse(1),
  fuse_2p: fuse(2),
  fuse_3p: fuse(3),
  fuse_4p: fuse(4),
  diode: {
    ...part,
    name: '二极管',
    tag: 'VD',
    images: ['diode-0'],
    contacts: [{ from: 0, to: 1, direction: 'diode' }],
    picker: { desc: 'VD 二极管，电流只能单向通过', prefix: 'VD' },
  },
  resistor: {
    ...part,
    name: '电阻',
    tag: 'R',
    images: ['resistor-0'],
    contacts: [{ from: 0, to: 1, resists: true }],
    picker: { desc: 'R 电阻，用于限流或分压', prefix: 'R' },
  },
  surge_protector: {
    ...part,
    pins: [
      { x: 28, y: 0, mark: '1' },
      { x: 28, y: 56, mark: '2' },
    ],
    name: '防雷器',
    tag: 'SPD',
    images: ['surge-protector-0'],
    picker: {
      desc: 'SPD 防雷器，用于浪涌泄放与过电压保护，正常电压下不导通',
      prefix: 'SPD',
      requiresTag: true,
    },
  },
  thermal_relay: {
    name: '热继电器',
    role: 'fr_control',
    width: 112,
    height: 56,
    ...columns([14, 56, 98], 56),
    label: LEFT,
    deviceType: 'overload',
    badge: { x: 56, y: 28 },
    images: ['thermal-relay-0'],
    states: { stop: 0, tripped: 0 },
    hand: 'toggle',
    sound: 'none',
    // Those of a large motor get a share of its current.
    measures: [
      [0, 3],
      [1, 4],
      [2, 5],
    ],
    picker: { title: '热继电器 FR', desc: 'FR 热继电器，用于电动机过载保护，点击模拟过载或复位', prefix: 'FR' },
  },
  thermal_relay_contact_no: {
    name: '热继电器常开触点',
    role: 'no',
    width: 56,
    height: 56,
    ...columns([35], 56, 'device.frNoClosed'),
    label: LEFT,
    deviceType: 'overload',
    images: frames('thermal-relay-contact-no', 2),
    states: OPEN_CLOSED,
    words: SWITCHED,
    picker: { title: '热继电器常开触点 NO', desc: 'FR 热继电器常开触点，过载后闭合', prefix: 'FR' },
  },
  thermal_relay_contact_nc: {
    name: '热继电器常闭触点',
    role: 'nc',
    width: 56,
    height: 56,
    ...columns([28], 56, 'device.frNcClosed'),
    label: LEFT,
    deviceType: 'overload',
    images: frames('thermal-relay-contact-nc', 2),
    states: CLOSED_OPEN,
    words: SWITCHED,
    picker: { title: '热继电器常闭触点 NC', desc: 'FR 热继电器常闭触点，过载后断开', prefix: 'FR' },
  },
} satisfies Record<string, SymbolRecord>
