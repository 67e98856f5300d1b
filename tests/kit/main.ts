/** A small app on the kit alone: the tests play its user, and call the kit through `window.kit`. */
import 'vant/lib/index.css'
import '#kit/theme.css'
import { type Component, createApp, defineComponent, h, onScopeDispose, ref } from 'vue'
import DialogHost from '#kit/dialogs/DialogHost.vue'
import * as dialogs from '#kit/dialogs.ts'
import { dataUrlToBlob } from '#kit/files.ts'
import * as media from '#kit/media.ts'
import PageStack from '#kit/pages/PageStack.vue'
import { startPages } from '#kit/pages/stack.ts'
import * as pages from '#kit/pages.ts'
import { openStorage, storage } from '#kit/storage.ts'

/**
 * Lives as long as the loaded document: a reload starts with an empty list.
 */
const events: string[] = []
/**
 * `answer` is a switch for the tests: while it is falsy, the careful page holds the back key.
 */
const kit = { ...pages, ...dialogs, ...media, dataUrlToBlob, storage, events, answer: undefined as unknown }
declare global {
  interface Window {
    kit: typeof kit
  }
}

/** A page that shows its query, counts on while it lives, and notes what it hears of itself. */
const notes = (name: string, more?: () => void): Component =>
  defineComponent(() => {
    const page = pages.usePage()
    const count = ref(0)
    // Ticks every 20 ms whether the page is on top or covered. Clearing it with the scope ends the
    // counting once the component is gone.
    const timer = setInterval(() => count.value++, 20)
    onScopeDispose(() => clearInterval(timer))
    pages.onPageLoad((query) => events.push(`${name} load ${JSON.stringify(query)}`))
    pages.onPageShow(() => events.push(`${name} show`))
    pages.onPageHide(() => events.push(`${name} hide`))
    pages.onPageUnload(() => events.push(`${name} unload`))
    more?.()
    return () => h('main', { 'data-count': count.value }, `${name} ${page.query.id ?? ''}`)
  })

/**
 * The given options are spread last, so they win over the defaults, as `pullDownRefresh` does for
 * `mine`.
 */
const route = (path: string, options: Partial<pages.PageRoute> = {}): pages.PageRoute => ({
  path,
  title: path,
  bar: 'white',
  scrolls: true,
  pullDownRefresh: false,
  ...options,
})
const tab = (text: string) => ({ text, icon: 'data:,', selectedIcon: 'data:,' })
const components: Record<string, Component> = {
  home: notes('home'),
  mine: notes('mine', () =>
    pages.onPullDownRefresh(async () => {
      events.push('mine refresh')
    }),
  ),
  detail: notes('detail'),
  careful: notes('careful', () =>
    pages.onPageBack((source) => {
      events.push(`careful asked by ${source}`)
      // True means that the page stays, so the answer is turned round.
      return !kit.answer
    }),
  ),
}
const routes = [
  route('home', { tab: tab('首页') }),
  route('mine', { tab: tab('我的'), pullDownRefresh: true }),
  route('detail'),
  route('careful'),
]

// The storage is awaited before pages start and the app is mounted, so no page is built before it
// is ready.
await openStorage((error) => events.push(`storage failed: ${error}`))
startPages({ name: 'Kit', routes })
createApp({
  render: () => [h(PageStack, { load: async ({ path }: pages.PageRoute) => components[path]! }), h(DialogHost)],
}).mount('#app')
// Has to stay last: the tests take the presence of `window.kit` as the sign that the app can be
// used.
window.kit = kit
