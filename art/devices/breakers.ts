import type { breakers } from '#catalogue/devices/breakers.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GREEN, INK, INK_SOFT, PAPER, RED, TONES, type Tone } from '../engine/paint.ts'
import { line, recess, rect, repeat, type Svg, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'

/** Middles of the poles, from the left. */
export const columns = (device: DeviceRecord) => [...new Set(device.pins.map((pin) => pin.x + 5))].sort((a, b) => a - b)

/** The slot of a toggle with its handle at the upper end (closed) or the lower one (open). */
export const toggle = (x: number, y: number, width: number, height: number, on: boolean, handle: Tone): Svg => {
  const grip = height * 0.46
  const top = on ? y - 1 : y + height - grip + 1
  return (
    recess(x, y, width, height, 1.5) +
    text(on ? 'O' : 'I', x + width / 2, on ? y + height - 5.4 : y + 5.4, { size: 6.5, fill: '#FFFFFFB0' }) +
    solid(x - 1.5, top, width + 3, grip, 2, handle) +
    repeat(3, (i) =>
      line(x + 1.5, top + grip * (0.3 + 0.2 * i), x + width - 1.5, top + grip * (0.3 + 0.2 * i), handle.edge, 0.8),
    )
  )
}

/** Red shows closed contacts, green open ones. */
export const flag = (x: number, y: number, on: boolean): Svg =>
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

/** One handle for each pole, joined by a bar, and one flag for each pole. */
const miniature = (handle: Tone): Drawing => ({
  body: (device, image) => {
    const poles = columns(device)
    const on = image === 'onImg'
    const first = poles[0]!
    const last = poles.at(-1)!
    const y = on ? 35 : 52
    return (
      dinHousing(device.width, device.height, poles.length) +
      poles.map((x) => toggle(x - 5, 34, 10, 27, on, handle)).join('') +
      (poles.length > 1 ? rect(first, y + 3.6, last - first, 4, 1, { fill: handle.bottom }) : '') +
      poles.map((x) => flag(x, 67, on)).join('')
    )
  },
})

/** Isolators have no release: a wide grip over all poles, and the open blades shown beside it. */
const isolator: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    const on = image === 'onImg'
    const middle = device.width / 2
    return (
      dinHousing(device.width, device.height, poles.length) +
      toggle(middle - 16, 33, 32, 28, on, TONES.red) +
      poles
        .map(
          (x) =>
            line(x, 63.5, x, 66, INK, 1.4) +
            line(x, 76.5, x, 74, INK, 1.4) +
            line(x, 74, on ? x : x - 5, 66, on ? RED : GREEN, 1.9),
        )
        .join('')
    )
  },
}

const mouldedCase: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    const poles = columns(device)
    const on = image === 'onImg'
    const middle = width / 2
    const walls = poles.slice(1).map((x, i) => (x + poles[i]!) / 2)
    return (
      solid(0, 0, width, height, 3, TONES.dark) +
      [2, height - 28].map((y) => rect(2.5, y, width - 5, 26, 1.5, { fill: '#E9EEF3' })).join('') +
      walls
        .map(
          (x) =>
            rect(x - 1, 1.5, 2, 28, 0, { fill: TONES.dark.bottom }) +
            rect(x - 1, height - 29.5, 2, 28, 0, { fill: TONES.dark.bottom }),
        )
        .join('') +
      solid(5, 33, width - 10, height - 66, 2, TONES.black) +
      rect(9, 37, width - 18, 3, 1, { fill: ACCENT }) +
      toggle(middle - 9, 46, 18, height - 92, on, TONES.light) +
      text('I', middle - 18, 52, { size: 8, fill: on ? RED : '#8A96A5' }) +
      text('O', middle - 18, height - 52, { size: 8, fill: on ? '#8A96A5' : '#4CC477' }) +
      rect(middle + 14, height / 2 - 4, 8, 8, 1, { fill: on ? RED : GREEN, stroke: PAPER, line: 0.6 })
    )
  },
  terminals: { size: 7.5 },
}

export const breakerDrawings = {
  AirSwitchSprite: miniature(TONES.blue),
  Air2PSwitchSprite: miniature(TONES.blue),
  Air3PSwitchSprite: miniature(TONES.blue),
  Air4PSwitchSprite: miniature(TONES.blue),
  Isolation3PSwitchSprite: isolator,
  Isolation4PSwitchSprite: isolator,
  CircuitBreaker3PSprite: mouldedCase,
  CircuitBreaker4PSprite: mouldedCase,
} satisfies Record<keyof typeof breakers, Drawing>
