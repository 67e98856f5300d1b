import { expect, test, vi } from 'vitest'

test('where browsers lend no locks, two windows never hold the same', async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', globalThis)
  const openWindow = async () => {
    vi.resetModules()
    return (await import('./holds.ts')).hold
  }
  const [first, second, third] = [await openWindow(), await openWindow(), await openWindow()]
  const release = await first('a')
  expect([release !== null, await second('a'), (await second('b')) !== null]).toEqual([true, null, true])
  await release!()
  expect(await second('a')).not.toBe(null)
  // All tabs of a browser that starts anew ask at a time.
  for (const key of ['c', 'd', 'e', 'f', 'g', 'h']) {
    const held = await Promise.all([first(key), second(key), third(key)])
    expect(held.filter(Boolean)).toHaveLength(1)
  }
  vi.unstubAllGlobals()
})
