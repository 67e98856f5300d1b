/*
 * Solves small circuits, each given as a map of parts and a text of wires, and compares what their
 * lamps, coils, motors and converters do with tables of expected results. buildScene turns a
 * description into a scene, which goes into a TestSheet that answers for single parts, or straight
 * into simulateScene where passes, iterations or conflicts matter. In the wires a name with a dot
 * and a number is a pin, and names that aren't in the map, such as L1, N or PE, are supply
 * conductors. Tests that loop over 'solver' and 'sheet' demand the same outcome from both
 * evaluators.
 */
import { expect, test } from 'vitest'
import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { isInConflict } from './live-circuit.ts'
import { simulateScene, simulateSchema } from './simulate.ts'

/**
 * Names no evaluator, so TestSheet uses its default. Tests that must hold for both build their
 * sheets themselves.
 */
const solve = (parts: Parts, wires: string) => new TestSheet(buildScene(parts, wires))

// A load needs two different conductors. 'L1 b' is a second source of the same phase, so nothing
// lies between it and L1, and PE is no return for L1. Between L and L1 the simple loads work but
// the rectifier bridge doesn't.
test('what feeds a load between two conductors', () => {
  const cases: [string, string, (SymbolType | 'none')[]][] = [
    ['L1', 'N', ['coil', 'lamp', 'bell', 'voltmeter', 'rectifier_bridge']],
    ['L1', 'L2', ['coil', 'lamp', 'bell', 'voltmeter', 'rectifier_bridge']],
    ['L', 'L1', ['coil', 'lamp', 'bell', 'voltmeter']],
    ['L1', 'L1 b', []],
    ['N', 'N b', []],
    ['L1', 'PE', []],
  ]
  for (const [a, b, works] of cases) {
    const kinds = ['coil', 'lamp', 'bell', 'voltmeter', 'rectifier_bridge'] as const
    // Each kind is solved alone, so one load can't disturb another. The filter keeps the order of
    // kinds, and toEqual compares order, so the expected lists must follow it.
    const on = kinds.filter((kind) => solve({ X1: kind }, `${a} - X1.1\n${b} - X1.2`).isOn('X1'))
    expect(on, `${a} and ${b}`).toEqual(works)
  }
})

test('lamps in series', () => {
  const lamps: Parts = { HL1: 'lamp', HL2: 'lamp', HL3: 'lamp' }
  // Gives the burning lamps in the fixed order HL1, HL2, HL3, separated by spaces, and an empty
  // string when none burns.
  const lit = (more: Parts, wires: string) => {
    const sheet = solve({ ...lamps, ...more }, wires)
    return ['HL1', 'HL2', 'HL3'].filter((name) => sheet.isOn(name)).join(' ')
  }
  // In the bridged case the coil KM1 isn't wired, so its nc contact stays closed and puts both
  // ends of HL1 on L. HL1 has no voltage, and HL2 burns alone between L and N. The two diode cases
  // differ only in direction: current passes from pin 1 to pin 2.
  const cases: [string, Parts, string, string][] = [
    ['three in a chain', {}, 'L - HL1.1\nHL1.2 - HL2.1\nHL2.2 - HL3.1\nHL3.2 - N', 'HL1 HL2 HL3'],
    [
      'two side by side behind an open switch while a third is lit',
      { SA1: 'spst_switch' },
      'L - SA1.1\nSA1.2 - HL1.1 - HL2.1\nHL1.2 - N - HL2.2\nL - HL3.1\nHL3.2 - N',
      'HL3',
    ],
    [
      'one that a closed contact bridges',
      { 'KM1 nc': 'contact_nc', KM1: 'coil' },
      'L - HL1.1 - KM1 nc.1\nHL1.2 - KM1 nc.2 - HL2.1\nHL2.2 - N',
      'HL2',
    ],
    [
      'two behind a meter',
      { PJ1: 'single_phase_meter' },
      'L - PJ1.1\nN - PJ1.3\nPJ1.2 - HL1.1\nHL1.2 - HL2.1\nHL2.2 - PJ1.4',
      'HL1 HL2',
    ],
    [
      'with a meter between them',
      { PJ1: 'single_phase_meter' },
      'L - HL1.1\nHL1.2 - PJ1.1\nPJ1.2 - HL2.1\nHL2.2 - N',
      'HL1 HL2',
    ],
    ['with a diode between them', { VD1: 'diode' }, 'L - HL1.1\nHL1.2 - VD1.1\nVD1.2 - HL2.1\nHL2.2 - N', 'HL1 HL2'],
    ['with a diode the wrong way round', { VD1: 'diode' }, 'L - HL1.1\nHL1.2 - VD1.2\nVD1.1 - HL2.1\nHL2.2 - N', ''],
  ]
  for (const [name, more, wires, names] of cases) expect(lit(more, wires), name).toBe(names)
})

test('which meetings of powers raise the alarm', () => {
  // Yields one entry for each pin in conflict, not one for each short, so a single wire between L1
  // and L2 already gives two. The order counts in the comparison: pins of the parts come before
  // those of the supplies.
  const conflicts = (parts: Parts, wires: string) =>
    simulateScene(buildScene(parts, wires)).powerConflicts.map(({ pinId }) => pinId)
  // A diode spreads power one way. With VD1 bridged, L2 passes VD2 and meets L1 on the net of
  // VD1.1, VD1.2, VD2.2 and L1.1. L1 can't go back through VD2, so VD2.1 and L2.1 stay out of the
  // list.
  const cases: [string, Parts, string, string[]][] = [
    ['a short by a wire', {}, 'L1 - L2', ['L1.1', 'L2.1']],
    ['through a resistor', { R1: 'resistor' }, 'L1 - R1.1\nR1.2 - N', []],
    [
      'a short behind a meter',
      { PJ1: 'single_phase_meter' },
      'L - PJ1.1\nN - PJ1.3\nPJ1.2 - PJ1.4',
      ['PJ1.1', 'PJ1.2', 'PJ1.3', 'PJ1.4', 'L.1', 'N.1'],
    ],
    [
      'two supplies that meet behind diodes',
      { VD1: 'diode', VD2: 'diode' },
      'L1 - VD1.1\nL2 - VD2.1\nVD1.2 - VD2.2',
      [],
    ],
    [
      'the same, with one diode bridged',
      { VD1: 'diode', VD2: 'diode' },
      'L1 - VD1.1 - VD1.2\nL2 - VD2.1\nVD1.2 - VD2.2',
      ['VD1.1', 'VD1.2', 'VD2.2', 'L1.1'],
    ],
    [
      'a meter circuit that is earthed',
      { TA1: 'current_transformer', HL1: 'lamp' },
      'L1 - TA1.1\nTA1.2 - HL1.1\nHL1.2 - N\nTA1.3 - PE',
      [],
    ],
  ]
  for (const [name, parts, wires, pins] of cases) expect(conflicts(parts, wires), name).toEqual(pins)
})

test('one end of a secondary may be earthed', () => {
  // Coil, lamp and bell lie side by side across the secondary, pins 3 and 4 of TC1. The earth
  // terminal of the motor hangs on PE in every case, so a wrong spread of power through the earth
  // would show up there.
  const secondary = 'L1 - TC1.1\nL2 - TC1.2\nTC1.3 - KM1.1 - HL1.1 - HA1.1\nTC1.4 - KM1.2 - HL1.2 - HA1.2\nPE - M1.4'
  const parts: Parts = { TC1: 'single_phase_transformer', KM1: 'coil', HL1: 'lamp', HA1: 'bell', M1: 'motor_3phase' }
  const rectifier: Parts = { BR1: 'rectifier_bridge', KA1: 'coil' }
  const behind = 'BR1.1 - TC1.3\nBR1.2 - TC1.4\nBR1.3 - KA1.1\nBR1.4 - KA1.2'
  // isRight means that no pin is in conflict and the loads work. One earthed end merely fixes the
  // potential of the secondary. With PE on TC1.4 and 'PE b' on TC1.3, both ends lie on earth and
  // the winding is shorted, though the two earth symbols share no wire.
  const cases: [string, Parts, string, isRight: boolean][] = [
    ['the lower one', {}, 'PE - TC1.4', true],
    ['the upper one, twice', {}, 'PE - TC1.3\nPE b - HL1.1', true],
    [
      'another one than that of a second transformer, on the same wire',
      { TC2: 'single_phase_transformer', KA1: 'coil' },
      'L1 - TC2.1\nL2 - TC2.2\nTC2.3 - KA1.1\nTC2.4 - KA1.2\nTC1.3 - PE - TC2.4',
      true,
    ],
    ['the lower one, beside a heater', { R1: 'resistor' }, 'PE - TC1.4 - R1.2\nTC1.3 - R1.1', true],
    ['a pole behind a rectifier', rectifier, `${behind}\nPE - BR1.4`, true],
    ['both', {}, 'PE - TC1.4\nPE b - TC1.3', false],
    ['a pole behind a rectifier, and one before it', rectifier, `${behind}\nPE - BR1.4\nPE b - TC1.4`, false],
    ['neither, but one is on the neutral', {}, 'N - TC1.4', true],
    ['neither, but the upper one is on the neutral', {}, 'N - TC1.3', true],
    ['neither, but both are on the neutral', {}, 'N - TC1.3 - TC1.4', false],
    ['one that hangs on the neutral', {}, 'PE - TC1.4 - N', false],
    ['one, while the other hangs on the neutral', {}, 'PE - TC1.4\nTC1.3 - N', false],
    ['none, but the neutral', {}, 'PE - N', false],
  ]
  for (const evaluator of ['solver', 'sheet'] as const)
    for (const [name, more, wires, isRight] of cases) {
      const sheet = new TestSheet(buildScene({ ...parts, ...more }, `${secondary}\n${wires}`), evaluator)
      const isShorted = sheet.pinManager.getAll().some(isInConflict)
      expect(isShorted, `${evaluator}: ${name}`).toBe(!isRight)
      // For a shorted circuit the conflict is all that is checked; what its loads do is left open.
      if (!isRight) continue
      // KA1 is asked about only in the cases that add it, since the common parts have no such
      // coil.
      const works = ['KM1', 'HL1', 'HA1', ...(more.KA1 ? ['KA1'] : [])].every((load) => sheet.isOn(load))
      // The motor's own result is spread into the expected one, so those fields are compared with
      // themselves. What is really tested is grounded and peFaultPowers: the motor is earthed, and
      // the secondary puts no power on its earth terminal.
      expect([works, sheet.load('M1')], name).toEqual([
        true,
        { ...sheet.load('M1'), grounded: true, peFaultPowers: [] },
      ])
    }
})

test('between supplies that are joined nowhere no current comes back; joined in one place, they stand in series', () => {
  const parts: Parts = {
    U1: 'switching_power_supply',
    U2: 'switching_power_supply',
    KA1: 'coil',
    HL1: 'lamp',
    HL2: 'lamp',
    HL3: 'lamp',
    HA1: 'bell',
    TC1: 'single_phase_transformer',
  }
  const feeds = 'L - U1.1 - U2.1\nN - U1.2 - U2.2'
  // Puts the loads side by side between a and b, with HL2 and HL3 as a series pair, so that a
  // single scene also covers a chain of lamps. TC1 hangs there too.
  const loads = (a: string, b: string) =>
    `${a} - KA1.1 - HL1.1 - HA1.1 - TC1.1 - HL2.1\n${b} - KA1.2 - HL1.2 - HA1.2 - TC1.2 - HL3.2\nHL2.2 - HL3.1`
  // The names follow the key order of parts, because the test filters those keys. TC1 is in
  // neither string: it must stay off even where the others work, as a transformer gets nothing
  // from direct current.
  const [none, all] = ['', 'KA1 HL1 HL2 HL3 HA1']
  // Pin 3 of a supply is its N pole and pin 4 its L pole. Joining U1.4 to U2.3 puts the supplies
  // in series from U1.3 to U2.4; joining those two ends as well closes the ring and shorts both.
  // The last three cases wire no loads, so for them only the conflict flag tells anything.
  const cases: [string, string, works: string, isShorted: boolean][] = [
    ['an output and the neutral of the mains', loads('U1.4', 'N'), none, false],
    ['the same with a common return', `${loads('U1.4', 'N')}\nN - U1.3`, all, false],
    ['an output and the neutral, both earthed', `${loads('U1.4', 'N')}\nPE - U1.3`, all, false],
    ['outputs of two supplies', loads('U1.4', 'U2.3'), none, false],
    ['two in series', `${loads('U2.4', 'U1.3')}\nU1.4 - U2.3`, all, false],
    ['half of two in series', `${loads('U1.4', 'U1.3')}\nU1.4 - U2.3`, all, false],
    ['both ends between two in series', `${loads('U1.4', 'U2.3')}\nU1.4 - U2.3`, none, false],
    ['two in series, earthed in their middle', `${loads('U2.4', 'U1.3')}\nU1.4 - U2.3 - PE`, all, false],
    ['two side by side', `${loads('U1.4', 'U1.3')}\nU1.4 - U2.4\nU1.3 - U2.3`, all, false],
    ['two in a ring', 'U1.4 - U2.3\nU1.3 - U2.4', none, true],
    ['a live wire on an output', 'L - U1.3', none, true],
    ['both outputs on the neutral', 'N - U1.3 - U1.4', none, true],
  ]
  for (const evaluator of ['solver', 'sheet'] as const)
    for (const [name, wires, works, isShorted] of cases) {
      const sheet = new TestSheet(buildScene(parts, `${feeds}\n${wires}`), evaluator)
      // The supplies are left out because they are on as sources in their own right; TC1 stays in,
      // so a transformer that wrongly runs would spoil the string.
      const on = Object.keys(parts).filter((part) => !part.startsWith('U') && sheet.isOn(part))
      expect([on.join(' '), sheet.pinManager.getAll().some(isInConflict)], `${evaluator}: ${name}`).toEqual([
        works,
        isShorted,
      ])
    }
})

test('what a power supply feeds gets direct current', () => {
  // The first part feeds the second. Direct current stops a transformer or another supply but not
  // a rectifier bridge, while a transformer's output suits both a transformer and a supply.
  const cases: [SymbolType, SymbolType, boolean][] = [
    ['switching_power_supply', 'single_phase_transformer', false],
    ['switching_power_supply', 'switching_power_supply', false],
    ['switching_power_supply', 'rectifier_bridge', true],
    ['single_phase_transformer', 'single_phase_transformer', true],
    ['single_phase_transformer', 'switching_power_supply', true],
  ]
  for (const [first, second, works] of cases) {
    const sheet = solve({ X1: first, X2: second }, 'L - X1.1\nN - X1.2\nX1.3 - X2.1\nX1.4 - X2.2')
    expect(sheet.isOn('X2'), `${second} behind ${first}`).toBe(works)
  }
  // The live wire also lies on X1.4, the output that gives L itself. This must not switch the
  // supply off.
  const spoilt = solve({ X1: 'switching_power_supply' }, 'L - X1.1 - X1.4\nN - X1.2')
  expect([spoilt.run(), spoilt.isOn('X1')]).toEqual([true, true])
})

test('what motors say', () => {
  // Numbers the terminals from 1 in the order of the arguments: feed('L1', 'L3') gives 'L1 - M1.1'
  // and 'L3 - M1.2'. The helper below does the same from terminal 4.
  const feed = (...phases: string[]) => phases.map((phase, i) => `${phase} - M1.${i + 1}`).join('\n')
  const below = (...phases: string[]) => phases.map((phase, i) => `${phase} - M1.${i + 4}`).join('\n')
  // Direction depends on the cyclic order of the phases, not on which comes first: L3, L1, L2
  // turns like L1, L2, L3, while exchanging two of them reverses the motor.
  const cases: [SymbolType, string, string][] = [
    ['motor_3phase', feed('L1', 'L2', 'L3'), '正转'],
    ['motor_3phase', feed('L3', 'L1', 'L2'), '正转'],
    ['motor_3phase', feed('L1', 'L3', 'L2'), '反转'],
    ['motor_3phase', feed('L1', 'L2'), '缺相'],
    ['motor_3phase', feed('L1', 'L1', 'L2'), '相序错误'],
    ['motor_3phase', feed('L', 'L', 'N'), '停机'],
    ['motor_3phase', `${feed('L1', 'L2', 'L3')}\nL1 - L2`, '相序冲突'],
    ['two_speed_motor', feed('L1', 'L2', 'L3'), '低速正转'],
    ['two_speed_motor', below('L1', 'L2', 'L3'), '低速端未短接'],
    ['two_speed_motor', `${below('L1', 'L2', 'L3')}\nM1.1 - M1.2 - M1.3`, '高速正转'],
    ['two_speed_motor', `${feed('L1')}\n${below('L2')}`, '高低速同时接入'],
    ['two_speed_motor', feed('L', 'N'), '电源类型错误'],
    ['star_delta_motor', feed('L1', 'L2', 'L3'), '停机'],
    ['star_delta_motor', `${feed('L1', 'L2', 'L3')}\nM1.4 - M1.5 - M1.6`, '星接正转'],
    // It goes over to delta, which links each terminal with the one below, without turning round.
    ['star_delta_motor', `${below('L1', 'L2', 'L3')}\nM1.1 - M1.2 - M1.3`, '星接正转'],
    ['star_delta_motor', `${below('L1', 'L2', 'L3')}\nM1.1 - M1.4\nM1.2 - M1.5\nM1.3 - M1.6`, '角接正转'],
    ['star_delta_motor', `${feed('L1', 'L3', 'L2')}\nM1.1 - M1.4\nM1.2 - M1.5\nM1.3 - M1.6`, '角接反转'],
    ['star_delta_motor', `${feed('L1', 'L2')}\nM1.4 - M1.5 - M1.6`, '缺相'],
    // The other delta, as right as the first; each winding joined to itself; and the first from sources of its own.
    ['star_delta_motor', `${feed('L1', 'L2', 'L3')}\nM1.1 - M1.6\nM1.2 - M1.4\nM1.3 - M1.5`, '角接正转'],
    ['star_delta_motor', `${feed('L1', 'L2', 'L3')}\nM1.1 - M1.5\nM1.2 - M1.6\nM1.3 - M1.4`, '停机'],
    ['star_delta_motor', `${feed('L1', 'L2', 'L3')}\nL1 b - M1.4\nL2 b - M1.5\nL3 b - M1.6`, '角接正转'],
    // Direct current brakes it.
    ['motor_3phase', 'L3 - M1.3\nM1.1 - M1.2 - VD1.1\nVD1.2 - N', '停机'],
    ['motor_3phase', 'L3 - M1.3\nM1.1 - M1.2 - N', '缺相'],
  ]
  // VD1 is part of every scene but is wired in only one case; elsewhere it hangs loose and changes
  // nothing.
  for (const [type, wires, text] of cases)
    expect(solve({ M1: type, VD1: 'diode' }, wires).motor('M1'), `${type}\n${wires}`).toBe(text)

  // The earth terminal touches a phase and PE at once. It must count as grounded and still report
  // L1 as a fault.
  const { grounded, peFaultPowers } = solve({ M1: 'motor_3phase' }, 'L1 - M1.4 - PE').load('M1')
  expect([grounded, peFaultPowers]).toEqual([true, ['L1']])
})

test('a load beside a resistor has the voltage of its sources', () => {
  const loads: SymbolType[] = ['voltmeter', 'bell', 'solenoid_valve_coil', 'lamp', 'single_phase_transformer']
  // In the second case N reaches X1.1 through the resistor, so both ends of the load are at N. In
  // the third both ends are wired to L, and the resistor carries the current to N beside the load.
  const cases: [string, boolean][] = [
    ['L - X1.1 - R1.1\nN - X1.2 - R1.2', true],
    // With the switch open only the resistor leads there.
    ['X1.1 - R1.1\nN - X1.2 - R1.2', false],
    ['L - X1.1 - R1.1 - X1.2\nN - R1.2', false],
  ]
  for (const type of loads)
    for (const [wires, works] of cases)
      expect(solve({ X1: type, R1: 'resistor' }, wires).isOn('X1'), `${type}\n${wires}`).toBe(works)
  // Two resistors in series divide the voltage, with X1.1 at their midpoint. Adding ' - X1.2'
  // extends the last wire to N, so X1 lies across R2 and works. Wired to R1.2 instead, both its
  // pins are on the midpoint and it stays off.
  const divided = 'L - R1.1\nR1.2 - R2.1 - X1.1\nR2.2 - N'
  const parts: Parts = { X1: 'voltmeter', R1: 'resistor', R2: 'resistor' }
  expect(solve(parts, `${divided} - X1.2`).isOn('X1')).toBe(true)
  expect(solve(parts, `${divided}\nR1.2 - X1.2`).isOn('X1')).toBe(false)

  // The slashes pair up one by one: L1 with M1.1, L2 with M1.2, L3 with M1.3. The heaters join the
  // three phases in a star point, which must not be taken for a meeting of phases at the motor.
  const heated = `L1/L2/L3 - M1.1/2/3\nM1.1 - R1.1\nM1.2 - R2.1\nM1.3 - R3.1\nR1.2 - R2.2 - R3.2`
  const heaters: Parts = { M1: 'motor_3phase', R1: 'resistor', R2: 'resistor', R3: 'resistor' }
  expect(solve(heaters, heated).motor('M1')).toBe('正转')
})

test('converters feed their outputs as long as their inputs are right', () => {
  // Joins the powers of the pins with commas, so a dead pin leaves an empty place: two dead pins
  // read ',' and three read ',,'.
  const outputs = (type: SymbolType, wires: string, pins: number[]) => {
    const sheet = solve({ X1: type }, wires)
    return pins.map((pin) => sheet.powers(`X1.${pin}`)).join()
  }
  const star = 'X1.2 - X1.4 - X1.6'
  // The autotransformer feeds its outputs only once 2, 4 and 6 form a star point, and not when a
  // phase lies on that point. The current transformer needs a closed primary circuit; a phase on
  // X1.1 alone gives nothing.
  const cases: [SymbolType, string, number[], string][] = [
    ['single_phase_transformer', 'L1 - X1.1\nL2 - X1.2', [3, 4], 'L,N'],
    ['switching_power_supply', 'L - X1.1\nN - X1.2', [3, 4], 'N,L'],
    ['rectifier_bridge', 'L2 - X1.1\nN - X1.2', [3, 4], 'DC_POS,DC_NEG'],
    ['single_phase_transformer', 'L - X1.1\nL1 - X1.2', [3, 4], ','],
    ['current_transformer', 'L2 - X1.1\nX1.2 - N', [3, 4], 'TA_L2,TA_L2'],
    ['current_transformer', 'L2 - X1.1', [3, 4], ','],
    ['three_phase_autotransformer', `L2 - X1.1\nL3 - X1.3\nL1 - X1.5\n${star}`, [7, 8, 9, 12], 'L2,L2,L3,L1'],
    ['three_phase_autotransformer', 'L2 - X1.1\nL3 - X1.3\nL1 - X1.5', [7, 9, 11], ',,'],
    ['three_phase_autotransformer', `L2 - X1.1 - X1.2\nL3 - X1.3\nL1 - X1.5\n${star}`, [7, 9, 11], ',,'],
  ]
  for (const [type, wires, pins, powers] of cases) expect(outputs(type, wires, pins), `${type} ${wires}`).toBe(powers)
})

/** A contactor that holds itself behind a converter. */
const heldBehind = (converter: SymbolType, input: string, output: [string, string]) =>
  buildScene(
    { X1: converter, SB1: 'button_no', 'KM1 no': 'contact_no', KM1: 'coil' },
    `${input}
     ${output[0]} - SB1.1 - KM1 no.1
     SB1.2 - KM1 no.2 - KM1.1
     KM1.2 - ${output[1]}`,
  )

test('a contactor behind a converter holds itself through every later run', () => {
  const scenes: SceneJson[] = [
    heldBehind('single_phase_transformer', 'L - X1.1\nN - X1.2', ['X1.3', 'X1.4']),
    heldBehind('rectifier_bridge', 'L - X1.1\nN - X1.2', ['X1.3', 'X1.4']),
    heldBehind('three_phase_autotransformer', 'L1 - X1.1\nL2 - X1.3\nL3 - X1.5\nX1.2 - X1.4 - X1.6', ['X1.7', 'X1.9']),
  ]
  for (const scene of scenes) {
    const sheet = new TestSheet(scene)
    sheet.tap('SB1')
    // Repeated runs must not lose the converter's output in between: one pass without it would
    // drop the coil, open its holding contact and leave nothing to pull it in again.
    for (let run = 0; run < 3; run++) sheet.run()
    expect(sheet.isOn('KM1')).toBe(true)
    // A solve that starts without known load results must first find what the converter gives,
    // which startConverters does while the contacts stand still. Otherwise KM1 would be read as
    // unfed and lose its hold.
    for (const evaluator of ['solver', 'sheet'] as const)
      expect(new TestSheet(sheet.export(), evaluator).isOn('KM1'), `opened again by the ${evaluator}`).toBe(true)
  }
})

// In settle, contacts move after the loads of a pass have been read, so a pass takes the call at
// most one relay further. Twenty relays therefore outlast the 12 passes of SETTLE_LIMIT, and
// settleCircuit must succeed in its second run, whose limit comes from secondLimit.
test('a long row of relays settles, and each calls the next', () => {
  const names = Array.from({ length: 20 }, (_, i) => `KA${i + 1}`)
  const parts: Parts = Object.fromEntries(
    names.flatMap((name) => [
      [name, 'coil'],
      [`${name} no`, 'contact_no'],
    ]),
  )
  // Because of slice(1), i counts one behind name: at i = 0 the name is KA2 and names[i] is KA1,
  // so the contact of KA1 feeds the coil of KA2. The 20 names give 19 such links.
  const row = names.slice(1).map((name, i) => `L - ${names[i]} no.1\n${names[i]} no.2 - ${name}.1\n${name}.2 - N`)
  for (const evaluator of ['solver', 'sheet'] as const) {
    const sheet = new TestSheet(
      buildScene({ SB1: 'button_no', ...parts }, `L - SB1.1\nSB1.2 - KA1.1\nKA1.2 - N\n${row.join('\n')}`),
      evaluator,
    )
    expect([sheet.press('SB1'), sheet.isOn('KA20')]).toEqual([true, true])
  }
})

test('a relay that cuts its own coil never settles', () => {
  const scene = buildScene({ KA1: 'coil', 'KA1 nc': 'contact_nc' }, 'L - KA1 nc.1\nKA1 nc.2 - KA1.1\nKA1.2 - N')
  // The second run doesn't settle either, so settleCircuit keeps the answer of the first, and
  // iterations equals SETTLE_LIMIT.
  expect(simulateScene(scene)).toMatchObject({ stable: false, iterations: 12 })
})

test('a contactor that drops out opens all its contacts before the first one closes', () => {
  const scene = buildScene(
    { SB1: 'button_no', KM1: 'coil', 'KM1 no': 'contact_no', 'KM1 nc': 'contact_nc', HL1: 'lamp', HL2: 'lamp' },
    `L - SB1.1 - KM1 no.1 - KM1 nc.1
     SB1.2 - KM1.1
     KM1 no.2 - HL1.1
     KM1 nc.2 - HL2.1
     N - KM1.2 - HL1.2 - HL2.2`,
  )
  const sheet = new TestSheet(scene)
  sheet.press('SB1')
  // The release is set on the device but must not be solved yet, so that the exported scene still
  // has the contactor pulled in and simulateScene sees it drop out.
  sheet.deviceRegistry.setManualState('switch:SB1', false)
  const lit: string[] = []
  // The passes are handed over after the solve has ended, in their order, and come from the run
  // whose answer counts.
  const { stable } = simulateScene(sheet.export(), {
    onPass: ({ loadResults }) => {
      lit.push(['HL1', 'HL2'].filter((name) => loadResults.get(name)!.lit).join())
    },
  })
  expect(stable).toBe(true)
  // A pass shows the lamps as they were before the devices answered it. Pass 1 still lights HL1
  // while the coil is found unfed; in pass 2 both contacts are open; in pass 3 the nc contact has
  // closed. An early closing would light HL2 in the second place.
  expect(lit.slice(0, 3)).toEqual(['HL1', '', 'HL2'])
})

test('a solve changes nothing that it is given, and its result is settled', () => {
  const scene = buildScene(
    { SB1: 'switch_self_lock_no', KT1: 'on_delay_time_coil' },
    'L - SB1.1\nSB1.2 - KT1.1\nKT1.2 - N',
  )
  // Devices stand in the order of the parts, so index 0 is SB1 and index 1 is KT1. The switch is
  // closed before the copy is taken, which makes the copy the exact input of the solve.
  scene.devices[0]!.state.manualState = true
  const before = structuredClone(scene)
  const result = simulateScene(scene)
  expect(scene).toEqual(before)
  expect(result.devices[1]!.state.coilEnergized).toBe(true)
  // A result is itself a valid input. Its load results are passed along because a pass counts as
  // settled only if each load repeats its last result; with them the first pass finds no change
  // and iterations stays at 1.
  const again = simulateSchema(result, { initialLoadResults: result.loadResults })
  expect(again).toMatchObject({ stable: true, iterations: 1 })
})
