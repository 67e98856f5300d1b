import { shallowReactive } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { PlcLine } from '#pages/plc-editor/plc-line.ts'
import type { Stage } from '#pages/plc-editor/stage.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { changedRungIds } from '#plc/symbols.ts'
import type { Dialect, PlcProgramDocument } from '#plc/types.ts'
import type { DocumentPatch, GridSlot, SelectedTarget, Selection } from '#view/ladder/commands.ts'
import { type EditKind, PlcEditHistory } from './edit-history.ts'

interface EditOptions extends Partial<EditKind> {
  /** What is selected afterwards; `null` is nothing. Left out, the selection stays. */
  select?: SelectedTarget | null
  /** Brings the end of the selected rung's condition into sight. */
  showsEnd?: boolean
  /** Another program takes the open one's place: the keeper's name for it. */
  drawing?: string
}

/** The program on the page: what it holds, what is selected in it, and the steps back. */
export class OpenProgram {
  readonly state = shallowReactive({
    document: createEmptyPlcDocument('fx'),
    selected: null as SelectedTarget | null,
    /** The free place that was tapped last. */
    slot: null as GridSlot | null,
    canUndo: false,
    canRedo: false,
  })
  /** From here on there is something of the user's to keep. */
  isOpen = false
  private readonly line: PlcLine
  private readonly stage: Stage
  private readonly changed: (reason: string, drawing: string) => void
  private readonly history = new PlcEditHistory()
  private readonly drawings = new WeakMap<PlcProgramDocument, string>()

  /** `changed` hears of every change that is to be kept, and which program shows then. */
  constructor(line: PlcLine, stage: Stage, dialect: Dialect, changed: OpenProgram['changed']) {
    this.state.document = createEmptyPlcDocument(dialect)
    this.line = line
    this.stage = stage
    this.changed = changed
    line.on('plc.selection.changed', (selection) => {
      this.state.selected = targetOf(selection)
      if (selection.kind !== 'rung') this.state.slot = null
    })
  }

  get document() {
    return this.state.document
  }

  open(document: PlcProgramDocument) {
    this.history.clear()
    Object.assign(this.state, { document, selected: null, slot: null })
    this.noteSteps()
    this.isOpen = true
  }

  /** The one door for every change. False when there was nothing to change, or the program is only shown. */
  edit(after: PlcProgramDocument, options: EditOptions = {}): boolean {
    const wanted = !isSame(this.document, after) && this.stage.mayEdit()
    if (wanted) this.change(after, options)
    return wanted
  }

  /** A work is saved under its program's name. */
  rename(name: string) {
    const { document } = this
    if (document.metadata.name === name) return
    const metadata = { ...document.metadata, name }
    this.change({ ...document, metadata }, { category: 'parameter', field: 'metadata.name' })
  }

  private change(after: PlcProgramDocument, options: EditOptions) {
    const { category = 'structure', field, drawing = this.drawingOf(this.document) } = options
    const before = this.document
    this.drawings.set(after, drawing)
    this.history.push({ before, after, timestamp: Date.now(), category, field })
    this.show(after, options)
    this.changed('edit', drawing)
  }

  select(target: SelectedTarget | null) {
    this.state.selected = target
    const { metadata } = this.document
    this.line.send('plc.document.patch', { kind: 'metadata', metadata, selectedTarget: target })
  }

  undo = () => this.step('undo', '已撤销')
  redo = () => this.step('redo', '已重做')

  private step(way: 'undo' | 'redo', text: string) {
    if (!this.stage.mayEdit()) return
    const document = this.history[way]()
    if (!document) return
    this.show(document)
    this.changed(`history.${way}`, this.drawingOf(document))
    toast(text)
  }

  private show(after: PlcProgramDocument, { select, showsEnd }: EditOptions = {}) {
    const before = this.document
    this.state.document = after
    this.noteSteps()
    if (select !== undefined) this.state.selected = select
    this.line.send('plc.document.patch', {
      ...patchBetween(before, after),
      ...(select !== undefined && { selectedTarget: select }),
      ...(showsEnd && select && { autoScrollConditionRungId: select.rungId }),
    })
  }

  private drawingOf = (document: PlcProgramDocument) => this.drawings.get(document) ?? ''

  private noteSteps() {
    const { canUndo, canRedo } = this.history
    Object.assign(this.state, { canUndo, canRedo })
  }
}

/** Whether an edit has changed nothing: a value was confirmed as it stood. What it didn't touch is still the same object. */
const isSame = (before: PlcProgramDocument, after: PlcProgramDocument) =>
  before.dialect === after.dialect &&
  before.rungs.length === after.rungs.length &&
  after.rungs.every((rung, at) => rung === before.rungs[at] || isEqual(rung, before.rungs[at])) &&
  (before.metadata === after.metadata || isEqual(before.metadata, after.metadata))
const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

function targetOf({ rungId, nodeId, actionId, kind }: Selection): SelectedTarget | null {
  if (!rungId || kind === 'document') return null
  if (kind === 'rung') return { kind, rungId }
  return kind === 'action' ? { kind, rungId, actionId: actionId! } : { kind, rungId, nodeId: nodeId! }
}

/** Where the rungs are still the same ones, only those that look different travel. */
function patchBetween(before: PlcProgramDocument, after: PlcProgramDocument): DocumentPatch {
  const { metadata, rungs } = after
  const sameRungs =
    after.dialect === before.dialect &&
    rungs.length === before.rungs.length &&
    rungs.every(({ id }, at) => id === before.rungs[at]!.id)
  if (!sameRungs) return { kind: 'document', document: after }
  const rungIds = changedRungIds(before, after)
  if (rungIds.length === 0) return { kind: 'metadata', metadata }
  return { kind: 'rungs', rungIds, rungs: rungs.filter(({ id }) => rungIds.includes(id)), metadata }
}
