// Edits of a rung's actions and the pin inputs that belong to them.
import { parseOperandAddress } from './address.ts'
import { createDefaultAction } from './defaults.ts'
import { dialectProfile, writableBitAreasOf } from './dialects.ts'
import { findInstructionDefinition, getPinInputNames, hasPinInputs } from './instructions/index.ts'
import { topLevelNodes } from './logic-tree.ts'
import { nextInCycle } from './operands.ts'
import { type Added, allActions, findRung, isPinInputBranch, updateRungById, withBranches } from './rungs.ts'
import type { LadderAction, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

function mapActionById(
  actions: LadderAction[],
  id: string,
  change: (action: LadderAction) => LadderAction,
): LadderAction[] {
  const index = actions.findIndex((action) => action.id === id)
  const changed = actions[index] && change(actions[index])
  return !changed || changed === actions[index] ? actions : actions.with(index, changed)
}

export const updateActionById = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  change: (action: LadderAction) => LadderAction,
) =>
  updateRungById(document, rungId, (rung) => {
    const actions = mapActionById(rung.actions, actionId, change)
    if (actions !== rung.actions) return { ...rung, actions }
    const holder = rung.outputBranches?.findIndex((branch) => branch.actions.some(({ id }) => id === actionId)) ?? -1
    const branch = rung.outputBranches?.[holder]
    const changed = branch && mapActionById(branch.actions, actionId, change)
    if (!changed || changed === branch.actions) return rung
    return { ...rung, outputBranches: rung.outputBranches!.with(holder, { ...branch, actions: changed }) }
  })

type CoilOp = 'out' | 'set' | 'rst'
const COIL_CYCLE: readonly string[] = ['out', 'set', 'rst']

/** The field that holds the bit; flip-flops have no operation. */
const COILS: ReadonlyMap<string, 'target' | 'start' | 'bit'> = new Map([
  ['coil', 'target'],
  ['coilRange', 'start'],
  ['sr', 'bit'],
  ['rs', 'bit'],
])

/**
 * The bit of a coil, if it may have it with that operation, or as a flip-flop, too: timers and counters can only be
 * reset.
 */
function keptBit({ dialect }: PlcProgramDocument, action: LadderAction, op: string | undefined): string | undefined {
  const key = COILS.get(action.type)
  const ref = key && (action[key] as string | undefined)
  const area = parseOperandAddress(ref)?.area ?? ''
  const mayHave = op
    ? op === 'rst' || (area !== 'T' && area !== 'C')
    : writableBitAreasOf(dialectProfile(dialect)).includes(area)
  return mayHave ? ref : undefined
}

/** A range of coils knows no OUT. */
function withCoilOp(document: PlcProgramDocument, rungId: string, action: LadderAction, wanted: string): LadderAction {
  const { type } = action
  const key = COILS.get(type)
  if (!key || key === 'bit') return action
  const op = type === 'coilRange' && wanted === 'out' ? 'set' : wanted
  return {
    ...action,
    op,
    [key]: keptBit(document, action, op) ?? createDefaultAction(document, { id: rungId }, type)[key],
  }
}

export const setCoilOp = (document: PlcProgramDocument, rungId: string, actionId: string, op: CoilOp) =>
  updateActionById(document, rungId, actionId, (action) => withCoilOp(document, rungId, action, op))
/** OUT, SET and RST in turn. */
export const cycleCoilOp = (document: PlcProgramDocument, rungId: string, actionId: string) =>
  updateActionById(document, rungId, actionId, (action) =>
    withCoilOp(document, rungId, action, nextInCycle(COIL_CYCLE, String(action.op))),
  )

/** A flip-flop's reset is R or R1. */
const pinName = (pin: unknown) => String(pin).toUpperCase().replace(/\d$/, '')

/**
 * Siemens boxes get a branch for every input besides the first; the drawing lays them beside the closing group. An input
 * that the box before it in this place had, too, keeps its contacts.
 */
function buildPinInputBranches(
  document: PlcProgramDocument,
  rung: LadderRung,
  action: LadderAction,
): LadderOutputBranch[] {
  if (!hasPinInputs(action.type, document.dialect)) return []
  const closing = topLevelNodes(rung.condition).at(-1)
  const lanes = closing?.type === 'parallel' ? closing.children : []
  return getPinInputNames(action.type).map((pin, position) => {
    const before = rung.outputBranches?.find(
      ({ kind, target }) =>
        kind === 'pinInput' && target?.actionId === action.id && pinName(target.pin) === pinName(pin),
    )
    return {
      id: `branch-${action.id}-${pin}`,
      kind: 'pinInput',
      target: { actionId: action.id, pin },
      ...(lanes[position + 1] && { junctionNodeId: lanes[position + 1]!.id }),
      ...(before?.extraCondition && { extraCondition: before.extraCondition }),
      actions: [],
    }
  })
}

const withoutPinInputs = (branches: LadderOutputBranch[] | undefined, actionId: string) =>
  (branches ?? []).filter((branch) => !isPinInputBranch(branch) || branch.target!.actionId !== actionId)

/** Keys of the editor's picker that stand for an operation; any other key is an instruction type. */
const OPERATION_KEYS: Readonly<Record<string, { type: string; op: string }>> = {
  coil: { type: 'coil', op: 'out' },
  'coil-set': { type: 'coil', op: 'set' },
  'coil-rst': { type: 'coil', op: 'rst' },
  'coilrange-set': { type: 'coilRange', op: 'set' },
  'coilrange-rst': { type: 'coilRange', op: 'rst' },
}
const choiceOf = (key: string): { type: string; op?: string } => OPERATION_KEYS[key] ?? { type: key }

/** A box with side inputs has its rung for itself: where other outputs branch off, the editor offers no place for it. */
export const hasRoomForBox = ({ outputBranches = [] }: LadderRung) => outputBranches.every(isPinInputBranch)
const refuses = (document: PlcProgramDocument, rung: LadderRung, type: string) =>
  hasPinInputs(type, document.dialect) && !hasRoomForBox(rung)

/** A new action at a position of the rung's list or of an output branch's own, by default at the end. */
export function insertRungAction(
  document: PlcProgramDocument,
  rungId: string,
  key: string,
  { index, branchId }: { index?: number; branchId?: string } = {},
): Added {
  const rung = findRung(document, rungId)
  const { type, op } = choiceOf(key)
  if (!rung || refuses(document, rung, type)) return { document }
  const action = { ...createDefaultAction(document, rung, type), ...(op && { op }) }
  const insert = (actions: LadderAction[]) => actions.toSpliced(Math.max(0, index ?? actions.length), 0, action)
  if (!branchId) {
    const branches = [...(rung.outputBranches ?? []), ...buildPinInputBranches(document, rung, action)]
    const changed = withBranches({ ...rung, actions: insert(rung.actions) }, branches)
    return { document: updateRungById(document, rungId, () => changed), id: action.id }
  }
  if (!rung.outputBranches?.some((branch) => branch.id === branchId)) return { document }
  const outputBranches = rung.outputBranches.map((branch) =>
    branch.id === branchId ? { ...branch, actions: insert(branch.actions) } : branch,
  )
  return { document: updateRungById(document, rungId, () => ({ ...rung, outputBranches })), id: action.id }
}

/** What an instruction takes, and where. Timers and counters also have a number, which says more about them. */
function placesOf(type: string): string {
  const definition = findInstructionDefinition(type)
  if (!definition || definition.otherAddresses.length) return type
  return JSON.stringify([definition.params, definition.typed?.allowed, definition.fxDouble])
}

/**
 * Another instruction in the place of an action; id and comment stay, and so do the bit of a coil among coils and
 * flip-flops, the number of a timer or counter among these, and all that look-alikes such as INC and DEC take.
 */
export function replaceRungAction(
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: string,
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  const old = rung && allActions(rung).find(({ id }) => id === actionId)
  const { type, op } = choiceOf(key)
  if (!rung || !old) return document
  if (old.type === type) {
    return op
      ? updateActionById(document, rungId, actionId, (action) => withCoilOp(document, rungId, action, op))
      : document
  }
  if (refuses(document, rung, type)) return document
  const address = COILS.get(type)
  const ref = address && keptBit(document, old, op)
  const isAlike = placesOf(type) === placesOf(old.type)
  const action: LadderAction = {
    ...(isAlike ? { ...old, type } : createDefaultAction(document, rung, type, old.timer ?? old.counter)),
    ...(op && { op }),
    ...(ref && { [address]: ref }),
    id: old.id,
    ...(old.comment !== undefined && { comment: old.comment }),
  }
  if (!rung.actions.includes(old)) return updateActionById(document, rungId, actionId, () => action)
  const branches = [
    ...withoutPinInputs(rung.outputBranches, actionId),
    ...buildPinInputBranches(document, rung, action),
  ]
  const actions = rung.actions.with(rung.actions.indexOf(old), action)
  return updateRungById(document, rungId, () => withBranches({ ...rung, actions }, branches))
}

/** An output branch that is left with nothing goes too. */
export const removeRungAction = (document: PlcProgramDocument, rungId: string, actionId: string) =>
  updateRungById(document, rungId, (rung) => {
    if (rung.actions.some((action) => action.id === actionId)) {
      const actions = rung.actions.filter((action) => action.id !== actionId)
      return withBranches({ ...rung, actions }, withoutPinInputs(rung.outputBranches, actionId))
    }
    const branches = withoutPinInputs(rung.outputBranches, actionId).flatMap((branch) => {
      const actions = branch.actions.filter((action) => action.id !== actionId)
      if (actions.length === branch.actions.length) return branch
      return actions.length || branch.extraCondition || isPinInputBranch(branch) ? { ...branch, actions } : []
    })
    return withBranches(rung, branches)
  })
