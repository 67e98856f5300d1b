// A document's rungs, their output branches and what points into their conditions. An edit gives a new document that
// shares whatever didn't change.
import { findNodeById, mapNodeById } from './logic-tree.ts'
import type {
  BranchFrom,
  LadderAction,
  LadderLogicNode,
  LadderOutputBranch,
  LadderRung,
  PlcProgramDocument,
} from './types.ts'

/** What an edit that adds something gives. Without an id nothing was added, and the document is the old one. */
export interface Added {
  document: PlcProgramDocument
  id?: string
}

export const findRung = (document: PlcProgramDocument, rungId: string | undefined) =>
  document.rungs.find((rung) => rung.id === rungId)

/** The actions of a rung and those of its output branches. */
export const allActions = (rung: LadderRung): LadderAction[] =>
  rung.outputBranches?.length
    ? [...rung.actions, ...rung.outputBranches.flatMap((branch) => branch.actions)]
    : rung.actions

export const isPinInputBranch = (branch: LadderOutputBranch) => branch.kind === 'pinInput' && Boolean(branch.target)

/** Branches whose parent is gone go too, and those that hung on them. */
function dropOrphans(branches: LadderOutputBranch[]): LadderOutputBranch[] {
  const ids = new Set(branches.map((branch) => branch.id))
  const kept = branches.filter(({ parentBranchId }) => !parentBranchId || ids.has(parentBranchId))
  return kept.length === branches.length ? branches : dropOrphans(kept)
}

/** The rung with these branches; it has no such field when none is left. */
export function withBranches(rung: LadderRung, branches: LadderOutputBranch[] = []): LadderRung {
  const kept = dropOrphans(branches)
  if (kept.length ? kept === rung.outputBranches : !('outputBranches' in rung)) return rung
  const { outputBranches: _, ...rest } = rung
  return kept.length ? { ...rest, outputBranches: kept } : rest
}

/** A rung that started in an output branch which is gone now starts at the left rail. */
export function updateRungById(
  document: PlcProgramDocument,
  rungId: string,
  change: (rung: LadderRung) => LadderRung,
): PlcProgramDocument {
  const index = document.rungs.findIndex((rung) => rung.id === rungId)
  const rung = document.rungs[index]
  if (!rung) return document
  const changed = change(rung)
  const result = withBranches(changed, changed.outputBranches)
  if (result === rung) return document
  const left = new Set(result.outputBranches?.map((branch) => branch.id))
  const dropped = rung.outputBranches?.filter((branch) => !left.has(branch.id)) ?? []
  return mapBranchFrom({ ...document, rungs: document.rungs.with(index, result) }, rungId, (from) =>
    dropped.some(({ extraCondition }) => findNodeById(extraCondition, from.nodeId)) ? undefined : from,
  )
}

export function remapJunctions(
  branches: LadderOutputBranch[] | undefined,
  oldId: string | undefined,
  newId: string | undefined,
): LadderOutputBranch[] | undefined {
  if (!branches || !oldId || !newId || oldId === newId) return branches
  if (!branches.some((branch) => branch.junctionNodeId === oldId)) return branches
  return branches.map((branch) => (branch.junctionNodeId === oldId ? { ...branch, junctionNodeId: newId } : branch))
}

/** The starts of branch rungs in a rung's condition, rewritten. */
export function mapBranchFrom(
  document: PlcProgramDocument,
  rungId: string,
  change: (from: BranchFrom) => BranchFrom | undefined,
): PlcProgramDocument {
  let changed = false
  const rungs = document.rungs.map((rung) => {
    const from = rung.branchFrom
    const moved = from?.rungId === rungId ? change(from) : from
    if (moved === from) return rung
    changed = true
    const { branchFrom: _, ...rest } = rung
    return moved ? { ...rest, branchFrom: moved } : rest
  })
  return changed ? { ...document, rungs } : document
}

export const sideOf = (from: BranchFrom) => from.side ?? 'left'

export const remapBranchFrom = (
  document: PlcProgramDocument,
  rungId: string,
  leftNodeId: string | undefined,
  rightNodeId: string | undefined,
  newNodeId: string,
) =>
  mapBranchFrom(document, rungId, (from) =>
    from.nodeId === (sideOf(from) === 'left' ? leftNodeId : rightNodeId) ? { ...from, nodeId: newNodeId } : from,
  )

/** Where in a rung a condition tree stands: the main condition, or the extra condition of an output branch. */
export type TreePlace = { branchId?: string; tree: LadderLogicNode }

export function findTree(rung: LadderRung, nodeId: string): TreePlace | undefined {
  if (findNodeById(rung.condition, nodeId)) return { tree: rung.condition }
  const branch = rung.outputBranches?.find(({ extraCondition }) => findNodeById(extraCondition, nodeId))
  return branch && { branchId: branch.id, tree: branch.extraCondition! }
}

export const findNode = (rung: LadderRung, nodeId: string) => findNodeById(findTree(rung, nodeId)?.tree, nodeId)

export const setTree = (rung: LadderRung, { branchId }: TreePlace, tree: LadderLogicNode): LadderRung =>
  branchId
    ? {
        ...rung,
        outputBranches: rung.outputBranches!.map((branch) =>
          branch.id === branchId ? { ...branch, extraCondition: tree } : branch,
        ),
      }
    : { ...rung, condition: tree }

export const replaceLogicNodeInRung = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  change: (node: LadderLogicNode) => LadderLogicNode,
) =>
  updateRungById(document, rungId, (rung) => {
    const place = findTree(rung, nodeId)
    const tree = place && mapNodeById(place.tree, nodeId, change)
    return tree && tree !== place.tree ? setTree(rung, place, tree) : rung
  })
