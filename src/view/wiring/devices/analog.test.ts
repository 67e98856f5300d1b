/*
 * Wires small circuits on a test panel and checks what potentiometers, transmitters and the
 * tachometer make of an analog signal. Each case names its devices, joins their pins in pairs, and
 * then reads a state, a message, a voltage class or the text on a device. Values are set through
 * choose, which stands in for the page's dialog, so a label in a test must match the one that the
 * device builds.
 */
import { expect, test } from 'vitest'
import type { TextNode } from '#view/canvas/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/**
 * Reads all texts drawn on the device named N1, which puts the tachometer's title before its
 * reading.
 */
const readingOf = (panel: ReturnType<typeof testPanel>) =>
  panel.device('N1').node.children.flatMap((child) => ('text' in child ? [(child as TextNode).text] : []))

/** The entry of the list that a tap opens. */
function choose(panel: ReturnType<typeof testPanel>, name: string, option: string) {
  // Must be in place before the tap, which opens the dialog through this hook. The index passed
  // back is the one under which the device finds the value in its settings.
  panel.panel.circuit.openDialog = (_type, request) => {
    const { options, cb } = request as unknown as { options: string[]; cb(index: number): void }
    expect(options).toContain(option)
    cb(options.indexOf(option))
  }
  panel.tap(name).wire()
}

const LOOP = 'TemperatureTransmitterMASprite'
/**
 * Both start at 30. Of 100 °C that is 30 percent, and 0.3 × 2880 = 864; of 50 MPa it is 60
 * percent, which gives 1728. The tap then sets 50, so 1440 and 2880.
 */
const signals: [string, string, string[], string, string][] = [
  [
    'TemperatureTransmitterSprite',
    '50°C -输出信号5V',
    ['G1.+V1', 'B1.+24V', 'G1.-V1', 'B1.0V'],
    '864 转/分',
    '1440 转/分',
  ],
  ['PressureTransmitterMASprite', '50MPa - 输出电流 20.0mA', ['G1.+V1', 'B1.+24V'], '1728 转/分', '2880 转/分'],
]
test.each(signals)('%s sends what a tap sets', (type, option, supply, usual, chosen) => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', B1: type, N1: 'TachometerSprite' }).wire(
    'L',
    'G1.L',
    'N',
    'G1.N',
    'L',
    'N1.L/+',
    'N',
    'N1.N/-',
    'B1.OUT',
    'N1.IN+',
  )
  // Without a supply the transmitter is off and offers only an open circuit, which the tachometer
  // reports as a bad signal.
  expect(panel.message('N1')).toBe('模拟量信号异常')
  panel.wire(...supply)
  expect([panel.message('N1'), readingOf(panel)]).toEqual(['', ['转速表', usual]])
  choose(panel, 'B1', option)
  expect(readingOf(panel)).toEqual(['转速表', chosen])
})

test.each(['TemperatureTransmitterSprite', 'PressureTransmitterSprite'])(
  '%s works with plus on plus alone, and says what is wrong',
  (type) => {
    const panel = testPanel({ G1: 'SwitchPowerSprite', B1: type }).wire('L', 'G1.L', 'N', 'G1.N')
    for (const [plus, minus, state, message] of [
      ['G1.-V1', 'G1.+V1', 'off', '正负接反'],
      ['G1.+V1', 'G1.-V1', 'on', ''],
      ['L', 'N', 'off', '仅支持DC'],
    ] as const) {
      panel.wire(plus, 'B1.+24V', minus, 'B1.0V')
      expect([panel.state('B1'), panel.message('B1')], plus).toEqual([state, message])
      // Taking both wires off again lets the next row start from a device that is off.
      panel.unwire(plus, 'B1.+24V').unwire(minus, 'B1.0V')
      expect([panel.state('B1'), panel.message('B1')], `without ${plus}`).toEqual(['off', ''])
    }
  },
)

test('a potentiometer hands on the voltage that is set', () => {
  const panel = testPanel({ R1: 'PotentiometerSprite', N1: 'TachometerSprite' }).wire(
    'R1.OUT',
    'N1.IN+',
    'L',
    'R1.+10V',
  )
  // The usual 5 V times 10. R1.GND is left open, and the set value still counts, because the
  // output rises to the full 10 V only where a DC source is known.
  expect(panel.pin('N1.IN+').voltageType).toBe(50)
  choose(panel, 'R1', '输出信号10V')
  expect([panel.pin('N1.IN+').voltageType, panel.device('R1').data.voltage]).toEqual([100, 10])
})

test('behind a potentiometer the way back is blue, also before it reaches the supply', () => {
  const panel = testPanel({ VF: 'ACS510Sprite', R1: 'PotentiometerSprite', X1: 'TerminalBlock2PSprite' })
  panel.wire('L1', 'VF.#28', 'L2', 'VF.#29', 'L3', 'VF.#30', 'VF.#4', 'R1.+10V', 'R1.GND', 'X1.#1', 'X1.#2', 'VF.#3')
  panel.wait(1000)
  expect([panel.colour('VF.#4', 'R1.+10V'), panel.colour('R1.GND', 'X1.#1')]).toEqual(['#FF4444', '#4169E1'])
  // The potentiometer itself turns this end negative, because its other end is fed with plus.
  expect(panel.pin('R1.GND').resolvedWireDcPolarity).toBe('negative')
})

/**
 * 12 mA lies at (12 - 4) / 16, half of the range, so 1440 of 2880. In the last row the voltage
 * class decides: 200 of 500 gives 1152.
 */
const ways: [string, Record<string, string>, string[], string][] = [
  ['two terminals', { X1: 'TerminalBlock2PSprite' }, ['B1.OUT', 'X1.#1', 'X1.#2', 'X1.#3', 'X1.#4', 'N1.IN+'], '1440'],
  ['a closed contact', { X1: 'SelfLockSwitchTwoNcSprite' }, ['B1.OUT', 'X1.#1', 'X1.#4', 'N1.IN+'], '1440'],
  ['an ammeter', { X1: 'AmmeterSprite' }, ['B1.OUT', 'X1.#2', 'X1.#1', 'N1.IN+'], '1440'],
  // 24 V itself, as a voltage class. The transmitter that hangs on it too has nothing to do with that.
  ['a wire to its supply', {}, ['G1.+V1', 'N1.IN+'], '1152'],
]
test.each(ways)('12 mA behind %s', (_way, more, wires, speed) => {
  const panel = testPanel({
    G1: 'SwitchPowerSprite',
    B1: 'TemperatureTransmitterMASprite',
    N1: 'TachometerSprite',
    ...more,
  }).wire('L', 'G1.L', 'N', 'G1.N', 'L', 'N1.L/+', 'N', 'N1.N/-', 'G1.+V1', 'B1.+24V', ...wires)
  choose(panel, 'B1', '50°C - 输出电流 12.0mA')
  expect(readingOf(panel)).toEqual(['转速表', `${speed} 转/分`])
})

test('a two-wire transmitter works on 24 V, not on a signal', () => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', VF: 'VFDSprite', R1: 'PotentiometerSprite', B1: LOOP })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'L1', 'VF.U1', 'L2', 'VF.V1', 'L3', 'VF.W1', 'VF.+10V', 'R1.+10V')
  panel.wire('R1.GND', 'VF.GND', 'R1.OUT', 'B1.+24V').wait(1000)
  // Goes through all eleven settings, since some of these voltages share the class of a 24 V
  // supply.
  for (let volts = 0; volts <= 10; volts++) {
    choose(panel, 'R1', `输出信号${volts}V`)
    expect(panel.state('B1'), `${volts} V`).toBe('off')
  }
  // What a drive tells of its speed, from 0 to 10 V, has the voltage class of 24 V on the way.
  panel.unwire('R1.OUT', 'B1.+24V').wire('VF.AO1', 'B1.+24V').tap('VF', 'start')
  const states = Array.from({ length: 50 }, () => panel.tap('VF', 'up').wait(300).state('B1'))
  // The set folds the 50 states into one, so a single moment of being on during the climb would
  // show up here.
  expect([panel.pin('VF.AO1').voltageType, ...new Set(states)]).toEqual([500, 'off'])
  // The same device on real 24 V does start, so it was the signal that kept it off.
  expect(panel.unwire('VF.AO1', 'B1.+24V').wire('G1.+V1', 'B1.+24V').state('B1')).toBe('on')
})

test('7 V are 70 percent, to the last turn', () => {
  const panel = testPanel({ R1: 'PotentiometerSprite', N1: 'TachometerSprite' }).wire(
    ...['R1.OUT', 'N1.IN+', 'L', 'R1.+10V', 'L', 'N1.L/+', 'N', 'N1.N/-'],
  )
  choose(panel, 'R1', '输出信号7V')
  // In binary fractions 0.7 × 2880 comes out slightly below 2016, and rounding down alone would
  // show 2015. speedAt rounds to six places first.
  expect(readingOf(panel)).toEqual(['转速表', '2016 转/分'])
})
