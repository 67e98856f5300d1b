import { shallowReactive } from 'vue'
import { noteChange } from './second-taps.ts'

/** Something that lies over a page, a dialog or a popup: the back key belongs to the topmost one. */
export interface Overlay {
  /** The page that it belongs to and goes out of sight with; null when it lies over all of them. */
  page: object | null
  /** The page below can't be used meanwhile. */
  isModal?: boolean
  /** The user pressed back. What may be left unanswered closes itself, all else ignores it. */
  back(): void
}

const open = shallowReactive<Overlay[]>([])

export const openOverlays: readonly Overlay[] = open

/** Gives back what takes it off again. */
export function addOverlay(overlay: Overlay): () => void {
  open.push(overlay)
  noteChange()
  return () => {
    const at = open.indexOf(overlay)
    if (at < 0) return
    open.splice(at, 1)
    noteChange()
  }
}
