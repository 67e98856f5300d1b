import type { Component } from 'vue'
import type { PageRoute } from '#kit/pages.ts'
import HomePage from '#pages/index/index.vue'
import { fetchPage } from './page-code.ts'

/** Nearly every start begins on the home page, so that comes with the app's own code. */
export const loadPage = async ({ path }: PageRoute): Promise<Component> =>
  path === 'pages/index/index' ? HomePage : (await fetchPage(path)!).default
