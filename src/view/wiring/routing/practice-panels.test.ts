/*
 * Lays out circuits on screens of several sizes, wired by different habits, and expects that no
 * wire has a counted flaw. Three larger circuits with crowded terminals join the shared ones.
 * Screens, circuits and habits are crossed into one flat list, and each entry becomes a test of
 * its own. A test checks the panel as built, then has the scene manager tidy it and checks the
 * same panel again.
 */
import { expect, test } from 'vitest'
import { buildPanel, type Circuit, HABITS, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { CIRCUITS } from '#view/wiring/testing/practice-panels.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

/** Many small terminals side by side. */
const DRIVE: Circuit = {
  supplies: ['L1', 'L2', 'L3', 'N'],
  devices: {
    VF: 'V20Sprite',
    M: 'ThreePhaseMotorSprite',
    RP: 'PotentiometerSprite',
    H: 'LampSprite',
    SB: 'TwoSwitchSprite',
  },
  wires: [
    ...['L1 VF.L1', 'L2 VF.L2', 'L3 VF.L3', 'VF.U M.U', 'VF.V M.V', 'VF.W M.W'],
    ...['VF.#5 RP.+10V', 'VF.#6 RP.OUT', 'VF.#9 RP.GND', 'VF.#16 VF.#18', 'VF.#17 SB.21', 'SB.21 SB.13'],
    ...['SB.22 VF.#12', 'SB.14 VF.#13', 'L1 VF.#23', 'VF.#21 H.L', 'H.N N'],
  ],
}
/** Three phases measured through transformers: the meter's terminals stand in two rows, one between two others. */
const METER: Circuit = {
  supplies: ['L1', 'L2', 'L3', 'N', 'E'],
  devices: {
    QF: 'Air4PSwitchSprite',
    TA1: 'InstrumentTransformerSprite',
    TA2: 'InstrumentTransformerSprite',
    TA3: 'InstrumentTransformerSprite',
    PJ: 'SpemTcSprite',
    M: 'ThreePhaseMotorSprite',
  },
  wires: [
    ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'N QF.7', 'QF.2 TA1.P1', 'QF.4 TA2.P1', 'QF.6 TA3.P1'],
    ...['TA1.P2 M.U', 'TA2.P2 M.V', 'TA3.P2 M.W', 'E M.PE', 'TA1.S1 PJ.1', 'TA1.S2 PJ.3', 'QF.2 PJ.2'],
    ...['TA2.S1 PJ.4', 'TA2.S2 PJ.6', 'QF.4 PJ.5', 'TA3.S1 PJ.7', 'TA3.S2 PJ.9', 'QF.6 PJ.8', 'QF.8 PJ.N'],
  ],
}
/** A motor turned both ways by a PLC, whose terminals stand in two rows with half a cell between their columns. */
const PLC: Circuit = {
  supplies: ['L1', 'L2', 'L3', 'N', 'E'],
  devices: {
    QF: 'Air3PSwitchSprite',
    KM1: 'AcContactorSprite',
    KM2: 'AcContactorSprite',
    FR: 'ThermalRelaySprite',
    A: 'Plc3umrSprite',
    SB1: 'ComplexSwitchRedSprite',
    SB2: 'ComplexSwitchGreenSprite',
    SB3: 'ComplexSwitchBlackSprite',
    M: 'ThreePhaseMotorSprite',
  },
  wires: [
    ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
    ...['QF.2 KM2.1/L1', 'QF.4 KM2.3/L2', 'QF.6 KM2.5/L3', 'KM1.2/T1 FR.1/L1', 'KM1.4/T2 FR.3/L2', 'KM1.6/T3 FR.5/L3'],
    ...['KM2.2/T1 FR.5/L3', 'KM2.4/T2 FR.3/L2', 'KM2.6/T3 FR.1/L1', 'FR.2/T1 M.U', 'FR.4/T2 M.V', 'FR.6/T3 M.W'],
    ...['E M.PE', 'QF.2 A.L', 'N A.N', 'E A.E', 'A.24V A.S/S', 'A.0V SB1.23/NO', 'SB1.23/NO SB2.23/NO'],
    ...['SB2.23/NO SB3.23/NO', 'SB1.24/NO A.X0', 'SB2.24/NO A.X1', 'SB3.24/NO A.X2', 'QF.2 A.COM1'],
    ...['A.Y0 KM2.61/NC', 'KM2.62/NC KM1.A1', 'A.Y1 KM1.61/NC', 'KM1.62/NC KM2.A1', 'KM1.A2 FR.95/NC'],
    ...['KM2.A2 KM1.A2', 'FR.96/NC N'],
  ],
}
/**
 * A key here that matches one in CIRCUITS would replace that circuit, and its tests would be gone
 * without a word.
 */
const circuits: Readonly<Record<string, Circuit>> = { ...CIRCUITS, drive: DRIVE, meter: METER, plc: PLC }

const screens = {
  ...SCREENS,
  largePhone: { size: { width: 412, height: 814 }, room: { width: 412, height: 358 } },
  smallTablet: { size: { width: 744, height: 1032 }, room: { width: 744, height: 454 } },
}

/**
 * The habit changes fastest, then the circuit, then the screen. Two screens, three circuits and
 * two habits would give 2 × 3 × 2 = 12 tests. The cast is needed because Object.keys answers plain
 * strings.
 */
const panels = Object.keys(screens).flatMap((screen) =>
  Object.keys(circuits).flatMap((circuit) => HABITS.map((habit) => ({ screen, circuit, habit }))),
) as { screen: keyof typeof screens; circuit: string; habit: (typeof HABITS)[number] }[]

/**
 * toMatchObject compares just the keys listed here, so a further count that flawsOf might return
 * would not fail a test.
 */
const NONE = { cells: 0, corners: 0, screws: 0, captions: 0, devices: 0 }

// Vitest fills the $ names from the entry, so a failure tells which combination it was.
test.for(panels)('every wire can be followed: $circuit, $screen, $habit', async ({ screen, circuit, habit }) => {
  const { panel, scenes } = await buildPanel(circuits[circuit]!, screens[screen], habit)
  // A flaw at this point ends the test before the tidying, so a failure further down comes from
  // what beautify did.
  expect(flawsOf(panel)).toMatchObject(NONE)
  // Must be awaited: routes are found asynchronously, and an earlier look could count flaws on
  // wires that are still changing.
  await scenes.beautify()
  expect(flawsOf(panel)).toMatchObject(NONE)
})
