import type { Drawing } from '../engine/drawing.ts'
import { breakerDrawings } from './breakers.ts'
import { buttonDrawings } from './buttons.ts'
import { contactorDrawings } from './contactors.ts'
import { lampDrawings } from './lamps.ts'
import { motorDrawings } from './motors.ts'
import { switchDrawings } from './switches.ts'

/** How each type of device is drawn. Text and picture labels draw themselves, so they have no row. */
export const DRAWINGS: Readonly<Record<string, Drawing>> = {
  ...switchDrawings,
  ...buttonDrawings,
  ...breakerDrawings,
  ...contactorDrawings,
  ...lampDrawings,
  ...motorDrawings,
}
