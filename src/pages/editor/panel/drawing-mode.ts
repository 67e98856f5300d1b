/*
 * Holds the choice between manual and automatic wiring, keeps it in storage and passes it on to
 * the panel.
 */
import { ref } from 'vue'
import { toast } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'

const MANUAL_KEY = 'isManual'

/** Whether new wires find their own way or follow the finger. */
export class DrawingMode {
  /**
   * Accepts the boolean and its text form; whatever else is stored, or nothing at all, means
   * automatic.
   */
  readonly manual = ref([true, 'true'].includes(storage.get(MANUAL_KEY) as boolean | string))
  private readonly line: PanelLine

  constructor(line: PanelLine) {
    this.line = line
  }

  tellPanel() {
    this.line.send('editor.mode.manual.set', { enabled: this.manual.value })
  }

  toggle() {
    this.manual.value = !this.manual.value
    toast(this.manual.value ? '手动画线模式' : '自动画线模式')
    storage.set(MANUAL_KEY, this.manual.value)
    this.tellPanel()
  }
}
