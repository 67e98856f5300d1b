// Where the power of a rung goes: from the left rail through conditions to actions, in the order in which they run.
// Both languages write a program from this.
import { findInstructionDefinition } from '#plc/instructions/index.ts'
import type {
  LadderAction,
  LadderContact,
  LadderLogicNode,
  LadderOutputBranch,
  LadderRung,
  PlcProgramDocument,
} from '#plc/types.ts'

/** A point that the power reaches through `node`; the left rail has none. */
export interface Junction {
  node?: LadderLogicNode
  uses: Use[]
}
/** What the power of a point does: an action, a helper bit that keeps it for later, or a way further to the right. */
export type Use = { action: LadderAction } | { hold: string } | Junction
export const isJunction = (use: Use): use is Junction => 'uses' in use

export interface RungFlow {
  rung: LadderRung
  power: Junction
  pins: PinConditions
}
/** What feeds the side inputs of each action, by its id: a condition of their own from the left rail, or nothing. */
export type PinConditions = ReadonlyMap<string, ReadonlyMap<string, LadderLogicNode | undefined>>

export interface ProgramFlow {
  rungs: RungFlow[]
  /** Steps move on when all rungs have been worked through. */
  transitions: Junction[]
}

/** What the power passes one after the other; a series inside a series is no different. */
const inSeries = (node: LadderLogicNode | undefined): readonly LadderLogicNode[] => {
  if (!node) return []
  return node.type === 'series' ? node.children.flatMap(inSeries) : [node]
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
  return (node.type === 'series' || node.type === 'parallel') && node.children.some(dependsOnPower)
}

type Chain = readonly LadderLogicNode[]

/** The way from the left end of a tree to one end of a node. What is a branch of a parallel group ends with the group. */
function wayTo(node: LadderLogicNode, id: string, side: 'left' | 'right'): Chain | undefined {
  if (node.id === id) return side === 'right' ? inSeries(node) : []
  if (node.type !== 'series' && node.type !== 'parallel') return undefined
  const children = node.children
  if (node.type === 'parallel' && children.some((child) => child.id === id)) return side === 'right' ? [node] : []
  for (const [index, child] of children.entries()) {
    const way = wayTo(child, id, side)
    if (way) return node.type === 'series' ? [...children.slice(0, index).flatMap(inSeries), ...way] : way
  }
  return undefined
}

/** Ways that begin alike share their beginning. */
function extend(start: Junction, chain: Chain, uses: readonly Use[]) {
  let point = start
  for (const node of chain) {
    let next = point.uses.filter(isJunction).find((use) => use.node === node)
    if (!next) {
      next = { node, uses: [] }
      point.uses.push(next)
    }
    point = next
  }
  point.uses.push(...uses)
}

export const isPinInput = ({ kind }: LadderOutputBranch) => kind === 'pinInput'

/** Output branches with the way to each; what hangs on a branch follows it. */
function branchWays(rung: LadderRung): { branch: LadderOutputBranch; chain: Chain }[] {
  const branches = (rung.outputBranches ?? []).filter((branch) => !isPinInput(branch))
  const whole = inSeries(rung.condition)
  const pending = new Set(branches)

  const parentOf = ({ junctionNodeId, parentBranchId }: LadderOutputBranch) => {
    if (!junctionNodeId || wayTo(rung.condition, junctionNodeId, 'right')) return undefined
    const parent = branches.find(({ id }) => id === parentBranchId)
    return parent?.extraCondition && wayTo(parent.extraCondition, junctionNodeId, 'right') ? parent : undefined
  }
  const follow = (branch: LadderOutputBranch, start: Chain): { branch: LadderOutputBranch; chain: Chain }[] => {
    if (!pending.delete(branch)) return []
    const hanging = branches.filter((child) => parentOf(child) === branch)
    const startOf = (child: LadderOutputBranch) => wayTo(branch.extraCondition!, child.junctionNodeId!, 'right')!
    return [
      { branch, chain: [...start, ...inSeries(branch.extraCondition)] },
      ...hanging.flatMap((child) => follow(child, [...start, ...startOf(child)])),
    ]
  }
  const ofRung = (branch: LadderOutputBranch) =>
    follow(branch, (branch.junctionNodeId && wayTo(rung.condition, branch.junctionNodeId, 'right')) || whole)
  // Branches that hang on each other in a ring are left over; they start at the end of the condition.
  return [...branches.filter((branch) => !parentOf(branch)), ...branches].flatMap(ofRung)
}

function pinConditions(rung: LadderRung): PinConditions {
  const conditions = new Map<string, Map<string, LadderLogicNode | undefined>>()
  for (const { target, extraCondition } of (rung.outputBranches ?? []).filter(isPinInput)) {
    if (!target) continue
    const pins = conditions.get(target.actionId) ?? new Map()
    conditions.set(target.actionId, pins.set(String(target.pin).toUpperCase(), extraCondition))
  }
  return conditions
}

/** `helperBit` gives a bit that the program doesn't use; it keeps its value until the end of the scan. */
export function programFlow({ dialect, rungs }: PlcProgramDocument, helperBit: () => string): ProgramFlow {
  const transitions: { priority: number; power: Junction }[] = []

  // Branch rungs start inside an earlier rung, with the power that was there in its turn.
  const taps = new Map<string, { chain: Chain; hold: string }[]>()
  const starts = new Map<LadderRung, Chain>()
  const earlier = new Map<string, LadderRung>()
  for (const rung of rungs) {
    const { rungId = '', nodeId = '', side = 'left' } = rung.branchFrom ?? {}
    const origin = earlier.get(rungId)
    const way = origin && wayTo(origin.condition, nodeId, side)
    if (way) {
      const hold = helperBit()
      taps.set(rungId, [...(taps.get(rungId) ?? []), { chain: way, hold }])
      starts.set(rung, [contactOn(hold)])
    }
    earlier.set(rung.id, rung)
  }

  /** Some instructions are written as simpler ones, with a condition of their own. */
  function addActions(power: Junction, chain: Chain, actions: readonly LadderAction[]) {
    for (const action of actions) {
      const simpler = findInstructionDefinition(action?.type)?.source.becomes?.(action, dialect)
      if (!simpler) {
        extend(power, chain, [{ action }])
        continue
      }
      const { when, atScanEnd: priority } = simpler
      const uses = simpler.actions.map((part) => ({ action: part }))
      if (priority === undefined) extend(power, [...chain, ...when], uses)
      else {
        const hold = helperBit()
        extend(power, [...chain, ...when], [{ hold }])
        const late: Junction = { uses: [] }
        extend(late, [contactOn(hold), ...when], uses)
        transitions.push({ priority, power: late })
      }
    }
  }

  function rungFlow(rung: LadderRung): RungFlow {
    const start = starts.get(rung) ?? []
    const power: Junction = { uses: [] }
    for (const { chain, hold } of taps.get(rung.id) ?? []) extend(power, [...start, ...chain], [{ hold }])
    addActions(power, [...start, ...inSeries(rung.condition)], rung.actions)
    for (const { branch, chain } of branchWays(rung)) addActions(power, [...start, ...chain], branch.actions)

    return { rung, power, pins: pinConditions(rung) }
  }

  const flows = rungs.map(rungFlow)
  return { rungs: flows, transitions: transitions.sort((a, b) => a.priority - b.priority).map(({ power }) => power) }
}
