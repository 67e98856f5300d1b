/*
 * Opens an exercise for tests with its wires taken out. Wires written by their markings become
 * pairs of terminal ids, which then go either to the checker, compared with the exercise's own
 * lines, or onto a real panel that plays the proof.
 */
import type { PinWire } from '#catalogue/devices/wire-sets.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import type { ProofStep } from '#content/exercises/exercise.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { WiringChecker } from '#view/wiring/checker/wiring-checker.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'
import { play } from './play.ts'

/** The exercise without wires, what the checker says to any others, and what the panel does with them. */
export async function openExercise(key: string) {
  // An unknown key throws here, as find gives undefined.
  const conf = JsonCompressor.decompress(EXERCISES.find((exercise) => exercise.key === key)!.config)
  // Read from the full scene, before the wires are removed below: the checker needs the exercise's
  // own lines to compare with.
  const { originalLines, pinToComponentMap } = prepareExercise(conf)
  const scene = JSON.parse(conf)
  scene.children = scene.children.filter((node: { data: { meta: { type: string } } }) => node.data.meta.type !== 'Line')
  const bare = JSON.stringify(scene)
  const bench = await loadTestPanel(bare)
  const { circuit } = bench.panel
  const check = (wires: readonly PinWire[]) => {
    const children = wires.map((wire) => ({ id: nameOf(wire), data: { meta: { type: 'Line' }, ...wire } }))
    const { details } = WiringChecker(
      JSON.stringify({ name: 'frame', children }),
      circuit,
      originalLines,
      pinToComponentMap,
    )!
    // Overloads are left out, so an empty list means no other complaint.
    return details.filter(({ type }) => type !== 'overload')
  }
  const run = async (wires: readonly PinWire[], proof: readonly ProofStep[]) => {
    // A fresh panel for each run, so neither wires nor switch positions carry over from an earlier
    // one.
    const bench = await loadTestPanel(bare)
    const { lines, pins } = bench.panel
    for (const { start, end } of wires) lines.connect(pins.get(start)!, pins.get(end)!)
    return play(bench.wire(), proof)
  }
  /** Joins two terminals, by their markings. */
  const wireOf = (text: string): PinWire => {
    // Exactly one space parts the two markings.
    const [start = '', end = ''] = text.split(' ').map((terminal) => bench.pin(terminal).id)
    return { start, end }
  }
  return { wireOf, circuit, originalLines, check, run }
}

/**
 * Direction counts: swapping start and end gives another name, and so another id in check.
 */
export const nameOf = ({ start, end }: PinWire) => `${start} - ${end}`
