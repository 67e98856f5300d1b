import { ref } from 'vue'
import { twoDigits } from '#common/formatters.ts'

/**
 * Seconds that run out. They follow the clock, since a phone that is put away stops counting. `over` is called each
 * second that finds none left.
 */
export function countdown(seconds: number, over: () => void) {
  const left = ref(seconds)
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)

  function start() {
    stop()
    const end = Date.now() + left.value * 1000
    timer = setInterval(() => {
      if (left.value > 0) left.value = Math.max(0, Math.round((end - Date.now()) / 1000))
      else over()
    }, 1000)
  }
  return { left, start, stop }
}

/** 5400 is "1:30:00". */
export const formatClock = (seconds: number) =>
  `${Math.floor(seconds / 3600)}:${twoDigits(Math.floor(seconds / 60) % 60)}:${twoDigits(seconds % 60)}`
