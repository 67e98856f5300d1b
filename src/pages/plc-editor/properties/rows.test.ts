/*
 * Checks the rows of the property sheet together with the keypad behind them. Each test inserts an
 * instruction into an empty program, reads its rows through selectedElement and rowsOf, and in
 * most cases sends a value back through withEntered. What is compared is the resulting document,
 * the text of a row or the exported source, so a mismatch between showing a value and storing it
 * comes to light here.
 */
import { expect, test } from 'vitest'
import { enteredBy, withEntered } from '#pages/plc-editor/keypad/entered.ts'
import { checkValue, isValueEntry, openEntry, pressDigits, pressPoint } from '#pages/plc-editor/keypad/entry.ts'
import { selectedElement } from '#pages/plc-editor/program/selected.ts'
import { insertRungAction } from '#plc/action-edits.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { exportPlcSource } from '#plc/export/index.ts'
import { actionChoices } from '#plc/instructions/index.ts'
import { buildAddressKeypadModel } from '#plc/keypad.ts'
import { setActionAddress, setDataType } from '#plc/param-edits.ts'
import { DIALECTS } from '#plc/types.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'
import { rowsOf } from './rows.ts'

const rungId = 'rung-initial-1'

for (const dialect of DIALECTS) {
  test(`every instruction has its rows, and confirming what stands there changes nothing: ${dialect}`, () => {
    for (const { key } of actionChoices(dialect)) {
      // An instruction that is not found again under this id yields a selection without an action
      // and hence no rows, which the count below reports.
      const { document, id: actionId = '' } = insertRungAction(createEmptyPlcDocument(dialect), rungId, key)
      const target = { kind: 'action', rungId, actionId } as const
      const rows = rowsOf(dialect, selectedElement(document, target)!)
      expect(rows.filter(({ text, options }) => text || options).length, key).toBeGreaterThan(0)
      for (const { label, keypad, steps } of rows) {
        // Scalar keypads come from the pulse rows and edit the setup on the sheet. The document
        // holds none of those numbers, so there is nothing to compare.
        if (keypad && keypad.kind !== 'scalar') {
          const entry = openEntry(keypad)
          const check = isValueEntry(keypad, entry)
            ? checkValue(keypad, entry.value)
            : buildAddressKeypadModel(keypad, entry.draft).preview
          expect(check.ok, `${key} ${label}: ${check.error}`).toBe(true)
          // The entry is opened and confirmed without a key pressed. A default in the keypad
          // context that differs from what the inserted action holds would show up as a changed
          // document.
          expect(withEntered(document, target, keypad, enteredBy(keypad, entry)), `${key} ${label}`).toEqual(document)
        }
        // One step up, then one down. Only the validation errors are compared, so the two
        // documents themselves may differ.
        const stepped = steps?.edit(-1)(steps.edit(1)(document))
        if (stepped)
          expect(validateLadderDocument(stepped).errors, `${key} ${label}`).toEqual(
            validateLadderDocument(document).errors,
          )
      }
    }
  })
}

// The same address under three dialects: the first two name the direction relay of C200, while
// Siemens knows it as a plain 16-bit counter.
test.each([
  ['fx', 'M8200'],
  ['inovance-h', 'M8200'],
  ['siemens', '16 位计数器'],
] as const)('%s: what C200 counts', (dialect, text) => {
  const { document, id: actionId = '' } = insertRungAction(createEmptyPlcDocument(dialect), rungId, 'ctu')
  const counting = setActionAddress(document, rungId, actionId, 'counter', 'C200')
  const rows = rowsOf(dialect, selectedElement(counting, { kind: 'action', rungId, actionId })!)
  expect(rows.find(({ label }) => label === '预置')!.hint).toContain(text)
})

test('a real constant shows its fraction', () => {
  const { document, id: actionId = '' } = insertRungAction(createEmptyPlcDocument('siemens'), rungId, 'add')
  const target = { kind: 'action', rungId, actionId } as const
  // Row 0 is the left operand: Siemens has no width row, and the labels of 'add' begin with it.
  const keypad = rowsOf('siemens', selectedElement(document, target)!)[0]!.keypad!
  const edited = withEntered(document, target, keypad, { constant: 3.5, dataType: 'real' })
  expect(rowsOf('siemens', selectedElement(edited, target)!)[0]).toMatchObject({ label: '被加数', text: '3.5' })
})

test.each([
  ['VD0', 37.5, 'LDR> VD0, 37.5'],
  ['VW0', 37, 'LDW> VW0, 37'],
])('what %s is compared with may be %d', (ref, value, written) => {
  const left = { kind: 'device', ref } as const
  const condition = { id: 'c', type: 'compare', op: 'gt', left, right: { kind: 'const', value: 0 } } as const
  const { document, id = '' } = insertRungAction(createEmptyPlcDocument('siemens'), rungId, 'add')
  // The addition makes VD0 a real. The comparison itself names no type, so the first case is
  // exported as LDR and the one on VW0, which nothing makes real, as LDW.
  const adding = setActionAddress(setDataType(document, rungId, id, 'real'), rungId, id, 'target', 'VD0')
  const program = { ...adding, rungs: [{ ...adding.rungs[0]!, condition }] }
  const target = { kind: 'logic', rungId, nodeId: 'c' } as const
  // Row 0 is the sign and row 1 the left side, so row 2 is the constant on the right.
  const keypad = rowsOf('siemens', selectedElement(program, target)!)[2]!.keypad!
  let entry = openEntry(keypad)
  for (const key of '37.5') entry = key === '.' ? pressPoint(keypad, entry) : pressDigits(keypad, entry, key)
  // Both cases type 37.5. Next to VW0 the check refuses the fraction, and withEntered, given 37.5
  // all the same, stores 37.
  expect(checkValue(keypad, entry.value).error).toBe(Number.isInteger(value) ? '常量必须是整数' : '')
  const edited = withEntered(program, target, keypad, { constant: 37.5 })
  expect(rowsOf('siemens', selectedElement(edited, target)!)[2]!.text).toBe(String(value))
  expect(exportPlcSource(edited)).toContain(written)
})
