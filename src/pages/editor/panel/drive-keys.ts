import { onBeforeUnmount } from 'vue'
import { systemClock } from '#clock.ts'
import { KeyRepeat } from '#drives/key-repeat.ts'
import type { KeyPress } from '#drives/keypad.ts'
import type { LargeKeypad } from './large-keypad.ts'

/** So far beyond a key's edge, in px, a finger still means it. */
const BESIDE_KEY = 8

export function hasLeftKey({ currentTarget, clientX: x, clientY: y }: PointerEvent): boolean {
  const { left, right, top, bottom } = (currentTarget as HTMLElement).getBoundingClientRect()
  return Math.max(left - x, x - right, top - y, y - bottom) > BESIDE_KEY
}

/**
 * The keys of a drive's dialog: each acts as it goes down, and those in `repeating` go on while they are held, until the
 * finger slides off. Gives what a key's button binds.
 */
export function useDriveKeys<Key extends string>(
  { press, playKeyClick }: Pick<LargeKeypad<unknown, KeyPress<Key>>, 'press' | 'playKeyClick'>,
  repeating: readonly Key[],
) {
  const repeat = new KeyRepeat<Key>(systemClock)
  onBeforeUnmount(() => repeat.stop())

  function down(key: Key, event: PointerEvent) {
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    playKeyClick()
    if (repeating.includes(key)) repeat.start(key, (steps) => press({ key, steps }))
    else press({ key, steps: 1 })
  }
  /** By a keyboard or a screen reader; fingers have pressed already. */
  function click(key: Key, event: MouseEvent) {
    if (event.detail !== 0) return
    playKeyClick()
    press({ key, steps: 1 })
  }
  return (key: Key) => ({
    onPointerdown: (event: PointerEvent) => down(key, event),
    onPointermove: (event: PointerEvent) => {
      if (hasLeftKey(event)) repeat.stop(key)
    },
    onPointerup: () => repeat.stop(key),
    onPointercancel: () => repeat.stop(key),
    onClick: (event: MouseEvent) => click(key, event),
  })
}
