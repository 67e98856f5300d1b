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
const asked = vi.hoisted(() => vi.fn(async () => 'overwrite'))
vi.mock('#kit/dialogs.ts', () => ({
  showModal: async () => true,
  openDialog: asked,
  toast() {},
  showLoading: () => () => {},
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

/**
 * Drawings are told as "4:9:17": the idea that was begun anew, what another phone has drawn of it last, and its newest
 * stroke, which is 0 on an empty panel.
 */
const partsOf = (drawn: string) => drawn.split(':') as [idea: string, elsewhere: string, stroke: string]
const ideaOf = (drawn: string) => partsOf(drawn)[0]

const OFTEN = [
  'draw',
  'draw',
  'save',
  'save',
  'undo',
  'undoAll',
  'redo',
  'example',
  'wipe',
  'leave',
  'powerCut',
  'phone',
]

/** Every third answer to a save is lost on the way. */
function openCloud() {
  const works = new Map<string, { drawn: string; lastSavedAt: number; addedBy: string; savedBy: string }>()
  const saved: string[] = []
  /** What another phone has drawn and nobody was asked about. */
  const lost: string[] = []
  const call = async (_name: string, action: string, sent: Record<string, string> & { lastSavedAt?: number }) => {
    if (action === 'getWorkById') {
      const { drawn, lastSavedAt } = works.get(sent.id!)!
      return { success: 0, data: { config: JsonCompressor.compress(drawn), lastSavedAt, title: '' } }
    }
    const { config = '', requestId: savedBy = '', lastSavedAt = Number.POSITIVE_INFINITY } = sent
    const added = [...works].find(([, { addedBy }]) => addedBy === savedBy)?.[0] ?? `w${works.size + 1}`
    const id = action === 'add' ? added : sent.id!
    const drawn = JsonCompressor.decompress(config)
    const before = works.get(id)
    if (before && before.lastSavedAt > lastSavedAt && before.savedBy !== savedBy)
      return { success: 1, data: { reasonCode: SAVED_ELSEWHERE } }
    if (before && !asked.mock.lastCall && partsOf(drawn)[1] !== partsOf(before.drawn)[1]) lost.push(before.drawn)
    asked.mockClear()
    const now = saved.push(drawn)
    works.set(id, { drawn, addedBy: before?.addedBy ?? savedBy, savedBy, lastSavedAt: now })
    return now % 3 === 0 ? null : { success: 0, data: { id, lastSavedAt: now } }
  }
  vi.spyOn(CloudSession, 'call').mockImplementation(call as never)
  return { works, saved, lost }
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
  steps = [{ drawn: opened?.text ?? `${newIdea()}:0:0`, drawing: keeper.drawing }]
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
  for (let seed = 1; seed <= 15; seed++) {
    for (const key of storage.keys()) storage.remove(key)
    windows.clear()
    const { works, saved, lost } = openCloud()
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
      draw() {
        const [idea, elsewhere] = partsOf(page.drawn())
        page.show(`${idea}:${elsewhere}:${next()}`)
      },
      undo: () => page.go(-1),
      undoAll: () => page.go(-9),
      redo: () => page.go(1),
      example: () => page.replace(`${next()}:0:1`),
      wipe: () => page.replace(`${next()}:0:0`),
      save: () => page.save(),
      phone() {
        const work = [...works.values()][random(works.size)]
        if (!work) return
        const lastSavedAt = saved.push(`${ideaOf(work.drawn)}:${next()}:1`)
        Object.assign(work, { drawn: saved.at(-1), savedBy: '', lastSavedAt })
      },
      async leave() {
        await page.keeper.close()
        page = await openPage(['', ...works.keys()][random(works.size + 1)]!, next)
      },
      async powerCut() {
        const { drawn, keeper } = page
        const drafts = storage.keys().map((key) => storage.get(key))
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
      expect(lost, diary.join(' ')).toEqual([])
      // Each is still what it was at its first save.
      expect(ideas.slice(0, known.length), diary.join(' ')).toEqual(known)
      known = ideas
    }
    await page.keeper.close()
  }
})
