/*
 * Reads ammeters, voltmeters and energy meters, and the loads beside them, in small circuits that
 * are each written as a line of text. build turns the text into a panel with the devices that it
 * names; the test looks at their states, taps switches and looks again. The wanted states are text
 * too, and serve as the pattern by which the panel is read. Each circuit is built twice, with its
 * devices placed in opposite order, and must answer the same. A drive with its motor needs a held
 * button and longer waits, so it has a test of its own.
 */
import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/**
 * The part of an end before its dot is a key of this table. A row that uses a new name needs an
 * entry here first, because build takes the lookup for granted and would pass undefined on as the
 * type. Devices of the same type need a key each, as PA, PA2 and PA3 do. Keys have to consist of
 * word characters, since the pattern in the test reads nothing else as a name.
 */
const TYPES: Readonly<Record<string, DeviceType>> = {
  PA: 'AmmeterSprite',
  PA2: 'AmmeterSprite',
  PA3: 'AmmeterSprite',
  PV: 'VoltmeterSprite',
  PJ: 'SpemSprite',
  PJ3: 'SpemDcSprite',
  PJT: 'SpemTcSprite',
  TA1: 'InstrumentTransformerSprite',
  TA2: 'InstrumentTransformerSprite',
  TA3: 'InstrumentTransformerSprite',
  G: 'SwitchPowerSprite',
  TC: 'ControlTransformerSprite',
  S1: 'SpstSwitchSprite',
  S2: 'SpstSwitchSprite',
  FR: 'Rcd1PNSprite',
  EL: 'LampSprite',
  EL2: 'LampSprite',
  EL3: 'LampSprite',
  EH: 'HeatingTubeSprite',
  EH2: 'HeatingTubeSprite',
  EH3: 'HeatingTubeSprite',
  HL: 'RedLightSprite',
  HL2: 'GreenLightSprite',
  HL3: 'BlueLightSprite',
  KM: 'AcContactorSprite',
  KM2: 'AcContactorSprite',
  KM3: 'AcContactorSprite',
  KH: 'HomeAc2NoContactorSprite',
  KA: 'IntermediateRelayDc14Sprite',
  M: 'ThreePhaseMotorSprite',
  M1: 'SinglePhaseMotorSprite',
  M6: 'AsyncMotorSprite',
  A: 'Plc3umrSprite',
  RB: 'BrakingResistorSprite',
}

/** "L PA.1, PA.2 EL.1": only the devices that it names stand on the panel, the last one first if wanted. */
function build(wiring: string, isTurned: boolean) {
  // Commas are there for the reader and split the text just as spaces do: "L PA.1, PA.2 EL.1"
  // becomes L, PA.1, PA.2, EL.1, which makes two wires. Each group between commas must therefore
  // hold exactly two ends, or the pairs behind it shift.
  const ends = wiring.split(/[, ]+/)
  // An end without a dot, such as L, N or E, is a supply and no device. The Set drops repeats and
  // keeps the order of first mention, so the example gives PA, then EL.
  const names = [...new Set(ends.filter((end) => end.includes('.')).map((end) => end.split('.')[0]!))]
  // The devices change their order while the wires keep theirs, so a result that hangs on which
  // device comes first differs between the two passes.
  if (isTurned) names.reverse()
  return testPanel(Object.fromEntries(names.map((name) => [name, TYPES[name]!]))).wire(...ends)
}

/**
 * Each secondary feeds one coil of the meter: terminals 1 and 3, 4 and 6, 7 and 9. Some rows alter
 * single wires with replace, which leaves the text unchanged when it finds no match, so the
 * wording and order of these pairs must stay in step with those rows. Exchanging S1 and S2 of TA1
 * turns PJT off, because TransformerMeter wants the current to start at the first terminal that
 * the transformer induces.
 */
const COILS = 'TA1.S1 PJT.1, TA1.S2 PJT.3, TA2.S1 PJT.4, TA2.S2 PJT.6, TA3.S1 PJT.7, TA3.S2 PJT.9'
/**
 * Each phase passes a transformer on its way to the motor and also goes to the meter at 2, 5 or 8.
 * The two must belong together: with L1 and L2 exchanged at TA1 and TA2, terminals 2 and 5 keep
 * their phases and PJT goes off. A transformer turned on one side stops the meter as well, but
 * turned on both sides it counts again. The replace at the end removes the line break, which would
 * otherwise become an end of its own and shift the pairs.
 */
const THREE_TRANSFORMERS = `L1 TA1.P1, L2 TA2.P1, L3 TA3.P1, TA1.P2 M.U, TA2.P2 M.V, TA3.P2 M.W,
  L1 PJT.2, L2 PJT.5, L3 PJT.8, N PJT.N`.replace(/\s+/g, ' ')
/**
 * M.U is left out on purpose: the row brings L1 there through S1. Until the tap the motor lacks a
 * phase and the voltmeter across S1 shows v380; after it the motor runs and the voltmeter shows
 * v0.
 */
const MOTOR = 'L2 M.V, L3 M.W'

/** What is tapped after the first look, then what is shown before and after. */
const circuits: [what: string, wiring: string, taps: string, before: string, after?: string][] = [
  ['an ammeter before a switch', 'L PA.1, PA.2 S1.L, S1.L1 EL.1, EL.2 N', 'S1', 'PA off', 'PA on'],
  ['the other way round', 'L PA.2, PA.1 S1.L, S1.L1 EL.1, EL.2 N', 'S1', 'PA off', 'PA on'],
  ['in the neutral', 'L S1.L, S1.L1 EL.1, EL.2 PA.1, PA.2 N', 'S1', 'PA off', 'PA on'],
  ['with the switch in the neutral', 'L PA.1, PA.2 EL.1, EL.2 S1.L, S1.L1 N', 'S1', 'PA off', 'PA on'],
  ['a voltmeter behind a resistor', 'L RB.1, RB.2 PV.1, PV.2 N', '', 'PV v220'],
  ['the same between phases', 'L1 RB.1, RB.2 PV.1, PV.2 L2', '', 'PV v380'],
  [
    'a PLC is no meter: a current transformer feeds none',
    'L1 TA1.P1, TA1.S1 A.L, A.N N, A.24V HL.1, HL.2 A.0V',
    '',
    'HL off',
  ],
  ['bridged by a wire', 'L PA.1, PA.2 EL.1, EL.2 N, L EL.1', '', 'PA off, EL on'],
  ['both ends on one point', 'L PA.1, L PA.2, L EL.1, EL.2 N', '', 'PA off, EL on'],
  ['between two lamps in series', 'L EL.1, EL.2 PA.1, PA.2 EL2.1, EL2.2 N', '', 'PA on'],
  [
    'two side by side',
    'L PA.1, L PA2.1, PA.2 S1.L, PA2.2 S1.L, S1.L1 EL.1, EL.2 N',
    'S1',
    'PA off, PA2 off',
    'PA on, PA2 on',
  ],
  ['two side by side in the neutral', 'L EL.1, EL.2 PA.1, EL.2 PA2.2, PA.2 N, PA2.1 N', '', 'PA on, PA2 on'],
  [
    'one beside two in a row',
    'L PA.1, L PA2.1, PA2.2 PA3.1, PA3.2 PA.2, PA.2 EL.1, EL.2 N',
    '',
    'PA on, PA2 on, PA3 on',
  ],
  ['two side by side, and a wire', 'L PA.1, PA.1 PA2.1, PA.2 PA2.2, PA.2 EL.1, EL.2 N, L EL.1', '', 'PA off, PA2 off'],
  [
    'two beside each other between two lamps',
    'L EL.1, EL.2 PA.1, EL.2 PA2.1, PA.2 EL2.1, PA2.2 EL2.1, EL2.2 N',
    '',
    'PA on, PA2 on',
  ],
  [
    'two side by side on a current transformer',
    'L TA1.P1, TA1.P2 S1.L, S1.L1 EL.1, EL.2 N, TA1.S1 PA.1, PA.2 TA1.S2, TA1.S1 PA2.1, PA2.2 TA1.S2',
    'S1',
    'PA off, PA2 off',
    'PA on, PA2 on',
  ],
  [
    'two side by side on 24 V',
    'L G.L, N G.N, G.+V1 PA.1, G.+V2 PA2.1, PA.2 HL.1, PA2.2 HL.1, HL.2 G.-V1',
    '',
    'PA on, PA2 on',
  ],
  ['an energy meter beside an ammeter', 'L PJ.1, L PA.1, PA.2 PJ.2, N PJ.3, PJ.2 EL.1, PJ.4 EL.2', '', 'PA on, PJ on'],
  ['in the neutral, which touches earth behind it', 'L EL.1, EL.2 PA.1, PA.2 N, EL.2 E', '', 'PA on'],
  ['beside the load', 'L PA.1, L EL.1, EL.2 N', '', 'PA off'],
  [
    'before heaters in star, the third phase switched',
    'L1 PA.1, PA.2 EH.1, L2 EH2.1, L3 S1.L, S1.L1 EH3.1, EH.2 EH2.2, EH2.2 EH3.2',
    'S1',
    'PA on, EH on, EH2 on, EH3 off',
    'PA on, EH on, EH2 on, EH3 on',
  ],
  ['a heater behind a lamp', 'L EL.1, EL.2 EH.1, EH.2 PA.1, PA.2 N', '', 'PA on, EL on, EH off'],
  ['a light behind a heater', 'L PA.1, PA.2 EH.1, EH.2 HL.1, HL.2 N', '', 'PA on, HL on, EH off'],
  ['a coil and a lamp', 'L PA.1, PA.2 KM.A1, KM.A2 EL.1, EL.2 N', '', 'PA on, KM down'],
  ['a lamp behind a heater', 'L EH.1, EH.2 EL.1, EL.2 N', '', 'EL on, EH off'],
  ['a coil behind a lamp', 'L EL.1, EL.2 KM.A1, KM.A2 N', '', 'EL off, KM down'],
  ['a coil before a lamp', 'L KM.A1, KM.A2 EL.1, EL.2 N', '', 'EL off, KM down'],
  ['the same on its lower A2', 'L KM.A1, KM.#11 EL.1, EL.2 N', '', 'EL off, KM down'],
  ['a coil beside a heater, both behind a lamp', 'L EL.1, EL.2 EH.1, EH.2 N, EL.2 KM.A1, KM.A2 N', '', 'EL on, KM up'],
  ['a household contactor before a lamp', 'L KH.A1, KH.A2 EL.1, EL.2 N', '', 'KH on'],
  ['the same contactor on 24 V', 'L G.L, N G.N, G.+V1 KH.A1, KH.A2 EL.1, EL.2 G.-V1', '', 'KH off'],
  ['a light before a coil in place of beside it', 'L HL.1, HL.2 KM.A1, KM.A2 N', '', 'HL on, KM up'],
  ['a light behind a coil', 'L KM.A1, KM.A2 HL.1, HL.2 N', '', 'HL on, KM up'],
  ['the same on 24 V', 'L G.L, N G.N, G.+V1 KA.14/+, KA.13/- HL.1, HL.2 G.-V1', '', 'HL on, KA off'],
  [
    'two lights in series between two phases',
    'L1 HL.1, HL.2 HL2.1, HL2.2 L2, PV.1 HL.1, PV.2 HL.2',
    '',
    'HL on, HL2 on',
  ],
  ['the same on one phase', 'L1 HL.1, HL.2 HL2.1, HL2.2 N, PV.1 HL.1, PV.2 HL.2', '', 'HL off, HL2 off, PV v110'],
  [
    'three coils, each of which gets as many volts as a transformer may give',
    'L1 KM.A1, KM.A2 KM2.A1, KM2.A2 KM3.A1, KM3.A2 L2',
    '',
    'KM up, KM2 up, KM3 up',
  ],
  ['three lights', 'L1 HL.1, HL.2 HL2.1, HL2.2 HL3.1, HL3.2 L2', '', 'HL off, HL2 off, HL3 off'],
  ['two coils in series between two phases', 'L1 KM.A1, KM.A2 KM2.A1, KM2.A2 L2', '', 'KM up, KM2 up'],
  ['two coils in series', 'L KM.A1, KM.A2 KM2.A1, KM2.A2 N', '', 'KM up, KM2 up'],
  [
    'the light in a switch before a lamp',
    'L S1.L, S1.L1 EL.1, EL.2 N, S1.L HL.1, HL.2 S1.L1',
    'S1',
    'HL on, EL off',
    'HL off, EL on',
  ],
  [
    'beside lamps in series, a coil behind a contact that closes and one that opens at the same moment',
    `L S1.L, S1.L1 KH.A1, KH.A2 N, L KM.53/NO, KM.54/NO KM.A1, KM.A2 N, S1.L1 KM2.A1, KM2.A2 N,
      L KH.1/NO, KH.2/NO KM2.61/NC, KM2.62/NC KM.A1, L EL.1, EL.2 EL2.1, EL2.2 N`.replace(/\s+/g, ' '),
    'S1',
    'KM up, KM2 up',
    'KM up, KM2 down',
  ],
  ['lamps in series that end on earth', 'L EL.1, EL.2 EL2.1, EL2.2 E', '', 'EL off, EL2 off'],
  ['a motor behind a test lamp', 'L EL.1, EL.2 S1.L, S1.L1 M1.正转, M1.N N', 'S1', 'EL off', 'EL on, M1 stop'],
  [
    'one in the common wire, one in a branch',
    'L PA.1, PA.2 EL.1, EL.2 N, PA.2 PA2.1, PA2.2 S1.L, S1.L1 EL2.1, EL2.2 N',
    'S1',
    'PA on, PA2 off',
    'PA on, PA2 on',
  ],
  ['behind a residual-current device', 'L FR.1, N FR.#1, FR.2 PA.1, PA.2 EL.1, EL.2 FR.#4', 'FR', 'PA off', 'PA on'],
  [
    'before a motor that lacks a phase: the others go on',
    `L1 PA.1, PA.2 M.U, L2 M.V, S1.L1 M.W, L3 S1.L`,
    'S1',
    'PA on, M stop',
    'PA on, M forward',
  ],
  [
    'in the star point of a motor',
    'L1 M6.U1, L2 M6.V1, L3 M6.W1, M6.U2 M6.V2, M6.V2 PA.1, PA.2 M6.W2',
    '',
    'PA on, M6 forward',
  ],
  ['in the plus of 24 V', 'L G.L, N G.N, G.+V1 PA.1, PA.2 S1.L, S1.L1 HL.1, HL.2 G.-V1', 'S1', 'PA off', 'PA on'],
  [
    'in the earthed minus of 24 V',
    'L G.L, N G.N, E G.-V1, G.+V1 S1.L, S1.L1 KA.14/+, KA.13/- PA.1, PA.2 G.-V2',
    'S1',
    'PA off, KA off',
    'PA on, KA on',
  ],
  [
    'behind a control transformer',
    'L TC.1, N TC.2, TC.36V S1.L, S1.L1 EL.1, EL.2 PA.1, PA.2 TC.6',
    'S1',
    'PA off',
    'PA on',
  ],
  [
    'the same, earthed',
    'L TC.1, N TC.2, E TC.6, TC.36V S1.L, S1.L1 EL.1, EL.2 PA.1, PA.2 TC.6',
    'S1',
    'PA off',
    'PA on',
  ],

  [
    'a current transformer in L',
    'L TA1.P1, TA1.P2 S1.L, S1.L1 EL.1, EL.2 N, TA1.S1 PA.1, PA.2 TA1.S2',
    'S1',
    'PA off',
    'PA on',
  ],
  [
    'in L2, turned and earthed',
    `L2 TA1.P2, TA1.P1 M.V, L1 M.U, L3 S1.L, S1.L1 M.W, TA1.S2 PA.1, PA.2 TA1.S1, TA1.S2 E`,
    'S1',
    'PA on, M stop',
    'PA on, M forward',
  ],
  [
    'both ends of the ammeter on S1',
    'L TA1.P1, TA1.P2 S1.L, S1.L1 EL.1, EL.2 N, TA1.S1 PA.1, PA.2 TA1.S1',
    'S1',
    'PA off, TA1 “”',
    'PA off, TA1 “二次侧开路”',
  ],
  ['on 24 V DC', 'L G.L, N G.N, G.+V1 TA1.P1, TA1.P2 HL.1, HL.2 G.-V1, TA1.S1 PA.1', '', 'PA off, TA1 “”'],
  ['one end open', 'L TA1.P1, TA1.P2 EL.1, EL.2 N, TA1.S1 PA.1', '', 'PA off, TA1 “二次侧开路”'],
  ['S1 and S2 linked', 'L TA1.P1, TA1.P2 EL.1, EL.2 N, TA1.S1 PA.1, PA.2 TA1.S2, TA1.S1 TA1.S2', '', 'PA off, TA1 “”'],
  [
    'an earth wire at either end of a closed secondary',
    'L1 TA1.P1, TA1.P2 EL.1, EL.2 N, TA1.S1 PA.1, PA.2 TA1.S2, PA.1 E',
    '',
    'PA on, TA1 “”',
  ],

  ['an energy meter with all off', 'L PJ.1, N PJ.3, PJ.2 S1.L, S1.L1 EL.1, PJ.4 EL.2', 'S1', 'PJ off', 'PJ on'],
  ['on L3', 'L3 PJ.1, N PJ.3, PJ.2 EL.1, PJ.4 EL.2', '', 'PJ on'],
  ['live and neutral exchanged', 'N PJ.1, L PJ.3, PJ.2 S1.L, S1.L1 EL.1, PJ.4 EL.2', 'S1', 'PJ off', 'PJ on'],
  ['between two phases', 'L3 PJ.1, L1 PJ.3, PJ.2 HL.1, PJ.4 HL.2', '', 'PJ off, HL on'],
  ['inlet and outlet changed over', 'L PJ.2, N PJ.4, PJ.1 EL.1, PJ.3 EL.2', '', 'PJ on, EL on'],
  ['its current coil passed by', 'L PJ.1, N PJ.3, L EL.1, PJ.4 EL.2', '', 'PJ off, EL on'],
  [
    'a three-phase meter before a motor',
    'L1 PJ3.A进, L2 PJ3.B进, L3 PJ3.C进, N PJ3.N, PJ3.A出 S1.L, S1.L1 M.U, PJ3.B出 M.V, PJ3.C出 M.W',
    'S1',
    'PJ3 on, M stop',
    'PJ3 on, M forward',
  ],
  [
    'the same without neutral',
    'L1 PJ3.A进, L2 PJ3.B进, L3 PJ3.C进, PJ3.A出 M.U, PJ3.B出 M.V, PJ3.C出 M.W',
    '',
    'PJ3 off, M forward',
  ],
  [
    'a lamp on one phase behind it',
    'L1 PJ3.A进, L2 PJ3.B进, L3 PJ3.C进, N PJ3.N, PJ3.B出 S1.L, S1.L1 EL.1, EL.2 N',
    'S1',
    'PJ3 off',
    'PJ3 on',
  ],
  ['a meter behind three transformers', `${THREE_TRANSFORMERS}, ${COILS}`, '', 'PJT on, TA1 “”'],
  ['all secondaries earthed', `${THREE_TRANSFORMERS}, ${COILS}, TA1.S2 E, TA2.S2 E, TA3.S2 E`, '', 'PJT on, M forward'],
  [
    'an ammeter in the same secondary',
    `${THREE_TRANSFORMERS}, ${COILS.replace('TA1.S2 PJT.3', 'TA1.S2 PA.1, PA.2 PJT.3')}, TA1.S2 E`,
    '',
    'PJT on, PA on',
  ],
  [
    'one transformer turned',
    `${THREE_TRANSFORMERS}, ${COILS.replace('TA1.S1 PJT.1, TA1.S2 PJT.3', 'TA1.S2 PJT.1, TA1.S1 PJT.3')}, TA1.S2 E`,
    '',
    'PJT off',
  ],
  [
    'one whose P2 lies towards the supply',
    `${THREE_TRANSFORMERS}, ${COILS}`.replace('L1 TA1.P1', 'L1 TA1.P2').replace('TA1.P2 M.U', 'TA1.P1 M.U'),
    '',
    'PJT off, M forward',
  ],
  [
    'one turned on both sides',
    `${THREE_TRANSFORMERS}, ${COILS.replace('TA1.S1 PJT.1, TA1.S2 PJT.3', 'TA1.S2 PJT.1, TA1.S1 PJT.3')}`
      .replace('L1 TA1.P1', 'L1 TA1.P2')
      .replace('TA1.P2 M.U', 'TA1.P1 M.U'),
    '',
    'PJT on, M forward',
  ],
  [
    'one of another phase',
    `${THREE_TRANSFORMERS}, ${COILS}`.replace('L1 TA1.P1, L2 TA2.P1', 'L2 TA1.P1, L1 TA2.P1'),
    '',
    'PJT off',
  ],

  [
    'a voltmeter across a switch before a lamp',
    'L S1.L, S1.L1 EL.1, EL.2 N, PV.1 S1.L, PV.2 S1.L1',
    'S1',
    'PV v220, EL off',
    'PV v0',
  ],
  [
    'across a switch in the neutral of a coil',
    'L KM.A1, KM.A2 S1.L, S1.L1 N, PV.1 KM.A2, PV.2 N',
    'S1',
    'PV v220, KM up',
    'PV v0, KM down',
  ],
  ['across the coil there', 'L KM.A1, KM.A2 S1.L, S1.L1 N, PV.1 KM.A1, PV.2 KM.A2', 'S1', 'PV v0', 'PV v220'],
  [
    'across one of two open contacts',
    'L S1.L, S1.L1 S2.L, S2.L1 EL.1, EL.2 N, PV.1 S1.L, PV.2 S1.L1',
    'S2',
    'PV v0',
    'PV v220',
  ],
  ['across both', 'L S1.L, S1.L1 S2.L, S2.L1 EL.1, EL.2 N, PV.1 S1.L, PV.2 S2.L1', 'S2', 'PV v220', 'PV v220'],
  [
    'across an open contact on 24 V',
    'L G.L, N G.N, E G.-V1, G.+V1 S1.L, S1.L1 KA.14/+, KA.13/- G.-V1, PV.2 S1.L, PV.1 S1.L1',
    'S1',
    'PV v24, KA off',
    'PV v0, KA on',
  ],
  ['from plus to the earthed minus of 24 V', 'L G.L, N G.N, E G.-V1, PV.1 G.+V1, PV.2 E', '', 'PV v24, PV “”'],
  [
    'across an open contact on 36 V',
    'L TC.1, N TC.2, TC.36V S1.L, S1.L1 EL.1, EL.2 TC.6, PV.2 S1.L, PV.1 S1.L1',
    'S1',
    'PV v36',
    'PV v0',
  ],
  [
    'across an open pole before a motor',
    `L1 S1.L, S1.L1 M.U, ${MOTOR}, PV.1 S1.L, PV.2 S1.L1`,
    'S1',
    'PV v380, M stop',
    'PV v0, M forward',
  ],
  ['from a lamp behind a broken neutral to earth', 'L EL.1, EL.2 PV.1, PV.2 E', '', 'PV v220, EL off'],
  [
    'across a broken neutral that three lamps share',
    'L1 EL.1, L2 EL2.1, L3 EL3.1, EL.2 EL2.2, EL2.2 EL3.2, EL3.2 PV.1, PV.2 N',
    '',
    'PV v0',
  ],
  ['across one of two lamps in series', 'L EL.1, EL.2 EL2.1, EL2.2 N, PV.1 EL.1, PV.2 EL.2', '', 'PV v110'],
  [
    'between systems that share no conductor',
    'L G.L, N G.N, G.+V1 PV.1, L S1.L, S1.L1 EL.1, EL.2 N, PV.2 EL.1',
    '',
    'PV v0',
  ],
  ['with one end loose', 'L PV.1, PV.2 S1.L', '', 'PV v0'],
  ['from the mains to the plus of 24 V', 'L G.L, N G.N, L PV.1, PV.2 G.+V1', '', 'PV v0'],
  ['the same with its minus on neutral', 'L G.L, N G.N, N G.-V1, L PV.1, PV.2 G.+V1', '', 'PV v220'],
  [
    'on neutral by way of a minus',
    'L G.L, N G.N, N G.-V1, G.-V2 PV.1, L PV.2, L KH.A1, KH.A2 G.-V2, L M1.正转, M1.N G.-V2, L EL.1, EL.2 EL2.1, EL2.2 G.-V2',
    '',
    'PV v220, KH on, M1 forward, EL on, EL2 on',
  ],
  [
    'by way of the end of a transformer, beside its own lamp',
    'L TC.1, N TC.2, N TC.6, TC.6 PV.1, L PV.2, L KH.A1, KH.A2 TC.6, L M1.正转, M1.N TC.6, L EL.1, EL.2 TC.6, TC.36V EL2.1, EL2.2 N',
    '',
    'PV v220, KH on, M1 forward, EL on, EL2 halfOn',
  ],
  ['from the mains to the tap of a transformer', 'L TC.1, N TC.2, TC.36V PV.1, L2 PV.2', '', 'PV v0'],
  ['the same with its end on neutral', 'L TC.1, N TC.2, N TC.6, TC.36V PV.1, L2 PV.2', '', 'PV v220'],
  ['the same with its end on earth', 'L TC.1, N TC.2, E TC.6, TC.36V PV.1, L PV.2', '', 'PV v220'],
  [
    'across a button at a PLC input',
    'L A.L, N A.N, A.0V A.S/S, A.24V S1.L, S1.L1 A.X0, PV.1 S1.L, PV.2 S1.L1',
    'S1',
    'PV v24',
    'PV v0',
  ],
]
// A row without a fifth entry wants the same states at both looks, as after falls back to before.
// In the first row S1 is open at first, no current passes PA and it shows off; the tap closes the
// path from L through PA, S1 and EL to N, and PA shows on.
test.each(circuits)('%s', (_what, wiring, taps, before, after = before) => {
  for (const isTurned of [false, true]) {
    // Each pass needs a fresh panel, or the switches tapped in the first would still be closed in
    // the second.
    const panel = build(wiring, isTurned)
    // Puts what the panel shows in place of what was wanted: a word after a name is replaced by
    // the device's state, a text in curly quotes by its message. If PA shows on where "PA off, TA1
    // “”" is wanted, and TA1 has no message, the result is "PA on, TA1 “”", and the difference is
    // plain to see. Text that the pattern doesn't match stays as written and so proves nothing,
    // which is why a state has to be a single word.
    const look = (wanted: string) =>
      wanted.replace(
        /(\w+) (“.*?”|\w+)/g,
        (_, name, shown) => `${name} ${shown.startsWith('“') ? `“${panel.message(name)}”` : panel.state(name)}`,
      )
    // This look must come before the taps, because look reads the panel at the moment of the call.
    const shown = [look(before)]
    // Empty taps split into one empty string, which filter drops, so nothing is tapped. The wait
    // after each tap gives contactors that switch one another time to finish before the second
    // look.
    for (const name of taps.split(' ').filter(Boolean)) panel.tap(name).wait(100)
    shown.push(look(after))
    // Both looks are compared at once, so a failure shows the states before and after the tap
    // together. The message tells which placement failed, as both share one title.
    expect(shown, isTurned ? 'placed the other way round' : '').toEqual([before, after])
  }
})

test('meters before and behind a drive follow its motor', () => {
  // PJ and PA lie between the mains and the drive, PA2 between its output and the motor, and PV
  // across two motor terminals. That allows the current on either side of the drive to be read
  // separately.
  const panel = testPanel({
    PA: 'AmmeterSprite',
    PA2: 'AmmeterSprite',
    PJ: 'SpemDcSprite',
    VF: 'VFDSprite',
    M: 'ThreePhaseMotorSprite',
    R: 'BrakingResistorSprite',
    PV: 'VoltmeterSprite',
  })
    .wire('PV.1', 'M.U', 'PV.2', 'M.V')
    .wire('L1', 'PJ.A进', 'L2', 'PJ.B进', 'L3', 'PJ.C进', 'N', 'PJ.N', 'VF.BRK+', 'R.1', 'VF.BRK-', 'R.2')
    .wire('PJ.A出', 'PA.1', 'PA.2', 'VF.U1', 'PJ.B出', 'VF.V1', 'PJ.C出', 'VF.W1')
    .wire('VF.U2', 'PA2.1', 'PA2.2', 'M.U', 'VF.V2', 'M.V', 'VF.W2', 'M.W')
    .wait(300)
  // PJ has its three phases and N, as DirectMeter.isRight asks, so its off means that no current
  // flows and not that it is wired wrongly. The drive has its supply here but stands still, and
  // both of its sides must read nothing.
  expect(panel.states('VF', 'M', 'PA', 'PA2', 'PJ', 'PV')).toEqual(['stop', 'stop', 'off', 'off', 'off', 'v0'])
  // Starting alone is not the whole step: the button up is held through the long wait to raise the
  // speed, and released before the look.
  panel.tap('VF', 'start').wait(300).press('VF', 'up').wait(2000).release('VF', 'up').wait(300)
  // The leads of PV now have different potentials of the same voltage class, and the voltmeter
  // looks that class up in DRIVE_READINGS: v380 belongs to driveFast, while a slower motor would
  // give v36 or v220.
  expect(panel.states('VF', 'M', 'PA', 'PA2', 'PJ', 'PV')).toEqual(['run', 'forward', 'on', 'on', 'on', 'v380'])
})
