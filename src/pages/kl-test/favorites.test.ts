/*
 * Follows a few taps on stars through a fake cloud that answers only when the test says so.
 * `asked` lists the requests in the order they were made: first the list of ids, then one for each
 * tap that wasn't held back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { useFavorites } from './favorites.ts'
import type { Question } from './question.ts'

vi.mock('#kit/dialogs.ts', () => ({ toast() {} }))

/** Answers to what the page asks, in any order that the test wants. */
const asked: { type: string; data: { isFav: boolean }; reply(reply: unknown): Promise<void> }[] = []
beforeEach(() => {
  asked.length = 0
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(CloudSession, 'call').mockImplementation(
    ((_name: string, type: string, data: { isFav: boolean }) =>
      new Promise((resolve) => {
        // Answers the waiting call, then lets one timer pass, so the code that awaited the answer
        // has run before the test looks.
        const reply = (answer: unknown) => {
          resolve(answer)
          return new Promise<void>((settle) => setTimeout(settle))
        }
        asked.push({ type, data, reply })
      })) as never,
  )
})

const question = (id: string, isFavorite = false) => ({ id, isFavorite }) as Question

test('a star shows at once, also when the list of all comes late; a second tap waits, and a refusal takes it back', async () => {
  const favorites = useFavorites()
  const [kept, starred] = [question('law-1', true), question('law-2')]
  void favorites.toggle(kept)
  void favorites.toggle(kept)
  void favorites.toggle(starred)
  expect(asked.slice(1).map(({ data }) => data.isFav)).toEqual([false, true])
  const [list, removed, added] = asked
  // The late list still has law-1 as starred, but the tap has marked it already and wins; law-3 is
  // new and is taken over.
  await list!.reply({ records: [{ question_id: 'law-1' }, { question_id: 'law-3' }] })
  const stars = () => [kept, starred, question('law-3')].map(favorites.isFavorite)
  expect(stars()).toEqual([false, true, true])
  await removed!.reply({ code: 0 })
  // No answer counts as a refusal, so law-2 loses its star.
  await added!.reply(null)
  expect(stars()).toEqual([false, false, true])
  void favorites.toggle(kept)
  expect(asked.slice(3).map(({ data }) => data.isFav)).toEqual([true])
})
