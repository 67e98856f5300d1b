import type { Dialect } from '#plc/types.ts'

export type Role =
  | 'input'
  | 'output'
  /** What the inputs are measured against. */
  | 'inputCommon'
  /** What a group of outputs switches. */
  | 'outputCommon'
  /** The other pole of a group's supply, where it has a terminal. */
  | 'outputReturn'
  | 'live'
  | 'neutral'
  | 'earth'
  /** The PLC's own 24 V for sensors. */
  | 'plus24'
  | 'minus24'

export interface Terminal {
  readonly mark: string
  readonly role: Role
  /** Of an input or output, as the program numbers it: I1.5 and X15 are 13. */
  readonly index: number
  /** Which outputs share a common. */
  readonly group: number
}

const ROLES: Readonly<Record<string, Role>> = {
  '1M': 'inputCommon',
  'S/S': 'inputCommon',
  L1: 'live',
  L: 'live',
  N: 'neutral',
  E: 'earth',
  'L+': 'plus24',
  M: 'minus24',
  '24V': 'plus24',
  '0V': 'minus24',
}

/** How the commons are marked, and how far their number is from the group's. */
const COMMONS: readonly (readonly [pattern: RegExp, role: Role, first: number])[] = [
  [/^(\d)L$/, 'outputCommon', 1],
  [/^(\d)L\+$/, 'outputCommon', 2],
  [/^(\d)M$/, 'outputReturn', 2],
  [/^COM(\d)$/, 'outputCommon', 1],
  [/^\+V(\d)$/, 'outputCommon', 0],
]
/** The last group of the smaller PLC with relays has a common without a number. */
const LAST_COMMON = { mark: 'COM', group: 4 }

/** What a terminal is, by its marking. `groups` holds the number of outputs in each group. */
export function readTerminal(mark: string, groups: readonly number[]): Terminal {
  const role = ROLES[mark]
  if (role) return { mark, role, index: -1, group: -1 }
  if (mark === LAST_COMMON.mark) return { ...LAST_COMMON, role: 'outputCommon', index: -1 }
  for (const [pattern, commonRole, first] of COMMONS) {
    const number = pattern.exec(mark)?.[1]
    if (number) return { mark, role: commonRole, index: -1, group: Number(number) - first }
  }
  const index = numberOf(mark)
  const isInput = /^[IX]/.test(mark)
  return { mark, role: isInput ? 'input' : 'output', index, group: isInput ? -1 : groupOf(index, groups) }
}

/** "Q1.3" counts bytes of eight bits, "Y13" is octal. */
function numberOf(mark: string): number {
  const [byte, bit] = mark.slice(1).split('.')
  return bit === undefined ? Number.parseInt(byte!, 8) : 8 * Number(byte) + Number(bit)
}

function groupOf(index: number, groups: readonly number[]): number {
  let last = 0
  return groups.findIndex((size) => {
    last += size
    return index < last
  })
}

/** The areas of inputs and outputs, as programs name them. */
export const AREAS: Readonly<Record<'siemens' | 'fx', { input: string; output: string }>> = {
  siemens: { input: 'I', output: 'Q' },
  fx: { input: 'X', output: 'Y' },
} satisfies Partial<Record<Dialect, unknown>>
