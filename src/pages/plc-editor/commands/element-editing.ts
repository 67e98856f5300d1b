import { toast } from '#kit/dialogs.ts'
import { type Entered, withEntered } from '#pages/plc-editor/keypad/entered.ts'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import { type Selected, selectedElement } from '#pages/plc-editor/program/selected.ts'
import { asContact, mainContext } from '#pages/plc-editor/properties/keypad-contexts.ts'
import { FIRST_PULSE_SETUP } from '#pages/plc-editor/properties/pulse-rows.ts'
import type { Edit, PulseSetup, Row } from '#pages/plc-editor/properties/row.ts'
import type { PropertySheet, Stage } from '#pages/plc-editor/stage.ts'
import { cycleCompareOp, setContactAddress } from '#plc/condition-edits.ts'
import type { KeypadContext } from '#plc/keypad.ts'
import { applyPulseOutputSetup } from '#plc/pulse-setup.ts'
import { addCounterDirectionRung } from '#plc/rung-edits.ts'
import { counterDirectionRelay, effectiveTimeBase, isDelayTimer } from '#plc/timers-counters.ts'
import type { LadderAction } from '#plc/types.ts'

/** Negations and constants say nothing that could be changed. */
export const isEditable = (selected: Selected | null) =>
  Boolean(selected?.action || selected?.node?.type === 'compare' || asContact(selected?.node))

const HOLD_MS = 280
const REPEAT_MS = 90

/** Changes what the selected element says, by way of the property sheet and the keypad. */
export class ElementEditing {
  private readonly program: OpenProgram
  private readonly stage: Stage
  private timer: ReturnType<typeof setTimeout> | undefined
  private hasRepeated = false

  constructor(program: OpenProgram, stage: Stage) {
    this.program = program
    this.stage = stage
  }

  private get selected(): Selected | null {
    return selectedElement(this.program.document, this.program.state.selected)
  }

  /** Most elements say one thing, which is then typed at once. */
  open = () => {
    const { selected } = this
    const context = selected && mainContext(this.program.document.dialect, selected)
    if (context) this.stage.open({ name: 'keypad', context, from: null })
    else this.openProperties()
  }

  openProperties = () => {
    if (isEditable(this.selected)) this.stage.open({ name: 'properties', setup: FIRST_PULSE_SETUP })
    else toast('请先选中可编辑节点')
  }

  /** Types one of the values on the property sheet, which is there again afterwards. */
  type = (context: KeypadContext) => {
    const { sheet } = this.stage.state
    this.stage.open({ name: 'keypad', context, from: sheet?.name === 'properties' ? sheet : null })
  }

  /** The keypad goes, or gives way to the sheet that it was opened from. */
  close = () => {
    const { sheet } = this.stage.state
    this.stage.open(sheet?.name === 'keypad' ? sheet.from : null)
  }

  /** Something else is selected: the keypad was for the last element, the property sheet shows the new one. */
  follow() {
    const { sheet } = this.stage.state
    if (sheet?.name === 'keypad') this.close()
    if (this.stage.state.sheet?.name !== 'properties' || this.selected?.action) return
    if (isEditable(this.selected)) this.openProperties()
    else this.stage.open(null)
  }

  edit = (edit: Edit) => this.program.edit(edit(this.program.document), { category: 'parameter' })

  /** A tap on a button that steps a value; the tap that ends a hold is none. */
  step = (edit: Edit) => {
    if (!this.hasRepeated) this.edit(edit)
    this.hasRepeated = false
  }

  /** A button that is held down goes on by itself; `null` lets it go. */
  hold = (edit: Edit | null) => {
    clearTimeout(this.timer)
    if (!edit) return
    this.hasRepeated = false
    const repeat = () => {
      this.hasRepeated = true
      this.edit(edit)
      this.timer = setTimeout(repeat, REPEAT_MS)
    }
    this.timer = setTimeout(repeat, HOLD_MS + REPEAT_MS)
  }

  enter = (context: KeypadContext, entered: Entered) => {
    const { selected } = this.program.state
    if (context.kind === 'scalar') {
      if ('constant' in entered) this.changeSetup({ [context.paramKey]: entered.constant })
      return
    }
    if (!selected) return
    const before = this.timeBase
    this.edit((document) => withEntered(document, selected, context, entered))
    const after = this.timeBase
    if (after && after !== before) toast(`时基已切换为 ${after}ms / K1`, { duration: 2000 })
  }

  changeSetup = (part: Partial<PulseSetup>) => {
    const { sheet } = this.stage.state
    const changed = (properties: PropertySheet) => ({ ...properties, setup: { ...properties.setup, ...part } })
    if (sheet?.name === 'properties') this.stage.open(changed(sheet))
    if (sheet?.name === 'keypad' && sheet.from) this.stage.open({ ...sheet, from: changed(sheet.from) })
  }

  /** The buttons of the property sheet. */
  does = (what: NonNullable<Row['button']>['does']) => {
    const { rung, node, action } = this.selected ?? {}
    const { sheet } = this.stage.state
    if (!rung) return
    if (what === 'clearAddress') this.edit((document) => setContactAddress(document, rung.id, node!.id, ''))
    else if (what === 'nextCompare') this.edit((document) => cycleCompareOp(document, rung.id, node!.id))
    else if (what === 'addDirection') this.addDirection(rung.id, action)
    else if (action && sheet?.name === 'properties') {
      const { document } = this.program
      const setup = { ...sheet.setup, channel: action.channel ?? 0 }
      this.program.edit(applyPulseOutputSetup(document, rung.id, action.id, setup))
    }
  }

  /** A rung that decides which way the selected counter counts. */
  private addDirection(rungId: string, action: LadderAction | undefined) {
    if (action?.type !== 'ctu') return toast('请先选中计数器')
    const counter = action.counter ?? ''
    const { document, id } = addCounterDirectionRung(this.program.document, rungId, counter)
    const rung = document.rungs[document.rungs.findIndex((one) => one.id === rungId) - 1]
    if (!id || !rung) return toast('仅 32 位增减计数器(C200-C234)支持方向控制')
    this.stage.open(null)
    this.program.edit(document, { select: { kind: 'contact', rungId: rung.id, nodeId: id } })
    toast(`已插入方向控制 OUT M${counterDirectionRelay(counter)}（ON=减计数）`, { duration: 2500 })
  }

  /** Of the selected timer, ms. */
  private get timeBase(): number | undefined {
    const { timer, type = '', timeBaseMs } = this.selected?.action ?? {}
    return isDelayTimer(type) ? effectiveTimeBase(timer, type, this.program.document.dialect, timeBaseMs) : undefined
  }
}
