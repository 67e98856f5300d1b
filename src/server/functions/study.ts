import { WIKI } from '#content/wiki/index.ts'
import { text, wholeNumber } from '#records/parse.ts'
import { type Actions, anyone, signedIn } from '#server/actions.ts'

export const componentWiki: Actions<'componentWiki'> = {
  getContent: signedIn(async (data) => {
    const type = text(data, 'enName', { max: 100 })
    return { content: Object.hasOwn(WIKI, type) ? WIKI[type]! : '' }
  }),
}

export const videoResources: Actions<'videoResources'> = {
  /** Where a course's videos lie; whoever runs the server says it, or there are none. Guests only hear whether. */
  getResource: anyone(async (data, { settings, user }) => {
    const url = settings.courseLinks[wholeNumber(data, 'id', { min: 0, max: 1_000_000, fallback: 0 })]
    return { success: url !== undefined, url: (user && url) ?? '' }
  }),
}
