import type { Actions } from '#server/actions.ts'
import { appUpdate } from './app-update.ts'
import { changeLog } from './change-log.ts'
import { exercise, exerciseV2 } from './exercises.ts'
import { klTest } from './kl-test.ts'
import { componentWiki, videoResources } from './study.ts'
import { users } from './users.ts'
import { works } from './works.ts'

/** Every cloud function by the name that the app calls. A new one is a file beside this one and a line here. */
export const FUNCTIONS: Record<string, Actions> = {
  'app-update': appUpdate,
  'users-app': users,
  'works-app': works('wiring'),
  'schemWorks-app': works('schematic'),
  'codeWorks-app': works('ladder'),
  'klTest-app': klTest,
  changeLog,
  componentWiki,
  exercise: exercise(),
  exerciseV2: exerciseV2(),
  videoResources,
}

/** Those that are sent whole works. */
export const TAKES_WORKS: ReadonlySet<string> = new Set(['works-app', 'schemWorks-app', 'codeWorks-app'])
