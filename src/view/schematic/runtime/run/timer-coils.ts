import { isTimerCoil, SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Clock } from '#clock.ts'
import { DelayCount } from '#view/schematic/circuit/delay-count.ts'
import { wholeWithin } from '#view/schematic/model/switch-config.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Seconds from 1 to 30. */
export const delaySecondsOf = ({ delaySeconds }: Pick<SchemaSymbol, 'delaySeconds'>) =>
  wholeWithin(delaySeconds, 1, 30, 5)

export interface TimerHost {
  readonly sheet: Sheet
  readonly clock: Clock
  /** Another second has passed, or the count has ended. */
  onTick(symbolId: string): void
  run(): void
}

/** Counts the delays of all timer coils. A coil that an undo or a load puts back in its place goes on counting. */
export class TimerCoils {
  private readonly host: TimerHost
  private readonly counts = new Map<string, DelayCount>()
  private paused = false

  constructor(host: TimerHost) {
    this.host = host
  }

  get isPaused() {
    return this.paused
  }

  setPaused(paused: boolean) {
    this.paused = paused
    this.follow()
  }

  /** After each run, and when a delay was changed. */
  follow() {
    const { symbols } = this.host.sheet
    for (const [id, count] of this.counts) {
      const symbol = symbols.get(id)
      if (symbol && isTimerCoil(symbol)) continue
      count.stop()
      this.counts.delete(id)
    }
    for (const symbol of symbols.values()) {
      if (!isTimerCoil(symbol)) continue
      const count = this.counts.get(symbol.id) ?? this.newCount(symbol.id)
      this.counts.set(symbol.id, count)
      count.follow()
    }
  }

  /** Seconds left of a running count, else 0. */
  remaining = (symbolId: string) => this.counts.get(symbolId)?.remaining ?? 0

  /** Gives the way back to how far they have counted now. */
  remember(): () => void {
    const left = Array.from(this.counts.values(), (count) => ({ count, remaining: count.remaining }))
    return () => {
      for (const { count, remaining } of left) count.remaining = remaining
    }
  }

  destroy() {
    for (const count of this.counts.values()) count.stop()
    this.counts.clear()
  }

  private newCount(id: string): DelayCount {
    const { host } = this
    const { symbols, deviceRegistry } = host.sheet
    const symbol = () => symbols.get(id)
    const state = () => deviceRegistry.getState(symbol()?.deviceId)
    return new DelayCount(
      {
        get delaySeconds() {
          return delaySecondsOf(symbol() ?? {})
        },
        isOnDelay: SYMBOLS[symbols.get(id)!.symbolType].deviceType === 'timer',
        isEnergized: () => state()?.coilEnergized ?? false,
        isDelayed: () => state()?.derivedContacts.timeDelayNoClosed ?? false,
        setDelayed: (delayed) => {
          deviceRegistry.setTimerAction(symbol()?.deviceId, delayed)
          host.onTick(id)
          host.run()
        },
        isClockPaused: () => this.paused,
        onTick: () => host.onTick(id),
      },
      host.clock,
    )
  }
}
