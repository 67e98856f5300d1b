import { type InjectionKey, shallowReactive } from 'vue'
import type { PageRoute, Query } from './routes.ts'

/** Who asks to go back: the arrow in the bar, the device's key (or the browser's), a swipe from the edge. */
export type BackSource = 'bar' | 'key' | 'gesture'

/** What a page may listen to. A `back` listener that answers true keeps the page open. */
export interface PageHooks {
  show: () => void
  hide: () => void
  unload: () => void
  refresh: () => void | Promise<void>
  back: (source: BackSource) => boolean | undefined
}

/** One opened page. It lives until it leaves the stack, also while others lie over it. */
export interface PageEntry {
  readonly id: number
  readonly route: PageRoute
  url: string
  readonly query: Query
  title: string
  /** The theme's colour behind the phone's clock and signs; the page's own bar should have the same. */
  statusBar: '--blue' | '--card'
  readonly hooks: { [Name in keyof PageHooks]: Set<PageHooks[Name]> }
}

/** Lets what stands inside a page find it. */
export const PAGE: InjectionKey<PageEntry> = Symbol('page')

const STATUS_BARS = { blue: '--blue', white: '--card', custom: '--card' } as const

let lastId = 0

export function newEntry(route: PageRoute, url: string, query: Query): PageEntry {
  lastId += 1
  return shallowReactive({
    id: lastId,
    route,
    url,
    query,
    title: route.title,
    statusBar: STATUS_BARS[route.bar],
    hooks: { show: new Set(), hide: new Set(), unload: new Set(), refresh: new Set(), back: new Set() },
  })
}

/** Calls every listener, whatever one of them does, at once or later. */
export function callEach<Args extends unknown[], Answer>(
  listeners: Set<(...args: Args) => Answer>,
  ...args: Args
): (Answer | undefined)[] {
  return [...listeners].map((listener) => {
    try {
      const answer = listener(...args)
      if (answer instanceof Promise) answer.catch(reportError)
      return answer
    } catch (error) {
      reportError(error)
      return undefined
    }
  })
}
