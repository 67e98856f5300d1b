/*
 * Runs the step player on a test sheet, with a small stage in place of the editor. The helper
 * changes a device in the registry and then calls run, so each test drives the player as a press
 * would and reads the outcome from the sheet, the status and what the stage last saw.
 */
import { expect, test } from 'vitest'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { CIRCUITS, TEMPLATES } from '#view/schematic/testing/circuits.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { StepPlayer, type StepStage } from './player.ts'

/** A sheet whose runs go through the player, and a finger on one button. */
function stepped(scene: SceneJson) {
  const sheet = new TestSheet(scene)
  const seen = { highlighted: [] as readonly string[], paused: false }
  let held: string | undefined
  const stage: StepStage = {
    sheet,
    exportScene: () => sheet.export(),
    heldDeviceId: () => held,
    endHold(isReleased) {
      const deviceId = held
      // Cleared before the run below, which would otherwise take the button as still held and plan
      // its release again.
      held = undefined
      if (isReleased) return
      sheet.deviceRegistry.setManualState(deviceId, false)
      player.run()
    },
    setClockPaused: (isPaused) => {
      seen.paused = isPaused
    },
    clearSelection() {},
    show: (_, highlighted) => {
      seen.highlighted = highlighted
    },
    onStatus() {},
  }
  const player = new StepPlayer(stage)
  return {
    sheet,
    player,
    seen,
    hold(deviceId: string) {
      // Set before the run, because the player asks for the held device there to add its release
      // to the sequence.
      held = deviceId
      sheet.deviceRegistry.setManualState(deviceId, true)
      return player.run()
    },
    toggle(deviceId: string) {
      sheet.deviceRegistry.setManualState(deviceId, !sheet.deviceRegistry.getState(deviceId)!.manualState)
      return player.run()
    },
  }
}

test('a held start button is let go within the steps, and the starter stays in', () => {
  const { sheet, player, seen, hold } = stepped(CIRCUITS.selfHold())
  // Pressed while stepping is still off, so the baseline already has the breaker closed and the
  // steps start with the button.
  sheet.press('QF1')
  player.setEnabled(true)
  expect(hold('switch:SB2')).toBe(true)
  expect(player.status).toMatchObject({ frameIndex: 0, detail: 'SB2 按下', canStep: true, clockPolicy: 'paused' })
  expect([seen.highlighted, seen.paused]).toEqual([['SB2'], true])
  // Power has reached the coil terminal, yet the contactor is still out: pulling in is a step of
  // its own.
  expect([sheet.isOn('KM1'), sheet.powers('KM1.1')]).toEqual([false, 'L1'])
  player.next()
  expect([sheet.isOn('KM1'), sheet.isOn('M1')]).toEqual([true, false])
  while (player.isPending) player.next()
  expect([sheet.isOn('M1'), sheet.deviceRegistry.getState('switch:SB2')!.manualState]).toEqual([true, false])
  expect([player.status.detail, seen.paused]).toEqual(['动作演示完成', false])
})

test('back leads to where the change began, complete to where it ends', () => {
  const { sheet, player, toggle } = stepped(TEMPLATES['contactor-demo']())
  player.setEnabled(true)
  toggle('switch:SB1')
  player.next()
  player.next()
  // At most three frames have been shown by now, so the surplus calls check that going back stops
  // at -1.
  for (let i = 0; i < 5; i++) player.back()
  expect([player.status.frameIndex, sheet.isOn('KM1'), sheet.powers('KM1.1')]).toEqual([-1, false, ''])
  player.complete()
  expect([player.isPending, sheet.isOn('KM1'), sheet.powers('KM1.1')]).toEqual([false, true, 'L'])
})

test('what no step can show runs as always', () => {
  const scene = TEMPLATES['contactor-demo']()
  scene.symbols.push({ id: 'b', symbolType: 'latching_button', x: 0, y: 0, pinIds: ['1', '2', '3', '4'] })
  const { player, toggle } = stepped(scene)
  // Declined because stepping is off; the second refusal below comes from the added symbol, with
  // stepping on.
  expect(toggle('switch:SB1')).toBe(false)
  player.setEnabled(true)
  expect(toggle('switch:SB1')).toBe(false)
})
