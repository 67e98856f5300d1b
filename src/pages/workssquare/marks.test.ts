/*
 * Checks that `toggleMark` takes the count from the cloud's answer instead of adding one itself,
 * for likes and favourites alike.
 */
import { expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import type { WorkCard } from '#records/work.ts'
import { SQUARE_KINDS } from './kinds.ts'
import { toggleMark } from './marks.ts'

// Signing in succeeds at once, so the toggle goes on to the cloud call.
vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true }))

for (const [mark, count] of [
  ['isLike', 'likeCount'],
  ['isFav', 'favCount'],
] as const)
  test(`who signs in to mark a work that already has their mark adds none: ${mark}`, async () => {
    // The card was listed for a visitor, who has marked nothing; the cloud knows better.
    vi.spyOn(CloudSession, 'call').mockResolvedValue({ id: 'w1', count: 5 } as never)
    // Starts unmarked at 5; the answer is also 5, so only the mark changes.
    const work = { _id: 'w1', [mark]: false, [count]: 5 } as unknown as WorkCard
    await toggleMark(SQUARE_KINDS.wiring, work, mark)
    expect(work).toMatchObject({ [mark]: true, [count]: 5 })
  })
