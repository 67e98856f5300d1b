// Timers. Time counts from the scan in which power comes, so a timer stands at 0 in that scan.
import { clear } from './coils'
import { Action } from './program'
import { clock, Dialect, dialect, Timer } from './state'

/** The longest current value, in steps of the timer. */
const MAX_STEPS = 32767

function presetOf(action: Action): i64 {
  const base = action.target.timer.base
  if (action.left.exists) return <i64>action.left.number * (action.amount > 0 ? action.amount : base)
  return action.amount > 0 ? action.amount : <i64>action.right.number * base
}

/** Siemens timers run on past their preset. */
function limitOf(timer: Timer, preset: i64): i64 {
  return dialect == Dialect.Siemens ? <i64>timer.base * MAX_STEPS : max(preset, 0)
}

function count(timer: Timer, limit: i64): void {
  if (timer.running) timer.elapsed = min(timer.elapsed + clock - timer.seen, limit)
  timer.running = true
  timer.seen = clock
}

function countOn(action: Action): void {
  const timer = action.target.timer
  const preset = presetOf(action)
  count(timer, limitOf(timer, preset))
  action.target.on = timer.elapsed >= preset
}

export function onDelay(action: Action, power: bool): void {
  const number = action.target.index
  if (power) countOn(action)
  else if (dialect != Dialect.Siemens && number >= 246 && number <= 255) action.target.timer.running = false
  else clear(action.target)
}

export function retentive(action: Action, power: bool): void {
  if (power) countOn(action)
  else action.target.timer.running = false
}

export function offDelay(action: Action, power: bool): void {
  const timer = action.target.timer
  if (power) {
    timer.elapsed = 0
    timer.running = false
    action.target.on = true
  } else if (action.target.on) {
    const preset = presetOf(action)
    count(timer, max(preset, 0))
    if (timer.elapsed >= preset) {
      timer.running = false
      action.target.on = false
    }
  }
}

/** One pulse of full length for each rise of power, however long that lasts. */
export function fixedPulse(action: Action, power: bool): void {
  const timer = action.target.timer
  const rising = action.rises(power)
  if (timer.running) {
    const preset = presetOf(action)
    count(timer, max(preset, 0))
    if (timer.elapsed >= preset) {
      timer.running = false
      action.target.on = false
    }
  } else if (rising) {
    timer.elapsed = 0
    count(timer, 0)
    action.target.on = true
  } else if (!power) timer.elapsed = 0
}

export function summed(action: Action, power: bool): void {
  if (action.extra.on) clear(action.target)
  else retentive(action, power)
}
