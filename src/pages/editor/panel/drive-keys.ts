import { onBeforeUnmount } from 'vue'
import { systemClock } from '#clock.ts'
import { KeyRepeat } from '#drives/key-repeat.ts'

/**
 * The keys of a drive's dialog: each acts as it goes down, and those in `repeating` go on while they are held. Gives what a
 * key's button binds.
 */
export function useDriveKeys<Key extends string>(
  press: (key: Key, steps: number) => void,
  playKeyClick: () => void,
  repeating: readonly Key[],
) {
  const repeat = new KeyRepeat<Key>(systemClock)
  onBeforeUnmount(() => repeat.stop())

  function down(key: Key, event: PointerEvent) {
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    playKeyClick()
    if (repeating.includes(key)) repeat.start(key, (steps) => press(key, steps))
    else press(key, 1)
  }
  /** By a keyboard or a screen reader; fingers have pressed already. */
  function click(key: Key, event: MouseEvent) {
    if (event.detail !== 0) return
    playKeyClick()
    press(key, 1)
  }
  return (key: Key) => ({
    onPointerdown: (event: PointerEvent) => down(key, event),
    onPointerup: () => repeat.stop(key),
    onPointercancel: () => repeat.stop(key),
    onClick: (event: MouseEvent) => click(key, event),
  })
}
