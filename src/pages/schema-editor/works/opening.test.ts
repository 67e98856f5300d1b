/*
 * Checks which scene `firstScene` picks when several sources compete: a hand-over in storage, the
 * cloud, an unfinished draft and the built-in sample. A test first puts its hand-over under
 * `schematicHandoffKey`, then calls `opensWith`, which stores a draft, fakes the cloud and runs
 * `readOpening` and `firstScene` as one. The last test leaves that path and checks only how
 * `draftForm` packs and unpacks.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { JsonCompressor } from '#common/json-compressor.ts'
import { SampleSchemaScene } from '#content/scenes/schematic-sample.ts'
import * as dialogs from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { sceneLine } from '#pages/editing/testing/opened-line.ts'
import { SceneKeeper } from '#pages/editing/works/scene-keeper.ts'
import { schematicHandoffKey } from '#records/hand-overs.ts'
import { DRAFT_KEY, draftForm } from './draft-form.ts'
import { firstScene, readOpening } from './opening.ts'

/**
 * The name tells which source won; the `symbols` array is needed for `holdsScene` to accept the
 * text.
 */
const scene = (name: string) => JSON.stringify({ name, symbols: [] })

// Storage outlives a test, so a hand-over not removed here would open in the next one.
afterEach(() => {
  vi.restoreAllMocks()
  for (const key of storage.keys()) storage.remove(key)
})

/** What the page opens with while there is an unfinished drawing on the device; empty when it opens with nothing. */
async function opensWith(query: Record<string, string>, inCloud: Record<string, unknown> = {}) {
  // A draft lies there in every run, so each expected text also shows that it did not win over a
  // work with an id.
  const draft = draftForm.pack(scene('draft'), 'idle')
  storage.set(DRAFT_KEY, draft)
  const asked = vi.spyOn(CloudSession, 'call') as unknown as ReturnType<typeof vi.fn>
  asked.mockImplementation(async (name: string) => {
    const data = inCloud[name]
    // `exerciseV2` answers with the bare record or null, other functions with an envelope, where
    // code 1 stands for a failed call.
    return name === 'exerciseV2' ? (data ?? null) : data ? { code: 0, data } : { code: 1 }
  })
  const { line } = await sceneLine({})
  const opening = readOpening(query)
  const keeper = new SceneKeeper(line, null)
  Object.assign(keeper.identity, opening.identity)
  // A rejected opening becomes an empty text, which no `scene(...)` equals.
  const text = await firstScene(opening, keeper).then(
    (work) => work.text,
    () => '',
  )
  expect(storage.get(DRAFT_KEY)).toBe(draft)
  return { text, asked: asked.mock.calls.map(([name]) => name) }
}

test('a work that was left for the editor opens without a question', async () => {
  storage.set(schematicHandoffKey, { id: 'w1', config: scene('left') })
  expect(await opensWith({ id: 'w1' })).toEqual({ text: scene('left'), asked: [] })
})

// In turn: nothing left, a work with another id, and the right id with JSON cut short, which
// `forgetUnreadableHandoff` removes before anything reads it.
for (const left of [null, { id: 'w2', config: scene('other') }, { id: 'w1', config: '{"symbols"' }])
  test(`the cloud is asked where the work was not left, or can't be read: ${JSON.stringify(left)}`, async () => {
    if (left) storage.set(schematicHandoffKey, left)
    const inCloud = { schemWorks: { config: JsonCompressor.compress(scene('saved')) } }
    expect((await opensWith({ id: 'w1' }, inCloud)).text).toBe(scene('saved'))
  })

test('what another account has left on the device is shown to nobody else', async () => {
  storage.set(schematicHandoffKey, { id: 'w1', config: scene('left'), lastSavedAt: 1, owner: 'Li' })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The cloud has nothing here and the dialog is declined, so the sample is all that remains.
  vi.spyOn(dialogs, 'showModal').mockResolvedValue(false)
  expect((await opensWith({ id: 'w1' })).text).toBe(SampleSchemaScene)
})

/**
 * Its `lastSavedAt` of 2 is later than the 1 of the hand-over below, which makes the cloud's
 * drawing the newer one.
 */
const inCloud = { schemWorks: { config: JsonCompressor.compress(scene('newer')), title: '电动机', lastSavedAt: 2 } }
const openings: [name: string, isRefWork: string, inCloud: object, opened: string][] = [
  ['of an own work the newest drawing opens, which another device may have saved', '', inCloud, 'newer'],
  ['without an answer of the cloud it is the one that was left', '', {}, 'left'],
  ['a copy begins with what its maker has seen', '1', inCloud, 'left'],
]
for (const [name, isRefWork, inCloud, opened] of openings)
  test(name, async () => {
    storage.set(schematicHandoffKey, { id: 'w1', config: scene('left'), lastSavedAt: 1 })
    expect((await opensWith({ id: 'w1', isRefWork }, { ...inCloud })).text).toBe(scene(opened))
  })

test('an exercise comes from where exercises lie; without it nothing else is shown', async () => {
  // The mode is in capitals because `readOpening` compares it in lower case.
  const study = { id: 'e1', sceneType: '4', editorMode: 'STUDY' }
  const exerciseV2 = { schemaConfig: JsonCompressor.compress(scene('exercise')) }
  expect((await opensWith(study, { exerciseV2 })).text).toBe(scene('exercise'))
  expect((await opensWith(study)).text).toBe('')
})

test('a draft is a record of its own; what others have left in its place is none', () => {
  const packed = String(draftForm.pack(scene('a'), 'page-hide'))
  expect(JSON.parse(packed)).toMatchObject({ version: 1, page: 'schema-editor', schemaVersion: 1, reason: 'page-hide' })
  expect(draftForm.unpack(packed)).toBe(scene('a'))
  expect(draftForm.unpack(JSON.parse(packed))).toBe(scene('a'))
  // None of these may throw: the cut-off `{` fails to parse, and the last has the right version as
  // a string, which the strict comparison refuses.
  const foreign = [
    null,
    '',
    '{',
    packed.replace('schema-editor', 'plc-editor'),
    packed.replace('"version":1', '"version":"1"'),
  ]
  for (const stored of foreign) expect(draftForm.unpack(stored)).toBe(null)
})
