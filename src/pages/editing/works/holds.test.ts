import { expect, test, vi } from 'vitest'

test('where browsers lend no locks, two windows never hold the same', async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', globalThis)
  const openWindow = async () => {
    vi.resetModules()
    return (await import('./holds.ts')).hold
  }
  const [first, second] = [await openWindow(), await openWindow()]
  const release = await first('a')
  expect([release !== null, await second('a'), (await second('b')) !== null]).toEqual([true, null, true])
  await release!()
  expect(await second('a')).not.toBe(null)
  // Both tabs of a browser that starts anew ask at a time.
  for (const key of ['c', 'd', 'e']) {
    const held = await Promise.all([first(key), second(key)])
    expect(held.filter(Boolean)).toHaveLength(1)
  }
  vi.unstubAllGlobals()
})
