/*
 * Puts the built-in examples and an empty program of each dialect through a chain of random edits.
 * After each edit the document goes through the storage gate, the validator and one scan of the
 * kernel, so an edit that leaves a broken program fails at once, with the program's name and the
 * edit in the message.
 */
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { readProgramDocument } from '#plc/gate.ts'
import { openPlcDocument } from '#plc/opening.ts'
import { editAtRandom } from '#plc/testing/edits.ts'
import { Random } from '#plc/testing/random.ts'
import { DIALECTS } from '#plc/types.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'
import { testKernel } from './testing/kernel.ts'

const kernel = await testKernel()
const programs = [
  ...builtInExampleItems.map(({ name, data }) => ({ name, open: () => openPlcDocument(data) })),
  ...DIALECTS.map((dialect) => ({ name: `an empty ${dialect} program`, open: () => createEmptyPlcDocument(dialect) })),
]

test('after every edit the program can be stored, checked and run', () => {
  for (const [seed, { name, open }] of programs.entries()) {
    // The seed is the program's place in the list, so inserting a program shifts the edits of
    // those after it.
    const random = new Random(seed)
    let document = open()
    for (let count = 0; count < 80; count++) {
      const edit = editAtRandom(document, random)
      document = edit.document
      const told = `${name}, edit ${count}: ${edit.name}`
      expect(readProgramDocument(document), told).toBe(document)
      const { program, errors } = validateLadderDocument(document)
      expect(program, `${told} ${errors}`).not.toBeNull()
      kernel.init(document.dialect)
      kernel.loadProgram(program!)
      kernel.scan(10)
    }
  }
})
