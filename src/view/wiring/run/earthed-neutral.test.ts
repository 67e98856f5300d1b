import { expect, test } from 'vitest'
import { sceneText, writeScene } from '#view/wiring/scene/write-scene.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

const JOINED = 'N 与 PE 相连'
const lampBehind = (protection: string) =>
  testPanel({ Q: protection, H: 'LampSprite' }).wire('L', 'Q.1', 'N', 'Q.3', 'Q.2', 'H.L', 'Q.4', 'H.N').tap('Q')

test.each([
  ['a breaker stays on', 'Air2PSwitchSprite', 'on'],
  ['a fuse stays whole', 'Fuse2PSprite', 'default'],
])('neutral touches earth behind a protection: %s, the lamp shines on, and the user is told', (_what, type, state) => {
  const panel = lampBehind(type).wire('E', 'H.N').wait(100)
  expect([panel.states('Q', 'H'), panel.message('Q'), panel.toasts]).toEqual([[state, 'on'], '', [JOINED]])
  expect([panel.colour('Q.4', 'H.N'), panel.colour('E', 'H.N')]).toEqual(['#4169E1', '#d1e231'])
  expect(panel.unwire('E', 'H.N').wait(100).toasts).toEqual([JOINED])
})

test('the user is told once, whatever is switched meanwhile, and again when the wire comes back', () => {
  const panel = testPanel({ Q: 'Air2PSwitchSprite', S: 'SpstSwitchSprite', K: 'AcContactorSprite' })
    .wire('L', 'Q.1', 'N', 'Q.3', 'Q.2', 'S.L', 'S.L1', 'K.A1', 'K.A2', 'Q.4')
    .tap('Q')
    .wire('E', 'K.A2')
  expect(panel.tap('S').wait(500).tap('S').wait(500).toasts).toEqual([JOINED])
  expect(panel.unwire('E', 'K.A2').wire('E', 'K.A2').wait(100).toasts).toEqual([JOINED, JOINED])
})

test('who opens another work in which they touch is told again', async () => {
  const panel = lampBehind('Fuse2PSprite').wire('E', 'H.N')
  await panel.load(sceneText(writeScene(panel.panel)))
  expect(panel.toasts).toEqual([JOINED, JOINED])
})

test('the lamp shines in whatever order its wires were drawn, and each time that the breaker is switched on', () => {
  const panel = testPanel({ Q: 'Air2PSwitchSprite', H: 'LampSprite' })
    .wire('E', 'H.N', 'H.N', 'Q.4', 'Q.2', 'H.L', 'N', 'Q.3', 'L', 'Q.1')
    .tap('Q')
  expect(panel.wait(100).states('Q', 'H')).toEqual(['on', 'on'])
  expect(panel.tap('Q').tap('Q').wait(100).states('Q', 'H')).toEqual(['on', 'on'])
  expect(new Set(panel.toasts)).toEqual(new Set([JOINED]))
})

test('a residual-current device before the joint trips, also past a breaker and beside a joint at the supplies', () => {
  const panel = testPanel({ F: 'Rcd2PSprite', Q: 'Air2PSwitchSprite', H: 'LampSprite' })
    .wire('L', 'F.1', 'N', 'F.3', 'F.2', 'Q.1', 'F.4', 'Q.3', 'Q.2', 'H.L', 'Q.4', 'H.N', 'N', 'E')
    .tap('F')
    .tap('Q')
  expect([panel.wait(100).states('F', 'Q', 'H'), panel.toasts]).toEqual([['on', 'on', 'on'], []])
  panel.wire('E', 'H.N').wait(100)
  expect([panel.states('F', 'Q', 'H'), panel.message('F'), panel.toasts]).toEqual([
    ['off', 'on', 'off'],
    '跳闸',
    [JOINED],
  ])
  expect(panel.tap('F').wait(100).state('F')).toBe('off')
  expect(panel.unwire('E', 'H.N').tap('F').wait(100).states('F', 'H')).toEqual(['on', 'on'])
})

test('both may also meet at the minus of a 24 V supply, whichever of its terminals they hang on', () => {
  const panel = testPanel({ Q: 'Air2PSwitchSprite', G: 'SwitchPowerSprite', H: 'RedLightSprite' })
    .wire('L', 'Q.1', 'N', 'Q.3', 'Q.2', 'G.L', 'Q.4', 'G.N', 'G.+V1', 'H.#1', 'H.#2', 'G.-V1', 'E', 'G.-V1')
    .tap('Q')
  expect([panel.wait(100).states('G', 'H'), panel.toasts]).toEqual([['on', 'on'], []])
  panel.wire('Q.4', 'G.-V2')
  expect([panel.wait(100).states('Q', 'G', 'H'), panel.toasts]).toEqual([['on', 'on', 'on'], [JOINED]])
})

test('a residual-current device behind the joint stays on', () => {
  const panel = testPanel({ Q: 'Air2PSwitchSprite', F: 'Rcd2PSprite', H: 'LampSprite' })
    .wire('L', 'Q.1', 'N', 'Q.3', 'Q.2', 'F.1', 'Q.4', 'F.3', 'F.2', 'H.L', 'F.4', 'H.N', 'E', 'Q.4')
    .tap('Q')
    .tap('F')
  expect([panel.wait(100).states('Q', 'F', 'H'), panel.toasts.at(-1)]).toEqual([['on', 'on', 'on'], JOINED])
})

const MOTOR = ['L1', 'M.U', 'L2', 'M.V', 'L3', 'M.W']
const atSupplies: [string, string[]][] = [
  ['by a wire', ['N', 'E', 'H.N', 'N', 'M.PE', 'E']],
  ['between their bars', ['N', 'N0.1', 'E', 'B.1', 'N0.2', 'B.2', 'H.N', 'N0.3', 'M.PE', 'B.3']],
  ['on one terminal', ['N', 'X.#1', 'E', 'X.#2', 'H.N', 'X.#1', 'M.PE', 'X.#2']],
  ['at the lamp', ['N', 'H.N', 'E', 'H.N', 'E', 'M.PE']],
]
test.each(atSupplies)('earth joined to neutral at the supplies, %s, is right', (_how, wires) => {
  const panel = testPanel({
    ...{ H: 'LampSprite', M: 'ThreePhaseMotorSprite' },
    ...{ N0: 'NBarSprite', B: 'PEBarSprite', X: 'TerminalStripHorizontalSprite' },
  }).wire('L', 'H.L', ...MOTOR, ...wires)
  expect([panel.wait(100).states('H', 'M'), panel.toasts.slice(-1)]).toEqual([['on', 'forward'], []])
})

test.each([
  ['earth', ['N', 'E', 'H.N', 'E']],
  ['the earth bar', ['N', 'N0.1', 'E', 'B.1', 'N0.2', 'B.2', 'H.N', 'B.3']],
])('with both joined at the supplies, a lamp that hangs on %s still leaks', (_what, wires) => {
  const panel = testPanel({ H: 'LampSprite', N0: 'NBarSprite', B: 'PEBarSprite' }).wire(...wires, 'L', 'H.L')
  expect(panel.toasts.at(-1)).toBe('漏电')
})

test('a phase on earth stays a short circuit, whatever neutral touches', () => {
  const panel = lampBehind('Air2PSwitchSprite').wire('N', 'E').wire('E', 'H.L').wait(100)
  expect([panel.state('Q'), panel.toasts]).toEqual(['off', ['处理短路']])

  const unprotected = lampBehind('Air2PSwitchSprite').wire('N', 'E').wire('L', 'E').wait(100)
  const shorted = [...unprotected.panel.lines.lineMap.values()].filter(({ isShorted }) => isShorted)
  expect([unprotected.states('Q', 'H'), unprotected.toasts[0]]).toEqual([['on', 'on'], '处理短路'])
  expect(shorted.map(({ start, end }) => [start.id, end.id])).toEqual([['L', 'E']])
})

test('24 V with an earthed minus and a control transformer with an earthed end work on behind the joint', () => {
  const panel = testPanel({
    ...{ Q: 'Air2PSwitchSprite', G: 'SwitchPowerSprite', H: 'RedLightSprite' },
    ...{ T: 'ControlTransformerSprite', K: 'AcContactorSprite', H2: 'LampSprite' },
  })
    .wire('L', 'Q.1', 'N', 'Q.3', 'Q.2', 'G.L', 'Q.4', 'G.N', 'G.-V1', 'E', 'G.+V1', 'H.#1', 'H.#2', 'E')
    .wire('Q.2', 'T.#1', 'Q.4', 'T.#2', 'T.#6', 'E', 'T.24V', 'K.A1', 'K.A2', 'E')
    .wire('Q.2', 'K.1/L1', 'K.2/T1', 'H2.L', 'Q.4', 'K.3/L2', 'K.4/T2', 'H2.N')
    .tap('Q')
  const working = ['on', 'on', 'on', 'on', 'down', 'on']
  const states = () => panel.wait(100).states('Q', 'G', 'H', 'T', 'K', 'H2')
  expect([states(), panel.toasts]).toEqual([working, []])
  panel.wire('E', 'H2.N')
  expect([states(), new Set(panel.toasts)]).toEqual([working, new Set([JOINED])])
})
