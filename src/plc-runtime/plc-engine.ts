import type { DeviceRef, Dialect, PlcEngineProgram } from '#plc/types.ts'
import {
  type DeviceValue,
  type FastInput,
  type FastStep,
  noSequence,
  type RuntimeScan,
  type RuntimeSnapshot,
  type ScanResult,
  type SequenceSnapshot,
  type StateSnapshot,
} from './kernel-types.ts'
import { kernelFilePath, PANEL_LAYER } from './panel-kernel.ts'
import { PlcKernelWasm } from './plc-kernel-wasm.ts'

/** The PLC inside a device of the wiring panel: a kernel of its own, and the program it runs again after a power cut. */
export class PlcEngine {
  readonly wasm: PlcKernelWasm
  readonly dialect: Dialect
  lastProgram?: PlcEngineProgram

  constructor(wasm: PlcKernelWasm, dialect: Dialect) {
    this.wasm = wasm
    this.dialect = dialect
    wasm.init(dialect)
  }

  loadProgram(program: PlcEngineProgram): void {
    // A program that the kernel refuses isn't tried again at each power cycle: the PLC then stands empty.
    this.lastProgram = undefined
    this.wasm.init(this.dialect)
    this.wasm.loadProgram(program)
    this.lastProgram = program
  }

  /** The program starts anew, with what its PLC retains; nothing is forced or watched. */
  powerCycle(): void {
    this.wasm.powerCycle(this.dialect)
    if (this.lastProgram) this.wasm.loadProgram(this.lastProgram)
  }

  scan(ms: number): ScanResult {
    return this.wasm.scan(ms)
  }

  scanRuntime(ms: number): RuntimeScan {
    const { cycle, stepTransitions = [] } = this.wasm.scanRuntime(ms)
    return { cycle, stepTransitions }
  }

  /** The inputs, one scan and the outputs in a single call; areas have one letter. */
  batchStep(inputs: readonly FastInput[], outputs: readonly DeviceRef[], ms: number): RuntimeScan & FastStep {
    return { ...this.wasm.stepFast(inputs, outputs, ms), stepTransitions: [] }
  }

  setDevice({ area, index }: DeviceRef, value: DeviceValue): void {
    this.wasm.setDevice(area, index, value)
  }

  getDevice({ area, index }: DeviceRef): DeviceValue {
    return this.wasm.getDevice(area, index)
  }

  setForcedDevice({ area, index }: DeviceRef, value: DeviceValue): void {
    this.wasm.setForcedDevice(area, index, value)
  }

  releaseForcedDevice({ area, index }: DeviceRef): void {
    this.wasm.releaseForcedDevice(area, index)
  }

  clearForcedDevices(): void {
    this.wasm.clearForcedDevices()
  }

  setWatchRefs(refs: DeviceRef[]): void {
    this.wasm.setWatchRefs(refs)
  }

  clearWatchRefs(): void {
    this.wasm.setWatchRefs([])
  }

  getStateSnapshot(): StateSnapshot {
    return this.wasm.getStateSnapshot()
  }

  getRuntimeSnapshot(): RuntimeSnapshot {
    return this.wasm.getRuntimeSnapshot()
  }

  // On the panel nothing is forced and no steps are shown: these three stay empty.

  getForcedSnapshot(): Record<string, DeviceValue> {
    return {}
  }

  getWatchSnapshot(): Record<string, number> {
    return {}
  }

  getSequenceSnapshot(): SequenceSnapshot {
    return noSequence()
  }
}

export async function createPlcEngine(dialect: Dialect): Promise<PlcEngine> {
  const wasm = new PlcKernelWasm(PANEL_LAYER)
  await wasm.load(kernelFilePath())
  return new PlcEngine(wasm, dialect)
}
