import type { DeviceRecord } from '#catalogue/devices/record.ts'

export interface Joint {
  /** Index of the joined pin, from 0. */
  to: number
  /** The states in which it is closed; all when absent. */
  when: ReadonlySet<string> | null
}

const tables = new WeakMap<DeviceRecord, Joint[][]>()

const listOf = <T>(one: T | readonly T[] | undefined): readonly T[] =>
  one === undefined ? [] : Array.isArray(one) ? one : [one as T]

/** For each pin of a type, the pins that its record joins to it. Read on every run, so worked out once. */
export function jointsOf(record: DeviceRecord): readonly (readonly Joint[])[] {
  let table = tables.get(record)
  if (table) return table
  table = record.pins.map(() => [])
  for (const [from, pin] of record.pins.entries()) {
    const when = pin.when === undefined ? null : new Set(listOf(pin.when))
    for (const number of listOf(pin.joins)) {
      table[from]!.push({ to: number - 1, when })
      if (!pin.oneWay) table[number - 1]?.push({ to: from, when })
    }
  }
  tables.set(record, table)
  return table
}
