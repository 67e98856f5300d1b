/*
 * Each test builds a small ladder program, hands it to `watchLists`, fills the returned function
 * with a made-up snapshot and compares the rows. The program decides which bits, timers, counters
 * and words get a row, while the snapshot supplies values, labels, forced marks and the pulse
 * outputs. Helpers keep the programs short and share one id counter, so that pin-input branches
 * can point at a particular action. The last table checks the titles of word areas alone.
 */
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { Dialect, LadderAction, LadderLogicNode, LadderOutputBranch, PlcProgramDocument } from '#plc/types.ts'
import type { SessionSnapshot } from './simulation-session.ts'
import { type WatchLists, watchLists, wordAreaLabel } from './watch-lists.ts'

let ids = 0
const contact = (ref: string): LadderLogicNode => ({ id: `c${++ids}`, type: 'contact', op: 'no', ref })
const action = (fields: Omit<LadderAction, 'id'>): LadderAction => ({ id: `a${++ids}`, ...fields })
const device = (ref: string) => ({ kind: 'device' as const, ref })
/**
 * A nibble is four bits, so `X20` with a count of 1 covers X20 to X23 in octal, which are the flat
 * numbers 16 to 19.
 */
const bitGroup = (ref: string, nibbleCount: number) => ({ kind: 'bitGroup' as const, ref, nibbleCount })
const coil = (target: string) => action({ type: 'coil', op: 'out', target })

/**
 * Puts the nodes in a series in a single rung `r1`; an empty node list still gives a rung with a
 * condition.
 */
function program(
  dialect: Dialect,
  nodes: LadderLogicNode[],
  actions: LadderAction[],
  outputBranches?: LadderOutputBranch[],
): PlcProgramDocument {
  const condition: LadderLogicNode = { id: 'series', type: 'series', children: nodes }
  const rungs = [{ id: 'r1', title: '一', condition, actions, outputBranches }]
  return { ...createEmptyPlcDocument(dialect), rungs }
}

/**
 * The `fx` here also stays in the Siemens tests: `watchLists` takes the dialect from the document
 * and doesn't read the snapshot's.
 */
const snapshot = (fields: Partial<SessionSnapshot>): SessionSnapshot => ({
  dialect: 'fx',
  forcedValues: {},
  stateSnapshot: {},
  runtimeSnapshot: {},
  sequenceSnapshot: { knownSteps: [], activeSteps: [], initSteps: [], endSteps: [], transitions: [] },
  watchedValues: {},
  ...fields,
})
/**
 * Joining the keys in list order makes a test fail on a wrong order as well as on a missing or
 * surplus row.
 */
const keys = (devices: readonly { key: string }[]) => devices.map(({ key }) => key).join(' ')

/**
 * Devices sit in every place that has to be searched: nested parallel nodes, both sides of a
 * compare, presets, ranges, and the condition and actions of an output branch. D100 occurs twice
 * but may give only one row.
 */
const fx = program(
  'fx',
  [
    contact('X10'),
    contact('T200'),
    contact('C3'),
    { id: 'p', type: 'parallel', children: [contact('X2'), contact('M5')] },
    { id: 'cmp', type: 'compare', op: 'ge', left: bitGroup('X20', 1), right: device('D100') },
  ],
  [
    action({ type: 'mov', source: device('D7'), target: bitGroup('Y0', 1) }),
    action({ type: 'sft', start: 'M20', input: 'X0', length: 3 }),
    action({ type: 'ton', timer: 'T0', preset: { kind: 'const', value: 5 } }),
    action({ type: 'ctu', counter: 'C200', preset: device('D100') }),
  ],
  [{ id: 'b1', extraCondition: contact('S4'), actions: [coil('Y10')] }],
)

test('the lists name what an FX program uses', () => {
  // State is keyed by flat number, so X10 in octal is entry 8. D101 has a value but isn't named by
  // the program, so it must not show up.
  const lists = watchLists(fx)(
    snapshot({
      stateSnapshot: { X: { 8: true }, T: { 200: true } },
      runtimeSnapshot: { timers: { 200: { elapsedMs: 1234 }, 0: { elapsedMs: 499 } }, counters: { 3: { count: 2 } } },
      watchedValues: { D100: -4, D101: -1 },
      forcedValues: { X8: true },
    }),
  )
  // Inputs come sorted by flat number, though the program names X10 first; X0 is there only as the
  // shift's input.
  expect(keys(lists.simXDevices)).toBe('X0 X2 X8 X16 X17 X18 X19')
  expect(lists.simXDevices[2]).toEqual({ key: 'X8', displayKey: 'X010', value: true, forced: true })
  // Y0 to Y3 come from the one-nibble group, and Y8 is the branch's coil Y10 in octal.
  expect(keys(lists.simYDevices)).toBe('Y0 Y1 Y2 Y3 Y8')
  expect(keys(lists.simMDevices)).toBe('M5 M20 M21 M22')
  // Labels count whole time units: T200 runs in 10 ms steps, so 1234 ms give 123, and T0 in 100 ms
  // steps, so 499 ms give 4 and not 5.
  expect(lists.simTDevices).toEqual([
    { key: 'T0', value: false, forced: false, label: '4' },
    { key: 'T200', value: true, forced: false, label: '123' },
  ])
  // The snapshot has no count for C200, so its row has no label, which differs from a count of 0.
  expect(lists.simCDevices).toEqual([
    { key: 'C3', value: false, forced: false, label: '2' },
    { key: 'C200', value: false, forced: false },
  ])
  // Words aren't sorted by number: D100 stands before D7, as in the program. D7 has no reported
  // value and reads 0.
  expect(lists.simDDevices).toEqual([
    { key: 'D100', numValue: -4, forced: false, bits: undefined, autoExpand: false },
    { key: 'D7', numValue: 0, forced: false, bits: undefined, autoExpand: false },
  ])
  expect(lists.simExtraBitGroups).toMatchObject([{ key: 'S', title: '状态继电器 S', devices: [{ key: 'S4' }] }])
  expect([lists.simInputLabel, lists.simOutputLabel, lists.simWordLabel]).toEqual(['X', 'Y', 'D'])
})

test('the lists of a Siemens program read its inputs and outputs, and spread the words over them', () => {
  // I11 and Q2 are flat numbers, eight bits to a byte: 11 = 1 * 8 + 3 is I1.3. The states are
  // still keyed X and Y, as the snapshot has them in every dialect.
  const lists = watchLists(
    program(
      'siemens',
      [contact('I11'), contact('SM0'), contact('T37')],
      [
        action({ type: 'coilRange', op: 'set', start: 'Q2', length: 3 }),
        action({ type: 'mov', source: device('VW10'), target: 'QW0' }),
        action({ type: 'mov', source: device('MB4'), target: 'VB0' }),
        action({ type: 'ton', timer: 'T37' }),
      ],
    ),
  )(
    snapshot({
      stateSnapshot: { X: { 11: true }, Y: { 3: true }, M: { 32: true } },
      runtimeSnapshot: {
        timers: { 37: { elapsedMs: 1234 } },
        pulses: {
          PLS1: {
            output: 'Q0.1',
            mode: 'PWM',
            active: true,
            done: false,
            count: 5,
            total: 5,
            target: 0,
            frequency: 0,
            period: 10,
            pulseWidth: 5,
            level: true,
          },
        },
      },
    }),
  )
  expect(lists.simXDevices).toEqual([{ key: 'I11', displayKey: 'I1.3', value: true, forced: false }])
  // Only the coil range gives output rows; QW0 appears as a word and doesn't add its sixteen bits
  // here.
  expect(lists.simYDevices.map(({ displayKey, value }) => [displayKey, value])).toEqual([
    ['Q0.2', false],
    ['Q0.3', true],
    ['Q0.4', false],
  ])
  expect(lists.simTDevices[0]?.label).toBe('12')
  expect(keys(lists.simDDevices)).toBe('VW10')
  // The program doesn't name PLS1: pulse rows come from the snapshot alone.
  expect(lists.simPulseDevices).toMatchObject([{ key: 'PLS1', output: 'Q0.1', mode: 'PWM', pulseWidth: 5 }])
  // S is also an extra area of this dialect, but without devices its group is dropped.
  expect(lists.simExtraBitGroups.map(({ title }) => title)).toEqual(['特殊存储器 SM'])
  const words = lists.simExtraWordGroups
  // Groups follow the order of the dialect's word areas, not the program, which names QW0 first
  // and VB0 last.
  expect(words.map(({ title, devices }) => [title, keys(devices)])).toEqual([
    ['数据字节 VB（当前值）', 'VB0'],
    ['输出字 QW（当前值）', 'QW0'],
    ['标志字节 MB（当前值）', 'MB4'],
  ])
  const on = (group: WatchLists['simExtraWordGroups'][0] | undefined) =>
    group?.devices[0]?.bits?.filter((bit) => bit.on).map(({ label }) => label)
  // VB has no bits to spread. Output state 3 lights Q0.3 in QW0, and marker state 32 = 4 * 8 + 0
  // lights M4.0 in MB4.
  expect(words.map(on)).toEqual([undefined, ['Q0.3'], ['M4.0']])
  expect(words.map(({ devices }) => devices[0]?.autoExpand)).toEqual([false, true, false])
})

test('everything that an instruction writes is listed, and 32 bits are one value', () => {
  const constant = { kind: 'const' as const, value: 1 }
  // CMP names one bit but writes three. The MOV target lacks its `kind`, hence the cast, and must
  // still count as a bit group.
  const lists = watchLists(
    program(
      'fx',
      [],
      [
        action({ type: 'cmp', left: constant, right: constant, target: 'M10' }),
        action({ type: 'mov', source: constant, target: { ref: 'Y6', nibbleCount: 1 } as never }),
        action({ type: 'add', fxDouble: true, left: device('D0'), right: constant, target: 'D2' }),
        action({ type: 'mul', left: constant, right: constant, target: 'D10' }),
        action({ type: 'div', left: constant, right: constant, target: 'D20' }),
      ],
    ),
  )(snapshot({ watchedValues: { D0: -31072, D1: 1, D2: -1, D3: -1, D20: 7, D21: 2 } }))
  expect(keys(lists.simMDevices)).toBe('M10 M11 M12')
  expect(lists.simYDevices.map(({ displayKey }) => displayKey)).toEqual(['Y006', 'Y007', 'Y010', 'Y011'])
  // D0 and D1 make one value: 1 * 65536 + 34464 = 100000, where 34464 is -31072 read as an
  // unsigned half. D11 gets no row of its own beside D10, while DIV's quotient and remainder are
  // two separate values, D20 and D21.
  expect(lists.simDDevices.map(({ key, numValue }) => `${key}=${numValue}`)).toEqual([
    'D0=100000',
    'D2=-1',
    'D10=0',
    'D20=7',
    'D21=2',
  ])
})

test('output branches are named after what they drive', () => {
  // Kept in a variable because a branch below has to refer to its id.
  const counter = action({ type: 'ctud', counter: 'C0' })
  const feeds = (actionId: string, pin: string) => ({
    kind: 'pinInput' as const,
    target: { actionId, pin },
    actions: [],
  })
  // The cases in turn: untidy text, a coil behind another action, no action, a step, a timer, an
  // action that gives no name, a pin of a known action and a pin of an unknown one.
  const driven: Omit<LadderOutputBranch, 'id'>[] = [
    { actions: [coil('y0 ')] },
    { actions: [action({ type: 'inc', target: 'D0' }), coil('Y0')] },
    { actions: [] },
    { actions: [action({ type: 'step', current: 'M1', next: 'M2' })] },
    { actions: [action({ type: 'tonr', timer: 'T1' })] },
    { actions: [action({ type: 'mov', target: 'D0' })] },
    feeds(counter.id, 'R'),
    feeds('gone', 'CD'),
  ]
  const branches = driven.map((branch, index) => ({ id: `b${index}`, ...branch }))
  // No snapshot is passed: the rung tree depends on the program only.
  const [tree] = watchLists(program('fx', [], [counter], branches))(undefined).simRungTreeList
  expect([tree?.id, tree?.title, tree?.branches[1]?.id]).toEqual(['r1', '一', 'b1'])
  // A repeated title gets `#2`, a branch without a name takes its position counted from 1, and a
  // pin whose action isn't found shows the raw id.
  expect(tree?.branches.map(({ title }) => title)).toEqual([
    'Y000 分支',
    'Y000 分支 #2',
    '分支 3',
    'M1->M2 分支',
    'T1 分支',
    '分支 6',
    'C0.R',
    'gone.CD',
  ])
  const latch = action({ type: 'sr', bit: 'M10' })
  const [latched] = watchLists(program('siemens', [], [latch], [{ id: 'b', ...feeds(latch.id, 'R') }]))(
    undefined,
  ).simRungTreeList
  // The bit is shown the Siemens way: M10 is 1 * 8 + 2, so M1.2.
  expect(latched?.branches[0]?.title).toBe('M1.2.R')
})

// One row for each way through the function: a whole register area, a two-letter memory with a
// width, the memory whose name carries its own space, and an unknown area that stays as it is.
test.each([
  ['D', '数据寄存器 D（当前值）'],
  ['SMD', '特殊双字 SMD（当前值）'],
  ['SB', 'S 字节 SB（当前值）'],
  ['Z', 'Z（当前值）'],
])('the words of %s are titled %s', (area, title) => expect(wordAreaLabel(area)).toBe(title))
