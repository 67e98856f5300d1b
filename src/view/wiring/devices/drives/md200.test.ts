import { expect, test } from 'vitest'
import { explain } from '#drives/md200/explain.ts'
import { drawScreen } from '#drives/md200/screen.ts'
import type { PanelState } from '#drives/md200/state.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import { openLargeKeypad } from '#view/wiring/testing/large-keypad.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/** Drive and motor, a potentiometer at AI (5 V), switches from DI1 to DI3 to COM, a lamp behind the relay. */
function drivePanel(parameters: Record<string, number> = {}) {
  const panel = testPanel({
    VF: 'MD200Sprite',
    M: 'ThreePhaseMotorSprite',
    RP: 'PotentiometerSprite',
    H: 'LampSprite',
    S1: 'OnOffSprite',
    S2: 'OnOffSprite',
    S3: 'OnOffSprite',
  })
  panel.device('VF').takeData({ md200PanelState: { parameters } })
  panel.wire('VF.U', 'M.U', 'VF.V', 'M.V', 'VF.W', 'M.W', 'E', 'VF.#17', 'VF.#21', 'M.PE')
  panel.wire('VF.10V', 'RP.+10V', 'VF.AI', 'RP.OUT', 'VF.GND', 'RP.GND')
  for (const at of [1, 2, 3]) panel.wire(`VF.DI${at}`, `S${at}.1`, `S${at}.2`, 'VF.COM')
  panel.wire('L', 'VF.TC', 'VF.TA', 'H.1', 'H.2', 'N', 'L2', 'VF.R', 'L3', 'VF.S', 'L1', 'VF.T').wait(500)
  const hertz = () => panel.device('VF').motorOutputFrequencyHz!(panel.pin('VF.U'))
  return { panel, hertz, motor: () => panel.device('M').caption }
}

test('switches and a potentiometer run a motor, a fault stops it and lights the lamp; at a steady speed nothing runs', () => {
  const { panel, hertz, motor } = drivePanel({ 'F0-02': 1, 'F0-03': 2, 'F4-00': 1, 'F4-01': 2, 'F4-02': 11 })
  panel.tap('S1')
  expect(panel.runsIn(11_000)).toBeLessThan(8)
  expect([motor(), hertz(), panel.state('H')]).toEqual(['中速正转', 25, 'off'])
  expect(panel.runsIn(60_000)).toBe(0)
  panel.tap('S1').tap('S2').wait(21_000)
  expect(motor()).toBe('中速反转')
  panel.tap('S3').wait(200)
  expect([motor(), hertz(), panel.state('H')]).toEqual(['', 0, 'on'])
  panel.tap('S3').tap('VF', 'stop').wait(11_000)
  expect([motor(), panel.state('H')]).toEqual(['', 'off'])
  panel.tap('S2').wait(200).tap('S2').wait(11_000)
  expect(motor()).toBe('中速反转')
  panel.tap('VF', 'stop').wait(11_000)
  expect(motor()).toBe('')
  expect(panel.toasts).toEqual([])
})

test('a controller slows the pump down when the pressure is too high; a fail-safe contact trips as it opens', () => {
  const { panel, hertz } = drivePanel({ 'F0-03': 8, 'FA-01': 60, 'F4-00': 33, 'F0-17': 1, 'F0-18': 1 })
  const measure = (volts: number) => {
    panel.device('RP').takeData({ voltage: volts })
    panel.panel.circuit.run()
    return panel.wait(3000) && hertz()
  }
  expect(panel.state('VF')).toBe('stop')
  panel.tap('S1').tap('VF', 'stop').tap('VF', 'run')
  expect([measure(2), measure(6), measure(9)]).toEqual([20, 0, 0])
  expect(measure(1)).toBe(25)
  panel.tap('S1').wait(200)
  expect([hertz(), panel.state('H')]).toEqual([0, 'on'])
})

/** Switches, or keys of the small keypad, one after the other. */
const waysBack: [string, Record<string, number>, [device: string, key?: string][]][] = [
  ['an input', { 'F0-02': 1, 'F4-00': 2 }, [['S1']]],
  ['an input, with both directions swapped', { 'F0-02': 1, 'F4-00': 1, 'F0-09': 1 }, [['S1']]],
  ['an input that jogs', { 'F4-00': 5 }, [['S1']]],
  [
    'a key, before the start',
    { 'F7-01': 2 },
    [
      ['VF', 'multi'],
      ['VF', 'run'],
    ],
  ],
  ['a key that jogs', { 'F7-01': 4 }, [['VF', 'multi']]],
  ['a speed below 0', { 'F0-03': 6, 'FC-00': -50 }, [['VF', 'run']]],
]
for (const [name, parameters, taps] of waysBack)
  test(`the motor turns backwards by ${name}`, () => {
    const { panel, motor } = drivePanel(parameters)
    for (const tap of taps) panel.tap(...tap)
    panel.wait(500)
    expect(motor()).toBe('低速反转')
  })

test('an outer 24 V supply switches an input once its 0 V is joined to the common', () => {
  const panel = testPanel({ VF: 'MD200Sprite', PS: 'SwitchPowerSprite' })
  panel.device('VF').takeData({ md200PanelState: { parameters: { 'F0-02': 1, 'F4-00': 1 } } })
  panel.wire('L1', 'VF.R', 'L2', 'VF.S', 'L3', 'VF.T', 'L1', 'PS.L', 'N', 'PS.N', 'PS.+V1', 'VF.DI1').wait(500)
  expect(panel.state('VF')).toBe('stop')
  panel.wire('PS.-V1', 'VF.COM').wait(500)
  expect([panel.state('VF'), panel.toasts]).toEqual(['run', []])
})

test('its input set as an output pulls in a relay on an outer supply while the motor runs', () => {
  const panel = testPanel({ VF: 'MD200Sprite', PS: 'SwitchPowerSprite', KA: 'IntermediateRelayDc8Sprite' })
  panel.device('VF').takeData({ md200PanelState: { parameters: { 'F4-41': 1, 'F5-04': 1 } } })
  panel.wire('L1', 'VF.R', 'L2', 'VF.S', 'L3', 'VF.T', 'L1', 'PS.L', 'N', 'PS.N')
  panel.wire('PS.+V1', 'KA.14/A1+', 'KA.13/A2-', 'VF.DI4', 'VF.COM', 'PS.-V1').wait(500)
  const states = ['', 'run', 'stop', 'run'].map((key) =>
    key ? panel.tap('VF', key).wait(30_000).state('KA') : panel.state('KA'),
  )
  expect([states, panel.toasts]).toEqual([['off', 'on', 'off', 'on'], []])
})

test.each([
  ['an NPN sensor', ['PS.+V1', 'B.+', 'PS.-V1', 'B.−', 'VF.COM', 'PS.-V2', 'B.OUT', 'VF.DI1'], ['B']],
  ['a pressure gauge', ['VF.COM', 'P.COM', 'P.上限', 'VF.DI1'], ['P']],
])('%s starts it', (_what, wires, [name]) => {
  const types = { VF: 'MD200Sprite', PS: 'SwitchPowerSprite', B: 'ProximityNPNSensorSprite', P: 'EContactGaugeSprite' }
  const panel = testPanel(types).wire('L1', 'VF.R', 'L2', 'VF.S', 'L3', 'VF.T', 'L1', 'PS.L', 'N', 'PS.N', ...wires)
  panel.device('VF').takeData({ md200PanelState: { parameters: { 'F0-02': 1, 'F4-00': 1 } } })
  expect(panel.wait(500).state('VF')).toBe('stop')
  if (name === 'B') panel.press('B')
  else panel.tap('P')
  expect(panel.wait(500).state('VF')).toBe('run')
})

test('wires that are wrong start nothing and cost no breaker: a phase at an input, an earthed common', () => {
  const { panel } = drivePanel({ 'F0-02': 1, 'F4-03': 1 })
  panel.wire('L1', 'VF.DI4', 'E', 'VF.COM').wait(500)
  expect([panel.state('VF'), panel.toasts]).toEqual(['stop', []])
})

/** Nothing but the drive and a switch at each of DI1 to DI3, which are called S1 to S3. */
function plainPanel(parameters: Record<string, number>) {
  const panel = testPanel({ VF: 'MD200Sprite', S1: 'OnOffSprite', S2: 'OnOffSprite', S3: 'OnOffSprite' })
  const drive = panel.device('VF')
  drive.takeData({ md200PanelState: { parameters: { 'F0-17': 1, 'F0-18': 1, 'F8-01': 1, ...parameters } } })
  for (const at of [1, 2, 3]) panel.wire(`VF.DI${at}`, `S${at}.1`, `S${at}.2`, 'VF.COM')
  panel.wire('L1', 'VF.R', 'L2', 'VF.S', 'L3', 'VF.T').wait(500)
  const state = openLargeKeypad<PanelState>(panel, 'VF')
  /** Taps switches ("S1") and keys ("run"), one after the other. */
  const play = (...parts: string[]) => {
    for (const part of parts) (part.startsWith('S') ? panel.tap(part) : panel.tap('VF', part)).wait(3000)
    return drive.motorOutputFrequencyHz!(panel.pin('VF.U')) ?? 0
  }
  return { panel, play, state, screen: () => drawScreen(state())!.text }
}

test('a fault that lasts leaves the menus open, where its cause can be set right', () => {
  const { panel, play, state, screen } = plainPanel({ 'F4-00': 33 })
  play('run', 'stop', 'down')
  expect([screen(), state().parameters['F0-08']]).toEqual(['Err11', 50])
  play('program', 'up', 'up', 'enter')
  expect(screen()).toBe('F4-00')
  play('enter', 'down')
  expect(screen()).toBe('30')
  expect(play('run')).toBe(0)
  play('enter', 'stop', 'program', 'program')
  expect([screen(), state().parameters['F4-00']]).toEqual(['0.00', 30])
  expect(play('run')).toBe(50)
  expect(panel.toasts).toEqual(Array(2).fill('FAULT ACTIVE：点显示屏可打开大键盘'))
  // Set wrong in the menu, the fault shows at once.
  play('stop', 'program', 'enter', 'enter', 'up', 'enter')
  expect(screen()).toBe('Err11')
})

/** Nothing turns while DI3 stops, nor as it is let go; then a new command does. */
const against: [string, Record<string, number>, start: string, speed: number][] = [
  ['the run contact', { 'F0-02': 1, 'F4-00': 1 }, 'S1', 50],
  ['a contact that jogs', {}, 'S2', 2],
]
for (const stop of [8, 36])
  test.each(against)(`stopped by function ${stop}, against %s`, (_name, parameters, start, speed) => {
    const { play } = plainPanel({ ...parameters, 'F4-02': stop })
    expect([play(start), play('S3'), play('S3'), play(start), play(start)]).toEqual([speed, 0, 0, 0, speed])
    play(start)
    expect([play('S3'), play(start), play('S3'), play(start), play(start)]).toEqual([0, 0, 0, 0, speed])
  })

/** By its terminals, with a run contact S1. The last switch or key leaves the motor at rest. */
const standing: [string, Record<string, number>, string[], boolean][] = [
  ['STOP was pressed against the run contact', {}, ['S1', 'stop'], true],
  ['a stop was let go', { 'F4-02': 8 }, ['S1', 'S3', 'S3'], true],
  ['its stop button is missing', { 'F4-01': 3, 'F4-11': 2 }, ['S1'], false],
  ['a stop is on', { 'F4-02': 36 }, ['S1', 'S3'], false],
  ['both directions are on', { 'F4-01': 2 }, ['S1', 'stop', 'S2'], false],
  ['0 Hz are asked for', { 'F0-08': 0 }, ['S1', 'stop'], false],
  ['the keypad commands', { 'F0-02': 0 }, ['S1', 'run', 'stop'], false],
]
test.each(standing)('%s: the help says so if only the run contact has to open first', (_name, set, parts, isTold) => {
  const { panel, play, state } = plainPanel({ 'F0-02': 1, 'F4-00': 1, 'F7-02': 1, ...set })
  const tells = () => explain(state()).lines.join().includes('须先断开再接通')
  expect([play(...parts), tells()]).toEqual([0, isTold])
  panel.unwire('L1', 'VF.R').wait(500).wire('L1', 'VF.R').wait(500)
  expect(tells(), 'the supply was off').toBe(isTold)
  expect([play('S1', 'S1') > 0, tells()]).toEqual([isTold, false])
})

test('three wires: a start button held on over a stop starts nothing', () => {
  const { play } = plainPanel({ 'F0-02': 1, 'F4-00': 1, 'F4-02': 3, 'F4-11': 2 })
  expect([play('S3', 'S1'), play('S3'), play('S3'), play('S1'), play('S1')]).toEqual([50, 0, 0, 0, 50])
})

test('keys against a stop that is on name its terminal, each time', () => {
  const { panel, play } = plainPanel({ 'F4-02': 36, 'F7-01': 3 })
  expect([play('S3', 'run'), play('multi'), play('S3'), play('run')]).toEqual([0, 0, 0, 50])
  expect(panel.toasts).toEqual(Array(2).fill('STOP AT DI3：点显示屏可打开大键盘'))
})

test('what the keypad has started, its STOP ends, also under the terminals and with F7-02 = 0', () => {
  const { panel, play } = plainPanel({ 'F0-02': 1, 'F4-02': 3, 'F4-11': 2, 'F7-01': 4, 'F7-02': 0 })
  expect([play('multi'), play('stop'), play('multi'), play('multi')]).toEqual([2, 0, 2, 0])
  expect(panel.toasts).toEqual([])
  // Started by the keypad, then left to the terminals, whose three wires have started nothing.
  const other = plainPanel({ 'F4-02': 3, 'F4-11': 2, 'F7-01': 1, 'F7-02': 0 })
  expect([other.play('S3', 'run'), other.play('multi')]).toEqual([50, 0])
})

test('a speed below zero turns the other way only while it is chosen, and a jog while it lasts', () => {
  const { play, state } = plainPanel({ 'F0-03': 6, 'FC-00': 40, 'FC-01': -40, 'F4-00': 12, 'F4-01': 5, 'F7-01': 2 })
  const turns = (...parts: string[]) => [play(...parts), state().effectiveDirection]
  expect([turns('run'), turns('S1'), turns('S1')]).toEqual([
    [20, 'FWD'],
    [20, 'REV'],
    [20, 'FWD'],
  ])
  expect([turns('multi'), turns('S1')]).toEqual([
    [20, 'REV'],
    [20, 'FWD'],
  ])
  expect([turns('stop', 'S1', 'multi', 'S2'), turns('S2', 'run')]).toEqual([
    [2, 'REV'],
    [20, 'FWD'],
  ])
})

test('the keypad on the body: a held key is one edit; a work that was saved running stands still', async () => {
  const { panel, hertz, motor } = drivePanel()
  const edits = panel.countEdits()
  panel.press('VF', 'down').wait(2000)
  panel.release('VF', 'down')
  expect(edits()).toBe(1)
  panel.tap('VF', 'run').wait(30_000)
  expect([motor(), hertz(), edits()]).toEqual(['中速正转', 27.5, 1])
  const stored = JSON.parse(JSON.stringify(panel.device('VF').data))
  const again = createDevice({ type: 'MD200Sprite', x: 0, y: 0, saved: { data: stored } as never })!
  expect(again.data).toEqual(stored)
  const fed = testPanel({})
  void fed.panel.addDevice(again)
  for (const [at, phase] of ['L1', 'L2', 'L3'].entries()) fed.panel.lines.connect(fed.pin(phase), again.pins[11 + at]!)
  fed.panel.circuit.run()
  fed.wait(1000)
  expect([again.state, again.motorOutputFrequencyHz!(again.pins[17]!)]).toEqual(['stop', 0])
  fed.panel.lines.removeLine([...fed.panel.lines.lineMap.keys()][0]!)
  fed.panel.circuit.run()
  fed.wait(1000)
  expect([again.state, again.motorOutputFrequencyHz!(again.pins[17]!)]).toEqual(['off', 0])
})

test('an undo hands the running drive a record of its own, and it stores into that', () => {
  const { panel } = drivePanel()
  const drive = panel.device('VF')
  const before = JSON.parse(JSON.stringify(drive.data))
  panel.tap('VF', 'run').tap('VF', 'down').wait(1000)
  expect([panel.state('VF'), drive.data.md200PanelState]).toMatchObject(['run', { parameters: { 'F0-08': 49.5 } }])
  drive.takeData(before)
  expect([panel.state('VF'), drive.data.md200PanelState]).toMatchObject(['run', { parameters: { 'F0-08': 50 } }])
  panel.tap('VF', 'down')
  expect(drive.data.md200PanelState).toMatchObject({ parameters: { 'F0-08': 49.5 } })
})

test('an undo of something else leaves the drive as its terminals have set it since', () => {
  const byButtons = { 'F0-02': 1, 'F4-00': 6, 'F4-01': 2, 'F4-02': 3, 'F4-11': 2, 'F0-08': 20 }
  const { panel, hertz, motor } = drivePanel(byButtons)
  const before = JSON.parse(JSON.stringify(panel.device('VF').data))
  panel.tap('S3').tap('S2').tap('S2').tap('S1').wait(5000).tap('S1').wait(20_000)
  expect([hertz(), motor()]).toEqual([25, '中速反转'])
  panel.device('VF').takeData(before)
  expect([panel.wait(20_000) && hertz(), motor()]).toEqual([25, '中速反转'])
})

test('a work with the terminals of earlier days finds its pins', () => {
  const children = Array.from({ length: 25 }, (_, at) => ({ id: `p${at + 1}` }))
  const drive = createDevice({ type: 'MD200Sprite', x: 0, y: 0, saved: { children } as never })!
  void testPanel({}).panel.addDevice(drive)
  const found = ['DI1', 'AI', 'TA', 'R', 'U'].map((mark) => drive.pins.find(({ label }) => label === mark)!.id)
  expect(found).toEqual(['p14', 'p10', 'p21', 'p1', 'p5'])
})
