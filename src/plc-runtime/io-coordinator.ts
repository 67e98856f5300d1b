import type { DeviceRef, Dialect, PlcEngineProgram } from '#plc/types.ts'
import { formatDeviceRef } from './device-refs.ts'
import type { DeviceValue, FastInput, FastStep, RuntimeScan, ScanResult } from './kernel-types.ts'

/** What a coordinator asks of a PLC. */
export interface ScanEngine {
  readonly dialect: Dialect
  loadProgram(program: PlcEngineProgram): void
  scan(ms: number): ScanResult
  scanRuntime(ms: number): RuntimeScan
  setDevice(ref: DeviceRef, value: DeviceValue): void
  getDevice(ref: DeviceRef): DeviceValue
  /** Inputs, scan and outputs at once. Without it, devices are written and read one by one. */
  batchStep?(inputs: readonly FastInput[], outputs: readonly DeviceRef[], ms: number): RuntimeScan & FastStep
}

export interface InputBinding {
  ref: DeviceRef
  read(): DeviceValue
}

export interface OutputBinding {
  ref: DeviceRef
  /** Called when the output has changed. */
  write(value: DeviceValue, scan: { cycle: number; scanMs: number }): void
}

export interface OutputChange {
  /** The key of the output: "Q3". */
  ref: string
  /** Absent when the output is reported for the first time. */
  before?: DeviceValue
  after: DeviceValue
}

export interface StepResult {
  scan: RuntimeScan
  /** By key: what the inputs were set to, and what the outputs are now. */
  inputs: Record<string, DeviceValue>
  outputs: Record<string, DeviceValue>
  outputChanges: OutputChange[]
}

export interface TracedStepResult extends StepResult {
  traceResult: ScanResult
}

export interface CoordinatorOptions {
  /** Also tell the outputs of the first scan after a load; otherwise only what differs from then on. */
  emitInitialOutputs?: boolean
}

const DEFAULT_SCAN_MS = 10

/** Carries the terminals of a PLC: inputs are read before each scan, outputs are told after it. */
export class IoCoordinator {
  readonly engine: ScanEngine
  readonly options: CoordinatorOptions
  private inputBindings: InputBinding[] = []
  private outputBindings: OutputBinding[] = []
  private readonly lastOutputs = new Map<string, DeviceValue>()

  constructor(engine: ScanEngine, options: CoordinatorOptions = {}) {
    this.engine = engine
    this.options = options
  }

  get dialect(): Dialect {
    return this.engine.dialect
  }

  loadProgram(program: PlcEngineProgram): void {
    this.engine.loadProgram(program)
    this.lastOutputs.clear()
  }

  addInputBinding(binding: InputBinding): void {
    this.inputBindings.push(binding)
  }

  addOutputBinding(binding: OutputBinding): void {
    this.outputBindings.push(binding)
  }

  clearInputBindings(): void {
    this.inputBindings = []
  }

  clearOutputBindings(): void {
    this.outputBindings = []
    this.lastOutputs.clear()
  }

  step(ms = DEFAULT_SCAN_MS): StepResult {
    const { engine } = this
    if (!engine.batchStep) {
      const inputs = this.writeInputs()
      return this.finish(engine.scanRuntime(ms), ms, inputs, (ref) => engine.getDevice(ref))
    }
    const inputs = this.inputBindings.map(({ ref, read }) => ({ ref, value: read() }))
    const outputs = this.outputBindings.map(({ ref }) => ref)
    const { outputValues, ...scan } = engine.batchStep(inputs, outputs, ms)
    return this.finish(scan, ms, inputs, (ref) => outputValues[formatDeviceRef(ref)] ?? false)
  }

  /** A scan that also tells how the power flowed. */
  stepWithTrace(ms = DEFAULT_SCAN_MS): TracedStepResult {
    const inputs = this.writeInputs()
    const traceResult = this.engine.scan(ms)
    return { ...this.finish(traceResult, ms, inputs, (ref) => this.engine.getDevice(ref)), traceResult }
  }

  private writeInputs(): FastInput[] {
    return this.inputBindings.map(({ ref, read }) => {
      const value = read()
      this.engine.setDevice(ref, value)
      return { ref, value }
    })
  }

  private finish(
    { cycle, stepTransitions }: RuntimeScan,
    scanMs: number,
    inputs: readonly FastInput[],
    readOutput: (ref: DeviceRef) => DeviceValue,
  ): StepResult {
    const outputs: StepResult['outputs'] = {}
    const outputChanges: OutputChange[] = []
    for (const { ref, write } of this.outputBindings) {
      const key = formatDeviceRef(ref)
      const before = this.lastOutputs.get(key)
      const after = readOutput(ref)
      outputs[key] = after
      if (before === undefined ? this.options.emitInitialOutputs === true : before !== after) {
        write(after, { cycle, scanMs })
        outputChanges.push({ ref: key, before, after })
      }
      this.lastOutputs.set(key, after)
    }
    return {
      scan: { cycle, stepTransitions },
      inputs: Object.fromEntries(inputs.map(({ ref, value }) => [formatDeviceRef(ref), value])),
      outputs,
      outputChanges,
    }
  }
}
