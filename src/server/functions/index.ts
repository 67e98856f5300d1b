import type { CloudFunction, NameInCloud } from '#records/cloud-calls.ts'
import type { Action, Actions } from '#server/actions.ts'
import { appUpdate } from './app-update.ts'
import { changeLog } from './change-log.ts'
import { exercise, exerciseV2 } from './exercises.ts'
import { klTest } from './kl-test.ts'
import { componentWiki, videoResources } from './study.ts'
import { users } from './users.ts'
import { works } from './works.ts'

/** Every cloud function by its name. A new one is a file beside this one, a line here and one in `CloudCalls`. */
export const FUNCTIONS: Readonly<Record<string, Readonly<Record<string, Action>>>> = {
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
} satisfies { [Name in CloudFunction as NameInCloud<Name>]: Actions<Name> }

/** Those that are sent whole works. */
export const TAKES_WORKS: ReadonlySet<string> = new Set(['works-app', 'schemWorks-app', 'codeWorks-app'])

/** Those that ask no database. Every start of the app does, and waits for nobody who is busy there. */
export const STORES_NOTHING: ReadonlySet<string> = new Set(['app-update'])
