import { shallowReactive } from 'vue'
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { requireSignIn } from '#common/user.ts'
import { toast } from '#kit/dialogs.ts'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import type { Sheet, Stage } from '#pages/plc-editor/stage.ts'
import { hasRoomForBox, insertRungAction, replaceRungAction } from '#plc/action-edits.ts'
import { type ContactKey, type InputPlace, insertInput, setContactOperation } from '#plc/condition-edits.ts'
import { hasPinInputs } from '#plc/instructions/index.ts'
import { findNode, findRung } from '#plc/rungs.ts'
import type { PlcProgramDocument } from '#plc/types.ts'
import type { GridSlot, SelectedTarget } from '#view/ladder/commands.ts'

type Picker = Extract<Sheet, { name: 'inputs' | 'actions' }>

/** Everybody may draw these; the others need an account. */
const FREE = new Set(['coil', 'no', 'nc'])

/** What is chosen goes into the place that was tapped, or takes that of an element. */
export class Choosing {
  /** The choice whose permission is being asked. There is one at a time. */
  readonly state = shallowReactive({ busy: null as string | null })
  private readonly program: OpenProgram
  private readonly stage: Stage
  private readonly inserted: () => void
  /** Who may use them all. On a slow line each question takes seconds: it is asked once. */
  private admitted = ''

  /** `inserted` is called with the new element selected. */
  constructor(program: OpenProgram, stage: Stage, inserted: () => void) {
    this.program = program
    this.stage = stage
    this.inserted = inserted
  }

  get picker(): Picker | null {
    const { sheet } = this.stage.state
    return sheet?.name === 'inputs' || sheet?.name === 'actions' ? sheet : null
  }

  /** Another kind in the place of the selected element. */
  switchSelected = () => {
    const { selected } = this.program.state
    if (!selected || selected.kind === 'rung') return toast('请先选中一个输入元件')
    const name = selected.kind === 'action' ? 'actions' : 'inputs'
    this.stage.open({ name, replaces: selected, from: this.stage.state.sheet })
  }

  choose = async (key: string) => {
    const { picker } = this
    if (!picker || this.state.busy) return
    if (!FREE.has(key) && (!this.admitted || this.admitted !== getCurrentUserId())) {
      this.state.busy = key
      const mayUse = await requireSignIn().finally(() => {
        this.state.busy = null
      })
      if (mayUse) this.admitted = getCurrentUserId()
      // Closed meanwhile, or something else was opened.
      if (!mayUse || this.picker !== picker) return
    }
    const changed =
      picker.name === 'actions' ? this.chooseAction(picker, key) : this.chooseInput(picker, key as ContactKey)
    this.stage.open(null)
    if (changed) this.inserted()
  }

  close = () => {
    const { picker } = this
    this.program.state.slot = null
    this.stage.open(picker && 'from' in picker ? picker.from : null)
  }

  private chooseAction(picker: Picker, key: string): boolean {
    const { document } = this.program
    const target = 'replaces' in picker ? picker.replaces : picker.slot
    const rung = findRung(document, target.rungId)
    if (!rung) return false
    if (hasPinInputs(key, document.dialect) && !hasRoomForBox(rung)) {
      toast('该梯级已有分支输出，请在新梯级中添加计数器', { duration: 2500 })
      return false
    }
    if ('replaces' in picker) {
      const { replaces } = picker
      return (
        replaces.kind === 'action' && this.show(replaceRungAction(document, rung.id, replaces.actionId, key), replaces)
      )
    }
    const { insertIndex: index, branchId } = picker.slot as Extract<GridSlot, { role: 'output' }>
    const added = insertRungAction(document, rung.id, key, { index, branchId })
    return added.id !== undefined && this.show(added.document, { kind: 'action', rungId: rung.id, actionId: added.id })
  }

  private chooseInput(picker: Picker, key: ContactKey): boolean {
    const { document } = this.program
    if ('replaces' in picker) {
      const { replaces } = picker
      if (replaces.kind === 'action' || replaces.kind === 'rung') return false
      const { rungId, nodeId } = replaces
      const next = setContactOperation(document, rungId, nodeId, key)
      return this.show(next, elementIn(next, rungId, nodeId)) && key !== 'rlo-not'
    }
    const { slot } = picker
    const added = insertInput(document, slot.rungId, key, placeOf(slot))
    if (!added.id) {
      toast('未定位分支')
      return false
    }
    return this.show(added.document, elementIn(added.document, slot.rungId, added.id)) && key !== 'rlo-not'
  }

  private show(next: PlcProgramDocument, select: SelectedTarget): boolean {
    if (next === this.program.document) return true
    return this.program.edit(next, { select, showsEnd: true })
  }
}

function placeOf(slot: GridSlot): InputPlace {
  if (slot.role === 'branchCondition') return { branchId: slot.branchId }
  if (slot.role !== 'front') return {}
  return 'nodeId' in slot ? { anchorId: slot.nodeId, branchId: slot.branchId } : { index: slot.insertIndex }
}

function elementIn(document: PlcProgramDocument, rungId: string, nodeId: string): SelectedTarget {
  const rung = findRung(document, rungId)
  const kind = rung && findNode(rung, nodeId)?.type === 'contact' ? 'contact' : 'logic'
  return { kind, rungId, nodeId }
}
