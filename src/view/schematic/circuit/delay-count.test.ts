/*
 * Drives the delay counter with a host whose fields are set by hand and a manual clock, so no real
 * second has to pass. Each change to the host is followed by follow(), as the counter demands, and
 * the host's own setDelayed does the same when the count has run out.
 */
import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { DelayCount } from './delay-count.ts'

/** A timer whose coil and clock are worked by hand. */
function timer(isOnDelay: boolean, delaySeconds: number) {
  const host = {
    isOnDelay,
    delaySeconds,
    energized: false,
    delayed: false,
    paused: false,
    isEnergized: () => host.energized,
    isDelayed: () => host.delayed,
    setDelayed(delayed: boolean) {
      host.delayed = delayed
      // `count` is declared further down, which works because this runs only once the clock ticks.
      // follow() then finds the contacts changed over and stops.
      count.follow()
    },
    isClockPaused: () => host.paused,
    onTick() {},
  }
  const clock = new ManualClock()
  const count = new DelayCount(host, clock)
  return {
    /** The seconds left after each second. */
    seconds(number: number) {
      return Array.from({ length: number }, () => {
        clock.advance(1000)
        return count.remaining
      })
    },
    set(change: Partial<typeof host>) {
      Object.assign(host, change)
      count.follow()
      return count.remaining
    },
    isDelayed: host.isDelayed,
  }
}

test('an on-delay timer counts while its coil is fed', () => {
  const kt = timer(true, 3)
  expect(kt.set({ energized: true })).toBe(3)
  expect([kt.seconds(2), kt.isDelayed()]).toEqual([[2, 1], false])
  expect(kt.set({ energized: false })).toBe(0)
  expect([kt.seconds(5), kt.isDelayed()]).toEqual([[0, 0, 0, 0, 0], false])
  // Letting go has dropped the one second that was left, so the count starts from 3 again.
  kt.set({ energized: true })
  expect([kt.seconds(3), kt.isDelayed()]).toEqual([[2, 1, 0], true])
})

test('an off-delay timer counts when its coil is off, also one that was found so', () => {
  const kt = timer(false, 2)
  expect(kt.set({ energized: true, delayed: true })).toBe(0)
  expect(kt.set({ energized: false })).toBe(2)
  expect(kt.set({ energized: true })).toBe(0)
  kt.set({ energized: false })
  expect([kt.seconds(2), kt.isDelayed()]).toEqual([[1, 0], false])

  const found = timer(false, 2)
  // The coil was never seen fed here: contacts still changed over are enough to start the count.
  expect(found.set({ delayed: true })).toBe(2)
})

test('a paused clock keeps the seconds; a shorter delay cuts them', () => {
  const kt = timer(true, 9)
  kt.set({ paused: true, energized: true })
  expect(kt.seconds(2)).toEqual([9, 9])
  kt.set({ paused: false })
  expect(kt.seconds(2)).toEqual([8, 7])
  kt.set({ paused: true })
  expect(kt.seconds(2)).toEqual([7, 7])
  // Seven seconds were left; the smaller of 7 and 4 counts on.
  expect(kt.set({ paused: false, delaySeconds: 4 })).toBe(4)
  expect(kt.seconds(1)).toEqual([3])
})
