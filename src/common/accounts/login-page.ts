import { appEvent } from '#kit/events.ts'
import { buildQueryUrl, pageStack } from '#kit/pages.ts'

/** The login page has closed; `signedIn`: by a sign-in that went well. */
export const loginPageLeft = appEvent<{ signedIn: boolean }>('login-page:left')

/** Its address, which names the page below: after a reload that is known from nowhere else. */
export function loginUrl(): string {
  const below = pageStack().at(-1)
  return buildQueryUrl('/pages/login/login', below && { from: buildQueryUrl(`/${below.path}`, below.query) })
}
