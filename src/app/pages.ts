import type { Component } from 'vue'
import type { PageRoute } from '#kit/pages.ts'
import HomePage from '#pages/index/index.vue'

/** Page files are named in lower case like their route; what belongs to a page beside it, in UpperCamelCase. */
const files = {
  ...import.meta.glob<{ default: Component }>(['/src/pages/*/[a-z]*.vue', '!/src/pages/index/index.vue']),
  // Nearly every start begins here, so it comes with the app's own code.
  '/src/pages/index/index.vue': async () => ({ default: HomePage }),
} as Record<string, () => Promise<{ default: Component }>>

export const loadPage = async (route: PageRoute): Promise<Component> =>
  (await files[`/src/${route.path}.vue`]!()).default
