import { beforeEach, expect, test, vi } from 'vitest'
import { removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { uploadCloudFile } from '#common/cloud-files.ts'
import { CloudSession } from '#common/cloud-session.ts'
import { openDialog, toast } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { Refusal } from '#records/parse.ts'
import { SAVED_ELSEWHERE } from '#records/work.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { WorkKeeper } from './work-keeper.ts'
import { WorkSaver } from './work-saver.ts'

vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true, UserStore: { isSignedIn: () => true } }))
vi.mock('#common/cloud-files.ts', async (original) => ({ ...(await original<object>()), uploadCloudFile: vi.fn() }))
vi.mock('#kit/dialogs.ts', () => ({ openDialog: vi.fn(), toast: vi.fn(), showLoading: () => () => {} }))
vi.mock('#kit/device.ts', () => ({ isOnline: () => true }))
vi.mock('./thumbnail.ts', () => ({ drawThumbnails: async () => ({ imageUrl: new Blob([], { type: 'image/png' }) }) }))

const call = vi.spyOn(CloudSession, 'call') as unknown as ReturnType<typeof vi.fn>
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.mocked(uploadCloudFile).mockResolvedValue({ fileID: '', download_url: '', requestId: '' })
})

/** A work that was opened as it was saved at `lastSavedAt`. */
function openWork(
  ask: (title: string) => Promise<{ text: string; isPublish: boolean } | null>,
  draftKey: string | null = null,
) {
  const keeper = new WorkKeeper({ ask: async () => 'a starter', isOpen: () => true }, draftKey)
  Object.assign(keeper.identity, { id: 'w1', title: '自锁', lastSavedAt: 1 })
  keeper.state.unsaved = true
  const saver = new WorkSaver({
    kind: WORK_KINDS.wiring,
    keeper,
    ready: () => true,
    pack: (config) => ({ config, sprites: '', spriteCount: 1, sceneType: '1' }),
    thumbnail: async () => ({ dataUrl: 'data:image/png,' }),
    pageStands: () => true,
    ask,
    saved: () => {},
  })
  return { keeper, save: saver.save }
}

test('a second tap on save asks no second time; once the first is over the next one counts', async () => {
  const ask = vi.fn(async () => null)
  const { save } = openWork(ask)
  await Promise.all([save(), save()])
  expect(ask).toHaveBeenCalledTimes(1)
  await save()
  expect(ask).toHaveBeenCalledTimes(2)
})

test('why the cloud refuses a work is told, also when its picture was refused first', async () => {
  const { save } = openWork(async () => ({ text: '点动', isPublish: false }))
  const words = async (error: Error) => {
    vi.mocked(uploadCloudFile).mockRejectedValueOnce(error)
    await save()
    return vi.mocked(toast).mock.lastCall?.[0]
  }
  expect(await words(new Refusal('用户已被封禁', 'LOGIN_BLOCKED'))).toBe('用户已被封禁')
  expect(await words(new Error('timeout'))).toBe('上传电路缩略图失败, 请重试')
})

test('the title changes once the work is saved; until then the one that was typed is proposed', async () => {
  const ask = vi.fn(async () => ({ text: '点动', isPublish: false }))
  const { keeper, save } = openWork(ask)
  call.mockResolvedValueOnce(null)
  await save()
  expect(keeper.identity.title).toBe('自锁')
  call.mockResolvedValueOnce({ success: 0, data: { id: 'w1', lastSavedAt: 2 } })
  await save()
  expect(ask.mock.calls).toEqual([['自锁'], ['点动']])
  expect(keeper.identity).toMatchObject({ id: 'w1', title: '点动', lastSavedAt: 2 })
  // What the first try may have saved is known to be this page's own.
  const [first, second] = call.mock.calls.map(([, , work]) => work)
  expect([first.requestId, first.lastSavedAt]).toEqual([second.requestId, 1])
})

test('who has signed in in another window saves nobody else’s work', async () => {
  const signIn = (_id: string) => writeLogin({ _id } as never)
  signIn('Li')
  const ask = vi.fn(async () => null)
  const { save } = openWork(ask)
  signIn('Wang')
  await save()
  expect(ask).not.toHaveBeenCalled()
  signIn('Li')
  await save()
  expect(ask).toHaveBeenCalled()
  removeLogin()
})

const SAVED = { success: 0, data: { id: 'w2', lastSavedAt: 9 } }
const newer = { success: 1, data: { reasonCode: SAVED_ELSEWHERE } }
const gone = { success: 1, data: { reasonCode: 'WORK_NOT_FOUND' } }
type Sent = [action: string, id: string | undefined, lastSavedAt: number | undefined]
const refusals: [name: string, refusal: object, answer: string | null, then: Sent[], unsaved: boolean][] = [
  ['saved elsewhere, and kept apart', newer, 'separate', [['add', undefined, 0]], false],
  ['saved elsewhere, and replaced', newer, 'overwrite', [['update', 'w1', undefined]], false],
  ['saved elsewhere, and thought about', newer, null, [], true],
  ['deleted elsewhere', gone, null, [['add', undefined, 0]], false],
]
for (const [name, refusal, answer, then, unsaved] of refusals)
  test(`a work that was ${name}`, async () => {
    vi.mocked(openDialog).mockResolvedValueOnce(answer)
    call.mockReset().mockResolvedValueOnce(refusal).mockResolvedValueOnce(SAVED)
    const { keeper, save } = openWork(async () => ({ text: '自锁', isPublish: false }))
    await save()
    const sent = call.mock.calls.map(([, action, { id, lastSavedAt }]) => [action, id, lastSavedAt])
    expect(sent).toEqual([['update', 'w1', 1], ...then])
    expect([keeper.state.unsaved, keeper.identity.id]).toEqual([unsaved, unsaved ? 'w1' : 'w2'])
    // The cloud knows the refused work by its name: another work needs another.
    const names = call.mock.calls.map(([, , { requestId }]) => requestId)
    if (then[0]?.[0] === 'add') expect(names[1]).not.toBe(names[0])
  })

test('changes that were made before another phone has saved are not saved over that unasked', async () => {
  storage.set('draft', 'a starter')
  storage.set('draft:notes', { workId: 'w1', title: '自锁', lastSavedAt: 1, savedAt: 1 })
  call.mockReset().mockImplementation(async (_name, _action, { lastSavedAt = 9 }) => (lastSavedAt < 9 ? newer : SAVED))
  const { keeper, save } = openWork(async () => ({ text: '自锁', isPublish: false }), 'draft')
  keeper.identity.lastSavedAt = 9
  await keeper.resumeDraft((await keeper.readDraft())!)
  vi.mocked(openDialog).mockReset().mockResolvedValueOnce(null)
  await save()
  expect([vi.mocked(openDialog).mock.calls.length, call.mock.calls.length]).toEqual([1, 1])
  expect([keeper.state.unsaved, storage.get('draft')]).toEqual([true, 'a starter'])
  await keeper.end()
})
