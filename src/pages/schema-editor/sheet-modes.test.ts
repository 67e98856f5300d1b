/*
 * Follows the modes from before the view is ready until a scene is loaded, with the toast mocked
 * and the messages to the view recorded.
 */
import { expect, test, vi } from 'vitest'
import { toast } from '#kit/dialogs.ts'
import { opened } from '#pages/editing/testing/opened-line.ts'
import type { Commands, Events } from '#view/schematic/commands.ts'
import { SchematicLine } from './schematic-line.ts'
import { SheetModes } from './sheet-modes.ts'

// Vitest moves this call above the imports, so `SheetModes` gets the mocked `toast` too.
vi.mock('#kit/dialogs.ts', () => ({ toast: vi.fn() }))

test('what is switched on before the view is there is on in the view too, or the user is told to wait', async () => {
  const line = new SchematicLine()
  const modes = new SheetModes(line, false)
  modes.toggleLearning()
  modes.toggleStepping()
  // Learning is kept as state and can wait for the view; stepping needs a loaded circuit and is
  // refused.
  expect(vi.mocked(toast).mock.calls).toEqual([['已进入演示模式'], ['编辑器还在初始化，请稍后再试']])

  // A view hears nothing that was said before it is ready.
  const ready = { runtime: 'schematic', platform: '', canvasCount: 1, renderer: 'canvas' } as const
  const { sent, emit } = await opened<Commands, Events, SchematicLine>(line, {}, [])
  await expect.poll(() => sent).not.toEqual([])
  // Emptied so that only what follows `runtime.ready` is compared.
  sent.length = 0
  emit('runtime.ready', ready)
  // The length counts as well: the `{}` stands for the obstacle message, which is sent first, and
  // marquee and symbol lock send nothing while they are off.
  await expect.poll(() => sent).toMatchObject([{}, { type: 'schema.mode.learning.set', payload: { enabled: true } }])

  emit('scene.loaded', { requestId: 'a', symbolCount: 0, lineCount: 0, deviceCount: 0, rawCount: 0 })
  await expect.poll(() => line.state.loaded).toBe(true)
  modes.toggleStepping()
  expect(toast).toHaveBeenLastCalledWith('已开启动作分解')
})
