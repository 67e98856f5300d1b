import { onPageUnload } from '#kit/pages.ts'

/**
 * Tells whether this component's page still stands. What a slow answer would do next, such as opening the login page
 * in place of it, is nothing to a user who has gone on.
 */
export function usePageLife(): () => boolean {
  let open = true
  onPageUnload(() => {
    open = false
  })
  return () => open
}
