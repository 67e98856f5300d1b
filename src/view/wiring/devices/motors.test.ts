/*
 * Checks how motors judge their wiring and what the user then sees and hears. Each test builds a
 * panel from named devices, joins terminals in pairs, and lets the panel's own clock pass before
 * it reads states, captions, fan speeds or recorded audio requests. The first table covers
 * supplies straight from the mains and the later tests cover deletion, sound, drives and leakage.
 * Order matters within a test: a drive or switch has to be worked before the motor behind it
 * turns.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import type { TurningPart } from './turning-part.ts'

const saysOf = (panel: ReturnType<typeof testPanel>) => panel.device('M1').caption

/**
 * Each row holds a case name, a sprite type, wires, the expected state and the expected caption.
 * The wires are a flat list read in pairs, so 'L1', 'M1.U', 'L2', 'M1.V' is two wires. Shifting
 * every phase by one keeps the direction, exchanging two reverses it. A star point on neutral
 * counts as unfed and still makes a star, while one on earth counts as fed, so neither star nor
 * delta is found and no reason is given.
 */
const supplies: [string, string, string[], string, string][] = [
  ['three phases in order', 'ThreePhaseMotorSprite', ['L1', 'M1.U', 'L2', 'M1.V', 'L3', 'M1.W'], 'forward', '正转'],
  ['all of them one further', 'ThreePhaseMotorSprite', ['L2', 'M1.U', 'L3', 'M1.V', 'L1', 'M1.W'], 'forward', '正转'],
  ['two phases exchanged', 'ThreePhaseMotorSprite', ['L2', 'M1.U', 'L1', 'M1.V', 'L3', 'M1.W'], 'reverse', '反转'],
  ['a phase missing', 'ThreePhaseMotorSprite', ['L1', 'M1.U', 'L2', 'M1.V'], 'stop', '缺相'],
  ['one phase twice', 'ThreePhaseMotorSprite', ['L1', 'M1.U', 'L2', 'M1.V', 'L1', 'M1.W'], 'stop', ''],
  ['live on the forward winding', 'SinglePhaseMotorSprite', ['N', 'M1.N', 'L', 'M1.正转'], 'forward', '正转'],
  ['live on the reverse winding', 'SinglePhaseMotorSprite', ['N', 'M1.N', 'L', 'M1.反转'], 'reverse', '反转'],
  ['a phase in place of live', 'SinglePhaseMotorSprite', ['N', 'M1.N', 'L1', 'M1.正转'], 'forward', '正转'],
  ['live and neutral exchanged', 'SinglePhaseMotorSprite', ['L3', 'M1.N', 'N', 'M1.反转'], 'reverse', '反转'],
  ['two phases', 'SinglePhaseMotorSprite', ['L3', 'M1.N', 'L1', 'M1.正转'], 'stop', ''],
  ['both windings at once', 'SinglePhaseMotorSprite', ['N', 'M1.N', 'L', 'M1.正转', 'L', 'M1.反转'], 'stop', ''],
  ['no neutral', 'SinglePhaseMotorSprite', ['L', 'M1.正转'], 'stop', '缺相'],
  ['slow winding', 'TwoSpeedMotorSprite', ['L1', 'M1.1U', 'L2', 'M1.1V', 'L3', 'M1.1W'], 'forward', '低速正转'],
  ['fast winding without the star', 'TwoSpeedMotorSprite', ['L1', 'M1.2U', 'L2', 'M1.2V', 'L3', 'M1.2W'], 'stop', ''],
  [
    'fast winding',
    'TwoSpeedMotorSprite',
    ['L1', 'M1.2U', 'L2', 'M1.2V', 'L3', 'M1.2W', 'M1.1U', 'M1.1V', 'M1.1V', 'M1.1W'],
    'forward',
    '高速正转',
  ],
  [
    'star',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2'],
    'forward',
    '星接正转',
  ],
  [
    'star with its point on neutral',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2', 'M1.W2', 'N'],
    'forward',
    '星接正转',
  ],
  [
    'delta',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U1', 'M1.W2', 'M1.V1', 'M1.U2', 'M1.W1', 'M1.V2'],
    'forward',
    '角接正转',
  ],
  [
    'the other delta',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U1', 'M1.V2', 'M1.V1', 'M1.W2', 'M1.W1', 'M1.U2'],
    'forward',
    '角接正转',
  ],
  [
    'each winding linked to itself',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U1', 'M1.U2', 'M1.V1', 'M1.V2', 'M1.W1', 'M1.W2'],
    'stop',
    '',
  ],
  [
    'either way round',
    'VibratingMotorSprite',
    ['L2', 'M1.U1', 'L1', 'M1.V1', 'L3', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2'],
    'run',
    '',
  ],
  ['neutral on all terminals', 'TwoSpeedMotorSprite', ['N', 'M1.1U', 'N', 'M1.1V', 'N', 'M1.1W'], 'stop', ''],
  [
    'L1 twice in star',
    'AsyncMotorSprite',
    ['L1', 'M1.U1', 'L2', 'M1.V1', 'L1', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2'],
    'stop',
    '',
  ],
  [
    'neutral in star',
    'VibratingMotorSprite',
    ['N', 'M1.U1', 'N', 'M1.V1', 'N', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2'],
    'stop',
    '',
  ],
  ...['AsyncMotorSprite', 'VibratingMotorSprite'].flatMap((type): typeof supplies => [
    [
      'star with one winding turned',
      type,
      ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W2', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W1'],
      'stop',
      '绕组接反',
    ],
    [
      'the same with its star point on neutral',
      type,
      ['L1', 'M1.U2', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U1', 'M1.V2', 'M1.V2', 'M1.W2', 'N', 'M1.V2'],
      'stop',
      '绕组接反',
    ],
    [
      'star with its star point on earth',
      type,
      ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W1', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W2', 'E', 'M1.V2'],
      'stop',
      '',
    ],
    ['the same without a star point', type, ['L1', 'M1.U1', 'L2', 'M1.V1', 'L3', 'M1.W2'], 'stop', ''],
    [
      'one winding turned and a phase missing',
      type,
      ['L1', 'M1.U1', 'L3', 'M1.W2', 'M1.U2', 'M1.V2', 'M1.V2', 'M1.W1'],
      'stop',
      '缺相',
    ],
  ]),
  [
    'star the other way round',
    'AsyncMotorSprite',
    ['L2', 'M1.U2', 'L1', 'M1.V2', 'L3', 'M1.W2', 'M1.U1', 'M1.V1', 'M1.V1', 'M1.W1'],
    'reverse',
    '星接反转',
  ],
]
test.each(supplies)('%s: %s', (_case, type, wires, state, says) => {
  const panel = testPanel({ M1: type }).wire(...wires)
  // The state alone can't tell the standing cases apart: 'stop' comes with 缺相 for a dead wire,
  // with 绕组接反 for a turned winding whose star point is joined, or with an empty caption where no
  // reason is known, such as one phase on two terminals.
  expect([panel.state('M1'), saysOf(panel)]).toEqual([state, says])
})

test.each([
  ['ThreePhaseMotorSprite', ['L1', 'X.U', 'L2', 'X.V', 'L3', 'X.W']],
  ['VibratingMotorSprite', ['L1', 'X.U1', 'L2', 'X.V1', 'L3', 'X.W1', 'X.U2', 'X.V2', 'X.V2', 'X.W2']],
  ['BuzzerSprite', ['L', 'X.#1', 'N', 'X.#2']],
])('%s falls silent when it is deleted', (type, wires) => {
  const panel = testPanel({ X: type })
    .wire(...wires)
    .wait(3000)
  expect(panel.sounding).toHaveLength(1)
  void panel.panel.removeDevice(panel.device('X'))
  // The second wait matters: a motor's sound runs on a tick that renews itself every 100 ms, so
  // one left uncancelled by the removal could start a clip again after the device is gone.
  expect(panel.wait(3000).sounding).toEqual([])
})

test('a motor turns its fan, sounds, and is silent at once when it stops', () => {
  // Eight seconds are ample for the run-up. The heard frequency covers 32% of the remaining way to
  // 25 Hz in each tick, so its rate drops below 0.25 Hz a second after about 1.5 s, and 0.45 s
  // more of that turns the trend steady.
  const panel = testPanel({ Q1: 'Air3PSwitchSprite', M1: 'ThreePhaseMotorSprite' })
    .wire('L1', 'Q1.1', 'L2', 'Q1.3', 'L3', 'Q1.5', 'Q1.2', 'M1.U', 'Q1.4', 'M1.V', 'Q1.6', 'M1.W')
    .tap('Q1')
    .wait(8000)
  const { fan } = panel.device('M1') as unknown as { fan: TurningPart }
  // 8 units of speed times 360 / 3.5 degrees a second.
  expect(fan.degreesPerSecond).toBeCloseTo(822.857, 2)
  // A quarter of a second at that speed would be about 206 degrees, so the 50 expected below is
  // the largest step the fan may take in one tick.
  fan.tick(1000)
  fan.tick(1250)
  // Its three blades would seem to turn backwards at 82.
  expect(fan.rotation).toBe(50)
  // Only the motor's sound names a channel, which keeps the switch's own click out of this list.
  // Volume changes and stops are dropped by the 'start' filter below.
  const sounds = panel.requests.flatMap(({ type, payload }) =>
    type === 'audio.request' && payload.channelId ? [`${payload.action} ${payload.audioId}`] : [],
  )
  expect(sounds.filter((sound) => sound.startsWith('start'))).toEqual([
    'startChannel motor-accel',
    'startChannel motor-steady',
  ])
  // Emptied in place, so that the exact list below holds only what switching off causes.
  panel.requests.length = 0
  panel.tap('Q1').wait(1000)
  expect(fan.moves).toBe(false)
  // No 'motor-decel' may appear: a change of state destroys the sound instead of stopping it,
  // which skips the run-down.
  expect(panel.requests.filter(({ type }) => type === 'audio.request').map(({ payload }) => payload)).toEqual([
    { action: 'play', audioId: '7' },
    { action: 'stopLoop', audioId: 'motor-steady', channelId: `motor:${panel.device('M1').id}` },
  ])
})

test('a motor on the mains turns at its own speed, also beside a drive', () => {
  const panel = testPanel({ X1: 'TerminalBlock3PSprite', M1: 'ThreePhaseMotorSprite' })
  // Makes the block's pins look like a drive's outputs. The three wires still carry differing
  // mains voltages, so no drive step is found and this 50 Hz must be ignored; taken into account,
  // it would double the speed to about 1646 degrees a second.
  panel.device('X1').motorOutputFrequencyHz = () => 50
  panel.wire('L1', 'X1.#1', 'L2', 'X1.#3', 'L3', 'X1.#5', 'X1.#2', 'M1.U', 'X1.#4', 'M1.V', 'X1.#6', 'M1.W')
  const { fan } = panel.device('M1') as unknown as { fan: TurningPart }
  expect(fan.degreesPerSecond).toBeCloseTo(822.857, 2)
})

// `fed` lists the terminals for the drive's three outputs, `links` the bridges on the motor, and
// `share` its speed against M2, a plain three-phase motor on the same drive. The slow winding has
// 8 as its full speed where the others have 16, hence 0.5.
test.each([
  ['star', 'AsyncMotorSprite', ['U1', 'V1', 'W1'], ['U2', 'V2', 'V2', 'W2'], '星接正转', 1],
  ['delta', 'AsyncMotorSprite', ['U1', 'V1', 'W1'], ['U1', 'W2', 'V1', 'U2', 'W1', 'V2'], '角接正转', 1],
  ['fast winding', 'TwoSpeedMotorSprite', ['2U', '2V', '2W'], ['1U', '1V', '1V', '1W'], '高速正转', 1],
  ['slow winding', 'TwoSpeedMotorSprite', ['1U', '1V', '1W'], [], '低速正转', 0.5],
] as const)('behind a drive, %s: %s turns as fast as that says', (_case, type, fed, links, says, share) => {
  const panel = testPanel({ VF: 'VFDSprite', M1: type, M2: 'ThreePhaseMotorSprite', M3: 'VibratingMotorSprite' })
  panel.wire('L1', 'VF.U1', 'L2', 'VF.V1', 'L3', 'VF.W1', 'M3.U2', 'M3.V2', 'M3.V2', 'M3.W2')
  panel.wire(...links.map((end) => `M1.${end}`))
  for (const [at, end] of ['VF.U2', 'VF.V2', 'VF.W2'].entries())
    panel.wire(end, `M1.${fed[at]}`, end, `M2.${'UVW'[at]}`, end, `M3.${'UVW'[at]}1`)
  panel.wait(500).tap('VF', 'start').wait(500)
  const speeds = () =>
    ['M1', 'M2'].map((name) => {
      const { fan } = panel.device(name) as unknown as { fan: TurningPart }
      // Behind a drive the fan gets its speed as a function to follow, so it is ticked before its
      // speed is read.
      fan.tick(panel.clock.now())
      return fan.degreesPerSecond
    })
  // Starting the drive isn't enough: until its frequency is raised, the motors stand.
  expect([panel.states('M1', 'M2', 'M3'), speeds()]).toEqual([Array(3).fill('stop'), [0, 0]])
  panel.tap('VF', 'up').wait(500)
  const [slow, ofThree] = speeds()
  expect([slow! / ofThree!, panel.state('M3')]).toEqual([share, 'run'])
  panel.press('VF', 'up').wait(4000).release('VF', 'up')
  const [fast] = speeds()
  // The fan's unit and full speed cancel out in the ratio, which leaves that of the two drive
  // frequencies. The caption names the connection or winding, not the drive's step: the slow
  // winding still says 低速 after the drive has sped up.
  expect([saysOf(panel), fast! / slow!]).toEqual([says, expect.closeTo(50)])
})

test('a live case is a leakage, and the motor runs all the same', () => {
  const panel = testPanel({ M1: 'ThreePhaseMotorSprite' }).wire('L1', 'M1.U', 'L2', 'M1.V', 'L3', 'M1.W', 'L1', 'M1.PE')
  // The motor judges only its three phase terminals, so the live case changes nothing in its
  // direction and shows up solely as one toast.
  expect([panel.state('M1'), panel.toasts]).toEqual(['forward', ['漏电']])
})
