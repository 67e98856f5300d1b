import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { GREEN, INK_SOFT, RED, TONES, type Tone } from '../engine/paint.ts'
import { line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

// Blocks of what hangs on a DIN rail: housings of whole modules, toggles and flags.

/** Middles of the poles, from the left. */
export const columns = (device: DeviceRecord) => [...new Set(device.pins.map((pin) => pin.x + 5))].sort((a, b) => a - b)

/** The slot of a toggle with its handle at the upper end (closed) or the lower one (open). */
export const toggle = (x: number, y: number, width: number, height: number, on: boolean, handle: Tone): Svg => {
  const grip = height * 0.46
  const top = on ? y - 1 : y + height - grip + 1
  return (
    recess(x, y, width, height, 1.5) +
    solid(x - 1.5, top, width + 3, grip, 2, handle) +
    repeat(3, (i) =>
      line(x + 1.5, top + grip * (0.3 + 0.2 * i), x + width - 1.5, top + grip * (0.3 + 0.2 * i), handle.edge, 0.8),
    )
  )
}

/** On small breakers the letter turns with the handle: whichever is in sight beside it tells how the breaker stands. */
export const letteredToggle = (x: number, y: number, width: number, height: number, on: boolean, handle: Tone): Svg =>
  toggle(x, y, width, height, on, handle) +
  text(on ? 'I' : 'O', x + width / 2, on ? y + height - 5.4 : y + 5.4, { size: 6.5, fill: '#FFFFFFB0' })

/** Red shows closed contacts, green open ones. */
const flag = (x: number, y: number, on: boolean): Svg =>
  rect(x - 5, y, 10, 5, 1, { fill: on ? RED : GREEN, stroke: INK_SOFT, line: 0.6 })

/** A DIN-rail housing: terminal shelves above and below, the raised front between them. */
export const dinHousing = (width: number, height: number, modules: number, front: Tone = TONES.light): Svg => {
  const pitch = width / modules
  return (
    solid(0, 0, width, height, 2.5, TONES.white) +
    solid(0, 28, width, height - 56, 1.5, front) +
    repeat(modules - 1, (i) => line(pitch * (i + 1), 1, pitch * (i + 1), height - 1, TONES.light.edge, 0.6))
  )
}

/** A toggle and a flag for each pole, the handles joined by a bar, as on miniature breakers. */
export const linkedToggles = (poles: readonly number[], on: boolean, handle: Tone): Svg => {
  const [first, last] = [poles[0]!, poles.at(-1)!]
  return (
    poles.map((x) => letteredToggle(x - 5, 34, 10, 27, on, handle)).join('') +
    (last > first ? rect(first, on ? 38.6 : 55.6, last - first, 4, 1, { fill: handle.bottom }) : '') +
    poles.map((x) => flag(x, 64.8, on)).join('')
  )
}
