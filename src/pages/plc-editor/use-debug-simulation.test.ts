/*
 * Runs an example program through `useDebugSimulation` on a fake clock: start, force an input,
 * pause, run again, and stop the scope. It checks that cycles follow the time that has passed, and
 * that no interval outlives a pause or the scope.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { engineProgramToDocument } from '#plc/engine-program.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { platform } from '#plc-runtime/kernel-platform.ts'
import { useDebugSimulation } from './use-debug-simulation.ts'

beforeEach(() => {
  platform.log = () => {}
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('the run follows the clock while the page runs it', async () => {
  const document = engineProgramToDocument(builtInExampleItems[0]!.data)
  // Takes the place of a component: it owns the effect that holds the interval, and can stop it.
  const scope = effectScope()
  const nothing = () => {}
  const { simulation, lists } = scope.run(() =>
    useDebugSimulation({
      document: () => document,
      wasmPath: 'static/app/wasm/plc_kernel.wasm',
      onSimulationState: nothing,
      onSimulationClear: nothing,
      onEnterSim: nothing,
      onExitSim: nothing,
    }),
  )!
  expect(lists.value.simXDevices).toEqual([])
  await simulation.toggleSimulate()
  expect(lists.value.simXDevices).toHaveLength(1)

  simulation.runSim()
  // The effect starts its interval when Vue flushes, not at once. Without this wait the first 33
  // ms would pass with no timer.
  await nextTick()
  const cycles = [33, 33, 33, 33].map((ms) => {
    vi.advanceTimersByTime(ms)
    return simulation.simCycle
  })
  // These counts fit 10 ms a cycle with the rest carried over: 33, 66, 99 and 132 ms give 3, 6, 9
  // and 13.
  expect(cycles).toEqual([3, 6, 9, 13])
  simulation.toggleForceDevice(lists.value.simXDevices[0]!)
  vi.advanceTimersByTime(33)
  expect(lists.value.simXDevices[0]).toMatchObject({ value: true, forced: true })

  simulation.pauseSim()
  await nextTick()
  vi.advanceTimersByTime(5000)
  // The tick after forcing made it 165 ms, hence 16; the five seconds of the pause add nothing.
  expect([simulation.simCycle, vi.getTimerCount()]).toEqual([16, 0])
  simulation.runSim()
  await nextTick()
  // Stopped while running, so it is the scope's end that has to clear the interval.
  scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
