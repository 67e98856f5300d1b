/** The same numbers for the same seed, on every machine. */
export class Random {
  private state: number
  constructor(seed: number) {
    this.state = seed
  }

  /** A whole number below `end`. */
  below(end: number): number {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) % end
  }
  between = (first: number, last: number) => first + this.below(last - first + 1)
  chance = (percent: number) => this.below(100) < percent
  pick = <Item>(items: readonly Item[]): Item => items[this.below(items.length)]!
  many = <Item>(count: number, make: (place: number) => Item): Item[] =>
    Array.from({ length: count }, (_, i) => make(i))
}
