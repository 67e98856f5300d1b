/*
 * Puts lamps, lights, a buzzer, a valve and other loads on a test panel, feeds them in different
 * ways and checks the state that each one shows. The strings given to wire are taken in pairs, two
 * ends to a wire, and unwire names the same pair to remove it. Calls chain on one panel, so each
 * look depends on what went before: a switch stays as it was tapped, and toasts pile up.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test('two-way switches light a lamp from either end of the stairs', () => {
  const panel = testPanel({ S1: 'OnOffSprite', S2: 'OnOffSprite', H1: 'LampSprite' }).wire(
    'L',
    'S1.L',
    'S1.L1',
    'S2.L1',
    'S1.L2',
    'S2.L2',
    'S2.L',
    'H1.1',
    'H1.2',
    'N',
  )
  // Both switches rest in the same position, so they meet on one of the two wires between them and
  // the lamp burns before any tap. Each tap moves one switch to the other wire.
  expect(panel.state('H1')).toBe('on')
  expect(panel.tap('S1').state('H1')).toBe('off')
  expect(panel.tap('S2').state('H1')).toBe('on')
  expect(panel.tap('S1').state('H1')).toBe('off')
})

test('lamps in series light together and go out together', () => {
  const panel = testPanel({ H1: 'LampSprite', H2: 'LampSprite', H3: 'LampSprite' }).wire(
    'L',
    'H1.1',
    'H1.2',
    'H2.1',
    'H2.2',
    'H3.1',
    'H3.2',
    'N',
  )
  expect(panel.states('H1', 'H2', 'H3')).toEqual(['on', 'on', 'on'])
  expect(panel.unwire('H3.2', 'N').states('H1', 'H2', 'H3')).toEqual(['off', 'off', 'off'])
})

test('a lamp is dark before the coils that hang behind it', () => {
  const panel = testPanel({ H1: 'LampSprite', K1: 'AcContactorSprite', K2: 'AcContactorSprite' })
  // Both coils hang side by side between H1.2 and L2. A contactor shows down once its coil has
  // pulled in.
  panel.wire('L1', 'H1.1', 'H1.2', 'K1.A1', 'K1.A2', 'L2', 'H1.2', 'K2.A1', 'K2.A2', 'L2')
  expect(panel.states('H1', 'K1')).toEqual(['off', 'down'])
})

test('a lamp glows on 24 V; two in series stay dark together', () => {
  const panel = testPanel({ G: 'SwitchPowerSprite', H1: 'LampSprite', H2: 'LampSprite' })
  panel.wire('L', 'G.L', 'N', 'G.N', 'G.+V1', 'H1.1', 'H1.2', 'G.-V1')
  // halfOn takes the whole 24 V across one lamp. With H2 in the same path isInSeries holds, and
  // brightness answers off for both.
  expect(panel.state('H1')).toBe('halfOn')
  panel.unwire('H1.2', 'G.-V1').wire('H1.2', 'H2.1', 'H2.2', 'G.-V1')
  expect(panel.states('H1', 'H2')).toEqual(['off', 'off'])
})

/** A lamp H3 shines by itself, so that the others could be mistaken for its neighbours. */
const mixed: [string, string[], string[]][] = [
  ['one with an open switch in its neutral', ['L', 'H1.1', 'H1.2', 'S1.1', 'S1.2', 'N'], ['off', 'off', 'on']],
  ['one with both ends on live', ['L', 'H1.1', 'L', 'H1.2'], ['off', 'off', 'on']],
  ['one with both ends on neutral', ['N', 'H1.1', 'N', 'H1.2'], ['off', 'off', 'on']],
  ['two in series', ['L', 'H1.1', 'H1.2', 'H2.1', 'H2.2', 'N'], ['on', 'on', 'on']],
  ['the second one bridged', ['L', 'H1.1', 'H1.2', 'H2.1', 'H2.2', 'N', 'H2.1', 'N'], ['on', 'off', 'on']],
  ['the first one bridged', ['L', 'H1.1', 'H1.2', 'H2.1', 'H2.2', 'N', 'H2.1', 'L'], ['off', 'on', 'on']],
  [
    'the middle one of three bridged',
    ['L', 'H1.1', 'H1.2', 'H2.1', 'H2.2', 'H3.1', 'H2.1', 'H2.2'],
    ['on', 'off', 'on'],
  ],
  ['two in parallel before a third', ['L', 'H1.1', 'L', 'H2.1', 'H1.2', 'H2.2', 'H2.2', 'H3.1'], ['on', 'on', 'on']],
  ['two phases over a common point', ['L1', 'H1.1', 'L2', 'H2.1', 'H1.2', 'H2.2'], ['on', 'on', 'on']],
]
test.each(mixed)('lamps beside a shining one: %s', (_case, wires, states) => {
  const panel = testPanel({ H1: 'LampSprite', H2: 'LampSprite', H3: 'LampSprite', S1: 'SpstSwitchSprite' })
  // H3 gets its own L unless the row wires H3.1 itself, as in the row with three lamps: there its
  // current has to come through H1 and the bridge over H2.
  panel.wire('H3.2', 'N', ...(wires.includes('H3.1') ? [] : ['L', 'H3.1'])).wire(...wires)
  expect(panel.states('H1', 'H2', 'H3')).toEqual(states)
})

test('a lamp in series shines again as soon as its bridge opens', () => {
  const panel = testPanel({ H1: 'LampSprite', H2: 'LampSprite', S1: 'SpstSwitchSprite' })
    .wire('L', 'H1.1', 'H1.2', 'H2.1', 'H2.2', 'N', 'S1.1', 'H2.1', 'S1.2', 'H2.2')
    .tap('S1')
  // The closed S1 leads from H2.1 to H2.2, so the current passes H2 by and H1 burns alone.
  expect(panel.states('H1', 'H2')).toEqual(['on', 'off'])
  expect(panel.tap('S1').states('H1', 'H2')).toEqual(['on', 'on'])
})

/**
 * Earth against neutral is reported as a misplaced earth wire, earth against live as a leak, and
 * the load stays off in both cases.
 */
const ends: [string, string, string, string, string[]][] = [
  ['RedLightSprite', 'L', 'N', 'on', []],
  ['RedLightSprite', 'L', 'L', 'off', []],
  ['RedLightSprite', 'E', 'N', 'off', ['PE 接错了']],
  ['HeatingTubeSprite', 'L1', 'L2', 'on', []],
  ['HeatingTubeSprite', 'E', 'L', 'off', ['漏电']],
  ['LampSprite', 'L1', 'L2', 'on', []],
  ['LampSprite', 'L', 'L', 'off', []],
  ['LampSprite', 'L', 'E', 'off', ['漏电']],
  ['SolenoidValveSprite', 'L', 'N', 'on', []],
]
test.each(ends)('%s between %s and %s', (type, a, b, state, toasts) => {
  const panel = testPanel({ X: type }).wire(a, 'X.1').wire('X.2', b)
  expect([panel.state('X'), panel.toasts]).toEqual([state, toasts])
})

/**
 * The last column is the state that means working, as its name differs by type.
 */
const loads = [
  ['RedLightSprite', '1', '2', 'on'],
  ['LampSprite', '1', '2', 'on'],
  ['AcContactorSprite', 'A1', 'A2', 'down'],
  ['OnDelayTimeRelaySprite', '2/A1', '7/A2', 'working'],
] as const
test.each(loads)('%s on the mains knows them also where the minus of 24 V is earthed', (type, a, b, works) => {
  const panel = testPanel({ X: type, G1: 'SwitchPowerSprite', T1: 'ControlTransformerSprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'G1.-V1', 'E', 'L', `X.${a}`, `X.${b}`, 'E')
  expect([panel.state('X') === works, panel.toasts]).toEqual([false, ['漏电']])
  // -V2 is the same minus as -V1, so X still ends on earth and a second leak joins the first in
  // the list.
  panel.unwire(`X.${b}`, 'E').wire(`X.${b}`, 'G1.-V2')
  expect([panel.state('X') === works, panel.toasts]).toEqual([false, ['漏电', '漏电']])
  // Its neutral comes by way of a supply's minus, then by way of a transformer that is off.
  panel.unwire('G1.-V1', 'E').wire('G1.-V1', 'N')
  expect(panel.state('X')).toBe(works)
  panel.unwire(`X.${b}`, 'G1.-V2').wire('N', 'T1.6', `X.${b}`, 'T1.6')
  expect(panel.state('X')).toBe(works)
  // Now the plus of G1 lies on neutral, which must not make the load take its neutral for a 24 V
  // supply.
  panel.unwire('G1.-V1', 'N').unwire(`X.${b}`, 'T1.6').wire('G1.+V1', 'N', `X.${b}`, 'N')
  expect(panel.state('X')).toBe(works)
})

test('a buzzer sounds once for as long as it is fed, and again when the sound is switched on', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', B1: 'BuzzerSprite' })
    .wire('L', 'S1.1', 'S1.2', 'B1.1', 'B1.2', 'N')
    .tap('S1')
    .wire()
  const asked = () => panel.requests.flatMap(({ type, payload }) => (type === 'audio.request' ? [payload.action] : []))
  // The bare wire() above joins nothing and brings no second startLoop: setState, where the buzzer
  // asks for its sound, is reached on a change of state.
  expect(asked()).toEqual(['play', 'startLoop'])
  const { circuit } = panel.panel
  circuit.closeVedio()
  circuit.openVedio()
  panel.wait(100).tap('S1')
  // The list holds all requests since the start. openVedio adds the second startLoop because the
  // buzzer is still fed; the second tap then adds a play and the stopLoop.
  expect(asked()).toEqual(['play', 'startLoop', 'startLoop', 'play', 'stopLoop'])
})

test('a double-coil valve keeps its position; both coils at once are a fault', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', S2: 'SpstSwitchSprite', Y1: 'SolenoidValve2Sprite' }).wire(
    'L',
    'S1.1',
    'S1.2',
    'Y1.4',
    'Y1.5',
    'N',
    'L',
    'S2.1',
    'S2.2',
    'Y1.1',
    'Y1.2',
    'N',
  )
  // Two taps close S1 and open it again, and the valve stays on because DoubleValve leaves the
  // state alone when neither coil is fed. S2 stays closed after its tap, so the last tap of S1
  // feeds both coils.
  expect(panel.tap('S1').tap('S1').state('Y1')).toBe('on')
  expect(panel.tap('S2').state('Y1')).toBe('off')
  expect(panel.tap('S1').message('Y1')).toBe('异常')
})

test.each([
  ['L', 'N', 'on', []],
  ['L', 'E', 'off', ['漏电']],
  ['G1.+V1', 'G1.-V1', 'off', []],
  ['T1.24V', 'T1.6', 'off', []],
])('a fluorescent tube and a ballast between %s and %s', (a, b, state, toasts) => {
  const types = { E1: 'LampTubeSprite', X1: 'ElectronicBallastSprite' }
  // Tube and ballast lie side by side on the same two ends, so between L and E both of them leak,
  // yet one toast is expected.
  const panel = testPanel({ ...types, G1: 'SwitchPowerSprite', T1: 'ControlTransformerSprite' })
    .wire('L', 'G1.L', 'N', 'G1.N', 'L', 'T1.1', 'N', 'T1.2')
    .wire(a, 'X1.L', b, 'X1.N', a, 'E1.1', 'E1.3', b)
  expect([...panel.states('E1', 'X1'), panel.toasts]).toEqual([state, state, toasts])
})

test('a fluorescent tube works behind its ballast', () => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', T1: 'ElectronicBallastSprite', E1: 'LampTubeSprite' }).wire(
    'L',
    'S1.1',
    'S1.2',
    'T1.L',
    'T1.N',
    'N',
    'T1.1',
    'E1.1',
    'T1.2',
    'E1.2',
    'T1.3',
    'E1.3',
    'T1.4',
    'E1.4',
  )
  expect(panel.state('E1')).toBe('off')
  // The tube is fed from terminals 1 and 3 of the ballast, so it lights and goes out with it.
  expect([panel.tap('S1').state('E1'), panel.message('T1')]).toEqual(['on', '运行'])
  expect(panel.tap('S1').state('E1')).toBe('off')
})
