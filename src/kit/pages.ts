/**
 * The app's pages: how to get from one to another, and what a page hears of its own life. A page stays alive while
 * others lie over it. The `on...` functions are called in the setup of a page or of anything inside it.
 */
import { inject, onBeforeMount, onScopeDispose, watch } from 'vue'
import { PAGE, type PageEntry, type PageHooks } from './pages/entry.ts'
import { buildQueryUrl, type Query } from './pages/routes.ts'
import { openStack, tabBar } from './pages/stack.ts'

export { buildQueryUrl, type PageRoute, type Query, type TabRecord } from './pages/routes.ts'
export { goBack, hasPagesBelow, pagesBelow, pushPage, relaunch, replacePage, switchTab } from './pages/stack.ts'

/** The living pages that "back" leads through, the visible one last: paths without a leading slash, as in the route table. */
export function pageStack(): { path: string; query: Query }[] {
  return openStack.map((page) => ({ path: page.route.path, query: page.query }))
}

/** Shows the tab bar or takes it away, for as long as a page needs the whole screen. */
export function setTabBarVisible(visible: boolean) {
  tabBar.visible = visible
}

/** The page that this component stands in: its decoded query, and what it may change about its window. */
export function usePage(): Pick<PageEntry, 'query' | 'title' | 'statusBar'> {
  return currentPage()
}

/** Tells in the page's address what it shows: a reload, and the way back after one, find that again. */
export function keepInAddress(shown: () => Readonly<Record<string, string | number>>) {
  const page = currentPage()
  watch(shown, (query) => {
    page.url = buildQueryUrl(`/${page.route.path}`, { ...page.query, ...query })
  })
}

/** Once, before the page is drawn. */
export function onPageLoad(listener: (query: Query) => void) {
  const { query } = currentPage()
  onBeforeMount(() => listener(query))
}

/** Whenever the page comes into sight: opened, uncovered, or the app is back in the foreground. */
export const onPageShow = (listener: PageHooks['show']) => listen('show', listener)

/** Whenever it goes out of sight but lives on: covered by another page, or the app goes to the background. */
export const onPageHide = (listener: PageHooks['hide']) => listen('hide', listener)

/** Once, when the page leaves the stack; its components are still there. */
export const onPageUnload = (listener: PageHooks['unload']) => listen('unload', listener)

/** Once, when the page that is on top now leaves the stack, be it before its code has arrived. */
export function onTopPageLeft(listener: PageHooks['unload']) {
  openStack.at(-1)!.hooks.unload.add(listener)
}

/** The user wants to leave by the kit's bar, the back key or a gesture. Answer true to stay; `goBack()` asks nobody. */
export const onPageBack = (listener: PageHooks['back']) => listen('back', listener)

/** The user pulled the page down (its route must allow that). The spinner stays until the promise settles. */
export const onPullDownRefresh = (listener: PageHooks['refresh']) => listen('refresh', listener)

function listen<Name extends keyof PageHooks>(name: Name, listener: PageHooks[Name]) {
  const listeners: Set<PageHooks[Name]> = currentPage().hooks[name]
  listeners.add(listener)
  onScopeDispose(() => listeners.delete(listener))
}

function currentPage(): PageEntry {
  const entry = inject(PAGE, null)
  if (!entry) throw new Error('Only a component inside a page has a page')
  return entry
}
