// What a timer's or counter's number says about it: time base, width, retention.
import type { DeviceRef, LadderOperand } from './types.ts'

/** The highest count of a timer's preset. */
export const TIMER_MAX_COUNT = 32767
export const INT32 = { min: -2147483648, max: 2147483647 }
const DEFAULT_BASE_MS = 100

interface TimerBand {
  first: number
  last: number
  baseMs: number
}
interface FxTimerBand extends TimerBand {
  note: string
}

export const FX_TIMER_BANDS: readonly FxTimerBand[] = [
  { first: 0, last: 199, baseMs: 100, note: '100ms 型' },
  { first: 200, last: 245, baseMs: 10, note: '10ms 型' },
  { first: 246, last: 249, baseMs: 1, note: '1ms 累计型' },
  { first: 250, last: 255, baseMs: 100, note: '100ms 累计型' },
  { first: 256, last: 511, baseMs: 1, note: '1ms 型' },
]

const siemensBands = (...rows: [first: number, last: number, baseMs: number][]): TimerBand[] =>
  rows.map(([first, last, baseMs]) => ({ first, last, baseMs }))

const RETENTIVE_BANDS = {
  note: 'TONR 编号段',
  bands: siemensBands([0, 0, 1], [1, 4, 10], [5, 31, 100], [64, 64, 1], [65, 68, 10], [69, 95, 100]),
}
const DELAY_BANDS = {
  note: 'TON/TOF 编号段',
  bands: siemensBands([32, 32, 1], [33, 36, 10], [37, 63, 100], [96, 96, 1], [97, 100, 10], [101, 255, 100]),
}
/** The timers whose preset counts time bases. */
export const isDelayTimer = (type: string) => type === 'ton' || type === 'tonr' || type === 'tof'
export const siemensTimerBands = (type: string) => {
  if (type === 'tonr') return RETENTIVE_BANDS
  return isDelayTimer(type) ? DELAY_BANDS : undefined
}

export interface CounterBand {
  first: number
  last: number
  bits: 16 | 32
  retain: boolean
  kind: 'standard' | 'high-speed'
  note: string
}
const FX_COUNTER_BANDS: readonly CounterBand[] = [
  { first: 0, last: 99, bits: 16, retain: false, kind: 'standard', note: '16 位一般计数器' },
  { first: 100, last: 199, bits: 16, retain: true, kind: 'standard', note: '16 位停电保持计数器' },
  { first: 200, last: 219, bits: 32, retain: false, kind: 'standard', note: '32 位一般增减计数器' },
  { first: 220, last: 234, bits: 32, retain: true, kind: 'standard', note: '32 位停电保持增减计数器' },
  { first: 235, last: 245, bits: 32, retain: false, kind: 'high-speed', note: '高速计数器：单相输入' },
  { first: 246, last: 250, bits: 32, retain: false, kind: 'high-speed', note: '高速计数器：单相双计数输入' },
  { first: 251, last: 255, bits: 32, retain: false, kind: 'high-speed', note: '高速计数器：双相双计数输入' },
]

/** A timer or counter as a text ("T37") or parsed. */
export type NumberedDevice = string | DeviceRef | undefined

function deviceNumber(device: NumberedDevice, area: 'T' | 'C'): number | undefined {
  if (typeof device === 'string') {
    const text = device.trim().toUpperCase()
    return text.startsWith(area) && /^\d+$/.test(text.slice(1)) ? Number(text.slice(1)) : undefined
  }
  return typeof device?.area === 'string' && device.area.toUpperCase() === area && typeof device.index === 'number'
    ? device.index
    : undefined
}
export const timerNumber = (timer: NumberedDevice) => deviceNumber(timer, 'T')
export const counterNumber = (counter: NumberedDevice) => deviceNumber(counter, 'C')

const bandOf = <Band extends { first: number; last: number }>(bands: readonly Band[], number: number | undefined) =>
  number === undefined ? undefined : bands.find((band) => number >= band.first && number <= band.last)

export const counterBand = (counter: NumberedDevice) => bandOf(FX_COUNTER_BANDS, counterNumber(counter))
export function isFx32BitCounter(counter: NumberedDevice) {
  const band = counterBand(counter)
  return band?.kind === 'standard' && band.bits === 32
}
/** The number of the special relay that makes a 32-bit counter count down. */
export const counterDirectionRelay = (counter: NumberedDevice) =>
  isFx32BitCounter(counter) ? 8000 + counterNumber(counter)! : null

/** The time base of the FX family. */
const timerBaseMs = (timer: NumberedDevice, explicit?: number) =>
  explicit ?? bandOf(FX_TIMER_BANDS, timerNumber(timer))?.baseMs ?? DEFAULT_BASE_MS

export const siemensTimerBand = (timer: NumberedDevice, type: string) =>
  bandOf(siemensTimerBands(type)?.bands ?? [], timerNumber(timer))
export const siemensTimerBandText = (type: string) =>
  (siemensTimerBands(type)?.bands ?? [])
    .map(({ first, last }) => (first === last ? `T${first}` : `T${first}-T${last}`))
    .join('、')

export const timerMaxMs = (baseMs: number) => TIMER_MAX_COUNT * baseMs

export const effectiveTimeBase = (timer: NumberedDevice, type: string, dialect: string, explicit?: number) =>
  dialect === 'siemens'
    ? (siemensTimerBand(timer, type)?.baseMs ?? explicit ?? DEFAULT_BASE_MS)
    : timerBaseMs(timer, explicit)

/** A timer's preset in time bases. Older programs carry only `presetMs`. */
export function timerPresetOperand<Operand extends { kind: string } = LadderOperand>(
  action: { preset?: Operand | number; presetMs?: number },
  baseMs?: number,
): Operand | { kind: 'const'; value: number } {
  if (typeof action.preset === 'object' && action.preset?.kind) return action.preset
  const base = baseMs || DEFAULT_BASE_MS
  return { kind: 'const', value: Math.max(1, Math.round((action.presetMs ?? base) / base)) }
}

type TimerAction = {
  type: string
  timer?: string
  preset?: LadderOperand | number
  presetMs?: number
  timeBaseMs?: number
}

/** The preset as FX programs write it: K5, or the device that holds it. */
export function fxTimerPresetLabel(action: TimerAction): string {
  const preset = timerPresetOperand(action, timerBaseMs(action.timer, action.timeBaseMs))
  if (preset.kind === 'device') return preset.ref
  return preset.kind === 'const' ? `K${preset.value}` : 'K0'
}

/** The preset as a time: 500ms, or the device that holds it. */
export function timerPresetText(action: TimerAction, dialect: string): string {
  const base = effectiveTimeBase(action.timer, action.type, dialect, action.timeBaseMs)
  const preset = timerPresetOperand(action, base)
  if (preset.kind === 'device') return preset.ref
  return `${(preset.kind === 'const' ? preset.value : 1) * base}ms`
}
