// Where the power of a rung goes, in the order in which it is used: from the left rail through a chain of conditions to
// actions. Both languages write a program from this.
import { findInstructionDefinition } from '#plc/instructions/index.ts'
import type { LadderAction, LadderContact, LadderLogicNode, LadderOutputBranch, LadderRung } from '#plc/types.ts'

export interface Outlet {
  /** In series, from the left rail on. */
  chain: LadderLogicNode[]
  /** How many of them are the rung's own condition, which is evaluated once, before anything is written. */
  fixed: number
  actions: LadderAction[]
  /** A helper bit that keeps the power for later. */
  hold?: string
}

export interface RungFlow {
  rung: LadderRung
  outlets: Outlet[]
  /** What feeds the side inputs of a box: its own condition from the left rail, or nothing. */
  pinConditions: (actionId: string) => ReadonlyMap<string, LadderLogicNode | undefined>
}

export interface ProgramFlow {
  rungs: RungFlow[]
  /** Steps move on when all rungs have been worked through. */
  transitions: Outlet[]
}

const asList = <Item>(list: readonly Item[] | undefined): readonly Item[] => (Array.isArray(list) ? list : [])
const inSeries = (node: LadderLogicNode | undefined): LadderLogicNode[] => {
  if (!node) return []
  return node.type === 'series' ? [...asList(node.children)] : [node]
}
export const contactOn = (ref: string): LadderContact => ({ id: ref, type: 'contact', op: 'no', ref })

const COMPARISON_SIGNS = new Map([
  ['eq', '='],
  ['ne', '<>'],
  ['gt', '>'],
  ['ge', '>='],
  ['lt', '<'],
  ['le', '<='],
])
export const comparisonSign = (op: unknown) => COMPARISON_SIGNS.get(String(op).toLowerCase()) ?? '='

/** Edges and negations of the power itself look at what arrives; everything else only lets it pass or not. */
export function dependsOnPower(node: LadderLogicNode): boolean {
  if (node.type === 'rlo') return true
  return (node.type === 'series' || node.type === 'parallel') && asList(node.children).some(dependsOnPower)
}

/** The way from the left end of a tree to one end of a node. What is a branch of a parallel group ends with the group. */
function wayTo(node: LadderLogicNode, id: string, side: 'left' | 'right'): LadderLogicNode[] | undefined {
  if (node.id === id) return side === 'right' ? inSeries(node) : []
  if (node.type !== 'series' && node.type !== 'parallel') return undefined
  const children = asList(node.children)
  if (node.type === 'parallel' && children.some((child) => child.id === id)) return side === 'right' ? [node] : []
  for (const [index, child] of children.entries()) {
    const way = wayTo(child, id, side)
    if (way) return node.type === 'series' ? [...children.slice(0, index), ...way] : way
  }
  return undefined
}

function branchStart(rung: LadderRung, branch: LadderOutputBranch): LadderLogicNode[] {
  const { junctionNodeId, parentBranchId } = branch
  if (!junctionNodeId) return inSeries(rung.condition)
  const way = wayTo(rung.condition, junctionNodeId, 'right')
  if (way) return way
  const branches = asList(rung.outputBranches)
  const parent = branches.find(({ id }) => id === parentBranchId)
  const inParent = parent?.extraCondition && wayTo(parent.extraCondition, junctionNodeId, 'right')
  // A parent stands before what hangs on it; anything else would go round in a ring.
  if (!inParent || branches.indexOf(parent) >= branches.indexOf(branch)) return inSeries(rung.condition)
  return [...branchStart(rung, parent), ...inParent]
}

export const isPinInput = ({ kind }: LadderOutputBranch) => kind === 'pinInput'

/** `helperBit` gives a bit that the program doesn't use; it keeps its value until the end of the scan. */
export function programFlow(rungs: readonly LadderRung[], helperBit: () => string): ProgramFlow {
  const transitions: { priority: number; outlet: Outlet }[] = []

  // Branch rungs start inside an earlier rung, with the power that was there in its turn.
  const taps = new Map<string, Outlet[]>()
  const starts = new Map<LadderRung, LadderLogicNode[]>()
  const earlier = new Map<string, LadderRung>()
  for (const rung of rungs) {
    const { rungId = '', nodeId = '', side = 'left' } = rung.branchFrom ?? {}
    const origin = earlier.get(rungId)
    const way = origin && wayTo(origin.condition, nodeId, side)
    if (way) {
      const hold = helperBit()
      const chain = [...(starts.get(origin) ?? []), ...way]
      taps.set(rungId, [...(taps.get(rungId) ?? []), { chain, fixed: chain.length, actions: [], hold }])
      starts.set(rung, [contactOn(hold)])
    }
    earlier.set(rung.id, rung)
  }

  /** Some instructions are written as simpler ones, with a condition of their own. */
  function spread(chain: LadderLogicNode[], fixed: number, actions: readonly LadderAction[]): Outlet[] {
    const outlets: Outlet[] = []
    for (const action of actions) {
      const simpler = findInstructionDefinition(action.type)?.source.becomes?.(action)
      const last = outlets.at(-1)
      if (!simpler) {
        if (last?.chain === chain) last.actions.push(action)
        else outlets.push({ chain, fixed, actions: [action] })
      } else if (simpler.atScanEnd === undefined) {
        outlets.push({ chain: [...chain, ...simpler.when], fixed, actions: simpler.actions })
      } else {
        const hold = helperBit()
        outlets.push({ chain: [...chain, ...simpler.when], fixed, actions: [], hold })
        const late = [contactOn(hold), ...simpler.when]
        const outlet = { chain: late, fixed: late.length, actions: simpler.actions }
        transitions.push({ priority: simpler.atScanEnd, outlet })
      }
    }
    return outlets
  }

  function rungFlow(rung: LadderRung): RungFlow {
    const start = starts.get(rung) ?? []
    const main = [...start, ...inSeries(rung.condition)]
    const branches = asList(rung.outputBranches)
    const outlets = [...(taps.get(rung.id) ?? []), ...spread(main, main.length, asList(rung.actions))]
    for (const branch of branches) {
      if (isPinInput(branch)) continue
      const way = [...start, ...branchStart(rung, branch)]
      outlets.push(...spread([...way, ...inSeries(branch.extraCondition)], way.length, asList(branch.actions)))
    }
    const pinConditions = (actionId: string) =>
      new Map(
        branches
          .filter((branch) => isPinInput(branch) && branch.target?.actionId === actionId)
          .map(({ target, extraCondition }) => [String(target!.pin).toUpperCase(), extraCondition]),
      )
    return { rung, outlets, pinConditions }
  }

  const flows = rungs.map(rungFlow)
  return { rungs: flows, transitions: transitions.sort((a, b) => a.priority - b.priority).map(({ outlet }) => outlet) }
}
