import type { Point } from '#view/canvas/geometry.ts'
import type { PointerInput } from './fingers.ts'

/** px for a line, in browsers whose wheels count lines. */
const WHEEL_LINE = 16

/** Where phones begin their swipe back to the last page, in px from either side of the screen. */
const SCREEN_EDGE = 25

interface Receiver {
  pointer(what: 'down' | 'move' | 'up' | 'cancel', input: PointerInput): void
  wheel(at: Point, delta: Point, zoom: boolean): void
}

/** Passes the browser's pointer and wheel events on. Returns the function that stops it. */
export const listenTo = (container: HTMLElement, receiver: Receiver): (() => void) => {
  const stop = new AbortController()
  const listen = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    run: (event: HTMLElementEventMap[Name]) => void,
  ): void => container.addEventListener(name, run, { passive: false, signal: stop.signal })

  const place = (event: MouseEvent): Point => {
    const { left, top } = container.getBoundingClientRect()
    return { x: event.clientX - left, y: event.clientY - top }
  }
  const send = (what: 'down' | 'move' | 'up' | 'cancel') => (event: PointerEvent) => {
    const kind = event.pointerType === 'mouse' ? 'mouse' : 'touch'
    receiver.pointer(what, { ...place(event), id: event.pointerId, kind, time: event.timeStamp })
  }

  const down = send('down')
  listen('pointerdown', (event) => {
    // The other mouse buttons belong to the browser.
    if (event.button !== 0) return
    container.setPointerCapture(event.pointerId)
    down(event)
  })
  listen('pointermove', send('move'))
  listen('pointerup', send('up'))
  listen('pointercancel', send('cancel'))
  // The container was hidden while a finger was down: no other event tells.
  listen('lostpointercapture', send('cancel'))
  // A wire drawn from the screen's edge is no wish to leave.
  listen('touchstart', (event) => {
    const isAtEdge = ({ clientX }: Touch) => clientX < SCREEN_EDGE || clientX > innerWidth - SCREEN_EDGE
    if (event.cancelable && [...event.changedTouches].some(isAtEdge)) event.preventDefault()
  })
  // Else a click follows, and hits whatever the tap has just brought up in this place.
  listen('touchend', (event) => event.cancelable && event.preventDefault())
  listen('wheel', (event) => {
    event.preventDefault()
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? WHEEL_LINE : 1
    receiver.wheel(place(event), { x: event.deltaX * unit, y: event.deltaY * unit }, event.ctrlKey)
  })
  return () => stop.abort()
}
