/*
 * Checks how the coordinator turns requests and changeovers into passes, driving it with a
 * hand-moved clock so that deferred work happens only when a test advances time. Before each test
 * a fresh coordinator is built around a replaceable pass function, and the metrics of each
 * finished run are collected in order. The tests then compare those records, or the order of side
 * effects, with what guarded and legacy runs should produce.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ManualClock } from '#clock.ts'
import { CircuitRunCoordinator, type RunMetrics } from './coordinator.ts'

let clock: ManualClock
let pass: () => void
let records: RunMetrics[]
let runs: CircuitRunCoordinator
const onUnstable = vi.fn()

beforeEach(() => {
  clock = new ManualClock()
  pass = () => {}
  records = []
  // This mock is created once for the whole file, so its calls must be cleared or the count of one
  // test would leak into the next.
  onUnstable.mockClear()
  runs = new CircuitRunCoordinator({
    // The wrapper looks up the variable at each call, so a test can swap in its own pass after the
    // coordinator has been built.
    executePass: () => pass(),
    clock,
    onMetrics: (metrics) => records.push(metrics),
    onUnstable,
  })
})

const times = (count: number, work: () => void) => {
  for (let i = 0; i < count; i++) work()
}

test('requests from inside a run become one more pass', () => {
  let passes = 0
  pass = () => {
    // Only the first pass asks again. The tap and five relay requests make 6; the first relay
    // request sets the repeat flag and the other 4 are coalesced into it.
    if (passes++ === 0) times(5, () => runs.request({ reason: 'relay' }))
  }
  runs.request({ reason: 'tap' })
  expect(records).toMatchObject([
    {
      requestCount: 6,
      reentrantRequestCount: 5,
      coalescedRequestCount: 4,
      passCount: 2,
      stable: true,
      reasons: ['tap', 'relay'],
    },
  ])
})

test('a circuit that never comes to rest is given up and reported once', () => {
  // Each pass asks for another, so the loop ends only at the default limit of 12.
  pass = () => void runs.request()
  runs.request()
  expect(records).toMatchObject([{ passCount: 12, stable: false, terminationReason: 'max_passes' }])
  expect(onUnstable).toHaveBeenCalledTimes(1)
})

test('deferred requests each run by themselves, later', () => {
  times(2, () => runs.request({ useAsync: true }))
  expect(records).toHaveLength(0)
  // Advancing by zero is enough, because the requests were scheduled with no delay. Each has its
  // own timer and so its own record.
  clock.advance(0)
  expect(records).toHaveLength(2)
})

test('a changeover asked for during a run waits for it, and settles open before it closes', () => {
  const steps: string[] = []
  let asked = false
  pass = () => {
    steps.push('pass')
    // Without this guard every later pass would queue one more changeover and the queue would
    // never empty.
    if (asked) return
    asked = true
    runs.requestTransition({
      reason: 'switch',
      applyBreakState: () => void steps.push('break'),
      applyFinalState: () => void steps.push('make'),
    })
  }
  runs.request({ reason: 'tap' })
  expect(steps).toEqual(['pass', 'break', 'pass', 'make', 'pass'])
  // The waiting changeover is noted in the run that was under way, then gets a run of its own, so
  // its reason shows up twice.
  expect(records.map(({ reasons }) => reasons)).toEqual([['tap', 'switch'], ['switch']])
})

test('a break that never settles leaves a pass for the final state', () => {
  let made = 0
  let state = ''
  pass = () => {
    if (state === 'break') runs.request()
    else made++
  }
  const set = (to: string) => () => {
    state = to
  }
  runs.requestTransition({ applyBreakState: set('break'), applyFinalState: set('make') })
  // The break phase may use 11 of the 12 passes, which keeps one for the final state.
  expect([records[0]?.passCount, made]).toEqual([12, 1])
})

test('a pass that throws still leaves the device in its final state', () => {
  const applyFinalState = vi.fn()
  pass = () => {
    throw new Error('broken device')
  }
  expect(() => runs.requestTransition({ applyBreakState: () => {}, applyFinalState })).toThrow('broken device')
  // The break pass throws before the final state is reached, so this one call comes from the error
  // path.
  expect(applyFinalState).toHaveBeenCalledTimes(1)
  expect(records).toMatchObject([{ terminationReason: 'execution_error' }])
})

test('the older way runs a changeover as two runs, and nests only so deep', () => {
  runs.setMode('legacy')
  runs.requestTransition({ reason: 'switch', applyBreakState: () => {}, applyFinalState: () => {} })
  expect(records.map(({ reasons }) => reasons)).toEqual([['switch:break'], ['switch:make']])
  pass = () => void runs.request()
  runs.request()
  // Each pass nests another until the depth is 100; the request made there is counted but runs no
  // pass.
  expect(records.at(-1)).toMatchObject({ passCount: 100, terminationReason: 'max_legacy_depth' })
})

test('nothing runs after the end', () => {
  runs.request({ useAsync: true })
  runs.destroy()
  clock.advance(10)
  expect([runs.request(), records]).toEqual([false, []])
})
