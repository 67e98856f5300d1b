/*
 * Takes the checker's own generators of equivalent circuits and verifies that what they produce
 * really is equivalent. The generators hand their variants to a callback; here that callback
 * stores them instead of judging them. Everything stored must pass the checker, and a smaller set
 * is also operated through the proof of the exercise.
 */
import { expect, test } from 'vitest'
import { collectBridgedPinEdges, collectChangeovers, collectContacts } from '#catalogue/devices/pin-labels.ts'
import type { PinWire } from '#catalogue/devices/wire-sets.ts'
import { nameOf, openExercise } from '#content/testing/open-exercise.ts'
import { expected } from '#content/testing/play.ts'
import { orderRows, turnSwitches } from '#view/wiring/checker/equal-circuits.ts'
import { changePhases, moveOverloadContacts, reorderLine, turnSupply } from '#view/wiring/checker/equal-feeds.ts'
import { EXERCISE_SOURCES } from './sources.ts'

test.for(EXERCISE_SOURCES)(
  '$key: in another order, fed in another way or on other phases it is right and works',
  async ({ key, proof }) => {
    const { circuit, originalLines, check, run } = await openExercise(key)
    const forms: (readonly PinWire[])[] = []
    const bridges = collectBridgedPinEdges(circuit)
    // Returns the new length of the list, so the generator gets a number of at least 1 and never
    // 0.
    const countFaults = (wires: readonly PinWire[]) => forms.push(wires)
    orderRows(originalLines, collectContacts(circuit), bridges, countFaults)
    turnSwitches(originalLines, collectChangeovers(circuit), bridges, countFaults)
    // Compared by identity: the last variant that is not the original array itself is played, or
    // the original if there is none.
    const played = new Set([forms.findLast((wires) => wires !== originalLines) ?? originalLines])
    const comparison = {
      countFaults: (wires: readonly PinWire[]) => played.add(wires).size,
      findPlaces: () => String,
      isWired: () => true,
    }
    // Each generator starts from the original wires, so their changes are not piled on one
    // another.
    for (const choose of [moveOverloadContacts, changePhases, reorderLine, turnSupply])
      choose(originalLines, circuit, bridges, comparison)
    // The checker sees both collections; running the steps is left to the smaller one below.
    for (const wires of [...forms, ...played]) expect(check(wires), wires.map(nameOf).join(', ')).toEqual([])
    for (const wires of played) expect(await run(wires, proof), wires.map(nameOf).join(', ')).toEqual(expected(proof))
  },
)
