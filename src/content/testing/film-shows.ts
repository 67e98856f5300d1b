import { createHash } from 'node:crypto'
import type { ExerciseSource, MadeExercise } from '#content/exercises/exercise.ts'

/** Changes with all that the film of an exercise shows, and with nothing else. */
export function fingerprintOf(
  { title, desc, proof, mistake, film }: ExerciseSource,
  made: Partial<MadeExercise>,
): string {
  const shown = [title, desc, proof, mistake, film, made.config, made.schemaConfig]
  return createHash('sha256').update(JSON.stringify(shown)).digest('hex').slice(0, 12)
}
