import { onScopeDispose, ref } from 'vue'
import { windowInfo } from '#kit/device.ts'

/** How long a slide takes to its place, in milliseconds. */
export const MOVE_MS = 380
/** A drag this long, as a part of the window, turns the page; so does a quick flick. */
const TURN = 0.25
const FLICK_MS = 250
const FLICK_PX = 30

const DEFAULT_WIDTH = 375

function windowWidth(): number {
  const { width } = windowInfo()
  return Number.isFinite(width) && width > 0 ? width : DEFAULT_WIDTH
}

/** Slides that a finger moves by hand, one at a time. `settled` hears when one has come to rest. */
export function useSwipe(count: number, settled: () => void) {
  const current = ref(0)
  /** How far the slides are pulled aside, as a part of the window: -1 to 1, 0 at rest. */
  const progress = ref(0)
  const dragging = ref(false)
  const width = windowWidth()
  let start: { id: number; x: number; at: number } | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function goTo(slide: number) {
    current.value = Math.min(count - 1, Math.max(0, slide))
    progress.value = 0
    clearTimeout(timer)
    timer = setTimeout(settled, MOVE_MS)
  }

  function down(event: PointerEvent) {
    if (start) return
    start = { id: event.pointerId, x: event.clientX, at: event.timeStamp }
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
  }
  function move(event: PointerEvent) {
    if (event.pointerId !== start?.id) return
    dragging.value = true
    progress.value = Math.min(1, Math.max(-1, (start.x - event.clientX) / width))
  }
  /** A call or a system gesture may take the finger away: then nothing turns. */
  function up(event: PointerEvent, turns = true) {
    if (event.pointerId !== start?.id) return
    const moved = start.x - event.clientX
    const isFlick = event.timeStamp - start.at < FLICK_MS && Math.abs(moved) > FLICK_PX
    const wasDragged = dragging.value
    start = null
    dragging.value = false
    if (wasDragged) goTo(current.value + (turns && (isFlick || Math.abs(moved) > TURN * width) ? Math.sign(moved) : 0))
  }
  return { current, progress, dragging, goTo, down, move, up, cancel: (event: PointerEvent) => up(event, false) }
}
