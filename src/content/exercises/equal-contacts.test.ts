/*
 * Checks that the wiring checker accepts a solution built with other, equally good contacts, and
 * still finds the known mistake in it. A solution is rewritten at random: contacts trade places
 * within their set of equals, and the terminals of each net are then joined in a new order. The
 * same exchange is applied to the wrong wire, so that it is still the same mistake in the new
 * wiring. Finally one rewritten solution is played through the exercise's proof, except where
 * two-way switches are involved.
 */
import { expect, test } from 'vitest'
import { collectEqualParts, type DevicePart } from '#catalogue/devices/pin-labels.ts'
import { buildPinUnionFind, isSameWire, type PinWire, pinsOfWires, remapWires } from '#catalogue/devices/wire-sets.ts'
import { nameOf, openExercise } from '#content/testing/open-exercise.ts'
import { expected } from '#content/testing/play.ts'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { EXERCISE_SOURCES } from './sources.ts'

/**
 * Random rearrangements tried for each exercise; every round checks one correct wiring and one
 * with the mistake.
 */
const ROUNDS = 30

/** As a trainee wires it who knows what each contact does, but not which of its numbers the solution bears. */
function asAnother(random: () => number, wires: readonly PinWire[], sets: readonly DevicePart[][]) {
  // Each item draws its sort key once, before sorting. Drawing inside the comparator would give
  // contradictory answers for the same pair.
  const shuffled = <Item>(items: Iterable<Item>) =>
    Array.from(items, (item) => ({ item, at: random() }))
      .sort((a, b) => a.at - b.at)
      .map(({ item }) => item)
  // Taken from the wires before anything moves, because it tells which ends of the solution's own
  // contacts are connected.
  const used = pinsOfWires(wires)
  // Maps each terminal of the solution to the one that takes over its wires.
  const moved = new Map<string, string>()
  for (const parts of sets) {
    // A shuffled copy of the same set, so parts[at] moves to by[at] and no two contacts land on
    // the same one.
    const by = shuffled(parts)
    for (const [at, { terminals, changeover, isDirected }] of parts.entries()) {
      // A copy, since its entries are exchanged below and the parts are used again in later
      // rounds.
      const serving = [...by[at]!.terminals]
      // Indexes of the ends that carry a wire; one end may offer several pins, and one wired pin
      // is enough.
      const inUse = terminals.flatMap((pins, end) => (pins.some((pin) => used.has(pin)) ? end : []))
      // A plain contact may be turned round. A changeover with three wired ends may not, as its
      // common end would trade places with an output; with two wired ends it serves as a simple
      // contact. Directed parts keep their ends.
      if (!isDirected && (!changeover || inUse.length === 2)) {
        // Read out in full before serving is written to. With inUse [0, 2] and the shuffled order
        // [2, 0], the two ends swap and end 1 stays as it is.
        const ends = shuffled(inUse).map((end) => serving[end]!)
        inUse.forEach((end, turn) => {
          serving[end] = ends[turn]!
        })
      }
      terminals.forEach((pins, end) => {
        // One clamp is picked per end, and all pins of the end go to it, so wires that shared an
        // end still meet.
        const [clamp] = shuffled(serving[end]!)
        for (const pin of pins) moved.set(pin, clamp!)
      })
    }
  }
  const equal = remapWires(wires, moved)
  // Shuffling the pins first varies the order in which a net lists them, and with it the wires
  // drawn below.
  const nets = buildPinUnionFind(new Set(shuffled(pinsOfWires(equal))), equal).groups
  // Joins each pin after the first to a random earlier one, which gives a net of n pins exactly n
  // - 1 wires and no loop. For pins[3], at is 2, so the partner is one of pins[0] to pins[2].
  const joined = [...nets.values()].flatMap((pins) =>
    pins.slice(1).map((start, at) => ({ start, end: pins[Math.floor(random() * (at + 1))]! })),
  )
  // The map goes back too, because the caller has to move the wrong wire in the same way.
  return { moved, wires: joined }
}

test.for(EXERCISE_SOURCES)(
  '$key: with other contacts that do the same it is right and works, with its mistake it is wrong',
  async ({ key, panel, proof, mistake: [right, wrong] }) => {
    const { wireOf, circuit, originalLines, check, run } = await openExercise(key)
    // Seeded from the key, so a failing round comes back on the next run.
    const random = seeded(key.length)
    const sets = collectEqualParts(circuit)
    // The solution without the wire that the mistake replaces.
    const others = originalLines.filter((wire) => !isSameWire(wire, wireOf(right)))
    for (let round = 0; round < ROUNDS; round++) {
      const { wires } = asAnother(random, originalLines, sets)
      expect(check(wires), wires.map(nameOf).join(', ')).toEqual([])
      const { wires: rest, moved } = asAnother(random, others, sets)
      // Must use the map of this very rearrangement; another one would put the wrong wire on
      // unrelated contacts.
      const [mistake] = remapWires([wireOf(wrong)], moved)
      const found = check([...rest, mistake!]).map(({ lineId }) => lineId)
      // Asks that the mistake be among the findings, not that it be the sole one.
      expect(found, rest.map(nameOf).join(', ')).toContain(nameOf(mistake!))
    }
    // A lamp on two-way switches is on in other positions of theirs.
    if (Object.values(panel.devices).includes('OnOffSprite')) return
    // Stands outside the loop, so one rearrangement per exercise is operated step by step, while
    // the rounds above are judged by the checker alone.
    expect(await run(asAnother(random, originalLines, sets).wires, proof)).toEqual(expected(proof))
  },
)
