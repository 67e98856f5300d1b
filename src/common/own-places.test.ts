/*
 * Plays several people on one device in turn: a guest, Li, Wang and another guest. What each one
 * finds under the same name depends on who is signed in at that moment.
 */
import { afterEach, expect, test } from 'vitest'
import { storage } from '#kit/storage.ts'
import { removeLogin, writeLogin } from './accounts/login-record.ts'
import { claimPlace, ownPlace } from './own-places.ts'

afterEach(() => {
  for (const key of storage.keys()) storage.remove(key)
})

const signIn = (_id: string) => writeLogin({ _id } as never)

test('each account finds its own, and takes over what a guest has left only where it has nothing', () => {
  const found = () => storage.get(ownPlace('exam'))
  storage.set(ownPlace('exam'), 'the guest’s')
  signIn('Li')
  expect(found()).toBe(null)
  claimPlace('exam')
  expect(found()).toBe('the guest’s')
  signIn('Wang')
  claimPlace('exam')
  // Li's claim has already emptied the guest's place, so nothing is left for Wang.
  expect(found()).toBe(null)
  storage.set(ownPlace('exam'), 'Wang’s')
  removeLogin()
  storage.set(ownPlace('exam'), 'another guest’s')
  signIn('Wang')
  claimPlace('exam')
  expect([found(), storage.get(ownPlace('exam', 'Li'))]).toEqual(['Wang’s', 'the guest’s'])
})
