/** A setting or a monitored value of a simulated drive. */
export interface DriveParameter {
  /** Unique in its drive's table; four digits on the ACS510, the group's number first. */
  code: string
  group: number | string
  name: string
  nameEn?: string
  unit?: string
  defaultValue: number
  min?: number
  max?: number
  step?: number
  /** The values that editing goes through, in this order. */
  options?: readonly ParameterOption[]
  /** The drive writes it itself. */
  readOnly?: boolean
  /** Can't be changed while the drive runs. */
  stopOnly?: boolean
  /** The parameter that chooses a signal whose unit this one takes. */
  dynamicSource?: string
}

export interface ParameterOption {
  value: number
  label: string
  labelEn?: string
}

/** What the ACS510 does on faults, as far as its main table doesn't say it. */
const ACS510_FAULT_FUNCTIONS: readonly DriveParameter[] = [
  {
    code: '3002',
    group: 30,
    name: '控制盘通讯丢失',
    nameEn: 'PANEL COMM ERR',
    defaultValue: 1,
    min: 1,
    max: 3,
    step: 1,
    options: [
      { value: 1, label: 'FAULT' },
      { value: 2, label: 'CONST SP 7' },
      { value: 3, label: 'LAST SPEED' },
    ],
  },
  {
    code: '3017',
    group: 30,
    name: '接地故障',
    nameEn: 'EARTH FAULT',
    defaultValue: 1,
    min: 0,
    max: 1,
    step: 1,
    options: [
      { value: 0, label: 'DISABLE' },
      { value: 1, label: 'ENABLE' },
    ],
  },
  {
    code: '3018',
    group: 30,
    name: '通讯故障功能',
    nameEn: 'COMM FAULT FUNC',
    defaultValue: 0,
    min: 0,
    max: 2,
    step: 1,
    options: [
      { value: 0, label: 'NOT SEL' },
      { value: 1, label: 'FAULT' },
      { value: 2, label: 'CONST SP 7' },
    ],
  },
  {
    code: '3019',
    group: 30,
    name: '通讯故障时间',
    nameEn: 'COMM FAULT TIME',
    unit: 's',
    defaultValue: 10,
    min: 0,
    max: 60,
    step: 0.1,
  },
]

/** The ACS510's whole list from its main table and the parameters of its panel display; its order is what users see. */
export const acs510Parameters = (
  main: readonly DriveParameter[],
  panelDisplay: readonly DriveParameter[],
): readonly DriveParameter[] => [...main, ...ACS510_FAULT_FUNCTIONS, ...panelDisplay]

/**
 * Older scenes stored the MS300 with other terminals. Gives the place, from 1, in the stored list whose entry belongs
 * to a pin now; none for a pin that the stored drive didn't have.
 */
export function ms300SavedPin(savedPins: number, pin: number, legacyPin?: number): number | undefined {
  const place = savedPins === 27 ? legacyPin : savedPins === 28 && pin > 5 ? pin + 2 : pin
  return place !== undefined && place <= savedPins ? place : undefined
}
