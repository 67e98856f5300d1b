// What a PLC on the wiring panel asks of its engine: take a program, run it scan by scan, start anew.
import { engineProgramDialect, engineProgramToDocument } from '#plc/engine-program.ts'
import type { DeviceRef, Dialect, PlcEngineProgram } from '#plc/types.ts'
import { type InputBinding, IoCoordinator, type OutputChange } from './io-coordinator.ts'
import type { DeviceValue, PulseState, RuntimeSnapshot, ScanResult, StateSnapshot } from './kernel-types.ts'
import { createPlcEngine, type PlcEngine } from './plc-engine.ts'
import { ScanScheduler } from './scan-scheduler.ts'
import { usedDevices, watchedRegisters } from './used-devices.ts'

/** What whoever watches the program sees of a scan. */
export interface ScanTrace extends Pick<ScanResult, 'rungStates' | 'outputBranchStates'> {
  stateSnapshot: StateSnapshot
  runtimeSnapshot: RuntimeSnapshot
  /** By their key: "VW10", "D100". */
  wordValues: Record<string, number>
}

export interface PlcScan {
  /** How many scans there have been since the kernel was emptied. */
  cycle: number
  outputChanges: readonly OutputChange[]
  /** By their key: "Q3", "Y8". */
  outputs: Record<string, DeviceValue>
  /** By their channel: "PLS0". Only of a PLC with pulse outputs. */
  pulses: Partial<Record<string, PulseState>>
  trace?: ScanTrace
}

/** A traced scan costs many times a plain one. */
const TRACE_MS = 100
/** In D, each over two registers. */
const FIRST_TOTAL = 8140

export interface PlcTerminals {
  inputs: readonly InputBinding[]
  outputs: readonly DeviceRef[]
  hasPulses: boolean
}

export class RunningPlc {
  program: PlcEngineProgram | null = null
  private readonly engine: PlcEngine
  private readonly coordinator: IoCoordinator
  private readonly scheduler: ScanScheduler
  private readonly hasPulses: boolean
  /** Nothing has run since the kernel was emptied. */
  private isFresh = true
  private isWatched = false
  private untracedMs = 0

  constructor(engine: PlcEngine, { inputs, outputs, hasPulses }: PlcTerminals, scanMs: number) {
    this.engine = engine
    this.hasPulses = hasPulses
    this.coordinator = new IoCoordinator(engine)
    for (const input of inputs) this.coordinator.addInputBinding(input)
    for (const ref of outputs) this.coordinator.addOutputBinding({ ref, write() {} })
    this.scheduler = new ScanScheduler(this.coordinator, scanMs)
  }

  /** Throws when the program can't be run here; then the one before it goes on, from its start. */
  load(program: PlcEngineProgram | null): void {
    const before = this.program
    try {
      this.install(program)
    } catch (error) {
      this.install(before)
      throw error
    }
  }

  private install(program: PlcEngineProgram | null) {
    this.program = null
    if (program) {
      if (engineProgramDialect(program) !== this.engine.dialect) throw new Error('程序类型与此 PLC 不符')
      this.coordinator.loadProgram(program)
    }
    this.program = program
    this.isFresh = true
    this.watchWords()
  }

  /** As after a power cut. */
  reset(): void {
    if (this.isFresh) return
    this.engine.powerCycle()
    this.isFresh = true
    this.watchWords()
  }

  setScanMs(scanMs: number): void {
    this.scheduler.setTickMs(scanMs)
  }

  /** From now on scans tell how the power flowed, as often as people can follow; or no longer. */
  watch(isWatched: boolean): void {
    this.isWatched = isWatched
    this.untracedMs = TRACE_MS
    this.watchWords()
  }

  scan(): PlcScan {
    this.isFresh = false
    this.untracedMs += this.scheduler.getTickMs()
    if (!this.isWatched || this.untracedMs < TRACE_MS) {
      const { scan, outputs, outputChanges } = this.scheduler.step()
      const pulses = this.hasPulses ? this.engine.getRuntimeSnapshot().pulses : {}
      return { cycle: scan.cycle, outputs, outputChanges, pulses }
    }
    this.untracedMs = 0
    const { scan, outputs, outputChanges, traceResult } = this.scheduler.stepWithTrace()
    const { rungStates, outputBranchStates, runtimeSnapshot, watchedValues: wordValues } = traceResult
    const stateSnapshot = this.engine.getStateSnapshot()
    return {
      cycle: scan.cycle,
      outputs,
      outputChanges,
      pulses: runtimeSnapshot.pulses,
      trace: { rungStates, outputBranchStates, runtimeSnapshot, stateSnapshot, wordValues },
    }
  }

  /** What a pulse channel does; nothing before the program has used it. */
  pulseState(channel: number): PulseState | undefined {
    return this.engine.getRuntimeSnapshot().pulses[`PLS${channel}`]
  }

  /** All pulses that a channel has ever sent, as the smaller make counts them in its registers. */
  pulseTotal(channel: number): number {
    return Number(this.engine.getStateSnapshot().D?.[FIRST_TOTAL + 2 * channel] ?? 0)
  }

  /** The kernel forgets them whenever it is emptied. */
  private watchWords() {
    if (!this.isWatched || !this.program) return
    this.engine.setWatchRefs(watchedRegisters(usedDevices(engineProgramToDocument(this.program)).words))
  }
}

export const startPlc = async (dialect: Dialect, terminals: PlcTerminals, scanMs: number) =>
  new RunningPlc(await createPlcEngine(dialect), terminals, scanMs)
