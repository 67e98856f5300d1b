import { afterEach, expect, test, vi } from 'vitest'
import { canConvertImageSource, loadImageDataUrl, prefetchImages } from './image-data.ts'

// Node.js has no reader for files as browsers have it.
vi.stubGlobal(
  'FileReader',
  class {
    result = ''
    onload = () => {}
    async readAsDataURL(blob: Blob) {
      this.result = `data:${blob.type};base64,${Buffer.from(await blob.arrayBuffer()).toString('base64')}`
      this.onload()
    }
  },
)
afterEach(() => vi.mocked(fetch).mockReset())
vi.stubGlobal('fetch', vi.fn())

test('what needs no conversion, or has no address yet, is left out', () => {
  const sources = ['/static/a.png', 'https://x/a.png', 'data:image/png,a', 'blob:1', 'Cloud://a', '', null]
  expect(sources.filter(canConvertImageSource)).toEqual(['/static/a.png', 'https://x/a.png'])
})

const picture = (type = 'image/png; q=1') => new Response('a', { headers: { 'content-type': type } })

test('a picture is fetched once, and again only after a failure', async () => {
  vi.mocked(fetch).mockResolvedValueOnce(new Response('', { status: 404 }))
  await expect(loadImageDataUrl('/once.png')).rejects.toThrow('线上图片下载失败：404')
  vi.mocked(fetch).mockResolvedValue(picture())
  const both = await Promise.all([loadImageDataUrl('/once.png'), loadImageDataUrl('/once.png')])
  expect(new Set([...both, await loadImageDataUrl('/once.png')])).toEqual(new Set(['data:image/png;base64,YQ==']))
  expect(fetch).toHaveBeenCalledTimes(2)
})

test('many pictures come six at a time, answered in their order', async () => {
  let [running, most] = [0, 0]
  vi.mocked(fetch).mockImplementation(async (address) => {
    running += 1
    most = Math.max(most, running)
    await new Promise((resolve) => setTimeout(resolve, Number(address) % 3))
    running -= 1
    return picture(address === '4' ? 'text/html' : undefined)
  })
  const urls = Array.from({ length: 10 }, (_, at) => String(at))
  const results = await prefetchImages([...urls, '3', 'data:,a'])
  expect(results.map(({ url }) => url)).toEqual(urls)
  expect(results[4]).toEqual({ url: '4', message: '图片 base64 数据为空' })
  expect(most).toBe(6)
})
