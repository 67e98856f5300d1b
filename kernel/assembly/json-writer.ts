// Writes the result of a call as JSON. The buffer belongs to the module and stays valid until the next call.
import { dtoa_buffered } from 'util/number'
import { CLOSE_LIST, CLOSE_RECORD, COLON, COMMA, MINUS, OPEN_LIST, OPEN_RECORD, QUOTE, ZERO } from './characters'

let buffer: usize = 0
let capacity: usize = 0
let length: usize = 0

export function resultAddress(): usize {
  return buffer
}

export function resultLength(): i32 {
  return <i32>length
}

export function clearResult(): void {
  length = 0
}

function reserve(size: usize): usize {
  if (length + size > capacity) {
    capacity = (length + size) * 2 + 1024
    buffer = buffer ? heap.realloc(buffer, capacity) : heap.alloc(capacity)
  }
  return buffer + length
}

function byte(character: u8): void {
  store<u8>(reserve(1), character)
  length++
}

/** A comma, unless this is the first member of its list or record or the value of a key. */
function separate(): void {
  if (!length) return
  const last = load<u8>(buffer + length - 1)
  if (last != OPEN_RECORD && last != OPEN_LIST && last != COLON) byte(COMMA)
}

export function openRecord(): void {
  separate()
  byte(OPEN_RECORD)
}

export function closeRecord(): void {
  byte(CLOSE_RECORD)
}

export function openList(): void {
  separate()
  byte(OPEN_LIST)
}

export function closeList(): void {
  byte(CLOSE_LIST)
}

/** Text without a separator or quotes, for messages and keys of several pieces. */
export function raw(text: string): void {
  length += String.UTF8.encodeUnsafe(changetype<usize>(text), text.length, reserve(<usize>text.length * 3))
}

/** Text of a request, escapes included. */
export function copied(text: usize, size: i32): void {
  memory.copy(reserve(size), text, size)
  length += size
}

export function digits(value: i64): void {
  if (value < 0) {
    byte(MINUS)
    value = -value
  }
  let unit: i64 = 1
  while (value / unit >= 10) unit *= 10
  for (; unit > 0; unit /= 10) byte(<u8>(ZERO + ((value / unit) % 10)))
}

export function openText(): void {
  separate()
  byte(QUOTE)
}

export function closeText(): void {
  byte(QUOTE)
}

function closeKey(): void {
  byte(QUOTE)
  byte(COLON)
}

export function key(name: string): void {
  openText()
  raw(name)
  closeKey()
}

export function numberKey(name: i32): void {
  openText()
  digits(name)
  closeKey()
}

export function copiedKey(text: usize, size: i32): void {
  openText()
  copied(text, size)
  closeKey()
}

export function text(value: string): void {
  openText()
  raw(value)
  closeText()
}

/** A device as callers name it: "VW10". */
export function deviceText(area: string, index: i32): void {
  openText()
  raw(area)
  digits(index)
  closeText()
}

export function deviceKey(area: string, index: i32): void {
  openText()
  raw(area)
  digits(index)
  closeKey()
}

export function yesNo(value: bool): void {
  separate()
  raw(value ? 'true' : 'false')
}

export function whole(value: i64): void {
  separate()
  digits(value)
}

const NUMBER_TEXT = memory.data(96)

/** The shortest digits that read back as the same number. Bits that are no number read as 0. */
export function real<T extends number>(value: T): void {
  separate()
  if (!isFinite(value)) return digits(0)
  const size = dtoa_buffered<T>(NUMBER_TEXT, value)
  for (let i: u32 = 0; i < size; i++) byte(<u8>load<u16>(NUMBER_TEXT + (i << 1)))
}
