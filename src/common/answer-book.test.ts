import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { writeLogin } from './accounts/login-record.ts'
import { noteAnswer, sendAnswers } from './answer-book.ts'

const cloud = {
  isReached: false,
  knowsSession: true,
  isWell: true,
  books: new Map<string, string[]>(),
  meanwhile: () => {},
}
let user = ''
vi.mock('./cloud-session.ts', async (original) => ({
  ...(await original<typeof import('./cloud-session.ts')>()),
  CloudSession: {
    async call(_name: string, type: string, { id }: { id: string }) {
      if (!cloud.isReached) return null
      if (!cloud.isWell) return { code: 'SERVER_ERROR' }
      if (!cloud.knowsSession) return { success: 1, data: { reasonCode: 'NOT_SIGNED_IN' } }
      const others = (cloud.books.get(user) ?? []).filter((known) => known !== id)
      cloud.books.set(user, type === 'addErrorQuestion' ? [...others, id] : others)
      await cloud.meanwhile()
      return { code: 0 }
    },
  },
}))

function signIn(_id: string) {
  user = _id
  writeLogin({ _id, sessionToken: _id } as Parameters<typeof writeLogin>[0])
}

beforeEach(() => {
  for (const key of storage.keys()) storage.remove(key)
  Object.assign(cloud, { isReached: false, knowsSession: true, isWell: true, meanwhile: () => {} })
  cloud.books = new Map([['ann', ['old']]])
})

test('answers given without a network reach the book of whoever gave them, the last one of each question', async () => {
  signIn('ann')
  noteAnswer('law-1', true)
  noteAnswer('law-2', true)
  noteAnswer('law-2', false)
  noteAnswer('old', false)
  await sendAnswers()
  signIn('ben')
  noteAnswer('fire-1', true)
  Object.assign(cloud, { isReached: true, knowsSession: false })
  await sendAnswers()
  cloud.knowsSession = true
  await sendAnswers()
  signIn('ann')
  await sendAnswers()
  expect(Object.fromEntries(cloud.books)).toEqual({ ann: ['law-1'], ben: ['fire-1'] })
})

test('whoever signs in while answers are on their way gets none of them; those that are left go to their owner', async () => {
  signIn('ann')
  noteAnswer('law-1', true)
  noteAnswer('law-2', true)
  cloud.isReached = true
  cloud.meanwhile = () => signIn('ben')
  await sendAnswers()
  cloud.meanwhile = () => {}
  await sendAnswers()
  signIn('ann')
  await sendAnswers()
  expect(Object.fromEntries(cloud.books)).toEqual({ ann: ['old', 'law-1', 'law-2'] })
})

test('what is answered anew while it is on its way counts, and a cloud in trouble loses nothing', async () => {
  signIn('ann')
  noteAnswer('law-1', true)
  noteAnswer('law-2', true)
  Object.assign(cloud, { isReached: true, isWell: false })
  await sendAnswers()
  cloud.isWell = true
  cloud.meanwhile = () => {
    cloud.meanwhile = () => {}
    noteAnswer('law-1', false)
  }
  await sendAnswers()
  await sendAnswers()
  expect(cloud.books.get('ann')).toEqual(['old', 'law-2'])
})
