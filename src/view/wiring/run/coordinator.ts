/*
 * Runs a supplied pass function on request and keeps metrics for each run. In guarded mode a
 * request made during a run sets a flag that a loop picks up, while a changeover made then is
 * queued and performed once the run has closed. In legacy mode such requests call the pass again
 * at once, nested up to a depth limit. Both modes share a single open metrics record, which is
 * closed and reported when the outermost run ends.
 */
import type { Clock } from '#clock.ts'

export type RunMode = 'guarded' | 'legacy'
export type TerminationReason = 'stable' | 'max_passes' | 'max_legacy_depth' | 'execution_error'

/** Break before make: the device opens all its contacts, the circuit settles, then it takes its new state. */
export interface Transition {
  reason?: string
  applyBreakState(): void
  applyFinalState(): void
}

export interface RunMetrics {
  transactionId: number
  mode: RunMode
  requestCount: number
  /**
   * The re-entrant requests that found a repeat already asked for, and so added no pass of their
   * own.
   */
  coalescedRequestCount: number
  reentrantRequestCount: number
  passCount: number
  /**
   * Guarded repeats loop at depth 1, while legacy requests nest and raise this.
   */
  maxObservedStackDepth: number
  pinCount: number
  lineCount: number
  shortCheckCount: number
  durationMs: number
  stable: boolean
  terminationReason: TerminationReason
  reasons: string[]
}

export interface CoordinatorOptions {
  executePass(): void
  clock: Clock
  mode?: RunMode
  isDestroyed?(): boolean
  getGraphStats?(): { pinCount?: number; lineCount?: number }
  maxPasses?: number
  maxLegacyStackDepth?: number
  onMetrics?(metrics: RunMetrics): void
  onUnstable?(metrics: RunMetrics): void
}

/**
 * The start time is needed only while the run is open and is stripped before the metrics are
 * reported.
 */
type Open = RunMetrics & { startedAt: number }

/**
 * Decides when a requested run happens. Devices ask for runs from inside a run; these become one repeat of the pass,
 * until the circuit is at rest or the limit is reached. Knows nothing of pins and wires.
 */
export class CircuitRunCoordinator {
  private readonly options: CoordinatorOptions
  private readonly maxPasses: number
  private readonly maxDepth: number
  private mode: RunMode
  private destroyed = false
  private running = false
  private depth = 0
  private sequence = 0
  private repeat = false
  private draining = false
  private active: Open | null = null
  private last: RunMetrics | null = null
  private queue: Transition[] = []
  private readonly deferred = new Set<() => void>()

  constructor(options: CoordinatorOptions) {
    this.options = options
    // A limit of 0 falls back to the default, as does a missing one.
    this.maxPasses = options.maxPasses || 12
    this.maxDepth = options.maxLegacyStackDepth || 100
    this.mode = options.mode ?? 'guarded'
  }

  request({ reason = 'unspecified', useAsync = false } = {}): boolean {
    if (this.isGone()) return false
    // Deferral applies only when nothing is running. Inside a run the request is handled at once
    // as a re-entrant one. The depth is tested as well because legacy runs do not set the running
    // flag.
    if (useAsync && !this.running && this.depth === 0) {
      const cancel = this.options.clock.after(0, () => {
        this.deferred.delete(cancel)
        // Going back through the public method checks again for destruction and uses the mode in
        // force when the timer fires.
        this.request({ reason })
      })
      this.deferred.add(cancel)
      return true
    }
    if (this.mode === 'legacy') this.legacyPass(reason)
    else this.guardedRun(reason)
    return true
  }

  requestTransition(transition: Transition): boolean {
    if (this.isGone()) return false
    const reason = transition.reason ?? 'break_before_make'
    if (this.mode === 'legacy') {
      transition.applyBreakState()
      this.legacyPass(`${reason}:break`)
      transition.applyFinalState()
      this.legacyPass(`${reason}:make`)
    } else if (this.running) {
      this.record(reason)
      if (this.active) this.active.reentrantRequestCount++
      // The changeover cannot start in the middle of a pass, so it waits for the drain. It does
      // not set the repeat flag, so the current run gains no pass from it.
      this.queue.push(transition)
    } else {
      this.perform(transition)
      this.drain()
    }
    return true
  }

  setMode(mode: RunMode) {
    this.mode = mode
  }

  getMode() {
    return this.mode
  }

  isRunning() {
    return this.running
  }

  /** Whether a run was asked for that waits for whoever asked to be done. */
  runsSoon() {
    return this.deferred.size > 0
  }

  /** Whether the pass under way is to be followed by another one, since a device has switched. */
  willRepeat() {
    return this.repeat
  }

  getExecutionDepth() {
    return this.depth
  }

  getLastMetrics(): RunMetrics | null {
    // Copies the reasons too, so a caller cannot alter the stored record.
    return this.last && { ...this.last, reasons: [...this.last.reasons] }
  }

  recordShortCheck() {
    if (this.active) this.active.shortCheckCount++
  }

  destroy() {
    this.destroyed = true
    for (const cancel of this.deferred) cancel()
    this.deferred.clear()
    this.queue = []
    // Clearing the flag ends the loop after the pass under way, which is not interrupted itself.
    this.repeat = false
  }

  private isGone() {
    return this.destroyed || this.options.isDestroyed?.() === true
  }

  private guardedRun(reason: string) {
    if (this.running) {
      this.record(reason)
      if (this.active) {
        this.active.reentrantRequestCount++
        // Must be tested before the flag is set below, so that the first request of a pass is not
        // counted as coalesced.
        if (this.repeat) this.active.coalescedRequestCount++
      }
      this.repeat = true
      return
    }
    this.transaction(reason, () => {
      if (!this.phase(Math.max(1, this.maxPasses))) this.markUnstable('max_passes')
    })
    this.drain()
  }

  private perform(transition: Transition) {
    let made = false
    const make = () => {
      // Set before the call, so that a final state which throws is not applied a second time by
      // the error path.
      made = true
      transition.applyFinalState()
    }
    try {
      this.transaction(transition.reason ?? 'break_before_make', () => {
        // At least two passes are needed, one for each state. With a limit of 12, a break that
        // settles in 3 passes leaves 9 for the final state; one that uses all 11 leaves 1.
        const budget = Math.max(2, this.maxPasses)
        const broken = this.phase(budget - 1, () => transition.applyBreakState())
        const left = Math.max(1, budget - (this.active?.passCount ?? 0))
        const settled = this.phase(left, make)
        if (!broken || !settled) this.markUnstable('max_passes')
      })
    } catch (error) {
      // A device must never be left with all its contacts open.
      if (!made)
        try {
          transition.applyFinalState()
        } catch {}
      throw error
    }
  }

  private drain() {
    // A run started while the queue is being emptied returns here, and the outer loop picks up
    // whatever it queued. This keeps changeovers in order and stops them from nesting.
    if (this.draining || this.running) return
    this.draining = true
    try {
      while (this.queue.length > 0 && !this.isGone()) this.perform(this.queue.shift()!)
    } finally {
      this.draining = false
    }
  }

  /** Answers whether the circuit came to rest within the budget. */
  private phase(budget: number, prepare?: () => void): boolean {
    this.repeat = false
    prepare?.()
    let used = 0
    do {
      // Cleared before the pass, because the pass about to start already covers requests made by
      // the preparation. Clearing it afterwards would lose those made during the pass.
      this.repeat = false
      used++
      this.pass()
    } while (this.repeat && used < budget && !this.isGone())
    // A flag still set here means the last permitted pass asked for another one.
    return !this.repeat
  }

  private pass() {
    const { active } = this
    this.depth++
    if (active) {
      active.passCount++
      active.maxObservedStackDepth = Math.max(active.maxObservedStackDepth, this.depth)
    }
    try {
      this.options.executePass()
    } finally {
      this.depth--
    }
  }

  private legacyPass(reason: string) {
    // An open record means this call comes from inside a run, so it joins that record and does not
    // open a second one.
    if (this.active) {
      this.record(reason)
      this.active.reentrantRequestCount++
      // The depth counts passes still on the stack. With a limit of 100, the request made inside
      // the hundredth pass is recorded but not run.
      if (this.depth >= this.maxDepth) this.markUnstable('max_legacy_depth')
      else this.pass()
      return
    }
    this.open('legacy', reason)
    try {
      this.pass()
    } catch (error) {
      this.markUnstable('execution_error')
      throw error
    } finally {
      this.finish()
    }
  }

  private transaction(reason: string, work: () => void) {
    this.open('guarded', reason)
    this.running = true
    try {
      work()
    } catch (error) {
      // Replaces any earlier termination reason, since the last mark wins.
      this.markUnstable('execution_error')
      throw error
    } finally {
      // Cleared before finishing, because that step calls the metrics callback, and a request made
      // there must start its own run.
      this.running = false
      this.repeat = false
      this.finish()
    }
  }

  private open(mode: RunMode, reason: string) {
    const { pinCount = 0, lineCount = 0 } = this.options.getGraphStats?.() ?? {}
    this.active = {
      transactionId: ++this.sequence,
      mode,
      requestCount: 0,
      coalescedRequestCount: 0,
      reentrantRequestCount: 0,
      passCount: 0,
      maxObservedStackDepth: 0,
      pinCount,
      lineCount,
      shortCheckCount: 0,
      durationMs: 0,
      stable: true,
      terminationReason: 'stable',
      reasons: [],
      startedAt: this.options.clock.now(),
    }
    this.record(reason)
  }

  private record(reason: string) {
    if (!this.active) return
    this.active.requestCount++
    // Reasons are listed once, in order of first use, while the request count above includes
    // repeats.
    if (!this.active.reasons.includes(reason)) this.active.reasons.push(reason)
  }

  private markUnstable(reason: TerminationReason) {
    if (!this.active) return
    this.active.stable = false
    this.active.terminationReason = reason
  }

  private finish() {
    if (!this.active) return
    const { startedAt, ...metrics } = this.active
    metrics.durationMs = Math.max(0, this.options.clock.now() - startedAt)
    // Closed before the callbacks are called, so a request made from them opens a new record
    // instead of changing this one.
    this.active = null
    this.last = metrics
    this.options.onMetrics?.(metrics)
    // A run ended by an exception is reported through the metrics alone; its error already reaches
    // the caller.
    const limited = metrics.terminationReason === 'max_passes' || metrics.terminationReason === 'max_legacy_depth'
    if (limited) this.options.onUnstable?.(metrics)
  }
}
