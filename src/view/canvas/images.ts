/** A picture as canvases take it, with its own size. */
export interface Picture {
  source: CanvasImageSource
  width: number
  height: number
}

interface Entry {
  picture: Picture | null
  /** Settles when the picture is there, or has failed for good. */
  ready: Promise<void>
}

/** Told of each picture that has come; `replaces`: in place of one that may be on the screen. */
type Watcher = (url: string, replaces: boolean) => void

/**
 * The pictures of a canvas by address. A picture loads when something in sight asks for it. Without a browser nothing
 * loads, and everything is ready at once.
 */
export class ImageRegistry {
  private readonly entries = new Map<string, Entry>()
  private readonly replacements = new Map<string, string>()
  private readonly watchers = new Set<Watcher>()
  private readonly missing = new Set<string>()

  /** The picture when it has loaded. Otherwise it is on its way, and `onArrival` tells when. */
  get(url: string): Picture | null {
    return this.entry(url).picture
  }

  /** Resolves once all given pictures (or all that were ever asked for) have loaded or failed. */
  async ready(urls: Iterable<string> = this.entries.keys()): Promise<void> {
    await Promise.all([...urls].map((url) => this.entry(url).ready))
  }

  /**
   * From now on shows `data` (a data or blob address) wherever `url` is asked for. Resolves when it has loaded; until
   * then the old picture stays.
   */
  async replace(url: string, data: string): Promise<void> {
    if (this.replacements.get(url) === data) return this.entry(url).ready
    this.replacements.set(url, data)
    const shown = this.entries.get(url)?.picture ?? null
    this.entries.delete(url)
    const entry = this.entry(url)
    entry.picture = shown
    await entry.ready
  }

  /** It is still on its way. */
  isComing(url: string): boolean {
    return !this.entry(url).picture && !this.missing.has(url)
  }

  /** It was asked for and could not be loaded. */
  hasFailed(url: string): boolean {
    return this.missing.has(url)
  }

  /** Asks once more for what could not be loaded: the network may be back. */
  retryMissing() {
    for (const url of this.missing) {
      const entry = this.entry(url)
      entry.ready = this.load(url, entry)
    }
  }

  onArrival(watcher: Watcher): () => void {
    this.watchers.add(watcher)
    return () => this.watchers.delete(watcher)
  }

  private entry(url: string): Entry {
    const known = this.entries.get(url)
    if (known) return known
    const entry: Entry = { picture: null, ready: Promise.resolve() }
    this.entries.set(url, entry)
    if (typeof Image !== 'undefined') entry.ready = this.load(url, entry)
    return entry
  }

  private async load(url: string, entry: Entry): Promise<void> {
    const address = this.replacements.get(url) ?? url
    const image = await decoded(address)
      .catch(() => fetchedAnew(address))
      .catch(() => undefined)
    if (!image) {
      console.warn(`Picture missing: ${address.slice(0, 200)}`)
      if (this.entries.get(url) === entry) this.missing.add(url)
      return
    }
    if (this.entries.get(url) !== entry) return
    this.missing.delete(url)
    const replaces = entry.picture !== null
    entry.picture = { source: image, width: image.naturalWidth, height: image.naturalHeight }
    for (const watcher of this.watchers) watcher(url, replaces)
  }
}

const isHere = (address: string) => /^(data|blob):/.test(address)

async function decoded(address: string): Promise<HTMLImageElement> {
  const image = new Image()
  // Without this a picture from another host, to which our own may send on, would lock the canvas against export.
  if (!isHere(address)) image.crossOrigin = 'anonymous'
  image.src = address
  await image.decode()
  return image
}

/** A picture that was only shown so far may lie in the browser's cache without its host's leave to be drawn. */
async function fetchedAnew(address: string): Promise<HTMLImageElement | undefined> {
  if (isHere(address)) return undefined
  const { ok } = await fetch(address, { cache: 'reload' })
  return ok ? decoded(address) : undefined
}
