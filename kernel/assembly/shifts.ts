// Shifts and rotations inside one number, as wide as their target.
import { Action } from './program'
import { noteResult, Result, setCarry } from './specials'

/** 0 to 31 places; more, or fewer, is no shift that the devices know. */
function places(action: Action): i32 {
  return action.target.exists && action.amount >= 0 && action.amount <= 31 ? action.amount : -1
}

function bitsOf(value: i32, size: i32): u64 {
  return <u64>value & (((<u64>1) << size) - 1)
}

/** Puts the result in its place. The last bit that went out is the lowest one of `out`. */
function store(action: Action, result: u64, out: u64): void {
  action.target.number = <i32>result
  if (!action.amount) return
  noteResult(Result.Zero, action.target.number == 0)
  noteResult(Result.Overflow, (out & 1) != 0)
}

export function shiftLeft(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 0) return
  const bits = bitsOf(action.left.number, action.target.size) << count
  store(action, bits, bits >> action.target.size)
}

export function shiftRight(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 0) return
  const bits = bitsOf(action.left.number, action.target.size)
  store(action, bits >> count, bits >> (count - 1))
}

function rotated(value: i32, size: i32, left: i32): u32 {
  const bits = bitsOf(value, size)
  const count = ((left % size) + size) % size
  return <u32>((bits << count) | (bits >> (size - count)))
}

export function rotateLeft(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 0) return
  const bits = rotated(action.left.number, action.target.size, count)
  store(action, bits, bits)
}

export function rotateRight(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 0) return
  const bits = rotated(action.left.number, action.target.size, -count)
  store(action, bits, bits >> (action.target.size - 1))
}

/** The same in place; the last bit that went round goes to the carry as well. */
export function rotateLeftCarry(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 1) return
  const value = rotated(action.target.number, action.target.size, count)
  action.target.number = value
  setCarry((value & 1) != 0)
}

export function rotateRightCarry(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 1) return
  const size = action.target.size
  const value = rotated(action.target.number, size, -count)
  action.target.number = value
  setCarry(((value >>> (size - 1)) & 1) != 0)
}

export function shiftLeftCarry(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 1 || count > 16) return
  const bits = bitsOf(action.target.number, 16) << count
  action.target.number = <i32>bits
  setCarry(((bits >> 16) & 1) != 0)
}

export function shiftRightCarry(action: Action, power: bool): void {
  const count = places(action)
  if (!power || count < 1 || count > 16) return
  const bits = bitsOf(action.target.number, 16)
  action.target.number = <i32>(bits >> count)
  setCarry(((bits >> (count - 1)) & 1) != 0)
}
