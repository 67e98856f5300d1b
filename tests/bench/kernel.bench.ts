/*
 * Builds a program of 100 rungs of the same shape, loads it into the kernel and reports the mean
 * time of a fast step, a traced scan and a load in microseconds. All three rows use one kernel and
 * run in the order in which they are written, so the scans go on from the state that the fast
 * steps have left.
 */
import type { EngineRung, PlcEngineProgram } from '#plc/types.ts'
import { testKernel } from '#plc-runtime/testing/kernel.ts'

const ref = (area: string, index: number) => ({ area, index })

/** A typical rung: start, hold and stop contacts with a compare, then a coil, a timer and a calculation. */
const rung = (i: number): EngineRung => ({
  id: `rung-${i}`,
  title: '',
  condition: {
    id: `series-${i}`,
    type: 'series',
    children: [
      {
        id: `parallel-${i}`,
        type: 'parallel',
        children: [
          { id: `start-${i}`, type: 'contact', op: 'NO', ref: ref('I', i % 24) },
          { id: `hold-${i}`, type: 'contact', op: 'NO', ref: ref('M', i) },
        ],
      },
      { id: `stop-${i}`, type: 'contact', op: 'NC', ref: ref('I', (i + 7) % 24) },
      {
        id: `level-${i}`,
        type: 'compare',
        op: 'GE',
        left: { kind: 'device', ref: ref('VW', 2 * i) },
        right: { kind: 'const', value: 0 },
      },
    ],
  },
  actions: [
    { id: `coil-${i}`, type: 'coil', op: 'OUT', target: ref('M', i) },
    { id: `ton-${i}`, type: 'ton', timer: ref('T', 100 + i), presetMs: 1000 },
    {
      id: `add-${i}`,
      type: 'add',
      left: { kind: 'device', ref: ref('VW', 2 * i) },
      right: { kind: 'const', value: 1 },
      target: ref('VW', 2 * i),
    },
  ],
})

/**
 * The M, T and VW addresses belong to one rung each, while the inputs are shared: rung 30 starts
 * on I6 (30 % 24) and stops on I13 (37 % 24).
 */
const program: PlcEngineProgram = {
  version: 'siemens-0.1',
  dialect: 'siemens',
  metadata: { name: '', description: '' },
  scanDefaultMs: 10,
  networks: Array.from({ length: 100 }, (_, i) => rung(i)),
}

/** Mean time of one round in µs, once the engine has warmed up. */
function measure(rounds: number, work: (round: number) => void): number {
  // The warm-up is as long as the measurement, so the work runs twice as often as the rounds say,
  // with the same round numbers.
  for (let round = 0; round < rounds; round++) work(round)
  const started = performance.now()
  for (let round = 0; round < rounds; round++) work(round)
  // 20,000 rounds in 900 ms are 0.045 ms each; times 10,000 is 450, and a tenth of that is 45 µs,
  // kept to one decimal.
  return Math.round(((performance.now() - started) / rounds) * 10_000) / 10
}

export default async function kernelBenchmark() {
  const kernel = await testKernel()
  kernel.init('siemens')
  kernel.loadProgram(program)
  // An input is on while its bit of the round is 0: in round 5, binary 101, I0 and I2 are off and
  // I1 is on. I8 repeats I0. Building this list is part of the measured step.
  const inputs = (round: number) =>
    Array.from({ length: 24 }, (_, index) => ({ ref: ref('I', index), value: (round >> (index % 8)) % 2 === 0 }))
  const outputs = Array.from({ length: 16 }, (_, index) => ref('Q', index))
  const row = (what: string, micros: number, goal: number) => ({ 'with 100 rungs': what, µs: micros, goal })
  return [
    row(
      'fast step, 24 inputs, 16 outputs',
      measure(20_000, (round) => kernel.stepFast(inputs(round), outputs, 10)),
      50,
    ),
    row(
      'traced scan with its JSON read',
      measure(1000, () => kernel.scan(10)),
      1000,
    ),
    row(
      'loading the program',
      measure(200, () => kernel.loadProgram(program)),
      5000,
    ),
  ]
}
