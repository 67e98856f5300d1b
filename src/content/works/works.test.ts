import { expect, test, vi } from 'vitest'
import { JsonCompressor } from '#common/json-compressor.ts'
import { drawn, expected, play, schematicBench } from '#content/testing/play.ts'
import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import { readSchemaScene } from '#view/schematic/model/read-scene.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { openSheet } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { everyWordAbout } from '#view/schematic/testing/every-state.ts'
import { findFalseJoints } from '#view/schematic/wires/keep-apart.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'
import { WORK_SOURCES } from './sources.ts'
import { STARTER_WORKS } from './works.ts'

vi.spyOn(console, 'log').mockReturnValue()
setKernelPlatform('android')

const sceneOf = (key: string) => {
  const made = STARTER_WORKS.find((work) => work.key === key)
  if (!made) throw new Error(`Not made yet: node scripts/starter-works.mjs ${key}`)
  return JsonCompressor.decompress(made.config)
}

const PANELS = WORK_SOURCES.flatMap((source) => ('panel' in source ? [source] : []))
const SCHEMATICS = WORK_SOURCES.flatMap((source) => ('schematic' in source ? [source] : []))

test.for(PANELS)('panel $key is wired as written, and does what it is for', async ({ key, panel, proof }) => {
  const bench = await loadTestPanel(sceneOf(key))
  const written = panel.wires.map((wire) => wire.split(' ').map((end) => bench.pin(end).id))
  const wired = [...bench.panel.lines.lineMap.values()].map(({ start, end }) => [start.id, end.id])
  expect(wired.map((ends) => ends.sort())).toEqual(written.map((ends) => ends.sort()))
  const crowded = panel.wires
    .flatMap((wire) => wire.split(' '))
    .filter((end, _, all) => {
      const { id } = bench.pin(end)
      return end.includes('.') && all.filter((other) => bench.pin(other).id === id).length > 2
    })
  expect(crowded).toEqual([])
  expect(flawsOf(bench.panel).captions, 'wires across words').toBe(0)

  // A PLC starts in its own time.
  for (const device of bench.panel.devices()) await Reflect.get(device, 'starting')
  expect(await play(bench, proof)).toEqual(expected(proof))
  expect(bench.toasts).toEqual([])
})

test.for(SCHEMATICS)('schematic $key is drawn as written, and does what it is for', async (source) => {
  const { key, schematic, proof } = source
  const scene = readSchemaScene(sceneOf(key))
  const ends = ({ lines }: SceneJson) => lines.map(({ startPinId, endPinId }) => `${startPinId} - ${endPinId}`)
  expect(ends(scene)).toEqual(ends(buildScene(schematic.parts as Parts, schematic.wires, schematic.sheet)))
  expect(await play(await schematicBench(sceneOf(key)), proof)).toEqual(drawn(expected(proof)))
  expect(everyWordAbout(scene)).toEqual([])
  expect(findFalseJoints((await openSheet(scene)).editor.sheet)).toEqual([])
})
