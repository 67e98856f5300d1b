/*
 * Checks the kernel wrapper first against a working kernel, then against hand-made exports that
 * answer with errors, empty text or broken-off bytes, and last after a trap. Each test gets its
 * kernel from `testKernel` beforehand, so a test may overwrite `_exports` without putting it back.
 * Those that run programs keep the order of `init`, `loadProgram` and scans. Several expect exact
 * cycle numbers, so an added scan shifts what follows it.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { PlcEngineProgram } from '#plc/types.ts'
import { PlcKernelWasm } from './plc-kernel-wasm.ts'
import { testKernel } from './testing/kernel.ts'

/** X0 drives Y10 (octal), and T0 follows it after 30 ms. */
const program: PlcEngineProgram = {
  version: '1.0',
  metadata: { name: '灯 "1"', description: '' },
  scanDefaultMs: 10,
  rungs: [
    {
      id: 'r 一"1',
      title: '',
      condition: { id: 'c1', type: 'contact', op: 'NO', ref: { area: 'X', index: 0 } },
      actions: [
        { id: 'a1', type: 'coil', op: 'OUT', target: { area: 'Y', index: 8 } },
        { id: 'a2', type: 'ton', timer: { area: 'T', index: 0 }, presetMs: 30 },
      ],
    },
  ],
}

let kernel: PlcKernelWasm
beforeEach(async () => {
  kernel = await testKernel()
})

test('before load every call says so', () => {
  const empty = new PlcKernelWasm()
  expect(empty.ready).toBe(false)
  for (const call of [() => empty.init('fx'), () => empty.scan(10), () => empty.stepFast([], [], 10)])
    expect(call).toThrow('PlcKernelWasm: WASM not loaded — call load() first')
})

test('a program runs, traced and fast alike', () => {
  kernel.init('fx')
  kernel.loadProgram(program)
  // The lower-case area is deliberate input: packing turns it into a capital, and the result's key
  // is `Y8`.
  const output = { area: 'y', index: 8 }
  expect(kernel.stepFast([], [output], 10)).toEqual({ cycle: 1, outputValues: { Y8: false } })
  const input = { ref: { area: 'x', index: 0 }, value: true }
  expect(kernel.stepFast([input], [output], 10)).toEqual({ cycle: 2, outputValues: { Y8: true } })
  // The fast step that switched X0 on left the timer at 0, so this scan brings it to 20 ms. The
  // next one has no time given and takes the program's 10 ms, which reaches the preset of 30 and
  // sets T0.
  const result = kernel.scan(20)
  expect(result).toMatchObject({
    cycle: 3,
    rungStates: { 'r 一"1': true },
    logicTraces: { c1: { id: 'c1', result: true, children: [] } },
    runtimeSnapshot: { timers: { 0: { elapsedMs: 20 } } },
  })
  expect(kernel.scan().runtimeSnapshot.timers[0]).toEqual({ elapsedMs: 30 })
  expect(kernel.getDevice('T', 0)).toBe(true)
})

test('the fast step carries numbers as they are and one as true', () => {
  kernel.init('fx')
  // Each value is packed as a signed 32-bit integer: -1 keeps its sign, 2.9 loses its fraction,
  // and 2 ** 32 + 5 wraps to 5. A 1 can't be told from true on the way back, so D302 reads true.
  const inputs = [-1, 2.9, 1, 2 ** 32 + 5].map((value, index) => ({ ref: { area: 'D', index: 300 + index }, value }))
  expect(
    kernel.stepFast(
      inputs,
      inputs.map(({ ref }) => ref),
      10,
    ).outputValues,
  ).toEqual({ D300: -1, D301: 2, D302: true, D303: 5 })
})

test('what the kernel refuses comes as an error with its reason', () => {
  kernel.init('fx')
  expect(() => kernel.getDevice('Z', 1)).toThrow('plc-kernel-wasm: 设备不存在: Z')
  expect(() => kernel.loadProgram({ ...program, rungs: undefined })).toThrow('plc-kernel-wasm: ')
  expect(() => kernel._call('scan', { filler: 'x'.repeat(5_000_000) })).toThrow('plc-kernel-wasm: ')
  // Cycle 1 shows that none of the refused calls counted as a scan and that the kernel still works
  // after them.
  expect(kernel.scan(10).cycle).toBe(1)
})

describe('with a kernel that answers badly', () => {
  // Sets up exports whose every answer is `text`, placed at 2048, away from the requests written
  // at 8. The returned list fills with the addresses that the wrapper gives back.
  const answer = (status: number, text: string) => {
    const bytes = new TextEncoder().encode(text)
    const memory = { buffer: new ArrayBuffer(4096) }
    new Uint8Array(memory.buffer).set(bytes, 2048)
    const freed: number[] = []
    kernel._exports = {
      memory: memory as WebAssembly.Memory,
      wasm_alloc: () => 8,
      wasm_dealloc: (address) => freed.push(address),
      wasm_call: () => status,
      wasm_result_ptr: () => 2048,
      wasm_result_len: () => bytes.length,
      wasm_step_fast: () => 7,
      wasm_fast_result_ptr: () => 2048,
      wasm_fast_result_len: () => bytes.length,
    }
    return freed
  }

  const cases: [string, number, string, string][] = [
    ['its own words', 1, '{"error":"坏了"}', 'plc-kernel-wasm: 坏了'],
    ['the whole result without them', 2, '{"code":3}', 'plc-kernel-wasm: {"code":3}'],
    ['a parse error for an empty result', 0, '', 'JSON'],
  ]
  for (const [name, status, text, message] of cases)
    test(`the error has ${name}, and the request is freed`, () => {
      const freed = answer(status, text)
      expect(() => kernel.scan(10)).toThrow(message)
      // One block for the call's name and one for its request; both must be given back even though
      // the call throws.
      expect(freed).toHaveLength(2)
    })

  test('a fast result that breaks off gives the whole entries only', () => {
    // The head takes five bytes and its last one promises three entries. The first, Y12 with value
    // 2, ends at byte 12. The second would need 19 bytes but there are only 16, so reading stops
    // there.
    answer(0, '\0\0\0\0\x03Y\x0c\0\x02\0\0\0Y\x0d\0\x01')
    expect(kernel.stepFast([], [], 10)).toEqual({ cycle: 7, outputValues: { Y12: 2 } })
    // Two bytes are less than the head, so even the count can't be read.
    answer(0, '\0\0')
    expect(kernel.stepFast([], [], 10).outputValues).toEqual({})
  })
})

test('a kernel that trapped is replaced, and runs nothing before it is set up again', async () => {
  kernel.init('fx')
  kernel.loadProgram(program)
  const broken = kernel._exports!
  // Addresses this far out make the real kernel trap. The exports are copied because a WebAssembly
  // instance's own exports object is frozen.
  kernel._exports = { ...broken, wasm_call: () => broken.wasm_call(2 ** 31, 8, 2 ** 31, 8) }
  expect(() => kernel.scan(10)).toThrow(WebAssembly.RuntimeError)
  // Gives the replacement time to arrive. Scans must fail even then, since only `init` puts it to
  // use.
  await new Promise((resolve) => setTimeout(resolve, 10))
  expect(() => kernel.scan(10)).toThrow('WASM not loaded')
  // `init` throws for as long as the replacement isn't there, so it is tried again until it
  // passes.
  await expect.poll(() => kernel.init('fx')).toBeUndefined()
  kernel.loadProgram(program)
  expect(kernel.scan(10).cycle).toBe(1)
})
