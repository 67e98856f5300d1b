/**
 * The cells that a search has still to look at, cheapest first. Which of several equal ones comes first decides between
 * equally good routes: wires keep their ways only as long as this order stays.
 */
export class OpenList {
  size = 0
  /** The entry last taken. */
  slot = 0
  cost = 0
  private priorities = new Int32Array(1024)
  private slots = new Int32Array(1024)
  private costs = new Int32Array(1024)

  push(priority: number, slot: number, cost: number) {
    if (this.size === this.slots.length) this.grow()
    let at = this.size++
    while (at > 0) {
      const parent = (at - 1) >> 1
      if (this.priorities[parent]! <= priority) break
      this.move(parent, at)
      at = parent
    }
    this.put(at, priority, slot, cost)
  }

  /** Into `slot` and `cost`. */
  pop() {
    this.slot = this.slots[0]!
    this.cost = this.costs[0]!
    const last = --this.size
    const { priorities } = this
    const priority = priorities[last]!
    let at = 0
    for (;;) {
      let child = 2 * at + 1
      if (child >= last) break
      if (child + 1 < last && priorities[child + 1]! < priorities[child]!) child++
      if (priorities[child]! >= priority) break
      this.move(child, at)
      at = child
    }
    this.put(at, priority, this.slots[last]!, this.costs[last]!)
  }

  private move(from: number, to: number) {
    this.put(to, this.priorities[from]!, this.slots[from]!, this.costs[from]!)
  }

  private put(at: number, priority: number, slot: number, cost: number) {
    this.priorities[at] = priority
    this.slots[at] = slot
    this.costs[at] = cost
  }

  private grow() {
    const twice = (from: Int32Array<ArrayBuffer>) => {
      const to = new Int32Array(from.length * 2)
      to.set(from)
      return to
    }
    this.priorities = twice(this.priorities)
    this.slots = twice(this.slots)
    this.costs = twice(this.costs)
  }
}
