/*
 * Checks that a removed drive neither edits the work nor sets timers, even if its dialog still
 * sends a key.
 */
import { expect, test, vi } from 'vitest'
import type { DrivePanelRequest } from '#view/wiring/run/dialogs.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test.each([
  ['V20Sprite', 'L1 L2 L3'],
  ['MS300Sprite', 'R/L1 S/L2 T/L3'],
  ['MD200Sprite', 'R S T'],
  ['ACS510Sprite', '#28 #29 #30'],
])('%s that is deleted under a finger, behind its open dialog, does nothing more', (type, mains) => {
  const panel = testPanel({ VF: type })
  for (const [at, pin] of mains.split(' ').entries()) panel.wire(`L${at + 1}`, `VF.${pin}`)
  let dialog = {} as DrivePanelRequest
  panel.panel.circuit.openDialog = (_type, request) => {
    dialog = request as DrivePanelRequest
  }
  // The key is pressed and not released, so the drive is removed in the middle of a repeat.
  panel.wait(3000).tap('VF', 'screen').press('VF', 'up').wait(1000)
  const edits = panel.countEdits()
  void panel.panel.removeDevice(panel.device('VF'))
  panel.wait(100)
  // Watched only from here on, so timers set before the removal don't count.
  const timer = vi.spyOn(panel.clock, 'after')
  dialog.cb({ key: 'UP', steps: 1 })
  panel.wait(2000)
  expect([edits(), timer.mock.calls.length]).toEqual([0, 0])
})
