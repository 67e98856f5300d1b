/** From one touch to the next. */
const DOUBLE_TAP_MS = 400
/** As far as the two taps of a thumb lie apart, in px. */
const REACH = 24

interface Touch extends Pick<PointerEvent, 'timeStamp' | 'clientX' | 'clientY'> {
  /** What it presses; null where it only touches a drawing or bare ground. */
  control: Element | null
}
const CONTROLS = 'button, [role="button"], .van-overlay'

let last: Touch | undefined
/** The touch after which something came or went. */
let changing: Touch | undefined

/** Called by what comes up over or beside something else, and when it goes again. */
export function noteChange() {
  changing = last
}

/**
 * A finger that taps twice means what it saw. What has come up in its place since, such as a button that deletes or a
 * device under a dialog, doesn't get the second tap.
 */
export function dropSecondTaps() {
  let drops = false
  function onDown(event: PointerEvent) {
    const { target, timeStamp, clientX, clientY } = event
    const control = (target as Element).closest(CONTROLS)
    const isTouch = event.pointerType !== 'mouse'
    drops =
      isTouch &&
      changing !== undefined &&
      control !== changing.control &&
      timeStamp - changing.timeStamp < DOUBLE_TAP_MS &&
      Math.hypot(clientX - changing.clientX, clientY - changing.clientY) < REACH
    last = isTouch ? { control, timeStamp, clientX, clientY } : undefined
    if (drops) event.stopPropagation()
  }
  function onClick(event: MouseEvent) {
    // What a key or the app itself presses is no tap.
    if (!drops || event.detail === 0) return
    event.stopPropagation()
    event.preventDefault()
  }
  addEventListener('pointerdown', onDown, true)
  addEventListener('click', onClick, true)
}
