/*
 * Loads the ready-made panels and holds them to two standards: the drawing must show no flaws, and
 * terminals must lie far enough apart for a finger. The first test runs as one case per panel,
 * without a page. The second opens each exercise in a page of fixed size, because there the
 * distance depends on how the scene is fitted to the screen.
 */
import { expect, test } from 'vitest'
import { JsonCompressor } from '#common/json-compressor.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { mapPoint } from '#view/canvas/index.ts'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'
import { markingsOf } from '../../art/printed.ts'
import { EXERCISES } from './exercises/index.ts'
import { STARTER_WORKS } from './works/works.ts'

/**
 * A single flaw of one of these kinds fails a panel; toMatchObject ignores further fields in the
 * result.
 */
const NONE = { cells: 0, corners: 0, screws: 0, captions: 0, markings: 0, devices: 0 }

/**
 * An exercise gives two cases, its config and its broadConfig; starter works count only if their
 * kind is 'wiring'.
 */
const panels = [
  ...EXERCISES.map(({ key, config }) => ({ name: key, config })),
  ...EXERCISES.map(({ key, broadConfig = '' }) => ({ name: `${key}, broad`, config: broadConfig })),
  ...STARTER_WORKS.filter(({ kind }) => kind === 'wiring').map(({ key, config }) => ({ name: key, config })),
]

test.for(panels)('$name: every wire can be followed, and every marking read', async ({ config }) => {
  const { panel } = await loadTestPanel(JsonCompressor.decompress(config))
  expect(flawsOf(panel, markingsOf)).toMatchObject(NONE)
})

/** px between the two terminals of an opened exercise that are closest. */
async function closest(config: string, room: { width: number; height: number }) {
  const page = new TestPage('web')
  page.room = room
  await page.wait()
  const { sceneJson } = prepareExercise(JsonCompressor.decompress(config))
  await page.send('scene.load', { sceneJson, fitView: true }).wait()
  const { app, panel } = page.view.controller!
  // The scene's matrix turns panel coordinates into those on screen, so the limits below are px as
  // the trainee sees them.
  const pins = Array.from(panel.pins.pinList, ({ centre }) => mapPoint(app.scene.matrix, centre))
  // Slicing from at + 1 measures a pair once and never a pin against itself, which would give 0:
  // three pins give 0–1, 0–2 and 1–2.
  return Math.min(
    ...pins.flatMap((pin, at) => pins.slice(at + 1).map((other) => Math.hypot(pin.x - other.x, pin.y - other.y))),
  )
}

test('a thumb finds the terminals of every exercise, on a phone held upright and on a tablet that lies', async () => {
  for (const { key, config, broadConfig = '' } of EXERCISES) {
    expect(await closest(config, { width: 390, height: 743 }), key).toBeGreaterThan(16)
    expect(await closest(broadConfig, { width: 1180, height: 719 }), key).toBeGreaterThan(25)
  }
})
