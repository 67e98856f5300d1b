import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { GREEN, INK_SOFT, RED, TONES, type Tone } from '../engine/paint.ts'
import { groove, line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

// Blocks of what hangs on a DIN rail: housings of whole modules, toggles and flags.

/** Middles of the poles, from the left. */
export const columns = (device: DeviceRecord) => [...new Set(device.pins.map((pin) => pin.x + 5))].sort((a, b) => a - b)

/** The slot of a toggle with its handle at the upper end (closed) or the lower one (open). */
export const toggle = (x: number, y: number, width: number, height: number, on: boolean, handle: Tone): Svg => {
  const grip = height * 0.46
  const top = on ? y - 1 : y + height - grip + 1
  // The handle leans towards its end of the slot: its tip turns to the viewer, and the flank behind it lies in the shade.
  const flank = on ? top + grip * 0.58 : top
  return (
    recess(x, y, width, height, 1.5, '#161D27') +
    solid(x - 1.5, top, width + 3, grip, 2, handle) +
    rect(x - 0.7, flank + 0.6, width + 1.4, grip * 0.42 - 1.2, 1, { fill: handle.edge, opacity: 0.55 }) +
    repeat(2, (i) =>
      line(
        x + 1.2,
        (on ? top : top + grip * 0.42) + grip * (0.2 + 0.18 * i),
        x + width - 1.2,
        (on ? top : top + grip * 0.42) + grip * (0.2 + 0.18 * i),
        '#FFFFFF',
        0.7,
        { opacity: 0.55 },
      ),
    )
  )
}

/** On small breakers the letter turns with the handle: whichever is in sight beside it tells how the breaker stands. */
export const letteredToggle = (x: number, y: number, width: number, height: number, on: boolean, handle: Tone): Svg =>
  toggle(x, y, width, height, on, handle) +
  text(on ? 'I' : 'O', x + width / 2, on ? y + height - 5.4 : y + 5.4, { size: 6.5, fill: '#FFFFFF' })

/** Red shows closed contacts, green open ones. */
const flag = (x: number, y: number, on: boolean): Svg =>
  rect(x - 5, y, 10, 4, 1, { fill: on ? RED : GREEN, stroke: INK_SOFT, line: 0.6 })

/** A DIN-rail housing: terminal shelves above and below, the raised front between them. */
export const dinHousing = (width: number, height: number, modules: number, front: Tone = TONES.white): Svg => {
  const pitch = width / modules
  const middles = Array.from({ length: modules }, (_, i) => pitch * (i + 0.5))
  return (
    solid(0, 0, width, height, 2.5, TONES.light) +
    middles
      .map((x) =>
        [1, height - 2.6].map((y) => rect(x - 6.5, y, 13, 1.6, 0.8, { fill: '#4A5868', opacity: 0.85 })).join(''),
      )
      .join('') +
    solid(0, 28, width, height - 56, 1.5, front) +
    repeat(modules - 1, (i) => groove(pitch * (i + 1), 0.8, pitch * (i + 1), height - 0.8, 0.5))
  )
}

/** A toggle and a flag for each pole, the handles joined by a bar, as on miniature breakers. */
export const linkedToggles = (poles: readonly number[], on: boolean, handle: Tone): Svg => {
  const [first, last] = [poles[0]!, poles.at(-1)!]
  const y = on ? 36.4 : 54.6
  return (
    poles.map((x) => letteredToggle(x - 5, 32, 10, 27, on, handle)).join('') +
    (last > first
      ? rect(first, y + 0.8, last - first, 3.6, 1, { fill: '#0A1422', opacity: 0.25 }) +
        rect(first, y, last - first, 3.6, 1, { fill: handle.bottom, stroke: handle.edge, line: 0.4 }) +
        line(first + 1, y + 1, last - 1, y + 1, '#FFFFFF', 0.7, { opacity: 0.5 })
      : '') +
    poles.map((x) => flag(x, 61.4, on)).join('')
  )
}
