const ALPHABET = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'
/** Bytes from here on would make the first letters likelier than the rest. */
const UNFAIR = 256 - (256 % ALPHABET.length)

/** Letters and digits drawn evenly; from 20 of them on nobody guesses one. */
export function randomId(length = 32): string {
  let id = ''
  while (id.length < length) {
    for (const byte of crypto.getRandomValues(new Uint8Array(length - id.length))) {
      if (byte < UNFAIR) id += ALPHABET[byte % ALPHABET.length]
    }
  }
  return id
}
