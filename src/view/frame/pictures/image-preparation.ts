import type { ImageRegistry } from '#view/canvas/index.ts'
import { errorText, type PageLink } from '#view/frame/page-link.ts'
import type { PageRequests } from './page-requests.ts'
import { isConvertible } from './picture-urls.ts'

/** Their apps show packaged pictures, but then refuse to export what was drawn with them. */
const NEED_DATA = ['ios', 'harmonyos', 'ohos']
const PARALLEL = 6

/**
 * Has pictures ready before they are wanted. Where the app can't export a picture that it loaded by itself, the page
 * reads it as data, which then takes the picture's place; elsewhere there is nothing to convert. Nobody waits for it
 * but an export.
 */
export class ImagePreparation {
  private readonly images: ImageRegistry
  private readonly requests: PageRequests
  private readonly page: PageLink
  private readonly dataUrls = new Map<string, string>()
  private readonly inFlight = new Map<string, Promise<string>>()
  private needsData = false

  constructor(images: ImageRegistry, requests: PageRequests, page: PageLink) {
    this.images = images
    this.requests = requests
    this.page = page
  }

  /** By the names that the page and the browser have for the device. */
  runOn(platforms: readonly string[]) {
    this.needsData = platforms.some((name) => NEED_DATA.includes(name))
  }

  /**
   * The pictures that come with the app, so that a device is there the moment it is added. One by one, and only while no
   * other is on its way: what is on the panel, or is just being added, comes first.
   */
  async preload(urls: readonly string[]): Promise<void> {
    await this.prepare(urls)
    for (const url of urls) {
      await this.images.ready()
      await this.images.ready([url])
    }
    const failed = urls.filter((url) => this.images.hasFailed(url))
    if (failed.length === 0) this.page.status('assets', `图片预加载完成：${urls.length}/${urls.length}`)
    else this.page.status('assets', `图片预加载失败：${failed.length}/${urls.length}，首个失败 ${failed[0]}`, false)
  }

  /** One picture that is drawn but can't be read would spoil the export, so it fails. */
  async prepareExport(shown: readonly string[]): Promise<void> {
    if (!this.needsData) return
    await inParallel(shown, async (url) => {
      try {
        await this.images.replace(url, await this.ensureImageBase64(url))
      } catch (error) {
        // One that is nowhere to be found isn't drawn either: a work must not be impossible to save for it.
        await this.images.ready([url])
        if (this.images.get(url)) throw error
      }
    })
  }

  /** For what has just come to the scene. What the page can't read stays as it is. */
  async prepare(candidates: readonly string[]): Promise<void> {
    if (!this.needsData) return
    const urls = [...new Set(candidates)].filter((url) => isConvertible(url) && !this.dataUrls.has(url))
    try {
      const results = new Map((await this.requests.requestLocalImageBase64(urls)).map((result) => [result.url, result]))
      const failed = urls.filter((url) => !results.get(url)?.dataUrl)
      await inParallel(
        urls.filter((url) => !failed.includes(url)),
        (url) => this.take(url, results.get(url)!.dataUrl!),
      )
      if (failed.length === 0) return
      const first = `${failed[0]}：${results.get(failed[0]!)?.message || '图片 base64 转换失败'}`
      this.page.status('assets', `App 图片 base64 转换失败：${failed.length}/${urls.length}，首个失败 ${first}`, false)
    } catch (error) {
      this.page.status('assets', `App 图片 base64 预处理失败：${errorText(error)}`, false)
    }
  }

  private take(url: string, dataUrl: string): Promise<void> {
    this.dataUrls.set(url, dataUrl)
    return this.images.replace(url, dataUrl)
  }

  private ensureImageBase64(url: string): Promise<string> {
    const known = this.dataUrls.get(url)
    if (known) return Promise.resolve(known)
    const underWay = this.inFlight.get(url) ?? this.readOne(url).finally(() => this.inFlight.delete(url))
    this.inFlight.set(url, underWay)
    return underWay
  }

  private async readOne(url: string): Promise<string> {
    const result = (await this.requests.requestLocalImageBase64([url])).find((result) => result.url === url)
    if (!result?.dataUrl) throw new Error(result?.message || `App 图片 base64 转换失败：${url}`)
    this.dataUrls.set(url, result.dataUrl)
    return result.dataUrl
  }
}

/** A few at a time, in the order given. Fails with the first failure. */
async function inParallel<Item>(items: readonly Item[], task: (item: Item) => Promise<void>): Promise<void> {
  const left = items.values()
  const worker = async () => {
    for (const item of left) await task(item)
  }
  await Promise.all(Array.from({ length: PARALLEL }, worker))
}
