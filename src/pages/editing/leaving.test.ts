import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showModal } from '#kit/dialogs.ts'
import { goBack } from '#kit/pages.ts'
import { sceneLine } from './testing/opened-line.ts'
import { useEditorPage } from './use-editor-page.ts'
import { SceneKeeper } from './works/scene-keeper.ts'

const hooks = vi.hoisted(() => ({}) as Record<'show' | 'hide' | 'unload' | 'back', () => unknown>)
vi.mock('#kit/pages.ts', () => {
  const listen = (name: keyof typeof hooks) => (listener: () => unknown) => Object.assign(hooks, { [name]: listener })
  return {
    onPageShow: listen('show'),
    onPageHide: listen('hide'),
    onPageUnload: listen('unload'),
    onPageBack: listen('back'),
    goBack: vi.fn(),
  }
})
vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(async () => false) }))
vi.mock('#kit/device.ts', () => ({ isOnline: () => true, onWindowResize: () => () => {}, platform: () => 'android' }))
vi.mock('#common/app-share.ts', () => ({ useAppShare() {} }))

beforeEach(() => {
  vi.clearAllMocks()
  // No component stands around the page.
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => hooks.unload())

const BLANK = 'nothing'
const settled = () => new Promise((resolve) => setTimeout(resolve))

/** An editor whose view is busy with its last change until it is asked for the scene. */
async function openEditor() {
  let scene = BLANK
  let busyWith: string | undefined
  const { line } = await sceneLine({
    'scene.snapshot.request'(request, { emit }) {
      if (busyWith) emit('scene.dirty', { dirty: true, reason: 'edit' })
      scene = busyWith ?? scene
      busyWith = undefined
      emit('scene.snapshot.result', { ...request, sceneJson: scene })
    },
  })
  const keeper = new SceneKeeper(line, 'leaving', { isBlank: (text) => text === BLANK })
  useEditorPage({ line, keeper, opener: { close() {} } } as never)
  return (drawn: string) => {
    busyWith = drawn
  }
}
const outcome = () => ({ asked: vi.mocked(showModal).mock.calls.length, left: vi.mocked(goBack).mock.calls.length })

test('whether to ask before a page is left depends on what is there now', async () => {
  const draw = await openEditor()
  draw('a first line')
  hooks.back()
  await settled()
  expect(outcome()).toEqual({ asked: 1, left: 0 })
  draw(BLANK)
  hooks.back()
  await settled()
  expect(outcome()).toEqual({ asked: 1, left: 1 })
})

test('an impatient thumb leaves one page, and none where another has opened meanwhile', async () => {
  await openEditor()
  hooks.back()
  hooks.back()
  await settled()
  expect(outcome()).toEqual({ asked: 0, left: 1 })
  hooks.back()
  hooks.hide()
  await settled()
  expect(outcome()).toEqual({ asked: 0, left: 1 })
})
