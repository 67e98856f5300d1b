import { reactive } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import { pagedList } from '#common/lists/paged-list.ts'
import { appEvent } from '#kit/events.ts'
import { onPageUnload } from '#kit/pages.ts'
import type { ExerciseCard } from '#records/exercise.ts'

/** 4: tasks of the practical exam, 3: the steps that lead there, 1: common circuits. */
export type ExerciseKind = 4 | 3 | 1

/** An exercise was opened to be wired once more; wherever it is listed, its card follows. */
export const exerciseRun = appEvent<Pick<ExerciseCard, '_id' | 'stadyCount'>>('exercise:run')

/** Exercises of a kind; with a code those of that school. */
export function exerciseList(type: ExerciseKind, channelCode = '') {
  const list = pagedList<ExerciseCard>(15, async (page) => {
    const school = channelCode && { channel_code: channelCode }
    const reply = await CloudSession.call('exerciseV2', 'list', { type, ...page, ...school })
    return reply && { ...reply, records: reply.records.map((card) => reactive(card)) }
  })
  const stopListening = exerciseRun.on(({ _id, stadyCount }) => {
    const card = list.records.find((listed) => listed._id === _id)
    if (card) card.stadyCount = stadyCount
  })
  onPageUnload(stopListening)
  return list
}
