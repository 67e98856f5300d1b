import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { DraftShelf } from './draft-shelf.ts'

beforeEach(() => {
  let now = 0
  vi.spyOn(Date, 'now').mockImplementation(() => ++now)
})
afterEach(() => {
  vi.restoreAllMocks()
  for (const key of storage.keys()) storage.remove(key)
})

const notes = { title: '', workId: '', requestId: null, hasChanges: true }

/** Refuses every draft, then draws: as somebody who only ever wants a blank panel. */
async function drawAnew(text: string, isWayBack = false) {
  const shelf = new DraftShelf('panel')
  const offered: string[] = []
  for (let draft = await shelf.newest(); draft; draft = await shelf.newest()) {
    offered.push(draft.text)
    shelf.refuse()
  }
  await shelf.write(text, { ...notes, isWayBack })
  shelf.release()
  return offered
}

test('new work is written over a refused draft, never over the only way back to a saved one', async () => {
  await drawAnew('saved 1', true)
  await drawAnew('idea 1')
  await drawAnew('saved 2', true)
  expect(await drawAnew('idea 2')).toEqual(['saved 2', 'saved 1'])
  expect(await drawAnew('idea 3')).toEqual(['idea 2', 'saved 2', 'saved 1'])
  expect(await drawAnew('idea 4')).toEqual(['idea 3', 'saved 2', 'saved 1'])
})

test('with every place taken, the oldest saved work gives way', async () => {
  for (const number of [1, 2, 3, 4, 5, 6]) await drawAnew(`saved ${number}`, true)
  expect(await drawAnew('')).toEqual(['saved 6', 'saved 5', 'saved 4', 'saved 3', 'saved 2'])
})
