import type { BoxLayout, RenderArtifacts } from '#plc/drawing/drawn.ts'
import { hasPinInputs } from '#plc/instructions/index.ts'
import { topLevelNodes } from '#plc/logic-tree.ts'
import type { BranchFrom, LadderAction, LadderLogicNode, LadderOutputBranch, LadderRung } from '#plc/types.ts'
import type { GridSlot } from '#view/ladder/commands.ts'
import { drawAction } from './actions.ts'
import { lanesOfOutput, type PlannedBranch, planOutputBranches, type RungSize } from './branches.ts'
import { collectSpans, drawNode, newSheet, type Sheet, type Span, square } from './condition.ts'
import { dot, line, type PowerSource, wire } from './drawing.ts'
import { type LadderMeasures, lanesBelow } from './measures.ts'
import { BRANCH_BUTTON, CONDITION_START, CONTACT, GAP, LEFT_RAIL, SECTION_GAP, SLOT } from './sizes.ts'

/** The columns that all rungs share. */
export interface Columns {
  rightRail: number
  /** Between a condition and the outputs. */
  sectionGap: number
  /** Conditions that are too wide scroll inside their rung. A preview is as wide as its widest rung instead. */
  scrolls: boolean
}

/** Where a rung hangs on another: the place, and how far above its own line the other's line runs. */
export interface Hook {
  x: number
  above: number
}

/** The end of the node from which a rung leaves, if that node is there. */
export function hookX({ nodeId, side }: BranchFrom, spans: ReadonlyMap<string, Span> | undefined): number | undefined {
  const span = spans?.get(nodeId)
  return span && Math.max(LEFT_RAIL, side === 'right' ? span.end : span.start)
}

/** A finished rung as plain data, measured from its top left. */
export interface RungPicture extends RungSize {
  /** Shows between the left rail and `edge`, and scrolls there by up to `range`. */
  inside: Sheet
  outside: Sheet
  edge: number
  range: number
  /** How far right `inside` reaches without its free places. */
  end: number
  spans: ReadonlyMap<string, Span>
}

/** The least room that a condition gets beside its output. */
const LEAST_CONDITION = 96
/** Between what scrolls and the outputs. */
const EDGE_GAP = 2
/** An insertion place and the gap before it. */
const NEXT_SLOT = GAP + SLOT

export const layoutRung = (
  rung: LadderRung,
  size: RungSize,
  measures: LadderMeasures,
  columns: Columns,
  hook?: Hook,
): RungPicture => new RungLayout(rung, size, measures, columns).draw(hook)

/** What a rung needs when everything is shown: the condition, the outputs, and the section between them. */
export interface NeededWidths {
  front: number
  gap: number
  output: number
  spans: ReadonlyMap<string, Span>
}

export const measureWidths = (rung: LadderRung, measures: LadderMeasures, hookX?: number): NeededWidths =>
  new RungLayout(rung, { height: 0, centreY: 0 }, measures, NO_COLUMNS).widths(hookX ?? CONDITION_START)
const NO_COLUMNS: Columns = { rightRail: 0, sectionGap: 0, scrolls: false }

class RungLayout {
  private readonly rung: LadderRung
  private readonly size: RungSize
  private readonly measures: LadderMeasures
  private readonly columns: Columns
  /** Those with a line of their own; the others end at pins of the rung's output. */
  private readonly branches: readonly LadderOutputBranch[]
  private readonly pinInputs: readonly LadderOutputBranch[]
  private readonly output: LadderAction | undefined
  private readonly spans = new Map<string, Span>()
  private readonly branchSpans = new Map<string, Span>()
  private readonly junctions = new Map<string, number>()
  private readonly inside = newSheet()
  private outside = newSheet()
  /** Where the outputs end. */
  private right: number
  private edge: number
  private range = 0
  private frontEnd = 0

  constructor(rung: LadderRung, size: RungSize, measures: LadderMeasures, columns: Columns) {
    this.rung = rung
    this.size = size
    this.measures = measures
    this.columns = columns
    const branches = rung.outputBranches ?? []
    this.pinInputs = branches.filter(measures.isPinInput)
    this.branches = branches.filter((branch) => !measures.isPinInput(branch))
    this.output = rung.actions.at(-1)
    this.right = columns.rightRail
    this.edge = this.right - this.widestOutput() - EDGE_GAP
  }

  draw(hook: Hook | undefined): RungPicture {
    const start = hook?.x ?? CONDITION_START
    const slotX = this.placeFront(start)
    this.frontEnd = slotX + SLOT
    const isWide = this.columns.scrolls && this.edge - LEFT_RAIL < LEAST_CONDITION
    if (isWide) this.edge = this.frontEnd
    const outputLanes = lanesOfOutput(this.rung, this.measures)
    const plan = planOutputBranches(this.branches, {
      measures: this.measures,
      centreY: this.size.centreY,
      reservedLanes: Math.max(lanesBelow(this.measures.node(this.rung.condition)), outputLanes),
      junctionX: (branch) => this.junctionX(branch),
      givenCentreY: ({ junctionNodeId }) => (outputLanes ? undefined : this.spans.get(junctionNodeId!)?.lineY),
    })
    this.scroll(isWide)

    this.drawStart(hook)
    this.drawFront(start, slotX)
    this.drawRungOutput()
    for (const { x, from, to } of plan.junctions) this.put(this.inside, dot(x, from), line(x, from, x, to))
    for (const place of plan.branches) this.drawBranch(place)
    const { inside, outside, edge, range } = this
    return {
      ...this.size,
      inside,
      outside: outside === inside ? newSheet() : outside,
      edge,
      range,
      end: outside === inside ? this.right : this.filledEnd(),
      spans: new Map([...this.branchSpans, ...this.spans]),
    }
  }

  widths(start: number): NeededWidths {
    this.frontEnd = this.placeFront(start) + SLOT
    let front = Math.max(this.frontEnd, ...this.pinInputs.map((branch) => this.pinConditionEnd(branch)))
    let gap = SECTION_GAP
    for (const branch of this.branches) {
      this.junctionX(branch)
      const end = this.conditionEnd(branch) + NEXT_SLOT
      if (branch.junctionNodeId) front = Math.max(front, end)
      else gap = Math.max(gap, end - this.frontEnd)
    }
    return { front, gap, output: this.widestOutput(), spans: new Map([...this.branchSpans, ...this.spans]) }
  }

  private pinConditionEnd({ extraCondition }: LadderOutputBranch): number {
    return CONDITION_START + (extraCondition ? this.measures.node(extraCondition).width : 0) + SLOT
  }

  private put(sheet: Sheet, ...parts: RenderArtifacts['parts']) {
    sheet.drawings.push({ x: 0, y: 0, parts })
  }

  /** A wire from the condition to an output: its first part scrolls with the condition. */
  private run(from: number, to: number, y: number) {
    if (!this.range || this.inside === this.outside) {
      if (to > from) this.put(this.inside, wire(from, to, y))
      return
    }
    this.put(this.inside, wire(from, Math.max(from, this.edge + this.range), y))
    this.put(this.outside, wire(this.edge, to, y))
  }

  private widestOutput(): number {
    const drawn = [this.output, ...this.branches.map(({ actions }) => actions.at(-1))]
    return Math.max(SLOT, ...drawn.map((action) => (action ? this.measures.action(action).width : 0)))
  }

  /** All outputs end in one column. */
  private outputX = (action: LadderAction) => this.right - this.measures.action(action).width

  /** The top-level elements side by side, each in the middle of its place. Gives the free place behind them. */
  private placeFront(start: number): number {
    let x = start
    for (const node of topLevelNodes(this.rung.condition)) {
      const { width } = this.measures.node(node)
      const slotWidth = Math.max(SLOT, width)
      collectSpans(node, x + (slotWidth - width) / 2, this.size.centreY, this.measures, this.spans)
      x += slotWidth + GAP
    }
    return x
  }

  private junctionX(branch: LadderOutputBranch): number {
    const known = this.junctions.get(branch.id)
    if (known !== undefined) return known
    const atEnd = Math.max(this.frontEnd, this.edge - (this.columns.scrolls ? NEXT_SLOT : this.columns.sectionGap))
    // Holds for a branch that hangs on itself.
    this.junctions.set(branch.id, atEnd)
    let x = atEnd
    if (branch.junctionNodeId) {
      const parent = this.branches.find(({ id }) => id === branch.parentBranchId)
      if (parent) this.junctionX(parent)
      const span = this.spans.get(branch.junctionNodeId) ?? this.branchSpans.get(branch.junctionNodeId)
      x = span?.groupEnd ?? span?.end ?? CONDITION_START
    }
    this.junctions.set(branch.id, x)
    if (branch.extraCondition) collectSpans(branch.extraCondition, x + GAP, 0, this.measures, this.branchSpans)
    return x
  }

  private conditionEnd({ id, extraCondition }: LadderOutputBranch): number {
    const junctionX = this.junctions.get(id)!
    return extraCondition ? junctionX + GAP + this.measures.node(extraCondition).width : junctionX
  }

  private filledEnd(): number {
    const last = topLevelNodes(this.rung.condition).at(-1)
    return Math.max(
      last ? this.spans.get(last.id)!.end : 0,
      ...this.branches.map((branch) => this.conditionEnd(branch)),
      ...this.pinInputs.map((branch) => this.pinConditionEnd(branch) - SLOT),
    )
  }

  /** How far the condition reaches under the outputs decides how far it scrolls. */
  private scroll(isWide: boolean) {
    if (!this.columns.scrolls) return
    const contentEnd = Math.max(
      this.frontEnd,
      ...this.branches.map((branch) => this.conditionEnd(branch) + NEXT_SLOT),
      ...this.pinInputs.map((branch) => this.pinConditionEnd(branch)),
    )
    if (!isWide) {
      this.range = Math.max(0, Math.ceil(contentEnd - this.edge))
      return
    }
    // An output that leaves no room beside it scrolls together with its condition.
    this.right = contentEnd + EDGE_GAP + this.widestOutput()
    this.edge = this.columns.rightRail
    this.range = Math.max(0, Math.ceil(this.right - this.edge))
    this.outside = this.inside
  }

  /** From the left rail, or from the rung on which it hangs. */
  private drawStart(hook: Hook | undefined) {
    const y = this.size.centreY
    if (hook) {
      const { x, above } = hook
      this.put(this.outside, line(x, y - above, x, y), dot(x, y - above), dot(x, y))
      return
    }
    this.put(this.inside, wire(LEFT_RAIL, CONDITION_START, y))
    if (this.rung.branchFrom) this.put(this.inside, dot(LEFT_RAIL, y))
  }

  private drawFront(start: number, slotX: number) {
    const { rung, measures, inside, size } = this
    const y = size.centreY
    const nodes = topLevelNodes(rung.condition)
    let x = start
    for (const node of nodes) {
      const span = this.spans.get(node.id)!
      if (span.start > x) this.put(inside, wire(x, span.start, y))
      drawNode(node, span.start, y, { rungId: rung.id, measures, sheet: inside })
      x = span.end
    }
    const output = this.output
    this.run(x, output ? this.outputX(output) : this.right, y)
    const slot = { role: 'front', rungId: rung.id, insertIndex: nodes.length } as const
    const frame = square(slotX, y)
    inside.targets.push({ does: 'insert', slot, frame, area: frame })
    this.drawBranchButtons(nodes, this.spans, y)
  }

  /** New output branches leave behind each top-level element, except beside the side inputs of a Siemens box. */
  private drawBranchButtons(nodes: readonly LadderLogicNode[], spans: ReadonlyMap<string, Span>, y: number) {
    const { output, rung, measures } = this
    if (output && hasPinInputs(output.type, measures.dialect)) {
      if (this.pinInputs.some(({ target }) => target?.actionId === output.id)) return
    }
    for (const node of nodes) {
      const x = spans.get(node.id)!.end - BRANCH_BUTTON / 2
      const area = { x, y: y + CONTACT.height / 2 + 2, width: BRANCH_BUTTON, height: BRANCH_BUTTON }
      this.inside.targets.push({ does: 'branch', slot: { role: 'branchFrom', rungId: rung.id, nodeId: node.id }, area })
    }
  }

  private drawRungOutput() {
    const { output, rung, measures, outside, right, size } = this
    if (measures.hasRightRail) this.put(outside, dot(right, size.centreY))
    if (!output) {
      this.drawFreeOutput(size.centreY, { role: 'output', rungId: rung.id, insertIndex: rung.actions.length })
      return
    }
    const pins = this.drawOutput(output, measures.output(rung, output), size.centreY, { kind: 'rung' })
    for (const branch of this.pinInputs) {
      const pin = branch.target?.actionId === output.id && pins[branch.target.pin]
      if (pin) this.drawPinInput(branch, pin.x, pin.y)
    }
  }

  private drawFreeOutput(y: number, slot: GridSlot) {
    const frame = square(this.right - SLOT, y)
    this.outside.targets.push({ does: 'insert', slot, frame, area: frame })
  }

  private drawOutput(action: LadderAction, layout: BoxLayout, lineY: number, source: PowerSource) {
    const { outside, measures } = this
    const { drawings, area, pins } = drawAction(action, layout, measures, { x: this.outputX(action), lineY }, source)
    outside.drawings.push(...drawings)
    outside.targets.push({ does: 'select', element: { kind: 'action', id: action.id }, area })
    return pins
  }

  /** A side input of a Siemens box, on the line of its pin. */
  private drawPinInput(branch: LadderOutputBranch, pinX: number, y: number) {
    const { inside, measures, rung } = this
    const { extraCondition, id: branchId } = branch
    this.put(inside, dot(LEFT_RAIL, y), wire(LEFT_RAIL, CONDITION_START, y))
    let x = CONDITION_START
    if (extraCondition) {
      drawNode(extraCondition, x, y, { rungId: rung.id, branchId, measures, sheet: inside })
      x += measures.node(extraCondition).width
    }
    const frame = square(x, y)
    inside.targets.push({
      does: 'insert',
      slot: { role: 'branchCondition', rungId: rung.id, branchId },
      frame,
      area: frame,
    })
    // Without a condition the input is open.
    this.run(extraCondition ? x : x + SLOT, pinX, y)
    this.put(this.outside, dot(pinX, y))
  }

  private drawBranch({ branch, junctionX, centreY: y }: PlannedBranch) {
    const { inside, measures, rung, right } = this
    const { id: branchId, extraCondition, actions } = branch
    const end = this.conditionEnd(branch)
    if (extraCondition) {
      this.put(inside, wire(junctionX, junctionX + GAP, y))
      drawNode(extraCondition, junctionX + GAP, y, { rungId: rung.id, branchId, measures, sheet: inside })
      this.drawBranchButtons(topLevelNodes(extraCondition), this.branchSpans, y)
    }
    const frame = square(end + GAP, y)
    inside.targets.push({
      does: 'insert',
      slot: { role: 'branchCondition', rungId: rung.id, branchId },
      frame,
      area: frame,
    })

    const action = actions.at(-1)
    this.run(end, action ? this.outputX(action) : right, y)
    if (!action) {
      this.drawFreeOutput(y, { role: 'output', rungId: rung.id, branchId, insertIndex: actions.length })
      return
    }
    this.drawOutput(action, measures.action(action), y, { kind: 'branch', branchId })
    if (measures.hasRightRail) this.put(this.outside, dot(right, y))
  }
}
