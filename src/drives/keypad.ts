/** The small keypad on a drive's body, or the dialog that shows it large. */
export type Surface = 'body' | 'dialog'

/** What the large keypad tells its drive: a key, and how many steps it counts while it is held. */
export interface KeyPress<Key> {
  key: Key
  steps: number
}

/** A drive's keys. All they do happens here, whichever surface they are pressed on. Times are in ms. */
export interface DriveKeypad<Key> {
  /** When the message goes; `Infinity` without one. */
  readonly messageEndsAt: number
  /** Why the last key on a body without words did nothing, as the large keypad says it. */
  readonly refusal?: string
  press(key: Key, surface: Surface, now: number, steps: number): void
  advance(now: number): void
  /** A dialog that closes leaves no edit half done. */
  leaveDialog(): void
}
