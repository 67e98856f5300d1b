// The debug run of the ladder editor: starts a PLC with the program being edited, scans it in real time or step by step,
// and lets people force its inputs and markers.
import type { PlcEngineProgram, PlcProgramDocument } from '#plc/types.ts'
import { friendlyValidationMessages, validateLadderDocument } from '#plc/validate/index.ts'
import type { ScanResult } from './kernel-types.ts'
import {
  createPlcKernelSession,
  type PlcSimulationSession,
  type SessionSnapshot,
  type SimulationFrame,
} from './simulation-session.ts'
import { usedDevices, watchedRegisters } from './used-devices.ts'
import type { BitDevice } from './watch-lists.ts'

/** What the ladder draws of a scan. */
export interface DrawnState {
  rungStates: ScanResult['rungStates']
  logicTraces: ScanResult['logicTraces'] | null
  outputBranchStates: ScanResult['outputBranchStates']
  /** "T37" → ms. */
  timerElapsedMsByRef: Record<string, number>
}

/** How the run speaks to people. */
interface DebugDialogs {
  toast(text: string, options: { duration: number }): void
  /** Gives back what takes it off again. */
  showLoading(text: string): () => void
  showModal(options: { title: string; content: string; cancelText: null; confirmText: string }): unknown
}

export interface DebugSimulationOptions {
  /** The program as it stands now. A change replaces the whole document. */
  document(): PlcProgramDocument
  wasmPath: string
  dialogs: DebugDialogs
  onSimulationState(state: DrawnState): void
  onSimulationClear(): void
  /** The run is ready, before its first state. */
  onEnterSim(): void
  onExitSim(): void
}

export type SimMode = 'off' | 'running' | 'paused'

const SCAN_MS = 10
/** Capped: after a phone call the simulation goes on from now, it does not replay the missed minutes. */
const MAX_CATCH_UP_MS = 500
const START_TIMEOUT_MS = 10_000
const SHOWN_ERRORS = 5
const FAILURE_TOAST_MS = 2000
const READY_TOAST_MS = 1500

function inTime<Result>(work: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>
  const timeout = new Promise<never>((_, reject) => {
    const message = `PLC 引擎启动超时（${START_TIMEOUT_MS / 1000}s）`
    timer = setTimeout(() => reject(new Error(message)), START_TIMEOUT_MS)
  })
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer))
}

async function openSession(document: PlcProgramDocument, program: PlcEngineProgram, wasmPath: string) {
  const session = await createPlcKernelSession(program, { wasmPath })
  session.setWatchRefs(watchedRegisters(usedDevices(document).words))
  return session
}

export class DebugSimulation {
  simMode: SimMode = 'off'
  simCycle = 0
  simRungStates: ScanResult['rungStates'] = {}
  simOutputBranchStates: ScanResult['outputBranchStates'] = {}
  simDoubleCoilKeys: string[] = []
  /** Of the drawn scan; `watchLists` makes the panel's lists of it. */
  snapshot?: SessionSnapshot
  private session?: PlcSimulationSession
  /** The start under way. One that was stopped finds another in its place, or none. */
  private starting?: { hideLoading: () => void }
  /** Time that has passed and isn't scanned yet. */
  private carryMs = 0
  private readonly options: DebugSimulationOptions

  constructor(options: DebugSimulationOptions) {
    this.options = options
  }

  /** Settles when the run is ready, or won't start. */
  async toggleSimulate(): Promise<void> {
    if (this.simMode !== 'off') this.stopSim()
    else if (!this.starting) await this.startSim()
  }

  private async startSim(): Promise<void> {
    const { wasmPath, dialogs } = this.options
    const document = this.options.document()
    const { ok, errors, program } = validateLadderDocument(document)
    // An empty program may run; there is nothing in it to check.
    if (!program || (document.rungs.length && !ok)) {
      const content = friendlyValidationMessages(document, errors).slice(0, SHOWN_ERRORS).join('\n')
      dialogs.showModal({ title: '程序有错误，无法调试', content, cancelText: null, confirmText: '关闭' })
      return
    }
    const start = { hideLoading: dialogs.showLoading('PLC 引擎启动中') }
    this.starting = start
    const [opened] = await Promise.allSettled([inTime(openSession(document, program, wasmPath))])
    if (this.starting !== start) return
    this.starting = undefined
    start.hideLoading()
    if (opened.status === 'rejected') {
      this.report('调试仿真启动失败', opened.reason, 'PLC 引擎启动失败')
      return
    }
    this.session = opened.value
    this.snapshot = this.session.getSnapshot()
    this.carryMs = 0
    this.simMode = 'paused'
    this.options.onEnterSim()
    this.options.onSimulationState({
      rungStates: {},
      logicTraces: null,
      outputBranchStates: {},
      timerElapsedMsByRef: {},
    })
    dialogs.toast('调试已就绪，点击运行或单步', { duration: READY_TOAST_MS })
  }

  runSim(): void {
    if (this.simMode !== 'paused') return
    this.carryMs = 0
    this.simMode = 'running'
  }

  pauseSim(): void {
    if (this.simMode === 'running') this.simMode = 'paused'
  }

  /**
   * Runs the scans that are due; only the last one is drawn. While the mode is "running" this is called every 33 ms or
   * so with the time since the last call.
   */
  advance(elapsedMs: number): void {
    if (this.simMode !== 'running' || !this.session) return
    this.carryMs = Math.min(this.carryMs + elapsedMs, MAX_CATCH_UP_MS)
    const scans = Math.floor(this.carryMs / SCAN_MS)
    if (scans < 1) return
    this.carryMs -= scans * SCAN_MS
    try {
      for (let scan = 1; scan < scans; scan++) this.session.stepRuntime(SCAN_MS)
      this.draw(this.session.step(SCAN_MS))
    } catch (failure) {
      // Otherwise the same failure would come back with every tick, under a run that stands still.
      this.pauseSim()
      this.report('调试运行失败', failure, 'PLC 运行失败')
    }
  }

  stepSim(): void {
    if (!this.session) return
    try {
      this.draw(this.session.step(SCAN_MS))
    } catch (failure) {
      this.report('调试单步失败', failure, 'PLC 单步执行失败')
    }
  }

  /** Also takes back a start under way. */
  stopSim(): void {
    this.starting?.hideLoading()
    this.starting = undefined
    if (!this.session) return
    this.session = undefined
    this.snapshot = undefined
    this.simMode = 'off'
    this.simCycle = 0
    this.simRungStates = {}
    this.simOutputBranchStates = {}
    this.simDoubleCoilKeys = []
    this.options.onSimulationClear()
    this.options.onExitSim()
  }

  /** A forced device is let go, any other is held at the opposite of what it shows. */
  toggleForceDevice({ key, value, forced }: Pick<BitDevice, 'key' | 'value' | 'forced'>): void {
    const [, area, number] = /^([A-Z]+)(\d+)$/i.exec(key) ?? []
    if (!this.session || !area) return
    const ref = { area: area.toUpperCase(), index: Number(number) }
    try {
      if (forced) this.session.releaseForcedDevice(ref)
      else this.session.setForcedDevice(ref, !value)
    } catch (failure) {
      this.report('强制设备失败', failure, 'PLC 强制设备失败')
      return
    }
    // Shows the effect at once; a run shows it with its next scan.
    if (this.simMode === 'paused') this.stepSim()
  }

  private draw({ result, snapshot }: SimulationFrame) {
    const { cycle, rungStates, outputBranchStates, doubleCoilKeys, logicTraces } = result
    this.simCycle = cycle
    this.simRungStates = rungStates
    this.simOutputBranchStates = outputBranchStates
    this.simDoubleCoilKeys = doubleCoilKeys
    this.snapshot = snapshot
    const timers = Object.entries(snapshot.runtimeSnapshot.timers ?? {})
    this.options.onSimulationState({
      rungStates,
      logicTraces,
      outputBranchStates,
      timerElapsedMsByRef: Object.fromEntries(timers.map(([number, { elapsedMs }]) => [`T${number}`, elapsedMs])),
    })
  }

  private report(what: string, failure: unknown, fallback: string) {
    console.error(`[plc-editor] ${what}`, failure)
    const text = failure instanceof Error && failure.message ? failure.message : fallback
    this.options.dialogs.toast(text, { duration: FAILURE_TOAST_MS })
  }
}
