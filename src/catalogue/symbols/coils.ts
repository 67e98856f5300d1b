/*
 * Builds the records of the control coils from one shared base, which each of them spreads first
 * so that the keys after it win.
 */
import { polePins, type SymbolRecord } from './record.ts'

/**
 * Both states give 0 and each coil lists one image, so an energized coil looks as it does at rest.
 * The valve widens to 84, but its pole stays at 28 with the others.
 */
const coil = {
  role: 'coil',
  width: 56,
  height: 56,
  pins: polePins([28], 56),
  label: { at: 'left-bottom', x: -15 },
  badge: { x: 28, y: 28 },
  states: { stop: 0, energized: 0 },
  load: 'coil',
} as const

/** Beside the part that makes them slow. */
const slowBadge = { x: 31.5, y: 28 }

export const COILS = {
  coil: {
    ...coil,
    name: '线圈',
    deviceTypes: ['contactor', 'relay'],
    images: ['coil-0'],
    picker: { desc: '可用于 KM、KA 等设备，通用控制线圈，得电后驱动同编号触点动作', prefix: 'KM' },
  },
  on_delay_time_coil: {
    ...coil,
    name: '通电延时线圈',
    deviceType: 'timer',
    badge: slowBadge,
    images: ['on-delay-time-coil-0'],
    picker: { desc: 'KT 通电延时线圈，得电后开始计时，到时后延时触点动作', prefix: 'KT' },
  },
  off_delay_time_coil: {
    ...coil,
    name: '断电延时线圈',
    deviceType: 'off_delay_timer',
    badge: slowBadge,
    images: ['off-delay-time-coil-0'],
    picker: { desc: 'KT 断电延时线圈，得电时延时触点立即动作，断电后延时复位', prefix: 'KT' },
  },
  solenoid_valve_coil: {
    ...coil,
    name: '电磁阀线圈',
    width: 84,
    deviceType: 'solenoid_valve',
    tag: 'YV',
    images: ['solenoid-value-coil-0'],
    picker: { desc: 'YV 电磁阀线圈，得电后电磁阀动作', prefix: 'YV' },
  },
} satisfies Record<string, SymbolRecord>
