import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { contactorInterlock } from './contactor-interlock.ts'
import { cycle } from './cycle.ts'
import { delayedStart } from './delayed-start.ts'
import { delayedStop } from './delayed-stop.ts'
import { doubleInterlock } from './double-interlock.ts'
import { emergencyStop } from './emergency-stop.ts'
import { endLimits } from './end-limits.ts'
import { floatPump } from './float-pump.ts'
import { hold } from './hold.ts'
import { jog } from './jog.ts'
import { jogAndRun } from './jog-and-run.ts'
import { lamp } from './lamp.ts'
import { runLamps } from './run-lamps.ts'
import { shuttle } from './shuttle.ts'
import { socket } from './socket.ts'
import { starDeltaByHand } from './star-delta-by-hand.ts'
import { starDeltaByTimer } from './star-delta-by-timer.ts'
import { startInOrder } from './start-in-order.ts'
import { stopInOrder } from './stop-in-order.ts'
import { streetLamps } from './street-lamps.ts'
import { threeWayLamp } from './three-way-lamp.ts'
import { twoFloats } from './two-floats.ts'
import { twoPlaces } from './two-places.ts'
import { twoWayLamp } from './two-way-lamp.ts'

/** The circuits that every electrician meets, the easiest first. */
export const COMMON_CIRCUITS: readonly ExerciseSource[] = [
  ...[lamp, twoWayLamp, socket, jog],
  ...[hold, twoPlaces, runLamps, emergencyStop, threeWayLamp, floatPump, streetLamps],
  ...[contactorInterlock, jogAndRun, startInOrder, delayedStart, delayedStop, twoFloats],
  ...[doubleInterlock, endLimits, stopInOrder, cycle, starDeltaByHand],
  ...[starDeltaByTimer, shuttle],
]
