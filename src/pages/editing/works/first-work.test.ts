import { afterEach, expect, test, vi } from 'vitest'
import { showModal } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { changedWork } from './first-work.ts'
import { WorkKeeper } from './work-keeper.ts'

vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(async () => true) }))

afterEach(() => {
  for (const key of storage.keys()) storage.remove(key)
})

/** `base`: when the drawing was saved that the changes were made to. The work was saved last at 9. */
const drafts: [name: string, base: number | undefined, isSavedSince: boolean][] = [
  ['of the newest drawing', 9, false],
  ['of an older one', 5, true],
  ['of a drawing that nobody knows', undefined, false],
]
for (const [name, lastSavedAt, isSavedSince] of drafts)
  test(`unsaved changes are always offered, and told apart from what another window has saved: ${name}`, async () => {
    storage.set(WORK_KINDS.wiring.handoffKey, { id: 'w1', config: 'saved', lastSavedAt: 9 })
    storage.set('draft', 'changed')
    storage.set('draft:notes', { workId: 'w1', savedAt: 7, lastSavedAt })
    const keeper = new WorkKeeper({ ask: async () => '', isOpen: () => true }, 'draft')
    Object.assign(keeper.identity, { id: 'w1' })
    expect((await changedWork(keeper, WORK_KINDS.wiring))?.text).toBe('changed')
    expect(vi.mocked(showModal).mock.lastCall?.[0].content?.includes('保存过')).toBe(isSavedSince)
    keeper.end()
  })
