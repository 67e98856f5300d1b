import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { jogAndRun } from './jog-and-run.ts'

/** The wiring tasks of the practical exam, each followed by its variation. */
export const EXAM_TASKS: readonly ExerciseSource[] = [jogAndRun]
