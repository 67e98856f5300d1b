import { expect, test } from 'vitest'
import {
  collectBridgedPinEdges,
  collectChangeovers,
  collectContacts,
  collectEqualParts,
  type DevicePart,
} from '#catalogue/devices/pin-labels.ts'
import { buildPinUnionFind, isSameWire, type PinWire, pinsOfWires, remapWires } from '#catalogue/devices/wire-sets.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { expected, play } from '#content/testing/play.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { orderRows, turnSwitches } from '#view/wiring/checker/equal-circuits.ts'
import { WiringChecker } from '#view/wiring/checker/wiring-checker.ts'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'
import { EXERCISES } from './index.ts'
import { EXERCISE_SOURCES } from './sources.ts'

const ROUNDS = 30

/** The exercise without wires, and what the checker says to any others. */
async function openExercise(key: string) {
  const conf = JsonCompressor.decompress(EXERCISES.find((exercise) => exercise.key === key)!.config)
  const { originalLines, pinToComponentMap } = prepareExercise(conf)
  const scene = JSON.parse(conf)
  scene.children = scene.children.filter((node: { data: { meta: { type: string } } }) => node.data.meta.type !== 'Line')
  const bench = await loadTestPanel(JSON.stringify(scene))
  const { circuit } = bench.panel
  const check = (wires: readonly PinWire[]) => {
    const children = wires.map((wire) => ({ id: nameOf(wire), data: { meta: { type: 'Line' }, ...wire } }))
    const { details } = WiringChecker(
      JSON.stringify({ name: 'frame', children }),
      circuit,
      originalLines,
      pinToComponentMap,
    )!
    return details.filter(({ type }) => type !== 'overload')
  }
  return { bench, circuit, originalLines, check }
}

const nameOf = ({ start, end }: PinWire) => `${start} - ${end}`

/** As a trainee wires it who knows what each contact does, but not which of its numbers the solution bears. */
function asAnother(random: () => number, wires: readonly PinWire[], sets: readonly DevicePart[][]) {
  const shuffled = <Item>(items: Iterable<Item>) =>
    Array.from(items, (item) => ({ item, at: random() }))
      .sort((a, b) => a.at - b.at)
      .map(({ item }) => item)
  const used = pinsOfWires(wires)
  const moved = new Map<string, string>()
  for (const parts of sets) {
    const by = shuffled(parts)
    for (const [at, { terminals, changeover, isDirected }] of parts.entries()) {
      const serving = [...by[at]!.terminals]
      const inUse = terminals.flatMap((pins, end) => (pins.some((pin) => used.has(pin)) ? end : []))
      if (!isDirected && (!changeover || inUse.length === 2)) {
        const ends = shuffled(inUse).map((end) => serving[end]!)
        inUse.forEach((end, turn) => {
          serving[end] = ends[turn]!
        })
      }
      terminals.forEach((pins, end) => {
        const [clamp] = shuffled(serving[end]!)
        for (const pin of pins) moved.set(pin, clamp!)
      })
    }
  }
  const equal = remapWires(wires, moved)
  const nets = buildPinUnionFind(new Set(shuffled(pinsOfWires(equal))), equal).groups
  const joined = [...nets.values()].flatMap((pins) =>
    pins.slice(1).map((start, at) => ({ start, end: pins[Math.floor(random() * (at + 1))]! })),
  )
  return { moved, wires: joined }
}

test.for(EXERCISE_SOURCES)(
  '$key: with other contacts that do the same it is right and works, with its mistake it is wrong',
  async ({ key, panel, proof, mistake: [right, wrong] }) => {
    const { bench, circuit, originalLines, check } = await openExercise(key)
    const random = seeded(key.length)
    const wireOf = (text: string): PinWire => {
      const [start = '', end = ''] = text.split(' ').map((terminal) => bench.pin(terminal).id)
      return { start, end }
    }
    const sets = collectEqualParts(circuit)
    const others = originalLines.filter((wire) => !isSameWire(wire, wireOf(right)))
    for (let round = 0; round < ROUNDS; round++) {
      const { wires } = asAnother(random, originalLines, sets)
      expect(check(wires), wires.map(nameOf).join(', ')).toEqual([])
      const { wires: rest, moved } = asAnother(random, others, sets)
      const [mistake] = remapWires([wireOf(wrong)], moved)
      const found = check([...rest, mistake!]).map(({ lineId }) => lineId)
      expect(found, rest.map(nameOf).join(', ')).toContain(nameOf(mistake!))
    }
    // A lamp on two-way switches is on in other positions of theirs.
    if (Object.values(panel.devices).includes('OnOffSprite')) return
    const { wires } = asAnother(random, originalLines, sets)
    const { lines, pins } = bench.panel
    for (const { start, end } of wires) lines.connect(pins.get(start)!, pins.get(end)!)
    bench.wire()
    expect(await play(bench, proof)).toEqual(expected(proof))
  },
)

test.for(EXERCISE_SOURCES)(
  '$key: with contacts in a row in another order, or two-way switches fed from the other end, it is right and works',
  async ({ key, proof }) => {
    const { bench, circuit, originalLines, check } = await openExercise(key)
    const forms: (readonly PinWire[])[] = []
    const bridges = collectBridgedPinEdges(circuit)
    orderRows(originalLines, collectContacts(circuit), bridges, (wires) => forms.push(wires))
    turnSwitches(originalLines, collectChangeovers(circuit), bridges, (wires) => forms.push(wires))
    for (const wires of forms) expect(check(wires), wires.map(nameOf).join(', ')).toEqual([])
    const { lines, pins } = bench.panel
    const another = forms.findLast((wires) => wires !== originalLines) ?? originalLines
    for (const { start, end } of another) lines.connect(pins.get(start)!, pins.get(end)!)
    bench.wire()
    expect(await play(bench, proof)).toEqual(expected(proof))
  },
)
