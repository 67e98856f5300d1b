import type { StrokeLayer } from '#view/canvas/index.ts'
import { POTENTIAL, potentialColour } from '#view/wiring/wires/potentials.ts'
import type { WireVisualType } from '#view/wiring/wires/wire.ts'

export const SLEEVE = { colour: '#4a4a4a', shine: 'rgba(255,255,255,0.38)', overhang: 1.8 } as const
export const WIRE_CORNER = 4
/** In the panel's own colour: where wires cross, it parts the lower one. */
export const EDGE = { colour: '#f4f6f9', overhang: 3 } as const
/** A pin's post is ringed by its own colour in this shade. */
export const RIM_SHADE = -0.18

/** Lies around the chosen wire: among thick wires its width alone wouldn't tell it from the others. */
const GLOW: StrokeLayer = { color: 'rgba(22,119,255,0.4)', width: 13 }
/** Lies around the wires of a short circuit. */
const GLARE: StrokeLayer = { color: 'rgba(255,77,0,0.45)', width: 11 }

/** An earth conductor is green and yellow, and nothing else may be. */
const EARTH = potentialColour(POTENTIAL.earth)
const EARTH_STRIPES = { color: '#2b9348', dash: [6, 8] } as const

type Channels = readonly [red: number, green: number, blue: number]

/** None for a colour written in another way than "#rgb", "#rrggbb", "rgb(…)" or "rgba(…)". */
function channelsOf(colour: string): Channels | null {
  const hex = /^#([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(colour.trim())?.[1]
  if (hex) {
    const long = hex.length === 3 ? hex.replace(/./g, '$&$&') : hex
    return [0, 2, 4].map((at) => Number.parseInt(long.slice(at, at + 2), 16)) as unknown as Channels
  }
  const numbers = /^rgba?\((.*)\)$/i.exec(colour.trim())?.[1]?.split(',').slice(0, 3).map(Number)
  return numbers?.length === 3 && numbers.every(Number.isFinite) ? (numbers as unknown as Channels) : null
}

/** Towards white for a shade above 0, towards black below, by that share. An unreadable colour stays as it is. */
export function shadeColour(colour: string, shade: number): string {
  const target = shade >= 0 ? 255 : 0
  const channels = channelsOf(colour)?.map((channel) => Math.round(channel + (target - channel) * Math.abs(shade)))
  return channels ? `rgb(${channels.join(',')})` : colour
}

/** Dead wires are grey: they need stronger shades to look round. */
function isNeutralGrey(colour: string): boolean {
  const channels = channelsOf(colour)
  if (!channels) return false
  const brightest = Math.max(...channels)
  return brightest - Math.min(...channels) <= 12 && brightest >= 55 && brightest <= 190
}

export const chosenStroke = (stroke: readonly StrokeLayer[]): readonly StrokeLayer[] => [GLOW, ...stroke]
export const shortedStroke = (stroke: readonly StrokeLayer[]): readonly StrokeLayer[] => [GLARE, ...stroke]

const stacks = new Map<string, readonly StrokeLayer[]>()

/** The strokes, from the bottom to the top, that make a flat line look like a round, insulated wire. */
export function layeredStroke(colour: string, width: number, look: WireVisualType): readonly StrokeLayer[] {
  const key = `${colour}|${width}|${look}`
  let stack = stacks.get(key)
  if (!stack) {
    const grey = isNeutralGrey(colour)
    const finest = look === 'softHighlight' ? 0.3 : 0.4
    stack = [
      { color: shadeColour(colour, grey ? -0.55 : -0.26), width },
      {
        color: grey ? shadeColour(colour, -0.12) : colour,
        width: Math.max(1, width * 0.76),
        ...(colour === EARTH && { stripes: EARTH_STRIPES }),
      },
      { color: shadeColour(colour, grey ? 0.18 : 0.26), width: Math.max(0.6, width * (grey ? 0.22 : 0.26)) },
      { color: shadeColour(colour, grey ? 0.45 : 0.62), width: Math.max(finest, width * (grey ? 0.08 : 0.1)) },
    ]
    stacks.set(key, stack)
  }
  return stack
}
