/*
 * Wires devices on a simulated panel, operates them by finger and compares what their pins,
 * pictures and bubbles show once the circuit has settled. Each test builds its own panel, so no
 * state passes from one to the next, but within a test the order of wiring, pressing and reading
 * matters: a read tells of the latest run. In the expected potentials 2 means that nothing reaches
 * the pin, and 1000 is what L1 hands on through a closed contact.
 */
import { expect, test } from 'vitest'
import { ImageNode } from '#view/canvas/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/** Beside a supply of 24 V that is on. */
const fedPanel = (devices: Record<string, string>) =>
  testPanel({ G1: 'SwitchPowerSprite', ...devices }).wire('L', 'G1.L', 'N', 'G1.N')

/**
 * Type, then the potential of output 3 at rest and while seeing, then the same for output 4. A PNP
 * type drives from its plus pin, hence 1, an NPN type from its minus pin, hence 0. Only one output
 * is driven at a time, so with four wires the pair swaps: 2 and 1 at rest become 1 and 2.
 * Three-wire types have no fourth pin, hence undefined.
 */
const outputs: [string, number, number, number | undefined, number | undefined][] = [
  ['ProximityPNPSensorSprite', 2, 1, undefined, undefined],
  ['ProximityNPNSensorSprite', 2, 0, undefined, undefined],
  ['ProximityPNPSensor4WireSprite', 2, 1, 1, 2],
  ['ProximityNPNSensor4WireSprite', 2, 0, 0, 2],
]
test.each(outputs)('%s drives its output while it sees something', (type, idle, seeing, otherIdle, otherSeeing) => {
  const panel = fedPanel({ B1: type }).wire('G1.+V1', 'B1.#1', 'G1.-V1', 'B1.#2')
  const read = () => [3, 4].map((number) => panel.device('B1').pins[number - 1]?.pinType)
  expect(read()).toEqual([idle, otherIdle])
  panel.press('B1')
  expect(read()).toEqual([seeing, otherSeeing])
  panel.release('B1')
  expect(read()).toEqual([idle, otherIdle])
})

test.each([
  ['ProximityNPNSensorSprite', 'G1.+V1', 'G1.-V1'],
  ['ProximityNPNSensorSprite', 'G1.+V1', 'N'],
  ['PhotoElectricNPNSensorSprite', 'G1.+V1', 'G1.-V1'],
  ['ProximityPNPSensorSprite', 'G1.-V1', 'G1.-V1'],
  ['ProximityPNPSensorSprite', 'N', 'N'],
  ['ProximityNPNSensorSprite', 'G1.+V1', 'E'],
  ['ProximityPNPSensorSprite', 'E', 'E'],
])('a relay from the output of a %s to %s pulls in, the sensor on %s', (type, other, minus) => {
  // Joining -V2 to N or E lets that terminal serve as the minus in the rows that name it. The
  // relay's #7 gets the plus side in every row: straight from the supply for an NPN output, from
  // the sensor itself for a PNP one.
  const panel = testPanel({ G1: 'SwitchPowerSprite', B1: type, K1: 'IntermediateRelayDc8Sprite' })
    .wire('L', 'G1.L', 'N', 'G1.N', 'G1.-V2', minus === 'E' ? 'E' : 'N')
    .wire('G1.+V1', 'B1.#1', minus, 'B1.#2')
    .wire(...(other === 'G1.+V1' ? [other, 'K1.#7', 'B1.#3', 'K1.#8'] : ['B1.#3', 'K1.#7', other, 'K1.#8']))
  // The wait gives the armature time to move before its state is read.
  const relay = () => panel.wait(100).state('K1')
  // The elements are evaluated from left to right, so the relay is read at rest, while pressed and
  // after the release.
  expect([relay(), panel.press('B1') && relay(), panel.release('B1') && relay()]).toEqual(['off', 'on', 'off'])
})

test.each([
  ...['ProximityNPNSensorSprite', 'ProximityPNPSensorSprite', 'PhotoElectricNPNSensorSprite'],
  ...['PhotoElectricPNPSensorSprite', 'ProximityNPNSensor4WireSprite', 'ProximityPNPSensor4WireSprite'],
  ...['GratingNcSprite', 'GratingNoSprite'],
])('%s works on 24 V alone, plus on plus, and says what is wrong', (type) => {
  const panel = fedPanel({ B1: type, VF: 'V20Sprite' }).wire('L1', 'VF.L1', 'L2', 'VF.L2', 'L3', 'VF.L3')
  const picture = panel.device('B1').node.children.find((child) => child instanceof ImageNode)!
  // Taken before the device has any supply, so this is the picture for "off" that later ones are
  // compared with.
  const dark = picture.shownUrl
  // A sensor shows its other picture only while it is pressed and supplied, so the press has to
  // last until the comparison.
  const isLit = () => {
    panel.press('B1')
    const isLit = picture.shownUrl !== dark
    panel.release('B1')
    return isLit
  }
  for (const [plus, minus, message] of [
    ['G1.+V1', 'G1.-V1', ''],
    ['VF.13 24V', 'VF.14 0V', ''],
    ['G1.-V1', 'G1.+V1', '正负接反'],
    ['L', 'N', '仅支持DC'],
    ['N', 'L', '仅支持DC'],
    ['L1', 'L2', '仅支持DC'],
  ] as const) {
    panel.wire(plus, 'B1.#1', minus, 'B1.#2')
    // An empty message means a good supply, so the picture must light exactly then: '' expects
    // true, '正负接反' expects false.
    expect([panel.message('B1'), isLit()], plus).toEqual([message, !message])
    panel.unwire(plus, 'B1.#1').unwire(minus, 'B1.#2')
    // Taking the wires off must also clear the bubble, and it leaves the terminals free for the
    // next row.
    expect([panel.message('B1'), isLit()], `without ${plus}`).toEqual(['', false])
  }
})

test.each(['E', 'N', 'G1.-V2'])(
  'an NPN sensor switches 24 V relays, no contactor on 220 V, with its minus at %s',
  (joint) => {
    const panel = fedPanel({
      B1: 'PhotoElectricNPNSensorSprite',
      KM: 'AcContactorSprite',
      K: 'IntermediateRelayDc8Sprite',
    })
    // The press is never released, so later changes of the relay come from the wiring alone.
    panel.wire('G1.+V1', 'B1.+', 'G1.-V1', 'B1.−', 'G1.-V1', joint, 'G1.+V1', 'K.#7', 'K.#8', 'B1.OUT').press('B1')
    const seen = () => [...panel.wait(100).states('K', 'KM'), panel.message('B1')]
    expect(seen()).toEqual(['on', 'up', ''])
    // A1 on L makes the contactor a load between the output and the mains. The sensor then counts
    // as unsupplied and drops its output, which also releases K, though the finger is still on it.
    expect(panel.wire('B1.OUT', 'KM.A2', 'KM.A1', 'L') && seen()).toEqual(['off', 'up', '仅支持DC'])
    // The sensor kept its state "on" all along, so it drives K again without a new press.
    expect(panel.unwire('KM.A1', 'L') && seen()).toEqual(['on', 'up', ''])
  },
)

test('taps take the pressure over both limits in turn', () => {
  const panel = testPanel({ P1: 'EContactGaugeSprite' }).wire('L', 'P1.COM')
  const seen = [1, 2, 3, 4].map(() => {
    const { caption } = panel.tap('P1').device('P1')
    return [caption, panel.code('P1.上限'), panel.code('P1.下限')]
  })
  // The gauge remembers which limit comes next: leaving "off" for "up" sets it to "down", so four
  // taps give up, off, down, off. COM is live, so the limit that is touched reads 1 and the other
  // 2.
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
  // The tap does change the level, to full, but without a supply the common stays on NC whatever
  // the level.
  expect(read()).toEqual([2, 1000, ''])
  panel.wire('L', 'K1.A1', 'N', 'K1.A2')
  expect(read()).toEqual([2, 1000, '运行|NC闭合'])
  panel.tap('K1')
  // The second tap empties the tank, and the supplied relay moves the common from NC to NO.
  expect(read()).toEqual([1000, 2, '运行|NO闭合'])
})

test('a light curtain opens or closes its contact while a hand is in it', () => {
  const panel = fedPanel({ F1: 'GratingNcSprite' }).wire('L1', 'F1.COM-')
  // Without a supply a tap finds nothing to operate, so the state stays "off".
  expect([panel.tap('F1').state('F1'), panel.code('F1.NPN')]).toEqual(['off', 2])
  panel.wire('G1.+V1', 'F1.+', 'G1.-V1', 'F1.-')
  expect([panel.state('F1'), panel.code('F1.NPN')]).toEqual(['on', 1000])
  expect([panel.tap('F1').state('F1'), panel.code('F1.NPN')]).toEqual(['block', 2])
})

test('the crane follows a direction key while it is held and the sender runs', () => {
  const panel = testPanel({ A1: 'VehicleRemoteSprite' }).wire('L', 'A1.L', 'N', 'A1.N', 'L1', 'A1.COM')
  const closed = () => ['停', '北', '上'].filter((mark) => panel.code(`A1.${mark}`) === 1000)
  expect(closed()).toEqual([])
  panel.press('A1', 'north')
  // A direction key does nothing before start, so not even the stop contact closes.
  expect(closed()).toEqual([])
  panel.release('A1', 'north').press('A1', 'start').release('A1', 'start').press('A1', 'north')
  // Start outlasts its release, while a direction counts only as long as its key is held. The stop
  // contact is closed along with the direction's own.
  expect([closed(), panel.message('A1')]).toEqual([['停', '北'], '信号: 北'])
  panel.release('A1', 'north')
  expect([closed(), panel.message('A1')]).toEqual([['停'], '就绪'])
  // Its receiver needs a supply.
  expect(panel.unwire('N', 'A1.N') && closed()).toEqual([])
})

test.each([
  ['ProximityNPNSensor4WireSprite', 0],
  ['ProximityPNPSensor4WireSprite', 1],
])('the resting output of %s is there as soon as its supply is', (type, code) => {
  const panel = fedPanel({ S1: 'SpstSwitchSprite', B1: type })
  panel.wire('G1.+V1', 'S1.1', 'S1.2', 'B1.#1', 'G1.-V1', 'B1.#2')
  // The sensor learns of its supply only when a run has settled, and has to ask for another one to
  // bring the potential to its output. No press is involved.
  expect([panel.code('B1.#4'), panel.tap('S1').code('B1.#4'), panel.tap('S1').code('B1.#4')]).toEqual([2, code, 2])
})

test.each(['G1.+V1', 'G1.-V1'])('a sensor with both supply terminals on %s sees nothing', (terminal) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', B1: 'ProximityPNPSensorSprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', terminal, 'B1.#1', terminal, 'B1.#2').press('B1')
  // Two terminals at one potential have no voltage between them, so even a pressed sensor leaves
  // its output at 2.
  expect(panel.code('B1.#3')).toBe(2)
})

test.each([
  ['ProximityPNPSensor4WireSprite', 'G1.+V1', '#1', 'G1.-V1', '#2'],
  ['LiquidLevelRelaySprite', 'L', 'A1', 'N', 'A2'],
  ['CardSwitchSprite', 'L', '#1', 'N', '#3'],
])('%s that gets its supply asks for one more run, also where runs nest', (type, live, one, neutral, other) => {
  const panel = fedPanel({ S1: 'SpstSwitchSprite', B1: type })
  panel.panel.circuit.coordinator.setMode('legacy')
  panel.wire(live, `B1.${one}`, neutral, 'S1.1', 'S1.2', `B1.${other}`)
  // One run comes from the switch, the second from the device that finds itself supplied at the
  // end of the first. A third would mean that it asks again though nothing has changed.
  expect(panel.runsIn(() => panel.tap('S1'))).toBe(2)
})
