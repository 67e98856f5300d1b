// The two ways in which addresses, operands, conditions and actions are rewritten between document and engine program:
// one for the FX family, one for Siemens. What a stored program has in the wrong shape passes unchanged, so that the
// checks can name it; only addresses and unknown instructions throw.
import { formatFxAddress, formatSiemensAddress, parseFxAddress, parseSiemensAddress } from './address.ts'
import { getInstructionDefinition, type InstructionAdapterContext } from './instructions/index.ts'
import { isBitGroupBase, readOperand } from './operands.ts'
import type {
  DeviceRef,
  EngineAction,
  EngineLogicNode,
  EngineOperand,
  LadderAction,
  LadderLogicNode,
  LadderOperand,
  LogicNodeOf,
} from './types.ts'

/**
 * Stricter than a plain address: a word device such as D0 parses as an address but is refused here
 * as the base of a bit group. A missing value is printed as empty text in the message, so the
 * message still reads as a whole.
 */
function parseBitGroupBase(text: unknown): DeviceRef {
  if (!isBitGroupBase(text)) throw new Error(`非法 FX 位组基地址: ${text ?? ''}`)
  return parseFxAddress(text)
}

/**
 * Constants come back as readOperand gives them, and whatever is neither constant nor bit group is
 * parsed as a device. The reference 'D5' becomes area D with index 5, while a bit group takes the
 * stricter check above and keeps its nibbleCount.
 */
export function numericToEngine(value: LadderOperand): EngineOperand {
  const operand = readOperand<string>(value)
  if (operand.kind === 'const') return operand
  if (operand.kind !== 'bitGroup') return { kind: 'device', ref: parseFxAddress(operand.ref) }
  return { kind: 'bitGroup', ref: parseBitGroupBase(operand.ref), nibbleCount: operand.nibbleCount }
}
/**
 * The reverse of numericToEngine. Both remaining kinds need the address as text, so it is
 * formatted once before they part.
 */
function numericFromEngine(value: EngineOperand): LadderOperand {
  const operand = readOperand<DeviceRef>(value)
  if (operand.kind === 'const') return operand
  const ref = formatFxAddress(operand.ref)
  return operand.kind === 'bitGroup'
    ? { kind: 'bitGroup', ref, nibbleCount: operand.nibbleCount }
    : { kind: 'device', ref }
}

function siemensNumericToEngine(value: LadderOperand): EngineOperand {
  const operand = readOperand<string>(value)
  if (operand.kind === 'const') return operand
  // The document type allows bit groups in every dialect, so this has to be refused by name.
  // Otherwise the reference would go to the Siemens parser and nibbleCount would be lost.
  if (operand.kind === 'bitGroup') throw new Error('Siemens 数值操作数暂不支持 FX 位组格式')
  return { kind: 'device', ref: parseSiemensAddress(operand.ref) }
}
/**
 * siemensNumericToEngine yields only constants and devices, so two cases are enough on the way
 * back.
 */
function siemensNumericFromEngine(value: EngineOperand): LadderOperand {
  const operand = readOperand<DeviceRef>(value)
  return operand.kind === 'const' ? operand : { kind: 'device', ref: formatSiemensAddress(operand.ref) }
}

/**
 * Instruction definitions reach addresses and operands only through such a context, which is how
 * one definition can serve several dialects. Both dialects here share the FX address functions and
 * differ only in the name they pass on.
 */
const createAdapterContext = (dialect: 'fx' | 'inovance-h'): InstructionAdapterContext => ({
  dialect,
  parseDeviceRef: parseFxAddress,
  formatDeviceRef: formatFxAddress,
  toNumeric: numericToEngine,
  fromNumeric: numericFromEngine,
})
const SIEMENS_CONTEXT: InstructionAdapterContext = {
  dialect: 'siemens',
  parseDeviceRef: parseSiemensAddress,
  formatDeviceRef: formatSiemensAddress,
  toNumeric: siemensNumericToEngine,
  fromNumeric: siemensNumericFromEngine,
}

/**
 * The direction only words the message. The optional chaining lets a null action end in this
 * error, with undefined as its type, and not in a TypeError.
 */
function definitionFor(action: { type: string }, dialect: string, direction: '导入' | '导出') {
  const definition = getInstructionDefinition(action?.type, dialect)
  if (definition) return definition
  const name = dialect === 'siemens' ? 'Siemens' : dialect
  throw new Error(`[instruction-adapter] 未注册的 ${name} 指令${direction}转换: ${action?.type}`)
}

/**
 * The definition is looked up first, so an unknown type throws before any field is converted. The
 * second parameter has a default: handed straight to map, this function would take the index for
 * the dialect, so callers wrap it.
 */
export const actionToEngine = (action: LadderAction, dialect: 'fx' | 'inovance-h' = 'fx') =>
  definitionFor(action, dialect, '导出').toEngineAction(action, createAdapterContext(dialect))
export const actionFromEngine = (action: EngineAction, dialect: 'fx' | 'inovance-h' = 'fx') =>
  definitionFor(action, dialect, '导入').fromEngineAction(action, createAdapterContext(dialect))
export const siemensActionToEngine = (action: LadderAction) =>
  definitionFor(action, 'siemens', '导出').toEngineAction(action, SIEMENS_CONTEXT)
export const siemensActionFromEngine = (action: EngineAction) =>
  definitionFor(action, 'siemens', '导入').fromEngineAction(action, SIEMENS_CONTEXT)

/**
 * What differs between dialects and directions while a condition tree is walked. numeric takes
 * never so that converters with different operand types all fit, which is why its callers cast.
 * When constant returns undefined, the constant node stays as it is.
 */
interface LogicRewrite<From, To> {
  opCase: (op: string) => string
  ref: (ref: From) => To
  numeric: (operand: never) => unknown
  constant: (value: boolean) => { op: string; ref: To } | undefined
}

/**
 * Copies the tree and leaves its input untouched; ids and other fields travel through the spreads.
 * A null node has no type, so it reaches the default case and passes through.
 */
function rewriteLogic<From, To>(node: LogicNodeOf<From>, rules: LogicRewrite<From, To>): LogicNodeOf<To> {
  // A function, so that only nodes with an operator work it out. A missing operator becomes an
  // empty string here and doesn't throw on the case change.
  const op = () => rules.opCase(String((node as { op?: unknown }).op ?? ''))
  switch (node?.type) {
    case 'contact':
      return { ...node, op: op(), ref: rules.ref(node.ref) }
    case 'rlo':
      return { ...node, op: op() }
    case 'compare':
      return {
        ...node,
        op: op(),
        left: rules.numeric(node.left as never),
        right: rules.numeric(node.right as never),
      } as LogicNodeOf<To>
    // The value is taken out because a contact has none, while the id stays. With the FX rules {
    // id: 'n', type: 'const', value: true } becomes a contact 'n' with op NO on M8000.
    case 'const': {
      const { value, ...rest } = node
      const contact = rules.constant(value)
      return contact ? { ...rest, type: 'contact', ...contact } : node
    }
    // Children follow the same rules to any depth. A group whose children are no list is left for
    // the checks.
    case 'series':
    case 'parallel':
      return Array.isArray(node.children)
        ? { ...node, children: node.children.map((child) => rewriteLogic(child, rules)) }
        : (node as never)
    default:
      return node as never
  }
}

/**
 * Operators are in capitals in the engine program and in small letters in the document: 'no' there
 * is 'NO' here.
 */
const upper = (op: string) => op.toUpperCase()
const lower = (op: string) => op.toLowerCase()

// Constants stand on the relays that are always on and always off.
const FX_TO_ENGINE: LogicRewrite<string, DeviceRef> = {
  opCase: upper,
  ref: parseFxAddress,
  numeric: numericToEngine,
  // The contact is normally open for both values and the device changes: M8000 for true, M8001 for
  // false.
  constant: (value) => ({ op: 'NO', ref: { area: 'M', index: value ? 8000 : 8001 } }),
}
const SIEMENS_TO_ENGINE: LogicRewrite<string, DeviceRef> = {
  opCase: upper,
  ref: parseSiemensAddress,
  numeric: siemensNumericToEngine,
  // One relay serves both values and the contact changes: normally open on SM index 0 for true,
  // normally closed for false.
  constant: (value) => ({ op: value ? 'NO' : 'NC', ref: { area: 'SM', index: 0 } }),
}
const FX_FROM_ENGINE: LogicRewrite<DeviceRef, string> = {
  opCase: lower,
  ref: formatFxAddress,
  numeric: numericFromEngine,
  // The way back doesn't undo the replacement: a contact on M8000 returns as a contact and not as
  // a constant. Constant nodes already in an engine program stay constants.
  constant: () => undefined,
}
/**
 * Lower-case operators and untouched constants are taken over from FX; the two fields below must
 * follow the spread to replace its address functions.
 */
const SIEMENS_FROM_ENGINE: LogicRewrite<DeviceRef, string> = {
  ...FX_FROM_ENGINE,
  ref: formatSiemensAddress,
  numeric: siemensNumericFromEngine,
}

export const logicToEngine = (node: LadderLogicNode): EngineLogicNode => rewriteLogic(node, FX_TO_ENGINE)
export const logicFromEngine = (node: EngineLogicNode): LadderLogicNode => rewriteLogic(node, FX_FROM_ENGINE)
export const siemensLogicToEngine = (node: LadderLogicNode): EngineLogicNode => rewriteLogic(node, SIEMENS_TO_ENGINE)
export const siemensLogicFromEngine = (node: EngineLogicNode): LadderLogicNode =>
  rewriteLogic(node, SIEMENS_FROM_ENGINE)

/** A rung has the field only when it has branches. */
export const outputBranchesField = <Branch>(branches: Branch[] | undefined) =>
  branches ? { outputBranches: branches } : {}
