import { COMMON_CIRCUITS } from './common/index.ts'
import { EXAM_TASKS } from './exam/index.ts'
import type { ExerciseSource } from './exercise.ts'
import { STEPS } from './steps/index.ts'

/** In the order in which lists show them. */
export const EXERCISE_SOURCES: readonly ExerciseSource[] = [...EXAM_TASKS, ...STEPS, ...COMMON_CIRCUITS]
