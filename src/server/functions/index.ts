import type { Actions } from '#server/actions.ts'
import { changeLog } from './change-log.ts'

/** Every cloud function by the name that the app calls. */
export const FUNCTIONS: Record<string, Actions> = {
  changeLog,
}
