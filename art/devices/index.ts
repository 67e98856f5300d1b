import type { Drawing } from '../engine/drawing.ts'
import { analogDrawings } from './analog.ts'
import { breakerDrawings } from './breakers.ts'
import { buttonDrawings } from './buttons.ts'
import { connectorDrawings } from './connectors.ts'
import { contactorDrawings } from './contactors.ts'
import { driveDrawings } from './drives.ts'
import { lampDrawings } from './lamps.ts'
import { loadDrawings } from './loads.ts'
import { meterDrawings } from './meters.ts'
import { motorDrawings } from './motors.ts'
import { plcDrawings } from './plcs.ts'
import { protectionDrawings } from './protection.ts'
import { relayDrawings } from './relays.ts'
import { remoteDrawings } from './remotes.ts'
import { selectorDrawings } from './selectors.ts'
import { sensorDrawings } from './sensors.ts'
import { stepperDrawings } from './steppers.ts'
import { supplyDrawings } from './supplies.ts'
import { switchDrawings } from './switches.ts'
import { terminalDrawings } from './terminals.ts'

/** How each type of device is drawn. Text and picture labels draw themselves, so they have no row. */
export const DRAWINGS: Readonly<Record<string, Drawing>> = {
  ...switchDrawings,
  ...buttonDrawings,
  ...breakerDrawings,
  ...protectionDrawings,
  ...contactorDrawings,
  ...relayDrawings,
  ...lampDrawings,
  ...loadDrawings,
  ...motorDrawings,
  ...terminalDrawings,
  ...sensorDrawings,
  ...meterDrawings,
  ...supplyDrawings,
  ...stepperDrawings,
  ...selectorDrawings,
  ...remoteDrawings,
  ...plcDrawings,
  ...driveDrawings,
  ...connectorDrawings,
  ...analogDrawings,
}
