// The special devices that programs read: always on, first scan, clock pulses, carry.
import { areaNamed } from './areas'
import { readBit, writeBit, writeBits } from './image'
import { clock, cycle, Dialect, dialect, isFirstScan } from './state'

const ZERO = 8020
const CARRY = 8022
/** On while an instruction that takes longer than a scan has finished. */
const COMPLETE = 8029
const OUTPUTS_OFF = 8034

function marker(index: i32): i32 {
  const area = areaNamed('M')
  return area && index <= area.highest ? area.start + index : -1
}

export function markerOn(index: i32): bool {
  return readBit(marker(index))
}

export function setCarry(on: bool): void {
  writeBit(marker(CARRY), on)
}

export function setComplete(on: bool): void {
  writeBit(marker(COMPLETE), on)
}

/** With M8034 the terminals are dead, while the program goes on with outputs that it takes for on. */
export function areOutputsOff(): bool {
  return dialect != Dialect.Siemens && markerOn(OUTPUTS_OFF)
}

/** SM1.0 to SM1.3 and SM1.6, which only Siemens has. */
export enum Result {
  Zero = 8,
  /** It didn't fit its place; of a shift, the last bit that went out. */
  Overflow,
  Negative,
  DividedByZero,
  /** No number in BCD, or none that has one. */
  NotDecimal = 14,
}

export function noteResult(mark: Result, on: bool): void {
  const special = areaNamed('SM')
  if (special) writeBit(special.start + mark, on)
}

/**
 * What the devices tell of a sum: M8020 that it is 0, M8021 and M8022 that it was too small or too large for its place.
 * Siemens has one marker for both of these.
 */
export function noteSum(held: i32, exact: i64): void {
  const isSmall = exact < <i64>held
  const isLarge = exact > <i64>held
  if (dialect == Dialect.Siemens) {
    noteResult(Result.Zero, held == 0)
    noteResult(Result.Overflow, isSmall || isLarge)
    noteResult(Result.Negative, held < 0)
    return
  }
  const start = marker(ZERO)
  writeBit(start, held == 0)
  writeBit(start + 1, isSmall)
  writeBit(start + 2, isLarge)
}

/** The same of a real number; one that is too large isn't finite. */
export function noteReal(result: f32): void {
  noteResult(Result.Zero, result == 0)
  noteResult(Result.Overflow, !isFinite(result))
  noteResult(Result.Negative, result < 0)
}

/** Off in the first half of each period, on in the second. */
function pulse(period: i64): bool {
  return clock % period >= period / 2
}

/** The same for clocks that may be faster than the scans: they change with each one then. */
function fastPulse(period: i64, ms: i64): bool {
  return ms * 2 >= period ? (cycle & 1) != 0 : pulse(period)
}

export function refreshSpecials(ms: i64): void {
  if (dialect == Dialect.Siemens) {
    const special = areaNamed('SM')
    if (!special) return
    const start = special.start
    writeBit(start, true)
    writeBit(start + 1, isFirstScan)
    // A program here always begins with the power.
    writeBit(start + 3, isFirstScan)
    writeBit(start + 4, pulse(60_000))
    writeBit(start + 5, pulse(1000))
    writeBit(start + 6, (cycle & 1) != 0)
    return
  }
  const start = marker(8000)
  writeBit(start, true)
  writeBit(start + 1, false)
  writeBit(start + 2, isFirstScan)
  writeBit(start + 3, !isFirstScan)
  writeBit(start + 11, fastPulse(10, ms))
  writeBit(start + 12, fastPulse(100, ms))
  writeBit(start + 13, pulse(1000))
  writeBit(start + 14, pulse(60_000))
}

const date = new Date(0)
/** The clock of these PLCs shows Beijing time. */
const ZONE_MS: i64 = 8 * 3_600_000

/** D8013 to D8019: second, minute, hour, day, month, year and weekday, Sunday being 0. */
export function refreshClock(now: u32): void {
  const registers = areaNamed('D')
  if (!registers) return
  date.setTime(<i64>now * 1000 + ZONE_MS)
  let at = registers.start + 8013 * registers.step
  at = put(at, date.getUTCSeconds())
  at = put(at, date.getUTCMinutes())
  at = put(at, date.getUTCHours())
  at = put(at, date.getUTCDate())
  at = put(at, date.getUTCMonth() + 1)
  at = put(at, date.getUTCFullYear() % 100)
  put(at, date.getUTCDay())
}

/** Fills a register and answers where the next one begins. */
function put(at: i32, value: i32): i32 {
  writeBits(at, 16, value)
  return at + 16
}
