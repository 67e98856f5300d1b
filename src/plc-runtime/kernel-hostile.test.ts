import { expect, test } from 'vitest'
import { getSupportedActions } from '#plc/instructions/index.ts'
import { Random } from '#plc/testing/random.ts'
import { DIALECTS, type EngineLogicNode, type PlcEngineProgram } from '#plc/types.ts'
import { testKernel } from './testing/kernel.ts'
import { randomProgram } from './testing/random-programs.ts'

const kernel = await testKernel()

/** Runs something that the kernel may refuse, but only in its own words. */
function survive(work: () => void) {
  try {
    work()
  } catch (error) {
    expect(error).not.toBeInstanceOf(WebAssembly.RuntimeError)
    expect(String(error)).toContain('plc-kernel-wasm: ')
  }
}

const JUNK = [
  null,
  -1,
  1.5,
  1e99,
  -1e99,
  2 ** 31,
  70_000,
  '',
  'X',
  'D',
  '一',
  [],
  {},
  [[]],
  true,
  { area: 'D', index: 8511 },
]

function spoil(value: unknown, random: Random): unknown {
  if (random.chance(2)) return random.pick(JUNK)
  if (Array.isArray(value)) return value.map((item) => spoil(item, random))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, spoil(item, random)]))
}

for (const dialect of DIALECTS)
  test(`${dialect}: spoiled programs never trap`, () => {
    for (let seed = 1; seed <= 80; seed++) {
      const random = new Random(seed)
      const program = spoil(randomProgram(seed, dialect, getSupportedActions(dialect), 6), random) as PlcEngineProgram
      kernel.init(dialect)
      survive(() => kernel.loadProgram(program))
      survive(() => kernel.validateProgram(program, dialect))
      for (let scan = 0; scan < 4; scan++) {
        survive(() =>
          kernel.setDevice(random.pick(['X', 'D', 'VW', 'SMD', 'T']), random.below(9000), random.pick([true, 1e300])),
        )
        survive(() => void kernel.scan(random.pick([10, -5, 1e12, 4e9])))
        kernel.stepFast([{ ref: { area: 'I', index: 65535 }, value: 3 }], [{ area: '一', index: 7 }], 4e9)
      }
      survive(() => void kernel.getStateSnapshot())
    }
  })

test('requests that are no JSON are refused, whatever their bytes', () => {
  const random = new Random(7)
  const text = JSON.stringify({
    program: randomProgram(3, 'fx', ['mov', 'ton', 'ctu'], 3),
    a: ['\\u12', 'é', 1e5, -0.5],
  })
  const stringify = JSON.stringify
  try {
    for (let round = 0; round < 400; round++) {
      const place = random.below(text.length)
      const bits = random.pick(['"', '\\', '\\u', '[', '{', '}', ',', '\0', '-', '1e', ':', 'tru', '\uffff'])
      JSON.stringify = () =>
        text.slice(0, place) + bits + text.slice(place + random.below(3), random.pick([place, text.length]))
      survive(() => void kernel._call('loadProgram', {}))
    }
  } finally {
    JSON.stringify = stringify
  }
})

const nest = (depth: number): EngineLogicNode =>
  depth === 0
    ? { id: 'end', type: 'contact', op: 'NO', ref: { area: 'X', index: 0 } }
    : { id: `n${depth}`, type: 'series', children: [nest(depth - 1)] }

const program = (rung: object, count = 1): PlcEngineProgram => ({
  version: '1.0',
  metadata: { name: '', description: '' },
  scanDefaultMs: 10,
  rungs: Array.from({ length: count }, (_, i) => ({
    id: `r${i}`,
    title: '',
    condition: nest(1),
    actions: [],
    ...rung,
  })),
})

const refusals: [what: string, rung: object, count: number, message: string][] = [
  ['an unknown instruction, by its name', { actions: [{ id: 'a', type: 'warp' }] }, 1, '不支持的指令: warp'],
  ['an instruction of another dialect', { actions: [{ id: 'a', type: 'blkmov' }] }, 1, '不支持的指令: blkmov'],
  ['a condition that loses itself in depth', { condition: nest(70) }, 1, '条件嵌套过深'],
  ['more nesting than JSON may have', { condition: nest(300) }, 1, '请求无法解析'],
  ['a program beyond all measure', {}, 21_000, '程序过大'],
]
for (const [what, rung, count, message] of refusals)
  test(`refused: ${what}`, () => {
    kernel.init('fx')
    expect(() => kernel.loadProgram(program(rung, count))).toThrow(`plc-kernel-wasm: ${message}`)
    expect(kernel.scan(10).rungStates).toEqual({})
  })

test('a long life leaves no garbage behind', () => {
  kernel.init('siemens')
  const size = kernel._exports!.memory.buffer.byteLength
  for (let round = 0; round < 300; round++) {
    kernel.init('fx')
    kernel.loadProgram(program({}, 50))
    kernel.scan(10)
  }
  expect(kernel._exports!.memory.buffer.byteLength).toBe(size)
})
