import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const lampCircuit = () =>
  testPanel({ Q1: 'AirSwitchSprite', H1: 'LampSprite' }).wire('L', 'Q1.1').wire('Q1.2', 'H1.1').wire('H1.2', 'N')

test('a lamp lights when its breaker closes, and goes out again', () => {
  const panel = lampCircuit()
  expect(panel.state('H1')).toBe('off')
  expect(panel.tap('Q1').state('H1')).toBe('on')
  expect(panel.tap('Q1').state('H1')).toBe('off')
})

test('a short circuit trips the breaker nearest to the fault and nothing else', () => {
  const panel = testPanel({ Q1: 'AirSwitchSprite', Q2: 'AirSwitchSprite' })
    .wire('L', 'Q1.1')
    .wire('Q1.2', 'Q2.1')
    .tap('Q1')
    .tap('Q2')
    .wire('Q2.2', 'N')
  expect([panel.state('Q1'), panel.state('Q2')]).toEqual(['on', 'off'])
  expect(panel.device('Q2').message()).toBe('跳闸')
  expect(panel.requests.filter(({ type }) => type === 'host.toast.request')).toHaveLength(1)
})
