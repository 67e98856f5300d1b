/*
 * Changes the selected symbol in three steps: ask the view for its current options, show them in a
 * dialog, and send the answer back as a command. The private `options` stands before each dialog
 * and checks the modes, so callers needn't do so. A null from it or from the dialog ends the
 * matter without a command.
 */
import { openDialog, toast } from '#kit/dialogs.ts'
import TextInputDialog, { type TextLabel } from '#pages/editing/dialogs/TextInputDialog.vue'
import BindDeviceDialog from '#pages/schema-editor/dialogs/BindDeviceDialog.vue'
import ChangeOverSwitchDialog, { type SwitchAnswer } from '#pages/schema-editor/dialogs/ChangeOverSwitchDialog.vue'
import DeviceTagDialog, { type TagAnswer } from '#pages/schema-editor/dialogs/DeviceTagDialog.vue'
import type { SchematicLine } from '#pages/schema-editor/schematic-line.ts'
import type { SheetModes } from '#pages/schema-editor/sheet-modes.ts'
import type { BindResult, OptionsAnswer, Selection } from '#view/schematic/commands.ts'

/**
 * The symbol adder uses this limit and the look below too, so that new texts and edited ones
 * follow the same rules.
 */
export const MAX_TEXT = 120
/** Of a text that has none of its own. */
export const TEXT_LOOK = { fontSize: 14, fill: '#111827' }

/** Asks for what is to become of the selected symbol, with what the view offers for it. */
export class SelectionEditor {
  private readonly line: SchematicLine
  private readonly modes: SheetModes

  constructor(line: SchematicLine, modes: SheetModes) {
    this.line = line
    this.modes = modes
    // The view can ask for the text dialog by itself; that request passes the same checks as the
    // tool.
    line.on('host.textInput.request', () => void this.editText())
  }

  /**
   * The first that fits wins: a symbol with `canEditConfig` and `canRename` gets the switch
   * dialog, not the tag dialog. As an arrow function it keeps `this` when handed on.
   */
  edit = ({ canEditConfig, canEditText, canRename }: Selection): unknown => {
    if (canEditConfig) return this.editSwitch()
    if (canEditText) return this.editText()
    return canRename ? this.editTag() : toast('当前对象不可编辑')
  }

  /** Of the selected symbol, or of another one, which is selected then. */
  async editTag(symbolId?: string) {
    // Compared with undefined, so that even an empty id would be passed on; without an id the
    // request names no symbol.
    const request = symbolId === undefined ? {} : { symbolId }
    const options = await this.options(() => this.line.ask('schema.selection.rename.options.request', request))
    // Null options skip the dialog, and `answer` is then null as well.
    const answer = options && (await openDialog<TagAnswer | null>(DeviceTagDialog, { ...options }))
    if (answer) this.line.send('schema.selection.rename', answer)
  }

  async editText() {
    const options = await this.options(() => this.line.ask('schema.selection.text.options.request', {}))
    if (!options) return
    const { text, fontSize, fill, manualSize, width, height } = options
    // `||` also replaces a size of 0 and an empty colour with the default look.
    const label = await openDialog<TextLabel | null>(TextInputDialog, {
      text,
      fontSize: fontSize || TEXT_LOOK.fontSize,
      fill: fill || TEXT_LOOK.fill,
      maxLength: MAX_TEXT,
      addMore: null,
    })
    if (!label) return
    // Width and height are sent only for a size set by hand. Otherwise the flag goes alone, and no
    // old measures travel with the new text.
    const size = manualSize ? { manualSize, width, height } : { manualSize: false }
    this.line.send('schema.selection.text.update', { ...label, ...size })
  }

  async editSwitch() {
    const options = await this.options(() => this.line.ask('schema.selection.configurableSwitch.options.request', {}))
    const answer = options && (await openDialog<SwitchAnswer | null>(ChangeOverSwitchDialog, { ...options }))
    if (answer) this.line.send('schema.selection.configurableSwitch.update', answer)
  }

  bind = async () => {
    const options = await this.options(() => this.line.ask('schema.selection.bind.options.request', {}))
    const bindResult = options && (await openDialog<BindResult | null>(BindDeviceDialog, { ...options }))
    if (bindResult) this.line.send('schema.selection.bind', { bindResult })
  }

  /** Null, with a word to the user, when there is nothing to ask for. */
  private async options<Options>(ask: () => Promise<OptionsAnswer<Options>>): Promise<Options | null> {
    // Checked before the view is asked, so a locked sheet costs no request, and the toast from
    // `mayEdit` is the only one.
    if (!this.modes.mayEdit()) return null
    try {
      const { options, message } = await ask()
      // The view did answer, but has nothing to offer for this selection; its own message goes
      // before the general one.
      if (!options) toast(message || '当前对象不可修改')
      return options
    } catch (error) {
      toast((error as Error).message)
      // A request that fails or comes too late looks to callers just like one without options, so
      // none of them needs a `catch`.
      return null
    }
  }
}
