import { expect, test } from 'vitest'
import { sceneText, writeScene } from '#view/wiring/scene/write-scene.ts'
import { loadTestPanel, testPanel } from '#view/wiring/testing/test-panel.ts'

test('a short circuit trips the breaker nearest to the fault and nothing else', () => {
  const panel = testPanel({ Q1: 'AirSwitchSprite', Q2: 'AirSwitchSprite' })
    .wire('L', 'Q1.1', 'Q1.2', 'Q2.1')
    .tap('Q1')
    .tap('Q2')
    .wire('Q2.2', 'N')
  expect([panel.states('Q1', 'Q2'), panel.message('Q2'), panel.toasts]).toEqual([['on', 'off'], '跳闸', ['处理短路']])
  expect(panel.clicks.slice(-2)).toEqual(['7', '8'])
  panel.wait(100).unwire('Q2.2', 'N').tap('Q2')
  expect([panel.state('Q2'), panel.message('Q2')]).toEqual(['on', ''])
})

test('a wire that is chosen while current comes has the same width as the others afterwards', () => {
  const { panel } = testPanel({ Q1: 'Air2PSwitchSprite' }).wire('Q1.1', 'Q1.3', 'Q1.2', 'Q1.4')
  const [chosen, other] = [...panel.lines.lineMap.values()]
  panel.lines.select(chosen!)
  const thin = chosen!.width
  panel.lines.connect(panel.pins.get('L1')!, chosen!.start)
  panel.lines.connect(panel.pins.get('L1')!, other!.start)
  panel.circuit.run()
  panel.lines.select(null)
  expect(chosen!.visualWidth).toBe(other!.visualWidth)
  expect(chosen!.visualWidth).not.toBe(thin)
})

const shorts: [string, string, string[], string[]][] = [
  ['L against earth', 'AirSwitchSprite', ['L', 'X.1', 'X.2', 'E'], ['off']],
  ['two phases', 'Air2PSwitchSprite', ['L1', 'X.1', 'L2', 'X.3', 'X.2', 'X.4'], ['off']],
  ['an isolator is no protection', 'Isolation3PSwitchSprite', ['L', 'X.1', 'X.2', 'N'], ['on']],
  ['nor is a moulded-case breaker', 'CircuitBreaker3PSprite', ['L', 'X.1', 'X.2', 'N'], ['on']],
]
test.each(shorts)('short circuit: %s', (_case, type, wires, states) => {
  const panel = testPanel({ X: type })
    .wire(...wires)
    .tap('X')
  expect([panel.states('X'), panel.toasts.slice(0, 1)]).toEqual([states, ['处理短路']])
})

/** What lets current through only from the side of the supply. Where its outputs meet, and how it is switched on. */
const oneWays: [string, string[], string[]][] = [
  ['SpemSprite', ['Q0.2', 'X.1', 'Q0.4', 'X.3'], ['X.2', 'X.4']],
  ['SpemDcSprite', ['Q0.2', 'X.A进', 'Q0.4', 'X.B进'], ['X.A出', 'X.B出']],
  ['TimeSwitchSprite', ['Q0.2', 'X.#1', 'Q0.4', 'X.#2'], ['X.#4', 'X.#3']],
  ['ElectronicBallastSprite', ['Q0.2', 'X.L', 'Q0.4', 'X.N'], ['X.1', 'X.4']],
]
test.each(oneWays)('a short circuit behind %s trips the breaker nearest to it', (type, feeds, [live, neutral]) => {
  const panel = testPanel({ Q0: 'Air2PSwitchSprite', X: type, Q1: 'AirSwitchSprite', S1: 'SpstSwitchSprite' })
    .wire('L', 'Q0.1', 'N', 'Q0.3', ...feeds, live!, 'Q1.1', 'Q1.2', 'S1.1', 'S1.2', neutral!)
    .tap('Q0')
    .tap('Q1')
  if (type === 'TimeSwitchSprite') panel.tap('X')
  expect([panel.states('Q0', 'Q1'), panel.toasts]).toEqual([['on', 'on'], []])
  expect([panel.tap('S1').wait(100).states('Q0', 'Q1'), panel.toasts]).toEqual([['on', 'off'], ['处理短路']])
})

test('a short circuit behind a meter trips a breaker that stands in the neutral alone', () => {
  const panel = testPanel({ X: 'SpemSprite', Q1: 'AirSwitchSprite', S1: 'SpstSwitchSprite' })
    .wire('L', 'X.1', 'N', 'Q1.1', 'Q1.2', 'X.3', 'X.2', 'S1.1', 'S1.2', 'X.4')
    .tap('Q1')
  expect([panel.tap('S1').wait(100).state('Q1'), panel.toasts]).toEqual(['off', ['处理短路']])
})

test('a short circuit between two phases behind a residual-current device trips it', () => {
  const panel = testPanel({ F1: 'Rcd3PNSprite' }).wire('L1', 'F1.1', 'L2', 'F1.3', 'F1.2', 'F1.4').tap('F1').wait(100)
  expect([panel.state('F1'), panel.toasts]).toEqual(['off', ['处理短路']])
})

test('a short circuit without protection is told, and the panel stays as it was', () => {
  const panel = testPanel({ H1: 'LampSprite' }).wire('L', 'H1.1', 'H1.2', 'N').wire('L', 'N')
  expect([panel.state('H1'), panel.colour('L', 'H1.1'), panel.colour('L', 'N')]).toEqual(['on', '#ff4444', '#666'])
})

test('a stored panel with a short circuit without protection works as it did, and shows its wires until it is mended', async () => {
  const drawn = testPanel({ S1: 'SpstSwitchSprite', H1: 'LampSprite', X1: 'TerminalStripHorizontalSprite' })
  for (const name of ['S1', 'H1', 'X1']) drawn.device(name).data.alias = name
  drawn.wire('L', 'X1.#1', 'X1.#2', 'S1.1', 'S1.2', 'H1.1', 'H1.2', 'N', 'X1.#2', 'N', 'L2', 'X1.#1')
  const marked = ({ panel }: typeof drawn) => [...panel.lines.lineMap.values()].map(({ isShorted }) => isShorted)
  expect(marked(drawn)).toEqual([true, false, false, false, true, true])

  const panel = await loadTestPanel(sceneText(writeScene(drawn.panel)))
  expect([panel.toasts[0], marked(panel)]).toEqual(['处理短路', marked(drawn)])
  expect([panel.tap('S1').state('H1'), panel.tap('S1').state('H1')]).toEqual(['on', 'off'])
  panel.unwire('X1.#2', 'N').unwire('L2', 'X1.#1')
  expect(marked(panel)).toEqual([false, false, false, false])
})

test('behind a short circuit without protection switches and coils still do what they do', () => {
  const panel = testPanel({
    S1: 'SpstSwitchSprite',
    H1: 'LampSprite',
    SB: 'ComplexSwitchGreenSprite',
    KM: 'AcContactorSprite',
  })
    .wire('L', 'S1.1', 'S1.2', 'H1.1', 'H1.2', 'N', 'L', 'SB.23/NO', 'SB.24/NO', 'KM.A1', 'KM.A2', 'N')
    .wire('L1', 'KM.1/L1', 'KM.2/T1', 'L2')
    .tap('S1')
    .press('SB')
  expect([panel.states('H1', 'KM'), panel.toasts]).toEqual([['on', 'down'], ['处理短路']])
  expect(panel.tap('S1').states('H1', 'KM')).toEqual(['off', 'down'])
  expect(panel.release('SB').states('H1', 'KM')).toEqual(['off', 'up'])
  const { length } = panel.toasts
  expect(panel.tap('S1').wait(100).toasts).toHaveLength(length)
})

test('while a short circuit trips its breaker, 24 V elsewhere stay on', () => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', Q1: 'AirSwitchSprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'L', 'Q1.1', 'Q1.2', 'N')
  panel.device('Q1').onTap!({ x: 0, y: 0 })
  expect([panel.state('Q1'), panel.message('Q1')]).toEqual(['off', '跳闸'])
  expect(panel.panel.circuit.has24V(panel.pin('G1.+V1'), panel.pin('G1.-V1'))).toBe(true)
})

test('wires show what they carry, and turn grey without a supply', () => {
  const panel = testPanel({ Q1: 'Air3PSwitchSprite', M1: 'ThreePhaseMotorSprite' }).wire(
    'L1',
    'Q1.1',
    'L2',
    'Q1.3',
    'L3',
    'Q1.5',
    'Q1.2',
    'M1.U',
    'Q1.4',
    'M1.V',
    'Q1.6',
    'M1.W',
    'E',
    'M1.PE',
  )
  const colours = () => [panel.colour('L1', 'Q1.1'), panel.colour('Q1.2', 'M1.U'), panel.colour('E', 'M1.PE')]
  expect(colours()).toEqual(['#FFCC00', '#666', '#d1e231'])
  panel.tap('Q1')
  expect(colours()).toEqual(['#FFCC00', '#FFCC00', '#d1e231'])
  panel.tap('Q1')
  expect(colours()).toEqual(['#FFCC00', '#666', '#d1e231'])
})

test('pins without any supply are dead', () => {
  const panel = testPanel({ H1: 'LampSprite', H2: 'LampSprite' }).wire('H1.1', 'H2.1')
  expect([panel.code('H1.1'), panel.code('H2.2')]).toEqual([2, 2])
})

test('supplies reach the devices in a fixed order: earth, neutral, live, then the phases', () => {
  const panel = testPanel({ X1: 'TerminalStripHorizontalSprite' }).wire(
    'L3',
    'X1.#1',
    'L',
    'X1.#3',
    'E',
    'X1.#5',
    'N',
    'X1.#7',
    'L1',
    'X1.#9',
    'L2',
    'X1.#11',
  )
  const seen: number[] = []
  panel.device('X1').pinReported = ({ reported }) => void seen.push(reported)
  panel.wire()
  expect(seen).toEqual([100, 100, 0, 0, 1, 1, 1000, 1000, 2000, 2000, 3000, 3000])
})

const restless: [string, string, string, string, Record<string, unknown>?][] = [
  ['TemperatureControllerSprite', 'A1', 'COM', 'NC'],
  ['LiquidLevelRelaySprite', 'A1', 'COM', 'NC'],
  ['OnDelayRelaySprite', '2/A1', '8/COM', '5/NC', { delayTime: 0 }],
]
test.each(restless)('%s behind its own contact is no endless run', (type, coil, common, closed, data) => {
  const panel = testPanel({ K: type })
  const [a2] = panel.device('K').pins.filter(({ label }) => /A2/.test(label))
  panel.device('K').takeData(data)
  panel.wire('L', `K.${common}`, `K.${closed}`, `K.${coil}`, 'N', `K.${a2!.label}`).wait(1000)
  expect(panel.toasts.every((toast) => toast === '电路状态未稳定，请检查互锁或循环控制')).toBe(true)
})

test.each([
  ['Plc3umrSprite', 'L', '24V'],
  ['Plc2Sprite', 'L1', 'L+'],
])('%s that takes away its own supply is no endless run', (type, live, plus) => {
  const panel = testPanel({ A1: type }).wire('L', `A1.${live}`, 'N', 'A1.N', `A1.${plus}`, 'A1.N')
  expect(panel.wait(1000).toasts).toEqual(['电路状态未稳定，请检查互锁或循环控制'])
})

test('in the old way of running, a burst of requests is held back', () => {
  const { panel, clock } = testPanel({})
  const { circuit } = panel
  circuit.coordinator.setMode('legacy')
  clock.advance(1000)
  const ran = () => circuit.coordinator.getLastMetrics()!
  const before = ran().transactionId
  for (let request = 0; request < 105; request++) circuit.run()
  expect(ran().transactionId - before).toBe(100)
  clock.advance(16)
  expect([ran().transactionId - before, ran().reasons]).toEqual([101, ['legacy_rate_limited']])
})
