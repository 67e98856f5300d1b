/*
 * Draws lever splices for any number of ways from a single drawing, stretching nothing: each pair
 * of pins adds one way with its bar and two levers.
 */
import type { connectors } from '#catalogue/devices/connectors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { GLASS, TONES } from '../engine/paint.ts'
import { cylinder, groove, line, pane, rect, repeat, solid } from '../engine/svg.ts'

/** A see-through splice: wide orange levers over the copper bar that joins the two clamps of a way. */
const splice: Drawing = {
  body: ({ width, height, pins }) =>
    solid(0, 0, width, height, 3, { ...TONES.white, fill: GLASS, edge: '#7FA3C4' }) +
    repeat(pins.length / 2, (i) => {
      // Pins must be listed in pairs, both of a way together; the first one gives the column.
      const x = pins[2 * i]!.x + 5
      const lever = (y: number) =>
        solid(x - 6.6, y, 13.2, 12.4, 2, TONES.orange) +
        [0, 1, 2].map((at) => line(x - 4, y + 3.6 + at * 2.4, x + 4, y + 3.6 + at * 2.4, '#8F4508', 0.8)).join('')
      // The lower lever mirrors the upper: both keep 15.4 from their edge. The groove divides
      // neighbouring ways, so the first has none.
      return (
        (i ? groove(x - 12.5, 2, x - 12.5, height - 2) : '') +
        rect(x - 6, 3, 12, height - 6, 2, { fill: '#B9D3EA', opacity: 0.6 }) +
        cylinder(x - 3.4, 11, 6.8, height - 22, 1, TONES.copper) +
        lever(15.4) +
        lever(height - 27.8)
      )
    }) +
    pane(0.8, 0.8, width - 1.6, height - 1.6, 2.5),
  terminals: { clamp: 'plug' },
}

export const connectorDrawings = {
  WireConnector1pSprite: splice,
  WireConnector2pSprite: splice,
  WireConnector3pSprite: splice,
} satisfies Record<keyof typeof connectors, Drawing>
