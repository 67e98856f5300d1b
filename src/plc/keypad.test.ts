/*
 * Checks the address keypad from opening a stored value to confirming a new one. Small helpers
 * build a context, start the draft from it and lay the changes of a case on top, so each test
 * states only what differs. One test links the keypad with the document checks by storing an
 * address from every enabled area and validating the result. The remaining tables cover refused
 * input and the limits of constants.
 */
import { expect, test } from 'vitest'
import { insertRungAction } from './action-edits.ts'
import { formatOperandAddress, normalizeSymbolAddress, parseSiemensAddress } from './address.ts'
import { createEmptyPlcDocument } from './document.ts'
import { getInstructionDefinition, getSupportedActions } from './instructions/index.ts'
import {
  addressFromDraft,
  buildAddressKeypadModel,
  getNumericRange,
  initAddressKeypadDraft,
  type KeypadContext,
} from './keypad.ts'
import { DIALECTS } from './types.ts'
import { validateLadderDocument } from './validate/index.ts'

/**
 * Carries no action, so the dialect alone decides which areas are allowed.
 */
const contact = (dialect: string, value: string): KeypadContext => ({
  kind: 'contact',
  title: '地址',
  paramKey: 'ref',
  value,
  dialect,
  areaKind: 'bit',
})
/**
 * The kind is numeric unless a test overrides it by spreading the result, which the tests for
 * coils and timers do.
 */
const param = (dialect: string, type: string, paramKey: string, value: string, fields = {}): KeypadContext => ({
  kind: 'numeric',
  title: '',
  paramKey,
  value,
  dialect,
  action: { id: 'a', type, ...fields },
})
/**
 * The changes replace fields of the draft that the context opens with, just as a user would alter
 * it key by key.
 */
const model = (context: KeypadContext, changes = {}) =>
  buildAddressKeypadModel(context, { ...initAddressKeypadDraft(context), ...changes })
const enabled = (context: KeypadContext, changes = {}) =>
  model(context, changes)
    .areas.filter((area) => area.enabled)
    .map(({ area }) => area)

/**
 * Leading zeros go, so X010 opens as X10. The flat Siemens number 13 is 1 * 8 + 5 and opens as
 * M1.5. An empty value falls back to the first allowed area with the number 0.
 */
const opened: [context: KeypadContext, address: string][] = [
  [contact('fx', 'X010'), 'X10'],
  [contact('siemens', 'I1.3'), 'I1.3'],
  [contact('siemens', 'M13'), 'M1.5'],
  [contact('siemens', 'V1.2'), 'V1.2'],
  [param('fx', 'mov', 'source', 'K4X0', { fxDouble: true }), 'K4X0'],
  [param('siemens', 'mov', 'source', 'VB7', { dataType: 'byte' }), 'VB7'],
  [param('fx', 'mov', 'source', ''), 'D0'],
]
test.each(opened)('$value opens as %s', (context, address) => {
  expect(addressFromDraft(context, initAddressKeypadDraft(context))).toBe(address)
  expect(model(context).preview).toMatchObject({ ok: true, error: '' })
})

test('a confirmed Siemens bit is stored by its flat number', () => {
  const context = contact('siemens', 'I1.3')
  // I1.3 is shown with a dot but stored as 1 * 8 + 3 = 11.
  const stored = normalizeSymbolAddress(addressFromDraft(context, initAddressKeypadDraft(context)))
  expect(parseSiemensAddress(stored)).toEqual({ area: 'I', index: 11 })
})

test('only areas that the instruction accepts can be chosen', () => {
  // The kind is replaced because a numeric context would ask for an operand and not for the
  // address of a device.
  const coil = { ...param('fx', 'coil', 'target', 'Y0', { op: 'out' }), kind: 'deviceRef' } as const
  expect(enabled(coil)).toEqual(['Y', 'M'])
  // Resetting reaches timers and counters as well, which an ordinary output coil may not drive.
  expect(enabled({ ...coil, action: { ...coil.action!, op: 'rst' } })).toEqual(['Y', 'M', 'T', 'C'])
  const add = param('siemens', 'add', 'left', 'VD0', { dataType: 'dint' })
  expect(enabled(add)).toEqual(['VD', 'ID', 'QD', 'MD', 'SMD', 'SD'])
  expect(model(add).dataTypes).toEqual(['int', 'dint', 'real'])
  expect(enabled({ ...param('fx', 'ton', 'timer', 'T3'), kind: 'deviceRef' })).toEqual(['T'])
})

// Guards against the keypad and the validator drifting apart. It walks through the instructions
// and their parameters, so a newly added instruction is covered without any change here.
test.each(DIALECTS)('whatever can be chosen in %s passes the checks', (dialect) => {
  for (const type of getSupportedActions(dialect)) {
    // The id has to match the rung that an empty document starts with, since the action is
    // inserted into that rung.
    const document = insertRungAction(createEmptyPlcDocument(dialect), 'rung-initial-1', type).document
    const [rung] = document.rungs
    const [action] = rung!.actions
    for (const { key, kind, areaKind } of getInstructionDefinition(type, dialect)!.params) {
      // These parameters hold plain numbers and offer no areas to choose from.
      if (kind === 'bitCount' || kind === 'preset') continue
      const isNumeric = kind === 'numericOperand'
      // The inserted action is spread in as the fields, so its own defaults, such as the data
      // type, decide what is offered.
      const context = { ...param(dialect, type, key, '', action), kind: isNumeric ? 'numeric' : kind } as KeypadContext
      for (const area of enabled(areaKind === 'bit' ? { ...context, areaKind } : context)) {
        // One low number is used throughout, because the test is about areas and not about their
        // limits.
        const ref = formatOperandAddress(area, 2)
        const changed = { ...action!, [key]: isNumeric ? { kind: 'device', ref } : ref }
        const { errors } = validateLadderDocument({ ...document, rungs: [{ ...rung!, actions: [changed] }] })
        // Only messages that name the changed parameter count; the other fields of the instruction
        // may have complaints of their own.
        expect(errors.filter((error) => error.includes(`.${key}`))).toEqual([])
      }
    }
  }
})

test('a bit group is offered in FX, eight wide for 32 bits', () => {
  // 32 bits are eight groups of four, hence the eight widths expected below.
  const mov = param('fx', 'mov', 'source', 'D0', { fxDouble: true })
  expect(model(mov).shapeOptions.map(({ value }) => value)).toEqual(['byte', 'word'])
  // The empty objects check nothing but the number of areas.
  expect(model(mov, { shape: 'byte', area: 'X' })).toMatchObject({ isBitGroupMode: true, areas: [{}, {}, {}] })
  expect(model(mov, { shape: 'byte', area: 'X' }).bitGroupWidths).toHaveLength(8)
  expect(model({ ...mov, dialect: 'inovance-h' }).shapeOptions).toHaveLength(1)
})

/**
 * The limits are quoted in the notation of the address. Octal 377 is 255, and 31.7 is 31 * 8 + 7,
 * which is 255 too. A word takes two bytes, so the last VW begins at 8190 when byte 8191 is the
 * end.
 */
const refused: [context: KeypadContext, changes: object, error: string][] = [
  [contact('fx', 'X0'), { indexText: '18' }, '八进制'],
  [contact('fx', 'X0'), { indexText: '400' }, '最大 377'],
  [contact('fx', 'M0'), { indexText: '' }, '请输入地址编号'],
  [contact('siemens', 'I0.0'), { indexText: '32' }, '最大 31.7'],
  [param('siemens', 'mov', 'source', 'VW0'), { indexText: '8191' }, '最大 8190'],
]
test.each(refused)('%o with %o is refused', (context, changes, error) => {
  expect(model(context, changes).preview.error).toContain(error)
})

test('a Siemens timer is told the numbers of its kind', () => {
  const { preview, maxIndexLabel } = model(param('siemens', 'tonr', 'timer', 'T64'))
  // The bands are listed for tonr only, and the highest label comes from the end of the last band.
  expect(preview.detailLines).toEqual(['可用 T0、T1-T4、T5-T31、T64、T65-T68、T69-T95'])
  expect(maxIndexLabel).toBe('95')
})

/**
 * Covers the sources of a range one by one: the plain word, the doubled FX instruction, a counter
 * that is 32 bits wide, and the Siemens data type of the instruction or the parameter.
 */
const ranges: [context: KeypadContext, max: number, label: string][] = [
  [param('fx', 'mov', 'source', ''), 32767, '十进制'],
  [param('fx', 'mov', 'source', '', { fxDouble: true }), 2147483647, '双字'],
  [param('fx', 'ctu', 'preset', '', { counter: 'C200' }), 2147483647, '双字'],
  [param('siemens', 'mov', 'source', '', { dataType: 'byte' }), 255, '字节'],
  [param('siemens', 'add', 'left', '', { dataType: 'real' }), 3.4028235e38, '实数'],
  [param('siemens', 'trunc', 'source', ''), 3.4028235e38, '实数'],
]
/**
 * Presets begin at 1 except for the counter that runs both ways, which accepts negative values.
 */
const least: [type: string, counter: string | undefined, min: number][] = [
  ['ton', undefined, 1],
  ['ctu', 'C0', 1],
  ['ctud', 'C0', -32768],
]
test.each(least)('a preset of %s %s begins at %d', (type, counter, min) => {
  expect(getNumericRange(param('siemens', type, 'preset', '', { counter }))).toMatchObject({ min, max: 32767 })
})
test.each(ranges)('%o takes constants up to %d', (context, max, label) => {
  expect(getNumericRange(context)).toMatchObject({ max, label })
})
