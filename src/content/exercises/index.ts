import type { ExerciseText } from './exercise.ts'

/** In the order in which lists show them. */
export const EXERCISES: readonly ExerciseText[] = []
