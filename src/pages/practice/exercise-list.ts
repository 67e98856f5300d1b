import { CloudSession } from '#common/cloud-session.ts'
import { pagedList } from '#common/lists/paged-list.ts'
import type { ExerciseCard } from '#records/exercise.ts'

/** 4: tasks of the practical exam, 3: the steps that lead there, 1: common circuits. */
export type ExerciseKind = 4 | 3 | 1

/** Exercises of a kind; with a code those of that school. */
export const exerciseList = (type: ExerciseKind, channelCode = '') =>
  pagedList<ExerciseCard>(15, (page) =>
    CloudSession.call('exerciseV2', 'list', {
      type,
      ...page,
      ...(channelCode && { channel_code: channelCode }),
    }),
  )
