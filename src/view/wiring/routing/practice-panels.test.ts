import { expect, test } from 'vitest'
import { buildPanel, HABITS, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { CIRCUITS } from '#view/wiring/testing/practice-panels.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

const panels = Object.keys(SCREENS).flatMap((screen) =>
  Object.keys(CIRCUITS).flatMap((circuit) => HABITS.map((habit) => ({ screen, circuit, habit }))),
) as { screen: keyof typeof SCREENS; circuit: keyof typeof CIRCUITS; habit: (typeof HABITS)[number] }[]

const NONE = { cells: 0, corners: 0, screws: 0, captions: 0, devices: 0 }

test.for(panels)('every wire can be followed: $circuit, $screen, $habit', async ({ screen, circuit, habit }) => {
  const { panel, scenes } = await buildPanel(CIRCUITS[circuit], SCREENS[screen], habit)
  expect(flawsOf(panel)).toMatchObject(NONE)
  await scenes.beautify()
  expect(flawsOf(panel)).toMatchObject(NONE)
})
