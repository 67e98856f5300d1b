import { expect, test } from 'vitest'
import { insertRungAction } from './action-edits.ts'
import { displayFormat } from './display.ts'
import { createEmptyPlcDocument } from './document.ts'
import { readProgramDocument } from './gate.ts'
import { getInstructionDefinition, getSupportedActions } from './instructions/index.ts'
import { normalizePlcDocument } from './legacy.ts'
import { allActions } from './rungs.ts'
import { addOutputBranch, addParallelBranchAtNode } from './topology.ts'
import { DIALECTS, type Dialect, type PlcProgramDocument } from './types.ts'

function programWith(dialect: Dialect, types: readonly string[]): PlcProgramDocument {
  const rungId = 'rung-initial-1'
  let document = createEmptyPlcDocument(dialect)
  for (let count = 0; count < 3; count++) document = addParallelBranchAtNode(document, rungId).document
  for (const type of types) document = insertRungAction(document, rungId, type).document
  return addOutputBranch(document, rungId, document.rungs[0]!.condition.id).document
}

test.each(DIALECTS)('a sound %s program passes as the same object', (dialect) => {
  const document = programWith(dialect, getSupportedActions(dialect))
  expect(normalizePlcDocument(document)).toBe(document)
})

/** What the rest of the app does without looking twice. */
function showAndEdit(document: PlcProgramDocument) {
  const format = displayFormat(document.dialect, document.metadata.symbolTable)
  for (const rung of document.rungs) {
    for (const action of allActions(rung)) {
      const definition = getInstructionDefinition(action.type, document.dialect)
      definition?.getVisual(action, format)
      definition?.getInlineRenderText(action, format)
    }
    insertRungAction(document, rung.id, 'coil')
  }
}

const JUNK = [null, 5, 'x', '', {}, [], [null], true, { kind: 'device' }]

test.each(DIALECTS)('a %s program can be shown and edited whatever one of its values is', (dialect) => {
  for (const [offset, type] of getSupportedActions(dialect).entries()) {
    const json = JSON.stringify(programWith(dialect, [type]))
    const count = json.match(/"[^"]*":/g)!.length
    for (let spoiled = 0; spoiled < count; spoiled++) {
      let left = spoiled
      const junk = JUNK[(spoiled + offset) % JUNK.length]
      showAndEdit(readProgramDocument(JSON.parse(json, (key, value) => (key && left-- === 0 ? junk : value))))
    }
  }
})

test('a program nested without end is refused', () => {
  let condition: object = { id: 'n', type: 'series', children: [] }
  for (let depth = 0; depth < 20_000; depth++) condition = { id: `n${depth}`, type: 'series', children: [condition] }
  expect(() => normalizePlcDocument({ rungs: [{ id: 'r', condition, actions: [] }] })).toThrow('嵌套过深')
})
