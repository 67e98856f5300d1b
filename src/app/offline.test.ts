import { afterEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { keepDrafts } from './offline.ts'

afterEach(() => vi.unstubAllGlobals())

test('every browser is asked to keep what is stored; where that asks the user, not before there is a draft', () => {
  const persist = vi.fn()
  const startIn = (userAgent: string) => {
    vi.stubGlobal('navigator', { userAgent, storage: { persist } })
    keepDrafts()
    return persist.mock.calls.length
  }
  expect(startIn('Mozilla/5.0 (Linux; Android 13) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0')).toBe(1)
  const firefox = 'Mozilla/5.0 (Android 13; Mobile; rv:120.0) Gecko/120.0 Firefox/120.0'
  expect(startIn(firefox)).toBe(1)
  storage.set('own:Li:draft_work_1', 'a starter')
  expect(startIn(firefox)).toBe(2)
})
