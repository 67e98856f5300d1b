import type { ExerciseText } from '#content/exercises/exercise.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import type { ExerciseCard, ExerciseRecord } from '#records/exercise.ts'
import { parsePage } from '#records/paging.ts'
import { type Input, kindNumber, Refusal, text } from '#records/parse.ts'
import { type Actions, active, signedIn } from '#server/actions.ts'
import type { Queries } from '#server/database/database.ts'

function find(data: Input, exercises: readonly ExerciseText[]): ExerciseText {
  const id = text(data, 'id', { label: '练习', min: 1, max: 100 })
  const exercise = exercises.find(({ key }) => key === id)
  if (!exercise) throw new Refusal('练习不存在', 'EXERCISE_NOT_FOUND')
  return exercise
}

async function toCards({ query }: Queries, exercises: readonly ExerciseText[]): Promise<ExerciseCard[]> {
  const counted = await query<{ exercise: string; runs: number }>(
    'select exercise, runs from exercise_runs where exercise = any($1)',
    [exercises.map(({ key }) => key)],
  )
  const runs = new Map(counted.map((row) => [row.exercise, row.runs]))
  return exercises.map(({ key, title, desc, level, info, schematicUrl, imgUrl, videoUrl = '', schemaConfig }) => ({
    _id: key,
    title,
    desc,
    level,
    info,
    schematicUrl,
    imgUrl,
    videoUrl,
    stadyCount: runs.get(key) ?? 0,
    hasSchematic: schemaConfig !== undefined,
  }))
}

/** What there is to wire and to study. */
export const exerciseV2 = (exercises = EXERCISES): Actions<'exerciseV2'> => ({
  /** With a school's code its own exercises, without one those that belong to no school. */
  async list(data, { db }) {
    const { pageSize, pageNumber } = parsePage(data, 15)
    const channel = text(data, 'channel_code', { max: 100 })
    const type = kindNumber(data, 'type')
    const found = exercises.filter((exercise) => exercise.type === type && (exercise.channel ?? '') === channel)
    const page = found.slice((pageNumber - 1) * pageSize, pageNumber * pageSize)
    return { total: found.length, records: await toCards(db, page) }
  },

  getInfoById: signedIn(async (data, { db }): Promise<ExerciseRecord> => {
    const exercise = find(data, exercises)
    const [card] = await toCards(db, [exercise])
    const { config, schemaConfig = '', broadConfig = '' } = exercise
    return { ...card!, config, schemaConfig, broadConfig }
  }),
})

export const exercise = (exercises = EXERCISES): Actions<'exercise'> => ({
  /** Counts a run. */
  stady: active(async (data, { db }) => {
    const [counted] = await db.query<{ stadyCount: number }>(
      `insert into exercise_runs (exercise, runs) values ($1, 1)
       on conflict (exercise) do update set runs = exercise_runs.runs + 1 returning runs as "stadyCount"`,
      [find(data, exercises).key],
    )
    return counted!
  }),
})
