/*
 * Holds `selectionTools` to what the program's edits can do: the tool `switch` may be offered for
 * an element exactly when `setContactOperation` changes the document for it.
 */
import { expect, test } from 'vitest'
import { setContactOperation } from '#plc/condition-edits.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { LadderLogicNode } from '#plc/types.ts'
import { selectionTools } from './selection-tools.ts'

const contact: LadderLogicNode = { id: 'x', type: 'contact', op: 'no', ref: 'X0' }
const edge: LadderLogicNode = { id: 'x', type: 'rlo', op: 'rise' }

test.each<[string, LadderLogicNode]>([
  ['a contact', contact],
  ['an edge', edge],
  [
    'a parallel group',
    {
      id: 'x',
      type: 'parallel',
      children: [
        { ...contact, id: 'y' },
        { ...edge, id: 'z' },
      ],
    },
  ],
])('another kind is offered only where it can take the place of %s', (_, node) => {
  const document = createEmptyPlcDocument('fx')
  const rung = { ...document.rungs[0]!, condition: node }
  const program = { document: { ...document, rungs: [rung] }, state: { slot: null } }
  // The commands are left empty, since the tools are listed here and never run.
  const parts = { program, selected: { value: { rung, node } }, rungs: {}, editing: {}, choosing: {}, texts: {} }
  const { tools } = selectionTools(parts as never)!
  const changed = setContactOperation(program.document, rung.id, 'x', 'compare')
  // Compared by identity: an edit that doesn't apply is expected to hand back the very same
  // document, not an equal copy.
  expect(tools.some(({ id }) => id === 'switch')).toBe(changed !== program.document)
})
