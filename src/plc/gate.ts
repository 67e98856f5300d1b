// The gate for programs from storage and from other people. Behind it every record has the shape that its type promises,
// so nothing else looks twice. What is sound passes as the same object; fields that the app doesn't know are kept; a
// field of the wrong kind is left out, and the checks then name what is missing.
import { normalizeDialect } from './address.ts'
import { isDeeperThan } from './depth.ts'
import { DOCUMENT_VERSION } from './document.ts'
import { makeNodeId } from './ids.ts'
import type {
  LadderAction,
  LadderLogicNode,
  LadderOutputBranch,
  LadderRung,
  PlcProgramDocument,
  ProgramMetadata,
} from './types.ts'

type Fields = Record<string, unknown>

/** Lists and records within each other: more than any ladder that fits a screen, far less than recursion can take. */
const MAX_DEPTH = 250

export function refuseDeepNesting(value: unknown) {
  if (isDeeperThan(value, MAX_DEPTH)) throw new Error('程序嵌套过深，无法读取')
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const isText = (value: unknown) => typeof value === 'string'
const isNumber = (value: unknown) => typeof value === 'number'
const isRef = (value: unknown) =>
  isRecord(value) && (value.kind === 'const' ? isNumber(value.value) : isText(value.ref))

/** The record with some fields replaced, or the record itself when they are what they were. */
function withFields(record: Fields, fields: Fields): Fields {
  const changed = Object.entries(fields).filter(([key, value]) => record[key] !== value)
  if (!changed.length) return record
  const result = { ...record, ...Object.fromEntries(changed) }
  for (const [key, value] of changed) if (value === undefined) delete result[key]
  return result
}

/** The records of a list, each mended; the list itself when all are sound. */
function recordList<Item>(value: unknown, mend: (item: Fields) => unknown): Item[] {
  if (!Array.isArray(value)) return []
  const records = value.filter(isRecord)
  const mended = records.map(mend)
  const sound = mended.length === value.length && mended.every((item, index) => item === value[index])
  return (sound ? value : mended) as Item[]
}

const textOr = <Missing>(value: unknown, missing: Missing) => (typeof value === 'string' ? value : missing)
const idOr = (value: unknown, prefix: string) => (isText(value) && value ? value : makeNodeId(prefix, 'read'))

type Kind = (value: unknown) => boolean
const isOperand: Kind = (value) => isNumber(value) || isText(value) || isRef(value)

const ACTION_FIELDS: Record<Exclude<keyof LadderAction, 'id' | 'type'>, Kind> = {
  comment: isText,
  fxDouble: (value) => typeof value === 'boolean',
  dataType: isText,
  op: isText,
  timer: isText,
  counter: isText,
  bit: isText,
  start: isText,
  input: isText,
  output: isText,
  current: isText,
  next: isText,
  first: isText,
  second: isText,
  reset: isText,
  cd: isText,
  r: isText,
  source: isOperand,
  target: (value) => isText(value) || (isRef(value) && isNumber((value as Fields).nibbleCount)),
  left: isOperand,
  right: isOperand,
  lower: isOperand,
  upper: isOperand,
  value: isOperand,
  count: isOperand,
  freq: isOperand,
  pulses: isOperand,
  preset: isOperand,
  presetMs: isNumber,
  timeBaseMs: isNumber,
  length: isNumber,
  bits: isNumber,
  shiftWords: isNumber,
  shiftCount: isNumber,
  priority: isNumber,
  channel: isNumber,
}

function readAction(action: Fields): Fields {
  const wrong = Object.entries(ACTION_FIELDS).filter(([key, fits]) => action[key] !== undefined && !fits(action[key]))
  return withFields(action, {
    ...Object.fromEntries(wrong.map(([key]) => [key, undefined])),
    id: idOr(action.id, 'action'),
    type: textOr(action.type, ''),
  })
}

const ZERO = { kind: 'const', value: 0 }

function readNode(node: Fields): Fields {
  const common = { id: idOr(node.id, 'node'), comment: textOr(node.comment, undefined) }
  switch (node.type) {
    case 'series':
    case 'parallel':
      return withFields(node, { ...common, children: recordList(node.children, readNode) })
    case 'contact':
      return withFields(node, { ...common, op: textOr(node.op, 'no'), ref: textOr(node.ref, '') })
    case 'compare': {
      const { left, right } = node
      const operands = { left: isRef(left) ? left : ZERO, right: isRef(right) ? right : ZERO }
      return withFields(node, { ...common, op: textOr(node.op, 'eq'), ...operands })
    }
    case 'rlo':
      return withFields(node, { ...common, op: textOr(node.op, 'not') })
    default:
      return withFields(node, common)
  }
}

function readBranch(branch: Fields): Fields {
  const { target, extraCondition } = branch
  const isTarget = isRecord(target) && isText(target.actionId) && isText(target.pin)
  return withFields(branch, {
    id: idOr(branch.id, 'ob'),
    target: isTarget ? target : undefined,
    junctionNodeId: textOr(branch.junctionNodeId, undefined),
    parentBranchId: textOr(branch.parentBranchId, undefined),
    extraCondition: isRecord(extraCondition) ? readNode(extraCondition) : undefined,
    actions: recordList<LadderAction>(branch.actions, readAction),
  })
}

function readRung(rung: Fields): Fields {
  const id = idOr(rung.id, 'rung')
  const { branchFrom, condition, outputBranches } = rung
  const startsAtNode = isRecord(branchFrom) && isText(branchFrom.rungId) && isText(branchFrom.nodeId)
  const branches = recordList<LadderOutputBranch>(outputBranches, readBranch)
  return withFields(rung, {
    id,
    title: textOr(rung.title, id),
    note: textOr(rung.note, undefined),
    comment: textOr(rung.comment, undefined),
    branchFrom: startsAtNode ? branchFrom : undefined,
    condition: isRecord(condition)
      ? readNode(condition)
      : ({ id: makeNodeId('series', String(id)), type: 'series', children: [] } satisfies LadderLogicNode),
    actions: recordList<LadderAction>(rung.actions, readAction),
    outputBranches: Array.isArray(outputBranches) ? branches : undefined,
  })
}

function readMetadata(metadata: unknown): Fields {
  const record = isRecord(metadata) ? metadata : {}
  const entries = recordList<NonNullable<ProgramMetadata['symbolTable']>[0]>(record.symbolTable, (entry) =>
    withFields(entry, {
      address: textOr(entry.address, ''),
      symbol: textOr(entry.symbol, ''),
      comment: textOr(entry.comment, undefined),
    }),
  )
  return withFields(record, {
    name: textOr(record.name, '未命名工程'),
    description: textOr(record.description, ''),
    symbolTable: Array.isArray(record.symbolTable) ? entries : undefined,
  })
}

/** The document as it may be edited, drawn, checked and exported. */
export function readProgramDocument(value: unknown): PlcProgramDocument {
  const record = isRecord(value) ? value : {}
  return withFields(record, {
    version: DOCUMENT_VERSION,
    dialect: normalizeDialect(record.dialect) ?? 'fx',
    metadata: readMetadata(record.metadata),
    scanDefaultMs: Number.isFinite(record.scanDefaultMs) ? record.scanDefaultMs : 10,
    rungs: recordList<LadderRung>(record.rungs, readRung),
  }) as unknown as PlcProgramDocument
}
