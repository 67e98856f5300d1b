/*
 * Passes whole drawings in and out as JSON text through one code dialog. Export asks the view for
 * the text and shows it, while import takes text from the user and has the keeper replace the open
 * work.
 */
import { openDialog, toast } from '#kit/dialogs.ts'
import CodeDialog from '#pages/editing/dialogs/CodeDialog.vue'
import type { SchemaEditor } from '#pages/schema-editor/use-schema-editor.ts'

export async function exportJson({ line }: SchemaEditor): Promise<void> {
  try {
    const { sceneJson: text, message } = await line.ask('scene.export.request', {})
    // An answer without text is a failure too: its `message` reaches the same toast as a rejected
    // request.
    if (!text) throw new Error(message)
    void openDialog(CodeDialog, { title: '导出 JSON', text })
  } catch (error) {
    toast((error as Error).message)
  }
}

/** It takes the open drawing's place. */
export async function importJson({ line, keeper }: SchemaEditor): Promise<void> {
  const takes = { placeholder: '请输入 JSON', confirmText: '导入' }
  const sceneJson = await openDialog<string | null>(CodeDialog, { title: '导入 JSON', takes })
  // Null and an empty text both end here, before the keeper is called.
  if (!sceneJson) return
  try {
    await keeper.replaceWork({
      reason: 'scene.import',
      show: (drawing) => line.ask('scene.load', { sceneJson, fitView: true, resetHistory: true, drawing }),
    })
  } catch (error) {
    // The view has told the user why, and everything is as it was.
    console.warn('The text could not be imported', error)
  }
}
