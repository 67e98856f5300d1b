/** One page of the app, as its route table states it. */
export interface PageRoute {
  /** Without a leading slash, "pages/editor/index"; the page's file has the same path. */
  path: string
  title: string
  /** Who draws the bar with title and back arrow: the kit, in blue or white, or the page itself. */
  bar: 'blue' | 'white' | 'custom'
  /** False: the page itself stays still, only views inside it scroll. */
  scrolls: boolean
  pullDownRefresh: boolean
  tab?: TabRecord
}

export interface TabRecord {
  text: string
  icon: string
  selectedIcon: string
}

export type Query = Readonly<Record<string, string>>

/** Path and decoded query of an address such as "/pages/editor/index?id=3". */
export function parseUrl(url: string): { path: string; query: Query } {
  const mark = url.indexOf('?')
  const path = (mark < 0 ? url : url.slice(0, mark)).replace(/^\/+/, '')
  return { path, query: Object.fromEntries(new URLSearchParams(mark < 0 ? '' : url.slice(mark + 1))) }
}

/** The address of a page with its query; values may hold anything, the page gets them back as they are. */
export function buildQueryUrl(path: string, params: Readonly<Record<string, string | number | boolean>> = {}): string {
  const pairs = Object.entries(params).map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(value)}`)
  return pairs.length > 0 ? `${path}?${pairs.join('&')}` : path
}
