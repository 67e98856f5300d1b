import { handOver } from '#kit/storage.ts'
import type { ExerciseCard } from '#records/exercise.ts'
import { type ExerciseHandoff, exerciseHandoffKey } from '#records/hand-overs.ts'
import { isRecord } from '#records/parse.ts'

/** Leaves an exercise for its own page, or with its finished panel in both arrangements for the wiring editor. */
export function leaveExercise(
  { _id, imgUrl, ...exercise }: ExerciseCard,
  panels?: Pick<ExerciseHandoff, 'conf' | 'broadConf'>,
) {
  handOver.leave(exerciseHandoffKey, { ...exercise, id: _id, linkUrl: imgUrl, sceneType: 4, ...panels })
}

/** The card of this exercise, if it was the one left last; else all but its name is empty. */
export function readExercise(id: string): ExerciseCard {
  const stored = handOver.read(exerciseHandoffKey)
  const record = isRecord(stored) && stored.id === id ? stored : {}
  const text = (field: string) => String(record[field] ?? '')
  return {
    _id: id,
    title: text('title'),
    desc: text('desc'),
    level: Number(record.level ?? 0),
    stadyCount: Number(record.stadyCount ?? 0),
    info: text('info'),
    schematicUrl: text('schematicUrl'),
    imgUrl: text('linkUrl'),
    videoUrl: text('videoUrl'),
    hasSchematic: record.hasSchematic === true,
  }
}
