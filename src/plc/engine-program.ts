// Whole programs between the document that people edit and the program that the kernel runs.
import { dialectProfile } from './dialects.ts'
import { DOCUMENT_VERSION } from './document.ts'
import {
  actionFromEngine,
  actionToEngine,
  logicFromEngine,
  logicToEngine,
  outputBranchesField,
  siemensActionFromEngine,
  siemensActionToEngine,
  siemensLogicFromEngine,
  siemensLogicToEngine,
} from './engine-adapters.ts'
import { pinAcceptsOperand } from './instructions/index.ts'
import type {
  ActionOf,
  Dialect,
  EngineRung,
  LadderRung,
  LogicNodeOf,
  OutputBranchOf,
  PlcEngineProgram,
  PlcProgramDocument,
  ProgramMetadata,
  RungOf,
} from './types.ts'

/**
 * One direction in one dialect. The dialect is here for convertBranch, which treats pin inputs in
 * a way of their own for Siemens.
 */
interface Converter<From, To> {
  dialect: Dialect
  logic: (node: LogicNodeOf<From>) => LogicNodeOf<To>
  action: (action: ActionOf<From>) => ActionOf<To>
}

/**
 * Null, undefined and anything else that is no array count as an empty list, so a damaged program
 * can still be walked.
 */
const asList = <Item>(value: readonly Item[] | undefined): readonly Item[] => (Array.isArray(value) ? value : [])
/** The same for rungs, branches and actions: what isn't a record has nothing to say. */
export const asRecords = <Item>(value: readonly Item[] | undefined) =>
  asList(value).filter((item) => typeof item === 'object' && item !== null)

/**
 * The rung is passed in its unconverted form, because a pin input has to find the box it feeds
 * among the rung's actions.
 */
function convertBranch<From, To>(
  branch: OutputBranchOf<From>,
  rung: RungOf<From>,
  { dialect, logic, action }: Converter<From, To>,
): OutputBranchOf<To> {
  // Only the fields named here reach the other side, so a new branch field has to be added here as
  // well.
  const { id, kind, target, junctionNodeId, parentBranchId, extraCondition } = branch
  // Empty fields leave no key behind, so a branch without them looks the same after a round trip.
  const fields = {
    id,
    ...(junctionNodeId && { junctionNodeId }),
    ...(parentBranchId && { parentBranchId }),
    ...(extraCondition && { extraCondition: logic(extraCondition) }),
  }
  // Put off until needed: when a pin input fits its box, its actions are never converted and so
  // cannot throw.
  const actions = () => asList(branch.actions).map(action)
  // Outside Siemens a branch loses kind and target and is carried on as an ordinary output branch.
  if (dialect !== 'siemens' || kind !== 'pinInput') return { ...fields, actions: actions() }
  if (!target) return { ...fields, kind, actions: actions() }
  // Capitals come before the lookup below, so a stored 'r' is matched, and written back, as 'R'.
  const pin = String(target.pin).toUpperCase()
  const box = asRecords(rung.actions).find((candidate) => candidate.id === target.actionId)
  // A branch to a box or pin that isn't there keeps what it has: the checks tell people about it.
  const fits = box && pinAcceptsOperand(box.type, pin)
  // A branch that fits its pin feeds the box and has no outputs of its own, so its list is
  // emptied. For example, 'r' on an existing ctu box gives pin R with no actions.
  return { ...fields, kind, target: { actionId: target.actionId, pin }, actions: fits ? [] : actions() }
}

/**
 * Title, note, comment and whatever else a rung holds pass through in rest; only condition,
 * actions and branches are converted. When no branch is left after the filter, the result has no
 * outputBranches key at all, even if the rung came with an empty list.
 */
function convertRung<From, To>(rung: RungOf<From>, converter: Converter<From, To>): RungOf<To> {
  const { outputBranches, ...rest } = rung
  const branches = asRecords(outputBranches)
  return {
    ...rest,
    condition: converter.logic(rung.condition),
    actions: asList(rung.actions).map(converter.action),
    ...outputBranchesField(
      branches.length ? branches.map((branch) => convertBranch(branch, rung, converter)) : undefined,
    ),
  }
}

/** Throws on an address that doesn't parse and on an instruction that the dialect doesn't know. */
export function toEngineProgram(document: PlcProgramDocument): PlcEngineProgram {
  // Metadata is handed on as the same object, not copied, so the program and the document share
  // it.
  const { metadata, scanDefaultMs } = document
  const rungs = asRecords(document.rungs)
  const version = dialectProfile(document.dialect).programVersion
  // Siemens programs keep their rungs under networks and the others under rungs; engineRungs reads
  // both.
  if (document.dialect === 'siemens') {
    const converter = { dialect: 'siemens', logic: siemensLogicToEngine, action: siemensActionToEngine } as const
    const networks = rungs.map((rung) => convertRung(rung, converter) as EngineRung)
    return { version, dialect: 'siemens', metadata, scanDefaultMs, networks }
  }
  // Whatever is neither Siemens nor inovance-h is converted as FX.
  const dialect = document.dialect === 'inovance-h' ? 'inovance-h' : 'fx'
  const converter = {
    dialect,
    logic: logicToEngine,
    // The wrapper is needed because map also passes an index, which actionToEngine would take for
    // its dialect.
    action: (action: ActionOf<string>) => actionToEngine(action, dialect),
  } as const
  return {
    version,
    ...(dialect === 'inovance-h' && { dialect }),
    metadata,
    scanDefaultMs,
    rungs: rungs.map((rung) => convertRung(rung, converter) as EngineRung),
  }
}

/** The dialect that an engine program is written in: FX programs name none. */
export const engineProgramDialect = (program: Pick<PlcEngineProgram, 'dialect'>): Dialect =>
  program.dialect === 'siemens' || program.dialect === 'inovance-h' ? program.dialect : 'fx'

/**
 * networks wins when a program has both lists, and entries that are no records are dropped.
 */
export const engineRungs = (program: Pick<PlcEngineProgram, 'rungs' | 'networks'>): readonly EngineRung[] =>
  asRecords(program.networks ?? program.rungs)

/**
 * Only a missing or wrongly typed value is replaced: an empty string is text and stays.
 */
const asText = (value: unknown, missing: string) => (typeof value === 'string' ? value : missing)

/**
 * Names its fields one by one, so other metadata is not taken over. A symbolTable that is no array
 * leaves no key.
 */
function readMetadata(metadata: Partial<ProgramMetadata> | undefined): ProgramMetadata {
  return {
    name: asText(metadata?.name, '未命名工程'),
    description: asText(metadata?.description, ''),
    ...(Array.isArray(metadata?.symbolTable) && { symbolTable: metadata.symbolTable }),
  }
}

/** Throws on an instruction that the dialect doesn't know. */
export function engineProgramToDocument(program: PlcEngineProgram): PlcProgramDocument {
  const dialect = engineProgramDialect(program)
  const converter =
    dialect === 'siemens'
      ? { dialect, logic: siemensLogicFromEngine, action: siemensActionFromEngine }
      : {
          dialect,
          logic: logicFromEngine,
          // Binds the dialect and keeps map's index out of actionFromEngine's second parameter, as
          // in the other direction.
          action: (action: EngineRung['actions'][0]) => actionFromEngine(action, dialect),
        }
  // Engine programs may come without metadata or scan time, so each is filled in: a scan time that
  // is no number becomes 10, while 0 is kept. The version is the document's own, not the
  // program's.
  return {
    version: DOCUMENT_VERSION,
    dialect,
    metadata: readMetadata(program.metadata),
    scanDefaultMs: typeof program.scanDefaultMs === 'number' ? program.scanDefaultMs : 10,
    rungs: engineRungs(program).map((rung) => {
      // title is taken out and put back so that a rung without one shows its id; an empty title
      // stays empty.
      const { title, ...rest } = convertRung(rung, converter) as LadderRung
      return { ...rest, title: title ?? rung.id }
    }),
  }
}
