import { goBack, pageStack } from '#kit/pages.ts'

/** Time to read that it went well, in milliseconds. */
export const FAREWELL_MS = 500

/** Closes the page on top once its last words have been read, unless the user has gone on already. */
export function goBackSoon(leave = () => goBack()) {
  const here = pageStack().at(-1)?.path
  setTimeout(() => pageStack().at(-1)?.path === here && leave(), FAREWELL_MS)
}
