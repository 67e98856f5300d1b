import type { Clock } from '#clock.ts'
import { RunBurst } from '#view/frame/run-burst.ts'
import { type Dirty, endPhases, runLiveCircuit } from '#view/schematic/circuit/live-circuit.ts'
import { applyRendererPatch } from '#view/schematic/circuit/patch.ts'
import {
  buildShadowReport,
  formatShadowSummaryLine,
  runSchemaRuntimeShadow,
  shadowIssues,
  unsupportedSymbolTypes,
} from '#view/schematic/circuit/shadow.ts'
import { sheetInput, sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { simulateSchema } from '#view/schematic/circuit/simulate.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import type { AdapterMode } from './adapter-mode.ts'

/** The end of a burst comes so long after its last request. */
const BURST_END_MS = 16

export interface RunHost {
  readonly sheet: Sheet
  readonly clock: Clock
  mode(): AdapterMode
  /** Takes the run over while the circuit is shown step by step. */
  stepInstead(): boolean
  /** Something looks different now. */
  show(dirty: Dirty): void
  /** Every contact and load has found its state, or never will. */
  afterRun(stable: boolean): void
}

/** Runs the circuit when something that conducts has changed. */
export class CircuitRun {
  private readonly host: RunHost
  private readonly burst = new RunBurst()
  private cancelBurstEnd: (() => void) | undefined
  private isRunning = false
  private isDestroyed = false
  private shadowSeen = ''

  constructor(host: RunHost) {
    this.host = host
  }

  /** Runs now. Only of a burst that no hand can make the last requests wait and become one. */
  run() {
    if (this.isDestroyed) return
    this.cancelBurstEnd?.()
    this.cancelBurstEnd = undefined
    if (this.burst.admits(this.host.clock.now())) this.execute()
    else this.cancelBurstEnd = this.host.clock.after(BURST_END_MS, () => this.execute())
  }

  destroy() {
    this.isDestroyed = true
    this.cancelBurstEnd?.()
  }

  private execute() {
    const { host } = this
    // What a run changes, it follows by itself.
    if (this.isRunning) return
    this.isRunning = true
    try {
      if (!host.stepInstead()) host.afterRun(this.settle(host.mode()))
    } finally {
      this.isRunning = false
    }
  }

  private settle(mode: AdapterMode): boolean {
    const { host } = this
    endPhases(host.sheet)
    if (mode === 'runtime') {
      const unsupported = unsupportedSymbolTypes(host.sheet.symbols.values())
      if (unsupported.length === 0) {
        const result = simulateSchema(sheetInput(host.sheet), { initialLoadResults: sheetLoadResults(host.sheet) })
        host.show(applyRendererPatch(host.sheet, result))
        return result.stable
      }
    }
    const { stable } = runLiveCircuit(host.sheet, (dirty) => host.show(dirty))
    if (mode === 'shadow') this.compare()
    return stable
  }

  /** Tells the log about each new difference once. */
  private compare() {
    const run = runSchemaRuntimeShadow(this.host.sheet)
    const seen = shadowIssues(run).length > 0 ? JSON.stringify(buildShadowReport(run)) : ''
    if (seen && seen !== this.shadowSeen)
      console.info('[schema-editor runtime-adapter shadow]', formatShadowSummaryLine(run), { copyText: seen })
    this.shadowSeen = seen
  }
}
