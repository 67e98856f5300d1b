/** A binary heap of states, the least value on top. */
export class StateHeap {
  /**
   * Entry i has its state and value at the same index in both arrays, and its children at 2i + 1
   * and 2i + 2. A state may be in here several times, since push never looks for an older entry.
   */
  private readonly states: number[] = []
  private readonly values: number[] = []

  push(state: number, value: number) {
    const { states, values } = this
    let at = states.length
    while (at > 0) {
      const parent = (at - 1) >> 1
      if (values[parent]! <= value) break
      states[at] = states[parent]!
      values[at] = values[parent]!
      at = parent
    }
    states[at] = state
    values[at] = value
  }

  /** -1 when it is empty. */
  pop(): number {
    const { states, values } = this
    if (states.length === 0) return -1
    const top = states[0]!
    const state = states.pop()!
    const value = values.pop()!
    const { length } = states
    // The last entry was also the top; writing it back below would keep it in the heap.
    if (length === 0) return top
    let at = 0
    for (;;) {
      // Values 1, 4, 2, 7: 7 sinks from the top, 2 moves up, leaving 2, 4, 7.
      let least = value
      let child = -1
      for (const lower of [2 * at + 1, 2 * at + 2])
        if (lower < length && values[lower]! < least) {
          least = values[lower]!
          child = lower
        }
      if (child < 0) break
      states[at] = states[child]!
      values[at] = values[child]!
      at = child
    }
    states[at] = state
    values[at] = value
    return top
  }
}
