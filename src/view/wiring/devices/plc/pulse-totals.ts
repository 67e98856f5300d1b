import type { PulseState } from '#plc-runtime/kernel-types.ts'

/** How many pulses each output has sent since the PLC came: a sum that never falls, whatever the program does. */
export class PulseTotals {
  private readonly totals = new Map<number, { seen: number; sent: number }>()

  of(output: number): number {
    return this.totals.get(output)?.sent ?? 0
  }

  /** Takes the count of the present train and answers whether any pulses have come. */
  follow(output: number, { count = 0 }: Partial<PulseState> = {}): boolean {
    const now = Math.max(0, Math.floor(count)) || 0
    const { seen, sent } = this.totals.get(output) ?? { seen: 0, sent: 0 }
    // A new train begins at 0.
    const more = now < seen ? now : now - seen
    this.totals.set(output, { seen: now, sent: sent + more })
    return more > 0
  }
}
