import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { stubLocks } from '#pages/editing/testing/locks.ts'
import { DraftShelf, dropOldest } from './draft-shelf.ts'
import { NEW_WORK } from './work-identity.ts'

beforeEach(() => {
  let now = 0
  vi.spyOn(Date, 'now').mockImplementation(() => ++now)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  for (const key of storage.keys()) storage.remove(key)
})

const notes = { identity: NEW_WORK, requestId: null }

/** Opens a panel, declines every draft, draws this and leaves it; gives what was offered. */
async function drawAnew(text: string, owner = '') {
  const shelf = new DraftShelf('panel', owner)
  const asked = new Set<string>()
  const offered: (string | undefined)[] = []
  for (let place = await shelf.newest(asked); place; place = await shelf.newest(asked)) {
    offered.push(place.read()?.text)
    asked.add(place.key)
    place.decline()
  }
  const place = await shelf.free()
  await place.write(text, notes, 'idle')
  place.release()
  return offered
}

test('a draft that is declined is offered once more, whatever is drawn meanwhile, and then goes', async () => {
  expect(await drawAnew('idea 1')).toEqual([])
  expect(await drawAnew('idea 2')).toEqual(['idea 1'])
  expect(await drawAnew('idea 3')).toEqual(['idea 2', 'idea 1'])
  expect(await drawAnew('idea 4')).toEqual(['idea 3', 'idea 2'])
})

test('six pupils on one tablet each find their own draft; what names nobody is for whoever comes next', async () => {
  const pupils = ['Li', 'Wang', 'Zhang', 'Liu', 'Chen', 'Yang']
  await drawAnew('a guest’s')
  expect(await drawAnew('by Li', 'Li')).toEqual(['a guest’s'])
  for (const pupil of pupils.slice(1)) await drawAnew(`by ${pupil}`, pupil)
  for (const pupil of pupils) {
    const place = await new DraftShelf('panel', pupil).newest(new Set())
    expect(place?.read()?.text).toBe(`by ${pupil}`)
    place?.release()
  }
})

test('a draft moves to the account that goes on with it, unless the device is full', async () => {
  await drawAnew('a guest’s')
  const shelf = new DraftShelf('panel', 'Li')
  const place = (await shelf.newest(new Set()))!
  const known = { identity: { ...NEW_WORK, id: 'w1', title: '机床' }, requestId: 'r1' }
  await place.write('a guest’s', known, 'idle')
  const full = vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  expect((await shelf.adopt(place)).read()?.text).toBe('a guest’s')
  expect(storage.get('panel')).toBe('a guest’s')
  full.mockRestore()
  expect((await shelf.adopt(place)).read()).toMatchObject({ text: 'a guest’s', ...known })
  expect(storage.get('panel')).toBe(null)
  expect((await new DraftShelf('panel', '').free()).key).toBe('panel')
})

test('windows that are open at a time hold a place each, and give it back when they close', async () => {
  stubLocks()
  const shelf = new DraftShelf('panel', '')
  const places = [await shelf.free(), await shelf.free(), await shelf.free()]
  for (const [at, place] of places.entries()) await place.write(`idea ${at + 1}`, notes, 'idle')
  expect(['panel', 'panel_2', 'panel_3'].map((key) => storage.get(key))).toEqual(['idea 1', 'idea 2', 'idea 3'])
  expect(await shelf.newest(new Set())).toBe(null)
  places[1]!.release()
  await Promise.resolve()
  expect((await shelf.newest(new Set()))?.read()?.text).toBe('idea 2')
  expect(await shelf.newest(new Set())).toBe(null)
})

test('a work is not offered the changes of one whose name begins like its own', async () => {
  const place = await new DraftShelf('work:1', '').free()
  await place.write('idea', { ...notes, identity: { ...NEW_WORK, id: '1' } }, 'idle')
  place.release()
  storage.set('work:12', 'another idea')
  storage.set('work:12:notes', { workId: '12', savedAt: 99 })
  const shelf = new DraftShelf('work:1', '')
  expect([shelf.hasChangesOf('1'), shelf.hasChangesOf('12')]).toEqual([true, false])
  expect((await shelf.newest(new Set()))?.read()?.text).toBe('idea')
})

test('where too many drafts lie the oldest go, and nothing else', async () => {
  for (const at of [1, 2, 3]) {
    const place = await new DraftShelf(`work:${at}`, '').free()
    await place.write('idea', notes, 'idle')
    place.release()
  }
  storage.set('panel', 'a lamp')
  dropOldest('work:', 2)
  expect(storage.keys().sort()).toEqual(['panel', 'work:2', 'work:2:notes', 'work:3', 'work:3:notes'])
})
