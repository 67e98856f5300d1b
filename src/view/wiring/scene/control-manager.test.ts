import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { ControlManager } from './control-manager.ts'

test('a panel that is written, read and written again is the same, and still works', async () => {
  const first = testPanel({ Q1: 'AirSwitchSprite', H1: 'LampSprite' })
    .wire('L', 'Q1.1')
    .wire('Q1.2', 'H1.1')
    .wire('H1.2', 'N')
  const text = new ControlManager(first.panel).export()

  const second = testPanel({})
  const manager = new ControlManager(second.panel)
  expect(await manager.import(text)).toBe(true)
  const again = manager.export()
  expect(await manager.import(again)).toBe(true)
  expect(manager.export()).toBe(again)

  const [breaker, lamp] = second.panel.devices()
  breaker!.onTap!({ x: 0, y: 0 })
  second.wait(1)
  expect(lamp!.state).toBe('on')
})
