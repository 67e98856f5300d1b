import type { connectors } from '#catalogue/devices/connectors.ts'
import type { Drawing } from '../engine/drawing.ts'
import { AMBER, GLASS, TONES } from '../engine/paint.ts'
import { rect, repeat, solid } from '../engine/svg.ts'

/** A see-through splice: under each lever the bar that joins its two clamps. */
const splice: Drawing = {
  body: ({ width, height, pins }) =>
    solid(0, 0, width, height, 3, { ...TONES.white, fill: GLASS }) +
    repeat(pins.length / 2, (i) => {
      const x = pins[2 * i]!.x + 5
      return (
        rect(x - 2, 12, 4, height - 24, 1, { fill: TONES.copper.fill }) +
        solid(x - 5.2, 16, 10.4, 11.5, 2, { ...TONES.yellow, fill: AMBER }) +
        solid(x - 5.2, height - 27.5, 10.4, 11.5, 2, { ...TONES.yellow, fill: AMBER })
      )
    }),
  terminals: { clamp: 'plug' },
}

export const connectorDrawings = {
  WireConnector1pSprite: splice,
  WireConnector2pSprite: splice,
  WireConnector3pSprite: splice,
} satisfies Record<keyof typeof connectors, Drawing>
