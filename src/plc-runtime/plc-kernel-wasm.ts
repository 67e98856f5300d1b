import type { DeviceRef, Dialect, PlcEngineProgram } from '#plc/types.ts'
import type { KernelLayer } from './kernel-files.ts'
import type {
  DeviceValue,
  FastInput,
  FastStep,
  ProgramVerdict,
  RuntimeScan,
  RuntimeSnapshot,
  ScanResult,
  StateSnapshot,
} from './kernel-types.ts'
import { PAGE_LAYER } from './page-kernel.ts'

interface KernelExports {
  memory: WebAssembly.Memory
  wasm_alloc(length: number): number
  wasm_dealloc(address: number, length: number): void
  wasm_call(name: number, nameLength: number, request: number, requestLength: number): number
  wasm_result_ptr(): number
  wasm_result_len(): number
  wasm_step_fast(request: number, length: number, scanMs: number, now: number): number
  wasm_fast_result_ptr(): number
  wasm_fast_result_len(): number
}

const IMPORTS: WebAssembly.Imports = { env: {} }
const encoder = new TextEncoder()
const decoder = new TextDecoder()

const now = () => Math.floor(Date.now() / 1000)
const areaCode = (area: string) => area.toUpperCase().charCodeAt(0)

const INPUT_SIZE = 7
const OUTPUT_SIZE = 3
const HEAD_SIZE = 5

/**
 * One PLC kernel with a memory of its own. Use it in this order: `load`, `init`, `loadProgram`, scans; `init` empties
 * everything and comes again before each program and power cycle.
 */
export class PlcKernelWasm {
  _exports?: KernelExports
  /** Stands in for a kernel that trapped, from the next `init` on. */
  private fresh?: KernelExports
  private module?: WebAssembly.Module
  private readonly layer: KernelLayer

  /** The panel's PLCs pass their own layer, which loads and logs in its own way. */
  constructor(layer: KernelLayer = PAGE_LAYER) {
    this.layer = layer
  }

  async load(path = 'static/mp-weixin/wasm/plc_kernel.wasm.br'): Promise<void> {
    const { instance, module, source } = await this.layer.instantiateWasm(path, IMPORTS)
    this._exports = instance.exports as unknown as KernelExports
    this.module = module
    this.layer.reportLoaded(`[PlcKernelWasm] ✅ 加载成功:`, source)
  }

  get ready(): boolean {
    return this._exports !== undefined
  }

  _encodeUtf8(text: string): Uint8Array {
    return encoder.encode(text)
  }

  _assertReady(): KernelExports {
    if (!this._exports) throw new Error('PlcKernelWasm: WASM not loaded — call load() first')
    return this._exports
  }

  _call(name: string, args: Record<string, unknown> = {}): unknown {
    const kernel = this._assertReady()
    const texts = [this._encodeUtf8(name), this._encodeUtf8(JSON.stringify({ ...args, now: now() }))] as const
    return this.lend(texts, ([nameAt, requestAt]) => {
      const status = kernel.wasm_call(nameAt, texts[0].length, requestAt, texts[1].length)
      // The call may have moved the memory, so the view is taken only now.
      const bytes = new Uint8Array(kernel.memory.buffer, kernel.wasm_result_ptr(), kernel.wasm_result_len())
      const text = decoder.decode(bytes)
      const result = JSON.parse(text)
      if (status !== 0) throw new Error(`plc-kernel-wasm: ${result?.error ?? text}`)
      return result
    })
  }

  /** Copies the blocks into the kernel's memory for as long as `work` runs. */
  private lend<Blocks extends readonly Uint8Array[], Result>(
    blocks: Blocks,
    work: (addresses: { [Place in keyof Blocks]: number }) => Result,
  ): Result {
    const kernel = this._assertReady()
    const addresses: number[] = []
    try {
      for (const block of blocks) addresses.push(kernel.wasm_alloc(block.length))
      if (addresses.includes(0)) throw new Error('plc-kernel-wasm: 程序过大')
      // An allocation may move the memory, so the view is taken after all of them.
      const memory = new Uint8Array(kernel.memory.buffer)
      blocks.forEach((block, place) => {
        memory.set(block, addresses[place]!)
      })
      return work(addresses as { [Place in keyof Blocks]: number })
    } catch (error) {
      if (error instanceof WebAssembly.RuntimeError) {
        addresses.length = 0
        void this.replace()
      }
      throw error
    } finally {
      addresses.forEach((address, place) => {
        kernel.wasm_dealloc(address, blocks[place]!.length)
      })
    }
  }

  /**
   * A kernel that trapped can't be trusted any more. Calls fail as before `load` until `init` finds a new one: it is
   * empty, and scans of it would look like a program whose outputs are all off.
   */
  private async replace(): Promise<void> {
    if (!this.module) return
    this._exports = this.fresh = undefined
    const instance = await WebAssembly.instantiate(this.module, IMPORTS)
    this.fresh = instance.exports as unknown as KernelExports
  }

  init(dialect: Dialect): void {
    this._exports ??= this.fresh
    this._call('init', { dialect })
  }

  /** As after a power cut: without a program, and with what the PLC retains. A new kernel has nothing of that. */
  powerCycle(dialect: Dialect): void {
    if (this._exports) this._call('powerCycle')
    else this.init(dialect)
  }

  loadProgram(program: PlcEngineProgram): void {
    this._call('loadProgram', { program })
  }

  validateProgram(program: PlcEngineProgram, dialect: Dialect): ProgramVerdict {
    return this._call('validateProgram', { program, dialect }) as ProgramVerdict
  }

  /** Without a time, the program's own scan period passes. */
  scan(ms?: number): ScanResult {
    return this._call('scan', ms === undefined ? {} : { ms }) as ScanResult
  }

  scanRuntime(ms?: number): RuntimeScan {
    return this._call('scanRuntime', ms === undefined ? {} : { ms }) as RuntimeScan
  }

  setDevice(area: string, index: number, value: DeviceValue): void {
    this._call('setDevice', { area, index, value })
  }

  getDevice(area: string, index: number): DeviceValue {
    return this._call('getDevice', { area, index }) as DeviceValue
  }

  getStateSnapshot(): StateSnapshot {
    return this._call('getStateSnapshot') as StateSnapshot
  }

  getRuntimeSnapshot(): RuntimeSnapshot {
    return this._call('getRuntimeSnapshot') as RuntimeSnapshot
  }

  setWatchRefs(refs: DeviceRef[]): void {
    this._call('setWatchRefs', { refs })
  }

  setForcedDevice(area: string, index: number, value: DeviceValue): void {
    this._call('setForcedDevice', { area, index, value })
  }

  releaseForcedDevice(area: string, index: number): void {
    this._call('releaseForcedDevice', { area, index })
  }

  clearForcedDevices(): void {
    this._call('clearForcedDevices')
  }

  /** Inputs, one scan and outputs in a single call without JSON: at most 255 of each, in areas of one letter. */
  stepFast(inputs: readonly FastInput[], outputs: readonly DeviceRef[], scanMs: number): FastStep {
    const kernel = this._assertReady()
    const request = packStep(inputs, outputs)
    return this.lend([request] as const, ([address]) => {
      const cycle = kernel.wasm_step_fast(address, request.length, scanMs >>> 0, now()) >>> 0
      const result = new DataView(kernel.memory.buffer, kernel.wasm_fast_result_ptr(), kernel.wasm_fast_result_len())
      return { cycle, outputValues: unpackValues(result) }
    })
  }
}

function packStep(inputs: readonly FastInput[], outputs: readonly DeviceRef[]): Uint8Array {
  const bytes = new Uint8Array(2 + INPUT_SIZE * inputs.length + OUTPUT_SIZE * outputs.length)
  const view = new DataView(bytes.buffer)
  let at = 0
  view.setUint8(at++, inputs.length)
  for (const { ref, value } of inputs) {
    view.setUint8(at, areaCode(ref.area))
    view.setUint16(at + 1, ref.index, true)
    view.setInt32(at + 3, Number(value), true)
    at += INPUT_SIZE
  }
  view.setUint8(at++, outputs.length)
  for (const { area, index } of outputs) {
    view.setUint8(at, areaCode(area))
    view.setUint16(at + 1, index, true)
    at += OUTPUT_SIZE
  }
  return bytes
}

function unpackValues(result: DataView): Record<string, DeviceValue> {
  const values: Record<string, DeviceValue> = {}
  if (result.byteLength < HEAD_SIZE) return values
  const count = result.getUint8(4)
  for (
    let at = HEAD_SIZE;
    at < HEAD_SIZE + count * INPUT_SIZE && at + INPUT_SIZE <= result.byteLength;
    at += INPUT_SIZE
  ) {
    const key = String.fromCharCode(result.getUint8(at)) + result.getUint16(at + 1, true)
    const value = result.getInt32(at + 3, true)
    values[key] = value === 0 ? false : value === 1 ? true : value
  }
  return values
}
