// Reads JSON into a flat run of fixed-size values, without strings or garbage. Requests come from strangers'
// programs: nesting is limited, and text that is no JSON is refused instead of trapping the module.

import {
  BACKSLASH,
  BLANK,
  CLOSE_LIST,
  CLOSE_RECORD,
  COLON,
  COMMA,
  isAmong,
  letterAt,
  MINUS,
  NINE,
  OPEN_LIST,
  OPEN_RECORD,
  PLUS,
  POINT,
  QUOTE,
  ZERO,
} from './characters'

export enum Kind {
  Missing,
  Null,
  False,
  True,
  Number,
  Text,
  List,
  Record,
}

/** One value. Members of a record follow it as key, value, key, value …, elements of a list one after another. */
@unmanaged
export class Json {
  kind: Kind
  /** Bytes between the quotes of a text, as written (escapes are kept, since texts are only compared and copied). */
  length: i32
  text: usize
  /** Address just past this value and all that is inside it: its next neighbour. */
  end: usize
  number: f64

  get first(): Json {
    return changetype<Json>(changetype<usize>(this) + SIZE)
  }

  get next(): Json {
    return changetype<Json>(this.end)
  }

  get exists(): bool {
    return this.kind > Kind.Null
  }

  /** The member of that name, or a value of kind Missing. */
  get(name: string): Json {
    if (this.kind != Kind.Record) return MISSING
    let key = this.first
    while (changetype<usize>(key) < this.end) {
      const value = key.next
      if (key.is(name)) return value
      key = value.next
    }
    return MISSING
  }

  /** Whether this is that text; `name` is plain ASCII. */
  is(name: string): bool {
    if (this.kind != Kind.Text || this.length != name.length) return false
    for (let i = 0; i < this.length; i++) {
      if (load<u8>(this.text + i) != letterAt(name, i)) return false
    }
    return true
  }

  /** The number as a whole one, wrapped to 32 bits; `fallback` for anything that isn't a number. */
  whole(fallback: i32): i32 {
    return this.kind == Kind.Number ? wrap(this.number) : fallback
  }
}

const SIZE: usize = offsetof<Json>()
const MISSING: Json = changetype<Json>(memory.data(offsetof<Json>()))
const MAX_DEPTH = 256

/** A fraction is cut off, and what exceeds 32 bits wraps round as in the devices. */
export function wrap(value: f64): i32 {
  if (!(Math.abs(value) < 9007199254740992)) return 0
  return <i32>(<i64>value)
}

let cursor: usize = 0
let limit: usize = 0
let free: usize = 0
let block: usize = 0

/** Parses a request. The values live until `forget`. Gives a value of kind Missing when the text is no JSON. */
export function parse(text: usize, length: i32): Json {
  forget()
  // The densest text, a list of digits, holds a value every second byte; brackets that nobody closes come on top.
  block = heap.alloc((<usize>length / 2 + 2 + MAX_DEPTH) * SIZE)
  cursor = text
  limit = text + length
  free = block
  if (!readValue(0)) return MISSING
  skipBlanks()
  return cursor == limit ? changetype<Json>(block) : MISSING
}

export function forget(): void {
  if (block) heap.free(block)
  block = 0
}

function peek(): u8 {
  return cursor < limit ? load<u8>(cursor) : 0
}

function skipBlanks(): void {
  while (cursor < limit && load<u8>(cursor) <= BLANK) cursor++
}

function take(character: u8): bool {
  skipBlanks()
  if (peek() != character) return false
  cursor++
  return true
}

function add(kind: Kind): Json {
  const value = changetype<Json>(free)
  free += SIZE
  value.kind = kind
  value.text = cursor
  value.length = 0
  value.number = 0
  value.end = free
  return value
}

function readValue(depth: i32): bool {
  skipBlanks()
  const character = peek()
  if (character == OPEN_RECORD) return readMembers(add(Kind.Record), depth, true, CLOSE_RECORD)
  if (character == OPEN_LIST) return readMembers(add(Kind.List), depth, false, CLOSE_LIST)
  if (character == QUOTE) return readText()
  if (character == MINUS || isDigit(character)) return readNumber()
  return readWord(Kind.True, 'true') || readWord(Kind.False, 'false') || readWord(Kind.Null, 'null')
}

function readMembers(parent: Json, depth: i32, named: bool, close: u8): bool {
  if (depth >= MAX_DEPTH) return false
  cursor++
  if (!take(close)) {
    do {
      if (named) {
        skipBlanks()
        if (peek() != QUOTE || !readText() || !take(COLON)) return false
      }
      if (!readValue(depth + 1)) return false
    } while (take(COMMA))
    if (!take(close)) return false
  }
  parent.end = free
  return true
}

function readText(): bool {
  cursor++
  const value = add(Kind.Text)
  while (cursor < limit) {
    const character = load<u8>(cursor)
    if (character == QUOTE) {
      value.length = <i32>(cursor - value.text)
      cursor++
      return true
    }
    // Texts are copied into results as they stand, so every escape has to be a sound one.
    if (character < BLANK || (character == BACKSLASH && !skipEscape())) return false
    cursor++
  }
  return false
}

function skipEscape(): bool {
  cursor++
  if (isAmong(peek(), '"\\/bfnrt')) return true
  if (!isAmong(peek(), 'u')) return false
  for (let i = 0; i < 4; i++) {
    cursor++
    if (!isAmong(peek(), '0123456789abcdefABCDEF')) return false
  }
  return true
}

function readWord(kind: Kind, word: string): bool {
  if (cursor + word.length > limit) return false
  for (let i = 0; i < word.length; i++) if (load<u8>(cursor + i) != letterAt(word, i)) return false
  add(kind)
  cursor += word.length
  return true
}

function isDigit(character: u8): bool {
  return character >= ZERO && character <= NINE
}

function readNumber(): bool {
  const value = add(Kind.Number)
  const negative = peek() == MINUS
  if (negative) cursor++
  if (!isDigit(peek())) return false
  let digits: f64 = 0
  let scale = 0
  while (isDigit(peek())) digits = digits * 10 + <f64>(load<u8>(cursor++) - ZERO)
  if (peek() == POINT) {
    cursor++
    if (!isDigit(peek())) return false
    while (isDigit(peek())) {
      digits = digits * 10 + <f64>(load<u8>(cursor++) - ZERO)
      scale--
    }
  }
  if (isAmong(peek(), 'eE')) {
    cursor++
    const down = peek() == MINUS
    if (down || peek() == PLUS) cursor++
    if (!isDigit(peek())) return false
    let exponent = 0
    while (isDigit(peek())) exponent = min(exponent * 10 + <i32>(load<u8>(cursor++) - ZERO), 1000)
    scale += down ? -exponent : exponent
  }
  value.number = (negative ? -1 : 1) * (scale < 0 ? digits / powerOfTen(-scale) : digits * powerOfTen(scale))
  return true
}

function powerOfTen(exponent: i32): f64 {
  let power: f64 = 1
  for (let i = min(exponent, 400); i > 0; i--) power *= 10
  return power
}
