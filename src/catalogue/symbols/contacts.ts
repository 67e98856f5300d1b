/*
 * Holds the records of contacts: a contactor's three main poles, the general open and closed
 * contact, and four delayed ones. The delayed ones get their common fields from one helper and add
 * a name and a picker text. A contact's rest position decides its state table, its role and the
 * condition under which it counts as closed, so these three must change together.
 */
import {
  CLOSED_OPEN,
  columns,
  type DeviceType,
  frames,
  LEFT,
  OFF_ON,
  OPEN_CLOSED,
  SWITCHED,
  type SymbolRecord,
} from './record.ts'

/** Devices whose auxiliary contacts may stand anywhere on the sheet. */
const CONTACT_DEVICES: DeviceType[] = [
  'switch',
  'emergency_switch',
  'limit_switch',
  'contactor',
  'relay',
  'timer',
  'off_delay_timer',
]

const box = { width: 56, height: 56 }

/**
 * `kind` sets role, condition and states at once: 'nc' gives `time_delay_nc`,
 * 'device.timeDelayNcClosed' and CLOSED_OPEN. The pole stands at 35, not at 28 as in the plain
 * contacts, because the arc of the delay is drawn at its left.
 */
const delayContact = (kind: 'no' | 'nc', stem: string, deviceType: DeviceType) =>
  ({
    ...box,
    role: `time_delay_${kind}`,
    ...columns([35], 56, kind === 'no' ? 'device.timeDelayNoClosed' : 'device.timeDelayNcClosed'),
    label: LEFT,
    deviceType,
    images: frames(stem, 2),
    states: kind === 'no' ? OPEN_CLOSED : CLOSED_OPEN,
    words: { closed: SWITCHED.closed },
  }) as const

/**
 * The drawing tables use the same keys. They take frame 0 as the rest position, so in frame 1 an
 * open contact is closed and a closed one is open.
 */
export const CONTACTS = {
  main_contact: {
    name: '接触器主触头',
    role: 'main',
    width: 112,
    height: 56,
    ...columns([14, 56, 98], 56, 'device.mainClosed'),
    label: LEFT,
    deviceType: 'contactor',
    images: frames('contact', 2),
    states: OFF_ON,
    words: SWITCHED,
    hand: 'momentary',
    picker: { desc: 'KM 主触头，可手动切换，也可随线圈动作', prefix: 'KM' },
  },
  contact_no: {
    ...box,
    name: '常开触点',
    role: 'no',
    ...columns([28], 56, 'device.noClosed'),
    label: { at: 'left', x: -15 },
    deviceTypes: CONTACT_DEVICES,
    images: frames('contact-no', 2),
    states: OPEN_CLOSED,
    words: SWITCHED,
    picker: {
      title: '常开触点 NO',
      desc: '通用常开触点，可用于接触器、中间继电器、按钮、急停按钮和限位开关',
      prefix: 'KM',
    },
  },
  contact_nc: {
    ...box,
    name: '常闭触点',
    role: 'nc',
    ...columns([28], 56, 'device.ncClosed'),
    label: { at: 'left', x: -10 },
    deviceTypes: CONTACT_DEVICES,
    images: frames('contact-nc', 2),
    states: CLOSED_OPEN,
    words: SWITCHED,
    picker: {
      title: '常闭触点 NC',
      desc: '通用常闭触点，可用于接触器、中间继电器、按钮、急停按钮和限位开关',
      prefix: 'KM',
    },
  },
  on_delay_contact_no: {
    name: '通电延时常开触点',
    ...delayContact('no', 'on-delay-time-contact-no', 'timer'),
    picker: { title: '通电延时常开', desc: 'KT 通电延时常开触点，线圈得电延时后闭合', prefix: 'KT' },
  },
  on_delay_contact_nc: {
    name: '通电延时常闭触点',
    ...delayContact('nc', 'on-delay-time-contact-nc', 'timer'),
    picker: { title: '通电延时常闭', desc: 'KT 通电延时常闭触点，线圈得电延时后断开', prefix: 'KT' },
  },
  off_delay_contact_no: {
    name: '断电延时常开触点',
    ...delayContact('no', 'off-delay-time-contact-no', 'off_delay_timer'),
    picker: { title: '断电延时常开', desc: 'KT 断电延时常开触点，线圈断电后延时断开', prefix: 'KT' },
  },
  off_delay_contact_nc: {
    name: '断电延时常闭触点',
    ...delayContact('nc', 'off-delay-time-contact-nc', 'off_delay_timer'),
    picker: { title: '断电延时常闭', desc: 'KT 断电延时常闭触点，线圈断电后延时闭合', prefix: 'KT' },
  },
} satisfies Record<string, SymbolRecord>
