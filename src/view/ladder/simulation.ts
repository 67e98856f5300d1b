import type { LogicTrace, SimulationState } from './commands.ts'
import type { PowerSource } from './layout/drawing.ts'

/** What a rung's drawings ask of the running program. */
export interface PowerView {
  hasPower(source: PowerSource): boolean
  /** How many time bases a timer has counted. */
  elapsed(timer: string, baseMs: number): number
}

/** The running program as of its last scan. While there is none, nothing has a state. */
export class LadderSimulationView {
  private state: SimulationState | null = null
  private results: Map<string, boolean> | null = null

  set(state: SimulationState | null) {
    this.state = state
    this.results = null
  }

  get isActive(): boolean {
    return this.state !== null
  }

  rungState(rungId: string): boolean | null {
    return this.state && this.state.rungStates?.[rungId] === true
  }

  private hasPower(rungId: string, source: PowerSource): boolean {
    if (!this.state) return false
    if (source.kind === 'rung') return this.rungState(rungId) === true
    if (source.kind === 'branch') return this.state.outputBranchStates?.[rungId]?.[source.branchId] === true
    return this.traced().get(source.nodeId) === true
  }

  /** One rung's share of it. */
  of = (rungId: string): PowerView => ({
    hasPower: (source) => this.hasPower(rungId, source),
    elapsed: (timer, baseMs) => this.elapsed(timer, baseMs),
  })

  /** Time bases that a timer has counted. */
  private elapsed(timer: string, baseMs: number): number {
    const elapsedMs = this.state?.timerElapsedMsByRef?.[timer.trim().toUpperCase()] ?? 0
    return Math.max(0, Math.trunc(elapsedMs / baseMs))
  }

  /** The power behind every node, from the trees that the scan left. */
  private traced(): ReadonlyMap<string, boolean> {
    if (this.results) return this.results
    const results = new Map<string, boolean>()
    const note = (trace: LogicTrace) => {
      if (!results.has(trace.id)) results.set(trace.id, Boolean(trace.result))
      trace.children?.forEach(note)
    }
    const traces = Object.entries(this.state?.logicTraces ?? {})
    for (const [id, trace] of traces) results.set(id, Boolean(trace.result))
    for (const [, trace] of traces) note(trace)
    this.results = results
    return results
  }
}
