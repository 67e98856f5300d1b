/*
 * Hangs a load between one pole of a circuit and earth, and checks whether the panel reports an
 * earth fault. Each row of circuits runs with each of the loads on a fresh panel: the supplies are
 * fed and the side wiring is laid, then load and voltmeter go on together. The last test puts a
 * motor's case on a source that has no tie to earth yet.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const SUPPLIES = { G: 'SwitchPowerSprite', B: 'TemperatureControllerSsrSprite', T: 'ControlTransformerSprite' }
/**
 * Read in pairs, each pair being one wire: 'L' to 'G.L', then 'N' to 'G.N'. The part before the
 * dot is a key of SUPPLIES.
 */
const FED = ['L', 'G.L', 'N', 'G.N', 'L', 'B.A1', 'N', 'B.A2', 'L', 'T.#1', 'N', 'T.#2']

/** What is wired beside the load, which hangs between this terminal and earth; whether a current flows there. */
const circuits: [string, string[], string, boolean][] = [
  ['24 V', [], 'G.+V1', false],
  ['24 V of a temperature controller', [], 'B.LO', false],
  ['24 V of one supply, with another one earthed', ['B.NO', 'E'], 'G.+V1', false],
  ['a tap of a transformer', [], 'T.24V', false],
  ['the end of its winding', [], 'T.#6', false],
  ['a tap of a transformer, with 24 V earthed', ['G.-V1', 'E'], 'T.127V', false],
  ['24 V, with neutral earthed', ['N', 'E'], 'G.+V1', false],
  ['a tap of a transformer, with neutral earthed', ['N', 'E'], 'T.127V', false],
  ['24 V with a phase on its minus', ['L', 'G.-V1'], 'G.-V1', true],
  ['a tap of a transformer that 24 V join to earth', ['T.#6', 'B.LO', 'B.NO', 'E'], 'T.127V', true],
  ['a tap of a transformer that ends at neutral', ['T.#6', 'N'], 'T.24V', true],
  ['a tap of a transformer, with another one earthed', ['T.36V', 'E'], 'T.127V', true],
  ['a phase', ['G.-V1', 'E', 'T.#6', 'E'], 'L2', true],
]
const loads = [
  ['LampSprite', '1', '2'],
  ['AcContactorSprite', 'A1', 'A2'],
  ['HeatingTubeSprite', '1', '2'],
  ['BuzzerSprite', '1', '2'],
]
test.each(circuits)('between %s and earth', (_what, beside, pole, leaks) => {
  for (const [type, one, other] of loads) {
    const panel = testPanel({ ...SUPPLIES, X: type!, V: 'VoltmeterSprite' }).wire(...FED, ...beside)
    // Taken before the load has any wire, so that a circuit without a leak can be held to it
    // afterwards.
    const rests = panel.state('X')
    panel.wire(pole, `X.${one}`, `X.${other}`, 'E', pole, 'V.1', 'E', 'V.2').wait(100)
    if (!leaks) expect(panel.states('X', 'V'), type).toEqual([rests, 'v0'])
    // Without a leak there must be no toast at all; with one, other toasts may come along.
    expect([panel.toasts.includes('漏电'), panel.message('V') === '漏电', panel.toasts], type).toEqual([
      leaks,
      leaks,
      leaks ? expect.anything() : [],
    ])
  }
})

test.each([
  ['24 V', 'G.+V1', 'G.-V1'],
  ['a tap of a transformer', 'T.127V', 'T.#6'],
])("a motor's case on %s is live once the other end is earthed", (_what, pole, end) => {
  const panel = testPanel({ ...SUPPLIES, M: 'ThreePhaseMotorSprite' }).wire(...FED, pole, 'M.PE')
  // The first toast is read before the second wire is laid, as array items are evaluated from left
  // to right.
  expect([panel.toasts.at(-1), panel.wire(end, 'E').toasts.at(-1)]).toEqual(['PE 接错了', '漏电'])
})
