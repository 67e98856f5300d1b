/*
 * Drives the coordinator and the scan scheduler against a real PLC engine with a two-rung program.
 * One engine serves the whole file; wired loads the program into it again and binds X0 to the
 * variable pressed and both outputs to the list written. Tests change pressed between scans and
 * then look at the step results, at what was written and at the engine itself.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { PlcEngineProgram } from '#plc/types.ts'
import { type CoordinatorOptions, IoCoordinator, type ScanEngine } from './io-coordinator.ts'
import { setKernelPlatform } from './kernel-platform.ts'
import { createPlcEngine } from './plc-engine.ts'
import { ScanScheduler } from './scan-scheduler.ts'

const ref = (area: string, index: number) => ({ area, index })

/** Y10 (octal) follows X0 at once, Y11 30 ms later. */
const program: PlcEngineProgram = {
  version: '1.0',
  metadata: { name: '', description: '' },
  scanDefaultMs: 10,
  rungs: [
    {
      id: 'r1',
      title: '',
      condition: { id: 'c1', type: 'contact', op: 'NO', ref: ref('X', 0) },
      actions: [
        { id: 'a1', type: 'coil', op: 'OUT', target: ref('Y', 8) },
        { id: 'a2', type: 'ton', timer: ref('T', 0), presetMs: 30 },
      ],
    },
    {
      id: 'r2',
      title: '',
      condition: { id: 'c2', type: 'contact', op: 'NO', ref: ref('T', 0) },
      actions: [{ id: 'a3', type: 'coil', op: 'OUT', target: ref('Y', 9) }],
    },
  ],
}

vi.spyOn(console, 'log').mockReturnValue()
setKernelPlatform('android')
const engine = await createPlcEngine('fx')
/**
 * The bindings read these through closures, so a test can let go of the button in the middle of a
 * run. They are set anew before each test.
 */
let pressed: boolean
let written: string[]

/**
 * Loading the program starts the shared engine over, which is why tests can count on cycle 1 for
 * their first scan. Two coordinators wired to the same engine would disturb each other's run.
 */
function wired(options?: CoordinatorOptions, plc: ScanEngine = engine) {
  const coordinator = new IoCoordinator(plc, options)
  coordinator.loadProgram(program)
  coordinator.addInputBinding({ ref: ref('X', 0), read: () => pressed })
  for (const index of [8, 9]) {
    const write = (value: unknown, { cycle, scanMs }: { cycle: number; scanMs: number }) =>
      written.push(`Y${index}=${value} in scan ${cycle} of ${scanMs} ms`)
    coordinator.addOutputBinding({ ref: ref('Y', index), write })
  }
  return coordinator
}

beforeEach(() => {
  pressed = true
  written = []
})

/** The same PLC, its devices carried one by one. */
const plain: ScanEngine = {
  dialect: 'fx',
  // There is no batchStep here, which sends the coordinator's step down its other road: setDevice
  // for each input, scanRuntime, then getDevice for each output.
  loadProgram: (loaded) => engine.loadProgram(loaded),
  scan: (ms) => engine.scan(ms),
  scanRuntime: (ms) => engine.scanRuntime(ms),
  setDevice: (device, value) => engine.setDevice(device, value),
  getDevice: (device) => engine.getDevice(device),
}
const roads: [name: string, plc: ScanEngine, scan: 'step' | 'stepWithTrace'][] = [
  ['at once', engine, 'step'],
  ['one by one', plain, 'step'],
  ['with a trace', engine, 'stepWithTrace'],
]
describe.each(roads)('terminals carried %s', (_, plc, scan) => {
  test('tell what changed since the first scan', () => {
    const coordinator = wired({}, plc)
    // Y8 is on already, yet no change is told: without emitInitialOutputs the first scan only
    // fills the memory that later scans are compared with.
    expect(coordinator[scan]()).toMatchObject({
      scan: { cycle: 1, stepTransitions: [] },
      inputs: { X0: true },
      outputs: { Y8: true, Y9: false },
      outputChanges: [],
    })
    coordinator[scan](20)
    pressed = false
    expect(coordinator[scan]()).toMatchObject({
      inputs: { X0: false },
      outputs: { Y8: false, Y9: false },
      outputChanges: [{ ref: 'Y8', before: true, after: false }],
    })
    // The full list of writes also shows that Y9 stayed off: after scans of 10 and 20 ms the timer
    // has not yet switched it on, and in scan 3 the input is gone.
    expect(written).toEqual(['Y8=false in scan 3 of 10 ms'])
  })
})

test('a traced scan brings how the power flowed', () => {
  expect(wired().stepWithTrace().traceResult).toMatchObject({ rungStates: { r1: true, r2: false } })
})

test('outputs of the first scan are told when asked for, and again after a load', () => {
  const coordinator = wired({ emitInitialOutputs: true })
  const first = [
    { ref: 'Y8', before: undefined, after: true },
    { ref: 'Y9', before: undefined, after: false },
  ]
  expect(coordinator.step().outputChanges).toEqual(first)
  expect(coordinator.step().outputChanges).toEqual([])
  // Loading clears the remembered outputs, so before is undefined again and the same two reports
  // return.
  coordinator.loadProgram(program)
  expect(coordinator.step().outputChanges).toEqual(first)
})

test('without terminals the PLC scans all the same', () => {
  const coordinator = wired()
  coordinator.clearInputBindings()
  coordinator.clearOutputBindings()
  expect(coordinator.step()).toEqual({
    scan: { cycle: 1, stepTransitions: [] },
    inputs: {},
    outputs: {},
    outputChanges: [],
  })
})

test('a power cycle starts the program anew, and a refused program leaves the PLC empty', () => {
  const coordinator = wired()
  // Five scans of 10 ms with X0 held are enough for the 30 ms timer, so Y9 is on before the power
  // goes.
  for (let scan = 0; scan < 5; scan++) coordinator.step()
  expect(engine.getDevice(ref('Y', 9))).toBe(true)
  engine.powerCycle()
  expect(engine.getDevice(ref('Y', 9))).toBe(false)
  expect(coordinator.step()).toMatchObject({ scan: { cycle: 1 }, outputs: { Y8: true, Y9: false } })

  // A deep copy, because the other tests load the same program object.
  const refused = structuredClone(program)
  refused.rungs![0]!.actions[0]!.type = 'teleport'
  expect(() => coordinator.loadProgram(refused)).toThrow('teleport')
  engine.powerCycle()
  // X0 is still pressed and written before the scan. Y8 staying off shows that the earlier program
  // is no longer there to follow it.
  expect(coordinator.step().outputs).toEqual({ Y8: false, Y9: false })
})

describe('the scheduler', () => {
  test('runs what is due up to its cap and keeps the rest', () => {
    const scheduler = new ScanScheduler(wired(), 10, { maxCatchUpTicks: 4 })
    // With 10 ms scans and a cap of 4, the 95 ms are worked off over several calls: 40 ms leaves
    // 55, another 40 leaves 15, one scan leaves 5, and 5 ms is too short for a scan. The zeros add
    // no time, so what runs then comes from the backlog. The last call has no cycles, hence
    // undefined.
    const told = [95, 0, 0, 0].map((elapsed) => {
      const { executedTicks, pendingMs, cycles } = scheduler.advanceBy(elapsed)
      return [executedTicks, pendingMs, cycles.at(-1)?.scan.cycle]
    })
    expect(told).toEqual([
      [4, 55, 4],
      [4, 15, 8],
      [1, 5, 9],
      [0, 5, undefined],
    ])
    scheduler.setTickMs(30)
    scheduler.step()
    // A step by hand runs one scan of the new 30 ms period and leaves the 5 ms backlog alone. The
    // timer has been given far more than 30 ms by now and still reads 30, as it stops at its
    // preset.
    expect([scheduler.getPendingMs(), engine.getRuntimeSnapshot().timers[0]]).toEqual([5, { elapsedMs: 30 }])
  })

  test('a failing scan keeps its time', () => {
    let scans = 0
    const step = () => {
      if (++scans === 3) throw new Error('坏了')
      return wired().step()
    }
    const scheduler = new ScanScheduler({ step, stepWithTrace: wired().stepWithTrace })
    expect(() => scheduler.advanceBy(45)).toThrow('坏了')
    // Two scans used 20 of the 45 ms. The third threw before its 10 ms were taken off, so 25 ms
    // remain for a later call.
    expect(scheduler.getPendingMs()).toBe(25)
  })

  const refused: [what: string, call: (scheduler: ScanScheduler) => unknown, message: string][] = [
    ['no period', (scheduler) => scheduler.setTickMs(0), 'tickMs 必须是 > 0 的有限数值，当前是 0'],
    ['an unknown period', () => new ScanScheduler(wired(), Number.NaN), 'tickMs 必须是 > 0 的有限数值，当前是 NaN'],
    [
      'half a scan',
      () => new ScanScheduler(wired(), 10, { maxCatchUpTicks: 0.5 }),
      'maxCatchUpTicks 必须是 >= 1 的整数，当前是 0.5',
    ],
    ['time that runs back', (scheduler) => scheduler.advanceBy(-1), 'elapsedMs 必须是 >= 0 的有限数值，当前是 -1'],
  ]
  test.each(refused)('refuses %s', (_, call, message) => {
    const scheduler = new ScanScheduler(wired())
    expect(() => call(scheduler)).toThrow(message)
    // A refused period or time must leave the scheduler as it was, at its default of 10 ms with
    // nothing pending. The calls that build a scheduler of their own don't touch this one.
    expect([scheduler.getTickMs(), scheduler.getPendingMs()]).toEqual([10, 0])
  })
})
