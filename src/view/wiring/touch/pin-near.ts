import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import type { Hands } from './hands.ts'

/** px by which a finger may miss the pin that it wants to reach. */
const PIN_SLACK = 14
/** The same on the panel, where it is enlarged. */
const LEAST_REACH = 12

/** The pin that a finger means which comes down beside one, at most so far from it on the panel. */
export function pinNear({ app, view }: Hands, at: Point, most = Number.POSITIVE_INFINITY): Pin | null {
  const reach = Math.min(Math.max(PIN_SLACK / app.scene.scale, LEAST_REACH), most)
  return view.pinOf(view.pinTable.nearest(at, reach)) ?? null
}
