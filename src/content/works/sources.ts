import { compressor } from './panels/compressor.ts'
import { conveyor } from './panels/conveyor.ts'
import { crane } from './panels/crane.ts'
import { flatBox } from './panels/flat-box.ts'
import { greenhouse } from './panels/greenhouse.ts'
import { hotelRoom } from './panels/hotel-room.ts'
import { mixer } from './panels/mixer.ts'
import { reversing } from './panels/reversing.ts'
import { rollerDoor } from './panels/roller-door.ts'
import { selfHold } from './panels/self-hold.ts'
import { starDelta } from './panels/star-delta.ts'
import { trafficLight } from './panels/traffic-light.ts'
import { variableFan } from './panels/variable-fan.ts'
import { waterTank } from './panels/water-tank.ts'
import { drawnConveyors } from './schematics/conveyors.ts'
import { drawnFlat } from './schematics/flat-box.ts'
import { drawnHoist } from './schematics/hoist.ts'
import { drawnMixer } from './schematics/mixer.ts'
import { drawnQuiz } from './schematics/quiz.ts'
import { drawnRollerDoor } from './schematics/roller-door.ts'
import { drawnShuttle } from './schematics/shuttle.ts'
import { drawnStairs } from './schematics/stairs.ts'
import { drawnStandbyPump } from './schematics/standby-pump.ts'
import { drawnStarDeltaFan } from './schematics/star-delta-fan.ts'
import { drawnTrafficLight } from './schematics/traffic-light.ts'
import { drawnTwoSpeedFan } from './schematics/two-speed-fan.ts'
import { drawnWaterTank } from './schematics/water-tank.ts'
import type { WorkSource } from './work.ts'

const PANELS = [
  ...[waterTank, trafficLight, rollerDoor, flatBox, conveyor, hotelRoom, crane, greenhouse, variableFan, mixer],
  ...[compressor, reversing, starDelta, selfHold],
]

const SCHEMATICS = [
  ...[drawnWaterTank, drawnRollerDoor, drawnTrafficLight, drawnFlat, drawnStairs, drawnConveyors, drawnMixer],
  ...[drawnShuttle, drawnHoist, drawnStandbyPump, drawnStarDeltaFan, drawnTwoSpeedFan, drawnQuiz],
]

/** In the order in which the squares show them. */
export const WORK_SOURCES: readonly WorkSource[] = [...PANELS, ...SCHEMATICS]
