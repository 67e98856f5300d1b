import type { Component } from 'vue'
import type { PageRoute } from '#kit/pages.ts'

/** Page files are named in lower case like their route; what belongs to a page beside it, in UpperCamelCase. */
const files = import.meta.glob<{ default: Component }>('/src/pages/*/[a-z]*.vue')
const fileOf = (route: PageRoute) => files[`/src/${route.path}.vue`]

export const pageExists = (route: PageRoute) => fileOf(route) !== undefined
export const loadPage = async (route: PageRoute): Promise<Component> => (await fileOf(route)!()).default
