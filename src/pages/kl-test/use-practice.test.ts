/*
 * Runs `usePractice` together with the real question list, progress and answer book, while page
 * events, dialogs and the cloud are replaced. `openList` opens a list as a page with the given
 * address would, and the tests then answer, move on and switch accounts. What they compare is the
 * cloud's `book` and the places kept on the device.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { sendAnswers } from '#common/answer-book.ts'
import { CloudSession } from '#common/cloud-session.ts'
import { goBack } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import { readProgress, saveProgress } from './progress.ts'
import { usePractice } from './use-practice.ts'

let query: Record<string, string>
/** The app is in the foreground again, with the page that was opened last. */
let comeBack: () => unknown
vi.mock('#kit/pages.ts', () => ({
  usePage: () => ({ query }),
  // Runs at once, so `usePractice` starts loading while it is being called.
  onPageLoad: (listener: () => unknown) => listener(),
  onPageShow(listener: () => unknown) {
    comeBack = listener
  },
  onPageHide() {},
  onPageUnload() {},
  goBack: vi.fn(),
}))
vi.mock('#common/user.ts', () => ({ requireSignInToStay: () => true }))
vi.mock('#kit/dialogs.ts', () => ({ showModal: async () => true, toast() {}, showLoading: () => () => {} }))

/** Which questions are in the book of wrong answers, as the cloud knows it. */
const book = new Set<string>()
let isReached = true
async function answerCall(_name: string, type: string, { id, isError }: { id: string; isError?: boolean }) {
  // Null is what a call without a network gives; answers noted then have to wait for a later
  // `sendAnswers`.
  if (!isReached) return null
  if (type === 'addErrorQuestion') book.add(id)
  if (type === 'removeErrorQuestion') book.delete(id)
  if (type !== 'getQuestionList') return { code: 0 }
  const ids = isError ? [...book] : ['law-1', 'law-2', 'law-3']
  // Type 2 makes each question a judgment whose right answer is true, so `answer(false)` is the
  // wrong one throughout.
  const records = ids.map((_id, at) => ({ _id, type: 2, answer: '正确', sort: at + 1 }))
  // An empty `next` means nothing more to load, so the third question is the end of the list.
  return { records, total: ids.length, next: '' }
}

beforeEach(() => {
  for (const key of storage.keys()) storage.remove(key)
  writeLogin({ _id: 'Li' } as never)
  vi.spyOn(CloudSession, 'call').mockImplementation(answerCall as never)
  vi.spyOn(console, 'warn').mockReturnValue()
  book.clear()
  isReached = true
})

async function openList(address: Record<string, string>) {
  query = { mode: 'practice', ...address }
  const practice = usePractice()
  // The question stays undefined until the list has been loaded.
  await vi.waitFor(() => expect(practice.question.value).toBeDefined(), { interval: 1 })
  return practice
}

test('wrong answers get into the book and leave it there alone; the first answer counts, also without a network', async () => {
  book.add('law-2')
  const practice = await openList({})
  isReached = false
  practice.answer(false)
  await practice.next()
  // Right, but outside the book's own list, so law-2 stays in the book.
  practice.answer(true)
  await practice.next()
  practice.answer(true)
  // The second tap is ignored; otherwise law-3 would get into the book as well.
  practice.answer(false)
  isReached = true

  const wrong = await openList({ isError: 'true' })
  // Opening the wrong answers sends what is waiting first, which is how law-1 gets in behind
  // law-2.
  expect(wrong.list.questions.map(({ id }) => id)).toEqual(['law-2', 'law-1'])
  // Wrong again, so nothing is noted and law-2 stays; the right answer to law-1 then takes that
  // one out.
  wrong.answer(false)
  await wrong.next()
  wrong.answer(true)
  await vi.waitFor(() => expect([...book]).toEqual(['law-2']))
})

test('a list of the bank goes on where its pupil stopped, and anew for whoever was through; another pupil begins it', async () => {
  const practice = await openList({ category_id: 'law' })
  await practice.next()
  const place = async () => (await openList({ category_id: 'law' })).question.value?.sort
  expect(await place()).toBe(2)
  writeLogin({ _id: 'Wang' } as never)
  expect(await place()).toBe(1)
  writeLogin({ _id: 'Li' } as never)
  // A list of one's own has no place, and takes none.
  book.add('law-1')
  await openList({ isError: 'true' })
  const again = await openList({ category_id: 'law' })
  await again.next()
  // The list reopened at 2 and moved to 3, which is the last question but not answered yet, so it
  // goes on there. Answering it marks the list as gone through, and the next opening begins at 1.
  expect(await place()).toBe(3)
  again.answer(true)
  expect(await place()).toBe(1)
})

test('answers and places stay with whoever opened the list; it closes for somebody else who comes to see it', async () => {
  saveProgress('all', 2)
  const practice = await openList({ category_id: 'law' })
  removeLogin()
  // Nobody is signed in now, and that alone doesn't close the list.
  comeBack()
  practice.answer(false)
  await practice.next()
  writeLogin({ _id: 'Wang' } as never)
  practice.answer(false)
  await practice.next()
  practice.answer(true)
  await sendAnswers()
  // Read as the second account: sending its answers brings nothing into the book, and it has no
  // places, though it was signed in for the last answers.
  expect([book.size, readProgress()]).toEqual([0, {}])
  expect(goBack).not.toHaveBeenCalled()
  comeBack()
  expect(goBack).toHaveBeenCalledOnce()

  writeLogin({ _id: 'Li' } as never)
  await sendAnswers()
  expect([...book]).toEqual(['law-1', 'law-2'])
  // The place in all, saved before law was opened, survives beside the new one.
  expect(readProgress()).toMatchObject({ all: { sortNo: 2 }, law: { sortNo: 3, isThrough: true } })
})
