/** Pictures as data URLs, for views that can't fetch any themselves. Each is fetched once as long as the app runs. */
import { blobToDataUrl, isKeptFile, readFile } from '#kit/files.ts'

/** Conversions that run or went well, by the source as it was asked for. */
const conversions = new Map<string, Promise<string>>()

/** Data URLs need no conversion, and what lies in the cloud needs its address first. */
export const canConvertImageSource = (source: unknown): source is string =>
  typeof source === 'string' && source !== '' && !/^(data:|blob:)/.test(source) && !/^cloud:\/\//i.test(source)

/** Gives an empty text for a source that can't be converted. */
export async function loadImageDataUrl(source: string): Promise<string> {
  if (!canConvertImageSource(source)) return ''
  const known = conversions.get(source)
  if (known) return known
  const converting = convert(source)
  conversions.set(source, converting)
  converting.catch(() => conversions.delete(source))
  return converting
}

async function convert(source: string): Promise<string> {
  const dataUrl = await blobToDataUrl(isKeptFile(source) ? await readFile(source) : await download(source))
  if (!dataUrl.startsWith('data:image/')) throw new Error('图片 base64 数据为空')
  return dataUrl
}

async function download(url: string): Promise<Blob> {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`线上图片下载失败：${response.status}`)
  const content = await response.arrayBuffer()
  if (!content.byteLength) throw new Error('线上图片数据为空')
  const type = response.headers.get('content-type')?.split(';')[0]?.trim() || 'image/png'
  return new Blob([content], { type })
}

export type ImageResult = { url: string; dataUrl: string } | { url: string; message: string }

const AT_ONCE = 6

/** Converts what can be converted, each source once, and answers in their order. It never fails as a whole. */
export async function prefetchImages(sources: readonly unknown[] = []): Promise<ImageResult[]> {
  const urls = [...new Set(sources.filter(canConvertImageSource))]
  const results: ImageResult[] = []
  const waiting = urls.entries()
  const work = async () => {
    for (const [at, url] of waiting) {
      results[at] = await loadImageDataUrl(url).then(
        (dataUrl) => ({ url, dataUrl }),
        (error) => ({ url, message: (error as Error)?.message || String(error) || '图片 base64 转换失败' }),
      )
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  return results
}
