import { shallowReactive } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { KeypadContext } from '#plc/keypad.ts'
import type { FitMode, GridSlot, SelectedTarget } from '#view/ladder/commands.ts'
import type { PlcLine } from './plc-line.ts'
import type { PulseSetup } from './properties/row.ts'

/** A run shows the program like a preview, and ends where it began. */
export type Mode = 'edit' | 'preview' | 'debug-from-edit' | 'debug-from-preview'

/** What lies over or beside the ladder while it is edited; never two at a time. */
export type Sheet =
  /** Conditions and instructions to choose from: for a slot, or in the place of an element. */
  | { name: 'inputs' | 'actions'; slot: GridSlot }
  | { name: 'inputs' | 'actions'; replaces: SelectedTarget; from: Sheet | null }
  | PropertySheet
  /** `from`: what is open again afterwards. */
  | { name: 'keypad'; context: KeypadContext; from: PropertySheet | null }

export interface PropertySheet {
  name: 'properties'
  /** Of a pulse output, until it is written into the program. */
  setup: PulseSetup
}

const PADDING = [18, 10, 92, 10] as const

/** What the page is doing: editing, with a sheet or without, showing a preview, or running the program. */
export class Stage {
  readonly state = shallowReactive({
    mode: 'edit' as Mode,
    sheet: null as Sheet | null,
    fitMode: 'width' as FitMode,
  })
  private readonly line: PlcLine

  constructor(line: PlcLine) {
    this.line = line
    // What was fitted to the old room.
    line.on('runtime.status', ({ key }) => key === 'resize' && this.fit())
  }

  get isDebugging() {
    return this.state.mode.startsWith('debug')
  }

  get isEditing() {
    return this.state.mode === 'edit'
  }

  /** False, with a word to the user, while the program is only shown. */
  mayEdit(): boolean {
    if (!this.isEditing) toast('预览模式不可编辑')
    return this.isEditing
  }

  open(sheet: Sheet | null) {
    if (this.isEditing) this.state.sheet = sheet
  }

  /** Shows the whole program; true when it is shown. `fits`: it fills the view. */
  async enterPreview({ fits = true } = {}): Promise<boolean> {
    if (this.isEditing) {
      if (!this.line.state.loaded) {
        toast('PLC 画布未就绪')
        return false
      }
      this.become('preview')
      try {
        await this.line.ask('plc.preview.set', { enabled: true })
      } catch (error) {
        this.leavePreview()
        toast((error as Error).message || '预览模式切换失败')
        return false
      }
    }
    if (fits) this.fit()
    return !this.isEditing
  }

  /** From a preview to a run. */
  startDebugging(from: 'edit' | 'preview') {
    if (this.state.mode === 'preview') this.become(`debug-from-${from}`)
  }

  /** Back to where the run was started. */
  endDebugging() {
    if (this.state.mode === 'debug-from-edit') this.backToEdit()
    else if (this.state.mode === 'debug-from-preview') this.become('preview')
  }

  /** True when there was one. */
  leavePreview = (): boolean => {
    const isOn = this.state.mode === 'preview'
    if (isOn) this.backToEdit()
    return isOn
  }

  fit(mode: FitMode = this.state.fitMode) {
    if (this.isEditing) return
    this.state.fitMode = mode
    this.line.send('viewport.fit', { mode, padding: PADDING })
  }

  private backToEdit() {
    // First: what is selected again afterwards stays selected.
    this.line.send('plc.preview.set', { enabled: false })
    this.become('edit')
  }

  private become(mode: Mode) {
    this.state.sheet = null
    this.state.mode = mode
  }
}
