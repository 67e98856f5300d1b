// Programs come from strangers too. Code that walks through all of a rung gets it from here: lists where lists belong and
// records in them. What was something else is an empty record, which every reader knows as something it can't read.
import type { LadderAction, LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const records = <Item extends object, Sound>(value: unknown, sound: (item: Item) => Sound): Sound[] =>
  Array.isArray(value) ? value.map((item) => sound((isRecord(item) ? item : {}) as Item)) : []

/** Far deeper than anyone draws, and far from what a call stack bears. */
const MAX_DEPTH = 100

function soundNode(value: unknown, depth = 0): LadderLogicNode {
  const node = (isRecord(value) ? value : {}) as LadderLogicNode
  if (node.type !== 'series' && node.type !== 'parallel') return node
  if (!Array.isArray(node.children) || depth > MAX_DEPTH) return {} as LadderLogicNode
  return { ...node, children: node.children.map((child) => soundNode(child, depth + 1)) }
}

const soundBranch = (branch: LadderOutputBranch): LadderOutputBranch => ({
  ...branch,
  target: isRecord(branch.target) ? branch.target : undefined,
  extraCondition: branch.extraCondition && soundNode(branch.extraCondition),
  actions: records(branch.actions, (action: LadderAction) => action),
})

export type SoundRung = LadderRung & { outputBranches: LadderOutputBranch[] }

const soundRung = (rung: LadderRung): SoundRung => ({
  ...rung,
  condition: soundNode(rung.condition),
  actions: records(rung.actions, (action: LadderAction) => action),
  outputBranches: records(rung.outputBranches, soundBranch),
})

export const soundRungs = (rungs: unknown): SoundRung[] => records(rungs, soundRung)

export type SoundDocument = PlcProgramDocument & { rungs: SoundRung[] }
export const soundDocument = (document: PlcProgramDocument): SoundDocument => ({
  ...document,
  rungs: soundRungs(document.rungs),
})
