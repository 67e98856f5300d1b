import { nextTick, shallowReactive } from 'vue'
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

/** The buttons that have opened something, the newest last, and whether they showed the focus. */
let openers: { button: HTMLElement; focusVisible: boolean }[] = []

/** The button in focus, which is about to open something. */
function noteOpener(): HTMLElement | undefined {
  const { activeElement } = document
  if (!(activeElement instanceof HTMLElement) || !activeElement.matches('button, a, [role="button"]')) return undefined
  // Safari 15 throws at what it doesn't know.
  const focusVisible = CSS.supports('selector(:focus-visible)') && activeElement.matches(':focus-visible')
  if (openers.at(-1)?.button !== activeElement) openers.push({ button: activeElement, focusVisible })
  return activeElement
}

/** Enter would press the button that has opened a dialog once more, and open another one. */
export const leaveOpener = () => noteOpener()?.blur()

const isLeaving = (element: Element) => element.closest('[class*="-leave-active"]') !== null

/**
 * Whoever works with the keyboard, or has the page read out, goes on where they were. An entry of a menu has gone with it:
 * then it is the button that opened the menu. Whoever has tapped it sees no frame around it, though they typed since.
 */
function returnFocus() {
  const { activeElement } = document
  const isLost = !activeElement || activeElement === document.body || isLeaving(activeElement)
  while (isLost && openers.length > 0) {
    const { button, focusVisible } = openers.pop()!
    if (!isLeaving(button)) button.focus({ preventScroll: true, focusVisible })
    if (document.activeElement === button) break
  }
  if (open.length === 0) openers = []
}

/** Gives back what takes it off again. */
export function addOverlay(overlay: Overlay): () => void {
  const below = [...open]
  noteOpener()
  open.push(overlay)
  noteChange()
  return () => {
    const at = open.indexOf(overlay)
    if (at < 0) return
    open.splice(at, 1)
    noteChange()
    // What has come in its place keeps the focus for itself.
    void nextTick().then(() => open.every((other) => below.includes(other)) && returnFocus())
  }
}
