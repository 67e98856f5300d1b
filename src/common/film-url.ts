/** Films that come with the app are named by their path; their first picture lies beside them. */
const OWN = /^\/films\/.*\.mp4/

/** What a player is given: the whole address. */
export const filmUrl = (path: string): string => (OWN.test(path) ? location.origin + path : path)

export function posterOf(url: string): string | undefined {
  const path = url.replace(location.origin, '')
  return OWN.test(path) ? path.replace('.mp4', '.webp') : undefined
}
