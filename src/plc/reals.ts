// Which double words of a Siemens program hold real numbers. Nothing declares them: the instructions that use them tell.
import { normalizeSymbolAddress } from './address.ts'
import { dataTypeAt } from './instructions/index.ts'
import { readOperand } from './operands.ts'
import { allActions } from './rungs.ts'
import type { LadderAction, LadderCompare, LadderOperand, PlcProgramDocument } from './types.ts'

/** Their addresses, as the symbol table has them. */
export type Reals = ReadonlySet<string>

export function realsOf({ dialect, rungs }: Pick<PlcProgramDocument, 'dialect' | 'rungs'>): Reals {
  const actions = dialect === 'siemens' ? rungs.flatMap(allActions) : []
  const reals = new Set(actions.flatMap(realsIn))
  const copies = new Map<string, string[]>()
  for (const { source, target } of actions.filter(({ type }) => type === 'mov')) {
    const from = readOperand<string>(source)
    if (from.kind !== 'device') continue
    const place = normalizeSymbolAddress(from.ref)
    const targets = copies.get(place) ?? []
    targets.push(normalizeSymbolAddress(target))
    copies.set(place, targets)
  }
  // A copy of a real number is one too. So are the copies of that: they come up later in the same turn.
  for (const place of reals) for (const copy of copies.get(place) ?? []) reals.add(copy)
  return reals
}

function realsIn(action: LadderAction): string[] {
  const keys = (['source', 'left', 'right', 'target'] as const).filter((key) => action[key])
  return keys.flatMap((key) => {
    const operand = readOperand<string>(action[key])
    return operand.kind === 'device' && dataTypeAt(action, key) === 'real' ? normalizeSymbolAddress(operand.ref) : []
  })
}

/** Both sides are compared as real numbers as soon as one is. */
export const comparesReals = (reals: Reals, { left, right }: Pick<LadderCompare, 'left' | 'right'>) =>
  isReal(reals, left) || isReal(reals, right)

/** The comparison as the devices make it: where no real number is, the fraction of a constant doesn't count. */
export function asCompared(reals: Reals, node: LadderCompare): LadderCompare {
  if (comparesReals(reals, node)) return node
  const whole = (side: LadderOperand | undefined): LadderOperand =>
    side?.kind === 'const' ? { ...side, value: Math.trunc(side.value) } : side!
  return { ...node, left: whole(node.left), right: whole(node.right) }
}

export function isReal(reals: Reals, value: unknown): boolean {
  const operand = readOperand<string>(value)
  return operand.kind === 'device' && reals.has(normalizeSymbolAddress(operand.ref))
}
