import { expect, test } from 'vitest'
import { DIALECTS } from '#plc/types.ts'
import {
  findInstructionDefinition,
  getActionMnemonic,
  getInstructionCategory,
  getInstructionDefinition,
  getInstructionDescription,
  getInstructionMnemonic,
  getSupportedActions,
  instructionDefinitions,
  registerInstruction,
} from './index.ts'

test('each of the 61 types stands in the catalogue, and each key once', () => {
  expect(instructionDefinitions.size).toBe(61)
  const coil = findInstructionDefinition('coil')!
  expect(() => registerInstruction(coil)).toThrow('duplicate instruction registration: coil:fx')
  expect(DIALECTS.map((dialect) => getInstructionDefinition('coil', dialect)?.type)).toEqual(['coil', 'coil', 'coil'])
  expect(getInstructionDefinition('cmp', 'siemens')).toBeUndefined()
  expect(getInstructionDefinition('tof', 'fx')).toBeUndefined()
})

test('foreign type names find nothing', () => {
  for (const type of ['constructor', '__proto__', 'toString']) {
    expect(findInstructionDefinition(type)).toBeUndefined()
    expect(getInstructionMnemonic('fx', type)).toBe(type.toUpperCase())
    expect(getInstructionCategory(type)).toBe('其他')
    expect(getInstructionDescription(type)).toBe(type)
  }
  expect(getSupportedActions('constructor')).toEqual(getSupportedActions('fx'))
})

const mnemonics: [dialect: string, action: Parameters<typeof getActionMnemonic>[1], text: string][] = [
  ['fx', { type: 'ctu' }, 'COUT'],
  ['siemens', { type: 'between' }, 'RANGE'],
  ['inovance-h', { type: 'tof' }, 'TOFR'],
  ['fx', { type: 'coil', op: 'set' }, 'SET'],
  ['siemens', { type: 'mov', dataType: 'dword' }, 'MOV_DW'],
  ['siemens', { type: 'mov', dataType: 'int' }, 'MOV_W'],
  ['siemens', { type: 'blkmov' }, 'BLKMOV_B'],
  ['siemens', { type: 'cmp', dataType: 'dint' }, 'CMP'],
  ['fx', { type: 'mov', dataType: 'dword' }, 'MOV'],
]
test.each(mnemonics)('%s %o reads %s', (dialect, action, text) => {
  expect(getActionMnemonic(dialect, action)).toBe(text)
})
