/*
 * Drives a wired panel by hand and records the lamp's state at each frame, advancing the circuit's
 * clock and the canvas's time apart from each other, so that the test decides whether the
 * contactor has come to its end when a frame is due.
 */
import { expect, test } from 'vitest'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { touchedPanel } from '#view/wiring/testing/touched-panel.ts'

const FRAME_MS = 16

test('what a contactor starts is seen together with it, and one that never rests is drawn all the same', async () => {
  const shelf = testPanel({ S: 'SelfLockSwitchGreenSprite', K: 'AcNoContactorSprite', H: 'LampSprite' })
  shelf.wire('L', 'S.#2', 'S.#3', 'K.A1', 'K.A2', 'N', 'L', 'K.1/L1', 'K.2/T1', 'H.1', 'H.2', 'N')
  const { app, panel, clock, scenes } = touchedPanel()
  await scenes.load(new ControlManager(shelf.panel).export())
  clock.advance(1000)
  app.advance(1000)
  const [button, , lamp] = [...panel.devices()]
  const seen: string[] = []
  app.on('frame', () => seen.push(lamp!.state))

  button!.onTap!({ x: 5, y: 5 })
  app.advance(FRAME_MS)
  // Only now can the contactor finish: a frame drawn before this line would have put an earlier
  // lamp state first in `seen`.
  clock.advance(1)
  app.advance(FRAME_MS)
  expect(seen).toEqual(['on'])

  // Here time stands still for the contactor, so that it never comes to its end.
  button!.onTap!({ x: 5, y: 5 })
  app.advance(2 * FRAME_MS)
  expect(seen).toHaveLength(2)

  // A finger that moves the view misses no frame.
  for (const [what, x] of [
    ['down', 600],
    ['move', 640],
    ['move', 660],
  ] as const)
    app.pointer(what, { x, y: 700 })
  // Both frames after the moves count, 2 + 2 = 4, though the contactor still waits.
  app.advance(FRAME_MS)
  app.pointer('move', { x: 680, y: 700 })
  app.advance(FRAME_MS)
  expect(seen).toHaveLength(4)
})
