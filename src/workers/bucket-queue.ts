const NONE = -1

/**
 * What a search has still to look at, by its priority, a whole number below a limit. Of equal ones the last comes first:
 * it is furthest on its way. Pushing one again with another priority leaves the old entry behind, which costs little.
 */
export class BucketQueue {
  /** The last entry of each priority; each entry knows the one before it. */
  private last = new Int32Array(0)
  private before = new Int32Array(1024)
  private values = new Int32Array(1024)
  private size = 0
  private lowest = 0
  private limit = 0

  clear(limit: number) {
    if (this.last.length < limit) this.last = new Int32Array(limit)
    this.last.fill(NONE, 0, limit)
    this.limit = this.lowest = limit
    this.size = 0
  }

  push(priority: number, value: number) {
    if (priority >= this.limit) return
    if (this.size === this.values.length) this.grow()
    this.values[this.size] = value
    this.before[this.size] = this.last[priority]!
    this.last[priority] = this.size++
    if (priority < this.lowest) this.lowest = priority
  }

  /** Below 0 when nothing is left. */
  pop(): number {
    while (this.lowest < this.limit) {
      const entry = this.last[this.lowest]!
      if (entry !== NONE) {
        this.last[this.lowest] = this.before[entry]!
        return this.values[entry]!
      }
      this.lowest++
    }
    return NONE
  }

  private grow() {
    const twice = (from: Int32Array<ArrayBuffer>) => {
      const to = new Int32Array(from.length * 2)
      to.set(from)
      return to
    }
    this.before = twice(this.before)
    this.values = twice(this.values)
  }
}
