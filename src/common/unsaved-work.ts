import { onPageUnload } from '#kit/pages.ts'

const holders = new Set<() => boolean>()

/** For a page whose work ends with it: nobody but the user may close it while `unsaved` says so. */
export function guardUnsavedWork(unsaved: () => boolean) {
  holders.add(unsaved)
  onPageUnload(() => holders.delete(unsaved))
}

export const hasUnsavedWork = () => [...holders].some((unsaved) => unsaved())
