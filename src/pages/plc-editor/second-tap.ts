import { onBeforeUnmount, onMounted, watch } from 'vue'

/** From the first touch to the end of the second. */
const DOUBLE_TAP_MS = 400
/** As far as the two taps of a thumb lie apart, in px. */
const REACH = 24

/**
 * A finger that taps twice means what it saw. What has come up in its place since, such as the button that deletes,
 * doesn't get the second tap. `shown` is what comes and goes.
 */
export function dropSecondTaps(shown: () => unknown) {
  let last: MouseEvent | undefined
  let changing: MouseEvent | undefined
  watch(shown, () => {
    changing = last
  })

  const onDown = (event: MouseEvent) => {
    last = event
  }
  function onClick(event: MouseEvent) {
    if (!changing || event.timeStamp - changing.timeStamp > DOUBLE_TAP_MS) return
    if (Math.hypot(event.clientX - changing.clientX, event.clientY - changing.clientY) > REACH) return
    event.stopPropagation()
    event.preventDefault()
  }
  onMounted(() => {
    addEventListener('pointerdown', onDown, true)
    addEventListener('click', onClick, true)
  })
  onBeforeUnmount(() => {
    removeEventListener('pointerdown', onDown, true)
    removeEventListener('click', onClick, true)
  })
}
