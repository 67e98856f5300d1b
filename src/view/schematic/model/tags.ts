import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { DeviceType } from '#catalogue/symbols/record.ts'

/** The kinds of device with their names and the letters that a new one's tag begins with. */
export const DEVICE_TYPES: Readonly<Record<DeviceType, { label: string; prefix: string }>> = {
  switch: { label: '开关', prefix: 'SB' },
  spdt_switch: { label: '单刀双掷开关', prefix: 'SPDT' },
  emergency_switch: { label: '急停按钮', prefix: 'SB' },
  limit_switch: { label: '限位开关', prefix: 'SQ' },
  contactor: { label: '接触器', prefix: 'KM' },
  relay: { label: '中间继电器', prefix: 'KA' },
  solenoid_valve: { label: '电磁阀', prefix: 'YV' },
  overload: { label: '热继电器', prefix: 'FR' },
  timer: { label: '时间继电器', prefix: 'KT' },
  off_delay_timer: { label: '断电延时继电器', prefix: 'KT' },
  circuit_breaker: { label: '断路器', prefix: 'QF' },
  isolation_switch: { label: '隔离开关', prefix: 'QS' },
}

export const isDeviceType = (type: unknown): type is DeviceType =>
  typeof type === 'string' && Object.hasOwn(DEVICE_TYPES, type)

/**
 * What a tag's first letters tell of its device, the longest first. Where kinds share them, the first one counts. The picker
 * offers the coil of a relay as that of a contactor.
 */
const TAG_PREFIXES: readonly (readonly [string, DeviceType])[] = [
  ...new Map(
    Object.values(SYMBOLS)
      .flatMap(({ deviceType, picker }) => (deviceType && picker?.prefix ? [[picker.prefix, deviceType] as const] : []))
      .reverse(),
  ).set('KA', 'relay'),
].sort(([one], [other]) => other.length - one.length)

const knownPrefix = (tag: string) => TAG_PREFIXES.find(([prefix]) => tag.startsWith(prefix))

/** Chinese keyboards also write letters and digits as wide as their own signs: they look alike and mean the same. */
const WIDE = /[０-９Ａ-Ｚ]/g
const narrowed = (sign: string) => sign.normalize('NFKC')

const upperCase = (text: string | undefined) => (text ?? '').trim().toUpperCase().replace(WIDE, narrowed)

/** The triangles that keyboards offer for a contactor's delta connection. */
const TRIANGLES = /[△▲∆Δ]/

/** What follows the known letters of a tag and belongs to it. */
const NUMBER = /^[\s_-]*([△▲∆Δ]|[A-Z0-9]*)/
/** Any other tag is the first word, without the Chinese or the brackets behind it. */
const FIRST_WORD = /^[!-'*-~]*/

/** The tag as it is shown. Whatever the user wrote behind it stays as it is: "kt1 延时5s" is KT1 延时5s. */
export function toUpperTag(text: string | undefined): string {
  const tag = upperCase(text)
  const prefix = knownPrefix(tag)?.[0] ?? ''
  const end = prefix.length + (prefix ? NUMBER : FIRST_WORD).exec(tag.slice(prefix.length))![0].length
  return tag.slice(0, end) + (text ?? '').trim().slice(end)
}

/** The tag by which symbols find their device: "km-1 自锁" is KM1. Beside KM and KMY a KM△ is one of its own. */
export function normalizeTag(text: string | undefined): string {
  const tag = upperCase(text)
  const prefix = knownPrefix(tag)?.[0]
  return prefix ? prefix + NUMBER.exec(tag.slice(prefix.length))![1]!.replace(TRIANGLES, '△') : tag
}

/** The kind of device that a tag's letters speak of. */
export const SchemaTagInfer = (text: string | undefined): DeviceType | undefined => knownPrefix(normalizeTag(text))?.[1]

export const parseTag = (text: string | undefined) => ({
  tagName: normalizeTag(text),
  displayTag: toUpperTag(text),
  inferredDeviceType: SchemaTagInfer(text),
})

/** Unique among the devices of a scene. */
export const bindingKeyOf = (deviceType: string, tag: string | undefined) => `${deviceType}:${normalizeTag(tag)}`
