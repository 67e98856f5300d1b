/*
 * Turns messages to the page and back into promises. A request is stored under a new id and
 * emitted; the answer with that id, the timeout or failAll then settles it. All of these go
 * through take, which removes the entry and stops its timer, so the first one wins.
 */
import type { Clock } from '#clock.ts'
import { newCommandId } from '#view/bridge/view-link.ts'
import type { LocalImages } from '#view/frame/commands.ts'
import type { PageLink } from '#view/frame/page-link.ts'

const TIMEOUT_MS = 8000

export interface ConvertedPicture {
  url: string
  dataUrl?: string
  message?: string
}

interface Waiting {
  resolve(results: readonly ConvertedPicture[]): void
  reject(error: Error): void
  cancelTimer(): void
}

/** Asks the page, which can reach the app's files and the network, for pictures as data URLs. */
export class PageRequests {
  private readonly page: PageLink
  private readonly clock: Clock
  private readonly waiting = new Map<string, Waiting>()

  constructor(page: PageLink, clock: Clock) {
    this.page = page
    this.clock = clock
  }

  requestLocalImageBase64(urls: readonly string[]): Promise<readonly ConvertedPicture[]> {
    if (urls.length === 0) return Promise.resolve([])
    const requestId = newCommandId('local-image-base64')
    return new Promise((resolve, reject) => {
      const cancelTimer = this.clock.after(TIMEOUT_MS, () => this.fail(requestId, 'App 图片 base64 转换超时'))
      // Stored before the emit, so that a page that answers at once finds the entry.
      this.waiting.set(requestId, { resolve, reject, cancelTimer })
      this.page.emit('host.localImageBase64.request', { requestId, urls: [...urls] })
    })
  }

  /** Answers that come too late, or to no question, change nothing. */
  applyLocalImageBase64Result(answer: LocalImages) {
    // A message that isn't empty fails the whole request; a single picture that failed comes among
    // the results instead, without a dataUrl.
    if ('message' in answer && answer.message) this.fail(answer.requestId, answer.message)
    else this.take(answer.requestId)?.resolve('results' in answer ? answer.results : [])
  }

  failAll(message: string) {
    for (const requestId of [...this.waiting.keys()]) this.fail(requestId, message)
  }

  private fail(requestId: string, message: string) {
    this.take(requestId)?.reject(new Error(message))
  }

  /**
   * Gives undefined for an id that is unknown or already settled, and the callers then do nothing.
   */
  private take(requestId: string): Waiting | undefined {
    const request = this.waiting.get(requestId)
    this.waiting.delete(requestId)
    request?.cancelTimer()
    return request
  }
}
