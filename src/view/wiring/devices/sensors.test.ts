import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const outputs: [string, number, number, number | undefined, number | undefined][] = [
  ['ProximityPNPSensorSprite', 2, 1, undefined, undefined],
  ['ProximityNPNSensorSprite', 2, 0, undefined, undefined],
  ['ProximityPNPSensor4WireSprite', 2, 1, 1, 2],
  ['ProximityNPNSensor4WireSprite', 2, 0, 0, 2],
]
test.each(outputs)('%s drives its output while it sees something', (type, idle, seeing, otherIdle, otherSeeing) => {
  const panel = testPanel({ B1: type }).wire('L', 'B1.#1', 'N', 'B1.#2').wire()
  const read = () => [3, 4].map((number) => panel.device('B1').pins[number - 1]?.pinType)
  expect(read()).toEqual([idle, otherIdle])
  panel.press('B1')
  expect(read()).toEqual([seeing, otherSeeing])
  panel.release('B1')
  expect(read()).toEqual([idle, otherIdle])
})

test('taps take the pressure over both limits in turn', () => {
  const panel = testPanel({ P1: 'EContactGaugeSprite' }).wire('L', 'P1.COM')
  const seen = [1, 2, 3, 4].map(() => {
    const { caption } = panel.tap('P1').device('P1')
    return [caption, panel.code('P1.上限'), panel.code('P1.下限')]
  })
  expect(seen).toEqual([
    ['高于上限', 1, 2],
    ['正常压力', 2, 2],
    ['低于下限', 2, 1],
    ['正常压力', 2, 2],
  ])
})

test('a level relay follows the tank only while it is supplied', () => {
  const panel = testPanel({ K1: 'LiquidLevelRelaySprite' }).wire('L1', 'K1.COM')
  const read = () => [panel.code('K1.NO'), panel.code('K1.NC'), panel.message('K1')]
  expect(read()).toEqual([2, 1000, ''])
  panel.tap('K1')
  expect(read()).toEqual([2, 1000, ''])
  panel.wire('L', 'K1.A1', 'N', 'K1.A2')
  expect(read()).toEqual([2, 1000, '运行|NC闭合'])
  panel.tap('K1')
  expect(read()).toEqual([1000, 2, '运行|NO闭合'])
})
