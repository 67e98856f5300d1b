import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { storage } from '#kit/storage.ts'
import { stubLocks } from '#pages/editing/testing/locks.ts'
import { SAVED_ELSEWHERE } from '#records/work.ts'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { begunWork, changedWork, savedWork } from './first-work.ts'
import { draftOfWork } from './opened-drafts.ts'
import { WorkKeeper } from './work-keeper.ts'
import { WorkSaver } from './work-saver.ts'

vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true, UserStore: { isSignedIn: () => true } }))
vi.mock('#common/cloud-files.ts', async (original) => ({
  ...(await original<object>()),
  uploadCloudFile: async () => {},
}))
vi.mock('#kit/dialogs.ts', () => ({
  ...{ showModal: async () => true, openDialog: async () => 'overwrite' },
  ...{ toast() {}, showLoading: () => () => {} },
}))
vi.mock('#kit/device.ts', () => ({ isOnline: () => true }))
vi.mock('./thumbnail.ts', () => ({ drawThumbnails: async () => ({ imageUrl: new Blob([], { type: 'image/png' }) }) }))

const { wiring } = WORK_KINDS
let windows: Map<string, LockMode>
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  windows = stubLocks()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  for (const key of storage.keys()) storage.remove(key)
})

/** Drawings are told as "4:17": the idea that was begun anew, and its newest stroke, which is 0 on an empty panel. */
const ideaOf = (drawn: string) => drawn.split(':')[0]!

const OFTEN = ['draw', 'draw', 'save', 'save', 'undo', 'undoAll', 'redo', 'example', 'wipe', 'leave', 'powerCut']

/** Every third answer to a save is lost on the way. */
function openCloud() {
  const works = new Map<string, { drawn: string; lastSavedAt: number; requestId: string }>()
  let saves = 0
  const call = async (_name: string, action: string, sent: Record<string, string> & { lastSavedAt?: number }) => {
    if (action === 'getWorkById') {
      const { drawn, lastSavedAt } = works.get(sent.id!)!
      return { success: 0, data: { config: JsonCompressor.compress(drawn), lastSavedAt, title: '' } }
    }
    const { config = '', requestId = '', lastSavedAt = Number.POSITIVE_INFINITY } = sent
    const sameTry = [...works].find(([, work]) => work.requestId === requestId)?.[0]
    const id = sameTry ?? (action === 'add' ? `w${works.size + 1}` : sent.id!)
    if (!sameTry && (works.get(id)?.lastSavedAt ?? 0) > lastSavedAt)
      return { success: 1, data: { reasonCode: SAVED_ELSEWHERE } }
    works.set(id, { drawn: JsonCompressor.decompress(config), requestId, lastSavedAt: Date.now() })
    saves += 1
    return saves % 3 === 0 ? null : { success: 0, data: { id, lastSavedAt: Date.now() } }
  }
  vi.spyOn(CloudSession, 'call').mockImplementation(call as never)
  return works
}

/** An editor's page with its steps back and forth, at a blank panel or a saved work. */
async function openPage(id: string, newIdea: () => string) {
  let steps: { drawn: string; drawing: string }[] = []
  let at = 0
  const keeper = new WorkKeeper(
    { ask: async () => steps[at]!.drawn, isOpen: () => steps.length > 0, isBlank: (drawn) => drawn.endsWith(':0') },
    id ? draftOfWork('wiring', { id, isRefWork: false }) : 'draft_work_1',
  )
  keeper.identity.id = id
  const opened = id
    ? ((await changedWork(keeper, wiring)) ?? (await savedWork(wiring, keeper)))
    : await begunWork('wiring', keeper, async () => true)
  steps = [{ drawn: opened?.text ?? `${newIdea()}:0`, drawing: keeper.drawing }]
  keeper.state.unsaved = opened?.restored ?? false
  const { save } = new WorkSaver({
    kind: wiring,
    keeper,
    ready: () => true,
    pack: (config) => ({ config, sprites: '', spriteCount: 1, sceneType: '1' }),
    thumbnail: async () => ({ dataUrl: 'data:image/png,' }),
    pageStands: () => true,
    ask: async () => ({ text: '作品', isPublish: false }),
    saved() {},
  })
  const show = (drawn: string, drawing = steps[at]!.drawing) => {
    steps = [...steps.slice(0, at + 1), { drawn, drawing }]
    at += 1
    keeper.changed('test', drawing)
  }
  return {
    keeper,
    save,
    show,
    drawn: () => steps[at]!.drawn,
    go(by: number) {
      at = Math.min(Math.max(at + by, 0), steps.length - 1)
      keeper.changed('test', steps[at]!.drawing)
    },
    replace: (drawn: string) =>
      keeper.replaceWork({ reason: 'test', dismisses: drawn.endsWith(':0'), show: (drawing) => show(drawn, drawing) }),
  }
}

test('whatever is drawn, replaced, undone, saved and reopened: each idea is one work in the cloud, and none is lost', async () => {
  for (let seed = 1; seed <= 30; seed++) {
    for (const key of storage.keys()) storage.remove(key)
    windows.clear()
    const works = openCloud()
    let state = seed
    const random = (below: number) => {
      state = (state * 48271) % 0x7fffffff
      return state % below
    }
    let count = 0
    const next = () => {
      count += 1
      return String(count)
    }
    let page = await openPage('', next)
    const diary: string[] = []
    let known: string[] = []
    const whims: Record<string, () => unknown> = {
      draw: () => page.show(`${ideaOf(page.drawn())}:${next()}`),
      undo: () => page.go(-1),
      undoAll: () => page.go(-9),
      redo: () => page.go(1),
      example: () => page.replace(`${next()}:1`),
      wipe: () => page.replace(`${next()}:0`),
      save: () => page.save(),
      async leave() {
        await page.keeper.close()
        page = await openPage(['', ...works.keys()][random(works.size + 1)]!, next)
      },
      async powerCut() {
        const { drawn, keeper } = page
        const drafts = storage.keys().map((key) => storage.get(key))
        const saved = [...works.values()].map((work) => work.drawn)
        if (!drawn().endsWith(':0') && (keeper.state.unsaved || keeper.identity.id))
          expect(keeper.state.unsaved ? drafts : saved, diary.join(' ')).toContain(drawn())
        vi.clearAllTimers()
        windows.clear()
        page = await openPage(['', ...works.keys()][random(works.size + 1)]!, next)
      },
    }
    for (let step = 0; step < 40; step++) {
      const name = OFTEN[random(OFTEN.length)]!
      diary.push(name)
      await whims[name]!()
      await vi.advanceTimersByTimeAsync(1100)
      const ideas = [...works.values()].map(({ drawn }) => ideaOf(drawn))
      expect([...new Set(ideas)], diary.join(' ')).toEqual(ideas)
      // Each is still what it was at its first save.
      expect(ideas.slice(0, known.length), diary.join(' ')).toEqual(known)
      known = ideas
    }
    await page.keeper.close()
  }
})
