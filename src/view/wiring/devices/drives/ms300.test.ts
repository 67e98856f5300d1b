/*
 * Plays whole scenes on a simulated panel and checks what a user would see: motor captions, lamps,
 * display text, messages and output frequency. One builder wires a full circuit with motor,
 * potentiometer and lamps; the other has only switches, and its play function turns a row of taps
 * into the frequency that follows. Both hand over the parameters before the mains are wired and
 * then wait for the drive to settle. Switches keep their position between taps, so the order of
 * the taps carries the meaning of a test.
 */
import { expect, test } from 'vitest'
import { displayText } from '#drives/ms300/screen.ts'
import type { PanelState } from '#drives/ms300/state.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import { openLargeKeypad } from '#view/wiring/testing/large-keypad.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

/** Drive, motor, potentiometer at AVI, switches at MI1 and MI3, a lamp behind the relay, one at DFM. Both commons are earthed. */
function drivePanel(parameters: Record<string, number> = {}) {
  const panel = testPanel({
    VF: 'MS300Sprite',
    M: 'ThreePhaseMotorSprite',
    RP: 'PotentiometerSprite',
    H: 'LampSprite',
    S1: 'OnOffSprite',
    S3: 'OnOffSprite',
    HL: 'GreenLightSprite',
  })
  // Given before any wire is drawn, so that the drive already has these parameters when power
  // arrives.
  panel.device('VF').takeData({ ms300PanelState: { parameters } })
  panel.wire('VF.U/T1', 'M.U', 'VF.V/T2', 'M.V', 'VF.W/T3', 'M.W', 'E', 'M.PE')
  panel.wire('VF.+10V', 'RP.+10V', 'VF.AVI', 'RP.OUT', 'VF.ACM', 'RP.GND')
  panel.wire('VF.+24V-1', 'S1.1', 'S1.2', 'VF.MI1', 'VF.+24V-2', 'S3.1', 'S3.2', 'VF.MI3')
  // H hangs on mains through the relay contact RA-RC; HL gets its plus from the drive's 24 V and
  // lights once DFM is joined to the commons.
  panel.wire('L', 'VF.RA', 'VF.RC', 'H.1', 'H.2', 'N', 'VF.+24V-1', 'HL.X1', 'HL.X2', 'VF.DFM')
  panel.wire('VF.ACM', 'E', 'VF.DCM-1', 'E')
  panel.wire('L1', 'VF.R/L1', 'L2', 'VF.S/L2', 'L3', 'VF.T/L3').wait(500)
  const hertz = () => panel.device('VF').motorOutputFrequencyHz!(panel.pin('VF.U/T1'))
  return { panel, hertz, motor: () => panel.device('M').caption }
}

test('three wires and a potentiometer run a motor and a lamp; at a steady speed nothing runs', () => {
  const { panel, hertz, motor } = drivePanel({ '00-20': 2, '00-21': 1, '02-00': 3, '02-13': 1, '02-39': 2 })
  // S3 stays on, while S1 goes on and off again: a short pulse at MI1 is enough to start, and the
  // motor keeps turning without it.
  panel.tap('S3').wait(200).tap('S1').wait(200).tap('S1')
  expect(panel.runsIn(5000)).toBeLessThan(5)
  expect([motor(), ...panel.states('H', 'HL')]).toEqual(['中速正转', 'on', 'on'])
  expect(hertz()).toBeCloseTo(25)
  // A whole minute at constant speed must not cause a single run of the circuit; the five seconds
  // before it, with the start in them, may take up to four.
  expect(panel.runsIn(60_000)).toBe(0)
  panel.tap('S3').wait(6000)
  expect([motor(), ...panel.states('H', 'HL'), hertz()]).toEqual(['', 'off', 'off', 0])
  expect(panel.toasts).toEqual([])
})

/** Nothing but the drive and a switch at each of MI3 to MI5, and at MI1 for the run command; they are called like these. */
function plainPanel(parameters: Record<string, number>) {
  // Each name serves both as the switch and as the terminal it is wired to, so play can tell a
  // switch from a key by its first letters.
  const names = ['MI1', 'MI3', 'MI4', 'MI5']
  const panel = testPanel({ VF: 'MS300Sprite', ...Object.fromEntries(names.map((name) => [name, 'OnOffSprite'])) })
  const drive = panel.device('VF')
  // The caller's parameters are spread last and so win over these. With the values here the drive
  // reaches 30 within the three seconds that play waits after each tap.
  drive.takeData({
    ms300PanelState: { parameters: { '00-24': 30, '01-12': 1, '01-13': 1, '01-21': 1, ...parameters } },
  })
  for (const name of names) panel.wire('VF.+24V-1', `${name}.1`, `${name}.2`, `VF.${name}`)
  panel.wire('L1', 'VF.R/L1', 'L2', 'VF.S/L2', 'L3', 'VF.T/L3').wait(500)
  const state = openLargeKeypad<PanelState>(panel, 'VF')
  /** Taps switches and keys, one after the other. */
  const play = (...parts: string[]) => {
    // A switch is toggled and stays so: MI3 named twice is on, then off. A key is pressed and let
    // go.
    for (const part of parts) (part.startsWith('MI') ? panel.tap(part) : panel.tap('VF', part)).wait(3000)
    // No frequency at all counts as 0. Called without parts, play only reads the present one.
    return drive.motorOutputFrequencyHz!(panel.pin('VF.U/T1')) ?? 0
  }
  return { panel, play, screen: () => displayText(state()), way: () => state().effectiveDirection }
}

test.each([
  ['a fault', 3, 'ACE', 0],
  ['a warning', 1, 'AnL', 30],
])('%s that lasts leaves the menus open, where its cause can be set right', (_what, action, code, hertz) => {
  const { panel, play, screen } = plainPanel({ '00-20': 2, '03-00': 0, '03-01': 1, '03-19': action })
  expect([screen(), play('run')]).toEqual([code, hertz])
  play('stop', 'mode')
  expect(screen()).toBe('H0.00')
  // The display leaves out the hyphen: 0303 stands for parameter 03-03.
  play('enter', 'up', 'up', 'up', 'enter', 'up', 'up')
  expect(screen()).toBe('0303')
  // The limit of 40 ends the search if 0319 never shows up.
  for (let rows = 0; screen() !== '0319' && rows < 40; rows++) play('up')
  play('enter', 'up', 'up', 'up', 'down', 'down', 'down', 'enter', 'mode')
  // The one message comes from the RUN that the fault refused; walking through the menus must not
  // add another.
  expect(panel.toasts).toEqual(action === 3 ? ['FAULT ACTIVE：点显示屏可打开大键盘'] : [])
  play('stop', 'mode', 'mode', 'mode', 'mode')
  expect(screen()).toBe('F0.00')
})

/** Nothing turns while an input stops it, nor as that is let go; then a new command does. */
const against: [string, Record<string, number>, start: string, speed: number][] = [
  ['the run contact', { '00-21': 1 }, 'MI1', 30],
  ['a contact that jogs', { '02-04': 6 }, 'MI4', 6],
]
test.each(against)('a stop at an input against %s', (_name, parameters, start, speed) => {
  const { play } = plainPanel({ ...parameters, '02-03': 40 })
  // The start contact is still on when MI3 lets go, yet nothing turns. It has to go off and on
  // again, which are the last two taps.
  expect([play(start), play('MI3'), play('MI3'), play(start), play(start)]).toEqual([speed, 0, 0, 0, speed])
  play(start)
  // Here the start comes while MI3 already stops the drive. It is refused for good, so letting go
  // of MI3 does not bring it back either.
  expect([play('MI3'), play(start), play('MI3'), play(start), play(start)]).toEqual([0, 0, 0, 0, speed])
})

test('a jog contact that is held over a stop counts as off, also for the next start', () => {
  const { play } = plainPanel({ '00-32': 1, '02-04': 6 })
  // MI4 is still on when RUN is pressed, but the drive goes to 30 and not to the jog's 6; letting
  // go of MI4 then changes nothing.
  expect([play('MI4'), play('stop'), play('run'), play('MI4')]).toEqual([6, 0, 30, 30])
  const byContact = plainPanel({ '00-21': 1, '00-32': 1, '02-04': 6 })
  // The same with a start at MI1; the fifth tap closes MI4 afresh, and only then does the jog
  // count again.
  expect(['MI4', 'stop', 'MI1', 'MI4', 'MI4'].map((part) => byContact.play(part))).toEqual([6, 0, 30, 30, 6])
})

test.each(against)('without its enabling input nothing turns, by %s neither', (_name, parameters, start, speed) => {
  const { play } = plainPanel({ ...parameters, '02-03': 49 })
  // Unlike the stop above, this input does not use up the command: the start stays on throughout,
  // and the motor follows MI3 on, off and on.
  expect([play(start), play('MI3'), play('MI3'), play('MI3')]).toEqual([0, speed, 0, speed])
})

test.each([
  [40, 'STOP AT MI3', ['MI3']],
  [49, 'DISABLED BY MI3', []],
])('RUN against an input with function %i names it', (chosen, words, before) => {
  const { panel, play } = plainPanel({ '02-03': chosen })
  // MI3 is toggled once between the two RUNs, which lets go of the stop or gives the enabling.
  // That alone starts nothing, so the refused RUN is not remembered.
  expect([play(...before, 'run'), play('MI3'), play('run')]).toEqual([0, 0, 30])
  expect(panel.toasts).toEqual([`${words}：点显示屏可打开大键盘`])
})

test('after a fixed speed or a jog it is back at its own setpoint, also after stop and start', () => {
  const { play, screen } = plainPanel({ '04-00': 10, '02-03': 1, '02-04': 6 })
  // UP is pressed while the fixed speed of 10 holds, and must leave the drive's own setpoint of 30
  // alone.
  expect([play('run'), play('MI3'), play('up', 'MI3')]).toEqual([30, 10, 30])
  // The end of the jog also ends the run, hence the 0 before the next RUN.
  expect([play('MI4'), play('MI4'), play('run'), play('stop', 'run')]).toEqual([6, 0, 30, 30])
  expect(screen()).toBe('F30.00')
})

test('a signal below zero turns the motor the other way, and only as long as it lasts', () => {
  const { panel, motor } = drivePanel({ '00-20': 2, '03-10': 1, '03-03': -50, '01-12': 1, '01-13': 1 })
  const at = (volts: number) => {
    panel.device('RP').takeData({ voltage: volts })
    panel.panel.circuit.run()
    // wait gives back the panel, which is truthy, so the caption is read after the five seconds.
    return panel.wait(5000) && motor()
  }
  panel.tap('VF', 'run')
  // With -50 in 03-03 a signal of 2 V lies below zero and 8 V above it.
  expect([at(8), at(2), at(8)]).toEqual(['中速正转', '中速反转', '中速正转'])
  for (let page = 0; page < 4; page++) panel.tap('VF', 'mode')
  panel.tap('VF', 'down')
  // With reverse chosen at the keypad the sign of the signal still counts, so both captions change
  // places.
  expect([at(8), at(2), at(8)]).toEqual(['中速反转', '中速正转', '中速反转'])
})

test('forbidden while the motor turns that way, a direction ends', () => {
  const { play, way } = plainPanel({})
  play('mode', 'mode', 'mode', 'mode', 'down', 'mode')
  expect([play('run'), way()]).toEqual([30, 'REV'])
  // From 00-20, where it stands, to 00-23.
  play('enter', 'enter', 'up', 'up', 'up', 'enter', 'up')
  // The new value is only on the display so far; the motor turns on until ENTER takes it over.
  expect(play()).toBe(30)
  expect(play('enter')).toBe(0)
})

test('an outer 24 V supply switches an input once its 0 V is joined to the common', () => {
  const panel = testPanel({ VF: 'MS300Sprite', PS: 'SwitchPowerSprite' })
  panel.device('VF').takeData({ ms300PanelState: { parameters: { '00-21': 1, '00-24': 20 } } })
  panel.wire('L1', 'VF.R/L1', 'L2', 'VF.S/L2', 'L3', 'VF.T/L3', 'L1', 'PS.L', 'N', 'PS.N', 'PS.+V1', 'VF.MI1').wait(500)
  expect(panel.state('VF')).toBe('stop')
  // Until now the supply's plus had no way back to the drive. DCM-2 will do, because the drive
  // joins its two commons inside.
  panel.wire('PS.-V1', 'VF.DCM-2').wait(500)
  expect([panel.state('VF'), panel.toasts]).toEqual(['run', []])
})

test('the keypad on the body: a held key is one edit, a reversal, a stop; a work keeps what was set', () => {
  const { panel, hertz, motor } = drivePanel()
  const edits = panel.countEdits()
  panel.press('VF', 'up').wait(2000)
  panel.release('VF', 'up')
  // The key repeats while it is held, but the whole press must count as one edit.
  expect(edits()).toBe(1)
  panel.tap('VF', 'run').wait(20_000)
  expect([motor(), hertz()]).toEqual(['中速正转', 22.5])
  for (let page = 0; page < 4; page++) panel.tap('VF', 'mode')
  panel.tap('VF', 'down').wait(20_000)
  expect(motor()).toBe('中速反转')
  panel.tap('VF', 'stop').wait(5000)
  expect(motor()).toBe('')
  const stored = JSON.parse(JSON.stringify(panel.device('VF').data))
  expect(stored.ms300PanelState).toMatchObject({ direction: 'REV', parameters: { '00-24': 22.5 } })
  const again = createDevice({ type: 'MS300Sprite', x: 0, y: 0, saved: { data: stored } as never })!
  // A drive made from the stored data must not alter it, or opening a work would already change
  // it.
  expect(again.data).toEqual(stored)
})

test('carried by its RUN key, a drive stays as it is', () => {
  const { panel } = drivePanel({ '00-24': 20 })
  const drive = panel.device('VF')
  const { x, y } = drive.record.taps!.run!
  // A press returns the function that ends it. Called with true it was a drag, and the key does
  // nothing; called without, the key acts.
  drive.onPress!({ x: x + 5, y: y + 5 })!(true)
  expect(panel.wait(500).state('VF')).toBe('stop')
  drive.onPress!({ x: x + 5, y: y + 5 })!()
  expect(panel.wait(500).state('VF')).toBe('run')
})

test('an undo hands the running drive older settings, and it stores into the new record', () => {
  const { panel } = drivePanel()
  const drive = panel.device('VF')
  const before = JSON.parse(JSON.stringify(drive.data))
  const edit = () => {
    for (const key of ['enter', 'up', 'enter', 'enter', 'up', 'enter', 'mode']) panel.tap('VF', key)
  }
  edit()
  expect(drive.data.ms300PanelState).toMatchObject({ parameters: { '01-00': 50.01 } })
  drive.takeData(before)
  expect(drive.data.ms300PanelState).not.toHaveProperty(['parameters', '01-00'])
  panel.wait(300)
  // The same keys reach 01-00 the first time and 02-00 now, as the menu keeps its place and UP
  // moves on from there.
  edit()
  expect(drive.data.ms300PanelState).toMatchObject({ parameters: { '02-00': 2 } })
})

test('works of earlier days find their terminals', () => {
  const pinsOf = (count: number) => {
    const children = Array.from({ length: count }, (_, at) => ({ id: `p${at + 1}` }))
    const drive = createDevice({ type: 'MS300Sprite', x: 0, y: 0, saved: { children } as never })!
    void testPanel({}).panel.addDevice(drive)
    // The sample is ACM, RA, +24V, R and W by today's numbers; each id tells at which place the
    // pin was stored.
    return [2, 6, 16, 21, 26].map((pin) => drive.pins[pin - 1]!.id)
  }
  expect(pinsOf(26)).toEqual(['p2', 'p6', 'p16', 'p21', 'p26'])
  expect(pinsOf(27)).toEqual(['p20', 'p25', 'p9', 'p1', 'p7'])
  expect(pinsOf(28)).toEqual(['p2', 'p8', 'p18', 'p23', 'p28'])
})
