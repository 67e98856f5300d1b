import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { doubleInterlock } from './double-interlock.ts'
import { jogAndRun } from './jog-and-run.ts'
import { jogByKnob } from './jog-by-knob.ts'
import { meterAndLight } from './meter-and-light.ts'
import { meterAndStairs } from './meter-and-stairs.ts'
import { metersAndLamps } from './meters-and-lamps.ts'
import { metersAndMotor } from './meters-and-motor.ts'
import { reversing } from './reversing.ts'

/** The wiring tasks of the practical exam, each followed by its variation. */
export const EXAM_TASKS: readonly ExerciseSource[] = [
  jogAndRun,
  jogByKnob,
  reversing,
  doubleInterlock,
  meterAndLight,
  meterAndStairs,
  metersAndMotor,
  metersAndLamps,
]
