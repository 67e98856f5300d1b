import { afterEach, expect, test, vi } from 'vitest'
import * as dialogs from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import { panelLine } from '#pages/editor/testing/panel.ts'
import type { SceneLoad } from '#view/wiring/commands.ts'
import { OpenWork } from './open-work.ts'

const READY = { runtime: '', platform: '', canvasCount: 1, renderer: '' }
const STATS = { symbolCount: 0, lineCount: 0, pinCount: 0, rawCount: 0 }
const settled = () => new Promise((resolve) => setTimeout(resolve))

afterEach(() => {
  vi.restoreAllMocks()
  for (const key of storage.keys()) storage.remove(key)
})

/** A panel that shows any scene but one called "broken"; gives the scenes that it was asked to show. */
async function openPanel(query: Record<string, string>) {
  const loads: SceneLoad[] = []
  let shown = ''
  const panel = await panelLine({
    'scene.load': (load, { emit }) => {
      loads.push(load)
      const ok = load.sceneJson !== 'broken'
      if (ok) shown = load.sceneJson
      emit('scene.loaded', { requestId: load.requestId, ok, message: ok ? undefined : '打不开', ...STATS })
    },
    'scene.snapshot.request': (request, { emit }) => emit('scene.snapshot.result', { ...request, sceneJson: shown }),
  })
  const work = new OpenWork(panel.line, query)
  const start = async () => {
    panel.emit('runtime.ready', READY)
    await settled()
  }
  await start()
  return { ...panel, work, loads, start, draw: (scene: string) => (shown = scene) }
}

test('a blank panel opens as it is; one that has to start anew shows what it last showed', async () => {
  const { loads, start, draw, work } = await openPanel({})
  expect(loads[0]).toMatchObject({ fitView: false, resetHistory: true })
  expect(JSON.parse(loads[0]!.sceneJson).children).toHaveLength(3)
  draw('a starter')
  await work.keeper.snapshot('test')
  await start()
  expect(loads.map(({ sceneJson }) => sceneJson).slice(1)).toEqual(['a starter'])
})

test('a draft that does not open stays untouched, and the user can choose again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const ask = vi.spyOn(dialogs, 'showModal').mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  storage.set('draft_work_2', 'broken')
  const { work, emit, loads } = await openPanel({ sceneType: '2' })
  expect(work.state).toMatchObject({ phase: 'failed', message: '打不开' })
  emit('scene.dirty', { dirty: true, reason: 'test' })
  await settled()
  expect([storage.get('draft_work_2'), work.unsaved]).toEqual(['broken', false])

  await work.open()
  expect([ask.mock.calls.length, work.state.phase]).toEqual([2, 'open'])
  expect(JSON.parse(loads[1]!.sceneJson).children).toHaveLength(5)
})

test('two windows keep their drafts apart, and both come back, the newest first', async () => {
  let now = 0
  vi.spyOn(Date, 'now').mockImplementation(() => ++now)
  const held = new Set<string>()
  const request = async (name: string, _: LockOptions, keep: (lock: object | null) => Promise<void>) => {
    if (held.has(name)) return keep(null)
    held.add(name)
    await keep({})
    held.delete(name)
  }
  vi.stubGlobal('navigator', { locks: { request } })
  const ask = vi.spyOn(dialogs, 'showModal').mockResolvedValue(true)
  const open = async (drawn: string) => {
    const window = await openPanel({})
    const shown = window.loads[0]!.sceneJson
    window.draw(drawn)
    window.emit('scene.dirty', { dirty: true, reason: 'test' })
    return { shown, close: () => window.work.keeper.flush().then(() => window.work.keeper.end()) }
  }
  const [first, second] = [await open('a starter'), await open('a lamp')]
  expect(ask).not.toHaveBeenCalled()
  await first.close()
  await second.close()
  expect([(await open('')).shown, (await open('')).shown]).toEqual(['a lamp', 'a starter'])
  vi.unstubAllGlobals()
})

test('an own work has no draft, but its changes are not given up unasked', async () => {
  storage.set('handoff:wiring', 'my work')
  const { work, emit, loads } = await openPanel({ sceneType: '3', id: 'w1', workName: '星三角' })
  expect(loads[0]).toMatchObject({ sceneJson: 'my work', fitView: true })
  emit('scene.dirty', { dirty: true, reason: 'test' })
  await settled()
  expect([work.unsaved, work.opening.draftKey]).toEqual([true, null])
})
