/*
 * Builds small circuits on a simulated panel and checks what DC supplies, transformers,
 * temperature controllers, glow starters and meters make of them. Each test names its devices,
 * joins terminals in pairs (`a, b, a, b`) and then reads states, bubbles, wire colours, terminal
 * codes or toasts. The panel carries its state from one call to the next, so the order of taps,
 * waits and wires is part of each case. Arrays inside `expect` are evaluated left to right, and
 * many tests rely on that to read before and after a change in one line.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/**
 * The first output pair of G1 feeds the lamp through S1, the second feeds the voltmeter directly.
 * V1 therefore shows 24 V whatever S1 does. Further wires go in `more`, in pairs.
 */
const dcLamp = (...more: string[]) =>
  testPanel({ G1: 'SwitchPowerSprite', S1: 'SpstSwitchSprite', H1: 'RedLightSprite', V1: 'VoltmeterSprite' })
    .wire('L', 'G1.L', 'N', 'G1.N', 'G1.+V1', 'S1.1', 'S1.2', 'H1.1', 'H1.2', 'G1.-V1')
    .wire('G1.+V2', 'V1.1', 'G1.-V2', 'V1.2', ...more)

test('a 24 V lamp lights on the supply, and nothing on the AC side minds', () => {
  const panel = dcLamp()
  // The first reading of H1 is taken before the tap closes S1, the second after it.
  expect([panel.state('H1'), panel.tap('S1').state('H1'), panel.state('V1')]).toEqual(['off', 'on', 'v24'])
  expect([panel.message('G1'), panel.toasts]).toEqual(['通电', []])
})

test('an earthed 24 V circuit works: no breaker trips, and earth wires keep their colour', () => {
  // Earth meets the minus at -V1 while the lamp returns to -V2, so the supply must treat its two
  // minus terminals as one conductor.
  const panel = testPanel({ Q1: 'Air2PSwitchSprite', G1: 'SwitchPowerSprite', H1: 'RedLightSprite', X1: 'PEBarSprite' })
    .wire('N', 'Q1.1', 'L', 'Q1.3', 'Q1.2', 'G1.N', 'Q1.4', 'G1.L', 'E', 'X1.1', 'X1.2', 'G1.-V1')
    .wire('X1.3', 'G1.PE', 'G1.+V1', 'H1.1', 'H1.2', 'G1.-V2')
    .tap('Q1')
    .wait(200)
  expect([panel.states('Q1', 'H1'), panel.toasts]).toEqual([['on', 'on'], []])
  // The wire between bar and case shows the earth colour, but the lamp's return keeps another one,
  // although its minus is earthed too.
  expect([panel.colour('X1.3', 'G1.PE'), panel.colour('H1.2', 'G1.-V2')]).toEqual(['#d1e231', '#4169E1'])
  // The lamp's return may even run over the earth bar.
  panel.unwire('H1.2', 'G1.-V2').wire('H1.2', 'X1.4')
  expect([panel.states('Q1', 'H1'), panel.toasts]).toEqual([['on', 'on'], []])
})

// Only one terminal is earthed in each run. Earth at the plus has to work as well as at the minus,
// since a single earth closes no second path.
test.each(['K1.13/-', 'K1.14/+'])('a 24 V relay works with an earth at its terminal %s', (end) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', K1: 'IntermediateRelayDc14Sprite' })
    .wire('L', 'G1.L', 'N', 'G1.N', 'E', end, 'G1.+V1', 'K1.14/+', 'G1.-V1', 'K1.13/-')
    .wait(100)
  expect([panel.state('K1'), panel.message('K1'), panel.toasts]).toEqual(['on', '吸合', []])
})

/**
 * Either pole will do to close the loop. With 0 V joined the current returns from G2.-V1 over
 * G2.-V2 to G1; with 24 V joined G2 itself drives the relay, over G1.+V2 and G1.+V1.
 */
const poles: [string, string, string][] = [
  ['0 V', 'G2.-V2', 'G1.-V2'],
  ['24 V', 'G2.+V2', 'G1.+V2'],
]
test.each(poles)('a relay between two DC supplies works once their %s are joined, at any terminals', (_pole, a, b) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', G2: 'SwitchPowerSprite', K1: 'IntermediateRelayDc14Sprite' })
    .wire('L', 'G1.L', 'N', 'G1.N', 'L', 'G2.L', 'N', 'G2.N', 'G1.+V1', 'K1.14/+', 'G2.-V1', 'K1.13/-')
    .wait(100)
  // Both supplies are on here, but plus of one and minus of the other have no common conductor, so
  // no current can flow.
  expect(panel.state('K1')).toBe('off')
  expect(panel.wire(a, b).wait(100).state('K1')).toBe('on')
})

test('a short circuit of the DC output is told once, until it comes back', () => {
  // S1 is closed first, so the added wire puts plus straight onto minus. The empty `wire()` adds
  // nothing, and the standing fault must not be told again.
  const panel = dcLamp().tap('S1').wire('S1.2', 'G1.-V2').wire()
  expect([panel.state('H1'), panel.toasts]).toEqual(['off', ['直流输出短路']])
  // Opening S1 ends the short circuit and closing it brings it back. That counts as a new fault,
  // and the list of toasts now holds two.
  expect(panel.tap('S1').tap('S1').toasts).toEqual(['直流输出短路', '直流输出短路'])
})

/**
 * The transformer starts on live at terminal 1 with neutral at 2, or on two different phases at 2
 * and L3. L1 on both leaves no voltage between them, so the last row stays off.
 */
const primaries: [string, string[], string][] = [
  ['220 V', ['L', 'T1.1', 'N', 'T1.2'], 'on'],
  ['two phases', ['L1', 'T1.2', 'L2', 'T1.L3'], 'on'],
  ['the same phase twice', ['L1', 'T1.2', 'L1', 'T1.L3'], 'off'],
]
test.each(primaries)('control transformer on %s', (_name, wires, state) => {
  const panel = testPanel({ T1: 'ControlTransformerSprite', V1: 'VoltmeterSprite' }).wire(
    ...wires,
    'T1.36V',
    'V1.1',
    'T1.6',
    'V1.2',
  )
  expect([panel.state('T1'), panel.state('V1')]).toEqual([state, state === 'on' ? 'v36' : 'v0'])
})

// A tap has a voltage only against the end of its own winding. The primary hangs on two phases, so
// nothing ties the secondary to neutral until T1.#6 is wired to N.
test.each([
  ['127V', 'v127'],
  ['36V', 'v36'],
  ['24V', 'v24'],
])('%s of a transformer reads nothing against neutral until its winding ends there', (tap, reading) => {
  const panel = testPanel({ T1: 'ControlTransformerSprite', V1: 'VoltmeterSprite' })
    .wire('L1', 'T1.#2', 'L2', 'T1.L3', `T1.${tap}`, 'V1.1', 'V1.2', 'N')
    .wait(100)
  expect([panel.state('V1'), panel.wire('T1.#6', 'N').state('V1')]).toEqual(['v0', reading])
})

// G1 and T1 are the sources, G2 and T2 the loads under test. Potentials alone would not tell these
// rows apart, as a 24 V tap carries live just as the 127 V tap does. The voltage class decides: 24
// V counts as below the mains, 127 V does not.
test.each([
  ['direct current', ['G1.+V1', 'G1.-V1'], 'off', 'off'],
  ['24 V of a transformer', ['T1.24V', 'T1.6'], 'off', 'off'],
  ['127 V of a transformer', ['T1.127V', 'T1.6'], 'on', 'on'],
])('a supply and a transformer that hang on %s', (_name, [live, neutral], ...states) => {
  const panel = testPanel({
    G1: 'SwitchPowerSprite',
    T1: 'ControlTransformerSprite',
    G2: 'SwitchPowerSprite',
    T2: 'ControlTransformerSprite',
  })
    .wire('L', 'G1.L', 'N', 'G1.N', 'L', 'T1.1', 'N', 'T1.2')
    .wire(live!, 'G2.L', neutral!, 'G2.N', live!, 'T2.1', neutral!, 'T2.2')
    .wait(100)
  expect(panel.states('G2', 'T2')).toEqual(states)
})

test('an earthed tap of the control transformer leaks, an earthed neutral does not; neither trips', () => {
  const panel = testPanel({ Q1: 'AirSwitchSprite', T1: 'ControlTransformerSprite' })
    .wire('L', 'Q1.1', 'Q1.2', 'T1.1', 'N', 'T1.2', 'T1.6', 'E')
    .tap('Q1')
    .wait(100)
  // T1.6 is the end of the winding and carries neutral, so earth there raises no leakage message.
  expect([panel.states('Q1', 'T1'), panel.message('T1')]).toEqual([['on', 'on'], ''])
  panel.unwire('T1.6', 'E').wire('T1.24V', 'E')
  // Now earth reaches a tap that carries live. The fault stays on the secondary side, which passes
  // no short circuit on, so Q1 holds.
  expect([panel.states('Q1', 'T1'), panel.message('T1')]).toEqual([['on', 'on'], '漏电'])
  // The transformer notes an earthed tap afresh on every run, so the bubble goes as soon as the
  // wire does.
  expect(panel.unwire('T1.24V', 'E').message('T1')).toBe('')
})

/** A relay and a light at 24 V behind a switch; `0` is where their current returns. */
const lowVoltage = (...wires: string[]) =>
  testPanel({
    Q1: 'Air2PSwitchSprite',
    T1: 'ControlTransformerSprite',
    F1: 'Fuse1PSprite',
    S1: 'SpstSwitchSprite',
    K1: 'IntermediateRelayAc8Sprite',
    H1: 'RedLightSprite',
    X1: 'PEBarSprite',
    M1: 'ThreePhaseMotorSprite',
    G1: 'SwitchPowerSprite',
  })
    .wire('L1', 'Q1.1', 'L2', 'Q1.3', 'Q1.2', 'T1.2', 'Q1.4', 'T1.L3', 'T1.24V', 'F1.1', 'F1.2', 'S1.1')
    .wire('S1.2', 'K1.#7', 'S1.2', 'H1.1', 'K1.#8', 'X1.1', 'H1.2', 'X1.2', ...wires)
    .tap('Q1')
    .tap('S1')
    .wait(100)

/**
 * In every row the bar X1 gathers the returns of relay and lamp, and T1.6 is joined to it. Only
 * the place of the earth differs. In the last row the return passes through G1, which has no
 * supply of its own: its two minus terminals are joined even when it is off.
 */
const earths: [string, string[]][] = [
  ['nowhere', ['T1.6', 'X1.4']],
  ['at the transformer', ['T1.6', 'X1.4', 'E', 'T1.6', 'X1.3', 'M1.PE']],
  ['at the bar', ['T1.6', 'X1.4', 'E', 'X1.5', 'X1.3', 'M1.PE']],
  ['at the relay', ['T1.6', 'X1.4', 'E', 'K1.#8', 'X1.3', 'M1.PE']],
  ['over both terminals of a minus', ['T1.6', 'G1.-V1', 'G1.-V2', 'E', 'E', 'X1.4', 'X1.3', 'M1.PE']],
]
test.each(earths)('a control circuit behind a transformer works, earthed %s', (_where, wires) => {
  const panel = lowVoltage(...wires)
  expect([panel.states('Q1', 'T1', 'K1', 'H1'), panel.toasts]).toEqual([['on', 'on', 'on', 'on'], []])
  // Live of the mains against earth is no return to the transformer.
  panel.unwire('S1.2', 'H1.1').wire('L', 'H1.1', ...(wires.includes('E') ? [] : ['E', 'X1.5']))
  // The lamp now hangs between mains live and the earthed bar; the row without an earth gets one
  // for this. K1 must still follow S1 alone: on while its 24 V arrive, off once S1 opens, although
  // its other terminal shares the bar with the lamp.
  expect([panel.state('K1'), panel.tap('S1').state('K1')]).toEqual(['on', 'off'])
})

test('a short circuit behind a transformer blows the fuse there, or trips the breaker before it', () => {
  // The jumper across the relay coil lies behind F1, so the short-circuit current runs through the
  // fuse and Q1 stays on.
  const panel = lowVoltage('T1.6', 'X1.4').wire('K1.#7', 'K1.#8').wait(100)
  expect([panel.message('F1'), panel.states('Q1', 'K1'), panel.toasts]).toEqual(['熔断', ['on', 'off'], ['处理短路']])
  // The jumper has to go before the tap renews the fuse, or the new one would face the same short
  // circuit.
  panel.unwire('K1.#7', 'K1.#8').tap('F1').wait(100)
  expect(panel.state('K1')).toBe('on')
  // This wire joins tap and winding end before F1. The fuse is not in that loop and stays whole,
  // which leaves the breaker on the primary side to trip.
  panel.wire('T1.24V', 'T1.6').wait(100)
  expect([panel.message('F1'), panel.message('Q1'), panel.states('Q1', 'T1', 'K1')]).toEqual([
    '',
    '跳闸',
    ['off', 'off', 'off'],
  ])
})

test('the secondary wires of a current transformer show its phase and its return, also with an earth', () => {
  const panel = testPanel({ T1: 'InstrumentTransformerSprite', A1: 'AmmeterSprite', H1: 'LampSprite' })
    .wire('L2', 'T1.P1', 'T1.P2', 'H1.1', 'H1.2', 'N')
    .wire('T1.S1', 'A1.1', 'A1.2', 'T1.S2')
  // A function, because the colours are read again after S2 is earthed.
  const colours = () => [panel.colour('T1.S1', 'A1.1'), panel.colour('A1.2', 'T1.S2')]
  expect(colours()).toEqual(['#008000', '#D7973D'])
  // The primary runs on L2, so S1 keeps the colour for L2 either way. An earthed S2 is no longer
  // fed its own potential and takes the earth colour, while the ammeter goes on reading.
  expect(panel.wire('T1.S2', 'E').state('A1')).toBe('on')
  expect(colours()).toEqual(['#008000', '#d1e231'])
})

/**
 * Two ends on L2 differ in nothing and read 0. Earth against a hot conductor reads 220 V but lets
 * current leak, whichever terminal it is on; earth against neutral does neither.
 */
const readings: [string, string, string, string][] = [
  ['L', 'N', 'v220', ''],
  ['L1', 'L2', 'v380', ''],
  ['L2', 'L2', 'v0', ''],
  ['E', 'L', 'v220', '漏电'],
  ['L3', 'E', 'v220', '漏电'],
  ['E', 'N', 'v0', ''],
]
test.each(readings)('voltmeter between %s and %s', (a, b, state, message) => {
  const panel = testPanel({ V1: 'VoltmeterSprite' }).wire(a, 'V1.1', b, 'V1.2')
  expect([panel.state('V1'), panel.message('V1')]).toEqual([state, message])
})

test('a temperature controller heats, alarms on a tap and forgets it without supply', () => {
  // COM and ALM11 take live directly, not through S1, so the contacts can still be read when the
  // controller has lost its supply.
  const panel = testPanel({ S1: 'SpstSwitchSprite', B1: 'TemperatureControllerSprite' })
    .wire('L', 'S1.1', 'S1.2', 'B1.A1', 'B1.A2', 'N', 'L', 'B1.COM', 'L', 'B1.ALM11')
    .tap('S1')
  // Code 1 is live and 2 a terminal that nothing reaches. At rest from heating, `[1, 2, 2]` means
  // COM is on NO and the alarm contact is open.
  const out = () => ['NO', 'NC', 'ALM12'].map((mark) => panel.code(`B1.${mark}`))
  expect([panel.message('B1'), out()]).toEqual(['稳态运行', [1, 2, 2]])
  expect([panel.tap('B1').message('B1'), out()]).toEqual(['超限告警', [2, 1, 1]])
  // Without supply COM stays on NC, its resting side, but the alarm contact opens: the alarm did
  // not outlast the supply.
  expect([panel.tap('S1').message('B1'), out()]).toEqual(['', [2, 1, 2]])
})

test('the solid-state controller sends out live and neutral of its own supply', () => {
  // Neutral and live are swapped at A1 and A2 on purpose. The outputs go by potential and not by
  // terminal, so LO still gets live and NO neutral.
  const panel = testPanel({ B1: 'TemperatureControllerSsrSprite' }).wire('N', 'B1.A1', 'L', 'B1.A2')
  expect([panel.code('B1.LO'), panel.code('B1.NO')]).toEqual([1, 0])
  panel.tap('B1')
  expect([panel.code('B1.LO'), panel.code('B1.NO')]).toEqual([2, 2])
})

test.each([
  ['L', 'N'],
  ['L3', 'N'],
  ['L1', 'L2'],
  ['L1', 'L3'],
  ['L3', 'L2'],
])('a glow starter between %s and %s flashes three times and opens', (one, other) => {
  const panel = testPanel({ X1: 'GlowStarterSprite' }).wire(one, 'X1.1', other, 'X1.2')
  // Each wait matches one step of 500 ms: steps 0, 2 and 4 glow, 1, 3 and 5 are dark, and step 6
  // opens after 3.5 seconds.
  const shown = [1, 2, 3, 4, 5, 6, 7].map(() => panel.wait(500).message('X1'))
  expect(shown).toEqual(['放电', '', '放电', '', '放电', '', '断开'])
  // The same conductor on both ends gives no voltage, and 24 V DC is too little, so neither may
  // start the first flash.
  expect(testPanel({ X1: 'GlowStarterSprite' }).wire(one, 'X1.1', one, 'X1.2').wait(500).message('X1')).toBe('')
  const low = testPanel({ X1: 'GlowStarterSprite', G1: 'SwitchPowerSprite' })
  low.wire('L', 'G1.L', 'N', 'G1.N', 'G1.+V1', 'X1.1', 'G1.-V1', 'X1.2')
  expect(low.wait(500).message('X1')).toBe('')
})

test('the autotransformer feeds its taps once its star point is closed', () => {
  const panel = testPanel({ T1: 'AutoTransformerSprite' }).wire(
    'L1',
    'T1.A',
    'L3',
    'T1.B',
    'L2',
    'T1.C',
    'T1.X',
    'T1.Y',
  )
  // All three phases are there, in any order, but X and Y alone don't close the star. It takes Z
  // as well.
  expect([panel.state('T1'), panel.code('T1.a1')]).toEqual(['off', 2])
  expect([panel.wire('T1.Y', 'T1.Z').state('T1'), panel.code('T1.a1')]).toEqual(['on', 1000])
})

test('a voltmeter reads less at the taps of an autotransformer, and all of it past them', () => {
  const panel = testPanel({
    T1: 'AutoTransformerSprite',
    S1: 'Air3PSwitchSprite',
    M: 'ThreePhaseMotorSprite',
    V1: 'VoltmeterSprite',
    V2: 'VoltmeterSprite',
    V3: 'VoltmeterSprite',
    V4: 'VoltmeterSprite',
  }).wire('L1', 'T1.A', 'L2', 'T1.B', 'L3', 'T1.C', 'T1.X', 'T1.Y', 'L1', 'S1.1', 'L2', 'S1.3', 'L3', 'S1.5')
  // The motor can be fed from the first taps or, through S1, from the mains. V1 reads at the
  // motor, V2 at the second taps, V3 at the mains and V4 from a first tap to neutral.
  panel.wire('T1.a1', 'M.U', 'T1.b1', 'M.V', 'T1.c1', 'M.W', 'S1.2', 'M.U', 'S1.4', 'M.V', 'S1.6', 'M.W')
  panel.wire('M.U', 'V1.1', 'M.V', 'V1.2', 'T1.a2', 'V2.1', 'T1.c2', 'V2.2', 'T1.A', 'V3.1', 'T1.B', 'V3.2')
  panel.wire('T1.c1', 'V4.1', 'N', 'V4.2')
  const read = () => panel.wait(100).states('V1', 'V2', 'V3', 'V4')
  expect(read()).toEqual(['v0', 'v0', 'v380', 'v0'])
  // `wire` returns the panel, so `&&` only puts the reading after it. The taps give 220 V between
  // phases, and so 220 / √3 = 127 V against neutral.
  expect([panel.wire('T1.Y', 'T1.Z') && read(), panel.state('M')]).toEqual([
    ['v220', 'v220', 'v380', 'v127'],
    'forward',
  ])
  // The motor runs on the mains, and the transformer has been cut off.
  expect(panel.unwire('T1.Y', 'T1.Z').tap('S1') && read()).toEqual(['v380', 'v0', 'v380', 'v220'])
})

test('a glow starter flashes and opens, and is dark as soon as its supply is off', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', V1: 'GlowStarterSprite' })
    .wire('L', 'S1.1', 'S1.2', 'V1.#1', 'V1.#2', 'N')
    .tap('S1')
  // Ten waits cover 5 seconds, more than the 3.5 a full cycle takes. The set keeps each bubble
  // once, in order of first appearance.
  const words = () => [...new Set(Array.from({ length: 10 }, () => panel.wait(500).message('V1')))]
  expect(panel.wait(600).message('V1')).toBe('放电')
  // The supply goes off during the first flash. The pending step must be cancelled, or a later
  // flash would turn up here. Switched on again, the cycle starts from its beginning.
  expect(panel.tap('S1') && words()).toEqual([''])
  expect(panel.tap('S1') && words()).toEqual(['放电', '', '断开'])
})

// The same live feeds the device and sits on its own output, where the device puts another
// potential once it is on. Such feedback could switch it on and off without end.
test.each([
  ['SwitchPowerSprite', ['S1.2', 'G1.L', 'N', 'G1.N', 'S1.2', 'G1.-V1']],
  ['ControlTransformerSprite', ['S1.2', 'G1.#1', 'N', 'G1.#2', 'S1.2', 'G1.#6']],
])('the switched live on an output of a %s is a fault that comes to rest', (type, wires) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', G1: type })
    .wire('L', 'S1.1', ...wires)
    .tap('S1')
    .wait(100)
  // Whatever fault is shown, the runs must end in a settled state and not at the limit that raises
  // the toast below.
  expect(panel.panel.circuit.coordinator.getLastMetrics()!.stable).toBe(true)
  expect(panel.toasts).not.toContain('电路状态未稳定，请检查互锁或循环控制')
})
