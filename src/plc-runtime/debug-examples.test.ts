import { expect, test } from 'vitest'
import { engineProgramDialect, engineProgramToDocument, toEngineProgram } from '#plc/engine-program.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import type { PlcKernelWasm } from './plc-kernel-wasm.ts'
import { DebugRun } from './testing/debug-run.ts'
import { testKernel } from './testing/kernel.ts'

const SCAN_MS = 10
const refOf = (key: string) => {
  const [, area, index] = /^([A-Z]+)(\d+)$/.exec(key)!
  return [area!, Number(index)] as const
}

/** What the panel shows of each device, beside what the other kernel says. */
function expectSameDevices({ lists }: DebugRun, kernel: PlcKernelWasm) {
  const { simXDevices, simYDevices, simMDevices, simTDevices, simCDevices, simDDevices } = lists
  const { simExtraBitGroups, simExtraWordGroups } = lists
  const groups = [...simExtraBitGroups, ...simExtraWordGroups].flatMap(({ devices }) => [...devices])
  const rows = [simXDevices, simYDevices, simMDevices, simTDevices, simCDevices, simDDevices, groups].flat()
  const shown = rows.map((row) => [row.key, 'value' in row ? row.value : row.numValue])
  expect(shown).toEqual(rows.map(({ key }) => [key, kernel.getDevice(...refOf(key))]))
  expect(shown.length).toBeGreaterThan(0)
}

test('every example is debugged: start, steps, run, force, release, watch, stop', async () => {
  const kernel = await testKernel()
  for (const { data, name } of builtInExampleItems) {
    const document = engineProgramToDocument(data)
    const run = new DebugRun(document)
    const { simulation } = run
    await simulation.toggleSimulate()
    expect([name, simulation.simMode]).toEqual([name, 'paused'])
    kernel.init(engineProgramDialect(data))
    kernel.loadProgram(toEngineProgram(document))

    const expectSame = (scans: number) => {
      for (let scan = 1; scan < scans; scan++) kernel.scan(SCAN_MS)
      const { cycle, rungStates, outputBranchStates, logicTraces, runtimeSnapshot } = kernel.scan(SCAN_MS)
      const { simCycle, snapshot } = simulation
      expect([name, simCycle, snapshot!.runtimeSnapshot]).toEqual([name, cycle, runtimeSnapshot])
      expect(run.drawn.at(-1)).toMatchObject({ rungStates, outputBranchStates, logicTraces })
      expectSameDevices(run, kernel)
    }

    simulation.stepSim()
    expectSame(1)
    for (const { key } of run.lists.simXDevices) {
      const row = () => run.lists.simXDevices.find((device) => device.key === key)!
      simulation.toggleForceDevice(row())
      kernel.setForcedDevice(...refOf(key), true)
      expectSame(1)
      expect(row()).toMatchObject({ value: true, forced: true })

      simulation.runSim()
      for (const elapsed of [33, 33, 34]) simulation.advance(elapsed)
      expectSame(10)
      simulation.pauseSim()

      simulation.toggleForceDevice(row())
      kernel.releaseForcedDevice(...refOf(key))
      expectSame(1)
      expect(row()).toMatchObject({ value: false, forced: false })
    }
    await simulation.toggleSimulate()
    expect([simulation.simMode, simulation.snapshot, run.lists.simXDevices]).toEqual(['off', undefined, []])
  }
})
