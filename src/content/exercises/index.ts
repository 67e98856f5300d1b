import type { ExerciseText, MadeExercise } from './exercise.ts'
import { EXERCISE_SOURCES } from './sources.ts'

const MADE = import.meta.glob<MadeExercise>('./made/*.json', { eager: true, import: 'default' })

/** Those that have been made, in the order in which lists show them. */
export const EXERCISES: readonly ExerciseText[] = EXERCISE_SOURCES.flatMap(
  ({ panel: _panel, schematic: _schematic, proof: _proof, mistake: _mistake, film: _film, ...texts }) => {
    const made = MADE[`./made/${texts.key}.json`]
    const picture = (of: string) => `/exercises/${texts.key}-${of}.webp`
    return made ? [{ ...texts, ...made, schematicUrl: picture('schematic'), imgUrl: picture('panel') }] : []
  },
)
