import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const SUPPLIES = { G: 'SwitchPowerSprite', B: 'TemperatureControllerSsrSprite', T: 'ControlTransformerSprite' }
const FED = ['Q.2', 'G.L', 'N', 'G.N', 'Q.2', 'B.A1', 'N', 'B.A2', 'Q.2', 'T.#1', 'N', 'T.#2']

/** Supplies behind a breaker Q, and whatever else is wired before that is switched on. */
const fed = (devices: Record<string, string>, ...wires: string[]) =>
  testPanel({ Q: 'AirSwitchSprite', ...SUPPLIES, ...devices })
    .wire('L', 'Q.1', ...FED, ...wires)
    .tap('Q')
    .wait(100)

/** Where the mains find a way back, and the wire that brings them there. */
const burnt: [string, string[], [string, string]][] = [
  ['the plus of 24 V, with its minus at neutral', ['N', 'G.-V1'], ['Q.2', 'G.+V1']],
  ['the plus of 24 V, with an earthed minus', ['E', 'G.-V2'], ['Q.2', 'G.+V2']],
  ['the minus of 24 V, with its plus at neutral', ['N', 'G.+V1'], ['Q.2', 'G.-V1']],
  ['a minus that its other terminal earths', ['E', 'G.-V1'], ['Q.2', 'G.-V2']],
  ['24 V that another phase is on, too', ['L2', 'G.-V1'], ['Q.2', 'G.+V1']],
  ['two supplies in series, one of them earthed', ['G.-V1', 'B.LO', 'B.NO', 'E'], ['Q.2', 'G.+V1']],
  ["24 V that is earthed over a drive's 0 V", ['G.-V1', 'VF.#20', 'VF.#23', 'E'], ['Q.2', 'G.+V1']],
  ['the output of a temperature controller', ['E', 'B.NO'], ['Q.2', 'B.LO']],
  ['a tap of a transformer that ends at neutral', ['T.#6', 'N'], ['Q.2', 'T.24V']],
  ['the end of a transformer, with an earthed tap', ['T.36V', 'E'], ['Q.2', 'T.#6']],
]
test.each(burnt)('the mains on %s are a short circuit', (_where, wires, wrong) => {
  const panel = fed({ VF: 'VFDSprite' }, ...wires)
  expect([panel.state('Q'), panel.toasts.includes('处理短路')]).toEqual(['on', false])
  panel.wire(...wrong).wait(100)
  expect([panel.state('Q'), panel.toasts.at(-1)]).toEqual(['off', '处理短路'])
  expect([panel.tap('Q').wait(100).state('Q'), panel.message('Q')]).toEqual(['off', '跳闸'])
  panel.unwire(...wrong).tap('Q')
  expect(panel.wait(100).states('Q', 'G', 'T')).toEqual(['on', 'on', 'on'])
})

const LOADS = {
  S: 'SpstSwitchSprite',
  K: 'IntermediateRelay1Sprite',
  KM: 'AcContactorSprite',
  H: 'RedLightSprite',
  H2: 'LampSprite',
}
/** A relay on 24 V behind the switch S. */
const PULLS = ['G.+V1', 'S.1', 'S.2', 'K.A1', 'K.A2', 'G.-V1']
/** Its first contact switches a contactor on the mains. */
const SWITCHES = ['Q.2', 'K.COM1', 'K.NO1', 'KM.A1', 'KM.A2', 'N']

test('live and 24 V on one contact of a relay trip the breaker, on two they work', () => {
  const panel = fed(LOADS, ...PULLS, ...SWITCHES, 'G.-V1', 'E', 'H.2', 'G.-V2')
  panel.wire('G.+V2', 'K.COM2', 'K.NO2', 'H.1').tap('S').wait(500)
  expect([panel.states('Q', 'K', 'KM', 'H'), panel.toasts]).toEqual([['on', 'on', 'down', 'on'], []])
  panel.unwire('G.+V2', 'K.COM2').unwire('K.NO2', 'H.1').wire('G.+V2', 'K.COM1', 'K.NO1', 'H.1').wait(500)
  expect([panel.states('Q', 'K', 'KM', 'H'), panel.toasts]).toEqual([['off', 'off', 'up', 'off'], ['处理短路']])
})

/** Supplies joined to the mains, to earth and to each other as they may be. */
const sound: [string, string[]][] = [
  ['24 V with a minus at neutral and earth', ['G.-V1', 'N', 'G.-V2', 'E']],
  ['24 V with an earthed plus', ['G.+V2', 'E']],
  ['two supplies with joined minuses', ['G.-V1', 'B.NO', 'B.NO', 'E']],
  ['two supplies in series, earthed in their middle', ['G.-V2', 'B.LO', 'G.-V1', 'E']],
  ['two supplies side by side', ['G.-V2', 'B.NO', 'G.+V2', 'B.LO', 'B.NO', 'N']],
  ["a minus joined to a drive's 0 V and to earth", ['G.-V2', 'VF.#20', 'VF.#28', 'E']],
  ["a minus joined to a PLC's", ['Q.2', 'A.L1', 'N', 'A.N', 'A.M', 'G.-V1', 'A.1M', 'G.-V1', 'A.M', 'E']],
  [
    'a transformer with an earthed end, beside 24 V with one',
    ['T.#6', 'E', 'G.-V1', 'E', 'T.24V', 'H.1', 'H.2', 'T.#6'],
  ],
  ['a transformer whose end is at neutral', ['T.#6', 'N', 'T.127V', 'H.1', 'H.2', 'T.#6']],
  ['a transformer behind another one, both earthed', ['T.127V', 'T2.#1', 'T.#6', 'T2.#2', 'T.#6', 'E', 'T2.#6', 'E']],
  [
    'a lamp that changes over from live to 24 V',
    ['Q.2', 'K.NC2', 'G.+V1', 'K.NO2', 'K.COM2', 'H.1', 'H.2', 'N', 'G.-V1', 'N'],
  ],
  ['live on the plus of 24 V that hangs on nothing', ['Q.2', 'G.+V2']],
  ['live on a transformer that hangs on nothing', ['Q.2', 'T.#6', 'T.24V', 'H.1', 'H.2', 'T.#6']],
  ['a lamp from live to 24 V, with its minus at neutral', ['Q.2', 'H2.1', 'H2.2', 'G.+V1', 'G.-V2', 'N']],
]
test.each(sound)('no short circuit: %s', (_what, wires) => {
  const more = { VF: 'VFDSprite', A: 'Plc2Sprite', T2: 'ControlTransformerSprite' }
  const panel = fed({ ...LOADS, ...more }, ...PULLS, ...SWITCHES, ...wires)
  for (const [relay, contactor] of [
    ['on', 'down'],
    ['off', 'up'],
  ]) {
    panel.tap('S').wait(500)
    expect([panel.states('Q', 'G', 'T', 'K', 'KM'), panel.toasts]).toEqual([['on', 'on', 'on', relay, contactor], []])
  }
})

test.each([
  ['24 V', ['E', 'G.-V1', 'L', 'G.+V1'], ['G.+V2', 'H.1', 'H.2', 'G.-V2']],
  ['a transformer', ['T.#6', 'N', 'L', 'T.36V'], ['T.24V', 'H.1', 'H.2', 'T.#6']],
])('without a breaker the wires that bring the mains on %s are marked, and all goes on', (_what, wrong, lamp) => {
  const panel = testPanel({ ...SUPPLIES, ...LOADS })
  panel.wire('L', 'G.L', 'N', 'G.N', 'L', 'T.#1', 'N', 'T.#2', ...lamp)
  const marked = () => [...panel.panel.lines.lineMap.values()].flatMap(({ isShorted }, at) => (isShorted ? [at] : []))
  expect([panel.state('H'), panel.toasts, marked()]).toEqual(['on', [], []])
  expect([panel.wire(...wrong).state('H'), panel.toasts.at(-1), marked()]).toEqual(['on', '处理短路', [6, 7]])
  expect(panel.unwire(wrong[2]!, wrong[3]!).wait(100) && marked()).toEqual([])
})
