import { clear } from './coils'
import { Device } from './devices'
import { markerOn } from './specials'
import { Action } from './program'
import { Dialect, dialect } from './state'

const MAX_COUNT = 32767

/** C200 to C234 count up and down over 32 bits. */
export function isLongCounter(device: Device): bool {
  return dialect != Dialect.Siemens && device.index >= 200 && device.index <= 234
}

export function countUp(action: Action, power: bool): void {
  const rising = action.rises(power)
  const counter = action.target.counter
  if (action.resetBySide || action.extra.on) return clear(action.target)
  let preset = action.left.number
  if (isLongCounter(action.target)) {
    if (rising) countPast(action.target, preset)
    return
  }
  // There a preset of 0 is one of 1.
  if (dialect == Dialect.Fx) preset = max(preset, 1)
  const limit = dialect == Dialect.Fx ? preset : MAX_COUNT
  if (rising && counter.count < limit) counter.count++
  action.target.on = counter.count >= preset
}

/** The bit changes only as the count passes the preset, whichever way. */
function countPast(target: Device, preset: i32): void {
  const counter = target.counter
  if (markerOn(8000 + target.index)) {
    counter.count--
    if (counter.count == preset - 1) target.on = false
  } else {
    counter.count++
    if (counter.count == preset) target.on = true
  }
}

export function countDown(action: Action, power: bool): void {
  const rising = action.rises(power)
  const counter = action.target.counter
  if (!counter.loaded || action.resetBySide) counter.count = action.left.number
  counter.loaded = true
  if (rising && !action.resetBySide && counter.count > 0) counter.count--
  action.target.on = counter.count <= 0
}

export function countBoth(action: Action, power: bool): void {
  const up = action.rises(power)
  const down = action.downBySide && !action.pinWasOn
  action.pinWasOn = action.downBySide
  if (action.resetBySide) return clear(action.target)
  const counter = action.target.counter
  if (up) counter.count = <i32>(<i16>(counter.count + 1))
  if (down) counter.count = <i32>(<i16>(counter.count - 1))
  action.target.on = counter.count >= action.left.number
}
