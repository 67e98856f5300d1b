import { DIALECTS, type LadderAction } from '#plc/types.ts'
import type { InstructionRow } from './definition.ts'

/** A dialect that isn't known counts as "fx". */
export function mnemonicOf({ mnemonic }: Pick<InstructionRow, 'mnemonic'>, dialect: string): string {
  return typeof mnemonic === 'string' ? mnemonic : mnemonic[DIALECTS.find((known) => known === dialect) ?? 'fx']
}

/** The action's Siemens data type, or the instruction's default when it has none or one that doesn't fit. */
export function dataTypeOf({ typed }: Pick<InstructionRow, 'typed'>, action: Pick<LadderAction, 'dataType'>) {
  return typed ? (typed.allowed.find((dataType) => dataType === action.dataType) ?? typed.default) : 'word'
}

export const typedMnemonicOf = (
  row: Pick<InstructionRow, 'mnemonic' | 'typed'>,
  action: Pick<LadderAction, 'dataType'>,
) => row.typed?.mnemonics?.[dataTypeOf(row, action)] ?? mnemonicOf(row, 'siemens')
