import type { DrawnPart } from '#plc/drawing/drawn.ts'
import { isGroup } from '#plc/logic-tree.ts'
import type { LadderGroup, LadderLogicNode } from '#plc/types.ts'
import type { GridSlot } from '#view/ladder/commands.ts'
import { type Drawing, dot, line, type Rect, wire } from './drawing.ts'
import type { LadderMeasures, NodeLayout } from './measures.ts'
import { BRANCH_GAP, CONTACT, GAP, SLOT } from './sizes.ts'
import { belowElement, drawLeaf, type Leaf } from './symbols.ts'
import { NOTE, noteRows } from './texts.ts'

/** What can be selected inside a rung. */
export interface ElementKey {
  kind: 'contact' | 'logic' | 'action'
  id: string
}

/** Where a finger does something. Later targets lie on top. */
export type Target = { area: Rect } & (
  | { does: 'select'; element: ElementKey }
  /** `frame` shows on the selected rung that something can be inserted there. */
  | { does: 'insert'; slot: GridSlot; frame: Rect }
  /** A button below an element, from which a new output branch leaves. */
  | { does: 'branch'; slot: GridSlot }
)

export interface Sheet {
  drawings: Drawing[]
  targets: Target[]
}
export const newSheet = (): Sheet => ({ drawings: [], targets: [] })

export const square = (x: number, centreY: number): Rect => ({ x, y: centreY - SLOT / 2, width: SLOT, height: SLOT })

/** Where a node of a condition stands. */
export interface Span {
  start: number
  end: number
  /** The right end of the parallel group whose branch it is. */
  groupEnd?: number
  /** The line of the lower parallel branch that it is. */
  lineY?: number
}

interface Place {
  node: LadderLogicNode
  layout: NodeLayout
  x: number
  /** Of its line. */
  y: number
}

/** The children of a group whose line starts at (x, y). */
function placeChildren(group: LadderGroup, x: number, y: number, measures: LadderMeasures): Place[] {
  let at = group.type === 'series' ? x : y - measures.node(group).baseline
  return group.children.map((node) => {
    const layout = measures.node(node)
    const place = {
      node,
      layout,
      x: group.type === 'series' ? at : x,
      y: group.type === 'series' ? y : at + layout.baseline,
    }
    at += group.type === 'series' ? layout.width + GAP : layout.height + BRANCH_GAP
    return place
  })
}

/** Notes where a node and all in it will stand. */
export function collectSpans(
  node: LadderLogicNode,
  x: number,
  y: number,
  measures: LadderMeasures,
  spans: Map<string, Span>,
) {
  const { width } = measures.node(node)
  spans.set(node.id, { ...spans.get(node.id), start: x, end: x + width })
  if (!isGroup(node)) return
  for (const [index, child] of placeChildren(node, x, y, measures).entries()) {
    if (node.type === 'parallel') {
      const lower = index > 0 && { lineY: child.y }
      spans.set(child.node.id, { start: 0, end: 0, groupEnd: x + width, ...lower })
    }
    collectSpans(child.node, child.x, child.y, measures, spans)
  }
}

interface ConditionContext {
  rungId: string
  /** The output branch whose extra condition it is. */
  branchId?: string
  measures: LadderMeasures
  sheet: Sheet
}

/** Draws a node whose line starts at (x, y). */
export function drawNode(node: LadderLogicNode, x: number, y: number, context: ConditionContext) {
  const { measures, sheet } = context
  const { width, height, baseline } = measures.node(node)
  const kind = node.type === 'contact' ? 'contact' : 'logic'
  const [above, below] = isGroup(node) ? [0, 0] : labelRoom(node, measures)
  const area = { x, y: y - baseline - above, width, height: height + above + below }
  sheet.targets.push({ does: 'select', element: { kind, id: node.id }, area })
  if (!isGroup(node)) drawElement(node, x, y - baseline, width, context)
  else if (node.type === 'series') drawSeries(node, x, y, context)
  else drawParallel(node, x, y, width, context)
}

/** An element is selected together with the texts above and below it. */
function labelRoom(node: Leaf, { dialect }: LadderMeasures): [above: number, below: number] {
  if (node.type === 'compare') return dialect === 'siemens' ? [LABEL, LABEL] : [0, 0]
  return node.type === 'rlo' ? [0, 0] : [LABEL, 0]
}
const LABEL = 14

function drawElement(node: Leaf, x: number, y: number, width: number, { measures, sheet }: ConditionContext) {
  sheet.drawings.push({
    x,
    y,
    ...drawLeaf(node, measures.symbolTexts, width),
    source: { kind: 'logic', nodeId: node.id },
  })
  const { notes, top } = textsBelow(node, measures)
  if (notes.length) sheet.drawings.push({ x, y, parts: noteRows(notes, width / 2, top, width + GAP - 3) })
}

/** FX programs write a device's name below its contact too; others only where it found no room above. */
function notesOf(node: Leaf, measures: LadderMeasures): string[] {
  const name = node.type === 'contact' ? measures.symbolOf(node.ref) : ''
  const isAbove = () => node.type === 'contact' && measures.contactLabel(node.ref).includes(name)
  return [name && (measures.dialect === 'fx' || !isAbove()) ? name : '', node.comment?.trim() ?? ''].filter(Boolean)
}

/** The notes below an element. Siemens comparisons have an operand there already. */
function textsBelow(node: Leaf, measures: LadderMeasures) {
  const notes = notesOf(node, measures)
  const operands = node.type === 'compare' && measures.dialect === 'siemens' ? 1 : 0
  const top = belowElement(notes.length + operands) + operands * LABEL
  return { notes, top, end: top + notes.length * NOTE.lineHeight }
}

/** From the node's line down to the end of the texts below its lowest element. */
export function depthWithNotes(node: LadderLogicNode, measures: LadderMeasures): number {
  if (!isGroup(node)) return textsBelow(node, measures).end - CONTACT.height / 2
  const children = placeChildren(node, 0, 0, measures)
  return Math.max(0, ...children.map((child) => child.y + depthWithNotes(child.node, measures)))
}

function drawSeries(group: LadderGroup, x: number, y: number, context: ConditionContext) {
  const children = placeChildren(group, x, y, context.measures)
  for (const [index, child] of children.entries()) {
    drawNode(child.node, child.x, child.y, context)
    if (index === children.length - 1) continue
    const end = child.x + child.layout.width
    const parts = [{ ...wire(end, end + GAP, y), live: true as const }]
    context.sheet.drawings.push({ x: 0, y: 0, parts, source: { kind: 'logic', nodeId: child.node.id } })
  }
}

function drawParallel(group: LadderGroup, x: number, y: number, width: number, context: ConditionContext) {
  const { measures, sheet, rungId, branchId } = context
  const right = x + width
  const children = placeChildren(group, x, y, measures)
  const parts: DrawnPart[] = []
  for (const { node, layout, y: lineY } of children) {
    const end = x + layout.width
    parts.push(wire(end, right, lineY), dot(x, lineY), dot(right, lineY))
    drawNode(node, x, lineY, context)
    const frame = square(end + Math.max(0, (Math.max(0, right - 2 - end) - SLOT) / 2), lineY)
    const slot = { role: 'front' as const, rungId, nodeId: node.id, ...(branchId && { branchId }) }
    sheet.targets.push({ does: 'insert', slot, frame, area: frame })
  }
  const last = children.at(-1)
  if (last) parts.push(line(x, y, x, last.y), line(right, y, right, last.y))
  sheet.drawings.push({ x: 0, y: 0, parts })
}
