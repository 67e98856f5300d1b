// Runs in the browser: what the PLC editor does with a long program, timed.
import { insertRungAction, setCoilOp } from '#plc/action-edits.ts'
import { makeDefaultContact } from '#plc/defaults.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { engineProgramToDocument, toEngineProgram } from '#plc/engine-program.ts'
import { exportPlcSource } from '#plc/export/index.ts'
import { getSupportedActions } from '#plc/instructions/index.ts'
import { removeLogicNode } from '#plc/removal.ts'
import { addOutputBranch, addParallelBranchAtNode, insertLogicNode } from '#plc/topology.ts'
import type { Dialect, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'

/**
 * Has to stay above 150, since `measure` makes its edits on the rung with that index.
 */
const RUNGS = 300

/** Every rung with five contacts, one more in parallel, a coil and one other instruction. */
function longProgram(dialect: Dialect): PlcProgramDocument {
  const types = getSupportedActions(dialect).filter((type) => !type.startsWith('step'))
  let document: PlcProgramDocument = { ...createEmptyPlcDocument(dialect), rungs: [] }
  for (let number = 0; number < RUNGS; number++) {
    const id = `r${number}`
    // The addresses wrap at 200, so later rungs share contacts with earlier ones: rung 199 reads
    // M199, M0, M1, M2 and M3. Contacts 0, 2 and 4 are normally open, 1 and 3 normally closed.
    const contacts = Array.from({ length: 5 }, (_, index) => ({
      id: `${id}-c${index}`,
      type: 'contact' as const,
      op: index % 2 ? 'nc' : 'no',
      ref: `M${(number + index) % 200}`,
    }))
    const rung: LadderRung = {
      id,
      title: id,
      condition: { id: `${id}-s`, type: 'series', children: contacts },
      actions: [],
    }
    // The rung has to be in the document before the three edits below, which find it by its id.
    // Each edit hands back a document that the next one starts from.
    document = { ...document, rungs: [...document.rungs, rung] }
    document = addParallelBranchAtNode(document, id, `${id}-c2`).document
    document = insertRungAction(document, id, 'coil').document
    // Goes round the list of instructions, so that the program holds a mixture: with 20 types,
    // rung 45 would get the one at index 5.
    document = insertRungAction(document, id, types[number % types.length]!).document
  }
  return document
}

/** The median of many runs, in ms. */
function time(work: () => unknown, runs = 100): number {
  // The work has to be synchronous: with a promise the clock would stop before the work is done.
  const times = Array.from({ length: runs }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  // Sorting needs the comparison, as numbers would otherwise be ordered as text. For 100 runs this
  // takes index 50, the upper of the two middle values, so a few slow runs hardly show.
  return times.sort((a, b) => a - b)[runs >> 1]!
}

export function measure(dialect: Dialect): Record<string, number> {
  // Built once, outside the timing, and handed to each run. The figures are comparable only as
  // long as the edits leave this document as it is.
  const document = longProgram(dialect)
  // Converted beforehand, so that 'convert back' times the way back alone.
  const program = toEngineProgram(document)
  const rung = document.rungs[150]!
  return {
    convert: time(() => toEngineProgram(document)),
    check: time(() => validateLadderDocument(document)),
    export: time(() => exportPlcSource(document)),
    'convert back': time(() => engineProgramToDocument(program)),
    'insert a contact': time(() => insertLogicNode(document, rung.id, makeDefaultContact(document, rung))),
    'add a parallel branch': time(() => addParallelBranchAtNode(document, rung.id, `${rung.id}-c1`)),
    'add an output': time(() => addOutputBranch(document, rung.id, `${rung.id}-c1`)),
    'add an instruction': time(() => insertRungAction(document, rung.id, 'mov')),
    'remove a contact': time(() => removeLogicNode(document, rung.id, `${rung.id}-c1`)),
    'change a coil': time(() => setCoilOp(document, rung.id, rung.actions[0]!.id, 'set')),
  }
}
