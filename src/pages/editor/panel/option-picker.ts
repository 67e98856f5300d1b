import { pickOption } from '#kit/dialogs.ts'
import type { PanelLine } from './panel-line.ts'

/** Lets the user choose what a device on the panel offers. */
export function servePicker(line: PanelLine) {
  line.on('editor.picker.open', async ({ callbackId, options, value }) => {
    const index = await pickOption(options.map(String), { selected: value })
    if (!callbackId) return
    if (index === null) line.send('editor.picker.close', { callbackId })
    else line.send('editor.picker.apply', { callbackId, index })
  })
}
