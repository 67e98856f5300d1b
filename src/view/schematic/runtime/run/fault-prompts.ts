/*
 * Compares the faults on the sheet with those of the last call and warns about new ones. `follow`
 * keeps what it found even when it stays quiet, so a fault that goes and returns warns again.
 */
import type { ToastOptions } from '#view/bridge/host-events.ts'
import { CheckContext } from '#view/schematic/check/context.ts'
import { runCheckEngine } from '#view/schematic/check/engine.ts'
import { findEarthFaults } from '#view/schematic/check/rules/motors.ts'
import { isInConflict } from '#view/schematic/circuit/live-circuit.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'

const FAULT_MS = 2200

/** Warns when a fault arises or becomes another one, and again only after it was gone. */
export class FaultPrompts {
  private readonly toast: (options: ToastOptions) => void
  private readonly crack: () => void
  /** By the sources that are joined. */
  private shorts: ReadonlySet<string> = new Set()
  private earthFaults = ''

  constructor(toast: FaultPrompts['toast'], crack: () => void) {
    this.toast = toast
    this.crack = crack
  }

  /**
   * After this, a fault that still stands counts as new.
   */
  forget() {
    this.shorts = new Set()
    this.earthFaults = ''
  }

  follow(sheet: Sheet) {
    // The rule runs only when some pin is in conflict.
    const isSuspect = sheet.pinManager.getAll().some(isInConflict)
    const found = isSuspect ? runCheckEngine(sheet, ['short_circuit']) : []
    const shorts = new Set(found.map(({ symbolId, relatedSymbolIds }) => `${symbolId}:${relatedSymbolIds?.at(-1)}`))
    // Only a short not seen before warns: from A and B to A stays quiet, from A to A and C
    // doesn't.
    if (shorts.size > 0 && ![...shorts].every((short) => this.shorts.has(short))) {
      this.crack()
      this.toast({ title: '检测到短路或电源混接', icon: 'none', duration: FAULT_MS })
    }
    this.shorts = shorts
    const isWrong = [...sheet.symbols.values()].some(({ loadResult }) => loadResult?.peFaultPowers?.length)
    const earthFaults = isWrong ? [...findEarthFaults(new CheckContext(sheet))].join() : ''
    // Any other non-empty list warns, even a shorter one.
    if (earthFaults && earthFaults !== this.earthFaults)
      this.toast({ title: '检测到电动机 PE 接线错误', icon: 'none', duration: FAULT_MS })
    this.earthFaults = earthFaults
  }
}
