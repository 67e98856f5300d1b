/*
 * Checks how places in the question lists travel between the device's storage and the cloud, with
 * the cloud session replaced by an in-memory map. The tests save places, mostly run
 * `syncProgress`, and compare both sides. `cloud.refuses` makes a write fail, and
 * `cloud.meanwhile` runs code between a request and its answer, which is where races are staged.
 * Each test starts from empty storage, with ann signed in and the cloud holding law at 7.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { writeLogin } from '#common/accounts/login-record.ts'
import { storage } from '#kit/storage.ts'
import { placeToGoOn, readProgress, saveProgress, syncProgress } from './progress.ts'

/** The cloud's own record of each list, and what happens while it is being written. */
const cloud = { places: new Map<string, number>(), refuses: false, meanwhile: () => {} }
// Vitest lifts this above the imports, so the factory may touch `cloud` only inside `call`, which
// runs after `cloud` has been set up.
vi.mock('#common/cloud-session.ts', () => ({
  succeeded: (reply: unknown) => reply !== null,
  resultMessageOr: (_reply: unknown, text: string) => text,
  CloudSession: {
    async call(_name: string, type: string, data: { category_id: string; question_sort_no: number }) {
      // Taken before the hook runs: a write under way still lands in the map of the account that
      // sent it, even if the hook swaps `cloud.places`.
      const { places } = cloud
      if (type === 'getProgress') {
        // Copied before the hook too, so the answer is as old as the request and knows nothing of
        // places saved meanwhile.
        const records = [...places].map(([category_id, question_sort_no]) => ({ category_id, question_sort_no }))
        await cloud.meanwhile()
        return { records }
      }
      await cloud.meanwhile()
      if (cloud.refuses) return null
      places.set(data.category_id, data.question_sort_no)
      return { code: 0 }
    },
  },
}))

const signIn = (_id: string) => writeLogin({ _id, sessionToken: _id } as Parameters<typeof writeLogin>[0])
const places = () => Object.fromEntries(Object.entries(readProgress()).map(([list, { sortNo }]) => [list, sortNo]))

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const key of storage.keys()) storage.remove(key)
  Object.assign(cloud, { places: new Map([['law', 7]]), refuses: false, meanwhile: () => {} })
  signIn('ann')
})

test('positions go up, those of other devices come down', async () => {
  saveProgress('all', 12)
  await syncProgress()
  expect([places(), Object.fromEntries(cloud.places)]).toEqual(Array(2).fill({ all: 12, law: 7 }))
})

test('what the cloud lacks is never replaced by what it has', async () => {
  saveProgress('law', 30)
  cloud.refuses = true
  // The refused write leaves law unsynced, so the sync stops before it asks for records and the
  // cloud's 7 cannot replace 30.
  await syncProgress()
  expect(places()).toEqual({ law: 30 })
  cloud.refuses = false
  await syncProgress()
  expect(cloud.places.get('law')).toBe(30)
})

test('the quiz goes on while positions are on their way, up or down', async () => {
  const goOnMeanwhile = (place: number) => {
    cloud.meanwhile = () => {
      // Disarms itself first, so that a sync with several calls saves only once.
      cloud.meanwhile = () => {}
      saveProgress('law', place)
    }
  }
  saveProgress('law', 8)
  goOnMeanwhile(9)
  await syncProgress()
  // 8 was sent, but the entry holds 9 by the time the answer comes, so it stays unsynced and the
  // next sync sends it.
  expect(places()).toEqual({ law: 9 })
  await syncProgress()
  expect(cloud.places.get('law')).toBe(9)
  // All is sent: this one only asks.
  goOnMeanwhile(10)
  await syncProgress()
  expect(places()).toEqual({ law: 10 })
  await syncProgress()
  expect(cloud.places.get('law')).toBe(10)
})

test('whoever signs in while positions are on their way is neither told nor given those of the one before', async () => {
  // The first round switches accounts during a write, the second, with nothing to send, during the
  // fetch.
  for (const sent of [['all', 'law'], []]) {
    signIn('ann')
    cloud.places = new Map([['law', 7]])
    for (const list of sent) saveProgress(list, 12)
    cloud.meanwhile = () => {
      cloud.meanwhile = () => {}
      signIn('ben')
      cloud.places = new Map()
    }
    await syncProgress()
    expect([places(), cloud.places.size]).toEqual([{}, 0])
    signIn('ann')
    // Sends what the switch cut off, so that the second round starts with everything synced.
    await syncProgress()
  }
})

test('the next account on the device starts with its own', async () => {
  saveProgress('all', 12)
  signIn('ben')
  cloud.places.clear()
  await syncProgress()
  expect([places(), cloud.places.size]).toEqual([{}, 0])
})

test('a list that was gone through begins anew and keeps its progress; another device takes its last place for that', async () => {
  saveProgress('law', 21)
  expect(placeToGoOn('law', 22)).toBe(21)
  saveProgress('law', 22)
  expect(placeToGoOn('law', 22)).toBe(22)
  saveProgress('law', 22, true)
  await syncProgress()
  expect([placeToGoOn('law'), places().law]).toEqual([1, 22])
  storage.remove('own:ann:KL_TEST_PROGRESS')
  await syncProgress()
  // The cloud doesn't tell whether a list was gone through, so the length decides: 22 of 23 goes
  // on at 22, 22 of 22 begins at 1.
  expect([placeToGoOn('law', 23), placeToGoOn('law', 22)]).toEqual([22, 1])
})

test('whoever shares the tablet neither sees nor writes over a place that was not sent yet', async () => {
  cloud.refuses = true
  saveProgress('all', 12)
  signIn('ben')
  expect(places()).toEqual({})
  saveProgress('all', 3)
  signIn('ann')
  cloud.refuses = false
  await syncProgress()
  expect(cloud.places.get('all')).toBe(12)
})

test('positions from before accounts had places of their own are their owner’s alone', () => {
  saveProgress('all', 12)
  // Moves the entry to the shared key, which is read only when the account has no place of its own
  // and counts only for the owner noted in it.
  storage.set('KL_TEST_PROGRESS', storage.get('own:ann:KL_TEST_PROGRESS'))
  storage.remove('own:ann:KL_TEST_PROGRESS')
  expect(places()).toEqual({ all: 12 })
  signIn('ben')
  expect(places()).toEqual({})
})
