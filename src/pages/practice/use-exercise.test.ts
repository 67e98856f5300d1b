/*
 * Opens the editors through `useExercise` with a replaced `fetch`, and looks at what the user is
 * told or where they are taken. One test covers the answers that bring no panel, the other a page
 * that is left while the answer is on its way.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { navigateGuarded } from '#common/user.ts'
import { toast } from '#kit/dialogs.ts'
import type { ExerciseCard } from '#records/exercise.ts'
import { leaveExercise } from './exercise-handoff.ts'
import { useExercise } from './use-exercise.ts'

vi.mock('#kit/dialogs.ts', () => ({ toast: vi.fn(), showLoading: () => () => {} }))
vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true, navigateGuarded: vi.fn() }))
let isOpen = true
// Reads `isOpen` at each call, so a test can close the page after `useExercise` has taken its
// check.
vi.mock('#common/page-life.ts', () => ({ usePageLife: () => () => isOpen }))

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue())
afterEach(() => void vi.restoreAllMocks())

// A `success` of 0 means that it went well. The third case therefore has no trouble to report, and
// `readConfig` falls back to its text for a missing panel.
test.for<[what: string, answer: () => unknown, told: string]>([
  ['the exercise is gone', () => ({ success: 1, message: '练习不存在', data: null }), '练习不存在'],
  ['nobody answers', () => Promise.reject(new TypeError('Failed to fetch')), '加载失败，请检查网络后重试'],
  ['it has no panel', () => ({ success: 0, data: { title: '点动' } }), '练习配置数据缺失'],
])('an exercise that does not open says why: %s', async ([, answer, told]) => {
  vi.stubGlobal('fetch', async () => Response.json(await answer()))
  leaveExercise({ _id: 'jog' } as ExerciseCard)
  await useExercise('jog').openWiring(1)
  expect(toast).toHaveBeenLastCalledWith(told)
})

test('whoever has gone back before the exercise arrives is not taken to the editor', async () => {
  leaveExercise({ _id: 'jog' } as ExerciseCard)
  for (const goesBack of [false, true]) {
    vi.stubGlobal('fetch', async () => {
      // Changes during the request, after the sign-in and before `readConfig` asks whether the
      // page still stands.
      isOpen = !goesBack
      return Response.json({ success: 0, data: { schemaConfig: 'RAW:{}' } })
    })
    await useExercise('jog').openSchematic()
    // The count runs on across both rounds: the first goes to the editor, the second must add
    // nothing to that 1.
    expect(navigateGuarded).toHaveBeenCalledTimes(1)
  }
})
