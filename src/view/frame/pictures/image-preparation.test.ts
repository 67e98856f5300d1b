/*
 * Plays a page that answers each request with a message and no data, and checks that prepareExport
 * rejects only if the registry holds the picture.
 */
import { expect, test, vi } from 'vitest'
import { ManualClock } from '#clock.ts'
import { ImageRegistry } from '#view/canvas/index.ts'
import type { PageLink } from '#view/frame/page-link.ts'
import { ImagePreparation } from './image-preparation.ts'
import { PageRequests } from './page-requests.ts'

test('on iOS a picture that the page can not read fails the export only where it is drawn', async () => {
  const images = new ImageRegistry()
  const page: PageLink = {
    emit: (_type, ...[payload]) => {
      const { requestId, urls } = payload as { requestId: string; urls: string[] }
      const results = urls.map((url) => ({ url, message: '不存在' }))
      queueMicrotask(() => requests.applyLocalImageBase64Result({ requestId, results }))
    },
    publish() {},
    forget() {},
    status() {},
  }
  const requests = new PageRequests(page, new ManualClock())
  const preparation = new ImagePreparation(images, requests, page)
  preparation.runOn(['ios'])
  await preparation.prepareExport(['/files/deleted.png'])
  // From here the registry claims to hold the picture, so the same failure now counts. The second
  // export asks the page anew, as only data that was read successfully is kept.
  vi.spyOn(images, 'get').mockReturnValue({ source: {} as CanvasImageSource, width: 1, height: 1 })
  await expect(preparation.prepareExport(['/files/deleted.png'])).rejects.toThrow('不存在')
})
