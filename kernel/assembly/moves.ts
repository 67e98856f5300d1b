import { allocate } from './arena'
import { Shape } from './areas'
import { Device, isReal, markReal } from './devices'
import { IMAGE_BYTES, moveBits, readBit, SPARE, writeBits } from './image'
import { Action } from './program'
import { noteResult, Result } from './specials'
import { Dialect, dialect } from './state'

export function move(action: Action, power: bool): void {
  if (power) action.target.number = action.left.number
}

/** For each byte of the image the first move that reads a double word there; 0 while the program has no such move. */
let readers: usize = 0

export function clearMoves(): void {
  readers = 0
}

function readersOf(device: Device): usize {
  return readers + (<usize>(device.at >> 3)) * sizeof<usize>()
}

export function planMove(action: Action): void {
  if (action.left.shape != Shape.Double || action.target.shape != Shape.Double) return
  if (!readers) readers = allocate(IMAGE_BYTES * sizeof<usize>())
  const first = readersOf(action.left)
  action.alike = changetype<Action | null>(load<usize>(first))
  store<usize>(first, changetype<usize>(action))
}

/** The moves that read a place, and then the others. */
function joined(first: usize, others: Action | null): Action | null {
  if (!first) return others
  let last = changetype<Action>(first)
  while (last.alike) last = last.alike!
  last.alike = others
  return changetype<Action>(first)
}

/** What a program copies from a real number is one too, and so are the copies of that: also before they are made. */
export function markCopies(): void {
  if (!readers) return
  let waiting: Action | null = null
  for (let place = readers; place < readers + IMAGE_BYTES * sizeof<usize>(); place += sizeof<usize>()) {
    const first = load<usize>(place)
    if (first && isReal(changetype<Action>(first).left)) waiting = joined(first, waiting)
  }
  while (waiting) {
    const target = waiting.target
    waiting = waiting.alike
    if (isReal(target)) continue
    markReal(target)
    waiting = joined(load<usize>(readersOf(target)), waiting)
  }
}

export function moveInverted(action: Action, power: bool): void {
  if (power) action.target.number = ~action.left.number
}

/** Whether that many elements from the device on lie in its area. */
function holds(device: Device, count: i32): bool {
  return (
    device.shape >= Shape.Byte && device.shape <= Shape.LongRegister && device.at + count * device.size <= device.end
  )
}

function blockLength(action: Action): i32 {
  const count = action.right.number
  const most = dialect == Dialect.Siemens ? 255 : 512
  return count >= 1 && count <= most && holds(action.target, count) ? count : 0
}

/** The blocks may overlap; one that leaves its area isn't moved at all. */
export function moveBlock(action: Action, power: bool): void {
  if (!power) return
  const count = blockLength(action)
  if (count && action.left.size == action.target.size && holds(action.left, count))
    moveBits(action.left.at, action.target.at, count * action.target.size)
}

export function fill(action: Action, power: bool): void {
  if (!power) return
  const count = blockLength(action)
  const target = action.target
  const bits = target.bitsOf(action.left.number)
  for (let i = 0; i < count; i++) writeBits(target.at + i * target.size, target.size, bits)
}

export function exchange(action: Action, power: bool): void {
  if (!power) return
  const first = action.left.number
  action.left.number = action.target.number
  action.target.number = first
}

/** Swaps the two bytes of every word. */
export function swapBytes(action: Action, power: bool): void {
  if (!power) return
  const value = action.target.number
  action.target.number = ((value & 0x00ff00ff) << 8) | ((value >>> 8) & 0x00ff00ff)
}

/** Shifts a run of words by whole words; words from the source enter. */
function shiftWords(action: Action, power: bool, up: bool): void {
  const length = action.amount
  const words = action.step
  if (!power || length < 1 || length > 512 || words < 1 || words > length) return
  if (!holds(action.target, length) || !holds(action.left, words) || action.left.size != action.target.size) return
  const size = action.target.size
  shiftIn(action.left.at, action.target.at, length * size, words * size, up)
}

export function shiftWordsUp(action: Action, power: bool): void {
  shiftWords(action, power, true)
}

export function shiftWordsDown(action: Action, power: bool): void {
  shiftWords(action, power, false)
}

function shiftRegister(action: Action, power: bool, up: bool): void {
  const length = action.amount
  const count = action.step
  if (!power || length < 1 || count < 1 || count > length) return
  if (length > action.target.bitsLeft || count > action.left.bitsLeft) return
  noteResult(Result.Overflow, readBit(action.target.at + length - 1))
  shiftIn(action.left.at, action.target.at, length, count, up)
}

export function shiftBitsUp(action: Action, power: bool): void {
  shiftRegister(action, power, true)
}

export function shiftBitsDown(action: Action, power: bool): void {
  shiftRegister(action, power, false)
}

/** What enters is put aside first: it may lie in the register itself. */
function shiftIn(from: i32, to: i32, length: i32, count: i32, up: bool): void {
  moveBits(from, SPARE, count)
  if (up) {
    moveBits(to, to + count, length - count)
    moveBits(SPARE, to, count)
  } else {
    moveBits(to + count, to, length - count)
    moveBits(SPARE, to + length - count, count)
  }
}

/** Three bits from the target on: greater, equal, less. */
export function compareOut(action: Action, power: bool): void {
  const left = action.left.number
  const right = action.right.number
  if (power) mark(action.target, left > right ? 1 : left == right ? 2 : 4)
}

/** Three bits from the target on: below, inside and above the zone. */
export function zoneOut(action: Action, power: bool): void {
  const value = action.extra.number
  if (power) mark(action.target, value < action.left.number ? 1 : value <= action.right.number ? 2 : 4)
}

function mark(target: Device, bits: u32): void {
  if (target.bitsLeft >= 3) writeBits(target.at, 3, bits)
}
