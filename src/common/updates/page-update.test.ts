/*
 * Checks what the offer of a newer page promises about open work, with the server's page and the
 * document stubbed.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { showModal } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { offerNewerPage } from './page-update.ts'

// Declining ends the offer before any download, so no service worker is needed.
vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(async () => false) }))
afterAll(() => vi.unstubAllGlobals())

test('a new version promises to keep what is open only where the device has all of it', async () => {
  vi.stubGlobal('fetch', async () => new Response('<script src="/assets/start-2.js"></script>'))
  vi.stubGlobal('document', { querySelector: () => null })
  vi.stubGlobal('window', {})
  for (const key of ['draft', 'exam']) storage.set(key, 'text')
  await offerNewerPage()
  // One entry that isn't kept, 'exam', is enough to change the words.
  vi.spyOn(storage, 'isKept').mockImplementation(async (key) => key !== 'exam')
  await offerNewerPage()
  const words = vi.mocked(showModal).mock.calls.map(([{ content }]) => content?.includes('会保留'))
  expect(words).toEqual([true, false])
})
