import { expect, test } from 'vitest'
import { DIALECTS } from '#plc/types.ts'
import {
  actionChoices,
  findInstructionDefinition,
  getActionMnemonic,
  getInstructionCategory,
  getInstructionDefinition,
  getInstructionDescription,
  getInstructionMnemonic,
  getSupportedActions,
  registerInstruction,
} from './index.ts'

test('each key stands in the catalogue once', () => {
  const coil = findInstructionDefinition('coil')!
  expect(() => registerInstruction(coil)).toThrow('duplicate instruction registration: coil:fx')
  expect(DIALECTS.map((dialect) => getInstructionDefinition('coil', dialect)?.type)).toEqual(['coil', 'coil', 'coil'])
  expect(getInstructionDefinition('cmp', 'siemens')).toBeUndefined()
  expect(getInstructionDefinition('tof', 'fx')).toBeUndefined()
})

test('the picker offers the instructions of a dialect, SET and RST beside the coil', () => {
  const offered = (dialect: string) => actionChoices(dialect).map(({ key }) => key)
  expect(offered('fx').join(' ')).toBe(
    'coil coil-set coil-rst ton ctu mov cml bmov fmov xch bcd bin wand wor wxor swap add sub mul div inc dec neg ' +
      'cmp between rol ror sfl sfr wsfl wsfr sft sftr plsy',
  )
  expect(offered('siemens').join(' ')).toBe(
    'coil coilrange-set coilrange-rst sr rs ton tonr tof ctu ctd ctud mov inv itd dti bcdi ibcd round trunc blkmov ' +
      'add sub mul div inc dec shl shr srol sror sft pls',
  )
  expect(actionChoices('siemens')[1]).toEqual({
    key: 'coilrange-set',
    title: 'SET',
    desc: '位/位范围置位',
    group: '位操作',
  })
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
