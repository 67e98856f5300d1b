import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { ownPlace } from '#common/own-places.ts'
import { storage } from '#kit/storage.ts'
import { stubLocks } from '#pages/editing/testing/locks.ts'
import type { DraftForm } from './draft-shelf.ts'
import { isStillHeld } from './holds.ts'
import { draftOfWork, hasUnsavedChanges } from './opened-drafts.ts'
import { WorkKeeper } from './work-keeper.ts'

const SOON = 1100

beforeEach(() => vi.useFakeTimers())
afterEach(async () => {
  for (const keeper of keepers.splice(0)) keeper.end()
  await vi.advanceTimersByTimeAsync(0)
  vi.useRealTimers()
  for (const key of storage.keys()) storage.remove(key)
})

const keepers: WorkKeeper[] = []

/** A page that holds a text. Its steps back and forth tell which drawing shows, as those of the editors do. */
function openPage(draftKey = 'mine', text = '') {
  const keeper = new WorkKeeper(
    { ask: async () => text, isOpen: () => true, isBlank: (drawn) => drawn === '-' },
    draftKey,
  )
  keepers.push(keeper)
  return {
    keeper,
    /** The hand has just drawn it. */
    draw(drawn: string) {
      text = drawn
      keeper.changed('test')
    },
    async show(drawn: string, drawing = keeper.drawing) {
      text = drawn
      keeper.changed('test', drawing)
      await vi.advanceTimersByTimeAsync(SOON)
    },
    replace: (drawn: string, dismisses = false) =>
      keeper.replaceWork({
        reason: 'test',
        dismisses,
        show: (drawing) => {
          text = drawn
          keeper.changed('test', drawing)
        },
      }),
    async close() {
      keeper.end()
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}
const stored = (...names: string[]) => names.map((name) => storage.get(name))

test('a window that slept while another one went on with its draft leaves that alone', async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', globalThis)
  const { keeper, show } = openPage()
  await show('a lamp')
  const other = new BroadcastChannel('voltrune-holds')
  other.postMessage(['mine', 0.5, Date.now() - 5000])
  storage.set('mine', 'two lamps')
  await expect.poll(() => isStillHeld('mine')).toBe(false)
  keeper.forgetDraft()
  await vi.advanceTimersByTimeAsync(0)
  expect(stored('mine')).toEqual(['two lamps'])
  // One place is enough, however much is stored at a time.
  void keeper.nameForCloud()
  void keeper.nameForCloud()
  await show('a motor')
  expect(stored('mine', 'mine_2', 'mine_3')).toEqual(['two lamps', 'a motor', null])
  keeper.forgetDraft()
  await vi.advanceTimersByTimeAsync(0)
  expect(stored('mine', 'mine_2')).toEqual(['two lamps', null])
  other.close()
  vi.unstubAllGlobals()
})

test('a step back brings back the work that an example has replaced, with its name and its draft; a step forth the example', async () => {
  const { keeper, show, replace } = openPage()
  Object.assign(keeper.identity, { id: 'w1', title: '机床' })
  await show('machine')
  const name = await keeper.nameForCloud()
  await replace('example')
  const example = keeper.drawing
  expect([{ ...keeper.identity }, stored('mine', 'mine_2')]).toEqual([
    { id: '', isRefWork: false, title: '' },
    ['machine', 'example'],
  ])
  await show('example, changed')
  expect(await keeper.nameForCloud()).not.toBe(name)

  await show('machine', '')
  expect([keeper.identity.id, keeper.identity.title, await keeper.nameForCloud()]).toEqual(['w1', '机床', name])
  await show('machine, changed')
  expect(stored('mine', 'mine_2')).toEqual(['machine, changed', 'example, changed'])

  await show('example, changed', example)
  expect([keeper.identity.id, ...stored('mine', 'mine_2')]).toEqual(['', 'machine, changed', 'example, changed'])
})

test('the bar shows at once whose drawing a step has brought', async () => {
  const { keeper, show, replace } = openPage('mine', 'machine')
  const bar = computed(() => [keeper.identity.title, keeper.state.unsaved])
  keeper.identity.title = '机床'
  expect(bar.value).toEqual(['机床', false])
  await replace('example')
  const example = keeper.drawing
  keeper.identity.title = '点动'
  expect(bar.value).toEqual(['点动', true])
  keeper.changed('test', '')
  expect(bar.value).toEqual(['机床', false])
  await show('example', example)
  expect(bar.value).toEqual(['点动', true])
})

/** As the device has kept them since the app's first versions. */
const olderNotes: [name: string, notes: object | null, identity: object, requestId?: string][] = [
  ['a text alone', null, { id: '', isRefWork: false, title: '' }],
  [
    'new work that a save has named',
    { title: '机床', requestId: 'r1', isWayBack: false, hasChanges: true, savedAt: 1 },
    { id: '', isRefWork: false, title: '机床' },
    'r1',
  ],
  [
    'changes of a saved work',
    { title: '机床', workId: 'w1', requestId: null, savedAt: 1 },
    { id: 'w1', isRefWork: false, title: '机床' },
  ],
  [
    'changes of a copy, with all that is known',
    {
      title: '机床',
      workId: 'w1',
      isRefWork: true,
      typedTitle: '车床',
      lastSavedAt: 5,
      requestId: 'r1',
      savedAt: 1,
      isDeclined: true,
    },
    { id: 'w1', isRefWork: true, title: '机床', typedTitle: '车床', lastSavedAt: 5 },
    'r1',
  ],
]
for (const [name, notes, identity, requestId] of olderNotes)
  test(`a draft from before is gone on with as what it was, and older windows can read it again: ${name}`, async () => {
    storage.set('mine', 'machine')
    if (notes) storage.set('mine:notes', notes)
    const { keeper, show } = openPage()
    await keeper.resumeDraft((await keeper.readDraft())!)
    expect(keeper.identity).toMatchObject(identity)
    if (requestId) expect(await keeper.nameForCloud()).toBe(requestId)
    await show('machine, changed')
    const { id: workId, ...known } = identity as { id: string }
    expect(storage.get('mine:notes')).toMatchObject({ ...known, workId, ...(requestId && { requestId }) })
  })

for (const [name, isRefWork] of [
  ['the user’s own work', false],
  ['a copy of another’s', true],
] as const)
  test(`what was begun in the place of ${name} is offered with new work too; the changes of that one are not`, async () => {
    const opened = openPage('work:w1')
    Object.assign(opened.keeper.identity, { id: 'w1', isRefWork })
    await opened.show('machine, changed')
    await opened.replace('lamp')
    await opened.show('lamp, changed')
    await opened.close()
    const { keeper } = openPage()
    const found = await keeper.readDraft('work:')
    expect(found?.text).toBe('lamp, changed')
    await keeper.resumeDraft(found!)
    await vi.advanceTimersByTimeAsync(0)
    expect(stored('mine', 'work:w1', 'work:w1_2')).toEqual(['lamp, changed', 'machine, changed', null])
    expect(await openPage().keeper.readDraft('work:')).toBe(null)
    // Gone on with, the opened one is still what it was.
    const again = openPage('work:w1').keeper
    await again.resumeDraft((await again.readDraft())!)
    expect(again.identity).toMatchObject({ id: 'w1', isRefWork })
  })

test('a saved work has unsaved changes when it was changed itself, not when something new was begun in its place', async () => {
  const { keeper, show, replace } = openPage(draftOfWork('wiring', { id: 'w1', isRefWork: false }), 'machine')
  Object.assign(keeper.identity, { id: 'w1' })
  await replace('lamp')
  const lamp = keeper.drawing
  await show('lamp, changed')
  expect(hasUnsavedChanges('wiring', 'w1')).toBe(false)
  await show('machine', '')
  await show('machine, changed')
  await show('lamp, changed', lamp)
  expect(hasUnsavedChanges('wiring', 'w1')).toBe(true)
})

test('a saved work that a step back brings back is as saved as it was', async () => {
  const { keeper, show, replace } = openPage()
  Object.assign(keeper.identity, { id: 'w1' })
  await keeper.snapshot('initial-load').catch(() => {})
  await show('machine')
  keeper.forgetDraft()
  await replace('example')
  expect(keeper.state.unsaved).toBe(true)
  await show('machine', '')
  // Nor is anybody asked about an example that was only looked at.
  expect([keeper.state.unsaved, ...stored('mine', 'mine_2')]).toEqual([false, null, null])
})

test('what was wiped away comes back after a crash, not after a page that was left; examples only looked at never do', async () => {
  const wiped = openPage()
  await wiped.show('machine')
  await wiped.replace('-', true)
  await vi.advanceTimersByTimeAsync(SOON)
  expect([wiped.keeper.state.unsaved, ...stored('mine')]).toEqual([false, 'machine'])
  await wiped.close()
  expect(stored('mine')).toEqual([null])

  const regretted = openPage()
  await regretted.show('machine')
  await regretted.replace('-', true)
  await regretted.show('machine', '')
  await regretted.close()
  expect(stored('mine')).toEqual(['machine'])
  storage.remove('mine')

  const looking = openPage()
  await looking.show('machine')
  for (const example of ['one', 'two', 'three']) await looking.replace(example)
  await looking.close()
  const drafts = storage.keys().filter((key) => !key.endsWith(':notes'))
  expect(drafts.map((key) => storage.get(key))).toEqual(['machine', 'three'])
})

test('a draft that was gone on with is a new one: declining it is the first time again, and it stays the same work', async () => {
  const { keeper, show } = openPage()
  keeper.identity.id = 'w1'
  await show('machine')
  for (const [isWanted, isLeft] of [
    [false, true],
    [true, true],
    [false, true],
    [false, false],
  ]) {
    for (const keeper of keepers.splice(0)) keeper.end()
    await vi.advanceTimersByTimeAsync(0)
    const { keeper } = openPage()
    const draft = await keeper.readDraft()
    await (isWanted ? keeper.resumeDraft(draft!) : keeper.declineDraft())
    expect([draft?.identity.id, ...stored('mine')]).toEqual(['w1', isLeft ? 'machine' : null])
  }
})

test('whoever wants none of their drafts is asked about each once, and draws beside them', async () => {
  stubLocks()
  for (const drawn of ['machine', 'lamp']) await openPage().show(drawn)
  for (const keeper of keepers.splice(0)) await keeper.end()
  const { keeper, show } = openPage()
  const offered: (string | undefined)[] = []
  for (const _ of ['machine', 'lamp']) {
    offered.push((await keeper.readDraft())?.text)
    await keeper.declineDraft()
  }
  await show('motor')
  expect(offered.sort()).toEqual(['lamp', 'machine'])
  expect(stored('mine', 'mine_2', 'mine_3')).toEqual(['machine', 'lamp', 'motor'])
  vi.unstubAllGlobals()
})

test('a draft that was gone on with outlives a look at an example, and a power cut meanwhile', async () => {
  const first = openPage()
  await first.show('machine')
  await first.close()
  const { keeper, replace } = openPage('mine', 'machine')
  await keeper.resumeDraft((await keeper.readDraft())!)
  keeper.state.unsaved = true
  await replace('example')
  expect(stored('mine')).toEqual(['machine'])
})

test('whoever wipes a panel where nothing is to wipe keeps what they draw on it then', async () => {
  const { keeper, show, close } = openPage('mine', '-')
  await keeper.replaceWork({ reason: 'test', dismisses: true, show: () => {} })
  await show('machine')
  await close()
  expect(stored('mine')).toEqual(['machine'])
})

test('a page that has gone stores nothing over what the next one has made of its draft, also in the middle of a save', async () => {
  const left = openPage()
  await left.show('machine')
  await left.close()
  const { keeper, show } = openPage()
  await keeper.resumeDraft((await keeper.readDraft())!)
  await show('machine, changed')
  await left.keeper.nameForCloud()
  expect(stored('mine')).toEqual(['machine, changed'])
})

test('whoever takes over a work gets its draft with the last stroke; what is saved has none to give', async () => {
  const { keeper, show, draw } = openPage()
  await show('machine')
  draw('machine, changed')
  expect([await keeper.draftToHandOver(), ...stored('mine')]).toEqual(['mine', 'machine, changed'])
  keeper.forgetDraft()
  expect(await keeper.draftToHandOver()).toBe(undefined)
})

test('a page may be taken away as soon as its last stroke is said to be kept', async () => {
  const { keeper, draw } = openPage()
  const { set } = storage
  const kept = new Set<string>()
  vi.spyOn(storage, 'set').mockImplementation(async (key, value) => {
    await set(key, value)
    await new Promise((resolve) => setTimeout(resolve, 1000))
    kept.add(key)
  })
  draw('machine')
  const flushed = keeper.flush().then(() => [...kept])
  await vi.advanceTimersByTimeAsync(1400)
  expect(await flushed).toContain('mine')
  vi.restoreAllMocks()
})

test('what a page shows before its work is there is not taken for that work', async () => {
  const keeper = new WorkKeeper({ ask: async () => 'empty', isOpen: () => false }, 'mine')
  keepers.push(keeper)
  await keeper.flush()
  keeper.changed('test')
  await vi.advanceTimersByTimeAsync(SOON)
  expect([keeper.text, keeper.state.unsaved, ...stored('mine')]).toEqual(['', false, null])
})

test('a draft tells whether the hand has rested or the page went', async () => {
  const form: DraftForm = { pack: (text, reason) => `${reason}: ${text}`, unpack: String }
  let text = 'machine'
  const keeper = new WorkKeeper({ ask: async () => text, isOpen: () => true }, 'mine', form)
  keepers.push(keeper)
  keeper.changed('test')
  await vi.advanceTimersByTimeAsync(SOON)
  expect(stored('mine')).toEqual(['idle: machine'])
  text = 'machine, changed'
  keeper.changed('test')
  await keeper.flush()
  expect(stored('mine')).toEqual(['page-hide: machine, changed'])
})

test('where a draft can’t be opened after all, the page opens what it was to open', async () => {
  const { show, keeper, close } = openPage()
  await show('machine')
  const name = await keeper.nameForCloud()
  await close()
  const page = openPage()
  const copy = { id: 'w1', isRefWork: true, title: '机床' }
  Object.assign(page.keeper.identity, copy)
  await page.keeper.resumeDraft((await page.keeper.readDraft())!)
  expect(page.keeper.identity.id).toBe('')
  await page.keeper.readDraft()
  await page.keeper.declineDraft()
  expect(page.keeper.identity).toMatchObject(copy)
  expect(await page.keeper.nameForCloud()).not.toBe(name)
})

test('what the device had no room for is stored with the next change, also when that changes nothing', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { show } = openPage()
  const { set } = storage
  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  await show('machine')
  vi.mocked(storage.set).mockImplementation(set)
  await show('machine')
  expect(stored('mine')).toEqual(['machine'])
  vi.restoreAllMocks()
})

test('what the device refuses is tried again by itself, ever more seldom, until the cloud has the work', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { show, keeper } = openPage()
  const { set } = storage
  const refused = vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  await show('machine')
  await vi.advanceTimersByTimeAsync(3_600_000)
  const tries = refused.mock.calls.filter(([key]) => key === 'mine').length
  expect(tries).toBeGreaterThan(50)
  expect(tries).toBeLessThan(70)
  // It can be saved in the cloud all the same.
  expect(await keeper.nameForCloud()).toBeTruthy()
  refused.mockImplementation(set)
  await vi.advanceTimersByTimeAsync(70_000)
  expect(stored('mine')).toEqual(['machine'])

  // Whoever draws on needn't wait as long for the next try.
  refused.mockRejectedValue(new Error('full'))
  await show('machine, changed')
  await vi.advanceTimersByTimeAsync(3_600_000)
  await show('machine, changed again')
  refused.mockImplementation(set)
  await vi.advanceTimersByTimeAsync(4000)
  expect(stored('mine')).toEqual(['machine, changed again'])

  // The refusal comes when nobody wants the draft any more.
  refused.mockImplementation(() => new Promise((_, refuse) => setTimeout(refuse, 3000, new Error('full'))))
  await show('machine, changed')
  keeper.forgetDraft()
  refused.mockImplementation(set)
  await vi.advanceTimersByTimeAsync(70_000)
  expect(stored('mine')).toEqual([null])
  vi.restoreAllMocks()
})

test('whoever comes back at once is offered what the closing page still stores; a device that never answers holds nobody up', async () => {
  const { set } = storage
  let answer = () => {}
  const silence = new Promise<void>((resolve) => {
    answer = resolve
  })
  vi.spyOn(storage, 'set').mockImplementation(async (...stored) => {
    await set(...stored)
    await silence
  })
  const first = openPage()
  await first.show('machine')
  void first.keeper.close()
  const second = openPage('mine', 'machine')
  const draft = second.keeper.readDraft()
  await vi.advanceTimersByTimeAsync(4000)
  expect(await draft).toMatchObject({ text: 'machine' })

  // The draft's way to its new owner comes to no end.
  writeLogin({ _id: 'Li' } as never)
  second.keeper.isStillTheirs()
  void second.keeper.close()
  const opened = vi.fn()
  void openPage().keeper.readDraft().then(opened)
  await vi.advanceTimersByTimeAsync(4000)
  expect(opened).toHaveBeenCalled()
  answer()
  removeLogin()
  vi.restoreAllMocks()
})

test('a page belongs to whoever opened it, and a guest’s to whoever signs in over it', async () => {
  const signIn = (_id: string) => writeLogin({ _id } as never)
  const { keeper, show, replace } = openPage()
  await show('machine')
  await replace('example')
  await show('example, changed')
  signIn('Li')
  expect(keeper.isStillTheirs()).toBe(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(stored('mine', 'mine_2', ownPlace('mine', 'Li'), ownPlace('mine_2', 'Li'))).toEqual([
    ...[null, null],
    ...['example, changed', 'machine'],
  ])
  // Another device has signed Li out, who goes on.
  removeLogin()
  expect(keeper.isStillTheirs()).toBe(true)
  await show('example, changed again')
  signIn('Wang')
  expect(keeper.isStillTheirs()).toBe(false)
  await keeper.flush()
  expect(stored('mine', ownPlace('mine', 'Wang'), ownPlace('mine', 'Li'))).toEqual([
    ...[null, null],
    'example, changed again',
  ])
  // What only begins now is no less Li's.
  await replace('lamp')
  expect(stored('mine', ownPlace('mine', 'Wang'), ownPlace('mine_3', 'Li'))).toEqual([null, null, 'lamp'])
  removeLogin()
})
