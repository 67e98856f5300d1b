/*
 * Turns elapsed time into PLC scans of a fixed period, which the coordinator carries out.
 * `advanceBy` adds the time to a store, runs the whole periods in it up to a cap, and keeps the
 * rest for the next call. Single steps run at once and leave that store alone.
 */
import type { IoCoordinator, StepResult, TracedStepResult } from './io-coordinator.ts'

export interface AdvanceResult {
  elapsedMs: number
  executedTicks: number
  pendingMs: number
  /** The results of the scans, in order. */
  cycles: StepResult[]
}

/**
 * Zero, negative, NaN and infinite periods are refused, because `advanceBy` divides by the period.
 */
function checkedTick(tickMs: number): number {
  if (Number.isFinite(tickMs) && tickMs > 0) return tickMs
  throw new Error(`tickMs 必须是 > 0 的有限数值，当前是 ${tickMs}`)
}

/** Scans of one fixed period: singly, or as many as a stretch of time holds. */
export class ScanScheduler {
  private readonly coordinator: Pick<IoCoordinator, 'step' | 'stepWithTrace'>
  private readonly maxCatchUpTicks: number
  private tickMs: number
  private pendingMs = 0

  constructor(
    coordinator: Pick<IoCoordinator, 'step' | 'stepWithTrace'>,
    tickMs = 10,
    { maxCatchUpTicks = Number.POSITIVE_INFINITY }: { maxCatchUpTicks?: number } = {},
  ) {
    this.coordinator = coordinator
    this.tickMs = checkedTick(tickMs)
    const unbounded = maxCatchUpTicks === Number.POSITIVE_INFINITY
    // Infinity means no cap and isn't an integer, so it has to be let through separately.
    if (!unbounded && !(Number.isInteger(maxCatchUpTicks) && maxCatchUpTicks >= 1)) {
      throw new Error(`maxCatchUpTicks 必须是 >= 1 的整数，当前是 ${maxCatchUpTicks}`)
    }
    this.maxCatchUpTicks = maxCatchUpTicks
  }

  getTickMs(): number {
    return this.tickMs
  }

  setTickMs(tickMs: number): void {
    // Time already waiting stays and is divided by the new period at the next advance.
    this.tickMs = checkedTick(tickMs)
  }

  getPendingMs(): number {
    return this.pendingMs
  }

  resetClock(): void {
    this.pendingMs = 0
  }

  step(): StepResult {
    return this.coordinator.step(this.tickMs)
  }

  stepWithTrace(): TracedStepResult {
    return this.coordinator.stepWithTrace(this.tickMs)
  }

  /** Runs the scans that are due, up to the cap; the time beyond it stays for later calls. */
  advanceBy(elapsedMs: number): AdvanceResult {
    if (!(Number.isFinite(elapsedMs) && elapsedMs >= 0)) {
      throw new Error(`elapsedMs 必须是 >= 0 的有限数值，当前是 ${elapsedMs}`)
    }
    this.pendingMs += elapsedMs
    // With a period of 10, 35 ms waiting and a cap of 2, two scans run and 15 ms stay; a later
    // call with 0 ms runs one more and leaves 5.
    const executedTicks = Math.min(Math.floor(this.pendingMs / this.tickMs), this.maxCatchUpTicks)
    const cycles: StepResult[] = []
    while (cycles.length < executedTicks) {
      cycles.push(this.step())
      // Taken off only after the scan, so one that throws leaves its time waiting.
      this.pendingMs -= this.tickMs
    }
    return { elapsedMs, executedTicks, pendingMs: this.pendingMs, cycles }
  }
}
