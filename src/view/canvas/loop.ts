interface Timer {
  at: number
  run: () => void
}

/** The longest step that animations see at once when time is advanced by hand. */
const FRAME_MS = 16

/**
 * The one clock of a canvas: timers, animations and painting. It sleeps when nobody waits for it. In the browser it
 * follows the display; without one, or with `manual`, time stands still until `advance`.
 */
export class Loop {
  /** Milliseconds since the loop was made, as of the last frame or timer. */
  now = 0
  private readonly timers = new Set<Timer>()
  private readonly animations = new Set<(elapsedMs: number) => void>()
  private readonly paint: () => void
  private paintWanted = false
  private readonly manual: boolean
  private readonly startedAt: number
  private cancelWake: (() => void) | null = null
  private frameComes = false
  private stopped = false

  constructor(paint: () => void, manual = typeof requestAnimationFrame === 'undefined') {
    this.paint = paint
    this.manual = manual
    this.startedAt = manual ? 0 : performance.now()
  }

  /** The present time, also between frames. */
  time(): number {
    this.sync()
    return this.now
  }

  /** Runs once after the delay. Returns the function that calls it off. */
  after(ms: number, run: () => void): () => void {
    this.sync()
    const timer = { at: this.now + ms, run }
    this.timers.add(timer)
    this.wake()
    return () => this.timers.delete(timer)
  }

  /** Runs on every frame until the returned function is called. */
  onFrame(run: (elapsedMs: number) => void): () => void {
    if (!this.animations.size) this.sync()
    this.animations.add(run)
    this.wake()
    return () => this.animations.delete(run)
  }

  requestPaint(): void {
    if (this.paintWanted) return
    this.paintWanted = true
    this.wake()
  }

  /** Lets time pass, for tests: frame by frame, timers in the order in which they are due. */
  advance(ms: number): void {
    for (let left = ms; left > 0; left -= FRAME_MS) this.step(this.now + Math.min(FRAME_MS, left))
  }

  stop(): void {
    this.stopped = true
    this.cancelWake?.()
    this.timers.clear()
    this.animations.clear()
  }

  private sync(): void {
    if (!this.manual) this.now = performance.now() - this.startedAt
  }

  private step(to: number, paints = true): void {
    const elapsed = to - this.now
    for (;;) {
      let next: Timer | null = null
      for (const timer of this.timers) if (timer.at <= to && (!next || timer.at < next.at)) next = timer
      if (!next) break
      this.timers.delete(next)
      this.now = Math.max(this.now, next.at)
      next.run()
    }
    this.now = to
    for (const animation of [...this.animations]) animation(elapsed)
    if (this.paintWanted && paints) {
      this.paintWanted = false
      this.paint()
    }
  }

  private wake(): void {
    // The next frame looks at everything and wakes again.
    if (this.manual || this.stopped || this.frameComes) return
    this.cancelWake?.()
    this.cancelWake = null
    const run = (isFrame: boolean): void => {
      this.frameComes = false
      this.cancelWake = null
      try {
        // What is drawn between frames would be seen unevenly, and in the background for nobody.
        this.step(performance.now() - this.startedAt, isFrame)
      } finally {
        // One failing animation must not stop the clock for all.
        this.wake()
      }
    }
    if (this.paintWanted || this.animations.size) {
      this.frameComes = true
      const id = requestAnimationFrame(() => run(true))
      this.cancelWake = () => cancelAnimationFrame(id)
    } else if (this.timers.size) {
      const due = Math.min(...[...this.timers].map((timer) => timer.at))
      const id = setTimeout(() => run(false), Math.max(0, due - this.now))
      this.cancelWake = () => clearTimeout(id)
    }
  }
}
