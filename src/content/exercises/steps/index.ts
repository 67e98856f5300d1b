import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { ammeter } from './ammeter.ts'
import { hold } from './hold.ts'
import { interlock } from './interlock.ts'
import { jog } from './jog.ts'
import { lampAndSwitch } from './lamp-and-switch.ts'
import { meter } from './meter.ts'
import { overload } from './overload.ts'
import { startAndStop } from './start-and-stop.ts'
import { twoSwitches } from './two-switches.ts'

/** The steps that lead to the tasks of the practical exam, the easiest first. */
export const STEPS: readonly ExerciseSource[] = [
  lampAndSwitch,
  twoSwitches,
  meter,
  jog,
  hold,
  overload,
  interlock,
  ammeter,
  startAndStop,
]
