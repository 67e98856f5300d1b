/*
 * Runs small ladder programs in the kernel and checks what its scans, snapshots and single devices
 * then show. A test builds a document from `contact`, `coil` and `rung`, hands it to `load`, sets
 * inputs and scans. Timers, clock bits and pulses move by the milliseconds passed to a scan, so
 * the expected numbers can be worked out by hand. All tests share one kernel, which is why each
 * begins with `init`, mostly by way of `load`.
 */
import { expect, test, vi } from 'vitest'
import { toEngineProgram } from '#plc/engine-program.ts'
import { exportPlcSource } from '#plc/export/index.ts'
import { applyPulseOutputSetup, type PulseOutputSetup } from '#plc/pulse-setup.ts'
import type { LadderAction, LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { testKernel } from './testing/kernel.ts'

const kernel = await testKernel()

const contact = (id: string, ref: string, op = 'no'): LadderLogicNode => ({ id, type: 'contact', op, ref })
const coil = (id: string, target: string, op = 'out'): LadderAction => ({ id, type: 'coil', op, target })
const rung = (id: string, condition: LadderLogicNode, ...actions: LadderAction[]): LadderRung => ({
  id,
  title: '',
  condition,
  actions,
})

function document(dialect: PlcProgramDocument['dialect'], ...rungs: LadderRung[]): PlcProgramDocument {
  return { version: 'ladder-ui-0.1', dialect, metadata: { name: '', description: '' }, scanDefaultMs: 10, rungs }
}
/**
 * `init` comes before the program, as it sets the dialect to run it in. The tests also count on it
 * to drop what the one before left: many expect inputs to be off that an earlier test switched on.
 */
function load(program: PlcProgramDocument) {
  kernel.init(program.dialect)
  kernel.loadProgram(toEngineProgram(program))
}

test('two OUT coils on one output are told, SET and RST are not', () => {
  const on = contact('c', 'X0')
  const branches = [{ id: 'b', actions: [coil('a3', 'Y10')] }]
  load(
    document(
      'fx',
      { ...rung('r1', on, coil('a1', 'Y10'), coil('a2', 'Y1', 'set')), outputBranches: branches },
      rung('r2', on, coil('a4', 'Y1'), coil('a5', 'Y1', 'rst'), coil('a6', 'M1'), coil('a7', 'M1')),
    ),
  )
  // FX numbers its outputs in octal, so Y10 has the index 8 and the key Y8. Its second coil stands
  // in a branch, which counts as well. Y1 has a SET, an OUT and a RST, but only one OUT; M1 has
  // two OUT coils but is no output. X0 is off throughout, so the finding doesn't depend on power.
  expect(kernel.scan(10).doubleCoilKeys).toEqual(['Y8'])
})

/** In scans of 250 ms. */
const specials: [dialect: PlcProgramDocument['dialect'], bit: string, what: string, scans: string][] = [
  ['fx', 'M8000', 'always on', '111111'],
  ['fx', 'M8002', 'the first scan', '100000'],
  ['fx', 'M8013', 'a clock of 1 s', '011001'],
  ['siemens', 'SM0', 'always on', '111111'],
  ['siemens', 'SM1', 'the first scan', '100000'],
  ['siemens', 'SM3', 'the first scan after power came', '100000'],
  ['siemens', 'SM5', 'a clock of 1 s', '011001'],
  ['siemens', 'SM6', 'every other scan', '101010'],
]
test.each(specials)('%s %s: %s', (dialect, bit, _, scans) => {
  load(document(dialect, rung('r', contact('c', bit))))
  // Each character is one scan, and the rung simply follows the bit. For the clock of 1 s, add up
  // the time: off at 250 ms, on at 500 and 750, off at 1000 and 1250, on again at 1500, which
  // gives 011001.
  expect(Array.from(scans, () => (kernel.scan(250).rungStates.r ? '1' : '0')).join('')).toBe(scans)
})

test('M8034 switches the outputs off, not the program', () => {
  load(
    document(
      'fx',
      rung('r1', contact('c1', 'M8000'), coil('a1', 'Y0')),
      rung('r2', contact('c2', 'X0'), coil('a2', 'M8034')),
    ),
  )
  // Gives output Y0 as seen from outside, in two ways that have to agree: the answer of the fast
  // step and the single device read after it.
  const terminal = (on: boolean) => {
    const { outputValues } = kernel.stepFast(
      [{ ref: { area: 'X', index: 0 }, value: on }],
      [{ area: 'Y', index: 0 }],
      10,
    )
    return [outputValues.Y0, kernel.getDevice('Y', 0)]
  }
  expect([terminal(false), terminal(true)]).toEqual([
    [true, true],
    [false, false],
  ])
  // The snapshot still has Y0 on: the coil's own result is kept, and M8034 only hides it from the
  // two readings above.
  expect(kernel.getStateSnapshot().Y).toEqual({ 0: true })
})

test('an FX PLC tells the time in Beijing', () => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 2, 16, 5, 9), toFake: ['Date'] })
  load(document('fx', rung('r', contact('c', 'X0'))))
  kernel.scan(10)
  const clock = Array.from({ length: 7 }, (_, index) => kernel.getDevice('D', 8013 + index))
  vi.useRealTimers()
  // From D8013 on: second, minute, hour, day, month, year in two digits, weekday. 16:05:09 UTC on
  // Saturday the 2nd is 00:05:09 on Sunday the 3rd in Beijing, so hour, day and weekday would all
  // be wrong without the shift of eight hours.
  expect(clock).toEqual([9, 5, 0, 3, 1, 27, 0])
})

test('a forced value lies over what program and inputs write', () => {
  load(document('fx', rung('r', contact('c', 'X0'), coil('a', 'Y0'))))
  kernel.setForcedDevice('X', 0, true)
  kernel.setDevice('X', 0, false)
  kernel.setForcedDevice('Y', 0, false)
  expect(kernel.scan(10).rungStates).toEqual({ r: true })
  expect(kernel.getStateSnapshot()).toMatchObject({ X: { 0: true }, Y: {} })
  kernel.releaseForcedDevice('Y', 0)
  // No scan lies between the release and this reading, so the coil's value must have been kept
  // beneath the forced one. In the same way X0 falls back to the false that was set while it was
  // forced, and the rung goes off.
  expect(kernel.getDevice('Y', 0)).toBe(true)
  kernel.clearForcedDevices()
  expect(kernel.scan(10).rungStates).toEqual({ r: false })
})

test.each([
  ['fx', true],
  ['siemens', false],
] as const)('%s: a switch that is closed as the program starts makes an edge: %s', (dialect, makesEdge) => {
  const input = dialect === 'fx' ? 'X' : 'I'
  // The edge is taken in two ways, by a rising contact for M0 and by an edge of the power flow for
  // M1; both have to treat the first scan alike.
  const rise: LadderLogicNode = { id: 'p', type: 'rlo', op: 'rise' }
  const power: LadderLogicNode = { id: 's', type: 'series', children: [contact('c1', `${input}0`), rise] }
  const rungs = [rung('r1', contact('c2', `${input}0`, 'rising'), coil('a1', 'M0', 'set'))]
  load(document(dialect, ...rungs, rung('r2', power, coil('a2', 'M1', 'set'))))
  const press = (on: boolean) => {
    kernel.setDevice(input, 0, on)
    kernel.scan(10)
    return [0, 1].map((index) => kernel.getDevice('M', index))
  }
  // SET holds a bit once its edge has come, so the release changes nothing. The third press shows
  // that Siemens leaves out only the edge at the start: after a release the same switch sets both
  // bits.
  expect([press(true), press(false), press(true)]).toEqual([
    [makesEdge, makesEdge],
    [makesEdge, makesEdge],
    [true, true],
  ])
})

test('a power cut leaves an FX PLC what its battery keeps, and a Siemens PLC nothing', () => {
  const k = (value: number) => ({ kind: 'const', value }) as const
  const count = (counter: string): LadderAction => ({ id: counter, type: 'ctu', counter, preset: k(9) })
  const time = (timer: string): LadderAction => ({ id: timer, type: 'ton', timer, preset: k(9) })
  const devices = ['M499', 'M500', 'S499', 'S500', 'D199', 'D200', 'R0', 'Y0']
  const move = (target: string): LadderAction => ({ id: target, type: 'mov', source: k(7), target })
  const bits = ['M499', 'M500', 'S499', 'S500', 'Y0'].map((target) => coil(target, target, 'set'))
  const actions = [
    ...bits,
    move('D199'),
    move('D200'),
    move('R0'),
    count('C99'),
    count('C100'),
    time('T0'),
    time('T250'),
  ]
  const program = document('fx', rung('r', contact('c', 'X0'), ...actions))
  load(program)
  kernel.setDevice('X', 0, true)
  kernel.scan(10)
  // The scan before started the timers at 0 and gave the counters their one edge. These 200 ms are
  // what T250 has to keep; with a preset of 9 no counter is full yet.
  kernel.scan(200)
  kernel.powerCycle('fx')
  kernel.loadProgram(toEngineProgram(program))
  // X0 is off after the cut, so this scan writes none of the devices anew: whatever is still set
  // or counted has been kept. With X0 on, D199 would be 7 again and Y0 on.
  kernel.scan(10)
  const held = devices.map((name) => kernel.getDevice(name[0]!, Number(name.slice(1))))
  expect(held).toEqual([false, true, false, true, 0, 7, 7, false])
  expect(kernel.getRuntimeSnapshot()).toMatchObject({
    timers: { 0: { elapsedMs: 0 }, 250: { elapsedMs: 200 } },
    counters: { 99: { count: 0 }, 100: { count: 1 } },
  })

  kernel.init('siemens')
  kernel.setDevice('M', 200, true)
  kernel.powerCycle('siemens')
  expect(kernel.getStateSnapshot().M).toEqual({})
})

test('watched words come with their sign, real numbers as such', () => {
  const fields = { dataType: 'real', left: { kind: 'const', value: 0.1 }, right: { kind: 'const', value: 0 } } as const
  load(document('siemens', rung('r', contact('c', 'SM0'), { id: 'a', type: 'add', ...fields, target: 'VD20' })))
  const refs = ['VW10', 'VB10', 'VD20', 'VD24'].map((text) => ({
    area: text.slice(0, 2),
    index: Number(text.slice(2)),
  }))
  kernel.setWatchRefs(refs)
  kernel.setDevice('VW', 10, -2)
  kernel.setDevice('VD', 24, -70_000)
  // VB10 is the high byte of VW10: -2 is FFFE in hexadecimal, so the byte is 255, and bytes have
  // no sign. A 32-bit real can't hold 0.1 exactly and would read 0.10000000149 as a double, but
  // the value has to come back as plain 0.1.
  expect(kernel.scan(10).watchedValues).toEqual({ VW10: -2, VB10: 255, VD20: 0.1, VD24: -70_000 })
  kernel.setWatchRefs([])
  expect(kernel.scan(10).watchedValues).toEqual({})
})

test('an output branch leaves a parallel group where its ways have met', () => {
  const ways: LadderLogicNode = { id: 'p', type: 'parallel', children: [contact('w1', 'X0'), contact('w2', 'X1')] }
  const condition: LadderLogicNode = { id: 's', type: 'series', children: [ways, contact('c', 'X2')] }
  const outputBranches = [
    { id: 'b1', junctionNodeId: 'w1', extraCondition: contact('e', 'X3', 'nc'), actions: [coil('a2', 'Y1')] },
    { id: 'b2', parentBranchId: 'b1', junctionNodeId: 'e', actions: [coil('a3', 'Y2')] },
  ]
  load(document('fx', { ...rung('r', condition, coil('a1', 'Y0')), outputBranches }))
  // With only X1 on, w1 itself is open, but the group conducts through w2, and b1 takes its power
  // behind the whole group although it names w1. Its own contact e is closed because X3 is off,
  // and b2 goes on from there. X2 is off, so the rung's main line stays dead.
  kernel.setDevice('X', 1, true)
  const result = kernel.scan(10)
  expect(result).toMatchObject({ rungStates: { r: false }, outputBranchStates: { r: { b1: true, b2: true } } })
  expect(result.logicTraces.s).toMatchObject({ result: false, children: [{ id: 'p', result: true }, { id: 'c' }] })
  expect(result.logicTraces.e).toMatchObject({ result: true })
})

test('a branch rung starts at either end of its node', () => {
  const condition: LadderLogicNode = { id: 's', type: 'series', children: [contact('c1', 'X0'), contact('c2', 'X1')] }
  const from = (side: 'left' | 'right', target: string): LadderRung => ({
    ...rung(side, contact(`${side} c`, 'X2'), coil(`${side} a`, target)),
    branchFrom: { rungId: 'r', nodeId: 'c2', side },
  })
  load(document('fx', rung('r', condition, coil('a', 'Y0')), from('left', 'Y1'), from('right', 'Y2')))
  // The inputs add up from row to row. X2 alone gives the branches no power; with X0 it reaches
  // the left end of c2 and lights Y1; with X1 it gets past c2 and lights Y0 and Y2 too.
  for (const [input, lit] of [
    [2, {}],
    [0, { 1: true }],
    [1, { 0: true, 1: true, 2: true }],
  ] as const) {
    kernel.setDevice('X', input, true)
    kernel.scan(10)
    expect(kernel.getStateSnapshot().Y).toEqual(lit)
  }
})

test('a side input that nothing is wired to is open', () => {
  const counter: LadderAction = { id: 'ctu', type: 'ctu', counter: 'C0', preset: { kind: 'const', value: 1 } }
  const side: LadderOutputBranch = { id: 'b', kind: 'pinInput', target: { actionId: 'ctu', pin: 'R' }, actions: [] }
  load(document('siemens', { ...rung('r', contact('c', 'SM0'), counter), outputBranches: [side] }))
  // Were the unwired R taken as closed, it would hold the counter at 0 instead of letting it count
  // the edge from SM0.
  expect(kernel.scan(10).runtimeSnapshot.counters).toEqual({ 0: { count: 1 } })
})

test('a real constant equals the double word that it was written to', () => {
  const tenth = { kind: 'const', value: 0.1 } as const
  const equal: LadderLogicNode = {
    id: 'c',
    type: 'compare',
    op: 'eq',
    left: { kind: 'device', ref: 'VD0' },
    right: tenth,
  }
  const add: LadderAction = { id: 'a', type: 'add', dataType: 'real', left: tenth, right: { kind: 'const', value: 0 } }
  // 0.1 rounded to the 32 bits of VD0 differs from 0.1 as a double, so the two are equal only if
  // the constant is brought to the same precision before they are compared.
  load(document('siemens', rung('r1', contact('on', 'SM0'), { ...add, target: 'VD0' }), rung('r2', equal)))
  expect(kernel.scan(10).rungStates).toMatchObject({ r2: true })
})

test('a copy of a real number is compared as one', () => {
  const k = (value: number) => ({ kind: 'const', value }) as const
  const at = (ref: string) => ({ kind: 'device', ref }) as const
  const add = { id: 'a', type: 'add', dataType: 'real', left: k(7.5), right: k(0), target: 'VD0' } as const
  const copy = { id: 'm', type: 'mov', dataType: 'dword', source: at('VD0'), target: 'VD4' } as const
  const above: LadderLogicNode = { id: 'c', type: 'compare', op: 'gt', left: at('VD4'), right: k(10) }
  load(document('siemens', rung('r1', contact('on', 'SM0'), add, copy), rung('r2', above)))
  // The bits of 7.5 read as a whole number are 1089470464, far above 10. The rung stays off only
  // if VD4 counts as real, although the copy itself says nothing but `dword`.
  expect(kernel.scan(10).rungStates).toMatchObject({ r2: false })
  // Also before it is made: 0.0 doesn't reach a half, though a whole number would be compared with 0.
  const further = { ...copy, id: 'm2', source: at('VD4'), target: 'VD8' } as const
  const half: LadderLogicNode = { ...above, op: 'ge', left: at('VD8'), right: k(0.5) }
  // I0 is off, so none of the actions run, and they stand in reverse of the way from VD0 by VD4 to
  // VD8. That VD8 is real must thus follow from the program as a whole, not from the order of its
  // actions or a value already copied.
  load(document('siemens', rung('r1', contact('never', 'I0'), further, copy, add), rung('r2', half)))
  expect(kernel.scan(10).rungStates).toMatchObject({ r2: false })
})

test('a whole number is compared with a real one by its value, as the exported text converts it', () => {
  const k = (value: number) => ({ kind: 'const', value }) as const
  const at = (ref: string) => ({ kind: 'device', ref }) as const
  const add = { id: 'a', type: 'add', dataType: 'real', left: k(7.5), right: k(0), target: 'VD0' } as const
  const ten = { id: 'm', type: 'mov', dataType: 'dword', source: k(10), target: 'VD4' } as const
  const above: LadderLogicNode = { id: 'c', type: 'compare', op: 'gt', left: at('VD4'), right: at('VD0') }
  const program = document('siemens', rung('r1', contact('on', 'SM0'), add, ten), rung('r2', above, coil('o', 'Q0')))
  load(program)
  // 10 is above 7.5. Compared bit by bit, the whole 10 would lose against the 1089470464 that 7.5
  // looks like, so VD4 has to be converted first, as DTR does in the exported text.
  expect(kernel.scan(10).rungStates).toMatchObject({ r2: true })
  expect(exportPlcSource(program)).toContain('DTR VD4, AC1')
})

/** In Siemens those of 1 and 10 ms are off again before the next rung. */
test.each([
  ['siemens', 'T32', false],
  ['siemens', 'T33', false],
  ['siemens', 'T37', true],
  ['fx', 'T200', true],
] as const)('%s: the contact of %s, which resets itself by it, reaches other rungs: %s', (dialect, timer, isSeen) => {
  const ton: LadderAction = { id: 't', type: 'ton', timer, presetMs: 200 }
  load(document(dialect, rung('r1', contact('c1', timer, 'nc'), ton), rung('r2', contact('c2', timer))))
  // 50 scans of 10 ms make 500 ms, enough for the preset of 200 ms to run out, so a contact that
  // is never seen was really missed and not just too early.
  const seen = Array.from({ length: 50 }, () => kernel.scan(10).rungStates.r2)
  expect(seen.includes(true)).toBe(isSeen)
})

test('steps hand on at the end of the scan, the most urgent way first', () => {
  const step = (id: string, next: string, priority: number): LadderAction => ({
    id,
    type: 'step',
    current: 'M0',
    next,
    priority,
  })
  load(
    document(
      'fx',
      rung('r1', contact('c1', 'X0'), { id: 'a1', type: 'stepInit', target: 'M0' }),
      rung('r2', contact('c2', 'X1'), step('a2', 'M1', 5), step('a3', 'M2', 1)),
      rung('r3', contact('c3', 'M0'), coil('a4', 'Y0')),
      rung('r4', contact('c4', 'X2'), { id: 'a5', type: 'stepEnd', target: 'M2' }),
    ),
  )
  kernel.setDevice('X', 0, true)
  // M2 is known as an end step already, though its rung has no power: this list comes from the
  // program, not from what has run.
  expect(kernel.scan(10).sequenceSnapshot).toMatchObject({ initSteps: ['M0'], activeSteps: ['M0'], endSteps: ['M2'] })
  kernel.setDevice('X', 1, true)
  const moved = kernel.scan(10)
  // Both ways out of M0 have power in this scan. The lower number wins, so priority 1 leads to M2
  // although the way to M1 stands first.
  expect(moved.stepTransitions).toEqual([{ current: 'M0', next: 'M2' }])
  expect(moved.sequenceSnapshot.activeSteps).toEqual(['M2'])
  // r3 runs after the transfer in r2 and still finds M0 on, because the step changes only once all
  // rungs are done.
  expect(kernel.getDevice('Y', 0)).toBe(true)
  kernel.setDevice('X', 2, true)
  // X0 has been on all the time and must not start M0 a second time.
  expect(kernel.scan(10).sequenceSnapshot.activeSteps).toEqual([])
})

/**
 * Counts are time times frequency. 200 Hz gives 4 pulses in 20 ms, and the next 100 ms would bring
 * 20 more, but the train ends at 5. A period of 10 ms gives 2 and then 12 pulses; one of 500 µs is
 * 2000 Hz and gives 40 and then 240.
 */
const setups: [what: string, setup: PulseOutputSetup, key: string, after20ms: object, later: object][] = [
  [
    'a train on Q0.0',
    { mode: 'pto', frequency: 200, pulseCount: 5 },
    'PLS0',
    { output: 'Q0.0', mode: 'PTO', active: true, done: false, count: 4, target: 5, frequency: 200 },
    { active: false, done: true, count: 5 },
  ],
  [
    'pulse width on Q0.3',
    { mode: 'pwm', channel: 2, period: 10, pulseWidth: 4 },
    'PLS2',
    { output: 'Q0.3', mode: 'PWM', active: true, count: 2, target: 0, frequency: 100, period: 10, pulseWidth: 4 },
    { active: true, count: 12 },
  ],
  [
    'pulse width in µs',
    { mode: 'pwm', channel: 1, period: 500, pulseWidth: 499, timebaseMs: false },
    'PLS1',
    { output: 'Q0.1', count: 40, frequency: 2000 },
    { active: true, count: 240 },
  ],
]
for (const [what, setup, key, after20ms, later] of setups)
  test(`pulses: ${what}`, () => {
    const channel = setup.channel ?? 0
    const program = document('siemens', rung('r', contact('c', 'I0'), { id: 'pls', type: 'pls', channel }))
    load(applyPulseOutputSetup(program, 'r', 'pls', setup))
    expect(kernel.scan(10).runtimeSnapshot.pulses).toEqual({})
    kernel.setDevice('I', 0, true)
    // The scan that starts the channel adds no pulses, so the counts below come from the 20 ms and
    // 100 ms that follow alone.
    expect(kernel.scan(10).runtimeSnapshot.pulses[key]).toMatchObject({ active: true, count: 0 })
    expect(kernel.scan(20).runtimeSnapshot.pulses[key]).toMatchObject(after20ms)
    kernel.scan(100)
    expect(kernel.getRuntimeSnapshot().pulses[key]).toMatchObject(later)
  })

test('an output goes from one train to the next without a pause', () => {
  const train = (id: string, input: string, freq: number): LadderRung =>
    rung(id, contact(`${id} c`, input), {
      id: `${id} a`,
      type: 'plsy',
      output: 'Y0',
      freq: { kind: 'const', value: freq },
      pulses: { kind: 'const', value: 0 },
    })
  load(document('fx', train('fast', 'X1', 500), train('slow', 'X0', 100)))
  kernel.setDevice('X', 0, true)
  expect(kernel.scan(10).runtimeSnapshot.pulses.PLS0).toMatchObject({ active: true, frequency: 100 })
  kernel.setDevice('X', 0, false)
  kernel.setDevice('X', 1, true)
  // The rung of the new train runs first, and the old one loses its power later in the same scan.
  // That must not switch off the output, which belongs to the new train by then.
  expect(kernel.scan(10).runtimeSnapshot.pulses.PLS0).toMatchObject({ active: true, frequency: 500 })
})

test('clearing bit 7 of its control byte stops a channel', () => {
  load(document('siemens', rung('r', contact('c', 'I0'), { id: 'pls', type: 'pls', channel: 0 })))
  const start = (control: number) => {
    kernel.setDevice('SMB', 67, control)
    kernel.setDevice('SMW', 68, 10)
    kernel.setDevice('SMW', 70, 5)
    // The input goes off and on again, because the instruction takes over the control byte on a
    // rising edge.
    for (const on of [false, true]) {
      kernel.setDevice('I', 0, on)
      kernel.scan(10)
    }
    return kernel.getRuntimeSnapshot().pulses.PLS0
  }
  expect(start(139)).toMatchObject({ active: true })
  // 11 is 139 without the 128 of bit 7. The first train runs on through both scans of this second
  // start, 10 ms each, and so has made 2 pulses when it is stopped.
  expect(start(11)).toMatchObject({ active: false, count: 2 })
})
