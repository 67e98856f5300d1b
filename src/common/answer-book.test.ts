import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { writeLogin } from './accounts/login-record.ts'
import { noteAnswer, sendAnswers } from './answer-book.ts'

const cloud = { isReached: false, knowsSession: true, books: new Map<string, string[]>() }
let user = ''
vi.mock('./cloud-session.ts', async (original) => ({
  ...(await original<typeof import('./cloud-session.ts')>()),
  CloudSession: {
    async call(_name: string, type: string, { id }: { id: string }) {
      if (!cloud.isReached) return null
      if (!cloud.knowsSession) return { success: 1, data: { reasonCode: 'NOT_SIGNED_IN' } }
      const others = (cloud.books.get(user) ?? []).filter((known) => known !== id)
      cloud.books.set(user, type === 'addErrorQuestion' ? [...others, id] : others)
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
  Object.assign(cloud, { isReached: false, knowsSession: true, books: new Map([['ann', ['old']]]) })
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
