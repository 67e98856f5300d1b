import { parseSiemensAddress } from './address.ts'
import { byteAreaWidth } from './data-types.ts'
import { readOperand } from './operands.ts'
import type { LadderCompare, LadderOperand } from './types.ts'

type Bytes = 1 | 2 | 4

/** How wide an operand is where the Siemens family compares it. Bytes have no sign, so a negative constant needs a word. */
export function comparedBytes(operand: LadderOperand): Bytes {
  if (operand.kind === 'const') {
    const value = Number(operand.value)
    if (value >= 0 && value <= 255) return 1
    return value >= -32768 && value <= 32767 ? 2 : 4
  }
  try {
    return (byteAreaWidth(parseSiemensAddress(operand.ref).area) as Bytes | undefined) ?? 2
  } catch {
    return 2
  }
}

/** Both sides are compared in the width of the wider one. */
export const comparisonBytes = ({ left, right }: Pick<LadderCompare, 'left' | 'right'>): Bytes =>
  Math.max(...[left, right].map((side) => comparedBytes(readOperand<string>(side) as LadderOperand))) as Bytes
