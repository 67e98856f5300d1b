/*
 * Runs a contactor circuit with some wires swapped through two separate judges and compares both
 * answers. Each case replaces wires of one reference list by their text. The static checker then
 * names the lines it calls wrong, while the same wiring is put on a test bench, where the breaker
 * is operated before the button and the motor's state is read last. Both results are needed, since
 * a motor can run on wiring that still counts as wrong.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { WiringChecker } from './wiring-checker.ts'

/** A contactor for 380 V and a voltmeter, each behind fuses of its own, which hang before those of the motor. */
const DEVICES = {
  QF: 'Air3PSwitchSprite',
  FU1: 'Fuse3PSprite',
  FU2: 'Fuse2PSprite',
  FU3: 'Fuse2PSprite',
  KM: 'AcContactorSprite',
  SB: 'ComplexSwitchGreenSprite',
  M: 'ThreePhaseMotorSprite',
  PV: 'VoltmeterSprite',
}
/**
 * Each string is two terminals split by one space, and doubles as the key in `changes`, so its
 * spelling has to match there exactly.
 */
const WIRES = [
  ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 FU1.1', 'QF.4 FU1.3', 'QF.6 FU1.5'],
  ...['FU1.2 KM.1/L1', 'FU1.4 KM.3/L2', 'FU1.6 KM.5/L3', 'KM.2/T1 M.U', 'KM.4/T2 M.V', 'KM.6/T3 M.W', 'E M.PE'],
  ...['QF.2 FU2.1', 'QF.4 FU2.3', 'FU2.2 SB.23/NO', 'SB.24/NO KM.A1', 'KM.A2 FU2.4'],
  ...['QF.2 FU3.1', 'QF.4 FU3.3', 'FU3.2 PV.1', 'FU3.4 PV.2'],
]

/** Names the wires that the checker calls wrong where each of these stands in place of another. */
function findWrong(changes: Readonly<Record<string, string>>) {
  // A key that matches no wire is ignored silently, which leaves the reference wiring in place.
  const wires = WIRES.map((wire) => changes[wire] ?? wire)
  const bench = testPanel(DEVICES)
  const joined = (wire: string) => {
    const [start = '', end = ''] = wire.split(' ').map((terminal) => bench.pin(terminal).id)
    return { start, end }
  }
  // The wire's text serves as its id, so the reported `lineId` values can be compared directly
  // with the strings in the cases.
  const children = wires.map((id) => ({ id, data: { meta: { type: 'Line' }, ...joined(id) } }))
  const scene = JSON.stringify({ name: 'frame', children })
  // The reference stays the unchanged `WIRES`; only the scene carries the swaps.
  const { details } = WiringChecker(scene, bench.panel.circuit, WIRES.map(joined), {})!
  bench.wire(...wires.flatMap((wire) => wire.split(' '))).tap('QF')
  bench.press('SB').wait(100)
  return { wrong: details.flatMap(({ type, lineId }) => (type === 'wrong' ? lineId : [])), motor: bench.state('M') }
}

// In the last case L1 passes FU1.5 and FU1.6 to M.W and L3 reaches M.U, so two phases are
// exchanged and the motor reverses.
test.for<[what: string, changes: Record<string, string>, wrong: string[], motor: string]>([
  ['a coil on two other phases', { 'QF.2 FU2.1': 'QF.4 FU2.1', 'QF.4 FU2.3': 'QF.6 FU2.3' }, [], 'forward'],
  ['a coil with one end on another phase', { 'QF.4 FU2.3': 'QF.6 FU2.3' }, [], 'forward'],
  ['a coil with both ends on one phase', { 'QF.4 FU2.3': 'QF.2 FU2.3' }, ['QF.2 FU2.3'], 'stop'],
  [
    'a coil behind the fuses of the motor too',
    { 'QF.2 FU2.1': 'FU1.2 FU2.1', 'QF.4 FU2.3': 'FU1.4 FU2.3' },
    [],
    'forward',
  ],
  [
    'the button in the other line of a coil between two phases',
    { 'FU2.2 SB.23/NO': 'FU2.2 KM.A1', 'SB.24/NO KM.A1': 'SB.24/NO FU2.4', 'KM.A2 FU2.4': 'KM.A2 SB.23/NO' },
    [],
    'forward',
  ],
  ['a coil past its fuse', { 'KM.A2 FU2.4': 'KM.A2 QF.4' }, ['KM.A2 QF.4'], 'forward'],
  ['a coil before the breaker', { 'QF.4 FU2.3': 'QF.3 FU2.3' }, ['QF.3 FU2.3'], 'forward'],
  ['a voltmeter on another phase than it is to measure', { 'QF.4 FU3.3': 'QF.6 FU3.3' }, ['QF.6 FU3.3'], 'forward'],
  [
    'the supply in turn, before a voltmeter that is to measure two of its phases',
    { 'L1 QF.1': 'L2 QF.1', 'L2 QF.3': 'L3 QF.3', 'L3 QF.5': 'L1 QF.5' },
    ['L2 QF.1', 'L3 QF.3', 'L1 QF.5'],
    'forward',
  ],
  ['a voltmeter the other way round', { 'FU3.2 PV.1': 'FU3.2 PV.2', 'FU3.4 PV.2': 'FU3.4 PV.1' }, [], 'forward'],
  [
    'phases that leave the fuses as they came',
    {
      'QF.2 FU1.1': 'QF.2 FU1.5',
      'QF.6 FU1.5': 'QF.6 FU1.1',
      'FU1.2 KM.1/L1': 'FU1.6 KM.1/L1',
      'FU1.6 KM.5/L3': 'FU1.2 KM.5/L3',
    },
    [],
    'forward',
  ],
  [
    'phases that leave the fuses crossed',
    { 'QF.2 FU1.1': 'QF.2 FU1.5', 'QF.6 FU1.5': 'QF.6 FU1.1' },
    ['QF.2 FU1.5', 'QF.6 FU1.1'],
    'reverse',
  ],
])('%s', ([, changes, wrong, motor]) => {
  // The order within `wrong` counts too, as `toEqual` compares arrays by position.
  expect(findWrong(changes)).toEqual({ wrong, motor })
})
