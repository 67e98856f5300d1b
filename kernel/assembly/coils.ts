import { Shape } from './areas'
import { Device } from './devices'
import { Action, Coil } from './program'

export function coil(action: Action, power: bool): void {
  drive(action.target, action.coil, power)
}

function drive(target: Device, coil: Coil, power: bool): void {
  if (coil == Coil.Out) target.on = power
  else if (power && coil == Coil.Set) target.on = true
  else if (power) clear(target)
}

/** Off; a timer or counter also loses its value. */
export function clear(device: Device): void {
  device.on = false
  if (device.shape == Shape.Timer) {
    device.timer.elapsed = 0
    device.timer.running = false
  }
  if (device.shape == Shape.Counter) device.counter.count = 0
}

/** Neighbouring bits, at most 255. */
export function coilRange(action: Action, power: bool): void {
  const start = action.target
  if (action.amount < 1 || action.amount > 255 || action.amount > start.bitsLeft) return
  for (let i = 0; i < action.amount; i++) {
    drive(start, action.coil, power)
    start.at++
    start.index++
  }
  start.at -= action.amount
  start.index -= action.amount
}

/** Set wins: the power sets, the side input resets. */
export function setFirst(action: Action, power: bool): void {
  if (power) action.target.on = true
  else if (action.resetBySide) action.target.on = false
}

/** Reset wins. */
export function resetFirst(action: Action, power: bool): void {
  if (action.resetBySide) action.target.on = false
  else if (power) action.target.on = true
}
