// Timers. Time counts from the scan in which power comes, so a timer stands at 0 in that scan.
import { areaNamed } from './areas'
import { clear } from './coils'
import { Device, placedAt } from './devices'
import { Action } from './program'
import { clock, Dialect, dialect, Timer, timerAt } from './state'

/** The longest current value, in steps of the timer. */
const MAX_STEPS = 32767

function presetOf(action: Action): i64 {
  const base = action.target.timer.base
  if (action.left.exists) return <i64>action.left.number * (action.amount > 0 ? action.amount : base)
  return action.amount > 0 ? action.amount : <i64>action.right.number * base
}

/** Siemens timers that switch on run on past their preset. */
function limitOf(timer: Timer): i64 {
  return dialect == Dialect.Siemens && !timer.endsOff ? <i64>timer.base * MAX_STEPS : max(timer.preset, 0)
}

function count(timer: Timer): void {
  if (timer.running) timer.elapsed = min(timer.elapsed + clock - timer.seen, limitOf(timer))
  timer.running = true
  timer.seen = clock
}

/** Counts on, and turns the contact at the preset. */
function advance(target: Device): void {
  const timer = target.timer
  count(timer)
  const isOver = timer.elapsed >= timer.preset
  if (!timer.endsOff) target.on = isOver
  else if (isOver) {
    timer.running = false
    target.on = false
  }
}

function run(action: Action, endsOff: bool): void {
  const timer = action.target.timer
  timer.preset = presetOf(action)
  timer.endsOff = endsOff
  advance(action.target)
}

const SLOWEST_BASE = 100
const LAST_FAST_TIMER = 100

/**
 * Siemens timers of 1 and 10 ms go on as the scan begins, those of 100 ms only with their instruction. So a fast one that
 * its own contact resets is off again before any other rung sees it on.
 */
export function advanceFastTimers(): void {
  if (dialect != Dialect.Siemens) return
  const area = areaNamed('T')
  for (let number = 0; number <= LAST_FAST_TIMER; number++) {
    const timer = timerAt(number)
    if (timer.running && timer.base < SLOWEST_BASE) advance(placedAt(area, number))
  }
}

export function onDelay(action: Action, power: bool): void {
  const number = action.target.index
  if (power) run(action, false)
  else if (dialect != Dialect.Siemens && number >= 246 && number <= 255) action.target.timer.running = false
  else clear(action.target)
}

export function retentive(action: Action, power: bool): void {
  if (power) run(action, false)
  else action.target.timer.running = false
}

export function offDelay(action: Action, power: bool): void {
  const timer = action.target.timer
  if (power) {
    timer.elapsed = 0
    timer.running = false
    action.target.on = true
  } else if (action.target.on) run(action, true)
}

/** One pulse of full length for each rise of power, however long that lasts. */
export function fixedPulse(action: Action, power: bool): void {
  const timer = action.target.timer
  const rising = action.rises(power)
  if (timer.running) run(action, true)
  else if (rising) {
    timer.elapsed = 0
    count(timer)
    action.target.on = true
  } else if (!power) timer.elapsed = 0
}

export function summed(action: Action, power: bool): void {
  if (action.extra.on) clear(action.target)
  else retentive(action, power)
}
