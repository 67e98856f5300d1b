import { ref } from 'vue'
import type { PaletteEntry } from '#catalogue/devices/palette.ts'
import { openDialog, promptText, toast } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import TextInputDialog, { type TextLabel } from '#pages/editing/dialogs/TextInputDialog.vue'
import { pickOwnPicture } from '#pages/editing/works/own-pictures.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import { MAX_ALIAS, type Selection, type SymbolAdd } from '#view/wiring/commands.ts'

const TOLD_KEY = 'panel_hands_told'
const TOLD_MS = 6000

const NEW_LABEL = { text: '', fontSize: 14, fill: '#9AA5B3' }

/** What the user chose in the palette, and how it is to lie. */
export type ChosenDevice = PaletteEntry & { rotation?: number }

/** Brings devices from the palette to the panel. */
export class DeviceAdder {
  private readonly line: PanelLine
  /** The page tells how devices are operated and chosen. */
  readonly tellsHow = ref(false)
  private hasAdded = false

  constructor(line: PanelLine) {
    this.line = line
    line.on('editor.symbol.added', (added) => {
      if (!added.ok) toast(added.message || '当前端暂不支持新增此元器件')
      else if (!added.inSight) toast('已添加在下方')
      this.hasAdded ||= added.ok
    })
    line.on('host.textInput.request', ({ targetId, ...label }) => this.editLabel(targetId, label))
  }

  /** Once on each phone, when the palette gives way to its first device. */
  tellHow() {
    if (!this.hasAdded || storage.get(TOLD_KEY)) return
    this.tellsHow.value = true
    setTimeout(() => {
      this.tellsHow.value = false
    }, TOLD_MS)
    storage.set(TOLD_KEY, true).catch(() => {})
  }

  async add(entry: ChosenDevice, palette: Pick<SymbolAdd, 'popupSide' | 'room'>): Promise<void> {
    // What came before the first scene would go with its arrival.
    if (!this.line.isLoadedOrSays()) return
    const send = (extInfo?: SymbolAdd['extInfo']) =>
      this.line.send('editor.symbol.add', {
        symbolType: entry.name,
        ...palette,
        ...(entry.rotation !== undefined && { rotation: entry.rotation }),
        ...(entry.limit !== undefined && { limit: entry.limit }),
        ...(extInfo && { extInfo }),
      })
    if (entry.name === 'TextSprite') return addLabels(send)
    if (entry.name === 'ImageSprite') return addPicture(send)
    send()
  }

  /** Changes a text label; without a text it stays as it is. */
  async editLabel(id: string, { text, fontSize, fill }: Partial<TextLabel>) {
    const label = await askForLabel({
      text: text || NEW_LABEL.text,
      fontSize: fontSize || NEW_LABEL.fontSize,
      fill: fill || NEW_LABEL.fill,
      addMore: null,
    })
    if (label) this.line.send('editor.symbol.update', { id, data: labelData(label) })
  }

  async nameSelected({ id, alias }: Selection) {
    if (!id) return
    const name = await promptText({
      title: '设置别名',
      value: alias,
      placeholder: '如 KM1 / SB1，留空清除',
      maxLength: MAX_ALIAS,
    })
    if (name !== null) this.line.send('editor.symbol.name', { id, alias: name })
  }
}

const askForLabel = (label: TextLabel & { addMore: ((label: TextLabel) => void) | null }) =>
  openDialog<TextLabel | null>(TextInputDialog, { ...label, maxLength: 20 })

const labelData = ({ text, fontSize, fill }: TextLabel) => ({ docText: text, docFontSize: fontSize, docFill: fill })

async function addLabels(send: (extInfo: SymbolAdd['extInfo']) => void) {
  const add = (label: TextLabel) => send({ data: labelData(label) })
  const label = await askForLabel({ ...NEW_LABEL, addMore: add })
  if (label) add(label)
}

async function addPicture(send: (extInfo: SymbolAdd['extInfo']) => void) {
  const picture = await pickOwnPicture()
  if (!picture) return
  const { width, height, ...data } = picture
  send({ width, height, data })
}
