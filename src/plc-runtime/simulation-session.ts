import { engineProgramDialect } from '#plc/engine-program.ts'
import type { DeviceRef, Dialect, PlcEngineProgram } from '#plc/types.ts'
import { formatDeviceRef } from './device-refs.ts'
import { APP_KERNEL_PATH } from './kernel-files.ts'
import {
  type DeviceValue,
  noSequence,
  type RuntimeScan,
  type RuntimeSnapshot,
  type ScanResult,
  type SequenceSnapshot,
  type StateSnapshot,
} from './kernel-types.ts'
import { PlcKernelWasm } from './plc-kernel-wasm.ts'

export interface SessionSnapshot {
  dialect: Dialect
  /** By key: "X3". */
  forcedValues: Record<string, DeviceValue>
  stateSnapshot: StateSnapshot
  runtimeSnapshot: Partial<RuntimeSnapshot>
  sequenceSnapshot: SequenceSnapshot
  watchedValues: Record<string, number>
}

/** One full scan with everything that can be seen after it. */
export interface SimulationFrame {
  /** Counts the frames of a session from 0. */
  historyIndex: number
  /** When the scan was made, in ms since 1970. */
  timestamp: number
  scanMs: number
  forcedChanges: Record<string, DeviceValue>
  result: ScanResult
  snapshot: SessionSnapshot
}

const DEFAULT_SCAN_MS = 10
const DEFAULT_HISTORY = 100
const MAX_HISTORY = 1000

const NO_RUNTIME: Partial<RuntimeSnapshot> = { timers: {}, counters: {} }
const NO_SEQUENCE = noSequence()
const NO_VALUES: Record<string, never> = {}

/** One program on one kernel, from the start of a debug run to its stop. */
export class PlcSimulationSession {
  readonly dialect: Dialect
  private readonly _wasm: PlcKernelWasm
  private _forcedValues: Record<string, DeviceValue> = {}
  /** Read from the kernel when it is asked for, after scans that didn't bring it. */
  private _lastRuntime: Partial<RuntimeSnapshot> | undefined = NO_RUNTIME
  private _lastSeq = NO_SEQUENCE
  private _lastWatched: Record<string, number> = NO_VALUES
  private _history: SimulationFrame[] = []
  private _nextIndex = 0
  private _historyLimit = DEFAULT_HISTORY

  constructor(wasm: PlcKernelWasm, program: PlcEngineProgram) {
    this._wasm = wasm
    this.dialect = engineProgramDialect(program)
    wasm.init(this.dialect)
    wasm.loadProgram(program)
  }

  loadProgram(program: PlcEngineProgram): void {
    this._wasm.loadProgram(program)
    this._forcedValues = {}
    this._lastRuntime = NO_RUNTIME
    this._lastSeq = NO_SEQUENCE
    this._lastWatched = NO_VALUES
    this.clearHistory()
  }

  /** A scan that is kept as a frame. */
  step(ms = DEFAULT_SCAN_MS): SimulationFrame {
    const result = this._wasm.scan(ms)
    this._lastRuntime = result.runtimeSnapshot
    this._lastSeq = result.sequenceSnapshot
    this._lastWatched = result.watchedValues
    const frame: SimulationFrame = {
      historyIndex: this._nextIndex,
      timestamp: Date.now(),
      scanMs: ms,
      forcedChanges: NO_VALUES,
      result,
      snapshot: this.getSnapshot(),
    }
    this._nextIndex++
    this._history.push(frame)
    if (this._history.length > this._historyLimit) this._history.shift()
    return frame
  }

  /** A scan that nobody looks at: several of them pass between two drawn ones. */
  stepRuntime(ms = DEFAULT_SCAN_MS): RuntimeScan {
    const scan = this._wasm.scanRuntime(ms)
    this._lastRuntime = undefined
    return scan
  }

  setDevice({ area, index }: DeviceRef, value: DeviceValue): void {
    this._wasm.setDevice(area, index, value)
  }

  getDevice({ area, index }: DeviceRef): DeviceValue {
    return this._wasm.getDevice(area, index)
  }

  setForcedDevice(ref: DeviceRef, value: DeviceValue): void {
    this._forcedValues[formatDeviceRef(ref)] = value
    this._wasm.setForcedDevice(ref.area, ref.index, value)
  }

  releaseForcedDevice(ref: DeviceRef): void {
    delete this._forcedValues[formatDeviceRef(ref)]
    this._wasm.releaseForcedDevice(ref.area, ref.index)
  }

  clearForcedDevices(): void {
    this._forcedValues = {}
    this._wasm.clearForcedDevices()
  }

  getForcedSnapshot(): Record<string, DeviceValue> {
    return { ...this._forcedValues }
  }

  setWatchRefs(refs: DeviceRef[]): void {
    this._wasm.setWatchRefs(refs)
  }

  clearWatchRefs(): void {
    this._wasm.setWatchRefs([])
  }

  getSnapshot(): SessionSnapshot {
    this._lastRuntime ??= this._wasm.getRuntimeSnapshot()
    return {
      dialect: this.dialect,
      forcedValues: this.getForcedSnapshot(),
      stateSnapshot: this._wasm.getStateSnapshot(),
      runtimeSnapshot: this._lastRuntime,
      sequenceSnapshot: this._lastSeq,
      watchedValues: this._lastWatched,
    }
  }

  setHistoryLimit(frames: number): void {
    this._historyLimit = Math.min(MAX_HISTORY, Math.max(1, frames))
  }

  getLatestFrame(): SimulationFrame | undefined {
    return this._history.at(-1)
  }

  clearHistory(): void {
    this._history = []
    this._nextIndex = 0
  }
}

export async function createPlcKernelSession(
  program: PlcEngineProgram,
  { wasmPath = APP_KERNEL_PATH }: { wasmPath?: string } = {},
): Promise<PlcSimulationSession> {
  const wasm = new PlcKernelWasm()
  await wasm.load(wasmPath)
  // Shows that the kernel answers, before the program comes and brings its own dialect.
  wasm.init('fx')
  return new PlcSimulationSession(wasm, program)
}
