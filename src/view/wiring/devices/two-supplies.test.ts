import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

interface Drive {
  mains: string[]
  data: Record<string, unknown>
}
const V20: Drive = {
  mains: ['L1', 'L2', 'L3'],
  data: { v20PanelState: { frequencySelectionCompleted: true, parameters: { P0700: 2, P0701: 1 } } },
}
const MS300: Drive = { mains: ['R/L1', 'S/L2', 'T/L3'], data: { ms300PanelState: { parameters: { '00-21': 1 } } } }
const MD200: Drive = { mains: ['R', 'S', 'T'], data: { md200PanelState: { parameters: { 'F0-02': 1, 'F4-00': 1 } } } }
const ACS510: Drive = { mains: ['#28', '#29', '#30'], data: {} }

/** Devices with two terminals for 24 V, and their state once fed. */
const devices: [type: string, plus: string, minus: string, works: string, drive?: Drive][] = [
  ['RedLightSprite', '1', '2', 'on'],
  ['LampSprite', '1', '2', 'halfOn'],
  ['IntermediateRelay1Sprite', '#7', '#8', 'on'],
  ['IntermediateRelayDc8Sprite', '#7', '#8', 'on'],
  ['SolidStateRelaySprite', 'A1', 'A2', 'on'],
  ['OnDelayRelaySprite', '#1', '#2', 'working'],
  ['TemperatureTransmitterSprite', '#1', '#2', 'on'],
  ['TachometerSprite', 'L/+', 'N/-', 'working'],
  ['GratingNoSprite', '#1', '#2', 'on'],
  ['SolenoidValveSprite', '#1', '#2', 'on'],
  // Fed, it misses its motor.
  ['StepperDriverSprite', 'VCC', 'GND', 'alarm'],
  ['VoltmeterSprite', '1', '2', 'v24'],
  ['V20Sprite', '8 DI1', '12 DIC', 'run', V20],
  ['ACS510Sprite', '13 DI1', '12 DCOM', 'run', ACS510],
  ['MS300Sprite', 'MI1', 'DCM-1', 'run', MS300],
  ['MD200Sprite', 'DI1', 'COM', 'run', MD200],
]
/** The device beside two supplies that are on. */
function besideSupplies(type: string, drive?: Drive) {
  const panel = testPanel({ G1: 'SwitchPowerSprite', G2: 'TemperatureControllerSsrSprite', X: type })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'L', 'G2.A1', 'N', 'G2.A2')
  if (drive) {
    panel.device('X').takeData(drive.data)
    for (const [at, end] of drive.mains.entries()) panel.wire(`L${at + 1}`, `X.${end}`)
  }
  return panel
}

test.each(devices)(
  '%s works over the neutral of the mains, or over earth, once the minus is joined to either',
  (type, plus, minus, on, drive) => {
    for (const [back, joint] of [
      ['N', 'N'],
      ['E', 'E'],
      ['E', 'N'],
    ] as const) {
      const panel = besideSupplies(type, drive).wire(back, `X.${minus}`, 'G1.+V1', `X.${plus}`)
      const works = () => panel.wait(3000).state('X') === on
      expect([works(), panel.wire('G1.-V1', joint) && works(), panel.toasts], back).toEqual([false, true, []])
    }
  },
)

test.each(devices)('%s works on one 24 V supply, not between two', (type, plus, minus, on, drive) => {
  const panel = besideSupplies(type, drive)
  const works = () => panel.wait(3000).state('X') === on
  panel.wait(3000).wire('G1.-V1', `X.${minus}`, 'G1.+V1', `X.${plus}`)
  expect(works(), 'one supply').toBe(true)
  panel.unwire('G1.-V1', `X.${minus}`).wire('G2.NO', `X.${minus}`)
  expect(works(), 'plus of one, minus of the other').toBe(false)
  panel.wire('G1.-V2', 'G2.NO')
  expect(works(), 'both minuses joined').toBe(true)
  panel.wire('G1.+V2', 'G1.-V1')
  expect(works(), 'shorted').toBe(false)
})

test.each([
  ['AcContactorSprite', 'A1', 'A2'],
  ['IntermediateRelayAc8Sprite', '#7', '#8'],
  ['IntermediateRelay1Sprite', '#7', '#8'],
  ['OnDelayTimeRelaySprite', '#1', '#2'],
  ['SolenoidValveSprite', '#1', '#2'],
  ['HeatingTubeSprite', '#1', '#2'],
  ['RedLightSprite', '#1', '#2'],
  ['LampSprite', '#1', '#2'],
])('%s takes nothing from a transformer or 24 V supply whose current cannot come back', (type, one, other) => {
  const panel = testPanel({ T: 'ControlTransformerSprite', G: 'SwitchPowerSprite', X: type })
  const rests = panel.state('X')
  panel.wire('L', 'T.L', 'N', 'T.#2', 'L', 'G.L', 'N', 'G.N')
  for (const [from, to] of [
    ['L', 'G.-V1'],
    ['G.+V1', 'N'],
    ['L', 'T.#6'],
    ['T.36V', 'N'],
  ] as const) {
    panel.wire(from, `X.${one}`, to, `X.${other}`)
    expect(panel.state('X'), `${from} ${to}`).toBe(rests)
    if (from !== 'T.36V') panel.unwire(from, `X.${one}`).unwire(to, `X.${other}`)
  }
  // Now it can.
  expect(panel.wire('T.#6', 'N').state('X')).not.toBe(rests)
  // Over the minus of 24 V, which hangs on nothing, it can't.
  expect(panel.unwire('N', `X.${other}`).wire('G.-V1', `X.${other}`).state('X')).toBe(rests)
})

test.each([
  ['AcContactorSprite', 'A1', 'A2', 'down'],
  ['IntermediateRelayAc8Sprite', '#7', '#8', 'on'],
  ['SwitchPowerSprite', 'L', 'N', 'on'],
])('%s goes on with the mains when the plus of 24 V is put on live, whichever wire came first', (type, l, n, works) => {
  const feeds = ['L', `X.${l}`, 'L', 'G.L']
  const mistake = ['G.+V1', `X.${l}`]
  for (const wires of [
    [...feeds, ...mistake],
    [...mistake, ...feeds],
  ]) {
    const panel = testPanel({ G: 'SwitchPowerSprite', X: type }).wire('N', 'G.N', 'N', `X.${n}`, ...wires)
    expect(panel.states('G', 'X'), wires.join()).toEqual(['on', works])
  }
})

test('an AC relay between the minuses of two 24 V supplies stays off, also with one of them earthed', () => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', G2: 'SwitchPowerSprite', K: 'IntermediateRelayAc8Sprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'G1.-V1', 'K.#7', 'G2.-V1', 'K.#8', 'E', 'G2.-V1').wait(100)
  expect([panel.state('K'), panel.message('K')]).toEqual(['off', ''])
})

test('a light with both ends on one minus stays dark, also with the mains the wrong way round on a 24 V output', () => {
  const panel = testPanel({ G: 'SwitchPowerSprite', H: 'GreenLightSprite' }).wire('L', 'G.L', 'N', 'G.N')
  panel.wire('G.-V1', 'H.2', 'G.-V1', 'H.1', 'N', 'G.+V1', 'L', 'H.1')
  expect(panel.state('H')).toBe('off')
})
