import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { stubLocks } from '#pages/editing/testing/locks.ts'
import { DraftShelf } from './draft-shelf.ts'

beforeEach(() => {
  let now = 0
  vi.spyOn(Date, 'now').mockImplementation(() => ++now)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  for (const key of storage.keys()) storage.remove(key)
})

const notes = { title: '', workId: '', requestId: null }

/** Refuses every draft, then draws: as somebody who only ever wants a blank panel. */
async function drawAnew(text: string) {
  const shelf = new DraftShelf('panel')
  const offered: string[] = []
  for (let draft = await shelf.newest(); draft; draft = await shelf.newest()) {
    offered.push(draft.text)
    shelf.refuse()
  }
  await shelf.write(text, notes)
  shelf.release()
  return offered
}

test('new work is written over the draft that was refused last, and no other', async () => {
  const windows = ['idea 1', 'idea 2'].map((text) => ({ text, shelf: new DraftShelf('panel') }))
  for (const { text, shelf } of windows) {
    await shelf.begin()
    await shelf.write(text, notes)
  }
  for (const { shelf } of windows) shelf.release()
  expect(await drawAnew('idea 3')).toEqual(['idea 2', 'idea 1'])
  expect(await drawAnew('idea 4')).toEqual(['idea 3', 'idea 2'])
})

test('windows that are open at a time hold a place each, and give it back when they close', async () => {
  const held = stubLocks()
  const windows = [1, 2, 3].map(() => new DraftShelf('panel'))
  for (const [at, shelf] of windows.entries()) {
    expect(await shelf.newest()).toBe(null)
    await shelf.write(`idea ${at + 1}`, notes)
  }
  expect([held.size, ['panel', 'panel_2', 'panel_3'].map((key) => storage.get(key))]).toEqual([
    3,
    ['idea 1', 'idea 2', 'idea 3'],
  ])
  windows[1]!.release()
  await Promise.resolve()
  const next = new DraftShelf('panel')
  expect((await next.newest())?.text).toBe('idea 2')
  next.refuse()
  expect(await next.newest()).toBe(null)
})
