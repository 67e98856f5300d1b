import { appEvent } from '#kit/events.ts'
import { buildQueryUrl, pageStack } from '#kit/pages.ts'

/** The login page has closed; `signedIn`: by a sign-in that went well. */
export const loginPageLeft = appEvent<{ signedIn: boolean }>('login-page:left')

/**
 * Its address, which names the page that is on top now: the login page comes "from" it and lies over it, or leads "to" it
 * and takes its place. After a reload that is known from nowhere else.
 */
export function loginUrl(way: 'from' | 'to' = 'from'): string {
  const page = pageStack().at(-1)
  return buildQueryUrl('/pages/login/login', page && { [way]: buildQueryUrl(`/${page.path}`, page.query) })
}
