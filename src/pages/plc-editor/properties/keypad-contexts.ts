// What the keypad is asked for, for each place of an element where an address or a number stands.
import type { Selected } from '#pages/plc-editor/program/selected.ts'
import { comparedBytes } from '#plc/comparison.ts'
import { plainFormat } from '#plc/display.ts'
import { findParam } from '#plc/instructions/index.ts'
import type { KeypadContext } from '#plc/keypad.ts'
import { isBitGroup, readOperand } from '#plc/operands.ts'
import { isReal, realsOf } from '#plc/reals.ts'
import type { Dialect, LadderAction, LadderCompare, LadderLogicNode, PlcProgramDocument } from '#plc/types.ts'

const EDGES: Readonly<Record<string, string>> = { rise: 'rising', fall: 'falling' }

/** A contact; also an edge of the power, which is an edge contact without an address. */
export function asContact(node: LadderLogicNode | undefined): { op: string; ref: string } | null {
  if (node?.type === 'contact') return node
  return node?.type === 'rlo' && Object.hasOwn(EDGES, node.op) ? { op: EDGES[node.op]!, ref: '' } : null
}
export const isEdge = (op: string) => op === 'rising' || op === 'falling'

export const contactContext = (dialect: Dialect, { op, ref }: { op: string; ref: string }): KeypadContext => ({
  kind: 'contact',
  title: '地址',
  paramKey: 'ref',
  value: plainFormat(dialect).formatDeviceRef(ref),
  dialect,
  areaKind: 'bit',
  allowEmpty: isEdge(op),
})

/** Stored operands read as people write them; a constant is typed anew, beginning with what it is. */
function shownValue(dialect: Dialect, value: unknown): Pick<KeypadContext, 'value' | 'constValue' | 'bitGroup'> {
  const operand = readOperand<string>(value ?? 0)
  if (operand.kind === 'const') return { value: '', constValue: operand.value }
  return { value: plainFormat(dialect).formatOperand(operand), bitGroup: isBitGroup(operand) }
}

export function compareContext(
  document: PlcProgramDocument,
  node: LadderCompare,
  side: 'left' | 'right',
  title: string,
): KeypadContext {
  const { dialect } = document
  const other = node[side === 'left' ? 'right' : 'left']
  return {
    kind: 'compareOperand',
    title,
    paramKey: side,
    dialect,
    constType: isReal(realsOf(document), other) ? 'real' : comparedBytes(readOperand(other)) === 4 ? 'dword' : 'word',
    ...shownValue(dialect, node[side]),
  }
}

const KINDS: Readonly<Record<string, KeypadContext['kind']>> = { numericOperand: 'numeric', movTarget: 'movTarget' }

export function actionContext(
  dialect: Dialect,
  action: LadderAction,
  key: keyof LadderAction,
  title: string,
): KeypadContext {
  const param = findParam(action.type, key)
  return {
    kind: KINDS[param?.kind ?? ''] ?? 'deviceRef',
    title,
    paramKey: key,
    action,
    dialect,
    areaKind: param?.areaKind === 'bit' ? 'bit' : undefined,
    ...shownValue(dialect, action[key] ?? (param?.kind === 'numericOperand' ? 0 : '')),
  }
}

/** Elements that are little more than one address: editing them begins with that. */
export function mainContext(dialect: Dialect, { node, action }: Selected): KeypadContext | null {
  const contact = asContact(node)
  if (contact) return contactContext(dialect, contact)
  switch (action?.type) {
    case 'coil':
      return actionContext(dialect, action, 'target', '地址')
    case 'sr':
    case 'rs':
      return actionContext(dialect, action, 'bit', '地址')
    case 'inc':
    case 'dec':
      return actionContext(dialect, action, 'target', '目标')
    default:
      return null
  }
}
