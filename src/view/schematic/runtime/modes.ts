/** What the sheet allows now. */
export class Modes {
  /** A finger draws a box around symbols, and moves what is in it. */
  marquee = false
  /** The current can be seen flowing. */
  learning = false
  readonly = false
  symbolsLocked = false
  /** The circuit is shown step by step. */
  stepping = false

  /** Nothing can be drawn, moved or removed. Switches still work. */
  get isEditingLocked() {
    return this.learning || this.readonly || this.stepping
  }

  get areSymbolsFixed() {
    return this.symbolsLocked || this.isEditingLocked
  }
}
