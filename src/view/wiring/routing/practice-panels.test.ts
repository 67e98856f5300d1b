import { expect, test } from 'vitest'
import { buildPanel, type Circuit, HABITS, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { CIRCUITS } from '#view/wiring/testing/practice-panels.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

/** Many small terminals side by side. */
const DRIVE: Circuit = {
  supplies: ['L1', 'L2', 'L3', 'N'],
  devices: {
    ...{ VF: 'V20Sprite', M: 'ThreePhaseMotorSprite', RP: 'PotentiometerSprite', H: 'LampSprite' },
    SB: 'TwoSwitchSprite',
  },
  wires: [
    ...['L1 VF.L1', 'L2 VF.L2', 'L3 VF.L3', 'VF.U M.U', 'VF.V M.V', 'VF.W M.W'],
    ...['VF.#5 RP.+10V', 'VF.#6 RP.OUT', 'VF.#9 RP.GND', 'VF.#16 VF.#18', 'VF.#17 SB.21', 'SB.21 SB.13'],
    ...['SB.22 VF.#12', 'SB.14 VF.#13', 'L1 VF.#23', 'VF.#21 H.L', 'H.N N'],
  ],
}
const circuits: Readonly<Record<string, Circuit>> = { ...CIRCUITS, drive: DRIVE }

const panels = Object.keys(SCREENS).flatMap((screen) =>
  Object.keys(circuits).flatMap((circuit) => HABITS.map((habit) => ({ screen, circuit, habit }))),
) as { screen: keyof typeof SCREENS; circuit: string; habit: (typeof HABITS)[number] }[]

const NONE = { cells: 0, corners: 0, screws: 0, captions: 0, devices: 0 }

test.for(panels)('every wire can be followed: $circuit, $screen, $habit', async ({ screen, circuit, habit }) => {
  const { panel, scenes } = await buildPanel(circuits[circuit]!, SCREENS[screen], habit)
  expect(flawsOf(panel)).toMatchObject(NONE)
  await scenes.beautify()
  expect(flawsOf(panel)).toMatchObject(NONE)
})
