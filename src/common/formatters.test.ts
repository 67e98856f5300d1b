/*
 * Pins down how dates, ages and counts are worded, mostly at the edges where one form gives way to
 * the next.
 */
import { expect, test } from 'vitest'
import { formatCount, formatDate, formatRelativeTime } from './formatters.ts'

/**
 * Months count from zero, so this is 5 January, in local time as `formatDate` reads it.
 */
const date = new Date(2026, 0, 5, 9, 7, 3)
const dates: [pattern: string | undefined, value: Date | string | null | undefined, text: string][] = [
  [undefined, date, '2026-01-05 09:07:03'],
  ['YYYY/M/D H:m:s', date, '2026/1/5 9:7:3'],
  [undefined, null, ''],
  [undefined, '', ''],
  [undefined, 'no date', ''],
]
for (const [pattern, value, text] of dates)
  test(`${value} as ${pattern}`, () => expect(formatDate(value, pattern)).toBe(text))

const MINUTE = 60_000
const DAY = 1440 * MINUTE
/**
 * A negative age lies in the future. 364 days give floor(364 / 30) = 12 months; at 365 the date
 * takes over.
 */
const ages: [age: number, text: string][] = [
  [-DAY, '刚刚'],
  [4 * MINUTE, '刚刚'],
  [59 * MINUTE, '59分钟前'],
  [23 * 60 * MINUTE, '23小时前'],
  [6 * DAY, '6天前'],
  [8 * DAY, '1周前'],
  [364 * DAY, '12个月前'],
  [365 * DAY, '2025-01-05'],
]
for (const [age, text] of ages)
  test(`${age / DAY} days ago`, () =>
    expect(formatRelativeTime(new Date(date.getTime() - age), date.getTime())).toBe(text))

/**
 * 12,345 / 10,000 is 1.2345, cut to two decimals.
 */
const counts: [count: number, text: string][] = [
  [9999, '9999'],
  [12_345, '1.23万'],
  [100_000, '10w+'],
]
for (const [count, text] of counts) test(`${count} people`, () => expect(formatCount(count)).toBe(text))
