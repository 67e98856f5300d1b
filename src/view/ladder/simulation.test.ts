/*
 * Checks what a rung's view of the power answers before, during and after a scan; the view is made
 * once and has to follow every later set.
 */
import { expect, test } from 'vitest'
import { LadderSimulationView } from './simulation.ts'

test('power is told for conditions, rungs and branches; what a scan leaves out has none', () => {
  const simulation = new LadderSimulationView()
  const power = simulation.of('r1')
  expect([simulation.isActive, simulation.rungState('r1')]).toEqual([false, null])
  const inner = { id: 'inner', result: true, children: [{ id: 'deep', result: true }] }
  simulation.set({
    rungStates: { r1: true },
    logicTraces: { root: { id: 'root', result: false, children: [inner] } },
    outputBranchStates: { r1: { b1: true } },
    timerElapsedMsByRef: { T37: 2350 },
  })
  const on = ['root', 'inner', 'deep', 'other'].map((nodeId) => power.hasPower({ kind: 'logic', nodeId }))
  expect(on).toEqual([false, true, true, false])
  expect(['b1', 'b2'].map((branchId) => power.hasPower({ kind: 'branch', branchId }))).toEqual([true, false])
  // Handed over bare, rungState would lose its object, so map gets simulation as this.
  expect(['r1', 'r2'].map(simulation.rungState, simulation)).toEqual([true, false])
  // The name is trimmed and put in capitals to find T37: 2350 / 100 is 23.5, cut to 23. T1 has no
  // time, which counts as 0.
  expect([power.elapsed(' t37', 100), power.elapsed('T1', 100)]).toEqual([23, 0])
  simulation.set(null)
  expect([power.hasPower({ kind: 'rung' }), simulation.isActive]).toEqual([false, false])
})
