import { formatBitAddressForDialect, normalizeSymbolAddress } from '#plc/address.ts'
import { type DisplayFormat, displayFormat } from '#plc/display.ts'
import type { BoxLayout } from '#plc/drawing/drawn.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import { getInstructionDefinition, hasPinInputs } from '#plc/instructions/index.ts'
import { isGroup } from '#plc/logic-tree.ts'
import type { Reals } from '#plc/reals.ts'
import { isPinInputBranch } from '#plc/rungs.ts'
import type { Dialect, LadderAction, LadderLogicNode, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { BRANCH_GAP, BRANCH_SLOT_ROOM, CONTACT, GAP, LANE, SLOT } from './sizes.ts'
import { compareWidth, type SymbolTexts } from './symbols.ts'

/** `baseline`: from the top to the line on which the wire comes and goes. */
export interface NodeLayout {
  width: number
  height: number
  baseline: number
}

/** Labels of neighbours must not touch. */
const LABEL_ROOM = CONTACT.width + GAP - 3

/** A group that has no element yet. */
const EMPTY_WIDTH = CONTACT.width

/** The lanes below its line that a condition fills. */
export const lanesBelow = ({ height, baseline }: NodeLayout, free = 18) =>
  Math.max(0, Math.ceil((height - baseline - free) / LANE))

/** How large everything in a program is. Nothing is measured twice. */
export class LadderMeasures {
  readonly dialect: Dialect
  readonly texts: DisplayFormat
  readonly reals: Reals
  /** Parallel groups keep room in which their branches show where they can grow. */
  private readonly withSlots: boolean
  private readonly symbols: ReadonlyMap<string, string>
  private readonly nodes = new WeakMap<LadderLogicNode, NodeLayout>()
  private readonly actions = new WeakMap<LadderAction, BoxLayout>()

  constructor({ dialect, metadata: { symbolTable = [] } }: PlcProgramDocument, reals: Reals, withSlots = true) {
    this.dialect = dialect
    this.reals = reals
    this.withSlots = withSlots
    this.texts = displayFormat(dialect, symbolTable)
    // The first entry of an address counts.
    this.symbols = new Map(
      symbolTable.toReversed().map(({ address, symbol }) => [normalizeSymbolAddress(address), symbol]),
    )
  }

  get hasRightRail(): boolean {
    return this.dialect !== 'siemens'
  }

  /** An address over a contact. A name too long for its place stands below, as a note. */
  contactLabel = (ref: string): string => {
    const full = this.texts.formatDeviceRef(ref)
    const isTooLong = measureTextWidth(full, 12) > LABEL_ROOM
    return isTooLong && this.symbolOf(ref) ? formatBitAddressForDialect(this.dialect, ref.trim().toUpperCase()) : full
  }

  /** What the symbols of a condition's elements say. */
  get symbolTexts(): SymbolTexts {
    const { dialect, contactLabel, reals, texts } = this
    return { dialect, contactLabel, reals, formatOperand: texts.formatOperand }
  }

  /** The name of a device in the symbol table. */
  symbolOf = (ref: unknown) => (this.symbols.size && this.symbols.get(normalizeSymbolAddress(ref))) || ''

  node(node: LadderLogicNode): NodeLayout {
    const layout = this.nodes.get(node) ?? this.measureNode(node)
    this.nodes.set(node, layout)
    return layout
  }

  private measureNode(node: LadderLogicNode): NodeLayout {
    if (!isGroup(node)) {
      const width = node.type === 'compare' ? compareWidth(node, this.symbolTexts) : CONTACT.width
      return { width, height: CONTACT.height, baseline: CONTACT.height / 2 }
    }
    const children = node.children.map((child) => this.node(child))
    const gaps = Math.max(0, children.length - 1)
    if (node.type === 'series') {
      const baseline = Math.max(CONTACT.height / 2, ...children.map((child) => child.baseline))
      const height = Math.max(CONTACT.height, ...children.map((child) => baseline - child.baseline + child.height))
      return { width: sum(children.map((child) => child.width)) + GAP * gaps, height, baseline }
    }
    return {
      width:
        Math.max(EMPTY_WIDTH, ...children.map((child) => child.width)) + 36 + (this.withSlots ? BRANCH_SLOT_ROOM : 0),
      height: sum(children.map((child) => child.height)) + BRANCH_GAP * gaps,
      baseline: children[0]?.baseline ?? CONTACT.height / 2,
    }
  }

  /** An action by itself. */
  action(action: LadderAction): BoxLayout {
    const layout = this.actions.get(action) ?? this.measureAction(action)
    this.actions.set(action, layout)
    return layout
  }

  private measureAction(action: LadderAction): BoxLayout {
    const definition = getInstructionDefinition(action.type, this.dialect)
    if (!definition) throw new Error(`[instruction-visual] 未注册的指令视觉定义: ${action.type}:${this.dialect}`)
    return definition.getBoxLayout(action, this.texts)
  }

  /** The rung's output as it is drawn: a Siemens box with side inputs reaches down to the branches that feed them. */
  output(rung: LadderRung, action: LadderAction): BoxLayout {
    const layout = this.action(action)
    if (!hasPinInputs(action.type, this.dialect)) return layout
    const condition = this.node(rung.condition)
    const offsetLanes = lanesBelow(condition)
    const pinLanes: Record<string, number> = {}
    for (const { kind, target, extraCondition } of rung.outputBranches ?? []) {
      if (kind !== 'pinInput' || target?.actionId !== action.id || !extraCondition) continue
      const pin = target.pin.toUpperCase()
      pinLanes[pin] = Math.max(pinLanes[pin] ?? 0, lanesBelow(this.node(extraCondition), SLOT / 2))
    }
    const lanes = offsetLanes + (action.type === 'ctud' ? 2 : 1) + sum(Object.values(pinLanes))
    // The first pin lies 24 below the top, and each lane adds its height.
    const height = LANE * lanes + 64
    const verticalOffset = (LANE * lanes + 16) / 2
    const beyond = Math.max(0, condition.height - condition.baseline - (height / 2 + verticalOffset))
    return { ...layout, height: Math.max(layout.height, height + beyond), verticalOffset, offsetLanes, pinLanes }
  }

  /** Side inputs end at the output's own pins; all other branches have a line of their own. */
  isPinInput = (branch: NonNullable<LadderRung['outputBranches']>[number]) =>
    this.dialect === 'siemens' && isPinInputBranch(branch)
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0)
