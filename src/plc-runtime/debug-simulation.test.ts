import { afterEach, expect, test, vi } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { platform } from './kernel-platform.ts'
import { PlcKernelWasm } from './plc-kernel-wasm.ts'
import { DebugRun } from './testing/debug-run.ts'

const rung = (id: string, input: string): LadderRung => ({
  id,
  title: id,
  condition: { id: `${id}-c`, type: 'contact', op: 'no', ref: input },
  actions: [{ id: `${id}-a`, type: 'ton', timer: 'T37', preset: { kind: 'const', value: 10 }, presetMs: 1000 }],
})
const program = (...rungs: LadderRung[]): PlcProgramDocument => ({ ...createEmptyPlcDocument('siemens'), rungs })

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  platform.instantiateFile = undefined
})

const READY = ['PLC 引擎启动中', 'loaded', 'enter', '调试已就绪，点击运行或单步']

async function started(document = program(rung('r1', 'I3'))) {
  const run = new DebugRun(document)
  await run.simulation.toggleSimulate()
  expect(run.told.splice(0)).toEqual(READY)
  return run
}

test('a run starts paused with nothing drawn, and ends so', async () => {
  const { simulation, drawn, told } = await started()
  expect(drawn).toEqual([{ rungStates: {}, logicTraces: null, outputBranchStates: {}, timerElapsedMsByRef: {} }])
  simulation.pauseSim()
  simulation.advance(100)
  expect([simulation.simMode, simulation.simCycle]).toEqual(['paused', 0])
  simulation.stepSim()
  expect(drawn[1]).toMatchObject({ rungStates: { r1: false }, timerElapsedMsByRef: { T37: 0 } })
  simulation.stopSim()
  simulation.stopSim()
  simulation.stepSim()
  simulation.runSim()
  expect([simulation.simMode, simulation.simCycle, simulation.simRungStates, told]).toEqual([
    'off',
    0,
    {},
    ['clear', 'exit'],
  ])
})

test('scans follow real time, half a second at most', async () => {
  const { simulation, drawn } = await started()
  simulation.runSim()
  const cycles = [33, 33, 33, 33, 7, 2000, 9, 1].map((elapsed) => {
    simulation.advance(elapsed)
    return [simulation.simCycle, drawn.length - 1]
  })
  expect(cycles).toEqual([
    [3, 1],
    [6, 2],
    [9, 3],
    [13, 4],
    [13, 4],
    [63, 5],
    [63, 5],
    [64, 6],
  ])
  simulation.stepSim()
  expect([simulation.simMode, simulation.simCycle]).toEqual(['running', 65])
})

test('a tap holds an input and lets it go; a paused run shows it at once', async () => {
  const run = await started()
  const { simulation } = run
  const input = () => run.lists.simXDevices[0]!
  expect(input()).toEqual({ key: 'I3', displayKey: 'I0.3', value: false, forced: false })
  simulation.toggleForceDevice(input())
  expect([input(), simulation.simCycle]).toEqual([{ key: 'I3', displayKey: 'I0.3', value: true, forced: true }, 1])
  simulation.runSim()
  simulation.toggleForceDevice(input())
  expect([simulation.simCycle, input().forced]).toEqual([1, true])
  simulation.advance(10)
  expect([simulation.simCycle, input().forced]).toEqual([2, false])
  simulation.toggleForceDevice({ key: 'I0.3', value: false, forced: false })
  expect(simulation.snapshot?.forcedValues).toEqual({})
})

test('a program with faults does not start and tells five of them', async () => {
  const run = new DebugRun(program(...Array.from({ length: 7 }, (_, i) => rung(`r${i}`, 'I999'))))
  await run.simulation.toggleSimulate()
  expect([run.simulation.simMode, run.told[0], run.told.length]).toEqual(['off', '程序有错误，无法调试', 6])
  await started(program())
})

test('a stop takes a start back without a word, and the next one counts', async () => {
  const { simulation, told } = new DebugRun(program(rung('r1', 'I3')))
  const first = simulation.toggleSimulate()
  void simulation.toggleSimulate()
  simulation.stopSim()
  expect(told.splice(0)).toEqual(['PLC 引擎启动中', 'loaded'])
  const second = simulation.toggleSimulate()
  await Promise.all([first, second])
  expect([simulation.simMode, told]).toEqual(['paused', READY])
})

const failures: [what: string, load: () => Promise<never>, told: string][] = [
  ['its reason', () => Promise.reject(new Error('没有内核')), '没有内核'],
  ['a general text without one', () => Promise.reject({ code: 3 }), 'PLC 引擎启动失败'],
  ['the time that it took', () => new Promise(() => {}), 'PLC 引擎启动超时（10s）'],
]
test.each(failures)('a failed start tells %s', async (_, load, text) => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers()
  const { simulation, told } = new DebugRun(program(rung('r1', 'I3')))
  platform.instantiateFile = load
  const start = simulation.toggleSimulate()
  await vi.advanceTimersByTimeAsync(10_000)
  await start
  expect([simulation.simMode, told]).toEqual(['off', ['PLC 引擎启动中', 'loaded', text]])
  expect(log).toHaveBeenCalledOnce()
})

test('a run whose scan fails pauses and says so once', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const { simulation, told } = await started()
  simulation.runSim()
  simulation.advance(20)
  vi.spyOn(PlcKernelWasm.prototype, 'scan').mockImplementation(() => {
    throw new Error('plc-kernel-wasm: 坏了')
  })
  for (let tick = 0; tick < 30; tick++) simulation.advance(33)
  expect([simulation.simMode, simulation.simCycle, told]).toEqual(['paused', 2, ['plc-kernel-wasm: 坏了']])
  expect(log).toHaveBeenCalledOnce()
  simulation.stepSim()
  expect(told).toHaveLength(2)
})
