import type { PulseState } from '#plc-runtime/kernel-types.ts'

/** How many pulses each output has sent since the PLC came: a sum that never falls, whatever the program does. */
export class PulseTotals {
  private readonly totals = new Map<number, { seen: number; sent: number }>()

  of(output: number): number {
    return this.totals.get(output)?.sent ?? 0
  }

  /** Takes what the kernel has counted and answers whether any pulses have come. */
  follow(output: number, { total = 0 }: Partial<PulseState> = {}): boolean {
    const { seen, sent } = this.totals.get(output) ?? { seen: 0, sent: 0 }
    // After a power cut it begins at 0.
    const more = total < seen ? total : total - seen
    this.totals.set(output, { seen: total, sent: sent + more })
    return more > 0
  }
}
