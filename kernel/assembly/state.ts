// What a PLC remembers beside its devices: its clock, its timers and its counters.

export enum Dialect {
  Fx = 1,
  Siemens = 2,
  Inovance = 4,
}

export let dialect: Dialect = Dialect.Fx
/** Milliseconds since the PLC was started, in simulated time. */
export let clock: i64 = 0
export let cycle: u32 = 0
/** The scan that runs is its program's first one. */
export let isFirstScan: bool = false

@unmanaged
export class Timer {
  elapsed: i64
  /** The clock at the last execution while time was running. */
  seen: i64
  /** Length of one step of its current value in ms. */
  base: i32
  running: bool
  /** In ms, as it was when the timer last ran. */
  preset: i64
  /** Its contact is on while it runs, and goes off at the preset. */
  endsOff: bool
  /** Named by the program, so reported in the runtime snapshot. */
  named: bool
}

@unmanaged
export class Counter {
  count: i32
  loaded: bool
  named: bool
}

/** Timers and counters have the numbers 0 to 511 at most. */
export const MAX_NUMBER = 511
const NUMBERS = MAX_NUMBER + 1

const timers = memory.data(NUMBERS * offsetof<Timer>())
const counters = memory.data(NUMBERS * offsetof<Counter>())

export function timerAt(number: i32): Timer {
  return changetype<Timer>(timers + <usize>min(<u32>number, MAX_NUMBER) * offsetof<Timer>())
}

export function counterAt(number: i32): Counter {
  return changetype<Counter>(counters + <usize>min(<u32>number, MAX_NUMBER) * offsetof<Counter>())
}

export function resetState(to: Dialect): void {
  dialect = to
  restartClock()
  for (let number = 0; number <= MAX_NUMBER; number++) {
    clearTimer(number)
    clearCounter(number)
  }
}

export function restartClock(): void {
  clock = 0
  cycle = 0
}

export function clearTimer(number: i32): void {
  const timer = timerAt(number)
  memory.fill(changetype<usize>(timer), 0, offsetof<Timer>())
  timer.base = timeBase(number)
}

export function clearCounter(number: i32): void {
  memory.fill(changetype<usize>(counterAt(number)), 0, offsetof<Counter>())
}

export function passTime(ms: u32, first: bool): void {
  clock += ms
  cycle++
  isFirstScan = first
}

/** Milliseconds of one step by timer number, as printed on the devices. */
function timeBase(number: i32): i32 {
  if (dialect == Dialect.Siemens) {
    // T0 to T31 and T64 to T95 are retentive, the others on and off delays; each run of 32 begins with the fast ones.
    const place = number % 32
    return place == 0 && number <= 96 ? 1 : place <= 4 && number <= 100 ? 10 : 100
  }
  if (number < 200) return 100
  if (number < 246) return 10
  if (number < 250 || number > 255) return 1
  return 100
}
