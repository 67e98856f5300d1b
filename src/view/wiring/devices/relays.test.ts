/*
 * Wires small panels by terminal names, taps devices, lets time pass and compares the states,
 * messages and potentials that follow. Coils and solid-state inputs come first, then the safety
 * relay and the protective devices. Calls on a panel change it and can be chained, so the order
 * inside a compared array matters: its items are evaluated from left to right, and each sees what
 * the earlier ones left behind.
 */
import { expect, test, vi } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const coils: [string, string, string, string, string][] = [
  ['IntermediateRelay1Sprite', 'L1', 'N', 'on', '吸合'],
  ['IntermediateRelayAc8Sprite', 'L', 'N', 'on', '吸合'],
  ['IntermediateRelayAc8Sprite', 'G1.+V1', 'G1.-V1', 'off', '仅支持AC'],
  ['IntermediateRelayAc14Sprite', 'T1.24V', 'T1.6', 'on', '吸合'],
  ['IntermediateRelayDc14Sprite', 'G1.+V1', 'G1.-V1', 'on', '吸合'],
  ['IntermediateRelayDc14Sprite', 'G1.-V1', 'G1.+V1', 'off', '14正13负'],
  ['IntermediateRelayDc8Sprite', 'L', 'N', 'off', '仅支持DC'],
  ['IntermediateRelayDc8Sprite', 'T1.24V', 'T1.6', 'on', '吸合'],
]
test.each(coils)('coil of %s between %s and %s', (type, a, b, state, message) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', T1: 'ControlTransformerSprite', K: type }).wire(
    ...['L', 'G1.L', 'N', 'G1.N', 'L', 'T1.1', 'N', 'T1.2'],
  )
  // A relay with 14 pins has its coil at positions 13 and 14, the others at 7 and 8; # addresses a
  // terminal by position.
  const coil = panel.device('K').record.pins.length === 14 ? ['13', '14'] : ['7', '8']
  panel.wire(a, `K.#${coil[0]}`, b, `K.#${coil[1]}`)
  expect([panel.state('K'), panel.message('K')]).toEqual([state, message])
})

/**
 * The last row takes plus from the controller's output but returns to the mains neutral: that is
 * neither DC in either direction nor AC, so the relay stays off without a message.
 */
const inputs: [string, string, string, string][] = [
  ['B.LO', 'B.NO', 'on', '吸合'],
  ['B.NO', 'B.LO', 'off', 'A1正A2负'],
  ['G.+V1', 'G.-V1', 'on', '吸合'],
  ['L', 'N', 'off', '仅支持DC'],
  ['L1', 'L2', 'off', '仅支持DC'],
  ['TC.24V', 'TC.6', 'off', '仅支持DC'],
  ['B.LO', 'N', 'off', ''],
]
test.each(inputs)('a solid-state relay between %s and %s', (a1, a2, state, message) => {
  const panel = testPanel({
    B: 'TemperatureControllerSsrSprite',
    G: 'SwitchPowerSprite',
    TC: 'ControlTransformerSprite',
    K: 'SolidStateRelaySprite',
    H: 'HeatingTubeSprite',
  })
    .wire('L', 'B.A1', 'N', 'B.A2', 'L', 'G.L', 'N', 'G.N', 'L', 'TC.#1', 'N', 'TC.#2')
    .wire(a1, 'K.A1', a2, 'K.A2', 'L1', 'K.1', 'K.2', 'H.1', 'H.2', 'N')
    .wait(100)
  expect([panel.state('K'), panel.message('K'), panel.state('H')]).toEqual([state, message, state])
  // Over its limit the controller lets go.
  if (a1 === 'B.LO') expect(panel.tap('B').wait(100).states('K', 'H')).toEqual(['off', 'off'])
})

test('a safety relay waits for its reset whenever power or a channel comes, also the first time', () => {
  const panel = testPanel({
    Q1: 'AirSwitchSprite',
    S1: 'SelfLockSwitchRedSprite',
    S2: 'ComplexSwitchGreenSprite',
    K1: 'SafetyRelay1Sprite',
  }).wire('L', 'Q1.1', 'Q1.2', 'K1.A1', 'N', 'K1.A2', 'K1.S21', 'K1.S22')
  panel.wire('K1.S11', 'S1.11/NC', 'S1.12/NC', 'K1.S12', 'K1.S52', 'S2.23/NO', 'S2.24/NO', 'K1.S34')
  // The state is read after the release, so "on" also shows that the relay holds itself in once
  // the reset loop is open again.
  const reset = () => panel.press('S2').release('S2').state('K1')
  // Without power a reset doesn't count.
  expect([reset(), panel.tap('Q1').state('K1'), reset()]).toEqual(['off', 'off', 'on'])
  expect([panel.tap('S1').state('K1'), panel.tap('S1').state('K1'), reset()]).toEqual(['off', 'off', 'on'])
  expect([panel.tap('Q1').state('K1'), reset(), panel.tap('Q1').state('K1'), reset()]).toEqual([
    'off',
    'off',
    'off',
    'on',
  ])
  // Nor does one while the emergency stop is pressed.
  expect([panel.tap('S1') && reset(), panel.tap('S1').state('K1'), reset()]).toEqual(['off', 'off', 'on'])
})

test('a safety relay with its reset loop bridged starts by itself', () => {
  const panel = testPanel({ Q1: 'AirSwitchSprite', S1: 'SelfLockSwitchRedSprite', K1: 'SafetyRelay1Sprite' })
  panel.wire('L', 'Q1.1', 'Q1.2', 'K1.A1', 'N', 'K1.A2', 'K1.S21', 'K1.S22', 'K1.S52', 'K1.S34')
  panel.wire('K1.S11', 'S1.11/NC', 'S1.12/NC', 'K1.S12')
  const states = ['Q1', 'Q1', 'Q1', 'S1', 'S1'].map((name) => panel.tap(name).state('K1'))
  expect(states).toEqual(['on', 'off', 'on', 'off', 'on'])
})

test('a thermal relay stops a starter through its auxiliary contact only', () => {
  const panel = testPanel({ FR: 'ThermalRelaySprite' }).wire('L1', 'FR.1/L1', 'L', 'FR.95/NC', 'L', 'FR.97/NO')
  const through = () => ['2/T1', '96/NC', '98/NO'].map((mark) => panel.code(`FR.${mark}`))
  expect(through()).toEqual([1000, 1, 2])
  expect([panel.tap('FR').message('FR'), through()]).toEqual(['过载', [1000, 2, 1]])
  expect([panel.tap('FR').message('FR'), through()]).toEqual(['', [1000, 1, 2]])
})

test('motor protectors watch the phases; a tap overloads them', () => {
  // L3 and L2 are swapped at the inputs, and the protector still goes on: it looks for a missing
  // phase, not for their order.
  const panel = testPanel({ S1: 'SpstSwitchSprite', F1: 'MotorIntegratedProtectorNcSprite' })
    .wire('L1', 'F1.1', 'L3', 'F1.2', 'L2', 'S1.1', 'S1.2', 'F1.3')
    .tap('S1')
  expect(panel.state('F1')).toBe('normal')
  expect([panel.wire('L', 'F1.A1', 'N', 'F1.A2').state('F1'), panel.message('F1')]).toEqual(['on', '运行'])
  // A lost phase outranks the overload and, in a protector with its own supply, clears it. So
  // closing S1 again leads to "on" without a second tap.
  expect([panel.tap('F1').state('F1'), panel.tap('S1').state('F1'), panel.tap('S1').state('F1')]).toEqual([
    'overload',
    'phaseLoss',
    'on',
  ])
})

/**
 * The two with A1 and A2 take their supply from L1 ahead of the contactor, so they stay alive when
 * it drops out. The third has no supply terminals, and its healthy message is empty.
 */
const protectors: [type: string, supply: string[], contact: [string, string], healthy: string][] = [
  ['MotorIntegratedProtectorNcSprite', ['L1', 'F1.A1', 'N', 'F1.A2'], ['F1.NC1', 'F1.NC2'], '运行'],
  ['MotorIntegratedProtectorNoSprite', ['L1', 'F1.A1', 'N', 'F1.A2'], ['F1.NO1', 'F1.NO2'], '运行'],
  ['MotorIntegratedProtectorNcJd8Sprite', [], ['F1.NC1', 'F1.NC2'], ''],
]
/** Behind the contactor that it lets drop out; S1 is the wire of one phase. */
const protectedMotor = (type: string, supply: string[]) =>
  testPanel({
    S1: 'SpstSwitchSprite',
    KM: 'AcContactorSprite',
    F1: type,
    M: 'ThreePhaseMotorSprite',
    SB: 'ComplexSwitchGreenSprite',
    SA: 'SpstSwitchSprite',
  })
    .wire('L1', 'KM.1/L1', 'L2', 'S1.1', 'S1.2', 'KM.3/L2', 'L3', 'KM.5/L3', 'N', 'KM.A2', ...supply)
    .wire('KM.2/T1', 'F1.1', 'KM.4/T2', 'F1.2', 'KM.6/T3', 'F1.3', 'F1.6', 'M.U', 'F1.5', 'M.V', 'F1.4', 'M.W')
    .tap('S1')

test.each(protectors)('%s says why it tripped until the next healthy start', (type, supply, [from, to], healthy) => {
  // The protector's contact lies in series with the contactor's coil. SB starts the contactor,
  // whose own contact 53/54 then bridges SB and keeps it in.
  const panel = protectedMotor(type, supply).wire('L1', from, to, 'SB.23/NO', 'SB.24/NO', 'KM.A1')
  panel.wire(to, 'KM.53/NO', 'KM.54/NO', 'KM.A1')
  const start = () => panel.press('SB').wait(100).release('SB').wait(100)
  const seen = () => [panel.state('KM'), panel.message('F1')]
  expect(start() && seen()).toEqual(['down', healthy])
  // Opening S1 takes away L2, the protector's contact opens and the contactor drops out. That
  // leaves all three inputs dead, yet the message has to stay.
  expect(panel.tap('S1').wait(100) && seen()).toEqual(['up', '断相'])
  // At once it can't be started, after two seconds it can, and finds the same.
  const pull = vi.spyOn(panel.device('KM'), 'setState')
  // Within the two seconds the contact is still open, so SB doesn't reach the coil and setState
  // isn't called. Afterwards the contactor pulls in once, the protector finds the phase missing
  // again, and it drops out.
  expect([start() && seen(), pull.mock.calls]).toEqual([['up', '断相'], []])
  expect([panel.wait(2000) && start() && seen(), pull.mock.calls]).toEqual([
    ['up', '断相'],
    [['down'], ['up']],
  ])
  panel.tap('S1').wait(10_000)
  // Whoever has repaired the wire had switched everything off.
  if (supply.length > 0) expect(panel.unwire('N', 'F1.A2').wait(3000).message('F1')).toBe('')
  // Back on its supply the protector shows the lost phase again, because switching off didn't
  // clear it; the next start with three phases does.
  expect([panel.wire(...supply) && seen(), start() && seen()]).toEqual([
    ['up', '断相'],
    ['down', healthy],
  ])
  // Taken out of its circuit it has nothing more to say of it.
  panel.tap('S1').wait(100).unwire('KM.2/T1', 'F1.1').unwire('KM.4/T2', 'F1.2')
  // With one of the three inputs still wired the message stays; it goes with the last wire.
  expect([panel.message('F1'), panel.unwire('KM.6/T3', 'F1.3').message('F1')]).toEqual(['断相', healthy])
})

test('a phase that is lost twice keeps the contact open for two seconds from the second time on', () => {
  const panel = testPanel({ Q: 'Air3PSwitchSprite', S1: 'SpstSwitchSprite', F1: 'MotorIntegratedProtectorNcSprite' })
  panel.wire('L1', 'Q.1', 'L2', 'Q.3', 'L3', 'Q.5', 'L1', 'F1.A1', 'N', 'F1.A2')
  panel.wire('Q.2', 'F1.1', 'Q.4', 'S1.1', 'S1.2', 'F1.2', 'Q.6', 'F1.3').tap('Q').tap('S1')
  // The first loss starts the two seconds, and S1 closes again after one: the protector is on
  // while that timer still runs.
  expect(panel.tap('S1').wait(1000).tap('S1').state('F1')).toBe('on')
  panel.tap('S1').tap('Q')
  // The second loss cancels the first timer, which had 1000 ms left, and starts its own. So the
  // contact is still held open at 1900 ms, but no longer at 2100 ms.
  expect([panel.wait(1900).state('F1'), panel.wait(200).state('F1')]).toEqual(['phaseLoss', 'phaseLossOver'])
})

test.each(protectors)('a contactor on a switch does not chatter behind %s', (type, supply, [from, to]) => {
  // SA feeds the coil for as long as it is closed, so the contactor pulls in by itself each time
  // the protector's contact closes.
  const panel = protectedMotor(type, supply).wire('L1', from, to, 'SA.1', 'SA.2', 'KM.A1').tap('SA').wait(100)
  expect(panel.state('KM')).toBe('down')
  // S1 is tapped before the spy is set, so the first drop-out isn't counted.
  const pull = vi.spyOn(panel.tap('S1').device('KM'), 'setState')
  const words = new Set(Array.from({ length: 100 }, () => panel.wait(97).message('KM')))
  expect([...words].filter((word) => word.includes('震荡'))).toEqual([])
  // The loop above lasts 100 × 97 = 9700 ms. The contact closes about every two seconds, four
  // times in all, and each time gives one "down" and one "up": 8 calls.
  expect([panel.message('F1'), pull.mock.calls.length]).toEqual(['断相', 8])
  expect([panel.tap('S1').wait(3000).state('KM'), panel.wait(5000).state('KM')]).toEqual(['down', 'down'])
})

const phases: [string, string[], string, string][] = [
  ['in order', ['L1', 'K.5', 'L2', 'K.6', 'L3', 'K.7'], 'normal', ''],
  ['in order from the second', ['L2', 'K.5', 'L3', 'K.6', 'L1', 'K.7'], 'normal', ''],
  ['in order from the third', ['L3', 'K.5', 'L1', 'K.6', 'L2', 'K.7'], 'normal', ''],
  ['turned', ['L1', 'K.5', 'L3', 'K.6', 'L2', 'K.7'], 'fault', '相序颠倒'],
  ['turned from the third', ['L3', 'K.5', 'L2', 'K.6', 'L1', 'K.7'], 'fault', '相序颠倒'],
  ['one missing', ['L1', 'K.5', 'L2', 'K.6'], 'fault', '缺相'],
  ['none', [], 'fault', ''],
]
test.each(phases)('phase monitor, phases %s', (_case, wires, state, message) => {
  const panel = testPanel({ K: 'PhaseMonitorRelaySprite' }).wire(
    'L',
    'K.8/NC',
    'L',
    'K.6/NO',
    ...wires.map((end) => end.replace('K.', 'K.#')),
  )
  expect([panel.state('K'), panel.message('K')]).toEqual([state, message])
  expect([panel.code('K.7/NC'), panel.code('K.5/NO')]).toEqual(state === 'normal' ? [2, 1] : [1, 2])
})

test('a voltage protector lets the supply through after five good seconds', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', F1: 'Ouvp2PSprite' })
    .wire('N', 'F1.IN-N', 'L', 'S1.1', 'S1.2', 'F1.IN-L')
    .tap('S1')
    .wait(4000)
  expect([panel.state('F1'), panel.code('F1.OUT-L')]).toEqual(['delay', 2])
  // Switching S1 off and on discards the 4000 ms already waited: after another 4990 ms it is still
  // in delay, and 20 ms more complete the new five seconds.
  expect(panel.tap('S1').tap('S1').wait(4990).state('F1')).toBe('delay')
  expect([panel.wait(20).state('F1'), panel.code('F1.OUT-L')]).toEqual(['on', 1])
})

test.each([
  ['G1.+V1', 'G1.-V1'],
  ['T1.24V', 'T1.6'],
])('a voltage protector takes %s for no supply', (live, back) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', T1: 'ControlTransformerSprite', F1: 'Ouvp2PSprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'L', 'T1.1', 'N', 'T1.2', live, 'F1.IN-L', back, 'F1.IN-N')
  expect(panel.wait(6000).state('F1')).toBe('off')
})

test('a stored voltage fault trips the protector a second later; once it is gone, the delay begins anew', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', F1: 'Ouvp2PSprite' })
  // Without an argument it clears the mark. The run makes the protector look at the mark at once.
  const mark = (voltageFault?: unknown) => {
    panel.device('F1').takeData({ voltageFault })
    panel.panel.circuit.run()
  }
  panel.wire('N', 'F1.IN-N', 'L', 'S1.1', 'S1.2', 'F1.IN-L').tap('S1').wait(5100)
  mark('over')
  expect([panel.wait(900).state('F1'), panel.code('F1.OUT-L')]).toEqual(['on', 1])
  expect([panel.wait(200).state('F1'), panel.code('F1.OUT-L')]).toEqual(['fault', 2])
  expect(panel.wait(20_000).state('F1')).toBe('fault')
  mark()
  expect(panel.state('F1')).toBe('delay')
  // Its countdown finds the fault before the next run does.
  panel.device('F1').takeData({ voltageFault: true })
  expect(panel.wait(1000).state('F1')).toBe('fault')
  // It trips once, and its lamp stops blinking with the supply, whoever finds the fault first.
  mark()
  // The countdown begun by the line before and the trip begun here both come due after 1000 ms.
  // Whichever runs first cancels the other.
  mark('over')
  panel.wait(3000)
  mark()
  expect(panel.tap('S1').state('F1')).toBe('off')
  const lamps = () => panel.device('F1').node.children.map(({ opacity }) => opacity)
  const dark = lamps()
  // The readings at 600 and 1100 ms lie past one and two blinks of 500 ms, so a blink timer left
  // running would change a lamp.
  expect([panel.wait(600) && lamps(), panel.wait(500) && lamps()]).toEqual([dark, dark])
  panel.tap('S1')
  expect(panel.tap('S1').state('F1')).toBe('off')
  // Without a supply nothing trips, nor with a mark that is none.
  panel.tap('S1').wait(500).tap('S1')
  expect(panel.wait(2000).state('F1')).toBe('off')
  // Only true, "over" and "under" count as a fault; with another mark the delay starts as usual.
  mark('no')
  expect(panel.tap('S1').state('F1')).toBe('delay')
})

test('a breaker says that it has tripped until it is switched on again', () => {
  const panel = testPanel({ Q1: 'AirSwitchSprite' }).wire('L', 'Q1.1', 'Q1.2', 'N').tap('Q1')
  expect([panel.state('Q1'), panel.message('Q1')]).toEqual(['off', '跳闸'])
  expect([panel.unwire('Q1.2', 'N').message('Q1'), panel.tap('Q1').message('Q1')]).toEqual(['跳闸', ''])
})

test('a fuse blows in a short circuit and is replaced by a tap', () => {
  const panel = testPanel({ F1: 'Fuse1PSprite' }).wire('L', 'F1.1', 'F1.2', 'N')
  expect([panel.message('F1'), panel.code('F1.2')]).toEqual(['熔断', 0])
  // The short circuit is removed first, as a new fuse would otherwise face it again.
  panel.unwire('F1.2', 'N').tap('F1')
  expect([panel.message('F1'), panel.code('F1.2')]).toEqual(['', 1])
})
