import { plainCopy } from './plain-copy.ts'

export type StateListener = (state: unknown, revision: number) => void

interface Entry {
  state: unknown
  /** Grows with every publication; a listener that sees a jump has missed nothing but outdated states. */
  revision: number
  shown: number
}

/**
 * The bridge's second road, for states that change faster than anyone can look: only the latest of each key arrives,
 * at most once a frame. Who starts to watch gets the latest at once.
 */
export class StateBoard {
  private readonly entries = new Map<string, Entry>()
  private readonly listeners = new Map<string, Set<StateListener>>()
  private readonly nextFrame: (work: () => void) => void
  private scheduled = false

  constructor(nextFrame: (work: () => void) => void = (work) => requestAnimationFrame(work)) {
    this.nextFrame = nextFrame
  }

  publish(key: string, state: unknown) {
    const before = this.entries.get(key)
    this.entries.set(key, { state: plainCopy(state), revision: (before?.revision ?? 0) + 1, shown: before?.shown ?? 0 })
    if (this.scheduled) return
    this.scheduled = true
    this.nextFrame(() => {
      this.scheduled = false
      for (const [changed, entry] of this.entries) if (entry.shown < entry.revision) this.show(changed, entry)
    })
  }

  /** Gives back what ends the watching. */
  watch(key: string, listener: StateListener): () => void {
    const listeners = this.listeners.get(key) ?? new Set()
    this.listeners.set(key, listeners.add(listener))
    const latest = this.entries.get(key)
    if (latest) listener(plainCopy(latest.state), latest.revision)
    return () => {
      listeners.delete(listener)
      if (listeners.size === 0 && this.listeners.get(key) === listeners) this.listeners.delete(key)
    }
  }

  /** What a key held is no longer of interest: its device is gone. */
  forget(key: string) {
    this.entries.delete(key)
  }

  private show(key: string, entry: Entry) {
    entry.shown = entry.revision
    for (const listener of this.listeners.get(key) ?? []) {
      try {
        listener(entry.state, entry.revision)
      } catch (error) {
        // One that fails must not cost the others their state.
        console.error('A state could not be shown', key, error)
      }
    }
  }
}
