/*
 * Checks that a key has one holder at a time, with several windows played in one process. The
 * first two tests take the locks away, so the windows ask each other over a real BroadcastChannel
 * while real time passes; the last has locks that refuse.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => void vi.unstubAllGlobals())

test('where browsers lend no locks, two windows never hold the same', async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', globalThis)
  const openWindow = async () => {
    // The map of holds and the channel belong to the module, so a fresh import acts as another
    // window.
    vi.resetModules()
    return (await import('./holds.ts')).hold
  }
  const [first, second, third] = [await openWindow(), await openWindow(), await openWindow()]
  const release = await first('a')
  expect([release !== null, await second('a'), (await second('b')) !== null]).toEqual([true, null, true])
  await release!()
  expect(await second('a')).not.toBe(null)
  const drafts = Array.from({ length: 12 }, (_, at) => `draft ${at}`)
  await Promise.all(drafts.map(first))
  expect((await Promise.all(drafts.map(second))).filter(Boolean)).toEqual([])
  // All tabs of a browser that starts anew ask at a time.
  const holders = ['c', 'd', 'e', 'f', 'g', 'h'].map(async (key) => {
    // Whichever window hears of a lower number than its own gives up, so one of the three is left.
    const held = await Promise.all([first(key), second(key), third(key)])
    return held.filter(Boolean).length
  })
  expect(await Promise.all(holders)).toEqual([1, 1, 1, 1, 1, 1])
})

test('a window that slept while the answer came still reads it before it takes what another one has', async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', globalThis)
  vi.resetModules()
  const { hold } = await import('./holds.ts')
  const other = new BroadcastChannel('voltrune-holds')
  const answerAndSleep = (key: string) => {
    other.postMessage([key, 0, Date.now()])
    // Longer than the 200 ms that `hold` waits: its timer is due before the answer has been read,
    // and the further turn it takes lets the holder's 0 still win.
    const asleepUntil = Date.now() + 300
    while (Date.now() < asleepUntil);
  }
  // So the timers come first when it wakes.
  other.onmessage = ({ data: [key] }) => void setImmediate(answerAndSleep, key)
  expect(await hold('asleep')).toBe(null)
  other.close()
})

test('where the browser refuses its locks, the work opens all the same', async () => {
  const request = () => Promise.reject(new DOMException('', 'SecurityError'))
  vi.stubGlobal('navigator', { locks: { request } })
  const { hold } = await import('./holds.ts')
  expect(await hold('a')).not.toBe(null)
})
