import { contactors } from './contactors.ts'
import { type ComponentPages, toMarkdown } from './page.ts'
import { sockets } from './sockets.ts'

/** Study pages by the component's type name. */
export const COMPONENT_PAGES: ComponentPages = {
  ...sockets,
  ...contactors,
}

export const WIKI: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(COMPONENT_PAGES).map(([type, page]) => [type, toMarkdown(page)]),
)
