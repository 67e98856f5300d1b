import { expect, test } from 'vitest'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

interface Drive {
  type: string
  /** Three for the mains, three for the motor. */
  power: string[]
  /** +10 V, the analog input, its 0 V; then every other terminal at 0 V. */
  analog: [plus: string, input: string, ground: string, ...others: string[]]
  /** Runs by its keypad or a closed contact, as fast as the analog input says. */
  data: object
  start: (panel: ReturnType<typeof testPanel>) => void
}

const byKeypad = (panel: ReturnType<typeof testPanel>) => void panel.tap('VF', 'run')

const V20: Drive = {
  type: 'V20Sprite',
  power: ['L1', 'L2', 'L3', 'U', 'V', 'W'],
  analog: ['1 10V', '2 AI1', '5 0V', '14 0V'],
  data: { v20PanelState: { frequencySelectionCompleted: true, parameters: { P1000: 2, P1120: 1 } } },
  start: byKeypad,
}
const MS300: Drive = {
  type: 'MS300Sprite',
  power: ['R/L1', 'S/L2', 'T/L3', 'U/T1', 'V/T2', 'W/T3'],
  analog: ['+10V', 'AVI', 'ACM', 'DCM-1', 'DCM-2'],
  data: { ms300PanelState: { parameters: { '00-20': 2, '01-12': 1 } } },
  start: byKeypad,
}
const MD200: Drive = {
  type: 'MD200Sprite',
  power: ['R', 'S', 'T', 'U', 'V', 'W'],
  analog: ['10V', 'AI', 'GND', 'COM'],
  data: { md200PanelState: { parameters: { 'F0-03': 2, 'F0-17': 1 } } },
  start: byKeypad,
}
const ACS510: Drive = {
  type: 'ACS510Sprite',
  power: ['#28', '#29', '#30', '#33', '#34', '#35'],
  analog: ['4 +10V', '2 AI1', '3 AGND', '9 AGND', '11 GND'],
  data: { panelState: { parameters: { 2202: 1 } } },
  start: (panel) => void panel.wire('VF.11 GND', 'VF.12 DCOM', 'VF.10 +24V', 'VF.13 DI1'),
}
const GENERIC: Drive = {
  type: 'VFDSprite',
  power: ['U1', 'V1', 'W1', 'U2', 'V2', 'W2'],
  analog: ['+10V', 'AI1', 'AGND', 'GND'],
  data: {},
  start: (panel) => void panel.tap('VF', 'start'),
}

function drivePanel({ type, power, data }: Drive, others = {}, mains = ['L1', 'L2', 'L3']) {
  const panel = testPanel({ VF: type, M: 'ThreePhaseMotorSprite', RP: 'PotentiometerSprite', ...others })
  panel.device('VF').takeData(data as Record<string, unknown>)
  for (const [at, end] of [...mains, 'M.U', 'M.V', 'M.W'].entries()) panel.wire(end, `VF.${power[at]}`)
  return panel.wait(1500)
}

/** One contact at an input, wired as the drive's help says. */
const SWITCHED = [
  { drive: V20, set: { P0700: 2, P0701: 1, P1040: 20 }, wires: '13 24V, S1.1, S1.2, 8 DI1, 14 0V, 12 DIC' },
  { drive: MS300, set: { '00-21': 1, '00-24': 20 }, wires: '+24V-1, S1.1, S1.2, MI1' },
  { drive: MD200, set: { 'F0-02': 1, 'F4-00': 1 }, wires: 'COM, S1.1, S1.2, DI1' },
  // These two trip or stand without a speed at their analog input, the last one also as it brakes without its resistor.
  {
    drive: ACS510,
    wires: '10 +24V, S1.1, S1.2, 13 DI1, 11 GND, 12 DCOM, 4 +10V, RP.+10V, 2 AI1, RP.OUT, 3 AGND, RP.GND',
  },
  {
    drive: GENERIC,
    wires: '+24V, S1.1, S1.2, DI1, GND, DCOM, +10V, RP.+10V, AI1, RP.OUT, AGND, RP.GND, BRK+, R.1, BRK-, R.2',
  },
]
const OTHERS = { S1: 'OnOffSprite', RP: 'PotentiometerSprite', R: 'BrakingResistorSprite' }

test.each(SWITCHED)(
  '$drive.type: a switch at an input starts and stops it, with nothing else on the panel',
  ({ drive, set, wires }) => {
    const ends = wires.split(', ').map((end) => (/^(S1|RP|R)\./.test(end) ? end : `VF.${end}`))
    const others = Object.entries(OTHERS).filter(([name]) => ends.includes(`${name}.1`) || ends.includes(`${name}.OUT`))
    const panel = testPanel({ VF: drive.type, ...Object.fromEntries(others) })
    const [key] = Object.keys(drive.data)
    if (set) panel.device('VF').takeData({ [key!]: { frequencySelectionCompleted: true, parameters: set } })
    for (const [at, phase] of ['L1', 'L2', 'L3'].entries()) panel.wire(phase, `VF.${drive.power[at]}`)
    panel.wire(...ends).wait(1500)
    if (drive === GENERIC) panel.tap('VF', 'control')
    const states = [panel.state('VF')]
    for (let taps = 0; taps < 4; taps++) states.push(panel.tap('S1').wait(60_000).state('VF'))
    expect([states, panel.toasts]).toEqual([['stop', 'run', 'stop', 'run', 'stop'], []])
  },
)

test.each([V20, MS300, MD200, GENERIC])(
  '$type stands still once its removal is undone, and in a work opened again',
  async (drive) => {
    const panel = drivePanel(drive)
    drive.start(panel)
    const { id } = panel.device('VF')
    const state = () => panel.wait(5000).panel.device(id)!.state
    expect(state()).toBe('run')
    const scenes = new ControlManager(panel.panel)
    scenes.history.reset()
    const text = scenes.export()
    await scenes.edit('test', () => panel.panel.removeDevice(panel.device('VF')))
    expect(await scenes.undo()).toBe(true)
    expect(state()).toBe('stop')
    await scenes.load(text)
    expect(state()).toBe('stop')
  },
)

test.each([V20, MD200])('$type tells of a live earth terminal, on either side', (drive) => {
  const toastsWith = (supply: string, terminal: string) => {
    const panel = drivePanel(drive)
    const before = panel.toasts.length
    return panel.wire(supply, terminal).toasts.slice(before)
  }
  const motorSide = `VF.#${
    testPanel({ VF: drive.type })
      .device('VF')
      .pins.findLast(({ label }) => label === 'PE')!.index
  }`
  expect(toastsWith('L', 'VF.PE')).toEqual(['漏电'])
  expect(toastsWith('L3', motorSide)).toEqual(['漏电'])
  expect(toastsWith('N', 'VF.PE')).toEqual(['PE 接错了'])
  expect(toastsWith('E', motorSide)).toEqual([])
  const zeroVolts = `VF.${drive.analog.at(-1)}`
  expect(toastsWith(zeroVolts, 'M.PE'), 'its own 0 V').toEqual(['PE 接错了'])
  expect(drivePanel(drive).wire('L', zeroVolts, zeroVolts, 'M.PE').toasts).toContain('漏电')
})

test.each([V20, MS300, MD200])('$type: its motor turns the same way with any order of the phases', (drive) => {
  for (const mains of [
    ['L1', 'L2', 'L3'],
    ['L2', 'L1', 'L3'],
    ['L3', 'L2', 'L1'],
  ]) {
    const panel = drivePanel(drive, {}, mains)
    const [plus, input, ground] = drive.analog
    panel.wire(`VF.${plus}`, 'RP.+10V', `VF.${input}`, 'RP.OUT', `VF.${ground}`, 'RP.GND')
    drive.start(panel)
    panel.wait(3000)
    expect(panel.device('M').caption, mains.join()).toBe('中速正转')
  }
})

test.each([V20, MS300, MD200, ACS510])('$type: a potentiometer without its ground gives full speed', (drive) => {
  const [plus, input, ...grounds] = drive.analog
  const panel = drivePanel(drive)
  panel.wire(`VF.${plus}`, 'RP.+10V', `VF.${input}`, 'RP.OUT')
  drive.start(panel)
  const hertz = () => panel.wait(30_000).device('VF').motorOutputFrequencyHz!(panel.pin(`VF.${drive.power[3]}`))
  expect(hertz()).toBe(50)
  for (const ground of grounds) {
    panel.wire(`VF.${ground}`, 'RP.GND')
    expect(hertz(), ground).toBe(25)
    panel.unwire(`VF.${ground}`, 'RP.GND')
  }
  panel.wire('E', 'RP.GND')
  expect(hertz(), 'earth alone').toBe(50)
})

/** A pressure transmitter at half its range; `own`: where the drive itself feeds it. */
const TRANSMITTERS = [
  { drive: V20, input: '2 AI1', ground: '5 0V', own: ['13 24V', '14 0V'] },
  { drive: MS300, input: 'AVI', ground: 'ACM', own: ['+24V-1', 'DCM-1'] },
  { drive: MD200, input: 'AI', ground: 'GND' },
  { drive: ACS510, input: '2 AI1', ground: '3 AGND', own: ['10 +24V', '11 GND'] },
]
test.each(TRANSMITTERS)(
  '$drive.type: a transmitter gives the speed once its 0 V is joined to the ground of the input',
  ({ drive, input, ground, own }) => {
    const panel = drivePanel(drive, { PS: 'SwitchPowerSprite', PT: 'PressureTransmitterSprite' })
    panel.device('PT').takeData({ temperature: 25 })
    panel.wire('L', 'PS.L', 'N', 'PS.N', 'PS.+V1', 'PT.#1', 'PS.-V1', 'PT.#2', 'PT.#3', `VF.${input}`).wait(1500)
    drive.start(panel)
    const hertz = () => panel.wait(30_000).device('VF').motorOutputFrequencyHz!(panel.pin(`VF.${drive.power[3]}`))
    expect(hertz(), 'without').toBe(0)
    panel.wire('PT.#2', `VF.${ground}`)
    expect(hertz(), 'with it').toBe(25)
    panel.unwire('PT.#2', `VF.${ground}`).wire('PT.#2', 'E', `VF.${ground}`, 'E')
    expect(hertz(), 'over earth').toBe(25)
    panel.unwire(`VF.${ground}`, 'E')
    if (!own) return
    panel.unwire('PT.#2', 'E').unwire('PS.+V1', 'PT.#1').unwire('PS.-V1', 'PT.#2')
    expect(hertz(), 'unfed').toBe(0)
    panel.wire(`VF.${own[0]}`, 'PT.#1', `VF.${own[1]}`, 'PT.#2')
    expect(hertz(), 'on its own 24 V').toBe(25)
  },
)

test.each([
  { drive: MS300, data: { parameters: { '00-20': 2, '03-00': 0, '03-01': 1 } }, input: 'ACI', ground: 'ACM' },
  { drive: MD200, data: { parameters: { 'F0-03': 2 }, analogInputMode: 'I' }, input: 'AI', ground: 'GND' },
])('$drive.type: 12 mA count once they find the way back to their supply', ({ drive, data, input, ground }) => {
  const panel = drivePanel(drive, { PS: 'SwitchPowerSprite', PT: 'PressureTransmitterMASprite' })
  panel.device('VF').takeData({ [Object.keys(drive.data)[0]!]: data, edits: 1 })
  panel.device('PT').takeData({ temperature: 25 })
  panel.wire('L', 'PS.L', 'N', 'PS.N', 'PS.+V1', 'PT.#1', 'PT.#2', `VF.${input}`).wait(1500)
  drive.start(panel)
  const hertz = () => panel.wait(30_000).device('VF').motorOutputFrequencyHz!(panel.pin(`VF.${drive.power[3]}`))
  expect(hertz()).toBe(0)
  panel.wire('PS.-V1', `VF.${ground}`)
  expect(hertz()).toBe(25)
})

test.each([V20, MS300, MD200, ACS510])(
  '$type: a potentiometer with its ends changed over turns the other way',
  (drive) => {
    const [plus, input, ground] = drive.analog
    const panel = drivePanel(drive)
    panel.device('RP').takeData({ voltage: 2 })
    panel.wire(`VF.${ground}`, 'RP.+10V', `VF.${input}`, 'RP.OUT')
    drive.start(panel)
    const hertz = () => panel.wait(30_000).device('VF').motorOutputFrequencyHz!(panel.pin(`VF.${drive.power[3]}`))
    expect(hertz(), 'nothing feeds it').toBe(0)
    panel.wire(`VF.${plus}`, 'RP.GND')
    expect(hertz()).toBe(40)
    panel.unwire(`VF.${plus}`, 'RP.GND').unwire(`VF.${ground}`, 'RP.+10V')
    panel.wire(`VF.${plus}`, 'RP.+10V', `VF.${ground}`, 'RP.GND')
    expect(hertz(), 'put right').toBe(10)
  },
)

test.each([V20, MS300, MD200, ACS510, GENERIC])(
  '$type: the mains at its own supplies leave it dark until the wire is gone',
  (drive) => {
    const panel = drivePanel(drive)
    const supplies = panel.device('VF').pins.filter(({ wireDcPolarity }) => wireDcPolarity !== 'inherit')
    for (const { label, index } of supplies)
      for (const end of ['L1', `VF.${drive.power[0]}`, `VF.${drive.power[2]}`]) {
        const told = panel.toasts.length
        const runs = panel.wire(end, `VF.#${index}`).wait(500).runsIn(3000)
        const words = `端子“${label}”接到了主电源，变频器已断电`
        expect([runs, panel.state('VF'), panel.toasts.slice(told)], `${end} ${label}`).toEqual([0, 'off', [words]])
        panel.unwire(end, `VF.#${index}`).wait(1500)
        expect(panel.state('VF')).toBe('stop')
      }
    panel.wire('E', `VF.${drive.analog[2]}`).wait(1500)
    expect(panel.state('VF')).toBe('stop')
  },
)

test.each([
  [V20, '4 AO1', '5 AI2', 2],
  [ACS510, '7 AO1', '5 AI2', 2],
  [MS300, 'AFM', '2 AI1', 1],
  [MD200, 'AO', '2 AI1', 1],
] as const)('$0.type: a second drive that follows its $1 stops with it', (drive, output, input, source) => {
  const panel = testPanel({ VF: drive.type, RP: 'PotentiometerSprite', V2: 'ACS510Sprite' })
  panel.device('VF').takeData(drive.data as Record<string, unknown>)
  panel.device('V2').takeData({ panelState: { parameters: { 1103: source, 2202: 1, 2203: 1 } } })
  for (const [at, end] of ['L1', 'L2', 'L3'].entries())
    panel.wire(end, `VF.${drive.power[at]}`, end, `V2.${ACS510.power[at]}`)
  const [plus, speed, ground] = drive.analog
  panel.wire(`VF.${plus}`, 'RP.+10V', `VF.${speed}`, 'RP.OUT', `VF.${ground}`, 'RP.GND')
  panel.wire(`VF.${output}`, `V2.${input}`, `VF.${ground}`, 'V2.3 AGND', 'V2.11 GND', 'V2.12 DCOM')
  panel.wire('V2.10 +24V', 'V2.13 DI1').wait(1500)
  const hertz = () => {
    panel.wait(60_000)
    return panel.device('V2').motorOutputFrequencyHz!(panel.pin('V2.#33'))
  }
  drive.start(panel)
  expect(hertz()).toBeCloseTo(25, 1)
  if (drive === ACS510) panel.unwire('VF.10 +24V', 'VF.13 DI1')
  else panel.tap('VF', 'stop')
  expect(hertz()).toBe(0)
  expect(panel.runsIn(60_000)).toBe(0)
})

test.each([
  { drive: V20, output: '4 AO1' },
  { drive: ACS510, output: '7 AO1' },
  { drive: MS300, output: 'AFM' },
  { drive: MD200, output: 'AO' },
])(
  '$drive.type: a meter behind a terminal follows its $output, and shows what a run would find',
  ({ drive, output }) => {
    const panel = drivePanel(drive, { N1: 'TachometerSprite', X1: 'DinRailTerminalGraySprite' })
    const [plus, speed, ground] = drive.analog
    panel.wire(`VF.${plus}`, 'RP.+10V', `VF.${speed}`, 'RP.OUT', `VF.${ground}`, 'RP.GND')
    panel.wire('L', 'N1.L/+', 'N', 'N1.N/-', `VF.${output}`, 'X1.1', 'X1.2', 'N1.IN+', `VF.${ground}`, 'N1.IN-')
    drive.start(panel)
    const reading = () =>
      panel
        .device('N1')
        .node.children.flatMap((child) => ('text' in child ? [child.text] : []))
        .join()
    const readings = new Set<string>()
    let runs = 0
    for (let at = 0; at < 20; at++) {
      runs += panel.runsIn(100)
      const followed = reading()
      readings.add(followed)
      panel.panel.circuit.run()
      expect(reading()).toBe(followed)
    }
    expect(runs).toBeLessThan(6)
    expect(readings.size).toBeGreaterThan(4)
  },
)

/** The mains, QF, the drive, KM1, the motor; past them KM2 from the same phases. S1 and S2 switch the contactors. */
function bypassPanel(drive: Drive, phases = ['2', '4', '6'], coils = ['S1.2', 'KM1.A1', 'S2.2', 'KM2.A1']) {
  const panel = testPanel({
    KM1: 'AcContactorSprite',
    VF: drive.type,
    KM2: 'AcContactorSprite',
    M: 'ThreePhaseMotorSprite',
    QF: 'Air3PSwitchSprite',
    Q4: 'Air4PSwitchSprite',
    S1: 'OnOffSprite',
    S2: 'OnOffSprite',
  })
  panel.device('VF').takeData(drive.data as Record<string, unknown>)
  const [plus, input] = drive.analog
  panel.wire(`VF.${plus}`, `VF.${input}`, 'L', 'S1.1', 'L', 'S2.1', ...coils, 'KM1.A2', 'N', 'KM2.A2', 'N')
  for (const at of [0, 1, 2]) {
    const [above, below] = [['1/L1', '3/L2', '5/L3'][at]!, ['2/T1', '4/T2', '6/T3'][at]!]
    const [phase, in_, out, winding] = [`L${at + 1}`, 2 * at + 1, 2 * at + 2, `M.${'UVW'[at]}`]
    panel.wire(phase, `QF.${in_}`, `QF.${out}`, `VF.${drive.power[at]}`, phase, `Q4.${in_}`)
    panel.wire(`VF.${drive.power[at + 3]}`, `KM1.${above}`, `KM1.${below}`, winding)
    panel.wire(`Q4.${phases[at]}`, `KM2.${above}`, `KM2.${below}`, winding)
  }
  return panel.tap('QF').tap('Q4').wait(1500)
}
const DRIVES = [V20, MS300, MD200, ACS510, GENERIC]

test.each(DRIVES)('$type: mains that a bypass brings onto its output leave it dark until they are gone', (drive) => {
  for (const phases of [
    ['2', '4', '6'],
    ['4', '2', '6'],
  ]) {
    const panel = bypassPanel(drive, phases)
    const words = `端子“${panel.pin(`VF.${drive.power[3]}`).label}”接到了主电源，变频器已断电`
    const after = (...taps: string[]) => {
      const told = panel.toasts.length
      for (const name of taps) panel.tap(name).wait(1500)
      return [panel.state('VF'), panel.device('M').caption !== '', ...panel.toasts.slice(told)]
    }
    expect(after('S1', 'S2'), 'onto a standing one').toEqual(['off', true, words])
    expect(panel.runsIn(3000)).toBe(0)
    expect(after('S1'), 'KM1 parts them').toEqual(['stop', true])
    expect(after('S1', 'S2')).toEqual(['stop', false, words])
    drive.start(panel)
    panel.wait(3000)
    expect(after('S2'), 'onto a running one').toEqual(['off', true, words])
    expect(after('Q4')[0], 'its breaker is off').not.toBe('off')
    expect(after('QF', 'Q4'), 'with its own supply off').toEqual(['off', true, words])
    expect(after('QF')).toEqual(['off', true])
    panel.unwire('KM2.2/T1', 'M.U').unwire('KM2.4/T2', 'M.V').unwire('KM2.6/T3', 'M.W').wait(1500)
    expect(panel.state('VF')).not.toBe('off')
  }
})

test.each([
  { drive: V20, ready: ['VF.#20', 'VF.#19'] },
  { drive: ACS510, ready: ['VF.#19', 'VF.#21'] },
])('$drive.type: mains that come and go with its own relay leave it dark in the end', ({ drive, ready }) => {
  const panel = bypassPanel(drive, ['2', '4', '6'], ['S1.2', ready[0]!, ready[1]!, 'KM1.A1', 'S2.2', 'KM2.A1'])
  expect(panel.tap('S1').wait(1500).state('KM1')).toBe('down')
  panel.tap('S2').wait(20_000)
  const told = panel.toasts.length
  expect([told > 0, told < 5, panel.runsIn(60_000), panel.state('VF')]).toEqual([true, true, 0, 'off'])
  panel.tap('S1').wait(1500)
  expect([panel.state('VF'), panel.toasts.length]).toEqual(['stop', told])
})

test.each(DRIVES)('$type: a hurried hand at the bypass is told once, and leaves a drive that works', (drive) => {
  const panel = bypassPanel(drive).tap('S1')
  for (let taps = 0; taps < 12; taps++) panel.tap('S2').wait(60)
  expect([panel.wait(3000).state('VF'), panel.toasts.length]).toEqual(['stop', 1])
})

test.each(DRIVES)(
  '$type: a motor at its terminals turns by the mains that reach those, until an undo',
  async (drive) => {
    const panel = drivePanel(drive)
    const scenes = new ControlManager(panel.panel)
    scenes.history.reset()
    await scenes.edit('test', () => {
      for (const at of [0, 1, 2]) panel.wire(`L${at + 1}`, `VF.${drive.power[at + 3]}`)
    })
    const states = () => {
      panel.wait(1500)
      const [id, motor] = [panel.device('VF').id, panel.device('M').id]
      return [panel.panel.device(id)!.state, panel.panel.device(motor)!.caption]
    }
    expect([states(), panel.toasts.length]).toEqual([['off', '正转'], 1])
    await scenes.undo()
    expect(states()).toEqual(['stop', ''])
    await scenes.redo()
    expect(states()).toEqual(['off', '正转'])
  },
)

test.each(DRIVES)('$type: a bypass with its interlock works on', (drive) => {
  const both = ['S1.2', 'KM2.61/NC', 'KM2.62/NC', 'KM1.A1', 'S2.2', 'KM1.61/NC', 'KM1.62/NC', 'KM2.A1']
  const late = ['S1.2', 'KM2.61/NC', 'KM2.62/NC', 'KM1.A1', 'S2.2', 'KM2.A1']
  for (const [coils, start] of [
    [both, drive.start],
    [late, drive.start],
    [late, () => {}],
  ] as const) {
    const panel = bypassPanel(drive, ['4', '2', '6'], [...coils])
    start(panel)
    panel.tap('S1').wait(3000)
    const running = panel.state('VF')
    for (const name of ['S2', 'S1', 'S1', 'S2', 'S1', 'S2', 'S1', 'S2']) {
      panel.tap(name).wait(1500)
      expect([panel.state('VF'), panel.toasts]).toEqual([running, []])
    }
    panel.tap('S1').tap('S2').tap('QF').wait(1500).tap('QF').wait(1500)
    expect([panel.state('VF') === 'off', panel.toasts], 'its own supply off and on again').toEqual([false, []])
  }
})

test.each(DRIVES)('$type: star and delta behind it are no mains on its output', (drive) => {
  const panel = drivePanel(drive, { M6: 'AsyncMotorSprite', KMY: 'AcContactorSprite', KMD: 'AcContactorSprite' })
  const [plus, input] = drive.analog
  panel.wire(`VF.${plus}`, `VF.${input}`, 'KMY.1/L1', 'KMY.3/L2', 'KMY.3/L2', 'KMY.5/L3')
  const [above, below] = [
    ['1/L1', '3/L2', '5/L3'],
    ['2/T1', '4/T2', '6/T3'],
  ] as const
  for (const at of [0, 1, 2]) {
    const [beginning, end] = [`M6.${'UVW'[at]}1`, `M6.${'WUV'[at]}2`]
    panel.wire(`VF.${drive.power[at + 3]}`, beginning, beginning, `KMD.${above[at]}`, `KMD.${below[at]}`, end)
    panel.wire(end, `KMY.${below[at]}`)
  }
  drive.start(panel)
  panel.wire('KMY.A2', 'N', 'KMD.A2', 'N', 'L', 'KMY.A1').wait(3000)
  if (drive === GENERIC) panel.press('VF', 'up').wait(500).release('VF', 'up')
  expect([panel.device('M6').caption, panel.toasts]).toEqual(['星接正转', []])
  panel.unwire('L', 'KMY.A1').wire('L', 'KMD.A1').wait(500)
  expect([panel.device('M6').caption, panel.toasts]).toEqual(['角接正转', []])
})

test.each(DRIVES)('$type: what another drive sends to the motor of both is no mains on its output', (drive) => {
  const panel = drivePanel(drive, { V2: 'VFDSprite', RB: 'BrakingResistorSprite' })
  panel.wire('L1', 'V2.U1', 'L2', 'V2.V1', 'L3', 'V2.W1', 'V2.BRK+', 'RB.1', 'V2.BRK-', 'RB.2')
  for (const at of [0, 1, 2]) panel.wire(`V2.${GENERIC.power[at + 3]}`, `VF.${drive.power[at + 3]}`)
  panel.wait(1500).press('V2', 'up').wait(4000).release('V2', 'up').tap('V2', 'start').wait(3000)
  expect([panel.state('VF'), panel.device('M').caption, panel.toasts]).toEqual(['stop', '高速正转', []])
})
