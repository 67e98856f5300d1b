/*
 * Adds symbols and templates to a loaded sheet. `add` checks the modes and the line, asks the view
 * for a point, and then hands a `send` function to whichever helper has to ask the user for a tag,
 * text, picture or switch first. Since `send` already holds the item and the point, the helpers
 * supply only the extras, and giving up a dialog means not calling it. `hasAdded` links one call
 * to the next while the picker stays as it is.
 */
import { isTimerCoil } from '#catalogue/symbols/index.ts'
import type { CatalogueItem } from '#catalogue/symbols/palette.ts'
import type { SchemaTemplateList } from '#catalogue/symbols/templates.ts'
import { openDialog, showModal } from '#kit/dialogs.ts'
import TextInputDialog, { type TextLabel } from '#pages/editing/dialogs/TextInputDialog.vue'
import { pickOwnPicture } from '#pages/editing/works/own-pictures.ts'
import ChangeOverSwitchDialog, { type SwitchAnswer } from '#pages/schema-editor/dialogs/ChangeOverSwitchDialog.vue'
import DeviceTagDialog, { type TagAnswer } from '#pages/schema-editor/dialogs/DeviceTagDialog.vue'
import TemplateDialog from '#pages/schema-editor/dialogs/TemplateDialog.vue'
import type { SchematicLine } from '#pages/schema-editor/schematic-line.ts'
import type { SheetModes } from '#pages/schema-editor/sheet-modes.ts'
import type { SymbolAdd } from '#view/schematic/commands.ts'
import { MAX_TEXT, TEXT_LOOK } from './selection-editor.ts'

const TAG_TIPS = '支持直接输入 KM、KA、FR、SB、SA、SQ，也支持 KM1、KA1、FR1、SA1、SQ1 这类编号'
/**
 * Both the suggestion in the dialog and the value used when its answer has no delay.
 */
const DELAY = 5

type Send = (more?: Pick<SymbolAdd, 'tag' | 'extInfo'>) => void

/** Brings symbols and templates to the sheet, with what has to be asked for them first. */
export class SymbolAdder {
  private readonly line: SchematicLine
  private readonly modes: SheetModes
  /** Since the picker was opened. */
  private hasAdded = false

  constructor(line: SchematicLine, modes: SheetModes) {
    this.line = line
    this.modes = modes
  }

  /** The picker has been opened or closed: the next symbol goes where the user looks then. */
  startAnew = () => {
    this.hasAdded = false
  }

  add = async (item: CatalogueItem): Promise<void> => {
    // What came before the first scene would go with its arrival.
    if (!this.modes.mayEdit() || !this.line.isLoadedOrSays()) return
    // The old value is read before the next line sets it: the first symbol asks with `again`
    // false, the following ones with true, until `startAnew`. A symbol given up in its dialog
    // counts as well, as the flag is set before that opens.
    const point = await this.askPoint(this.hasAdded)
    this.hasAdded = true
    // Without a point the key is left out altogether. `more` comes last and adds the tag or the
    // extra data.
    const send: Send = (more) =>
      this.line.send('schema.symbol.add', { item, symbolType: item.type, ...(point && { point }), ...more })
    // Texts, pictures and the change-over switch have dialogs of their own, so they must be sorted
    // out before the general question for a tag.
    if (item.type === 'TextSprite') return addTexts(send)
    if (item.type === 'ImageSprite') return addPicture(send)
    if (item.type === 'configurable_change_over_switch') return this.addSwitch(item, send)
    if (item.requiresDevice || item.requiresTag) return this.addTagged(item, send)
    send()
  }

  /** `replace` does what puts another drawing in the open one's place, under the name that it gives that. */
  startFromTemplate = async (replace: (show: (drawing: string) => void) => Promise<void>): Promise<void> => {
    if (!this.modes.mayEdit() || !this.line.isLoadedOrSays()) return
    const template = await openDialog<(typeof SchemaTemplateList)[number] | null>(TemplateDialog, {})
    if (!template) return
    const content = `加载“${template.title}”会清空当前画布，并回到模板初始状态，是否继续？`
    // Up to here nothing has changed, so leaving either dialog keeps the open drawing.
    if (!(await showModal({ title: '加载模板', content, confirmText: '继续' }))) return
    const point = await this.askPoint()
    // The command must carry the name that `replace` gives, as this marks the scene as the new
    // drawing and not the open one.
    await replace((drawing) =>
      this.line.send('schema.template.insert', { templateId: template.id, ...(point && { point }), drawing }),
    )
  }

  /** Without an answer the view takes a place of its own. */
  private async askPoint(again = false) {
    // `console.warn` returns undefined, so a failed or late request is logged and becomes a
    // missing answer instead of an error; the symbol is still added.
    const answer = await this.line.ask('viewport.center.request', { reason: 'symbol-add', again }).catch(console.warn)
    return answer && { x: answer.x, y: answer.y }
  }

  private async suggestTag(item: CatalogueItem): Promise<string> {
    const request = { item, symbolType: item.type }
    const answer = await this.line.ask('schema.symbol.suggestTag.request', request).catch(console.warn)
    // The prefix is used only when no answer came. An answer with an empty tag is taken as it is.
    return answer ? answer.tag : (item.defaultTagPrefix ?? '')
  }

  private async addSwitch(item: CatalogueItem, send: Send) {
    const tag = await this.suggestTag(item)
    const answer = await openDialog<SwitchAnswer | null>(ChangeOverSwitchDialog, { tag })
    // A new switch starts at position 0 of the configuration just chosen.
    if (answer) send({ tag: answer.tag, extInfo: { switchConfig: answer.switchConfig, switchPosition: 0 } })
  }

  private async addTagged(item: CatalogueItem, send: Send) {
    const isTimer = isTimerCoil({ symbolType: item.type })
    // The suggestion is awaited while the dialog's properties are put together, so the dialog
    // opens only after the view has answered or failed to.
    const answer = await openDialog<TagAnswer | null>(DeviceTagDialog, {
      title: `添加 ${item.title}`,
      helperText: item.desc,
      suggestedTag: await this.suggestTag(item),
      tagTips: item.requiresDevice ? `${TAG_TIPS}；输入已存在的同类型编号时，可直接关联到对应元件。` : `${TAG_TIPS}。`,
      ...(isTimer && { showDelaySecondsInput: true, suggestedDelaySeconds: DELAY }),
    })
    if (!answer) return
    const { tag, delaySeconds = DELAY } = answer
    // Spreading false adds nothing, so symbols that aren't timer coils get no `extInfo`.
    send({ tag, ...(isTimer && { extInfo: { delaySeconds } }) })
  }
}

/**
 * The dialog gets `add` as `addMore` and can place texts while it is still open; the label it
 * closes with is added here. They share one `send`, and so the same point.
 */
async function addTexts(send: Send) {
  const add = ({ text, fontSize, fill }: TextLabel) =>
    send({ extInfo: { docText: text, docFontSize: fontSize, docFill: fill } })
  const label = await openDialog<TextLabel | null>(TextInputDialog, {
    text: '',
    ...TEXT_LOOK,
    maxLength: MAX_TEXT,
    addMore: add,
  })
  if (label) add(label)
}

async function addPicture(send: Send) {
  const picture = await pickOwnPicture()
  if (picture) send({ extInfo: { ...picture } })
}
