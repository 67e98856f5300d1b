// Output branches run below the rung's line, each on a lane of its own.
import type { BoxLayout } from '#plc/drawing/drawn.ts'
import type { LadderAction, LadderOutputBranch, LadderRung } from '#plc/types.ts'
import { collectSpans, depthWithNotes, type Span } from './condition.ts'
import { type LadderMeasures, lanesBelow } from './measures.ts'
import { COIL, LANE, LEAST_RUNG_HEIGHT, RUNG_PADDING, RUNG_TITLE_HEIGHT, SLOT } from './sizes.ts'
import { NOTE } from './texts.ts'

/** The lanes that something fills besides its own when it reaches so far below its line. */
const lanesReached = (depth: number) => Math.max(0, Math.ceil((depth - (LANE - SLOT / 2)) / LANE))

/** From an output's line to the end of its box, or of the note below that. */
const depthOfOutput = ({ type, comment }: LadderAction, { height, verticalOffset }: BoxLayout) =>
  height / 2 + verticalOffset + (type !== 'coil' && comment?.trim() ? NOTE.gap + NOTE.lineHeight : 0)

/** The lanes that the rung's own output fills: a box may reach below the next line. */
export function lanesOfOutput(rung: LadderRung, measures: LadderMeasures): number {
  const output = rung.actions.at(-1)
  return output ? lanesReached(depthOfOutput(output, measures.output(rung, output))) : 0
}

/** The lanes that a branch fills besides its own. */
function furtherLanes({ extraCondition, actions }: LadderOutputBranch, measures: LadderMeasures): number {
  let depth = SLOT / 2
  if (extraCondition) {
    const { height, baseline } = measures.node(extraCondition)
    depth = Math.max(depth, height - baseline)
  }
  const action = actions.at(-1)
  if (action) depth = Math.max(depth, depthOfOutput(action, measures.action(action)))
  return lanesReached(depth)
}

export interface RungSize {
  height: number
  /** From the rung's top to its line. */
  centreY: number
}

export function measureRung(rung: LadderRung, measures: LadderMeasures): RungSize {
  const condition = measures.node(rung.condition)
  const outputs = rung.actions.map((action) => measures.output(rung, action))
  const outputsHeight = Math.max(CONTENT_HEIGHT, ...outputs.map(({ height }) => height))
  const above = Math.max(
    condition.baseline,
    SLOT / 2,
    ...outputs.map(({ height, verticalOffset }) => height / 2 - verticalOffset),
  )
  const below = Math.max(
    condition.height - condition.baseline,
    outputsHeight / 2,
    SLOT / 2,
    ...outputs.map(({ height, verticalOffset }) => height / 2 + verticalOffset),
    depthOfBranches(rung, measures),
    depthWithNotes(rung.condition, measures) - ROOM_FOR_NOTES,
  )
  const centreY = RUNG_TITLE_HEIGHT + RUNG_PADDING.top + above
  return { height: Math.max(LEAST_RUNG_HEIGHT, centreY + below + RUNG_PADDING.bottom), centreY }
}
const CONTENT_HEIGHT = COIL.height - 6
/** So much of the padding at the rung's foot may hold the names of its lowest contacts. */
const ROOM_FOR_NOTES = 10

function depthOfBranches(rung: LadderRung, measures: LadderMeasures): number {
  const { condition, outputBranches = [] } = rung
  const branches = outputBranches.filter((branch) => !measures.isPinInput(branch))
  if (!branches.length) return 0
  const outputLanes = lanesOfOutput(rung, measures)
  let lanes = Math.max(lanesBelow(measures.node(condition)), outputLanes)
  const spans = new Map<string, Span>()
  collectSpans(condition, 0, 0, measures, spans)
  // Parallel groups in a row share their lower lines, and on each there is room for one output.
  const taken = new Set<number>()
  for (const branch of branches) {
    const line = spans.get(branch.junctionNodeId ?? '')?.lineY
    const goesOn = !outputLanes && line !== undefined && !taken.has(line)
    if (goesOn) taken.add(line)
    lanes += furtherLanes(branch, measures) + (goesOn ? 0 : 1)
  }
  return lanes * LANE + SLOT / 2
}

export interface PlannedBranch {
  branch: LadderOutputBranch
  junctionX: number
  centreY: number
}
/** The upright wire from which one or more branches leave. */
interface Junction {
  x: number
  from: number
  to: number
}
interface BranchPlan {
  branches: PlannedBranch[]
  junctions: Junction[]
}

interface PlanContext {
  measures: LadderMeasures
  centreY: number
  /** Lanes that the condition and the rung's output fill. */
  reservedLanes: number
  junctionX: (branch: LadderOutputBranch) => number
  /** The line of the lower parallel branch on which it leaves. */
  givenCentreY: (branch: LadderOutputBranch) => number | undefined
}

/** The rightmost junction gets the uppermost lane, so that no upright wire crosses another branch. */
export function planOutputBranches(outputBranches: readonly LadderOutputBranch[], context: PlanContext): BranchPlan {
  const { measures, centreY: rungCentreY } = context
  const places = outputBranches.map((branch) => ({ branch, junctionX: context.junctionX(branch) }))
  const ids = new Set(outputBranches.map(({ id }) => id))
  const hangingOn = (parent: string | undefined) =>
    places
      .filter(({ branch: { id, parentBranchId } }) => {
        const known = parentBranchId !== id && ids.has(parentBranchId!) ? parentBranchId : undefined
        return known === parent
      })
      .sort((a, b) => b.junctionX - a.junctionX)

  const plan: BranchPlan = { branches: [], junctions: [] }
  let lanes = context.reservedLanes
  const visit = (parent: string | undefined, originY: number) => {
    for (const { branch, junctionX } of hangingOn(parent)) {
      const line = context.givenCentreY(branch)
      const given = plan.branches.some((other) => other.centreY === line) ? undefined : line
      lanes = given === undefined ? lanes + 1 : Math.max(lanes, Math.floor((given - rungCentreY) / LANE))
      const centreY = given ?? rungCentreY + lanes * LANE
      lanes += furtherLanes(branch, measures)
      plan.branches.push({ branch, junctionX, centreY })
      const junction = plan.junctions.find(({ x, from }) => x === junctionX && from === originY)
      if (junction) junction.to = Math.max(junction.to, centreY)
      else plan.junctions.push({ x: junctionX, from: originY, to: Math.max(originY, centreY) })
      visit(branch.id, centreY)
    }
  }
  visit(undefined, rungCentreY)
  return plan
}
