/*
 * Joins each exercise's texts with its made files, picture addresses and film, leaving out the
 * authoring fields that the app's list does not carry.
 */
import type { ExerciseText, MadeExercise } from './exercise.ts'
import { filmOf } from './films.ts'
import { EXERCISE_SOURCES } from './sources.ts'

const MADE = import.meta.glob<MadeExercise>('./made/*.json', { eager: true, import: 'default' })

/** Those that have been made, in the order in which lists show them. */
export const EXERCISES: readonly ExerciseText[] = EXERCISE_SOURCES.flatMap(
  ({ panel: _panel, schematic: _schematic, proof: _proof, mistake: _mistake, film: _film, ...texts }) => {
    const made = MADE[`./made/${texts.key}.json`]
    const picture = (of: string) => `/exercises/${texts.key}-${of}.webp`
    // An empty list makes flatMap drop an exercise that has not been made yet.
    if (!made) return []
    // A video address given in the source wins over the film.
    const videoUrl = texts.videoUrl ?? filmOf(texts.key)
    const pictures = { schematicUrl: picture('schematic'), imgUrl: picture('panel') }
    return [{ ...texts, ...made, ...pictures, ...(videoUrl && { videoUrl }) }]
  },
)
