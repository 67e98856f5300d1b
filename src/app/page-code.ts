import type { Component } from 'vue'

/** Page files are named in lower case like their route; what belongs to a page beside it, in UpperCamelCase. */
const pages = import.meta.glob<{ default: Component }>(['/src/pages/*/[a-z]*.vue', '!/src/pages/index/index.vue'])
/** Editors show a view, which is as large as their page. */
const views = import.meta.glob<() => Promise<unknown>>('/src/pages/*/view.ts', { eager: true, import: 'fetchView' })

/** A page's code, and its view's beside it: the line would rest if only the page asked for that. */
export function fetchPage(path: string): Promise<{ default: Component }> | undefined {
  const page = pages[`/src/${path}.vue`]?.()
  // Whoever is to show it hears of a failure.
  views[`/src/${path.replace(/[^/]+$/, 'view.ts')}`]?.().catch(() => {})
  return page
}

// The first one is on its way while the app's own code still starts.
const [, first = ''] = /^#\/([^?]+)/.exec(location.hash) ?? []
fetchPage(first)?.catch(() => {})
