// Edits of a rung's actions and the pin inputs that belong to them.
import { createDefaultAction } from './defaults.ts'
import { clampCounterPreset, clampTimerPresetMs } from './dialect-queries.ts'
import { getPinInputNames, hasPinInputs } from './instructions/index.ts'
import { topLevelNodes } from './logic-tree.ts'
import { toPresetOperand } from './operands.ts'
import { findRung, isPinInputBranch, updateRungById, withBranches } from './rungs.ts'
import { effectiveTimeBase, isDelayTimer, timerPresetOperand } from './timers-counters.ts'
import type { LadderAction, LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

/** The item after the element with that id, else at the end. */
export function insertAfterId<Item extends { id: string }>(list: readonly Item[], id: string | undefined, item: Item) {
  const index = id ? list.findIndex((element) => element.id === id) : -1
  return index < 0 ? [...list, item] : list.toSpliced(index + 1, 0, item)
}

export function mapActionById(
  actions: LadderAction[],
  id: string,
  change: (action: LadderAction) => LadderAction,
): LadderAction[] {
  const index = actions.findIndex((action) => action.id === id)
  return index < 0 ? actions : actions.with(index, change(actions[index]!))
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
    const holder = rung.outputBranches?.find((branch) => branch.actions.some((action) => action.id === actionId))
    if (!holder) return rung
    const outputBranches = rung.outputBranches!.map((branch) =>
      branch === holder ? { ...branch, actions: mapActionById(branch.actions, actionId, change) } : branch,
    )
    return { ...rung, outputBranches }
  })

export const setCoilOp = (document: PlcProgramDocument, rungId: string, actionId: string, op: 'out' | 'set' | 'rst') =>
  updateActionById(document, rungId, actionId, (action) => {
    if (action.type === 'coil') return { ...action, op }
    return action.type === 'coilRange' ? { ...action, op: op === 'out' ? 'set' : op } : action
  })

/** Siemens boxes get a branch for every input besides the first; the drawing lays them beside the closing group. */
export function buildPinInputBranches(
  document: PlcProgramDocument,
  rung: LadderRung,
  action: LadderAction,
  makeCondition?: () => LadderLogicNode,
): LadderOutputBranch[] {
  if (!hasPinInputs(action.type, document.dialect)) return []
  const closing = topLevelNodes(rung.condition).at(-1)
  const lanes = closing?.type === 'parallel' ? closing.children : []
  return getPinInputNames(action.type).map((pin, position) => ({
    id: `branch-${action.id}-${pin}`,
    kind: 'pinInput',
    target: { actionId: action.id, pin },
    ...(lanes[position + 1] && { junctionNodeId: lanes[position + 1]!.id }),
    ...(makeCondition && { extraCondition: makeCondition() }),
    actions: [],
  }))
}

const withoutPinInputs = (branches: LadderOutputBranch[] | undefined, actionId: string) =>
  (branches ?? []).filter((branch) => !isPinInputBranch(branch) || branch.target!.actionId !== actionId)

/** A new action in the main list, with its pin inputs. */
function placeAction(
  document: PlcProgramDocument,
  rungId: string,
  type: string,
  place: (actions: LadderAction[], action: LadderAction) => LadderAction[],
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  if (!rung) return document
  const action = createDefaultAction(document, rung, type)
  const branches = [...(rung.outputBranches ?? []), ...buildPinInputBranches(document, rung, action)]
  return updateRungById(document, rungId, () =>
    withBranches({ ...rung, actions: place(rung.actions, action) }, branches),
  )
}

const spliceAt = (actions: LadderAction[], index: number | undefined, action: LadderAction) =>
  actions.toSpliced(Math.max(0, index ?? actions.length), 0, action)

/** After the named action, else at the end. */
export const addRungAction = (document: PlcProgramDocument, rungId: string, type: string, afterActionId?: string) =>
  placeAction(document, rungId, type, (actions, action) => insertAfterId(actions, afterActionId, action))

/** At a position of the main list, or of an output branch's own. */
export function insertRungAction(
  document: PlcProgramDocument,
  rungId: string,
  type: string,
  { index, branchId }: { index?: number; branchId?: string } = {},
): PlcProgramDocument {
  if (!branchId) return placeAction(document, rungId, type, (actions, action) => spliceAt(actions, index, action))
  const rung = findRung(document, rungId)
  if (!rung?.outputBranches?.some((branch) => branch.id === branchId)) return document
  const action = createDefaultAction(document, rung, type)
  const outputBranches = rung.outputBranches.map((branch) =>
    branch.id === branchId ? { ...branch, actions: spliceAt(branch.actions, index, action) } : branch,
  )
  return updateRungById(document, rungId, () => ({ ...rung, outputBranches }))
}

/** The new type's default in the place of an action; id and comment stay. */
export function replaceRungAction(
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  type: string,
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  if (!rung) return document
  const replace = (old: LadderAction): LadderAction => ({
    ...createDefaultAction(document, rung, type),
    id: old.id,
    ...(old.comment !== undefined && { comment: old.comment }),
  })
  const actions = mapActionById(rung.actions, actionId, replace)
  if (actions === rung.actions) return updateActionById(document, rungId, actionId, replace)
  const action = actions.find(({ id }) => id === actionId)!
  const branches = [
    ...withoutPinInputs(rung.outputBranches, actionId),
    ...buildPinInputBranches(document, rung, action),
  ]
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

const COUNTERS = new Set(['ctu', 'ctd', 'ctud'])

function timerBase(document: PlcProgramDocument, action: LadderAction) {
  return effectiveTimeBase(action.timer, action.type, document.dialect, action.timeBaseMs)
}

function withTimerPreset(document: PlcProgramDocument, action: LadderAction, timeMs: number): LadderAction {
  const base = timerBase(document, action)
  const value = Math.max(1, Math.round(clampTimerPresetMs(document.dialect, timeMs, base) / base))
  const { presetMs: _, ...rest } = action
  return { ...rest, preset: { kind: 'const', value } }
}

const withCounterPreset = (document: PlcProgramDocument, action: LadderAction, value: number): LadderAction => ({
  ...action,
  preset: { kind: 'const', value: clampCounterPreset(document.dialect, action, value) },
})

/** A preset by so many ms (timers) or by one in the direction of `delta` (counters). Presets in a device stay. */
export const stepActionPreset = (document: PlcProgramDocument, rungId: string, actionId: string, delta: number) =>
  updateActionById(document, rungId, actionId, (action) => {
    if (isDelayTimer(action.type)) {
      const base = timerBase(document, action)
      const preset = timerPresetOperand(action, base)
      return preset.kind === 'const' ? withTimerPreset(document, action, preset.value * base + delta) : action
    }
    if (!COUNTERS.has(action.type)) return action
    const preset = toPresetOperand(action.preset)
    const step = delta < 0 ? -1 : 1
    return preset.kind === 'const' ? withCounterPreset(document, action, preset.value + step) : action
  })

/** The preset itself: a count of time bases for timers. */
export const setActionPreset = (document: PlcProgramDocument, rungId: string, actionId: string, value: number) =>
  updateActionById(document, rungId, actionId, (action) => {
    if (isDelayTimer(action.type)) {
      return withTimerPreset(document, action, Math.round(value) * timerBase(document, action))
    }
    return COUNTERS.has(action.type) ? withCounterPreset(document, action, value) : action
  })
