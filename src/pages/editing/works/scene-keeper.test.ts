/*
 * Checks when a keeper stores the scene of a panel as a draft, and when it must not. The panel
 * tells of changes with `scene.dirty` and answers `scene.snapshot.request` with its scene; some
 * tests pass a plain `ask` function to `WorkKeeper` instead. Time is faked, so a test makes
 * changes, moves the clock and compares the storage with what was drawn.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '#kit/storage.ts'
import { sceneLine as panelLine } from '#pages/editing/testing/opened-line.ts'
import { SceneKeeper } from './scene-keeper.ts'
import { WorkKeeper } from './work-keeper.ts'

const KEY = 'draft_work_1'

const keepers: WorkKeeper[] = []
/** Its page ends with the test. */
function opened<Keeper extends WorkKeeper>(keeper: Keeper): Keeper {
  keepers.push(keeper)
  return keeper
}

beforeEach(() => vi.useFakeTimers())
afterEach(async () => {
  // Keepers end and pending work runs out while the clock is still faked; storage is cleared last,
  // so that a late write cannot reach the next test. `splice` empties the list for it too.
  for (const keeper of keepers.splice(0)) keeper.end()
  await vi.advanceTimersByTimeAsync(0)
  vi.useRealTimers()
  for (const key of storage.keys()) storage.remove(key)
})

/** A panel whose scene is the number of its changes. */
async function panel(draftKey: string | null = KEY) {
  let changes = 0
  const view = await panelLine({
    'scene.snapshot.request': (request, { emit }) =>
      emit('scene.snapshot.result', { ...request, sceneJson: `scene ${changes}` }),
  })
  const keeper = opened(new SceneKeeper(view.line, draftKey))
  const change = () => {
    // Counted before it is told, so a snapshot asked for in answer to this news already contains
    // the change.
    changes += 1
    view.emit('scene.dirty', { dirty: true, reason: 'test' })
  }
  return { ...view, keeper, change }
}

test('in unbroken work the draft is never more than two seconds behind', async () => {
  const { change } = await panel()
  const kept: number[] = []
  for (let ms = 0; ms < 10_000; ms += 100) {
    change()
    await vi.advanceTimersByTimeAsync(100)
    // Cuts the number out of `scene 12`; until there is a draft it counts as 0.
    kept.push(Number(String(storage.get(KEY) ?? 'scene 0').slice(6)))
  }
  // After step `at` there have been `at + 1` changes, 100 ms apart, so fewer than 20 behind means
  // less than two seconds. A keeper that waited for a pause would never store here and end up 100
  // behind.
  const behind = kept.map((draft, at) => at + 1 - draft)
  expect(Math.max(...behind)).toBeLessThan(20)
})

test('a large work, which takes long to tell, leaves the phone its time for the hand', async () => {
  const ask = vi.fn(() => new Promise<string>((tell) => setTimeout(tell, 100, 'a factory')))
  const keeper = opened(new WorkKeeper({ ask, isOpen: () => true }, KEY))
  for (let ms = 0; ms < 10_000; ms += 100) {
    keeper.changed('test')
    await vi.advanceTimersByTimeAsync(100)
  }
  // Each answer takes 100 ms, so at most 24 of them cost 2.4 of the ten seconds.
  expect(ask.mock.calls.length).toBeLessThan(25)
})

test('what was drawn last is kept when the page goes, and nothing once the user gave the work up', async () => {
  const { change, keeper } = await panel()
  change()
  await vi.advanceTimersByTimeAsync(10)
  await keeper.flush()
  expect(storage.get(KEY)).toBe('scene 1')

  change()
  await vi.advanceTimersByTimeAsync(10)
  // The second change may still be waiting to be stored at this point; giving up the draft has to
  // cancel that as well.
  keeper.forgetDraft()
  keeper.end()
  // The view still tells of the last stroke while the page goes.
  change()
  await keeper.flush()
  await vi.advanceTimersByTimeAsync(5000)
  expect([storage.get(KEY), keeper.state.unsaved]).toEqual([null, false])
})

test('what the cloud has is no draft when the page is put aside; what is drawn after that is one', async () => {
  const { change, keeper } = await panel()
  change()
  await keeper.flush()
  change()
  await vi.advanceTimersByTimeAsync(10)
  keeper.forgetDraft()
  // Putting the page aside must not bring back the change from before `forgetDraft`, which counts
  // as saved.
  await keeper.flush()
  expect([storage.keys(), keeper.state.unsaved]).toEqual([[], false])
  change()
  await keeper.flush()
  // The panel's counter runs on, so the first change after the saving is the third in all.
  expect([storage.get(KEY), keeper.state.unsaved]).toEqual(['scene 3', true])
})

test('a work that was only opened is no unsaved one', async () => {
  const { emit, keeper } = await panel()
  // Loading a scene also sends this event, but with `dirty: false`, which must not count as a
  // change.
  emit('scene.dirty', { dirty: false, reason: 'scene.load' })
  await vi.advanceTimersByTimeAsync(3000)
  expect([storage.keys(), keeper.state.unsaved]).toEqual([[], false])
})

test('another drawing is known by the scene alone, whichever news of the view comes first', async () => {
  let shown: { sceneJson: string; drawing?: string } = { sceneJson: 'a lamp' }
  const { line } = await panelLine({
    'scene.snapshot.request': (request, { emit }) => emit('scene.snapshot.result', { ...request, ...shown }),
  })
  const keeper = opened(new SceneKeeper(line, KEY))
  keeper.identity.id = 'w1'
  // The view sends no `scene.dirty` here: the `drawing` given to `show` comes back with the
  // snapshot, and by that the keeper knows the new scene. It then drops the id, so that the motor
  // is not saved over w1.
  await keeper.replaceWork({ reason: 'test', show: (drawing) => (shown = { sceneJson: 'a motor', drawing }) })
  await vi.advanceTimersByTimeAsync(0)
  expect([keeper.identity.id, storage.get(KEY)]).toEqual(['', 'a motor'])
})

test('a view that answers with nothing costs no draft', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  let scene = 'a lamp'
  const { line, emit } = await panelLine({
    'scene.snapshot.request': (request, view) => view.emit('scene.snapshot.result', { ...request, sceneJson: scene }),
  })
  const keeper = opened(new SceneKeeper(line, KEY))
  // The loop assigns the outer `scene`, so the view answers with a lamp first and with nothing
  // after the second change.
  for (scene of ['a lamp', '']) {
    emit('scene.dirty', { dirty: true, reason: 'test' })
    await vi.advanceTimersByTimeAsync(3000)
  }
  expect([storage.get(KEY), keeper.sceneJson]).toEqual(['a lamp', 'a lamp'])
  // Drafts pass over an empty answer quietly, but a save must fail, or the user would think the
  // work was stored.
  await expect(keeper.snapshot('save')).rejects.toThrow('获取保存快照失败')
})

test('a change that the panel is still busy with when the page goes is kept too', async () => {
  const { line } = await panelLine({
    'scene.snapshot.request': (request, { emit }) => {
      // Nothing was told before `flush`, so it has to ask the view even when it knows of no
      // change; the news arrives in the middle of the answer.
      emit('scene.dirty', { dirty: true, reason: 'test' })
      emit('scene.snapshot.result', { ...request, sceneJson: 'dropped just now' })
    },
  })
  await opened(new SceneKeeper(line, KEY)).flush()
  expect(storage.get(KEY)).toBe('dropped just now')
})

test('a change that comes while the scene before it is on its way is kept as well', async () => {
  // Kept unanswered, so that the test chooses when each snapshot arrives.
  const answers: ((sceneJson: string) => void)[] = []
  const view = await panelLine({
    'scene.snapshot.request': (request, { emit }) =>
      answers.push((sceneJson) => emit('scene.snapshot.result', { ...request, sceneJson })),
  })
  opened(new SceneKeeper(view.line, KEY))
  const change = () => view.emit('scene.dirty', { dirty: true, reason: 'test' })
  change()
  await vi.advanceTimersByTimeAsync(1000)
  change()
  // This answer is older than the second change. Taking it as up to date would leave that change
  // unstored, so a second request must follow, which `answers[1]` relies on.
  answers[0]!('a lamp')
  await vi.advanceTimersByTimeAsync(1000)
  answers[1]!('two lamps')
  await vi.advanceTimersByTimeAsync(0)
  expect(storage.get(KEY)).toBe('two lamps')
})

test('a scene that the view could not tell is asked for again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const ask = vi.fn(async () => 'a starter').mockRejectedValueOnce(new Error('busy'))
  const keeper = opened(new WorkKeeper({ ask, isOpen: () => true }, KEY))
  keeper.changed('test')
  await vi.advanceTimersByTimeAsync(3000)
  expect([storage.get(KEY), ask.mock.calls.length]).toEqual(['a starter', 2])
})

test('a scene that could not be told when the page went to the background is kept a little later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const ask = vi.fn(async () => 'a starter').mockRejectedValueOnce(new Error('busy'))
  const keeper = opened(new WorkKeeper({ ask, isOpen: () => true }, KEY))
  keeper.changed('test')
  // The failure does not reject `flush`; the change stays pending and is stored once the clock
  // moves on.
  await keeper.flush()
  await vi.advanceTimersByTimeAsync(3000)
  expect(storage.get(KEY)).toBe('a starter')
})

test('a panel that could not open its scene writes over no draft', async () => {
  storage.set(KEY, 'older work')
  const { change, line, keeper } = await panel()
  // What such a panel shows is not the user's work, so its changes neither count as unsaved nor
  // replace the draft.
  line.state.loaded = false
  change()
  await vi.advanceTimersByTimeAsync(5000)
  expect([storage.keys(), storage.get(KEY), keeper.state.unsaved]).toEqual([[KEY], 'older work', false])
})

test('an unsaved work keeps its name for the cloud as long as its draft, and passes it to no other work', async () => {
  // Plays one opening of the page on the same draft key: it resumes or declines the draft left by
  // the one before, perhaps draws, and ends, giving the name it would save under.
  const drawnIn = async (openings: { resumes?: boolean; draws?: boolean }) => {
    const { keeper, change } = await panel()
    const draft = await keeper.readDraft()
    if (draft && openings.resumes) await keeper.resumeDraft(draft)
    else await keeper.declineDraft()
    if (openings.draws) change()
    await keeper.snapshot('save')
    const name = await keeper.nameForCloud()
    keeper.end()
    await vi.advanceTimersByTimeAsync(1)
    return name
  }
  const name = await drawnIn({ draws: true })
  expect(await drawnIn({ resumes: true, draws: true })).toBe(name)
  const another = await drawnIn({ draws: true })
  expect(another).not.toBe(name)
  // Resumed without a stroke, the work still has the name from the opening before, so the name
  // must lie on the device with the draft.
  expect(await drawnIn({ resumes: true })).toBe(another)

  const { keeper } = await panel()
  const saved = await keeper.nameForCloud()
  // Once the draft is given up, the same page needs a new name, or its next work would share the
  // last one's.
  keeper.forgetDraft()
  expect(await keeper.nameForCloud()).not.toBe(saved)
})

test('a panel without drafts still knows that it has changed', async () => {
  const { change, keeper } = await panel(null)
  change()
  await vi.advanceTimersByTimeAsync(1000)
  expect([keeper.state.unsaved, keeper.sceneJson, storage.keys()]).toEqual([true, 'scene 1', []])
})

test('a panel with nothing on it has no draft and nothing to lose; an emptied work of the cloud has', async () => {
  let scene = 'a lamp'
  const view = await panelLine({
    'scene.snapshot.request': (request, { emit }) => emit('scene.snapshot.result', { ...request, sceneJson: scene }),
  })
  const keeper = opened(new SceneKeeper(view.line, KEY, { isBlank: (text) => text === 'blank' }))
  const draw = async (drawn: string) => {
    scene = drawn
    view.emit('scene.dirty', { dirty: true, reason: 'test' })
    await vi.advanceTimersByTimeAsync(1000)
    return [storage.get(KEY), keeper.state.unsaved]
  }
  expect(await draw('a lamp')).toEqual(['a lamp', true])
  // The blank scene also removes the draft of the lamp, which would otherwise be offered again.
  expect(await draw('blank')).toEqual([null, false])
  // With an id the blank scene differs from what the cloud holds, so emptying it is a change worth
  // keeping.
  keeper.identity.id = 'saved'
  expect(await draw('blank')).toEqual(['blank', true])
})
