/*
 * Checks simulation sessions on a real kernel: which frames they keep, how forced and watched
 * devices show up, how untraced scans count, and which dialect a program runs in. All tests but
 * the last share one kernel and build a session of their own on it. They rely on a new session
 * starting that kernel afresh, since they expect cycles and timers to count from the beginning.
 */
import { expect, test, vi } from 'vitest'
import type { PlcEngineProgram } from '#plc/types.ts'
import { PlcKernelWasm } from './plc-kernel-wasm.ts'
import { createPlcKernelSession, PlcSimulationSession } from './simulation-session.ts'
import { testKernel } from './testing/kernel.ts'

const ref = (area: string, index: number) => ({ area, index })
const program: PlcEngineProgram = {
  version: '1.0',
  metadata: { name: '', description: '' },
  scanDefaultMs: 10,
  rungs: [
    {
      id: 'r1',
      title: '',
      condition: { id: 'c1', type: 'contact', op: 'NO', ref: ref('X', 3) },
      actions: [
        { id: 'a1', type: 'ton', timer: ref('T', 0), presetMs: 1000 },
        { id: 'a2', type: 'inc', target: ref('D', 0) },
      ],
    },
  ],
}
const kernel = await testKernel()

test('a new session shows nothing but the devices', () => {
  expect(new PlcSimulationSession(kernel, program).getSnapshot()).toMatchObject({
    dialect: 'fx',
    forcedValues: {},
    runtimeSnapshot: { timers: {}, counters: {} },
    sequenceSnapshot: { knownSteps: [], transitions: [] },
    watchedValues: {},
    stateSnapshot: { X: {} },
  })
})

test('frames are kept up to the limit', () => {
  const session = new PlcSimulationSession(kernel, program)
  expect(session.getLatestFrame()).toBeUndefined()
  for (let scan = 0; scan < 150; scan++) session.step()
  // Reads the session's inner list by name, so renaming `_history` breaks this test without a type
  // error.
  const kept = () => Reflect.get(session, '_history').map(({ historyIndex }: { historyIndex: number }) => historyIndex)
  // Of the frames 0 to 149 the newest 100 stay, so the oldest kept is 50.
  expect([kept().length, kept()[0], session.getLatestFrame()?.historyIndex]).toEqual([100, 50, 149])
  session.clearHistory()
  // Clearing restarts the frame index at 0 but not the kernel's cycle: after 150 scans, the second
  // step here is cycle 152.
  expect([session.step().historyIndex, session.step().result.cycle]).toEqual([0, 152])
  // Even a limit of 0 keeps the newest frame: of the two steps after clearing, index 1 remains.
  session.setHistoryLimit(0)
  session.clearHistory()
  session.step()
  session.step()
  expect(kept()).toEqual([1])
})

test('what is forced is held and told until it is let go', () => {
  const session = new PlcSimulationSession(kernel, program)
  session.setWatchRefs([ref('D', 0)])
  session.setForcedDevice(ref('X', 3), true)
  // Deleting from the returned object must not release the device; the next step still reports X3
  // as forced.
  delete session.getForcedSnapshot().X3
  expect(session.step().snapshot).toMatchObject({ forcedValues: { X3: true }, watchedValues: { D0: 1 } })
  // With X3 let go the rung no longer counts up, so D0 stays at 1.
  session.releaseForcedDevice(ref('X', 3))
  expect(session.step().snapshot).toMatchObject({
    forcedValues: {},
    watchedValues: { D0: 1 },
    stateSnapshot: { X: {} },
  })
})

test('scans that nobody sees count all the same', () => {
  const session = new PlcSimulationSession(kernel, program)
  session.setDevice(ref('X', 3), true)
  session.stepRuntime()
  expect(session.stepRuntime(40)).toEqual({ cycle: 2, stepTransitions: [] })
  expect(session.getLatestFrame()).toBeUndefined()
  // The first scan only starts the timer; the second adds its 40 ms. The traced step then brings
  // it to 80, yet its frame has index 0, because the earlier scans left none.
  expect(session.getSnapshot().runtimeSnapshot.timers).toEqual({ 0: { elapsedMs: 40 } })
  expect(session.step(40)).toMatchObject({
    historyIndex: 0,
    scanMs: 40,
    snapshot: { runtimeSnapshot: { timers: { 0: { elapsedMs: 80 } } } },
  })
})

/**
 * Only the exact spelling counts: `inovanceH` isn't known and falls back to `fx`, as a missing
 * dialect does.
 */
const dialects: [named: string | undefined, run: string][] = [
  ['siemens', 'siemens'],
  ['inovance-h', 'inovance-h'],
  ['inovanceH', 'fx'],
  [undefined, 'fx'],
]
test.each(dialects)('a program of dialect %s runs as %s', async (dialect, run) => {
  const init = vi.spyOn(PlcKernelWasm.prototype, 'init')
  const session = await createPlcKernelSession({ ...program, rungs: [], dialect } as PlcEngineProgram)
  // The spread puts every `init` call into the comparison, so both number and order matter: first
  // `fx`, then the program's own dialect.
  expect([session.dialect, ...init.mock.calls]).toEqual([run, ['fx'], [run]])
  // Otherwise the calls of this case would still be on the spy in the next one.
  init.mockRestore()
})
