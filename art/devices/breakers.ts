/*
 * Draws circuit breakers and isolators, closed for the image onImg and open for any other.
 * Housing, toggles and flags come from the DIN-rail blocks, except for the moulded case, which
 * builds its own body and borrows just the toggle. Since pole positions are read from the pins,
 * one drawing serves devices with different numbers of poles.
 */
import type { breakers } from '#catalogue/devices/breakers.ts'
import type { Drawing } from '../engine/drawing.ts'
import { GREEN, INK, INK_SOFT, PAPER, RED, TONES } from '../engine/paint.ts'
import { plate } from '../engine/plate.ts'
import { disc, line, rect, solid } from '../engine/svg.ts'
import { terminalBlock } from '../engine/terminals.ts'
import { text } from '../engine/text.ts'
import { columns, dinHousing, letteredToggle, linkedToggles, toggle } from './din-rail.ts'

/**
 * The rating stands on the first pole and the boxed 6000 on the second, so a single-pole breaker
 * goes without the box. A device needs at least one pin, as poles[0] is taken for granted.
 */
const miniature: Drawing = {
  body: (device, image) => {
    const poles = columns(device)
    return (
      dinHousing(device.width, device.height, poles.length) +
      linkedToggles(poles, image === 'onImg', TONES.blue) +
      text('C16', poles[0]!, 70, { size: 6.2 }) +
      text('230/400V~', poles[0]!, 75, { size: 3.6, fill: INK_SOFT }) +
      (poles.length > 1
        ? rect(poles[1]! - 7, 68, 14, 7.4, 0.8, { stroke: INK_SOFT, line: 0.6 }) +
          text('6000', poles[1]!, 71.7, { size: 4.8, fill: INK_SOFT })
        : '')
    )
  },
}

/** Isolators have no release: a wide grip over all poles, and the open blades shown beside it. */
const isolator: Drawing = {
  // Each blade is hinged at y 74: closed, it runs straight up to the contact at 66; open, its tip
  // swings 5 to the left and misses it.
  body: (device, image) => {
    const poles = columns(device)
    const on = image === 'onImg'
    const middle = device.width / 2
    return (
      dinHousing(device.width, device.height, poles.length) +
      letteredToggle(middle - 17, 32, 34, 28, on, TONES.red) +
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

/**
 * Slot and handle grow with the case: the slot ends at height - 37.5 and the toggle at height -
 * 40, which keeps the margin of 2.5 found at the top. Both letters stay in sight here, and colour
 * tells which one holds.
 */
const mouldedCase: Drawing = {
  body: (device, image) => {
    const { width, height } = device
    const on = image === 'onImg'
    const middle = width / 2
    return (
      solid(0, 0, width, height, 3, TONES.dark) +
      [2, height - 29].map((y) => terminalBlock(device, 2.5, y, width - 5, 27, TONES.light)).join('') +
      solid(4, 33, width - 8, height - 66, 2.5, TONES.black) +
      plate(8, 36.5, width - 16, 8.6, 'In 100A  400V~') +
      solid(middle - 12.5, 47.5, 25, height - 85, 2, TONES.dark) +
      toggle(middle - 8, 50, 16, height - 90, on, TONES.light) +
      text('I', middle - 19.5, 54, { size: 8, fill: on ? '#FF7074' : '#8A96A5' }) +
      text('O', middle - 19.5, height - 46, { size: 8, fill: on ? '#8A96A5' : '#4CC477' }) +
      rect(middle + 16, 50, 8, 8, 1, { fill: on ? RED : GREEN, stroke: PAPER, line: 0.6 }) +
      disc(middle + 20, height - 46, 3.4, TONES.red)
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
