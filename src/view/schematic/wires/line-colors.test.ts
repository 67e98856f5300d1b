import { expect, test } from 'vitest'
import type { PowerKind } from '#catalogue/symbols/record.ts'
import { POWER_COLORS } from '#view/schematic/model/powers.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { RIGHT_CIRCUITS } from '#view/schematic/testing/right-circuits.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { LinePowers } from './line-colors.ts'

function powersOf(sheet: TestSheet) {
  const lines = [...sheet.lineManager.getAll()]
  const powers = new LinePowers(Object.assign(sheet, { lineManager: { getAll: () => lines, get: byId(lines) } }))
  return { lines, powers }
}

/** The wires on which current is shown, each from where it comes to where it goes. */
function flows(sheet: TestSheet): string[] {
  const { lines, powers } = powersOf(sheet)
  return lines.flatMap((line) => {
    const ends = [line.startPinId, line.endPinId].map((pin) => pin.replace(/^(L|N)\.1$/, '$1'))
    const flow = powers.flowOf(line)
    return flow === 0 ? [] : (flow > 0 ? ends : ends.reverse()).join(' > ')
  })
}

const byId = <Item extends { id: string }>(items: readonly Item[]) => {
  const map = new Map(items.map((item) => [item.id, item]))
  return (id: string) => map.get(id)
}

const HOLD: Parts = { SB1: 'button_nc', SB2: 'button_no', 'KM1 hold': 'contact_no', KM1: 'coil', HL1: 'lamp' }
const HOLD_WIRES = `L - SB1.1
  SB1.2 - SB2.1 - KM1 hold.1
  SB2.2 - KM1.1
  KM1 hold.2 - SB2.2
  KM1.2 - N
  HL1.2 - N`

const cases: [string, Parts, string, (sheet: TestSheet) => void, string[]][] = [
  ['nothing is switched on', HOLD, HOLD_WIRES, () => {}, []],
  [
    'a button is pressed, and its contactor holds beside it',
    HOLD,
    HOLD_WIRES,
    (sheet) => sheet.press('SB2'),
    ['L > SB1.1', 'SB1.2 > SB2.1', 'SB2.1 > KM1 hold.1', 'SB2.2 > KM1.1', 'KM1 hold.2 > SB2.2', 'KM1.2 > N'],
  ],
  [
    'of two buttons the open one carries none',
    { SB1: 'button_no', SB2: 'button_no', KM1: 'coil' },
    'L - SB1.1 - SB2.1\nSB1.2 - KM1.1\nSB2.2 - KM1.1\nKM1.2 - N',
    (sheet) => sheet.press('SB1'),
    ['L > SB1.1', 'SB1.2 > KM1.1', 'KM1.2 > N'],
  ],
  [
    'a voltmeter and an earth',
    { HL1: 'lamp', PV1: 'voltmeter', M1: 'motor_3phase' },
    'L - HL1.1 - PV1.1\nHL1.2 - N\nPV1.2 - N\nPE - M1.4',
    () => {},
    ['L > HL1.1', 'HL1.2 > N'],
  ],
  [
    'lamps in a row',
    { HL1: 'lamp', HL2: 'lamp' },
    'L - HL1.1\nHL2.1 - HL1.2\nHL2.2 - N',
    () => {},
    ['L > HL1.1', 'HL1.2 > HL2.1', 'HL2.2 > N'],
  ],
  [
    'a lamp beside which a switch is closed',
    { HL1: 'lamp', HL2: 'lamp', SB1: 'button_nc' },
    'L - HL1.1 - SB1.1\nHL1.2 - SB1.2 - HL2.1\nHL2.2 - N',
    () => {},
    ['L > HL1.1', 'HL1.1 > SB1.1', 'SB1.2 > HL2.1', 'HL2.2 > N'],
  ],
  [
    'a diode that quenches a coil',
    { BR1: 'rectifier_bridge', KM1: 'coil', VD1: 'diode' },
    'L - BR1.1\nBR1.2 - N\nBR1.3 - KM1.1\nKM1.2 - BR1.4\nVD1.2 - KM1.1\nVD1.1 - KM1.2',
    () => {},
    ['L > BR1.1', 'BR1.2 > N', 'BR1.3 > KM1.1', 'KM1.2 > BR1.4'],
  ],
  [
    'power supplies in a row, of which only the last feeds a lamp',
    { G1: 'switching_power_supply', G2: 'switching_power_supply', HL1: 'lamp' },
    'L - G1.1 - G2.1\nG1.2 - N\nG2.2 - N\nG1.4 - G2.3\nG2.4 - HL1.1\nHL1.2 - G2.3',
    () => {},
    ['L > G1.1', 'G1.1 > G2.1', 'G1.2 > N', 'G2.2 > N', 'G2.4 > HL1.1', 'HL1.2 > G2.3'],
  ],
  [
    'a lamp between two power supplies with a common minus',
    { G1: 'switching_power_supply', G2: 'switching_power_supply', HL1: 'lamp' },
    'L - G1.1 - G2.1\nG1.2 - N\nG2.2 - N\nG1.3 - G2.3\nG1.4 - HL1.1\nHL1.2 - G2.3',
    () => {},
    ['L > G1.1', 'G1.1 > G2.1', 'G1.2 > N', 'G2.2 > N', 'G2.3 > G1.3', 'G1.4 > HL1.1', 'HL1.2 > G2.3'],
  ],
  [
    'transformers in a row, without a meter',
    { TA1: 'current_transformer', TA2: 'current_transformer', HL1: 'lamp' },
    'L1 - TA1.1\nTA1.2 - TA2.1\nTA2.2 - HL1.1\nHL1.2 - N\nTA1.4 - TA2.3',
    () => {},
    ['L1.1 > TA1.1', 'TA1.2 > TA2.1', 'TA2.2 > HL1.1', 'HL1.2 > N'],
  ],
  [
    'two sources that a wire joins, and a short circuit',
    { HL1: 'lamp' },
    'L - L b\nL1 - N b\nHL1.1 - L\nHL1.2 - N',
    () => {},
    ['L > HL1.1', 'HL1.2 > N'],
  ],
]
for (const [name, parts, wires, work, flowing] of cases)
  test(`current: ${name}`, () => {
    const sheet = new TestSheet(buildScene(parts, wires))
    work(sheet)
    expect(flows(sheet)).toEqual(flowing)
  })

test('a star-delta motor: its star point carries current as long as it stands, the meter beside it with the motor only', () => {
  const sheet = new TestSheet(RIGHT_CIRCUITS['a metered star-delta starter']!())
  const WIRES = [1, 2, 3].flatMap((pole) => [
    `KM1 main.${pole + 3} > M1.${pole}`,
    `M1.${pole + 3} > KM3 main.${pole}`,
    `KM2 main.${pole + 3} > M1.${pole + 3}`,
    `TA${pole}.3 > PJ.${3 * pole - 2}`,
    `TA${pole}.1 > PJ.${3 * pole - 1}`,
  ])
  const seen = () => {
    const flowing = flows(sheet).join('\n')
    return WIRES.filter((wire) => flowing.includes(wire))
  }
  const wires = (...kinds: number[]) => WIRES.filter((_, i) => kinds.includes(i % 5))
  sheet.press('QF')
  expect(seen()).toEqual([])
  sheet.tap('SB2')
  expect(seen()).toEqual(wires(0, 1, 3))
  sheet.elapse('KT1')
  expect(seen()).toEqual(wires(0, 2, 3))
})

test('the current of a motor is shown on both sides of the current relay in its line', () => {
  const parts: Parts = { KA1: 'coil', M1: 'motor_3phase' }
  const sheet = new TestSheet(buildScene(parts, 'L1 - KA1.1\nKA1.2 - M1.1\nL2 - M1.2\nL3 - M1.3'))
  expect(flows(sheet)).toEqual(['L1.1 > KA1.1', 'KA1.2 > M1.1', 'L2.1 > M1.2', 'L3.1 > M1.3'])
})

test('the other contactor of a reversing starter stands still', () => {
  const sheet = new TestSheet(CIRCUITS.reversing())
  sheet.press('QF1')
  sheet.tap('SB2')
  expect(flows(sheet).filter((wire) => /KM2 (main|hold)/.test(wire))).toEqual([])
})

/** The wires of this colour. */
function drawnAs(kind: PowerKind, sheet: TestSheet): string[] {
  const { lines, powers } = powersOf(sheet)
  return lines
    .filter((line) => powers.colourOf(line) === POWER_COLORS[kind])
    .map(({ startPinId, endPinId }) => `${startPinId} - ${endPinId}`)
}

test.for<[what: string, sheet: () => SceneJson, earth: string[], others: Partial<Record<PowerKind, string[]>>]>([
  [
    'an ammeter behind an earthed transformer',
    () =>
      buildScene(
        { QF: 'circuit_breaker_1p', TA: 'current_transformer', PA: 'ammeter', HL1: 'lamp' },
        'L1 - QF.1\nQF.2 - TA.1\nTA.2 - HL1.1\nHL1.2 - N\nTA.3 - PA.1\nPA.2 - TA.4\nPA.2 - PE',
      ),
    ['PA.2 - PE.1'],
    { TA_L1: ['TA.3 - PA.1', 'PA.2 - TA.4'] },
  ],
  [
    'three transformers on one earth',
    RIGHT_CIRCUITS['a metered star-delta starter']!,
    ['TA1.4 - PE a.1', 'TA2.4 - PE a.1', 'TA3.4 - PE a.1', 'PE.1 - M1.7'],
    { TA_L2: ['PJ.4 - TA2.3', 'PJ.6 - TA2.4'] },
  ],
  [
    'an earthed control transformer',
    RIGHT_CIRCUITS['an earthed control transformer']!,
    ['PE.1 - M1.4', 'M1.4 - TC1.4'],
    { N: ['TC1.4 - KM1.2', 'KM1.2 - HL1.2', 'HL1.2 - HA1.2', 'HA1.2 - PV1.2'] },
  ],
  [
    'earth that goes through a switch, and on to two cases',
    () =>
      buildScene(
        { QF: 'circuit_breaker_1p', M1: 'motor_3phase', M2: 'motor_3phase', M3: 'motor_3phase' },
        'PE - QF.1 - M1.4\nM1.4 - M2.4\nQF.2 - M3.4',
      ),
    ['PE.1 - QF.1', 'QF.1 - M1.4', 'M1.4 - M2.4'],
    {},
  ],
])('only earth conductors look like such, switched off or on: %s', ([, scene, earth, others]) => {
  const sheet = new TestSheet(scene())
  expect(drawnAs('PE', sheet)).toEqual(earth)
  sheet.press('QF')
  expect(drawnAs('PE', sheet)).toEqual(earth)
  for (const [kind, wires] of Object.entries(others)) expect(drawnAs(kind as PowerKind, sheet)).toEqual(wires)
})
