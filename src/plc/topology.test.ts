/*
 * Runs each dialect through twelve seeded chains of 200 random edits, where the result of one edit
 * is the input of the next. After an edit the document must be free of `faults`, and at the end it
 * must export cleanly and survive the way to the engine program and back.
 */
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from './document.ts'
import { engineProgramToDocument, toEngineProgram } from './engine-program.ts'
import { exportPlcSource } from './export/index.ts'
import { editAtRandom, faults, freeze } from './testing/edits.ts'
import { Random } from './testing/random.ts'
import { DIALECTS } from './types.ts'

const sequences = DIALECTS.flatMap((dialect) => Array.from({ length: 12 }, (_, seed) => ({ dialect, seed })))
test.each(sequences)('$dialect holds together through random edits, seed $seed', ({ dialect, seed }) => {
  const random = new Random(seed)
  let document = freeze(createEmptyPlcDocument(dialect))
  for (let count = 0; count < 200; count++) {
    const { name, rung, document: next, added } = editAtRandom(document, random)
    freeze(next)
    expect(faults(next), `${name}, edit ${count}`).toEqual([])
    const known = (id: string) => JSON.stringify(document).includes(`"id":"${id}"`)
    if (added) expect([known(added), JSON.stringify(next).includes(`"id":"${added}"`)], name).toEqual([false, true])
    for (const other of next.rungs) {
      const before = document.rungs.find(({ id }) => id === other.id)
      // An untouched rung must be the very same object, not an equal copy. Branch rungs are
      // excepted, as their `branchFrom` may be remapped.
      if (other.id !== rung.id && before && !before.branchFrom) expect(other).toBe(before)
    }
    document = next
  }
  expect(exportPlcSource(document)).not.toMatch(/undefined|NaN|null/)
  const engine = JSON.parse(JSON.stringify(toEngineProgram(document)))
  expect(JSON.parse(JSON.stringify(toEngineProgram(engineProgramToDocument(engine))))).toEqual(engine)
})
