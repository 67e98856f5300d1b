/*
 * Checks whose changes to opened works are found again and which of them are dropped. The tests
 * write drafts straight into storage under the keys that the code builds, then sign a user in,
 * since what is looked up and tidied depends on who that is.
 */
import { afterEach, expect, test } from 'vitest'
import { removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { ownPlace } from '#common/own-places.ts'
import { storage } from '#kit/storage.ts'
import { draftOfExercise, draftOfWork, dropOldDrafts, hasUnsavedChanges } from './opened-drafts.ts'

afterEach(() => {
  removeLogin()
  for (const key of storage.keys()) storage.remove(key)
})

const signIn = (_id: string) => writeLogin({ _id } as never)
const placeOf = (id: string, isRefWork = false) => draftOfWork('wiring', { id, isRefWork })

/** Changes of a saved work that this user has left on the device. */
function leave(id: string, owner: string, savedAt: number, place = placeOf(id)) {
  storage.set(ownPlace(place, owner), 'changed')
  // A draft is two entries, the text and its notes; the notes name the work and carry the time by
  // which the oldest are found.
  storage.set(`${ownPlace(place, owner)}:notes`, { workId: id, savedAt })
}

test('only whoever has changed a work hears of it, and not for a copy or a work of another kind', () => {
  leave('w1', 'Li', 1)
  leave('w2', 'Li', 1, placeOf('w2', true))
  const told = () => [hasUnsavedChanges('wiring', 'w1'), hasUnsavedChanges('wiring', 'w2')]
  signIn('Li')
  expect([...told(), hasUnsavedChanges('ladder', 'w1')]).toEqual([true, false, false])
  signIn('Wang')
  expect(told()).toEqual([false, false])
})

test('what was wired in an exercise is offered with that one, not with another of as many wires', () => {
  const place = draftOfExercise('L-S1 S1-H1')
  expect(draftOfExercise('L-S1 S1-H1')).toBe(place)
  // Both texts have ten characters, so the length in the key is the same and the fingerprint alone
  // tells them apart.
  expect(draftOfExercise('L-S2 S2-H1')).not.toBe(place)
})

test('of each pupil’s changed works the newest thirty stay, however old the others’ are', () => {
  signIn('Li')
  // Li's 31 drafts are saved at 2 to 32. One is too many, so w1 goes and w2 stays, while the
  // drafts of the others, saved at 1, are not counted with them.
  for (let at = 1; at <= 31; at++) leave(`w${at}`, 'Li', at + 1)
  leave('w1', 'Wang', 1)
  leave('w1', '', 1)
  dropOldDrafts()
  const left = ['Li', 'Wang', ''].map((owner) => storage.get(ownPlace(placeOf('w1'), owner)))
  expect([...left, storage.get(ownPlace(placeOf('w2'), 'Li'))]).toEqual([null, 'changed', 'changed', 'changed'])
})
