/*
 * Has the scene's pictures prepared for export first, then measures the scene with its margin and
 * exports that area, failing if no image data comes back.
 */
import { type CanvasApp, inflate, type PngPicture } from '#view/canvas/index.ts'
import type { PngRequest } from './commands.ts'
import type { ImagePreparation } from './pictures/image-preparation.ts'
import { collectLocalImageUrls } from './pictures/picture-urls.ts'

/** Draws the whole scene as a picture, whatever the view shows. */
export async function drawPng(
  app: CanvasApp,
  images: ImagePreparation,
  { scale, pixelRatio, background, margin = 0 }: PngRequest,
): Promise<PngPicture> {
  await images.prepareExport(collectLocalImageUrls(app.scene))
  const area = inflate(app.scene.reach(), margin)
  // A scale of zero counts as missing: pixelRatio then applies, and 1 if that is zero or missing
  // too.
  const picture = await app.exportPng({ area, scale: scale || pixelRatio || 1, background })
  if (!picture.dataUrl.startsWith('data:image/')) throw new Error('PNG 导出结果为空')
  return picture
}
