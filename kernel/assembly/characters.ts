// The characters that JSON is written in.
export const QUOTE: u8 = 0x22
export const BACKSLASH: u8 = 0x5c
export const COMMA: u8 = 0x2c
export const COLON: u8 = 0x3a
export const OPEN_RECORD: u8 = 0x7b
export const CLOSE_RECORD: u8 = 0x7d
export const OPEN_LIST: u8 = 0x5b
export const CLOSE_LIST: u8 = 0x5d
export const MINUS: u8 = 0x2d
export const PLUS: u8 = 0x2b
export const POINT: u8 = 0x2e
export const ZERO: u8 = 0x30
export const NINE: u8 = 0x39
/** All before it are control characters. */
export const BLANK: u8 = 0x20

/** A letter of a plain ASCII text. */
export function letterAt(text: string, place: i32): u8 {
  return <u8>load<u16>(changetype<usize>(text) + (place << 1))
}

export function isAmong(character: u8, letters: string): bool {
  for (let i = 0; i < letters.length; i++) if (letterAt(letters, i) == character) return true
  return false
}
