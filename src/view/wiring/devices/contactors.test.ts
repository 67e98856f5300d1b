/*
 * Wires contactors, relays and other loads on a test panel, works their buttons and switches, and
 * compares states, messages and toasts. The first cases cover whole control circuits with holding
 * and interlocking contacts. The later ones take single coils through different supplies, a finger
 * on the contactor, switching too fast for the relay, and earth in place of the neutral.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test('a starter holds itself and drops out with the stop button', () => {
  const panel = testPanel({
    SB1: 'ComplexSwitchRedSprite',
    SB2: 'ComplexSwitchGreenSprite',
    KM1: 'AcNoContactorSprite',
  })
    .wire('L', 'SB1.11/NC', 'SB1.12/NC', 'SB2.23/NO', 'SB2.24/NO', 'KM1.A1', 'KM1.A2', 'N')
    .wire('SB2.23/NO', 'KM1.13/NO', 'KM1.14/NO', 'KM1.A1')
  expect(panel.press('SB2').state('KM1')).toBe('down')
  // KM1's contact 13/14 lies parallel to SB2, so the coil stays fed when the button opens.
  expect([panel.release('SB2').state('KM1'), panel.message('KM1')]).toEqual(['down', '吸合'])
  // SB1 comes before both the start button and the holding contact, so opening it cuts either
  // path.
  expect([panel.press('SB1').state('KM1'), panel.message('KM1')]).toEqual(['up', ''])
  // Closing SB1 again must not restart anything, since SB2 and the holding contact are both open
  // by now.
  expect(panel.release('SB1').state('KM1')).toBe('up')
})

test('a reversing starter never pulls in both contactors', () => {
  const panel = testPanel({
    SB2: 'ComplexSwitchGreenSprite',
    SB3: 'ComplexSwitchBlackSprite',
    KM1: 'AcNcContactorSprite',
    KM2: 'AcNcContactorSprite',
  })
    .wire('L', 'SB2.23/NO', 'SB2.24/NO', 'KM2.21/NC', 'KM2.22/NC', 'KM1.A1', 'KM1.A2', 'N')
    .wire('L', 'SB3.23/NO', 'SB3.24/NO', 'KM1.21/NC', 'KM1.22/NC', 'KM2.A1', 'KM2.A2', 'N')
  expect(panel.press('SB2').states('KM1', 'KM2')).toEqual(['down', 'up'])
  // KM1 is in and holds its NC contact open in the feed of KM2, so the second button has no effect
  // yet.
  expect(panel.press('SB3').states('KM1', 'KM2')).toEqual(['down', 'up'])
  // SB3 is still held here. KM1 drops out, its NC contact closes, and that feeds KM2.
  expect(panel.release('SB2').states('KM1', 'KM2')).toEqual(['up', 'down'])
})

test('a coil behind its own NC contact chatters, warns and stops', () => {
  const panel = testPanel({ KM1: 'AcNcContactorSprite' }).wire('L', 'KM1.21/NC', 'KM1.22/NC', 'KM1.A1', 'KM1.A2', 'N')
  expect(panel.message('KM1')).toBe('异常: 电路震荡')
  // The guard of this type has a limit of 20: 19 changes of a burst pass, and its one second look
  // lets at most two more through. That stays well below 40, which an endless chatter would
  // exceed.
  expect(panel.panel.circuit.coordinator.getLastMetrics()!.transactionId).toBeLessThan(40)
})

test.each([
  ['AcContactorSprite', 'A1', 'A2', 'up'],
  ['IntermediateRelay1Sprite', 'A1', 'A2', 'off'],
])('%s that was switched too fast to follow lets go once its coil stays dead', (type, a1, a2, rest) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', K1: type }).wire('L', 'S1.1', 'S1.2', `K1.${a1}`, `K1.${a2}`, 'N')
  // Steps of 19 ms stay under the 50 ms pause that ends a burst, and 24 taps are more than the
  // contactor's limit of 10. The number is even, so S1 ends open and the coil dead. The wait of
  // 100 ms outlasts the 51 ms after which the guard runs the circuit again.
  for (let tap = 0; tap < 24; tap++) panel.tap('S1').wait(19)
  expect([panel.message('K1').includes('异常'), panel.wait(100).state('K1'), panel.message('K1')]).toEqual([
    true,
    rest,
    '',
  ])
})

/**
 * Each row holds the type, the points wired to the two coil terminals, and the state and message
 * expected. The same line on both terminals gives no voltage, so the coil stays out without a
 * warning.
 */
const coils: [string, string, string, string, string][] = [
  ['AcNoContactorSprite', 'L1', 'N', 'down', '吸合'],
  ['AcNoContactorSprite', 'L2', 'L3', 'down', '吸合'],
  ['AcNoContactorSprite', 'L1', 'L1', 'up', ''],
  ['AcNoContactorSprite', 'L3', 'L3', 'up', ''],
  ['AcNoContactorSprite', 'L', 'E', 'up', ''],
  ['AcNoContactorSprite', 'TC.24V', 'TC.6', 'down', '吸合'],
  ['AcNoContactorSprite', 'G.+V1', 'G.-V1', 'up', '仅支持AC'],
  ['AcContactorSprite', 'G.-V1', 'G.+V1', 'up', '仅支持AC'],
  ['AcNoContactorSprite', 'G.+V1', 'N', 'up', ''],
  ['OnDelayTimeRelaySprite', 'G.+V1', 'G.-V1', 'stop', '仅支持AC'],
  ['OffDelayTimeRelaySprite', 'G.+V1', 'G.-V1', 'stop', '仅支持AC'],
  ['OffDelayTimeRelaySprite', 'TC.24V', 'TC.6', 'finished', '动作'],
  ['LiquidLevelRelaySprite', 'G.+V1', 'G.-V1', 'empty', '仅支持AC'],
  ['OffDelayRelaySprite', 'G.+V1', 'G.-V1', 'finished', ''],
  ['AcA1ContactorSprite', 'L', 'N', 'down', '吸合'],
  ['HomeAc2NoContactorSprite', 'L', 'N', 'on', '吸合'],
  ['HomeAc2NoContactorSprite', 'L1', 'L2', 'off', '仅支持AC220'],
  ['HomeAc2NoContactorSprite', 'L', 'E', 'off', ''],
]
test.each(coils)('coil of %s between %s and %s', (type, a1, a2, state, message) => {
  const panel = testPanel({ K: type, G: 'SwitchPowerSprite', TC: 'ControlTransformerSprite' })
  panel.wire('L', 'G.L', 'N', 'G.N', 'L', 'TC.#1', 'N', 'TC.#2')
  // Terminal names differ between the types, so the coil is found as the two pins of the device's
  // first load.
  const { loads } = panel.device('K')
  // Where there are two terminals A1, the lower one does as well.
  const [start, end] = type === 'AcA1ContactorSprite' ? [10, 12] : loads[0]!.map(({ index }) => index)
  panel.wire(a1, `K.#${start}`, a2, `K.#${end}`)
  expect([panel.state('K'), panel.message('K')]).toEqual([state, message])
})

test.each(['AcNoContactorSprite', 'AcContactorSprite'])('a finger holds %s in until its coil does', (type) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', KM1: type }).wire('L', 'S1.1', 'S1.2', 'KM1.A1', 'KM1.A2', 'N')
  expect([panel.press('KM1').state('KM1'), panel.message('KM1'), panel.clicks]).toEqual(['down', '吸合', ['1']])
  expect([panel.release('KM1').state('KM1'), panel.message('KM1')]).toEqual(['up', ''])
  // S1 closes while the finger is still on. The release then finds the coil fed and leaves the
  // contactor in.
  panel.press('KM1').tap('S1').release('KM1')
  expect(panel.state('KM1')).toBe('down')
  expect(panel.tap('S1').state('KM1')).toBe('up')
})

test.each([
  ['AcNoContactorSprite', '13/NO', '14/NO'],
  ['AcContactorSprite', '53/NO', '54/NO'],
])('%s that a finger has pushed in holds itself by its own contact', (type, from, to) => {
  // The coil gets its line through the contactor's own open contact, so it stays up until a finger
  // closes that contact.
  const panel = testPanel({ KM: type }).wire('L', `KM.${from}`, `KM.${to}`, 'KM.A1', 'KM.A2', 'N')
  expect([panel.state('KM'), panel.press('KM').release('KM').state('KM')]).toEqual(['up', 'down'])
})

test.each([
  ['AcContactorSprite', 'A1', 'A2'],
  ['HomeAc2NoContactorSprite', 'A1', 'A2'],
  ['IntermediateRelayAc8Sprite', '14/A1', '13/A2'],
  ['OnDelayTimeRelaySprite', '2/A1', '7/A2'],
  ['SafetyRelay1Sprite', 'A1', 'A2'],
  ['SinglePhaseMotorSprite', '正转', 'N'],
  ['SwitchPowerSprite', 'L', 'N'],
  ['LampTubeSprite', '#1', '#3'],
])('%s with earth in place of its neutral says so once it is switched on', (type, a1, a2) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', K: type }).wire('L', 'S1.1', 'S1.2', `K.${a1}`, `K.${a2}`, 'E')
  // With S1 open no current can reach earth, so there must be no toast yet.
  expect(panel.toasts).toEqual([])
  expect(panel.tap('S1').toasts).toEqual(['漏电'])
})

test.each([
  ['N', 'on', '吸合'],
  ['L2', 'off', '仅支持AC220'],
])('a household contactor behind a lamp, between L1 and %s', (other, state, message) => {
  // The lamp lies in series with the coil, so A1 is not wired straight to a line. Between L1 and
  // L2 the coil has a supply, but not one it accepts, hence the warning.
  const panel = testPanel({ H1: 'LampSprite', K1: 'HomeAc2NoContactorSprite' })
  panel.wire('L1', 'H1.1', 'H1.2', 'K1.A1', 'K1.A2', other)
  expect([panel.state('K1'), panel.message('K1')]).toEqual([state, message])
})
