import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { lampAndSwitch } from './lamp-and-switch.ts'

/** The steps that lead to the tasks of the practical exam, the easiest first. */
export const STEPS: readonly ExerciseSource[] = [lampAndSwitch]
