import type { breakers } from '#catalogue/devices/breakers.ts'
import type { Drawing } from '../engine/drawing.ts'
import { ACCENT, GREEN, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import { line, rect, solid } from '../engine/svg.ts'
import { text } from '../engine/text.ts'
import { columns, dinHousing, letteredToggle, linkedToggles, toggle } from './din-rail.ts'

const miniature: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    return (
      dinHousing(device.width, device.height, poles.length) +
      linkedToggles(poles, image === 'onImg', TONES.blue) +
      text('C16', poles[0]!, 74, { size: 5.4, fill: INK_SOFT })
    )
  },
}

/** Isolators have no release: a wide grip over all poles, and the open blades shown beside it. */
const isolator: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    const on = image === 'onImg'
    const middle = device.width / 2
    return (
      dinHousing(device.width, device.height, poles.length) +
      letteredToggle(middle - 16, 33, 32, 28, on, TONES.red) +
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
  AirSwitchSprite: miniature,
  Air2PSwitchSprite: miniature,
  Air3PSwitchSprite: miniature,
  Air4PSwitchSprite: miniature,
  Isolation3PSwitchSprite: isolator,
  Isolation4PSwitchSprite: isolator,
  CircuitBreaker3PSprite: mouldedCase,
  CircuitBreaker4PSprite: mouldedCase,
} satisfies Record<keyof typeof breakers, Drawing>
