import { appEvent } from '#kit/events.ts'
import type { WorkCard } from '#records/work.ts'

/** The user has begun or ceased to keep a work; wherever it is listed, its card follows. */
export const favouriteChanged = appEvent<Pick<WorkCard, '_id' | 'isFav' | 'favCount'>>('refreshData')
