/*
 * Exports the drawing from the canvas at three times its scale and shows the picture in a dialog.
 * Meanwhile the editor's modes are left, and they come back whether or not the export succeeds.
 */
import { openDialog, showLoading, toast } from '#kit/dialogs.ts'
import type { SchemaEditor } from '#pages/schema-editor/use-schema-editor.ts'
import HdImageDialog from './HdImageDialog.vue'

/**
 * Shared by all calls, so a second tap during an export does nothing.
 */
let isExporting = false

/** Shows the drawing as a large picture, to be kept. */
export async function exportHdImage({ line, modes }: Pick<SchemaEditor, 'line' | 'modes'>): Promise<void> {
  if (modes.isStepping) return toast('请先退出动作分解')
  if (isExporting || !line.isLoadedOrSays()) return
  isExporting = true
  const hideLoading = showLoading('导出高清图')
  const restoreModes = modes.leaveAll()
  try {
    const { dataUrl } = await line.ask('export.png', {
      scale: 3,
      margin: 28,
      background: '#ffffff',
      quality: 1,
      clearSelectionBeforeExport: true,
    })
    if (!dataUrl.startsWith('data:image/')) throw new Error('导出图片数据为空')
    // Not awaited: the modes return and the loading sign goes while the dialog is still open.
    void openDialog(HdImageDialog, { dataUrl })
  } catch (error) {
    console.error('导出高清图失败:', error)
    toast('导出高清图失败，请重试')
  } finally {
    restoreModes()
    hideLoading()
    isExporting = false
  }
}
