/*
 * Holds every exercise source against what was made of it: the packed panel, its broad variant and
 * the schematic. The proof is played on the finished panel and on the drawing, the wires are
 * compared with the text, and the mistake is built in to see that the checker names it. Tests
 * start from the made files, so a changed source fails here until its files are made again.
 */
import { expect, test } from 'vitest'
import { JsonCompressor } from '#common/json-compressor.ts'
import { drawn, expected, play, schematicBench } from '#content/testing/play.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { runCheckEngine } from '#view/schematic/check/engine.ts'
import { readSchemaScene } from '#view/schematic/model/read-scene.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { everyWordAbout } from '#view/schematic/testing/every-state.ts'
import { RIGHT_CIRCUITS } from '#view/schematic/testing/right-circuits.ts'
import { findFalseJoints } from '#view/schematic/wires/keep-apart.ts'
import { WiringChecker } from '#view/wiring/checker/wiring-checker.ts'
import { sceneText, writeScene } from '#view/wiring/scene/write-scene.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'
import { EXERCISES } from './index.ts'
import { EXERCISE_SOURCES } from './sources.ts'

const madeOf = (key: string) => {
  const made = EXERCISES.find((exercise) => exercise.key === key)
  if (!made) throw new Error(`Not made yet: node scripts/exercises.mjs ${key}`)
  // The schematic and the broad panel are optional in ExerciseText, hence the default; the order
  // of this list has to match the names on the left.
  const [conf, schematic, broad] = [made.config, made.schemaConfig, made.broadConfig].map((packed = '') =>
    JsonCompressor.decompress(packed),
  ) as [string, string, string]
  return { conf, schematic, broad }
}

test.for(EXERCISE_SOURCES)(
  '$key: finished it does what the task says, with the given wires alone it does not',
  async ({ key, proof }) => {
    const { conf } = madeOf(key)
    expect(await play(await loadTestPanel(conf), proof)).toEqual(expected(proof))
    // The same proof must fail on the starting panel, or it would prove nothing about the wires
    // that the trainee draws.
    expect(await play(await loadTestPanel(prepareExercise(conf).sceneJson), proof)).not.toEqual(expected(proof))
  },
)

test.for(EXERCISE_SOURCES)('$key: its files are those of its text', async ({ key, panel, schematic }) => {
  const made = madeOf(key)
  for (const conf of [made.conf, made.broad]) {
    const bench = await loadTestPanel(conf)
    expect(flawsOf(bench.panel).captions, 'wires across words').toBe(0)
    const pins = (wire: string) => wire.split(' ').map((end) => bench.pin(end).id)
    // The two ends of a wire are sorted, so its direction does not matter, but the list is not:
    // given wires come first, then the others in the order of the text.
    expect(prepareExercise(conf).originalLines.map(({ start, end }) => [start, end].sort())).toEqual(
      [...(panel.given ?? []), ...panel.wires].map((wire) => pins(wire).sort()),
    )
  }
  const ends = ({ lines }: SceneJson) => lines.map(({ startPinId, endPinId }) => `${startPinId} - ${endPinId}`)
  const { parts, wires, sheet } = schematic
  // Nothing is sorted here, so both the order of the lines and the direction of each one count.
  expect(ends(readSchemaScene(made.schematic))).toEqual(ends(buildScene(parts as Parts, wires, sheet)))
})

test.for(EXERCISE_SOURCES)('$key: its schematic does the same, and is drawn by the rules', async ({ key, proof }) => {
  const { schematic } = madeOf(key)
  const bench = await schematicBench(schematic)
  // A set, since the same title may turn up in several states while the proof is played.
  const words = new Set<string>()
  const listen = () => {
    for (const { title } of runCheckEngine(bench.sheet)) words.add(title)
  }
  expect(await play(bench, proof, listen)).toEqual(drawn(expected(proof)))
  expect([...words, ...everyWordAbout(readSchemaScene(schematic))]).toEqual([])
  expect(findFalseJoints(bench.sheet)).toEqual([])
})

test.for(EXERCISE_SOURCES)(
  '$key: who wires the breaker’s own supply is told to switch off before it',
  ({ info, panel }) => {
    // Only the odd terminals count: "L1 QF.1" matches, "QF.2 FU.1" does not.
    const wiresSupply = panel.wires.some((wire) => /\bQF\.[135]\b/.test(wire))
    // This works both ways: the sentence must be there when such a wire is drawn, and must be
    // absent otherwise.
    expect(info.includes('接线、改动 QF 进线前先断开总电源，改其他线前先断开 QF，都要验电。')).toBe(wiresSupply)
    if (wiresSupply) expect(info).not.toMatch(/[接改]线前，?先?断开 QF/)
  },
)

// Guards against false alarms: circuits known to be right must draw no remark.
test.for(Object.entries(RIGHT_CIRCUITS))('the checker has nothing to say about %s', ([, build]) =>
  expect(everyWordAbout(build())).toEqual([]),
)

test.for(EXERCISE_SOURCES)(
  '$key: the checker names the wire that the explanation warns of',
  async ({ key, mistake: [right, wrong, consequence] }) => {
    const { conf } = madeOf(key)
    const { originalLines, pinToComponentMap } = prepareExercise(conf)
    const bench = await loadTestPanel(conf)
    const { panel } = bench
    // Reads the panel anew on each call, so that it sees the wires as they are after the swap.
    const found = () =>
      WiringChecker(sceneText(writeScene(panel)), panel.circuit, originalLines, pinToComponentMap)!.details
    // With the right wires there is nothing to report, so what is found later comes from the swap.
    expect(found()).toEqual([])
    const wireBetween = (ends: string) => {
      const [from = '', to = ''] = ends.split(' ')
      return panel.lines.checkSameLine('', bench.pin(from), bench.pin(to))?.id
    }
    const count = panel.lines.lineMap.size
    const [from = '', to = ''] = right.split(' ')
    bench.unwire(from, to)
    // Makes sure that the right wire was really there and that just this one went.
    expect(panel.lines.lineMap.size).toBe(count - 1)
    bench.wire(...wrong.split(' '))
    expect(found()).toContainEqual(expect.objectContaining({ lineId: wireBetween(wrong) }))
    // Played on the same bench, with the wrong wire still in place.
    expect(await play(bench, consequence)).toEqual(expected(consequence))
  },
)
