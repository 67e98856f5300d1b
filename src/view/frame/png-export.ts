import type { PngRequest } from '#view/wiring/commands.ts'
import type { WiringEditorController } from '#view/wiring/controller/wiring-editor-controller.ts'
import { errorText, NOT_READY, type PageLink } from './page-link.ts'
import type { ImagePreparation } from './pictures/image-preparation.ts'
import { collectLocalImageUrls } from './pictures/picture-urls.ts'

interface ExportTools {
  panel: WiringEditorController | null
  images: ImagePreparation
  page: PageLink
}

/** Draws the whole scene as a picture, whatever the view shows. Never touches the scene; always answers. */
export async function exportPng(request: PngRequest, { panel, images, page }: ExportTools): Promise<void> {
  const { requestId, scale, pixelRatio, background, clearSelectionBeforeExport } = request
  try {
    if (!panel) throw new Error(NOT_READY)
    if (clearSelectionBeforeExport) panel.selection.clear()
    const { app, scenes } = panel
    const pictures = await scenes.look(() => {
      // A device in the air would be missing, and its wires too.
      scenes.cancelGestures()
      return collectLocalImageUrls(app.scene)
    })
    await images.prepareExport(pictures)
    const { dataUrl } = await app.exportPng({ scale: scale || pixelRatio || 1, background })
    if (!dataUrl.startsWith('data:image/')) throw new Error('PNG 导出结果为空')
    page.emit('export.png.result', { requestId, dataUrl, dataLength: dataUrl.length })
  } catch (error) {
    const message = errorText(error)
    page.status('export', message, false)
    page.emit('export.png.result', { requestId, dataUrl: '', dataLength: 0, message })
  }
}
