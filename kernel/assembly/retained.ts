// What an FX PLC keeps by its battery while it has no power or stands at STOP. The other makes keep only what their
// project names, and by itself that names nothing.
import { areaNamed } from './areas'
import { clearBits, clearForced, IMAGE_BYTES } from './image'
import { clearCounter, clearTimer, counterAt, Dialect, dialect, MAX_NUMBER, restartClock, timerAt } from './state'

class Run {
  constructor(
    public area: string,
    public first: i32,
    public last: i32,
  ) {}
}

/** In the order of their places in the image. */
const RETAINED = [
  new Run('M', 500, 7999),
  new Run('S', 500, 4095),
  new Run('T', 246, 255),
  new Run('C', 100, 199),
  new Run('C', 220, 255),
  new Run('D', 200, 7999),
  new Run('R', 0, 32767),
]

function isRetained(area: string, index: i32): bool {
  for (let i = 0; i < RETAINED.length && dialect == Dialect.Fx; i++) {
    const run = RETAINED[i]
    if (run.area == area && index >= run.first && index <= run.last) return true
  }
  return false
}

export function forgetVolatile(): void {
  clearForced()
  restartClock()
  let from = 0
  for (let i = 0; i < RETAINED.length && dialect == Dialect.Fx; i++) {
    const run = RETAINED[i]
    const area = areaNamed(run.area)!
    clearBits(from, area.start + run.first * area.step)
    from = area.start + (run.last + 1) * area.step
  }
  clearBits(from, IMAGE_BYTES * 8)
  for (let number = 0; number <= MAX_NUMBER; number++) {
    if (isRetained('T', number)) timerAt(number).running = false
    else clearTimer(number)
    if (!isRetained('C', number)) clearCounter(number)
  }
}
