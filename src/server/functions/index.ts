import type { Actions } from '#server/actions.ts'
import { changeLog } from './change-log.ts'
import { users } from './users.ts'

/** Every cloud function by the name that the app calls. */
export const FUNCTIONS: Record<string, Actions> = {
  'users-app': users,
  changeLog,
}
