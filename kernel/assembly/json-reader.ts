// Reads JSON into a flat run of fixed-size values, without strings or garbage. Requests come from strangers'
// programs: nesting is limited, and text that is no JSON is refused instead of trapping the module.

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
      if (load<u8>(this.text + i) != <u8>load<u16>(changetype<usize>(name) + (i << 1))) return false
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
  while (cursor < limit && load<u8>(cursor) <= 0x20) cursor++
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
  if (character == 0x7b) return readMembers(add(Kind.Record), depth, true, 0x7d)
  if (character == 0x5b) return readMembers(add(Kind.List), depth, false, 0x5d)
  if (character == 0x22) return readText()
  if (character == 0x74) return readWord(Kind.True, 4, 0x65757274)
  if (character == 0x66) return readWord(Kind.False, 5, 0x736c6166)
  if (character == 0x6e) return readWord(Kind.Null, 4, 0x6c6c756e)
  return readNumber()
}

function readMembers(parent: Json, depth: i32, named: bool, close: u8): bool {
  if (depth >= MAX_DEPTH) return false
  cursor++
  if (!take(close)) {
    do {
      if (named) {
        skipBlanks()
        if (peek() != 0x22 || !readText() || !take(0x3a)) return false
      }
      if (!readValue(depth + 1)) return false
    } while (take(0x2c))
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
    if (character == 0x22) {
      value.length = <i32>(cursor - value.text)
      cursor++
      return true
    }
    // Texts are copied into results as they stand, so every escape has to be a sound one.
    if (character < 0x20 || (character == 0x5c && !skipEscape())) return false
    cursor++
  }
  return false
}

function skipEscape(): bool {
  cursor++
  const character = peek()
  if (character != 0x75) {
    return (
      character == 0x22 || character == 0x5c || character == 0x2f || character == 0x62 || character == 0x66 ||
      character == 0x6e || character == 0x72 || character == 0x74
    )
  }
  for (let i = 0; i < 4; i++) {
    cursor++
    const digit = peek() | 0x20
    if (!(isDigit(peek()) || (digit >= 0x61 && digit <= 0x66))) return false
  }
  return true
}

/** true, false and null, compared by their first four letters at once. */
function readWord(kind: Kind, length: usize, letters: u32): bool {
  if (cursor + length > limit || load<u32>(cursor) != letters) return false
  if (length == 5 && load<u8>(cursor + 4) != 0x65) return false
  add(kind)
  cursor += length
  return true
}

function isDigit(character: u8): bool {
  return character >= 0x30 && character <= 0x39
}

function readNumber(): bool {
  const value = add(Kind.Number)
  const negative = peek() == 0x2d
  if (negative) cursor++
  if (!isDigit(peek())) return false
  let digits: f64 = 0
  let scale = 0
  while (isDigit(peek())) digits = digits * 10 + <f64>(load<u8>(cursor++) - 0x30)
  if (peek() == 0x2e) {
    cursor++
    if (!isDigit(peek())) return false
    while (isDigit(peek())) {
      digits = digits * 10 + <f64>(load<u8>(cursor++) - 0x30)
      scale--
    }
  }
  if ((peek() | 0x20) == 0x65) {
    cursor++
    const down = peek() == 0x2d
    if (down || peek() == 0x2b) cursor++
    if (!isDigit(peek())) return false
    let exponent = 0
    while (isDigit(peek())) exponent = min(exponent * 10 + <i32>(load<u8>(cursor++) - 0x30), 1000)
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
