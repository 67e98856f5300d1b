import type { ExerciseSource } from '#content/exercises/exercise.ts'

/** Circuits that every electrician meets, in the order of the course on them. */
export const COMMON_CIRCUITS: readonly ExerciseSource[] = []
