import { editorPreloadImages } from '#catalogue/devices/image-table.ts'
import { pictureAddress } from '#catalogue/devices/pictures.ts'
import type { ImageRegistry } from '#view/canvas/index.ts'
import type { SymbolAdd } from '#view/wiring/commands.ts'
import { errorText, type PageLink } from '#view/wiring/controller/page-link.ts'
import type { PageRequests } from './page-requests.ts'
import { collectRemoteImageUrls, deviceImageUrls, isConvertible, isWebAddress } from './picture-urls.ts'

const PARALLEL = 6

/** Here the shell of the app loads pictures in a way that locks the canvas, so that the page supplies them as data. */
const NEED_DATA = ['ios', 'harmonyos', 'ohos']

/**
 * Sees to it that every picture on the panel can be shown and exported. On iOS and HarmonyOS a picture's own address
 * then stands for data that the page read; elsewhere there is nothing to convert, and all of it answers at once.
 */
export class ImagePreparation {
  private readonly images: ImageRegistry
  private readonly requests: PageRequests
  private readonly page: PageLink
  private readonly dataUrls = new Map<string, string>()
  private readonly inFlight = new Map<string, Promise<string>>()
  private ios = false
  private needsData = false

  constructor(images: ImageRegistry, requests: PageRequests, page: PageLink) {
    this.images = images
    this.requests = requests
    this.page = page
  }

  /** What the page and the browser call the device. */
  runOn(platforms: readonly string[]) {
    this.ios = platforms.includes('ios')
    this.needsData = platforms.some((name) => NEED_DATA.includes(name))
    // What such a shell shows from other hosts it shows at any price; exports replace it by data first.
    this.images.crossOrigin = !this.needsData
  }

  /** The pictures that come with the app, so that a device is there the moment it is added. */
  async preloadEditorImages(): Promise<void> {
    const urls = editorPreloadImages.map(pictureAddress)
    await this.convert(urls.filter((url) => this.ios || !isWebAddress(url)))
    await inParallel(urls, (url) => this.images.ready([url]))
    const failed = urls.filter((url) => this.images.hasFailed(url))
    if (failed.length === 0) this.page.status('assets', `图片预加载完成：${urls.length}/${urls.length}`)
    else this.page.status('assets', `图片预加载失败：${failed.length}/${urls.length}，首个失败 ${failed[0]}`, false)
  }

  /** Before a scene is shown. A text that is no scene needs no pictures: whoever opens it says so. */
  async prepareScene(sceneJson: string): Promise<void> {
    if (!this.needsData || !sceneJson) return
    let scene: unknown
    try {
      scene = JSON.parse(sceneJson)
    } catch {
      return
    }
    await this.convert([...collectRemoteImageUrls(scene), ...deviceTypes(scene).flatMap(deviceImageUrls)])
  }

  /** Before a device is added. */
  async prepareSymbol({ symbolType, extInfo }: SymbolAdd): Promise<void> {
    if (this.needsData) await this.convert([...deviceImageUrls(symbolType), ...collectRemoteImageUrls(extInfo)])
  }

  /** Before an export: a single picture that can't be read would spoil it, so that one fails the export. */
  async prepareExport(shown: readonly string[]): Promise<void> {
    if (!this.needsData) return
    await inParallel(shown, async (url) => this.images.replace(url, await this.ensureImageBase64(url)))
  }

  /** Pictures that the page can't read stay as they load by themselves. */
  private async convert(candidates: readonly string[]): Promise<void> {
    const urls = [...new Set(candidates)].filter(isConvertible)
    if (!this.needsData || urls.length === 0) return
    try {
      const results = new Map((await this.requests.requestLocalImageBase64(urls)).map((result) => [result.url, result]))
      const failed: string[] = []
      for (const url of urls) {
        const { dataUrl, message } = results.get(url) ?? {}
        if (dataUrl) this.dataUrls.set(url, dataUrl)
        else failed.push(`${url}：${message || '图片 base64 转换失败'}`)
      }
      const read = urls.filter((url) => results.get(url)?.dataUrl)
      await inParallel(read, (url) => this.images.replace(url, this.dataUrls.get(url)!))
      if (failed.length === 0) return
      const summary = `${failed.length}/${urls.length}，首个失败 ${failed[0]}`
      this.page.status('assets', `App 图片 base64 转换失败：${summary}`, false)
    } catch (error) {
      this.page.status('assets', `App 图片 base64 预处理失败：${errorText(error)}`, false)
    }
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

/** The types of all devices in a stored scene, each once. */
function deviceTypes(scene: unknown): string[] {
  const children = (scene as { children?: unknown } | null)?.children
  if (!Array.isArray(children)) return []
  const types = children.map((node) => node?.data?.meta?.type ?? node?.data?.type)
  return [...new Set(types)].filter((type) => typeof type === 'string' && type.endsWith('Sprite'))
}

/** A few at a time, in the order given. Fails with the first failure. */
async function inParallel<Item>(items: readonly Item[], task: (item: Item) => Promise<void>): Promise<void> {
  const left = items.values()
  const worker = async () => {
    for (const item of left) await task(item)
  }
  await Promise.all(Array.from({ length: PARALLEL }, worker))
}
