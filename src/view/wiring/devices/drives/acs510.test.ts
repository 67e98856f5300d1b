/*
 * Runs a simulated ACS510 on a test panel and checks what shows from outside: motor caption, lamp,
 * output frequency, keypad messages and stored settings. Many tests start from drivePanel, which
 * wires and feeds the drive and waits until it is ready; others build a smaller panel. Taps work
 * switches or the drive's keys, wait moves the panel's clock on, and takeData hands settings over
 * as an undo does. Speeds follow ramps, so a wait must outlast the ramp before a final speed is
 * read.
 */
import { expect, test } from 'vitest'
import { GROUPS } from '#drives/acs510/groups.ts'
import type { TerminalViewState } from '#drives/acs510/terminal-view.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import type { DrivePanelRequest } from '#view/wiring/run/dialogs.ts'
import { openLargeKeypad } from '#view/wiring/testing/large-keypad.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import type { Acs510Sprite } from './acs510.ts'

const VF = (n: number) => `VF.#${n}`
/** Drive, motor, potentiometer at AI1 (5 V), three switches at DI1 to DI3, a lamp behind relay 2. */
function drivePanel() {
  const panel = testPanel({
    VF: 'ACS510Sprite',
    M: 'ThreePhaseMotorSprite',
    RP: 'PotentiometerSprite',
    H: 'LampSprite',
    S1: 'OnOffSprite',
    S2: 'OnOffSprite',
    S3: 'OnOffSprite',
  })
  panel.wire(VF(33), 'M.U', VF(34), 'M.V', VF(35), 'M.W', 'E', 'M.PE')
  // Joining 11 to 12 ties the digital common to the drive's 0 V; without it the inputs have no 24
  // V against DCOM.
  panel.wire(VF(4), 'RP.+10V', VF(2), 'RP.OUT', VF(3), 'RP.GND', VF(11), VF(12))
  // Each switch leads 24 V from terminal 10 to its input: switch 1 to terminal 13, switch 3 to
  // terminal 15.
  for (const at of [1, 2, 3]) panel.wire(VF(10), `S${at}.1`, `S${at}.2`, VF(12 + at))
  // The lamp hangs on the contact, its supply on the common terminal's other side.
  panel.wire('L', VF(24), VF(22), 'H.1', 'H.2', 'N')
  // The mains come last, and the wait covers the boot, so the tests begin with a drive in 'stop'.
  panel.wire('L1', VF(28), 'L2', VF(29), 'L3', VF(30)).wait(1200)
  const hertz = () => panel.device('VF').motorOutputFrequencyHz!(panel.pin(VF(33)))
  const motor = () => panel.device('M').caption
  return { panel, hertz, motor }
}

test('switch and potentiometer run a motor and a lamp, at no more than ten runs a second', () => {
  const { panel, hertz, motor } = drivePanel()
  expect([panel.state('VF'), panel.state('H')]).toEqual(['stop', 'off'])
  // Most of the 16 s ramp changes nothing that a pin carries, so fewer than ten runs suffice for
  // the whole start.
  expect(panel.runsIn(() => panel.tap('S1').wait(16_000))).toBeLessThan(10)
  // 5 V of 10 V is half of 50 Hz. These 25 Hz lie between the limits 14 and 30 of motorClass,
  // hence the medium speed in the caption.
  expect(hertz()).toBeCloseTo(25, 1)
  expect([motor(), panel.state('H')]).toEqual(['中速正转', 'on'])
  expect(panel.runsIn(60_000)).toBe(0)
  // Reversing leads down to standstill and up again, which takes about twice the time of a start.
  panel.tap('S2').wait(31_000)
  expect(motor()).toBe('中速反转')
  panel.tap('S1').wait(500)
  expect([motor(), panel.state('H'), hertz()]).toEqual(['', 'off', 0])
  expect(panel.toasts).toEqual([])
})

test('an emergency stop that is let go starts no motor; the start contact opened and closed does', () => {
  const { panel, motor } = drivePanel()
  panel.device('VF').takeData({ panelState: { parameters: { 2109: 3, 1201: 0, 2208: 1 } } })
  // tap and wait return the panel, which is truthy, so the result is the motor's caption after 20
  // s.
  const after = (device: string) => panel.tap(device).wait(20_000) && motor()
  // S1 closes and the motor runs; S3 closes and it stops; S3 opens and it stays at rest although
  // S1 is still closed. S1 has to open and close once more before it turns.
  expect(['S1', 'S3', 'S3', 'S1', 'S1'].map(after)).toEqual(['中速正转', '', '', '', '中速正转'])
})

test('a fault that a parameter causes leaves the menus open: the parameter is set back, and the drive runs again', () => {
  const panel = testPanel({ VF: 'ACS510Sprite' })
  // Returns the state after the last key only, so one call can walk through a whole sequence.
  const keys = (...names: string[]) => {
    for (const name of names) panel.tap('VF', name).wait(2000)
    return panel.state('VF')
  }
  panel.device('VF').takeData({ panelState: { controlMode: 'LOC', parameters: { 3003: -6 } } })
  panel.wire('L1', VF(28), 'L2', VF(29), 'L3', VF(30)).wait(1200)
  expect(keys('leftSoft', 'start', 'control', 'stop'), 'its cause persists').toBe('error')
  const groups = GROUPS.findIndex(({ code }) => code === 30)
  // From the first group it takes as many presses of ▼ as the index of group 30, then two more to
  // reach the third parameter in it. Looking the index up keeps the path right when groups are
  // added before it.
  keys('rightSoft', 'rightSoft', ...Array(groups).fill('down'), 'rightSoft', 'down', 'down', 'rightSoft')
  // ▲ and the saving key remove the cause, but the fault stands until leftSoft resets it in the
  // next step.
  expect(keys('up', 'rightSoft', 'start'), 'no start before its reset').toBe('error')
  expect([keys('leftSoft'), keys('start')]).toEqual(['stop', 'run'])
})

test('with its enabling input open the drive stands in local control, too, and its start key names the input', () => {
  const { panel } = drivePanel()
  panel.device('VF').takeData({ panelState: { controlMode: 'LOC', parameters: { 1601: 3 } } })
  let shown = { screenMessage: '' }
  // Takes the dialog's place: it binds at once and keeps the last state that the drive pushes.
  panel.panel.circuit.openDialog = (_, request) => {
    ;(request as DrivePanelRequest).bindSync!((state) => {
      shown = state as typeof shown
    })
  }
  // The screen is tapped before the start key, because the message reaches shown only through an
  // open dialog.
  panel.wait(500).tap('VF', 'screen').tap('VF', 'start').wait(500)
  expect([panel.state('VF'), shown.screenMessage]).toEqual(['stop', 'DI3 IS OPEN'])
  panel.tap('S3').wait(500)
  expect(panel.state('VF'), 'a new command is needed').toBe('stop')
  panel.tap('VF', 'start').wait(500)
  expect(panel.state('VF')).toBe('run')
  panel.tap('S3').wait(500)
  expect(panel.state('VF')).toBe('stop')
})

test('that the terminals command is past once the keypad does', () => {
  const { panel } = drivePanel()
  const screen = openLargeKeypad<{ screenMessage: string }>(panel, 'VF')
  const after = (key: string) => panel.tap('VF', key) && screen().screenMessage
  // The entries are evaluated from left to right: start is refused in remote control, then the
  // change to local control clears that message.
  expect([after('start'), after('control')]).toEqual(['REMOTE', ''])
})

test('a pump’s drive turns one way by its own keys too, and no faster than its new limit', () => {
  const { panel, hertz, motor } = drivePanel()
  // Local control, reversed direction, then ▲ held for 6 s, which brings the reference up to 50
  // Hz.
  panel.tap('VF', 'control').tap('VF', 'leftSoft').press('VF', 'up').wait(6000).release('VF', 'up')
  panel.tap('VF', 'start').wait(40_000)
  expect([hertz(), motor()]).toEqual([50, '高速反转'])
  panel.tap('VF', 'stop').wait(500)
  const { panelState } = panel.device('VF').data as { panelState: { parameters: object } }
  // Spreading the stored values leaves control mode and reference as they were, so that only these
  // two parameters differ.
  const parameters = { ...panelState.parameters, 1003: 1, 2008: 40 }
  panel.device('VF').takeData({ panelState: { ...panelState, parameters } })
  // leftSoft is pressed on the running drive and must not reverse it. 40 Hz still counts as fast,
  // being above 30.
  panel.tap('VF', 'start').tap('VF', 'leftSoft').wait(60_000)
  expect([hertz(), motor()]).toEqual([40, '高速正转'])
})

test('the keypad on the body: local control, a held key, a start; a work keeps what was set', () => {
  const { panel, hertz } = drivePanel()
  panel.tap('VF', 'control')
  const edits = panel.countEdits()
  panel.press('VF', 'up').wait(2000)
  panel.release('VF', 'up')
  // ▲ repeats while it is held, yet two seconds of it make a single edit.
  expect(edits()).toBe(1)
  panel.tap('VF', 'start').wait(40_000)
  expect(hertz()).toBeGreaterThan(30)
  const { data, record } = panel.device('VF')
  // The way through JSON gives a copy that the running drive can't change, and shows that the data
  // survive as text.
  const stored = JSON.parse(JSON.stringify(data))
  expect(stored.panelState).toMatchObject({ controlMode: 'LOC', referenceFrequency: hertz() })
  const again = createDevice({ type: 'ACS510Sprite', x: 0, y: 0, saved: { data: stored } as never })!
  expect(again.record).toBe(record)
  expect(again.data).toEqual(stored)
})

test('macro 6 holds a pressure by a transmitter', () => {
  const plant = testPanel({ VF: 'ACS510Sprite', RP: 'PotentiometerSprite', PT: 'PressureTransmitterSprite' })
  plant.wire('L1', VF(28), 'L2', VF(29), 'L3', VF(30), VF(4), 'RP.+10V', VF(2), 'RP.OUT', VF(3), 'RP.GND')
  // The transmitter's output goes to terminal 5, which is AI2, while the potentiometer at AI1
  // gives the set point.
  plant.wire(VF(10), 'PT.#1', VF(11), 'PT.#2', VF(5), 'PT.#3', VF(11), VF(12), VF(10), VF(14))
  plant.wire(VF(10), VF(17), VF(10), VF(18)).wait(1500)
  const sprite = plant.device('VF')
  sprite.takeData({
    panelState: { parameters: { 9902: 6, 1102: 2, 1002: 6, 1106: 19, 1601: 5, 2201: 0, 2202: 5, 2203: 5 } },
  })
  // The press changes AI2 over between voltage and current, to suit the transmitter.
  plant.tap('VF', 'voltage2').wait(1500)
  const output = () => sprite.motorOutputFrequencyHz!(plant.pin(VF(33)))!
  const set = (pressure: number) => {
    // The transmitter keeps its pressure in the field temperature. The run brings the new reading
    // to the drive, and 30 s let the controller settle.
    plant.device('PT').takeData({ temperature: pressure })
    plant.panel.circuit.run()
    plant.wait(30_000)
  }
  // 20 lies below the set point, so the output climbs to 50 Hz; 40 lies above it, and the output
  // falls to 0.
  set(20)
  expect(output()).toBeCloseTo(50)
  set(40)
  expect(output()).toBe(0)
  set(20)
  // With its wire gone the feedback is missing, and the drive runs on at 50 Hz. Only parameter
  // 3001 at 1 turns the same loss into a fault.
  plant.unwire(VF(5), 'PT.#3').wait(30_000)
  expect([output(), plant.state('VF')]).toEqual([expect.closeTo(50), 'run'])
  const { panelState } = sprite.data as { panelState: { parameters: object } }
  sprite.takeData({ panelState: { ...panelState, parameters: { ...panelState.parameters, 3001: 1 } } })
  expect(plant.wait(1000).state('VF')).toBe('error')
})

test('an undo hands the running drive older settings, and it stores into the new record', () => {
  const { panel } = drivePanel()
  const drive = panel.device('VF')
  const before = JSON.parse(JSON.stringify(drive.data))
  panel.tap('VF', 'control')
  expect(drive.data.panelState).toMatchObject({ controlMode: 'LOC' })
  drive.takeData(before)
  expect(drive.data.panelState).toMatchObject({ controlMode: 'REM' })
  // Pressed after the undo, the key must show in the data that the drive holds now, not in those
  // from before.
  panel.wait(300).tap('VF', 'control')
  expect(drive.data.panelState).toMatchObject({ controlMode: 'LOC' })
})

test('an undo of 方向 turns the running motor back', () => {
  const { panel, motor } = drivePanel()
  panel.tap('VF', 'control').press('VF', 'up').wait(4000).release('VF', 'up').tap('VF', 'start').wait(40_000)
  const before = JSON.parse(JSON.stringify(panel.device('VF').data))
  // The 80 s cover the ramp down from high speed and the one up in the other direction.
  panel.tap('VF', 'leftSoft').wait(80_000)
  expect(motor()).toBe('高速反转')
  panel.device('VF').takeData(before)
  panel.wait(80_000)
  expect(motor()).toBe('高速正转')
})

test('a constant speed ends while the keypad commands: back to the motor potentiometer’s, as also after an undo of ▲', () => {
  const { panel, hertz } = drivePanel()
  const drive = panel.device('VF')
  drive.takeData({ panelState: { parameters: { 9902: 4, 1103: 12, 1201: 2, 2102: 2, 2202: 1, 2203: 1 } } })
  // S1 starts the drive, and S3 is closed for half a second. Once it is open again the speed
  // holds, and own remembers it.
  panel.tap('S1').tap('S3').wait(500).tap('S3').wait(2000)
  const own = hertz()!
  // S2 switches the constant speed on, and the keypad takes over at its 5 Hz. One ▲ makes 6 Hz of
  // that, the undo 5 Hz again.
  panel.tap('S2').wait(2000).tap('VF', 'control').wait(2000)
  const before = JSON.parse(JSON.stringify(drive.data))
  panel.tap('VF', 'up').wait(2000)
  const speeds = [hertz()]
  drive.takeData(before)
  // S2 opens while the keypad commands, so back in remote control the drive must return to own and
  // not to 5 Hz.
  speeds.push(panel.wait(2000) && hertz(), panel.tap('S2').tap('VF', 'control').wait(2000) && hertz())
  expect([own > 20, speeds]).toEqual([true, [6, 5, own]])
})

test('an undo back to local control ends what the terminals were doing', () => {
  const { panel } = drivePanel()
  const drive = panel.device('VF')
  drive.takeData({ panelState: { parameters: { 9902: 4, 1103: 12, 1201: 0 } } })
  panel.tap('VF', 'control').wait(500)
  const before = JSON.parse(JSON.stringify(drive.data))
  panel.tap('VF', 'control').tap('S1').tap('S3').wait(5000)
  expect(Number(drive.motorOutputFrequencyHz!(panel.pin(VF(33))))).toBeGreaterThan(5)
  // S1 and S3 are still closed here, but in local control they must no longer move the speed:
  // after a minute it rests at 25 Hz.
  drive.takeData(before)
  panel.wait(60_000)
  expect(drive.motorOutputFrequencyHz!(panel.pin(VF(33)))).toBe(25)
})

test('a running drive that is carried stands still for the eye, and goes on from where it is by then', () => {
  const { panel, hertz, motor } = drivePanel()
  const drive = panel.device('VF')
  panel.tap('S1').wait(2000)
  drive.onCarried!(true)
  panel.wait(20_000)
  // Two seconds of ramp gave less than 4 Hz, and the same is read after 20 s of carrying.
  expect(hertz()).toBeLessThan(4)
  drive.onCarried!(false)
  // The time in the air counts for the ramp, so 300 ms after landing the full 25 Hz are there.
  panel.wait(300)
  expect([hertz(), motor()]).toEqual([25, '中速正转'])
})

test('what was keyed into the dialog is kept as soon as that closes', () => {
  const { panel } = drivePanel()
  const edits = panel.countEdits()
  let dialog = {} as DrivePanelRequest
  panel.panel.circuit.openDialog = (_, request) => {
    dialog = request as DrivePanelRequest
  }
  panel.tap('VF', 'screen')
  const close = dialog.bindSync!(() => {})
  dialog.cb({ key: 'LOC_REM', steps: 1 })
  // Nothing waits between the key and the closing, so the edit has to be there at once; the later
  // check rules out a second one.
  close!()
  expect([edits(), panel.device('VF').data.panelState]).toEqual([1, expect.objectContaining({ controlMode: 'LOC' })])
  panel.wait(1000)
  expect(edits()).toBe(1)
})

test('the view of the terminals follows the drive until it is closed', () => {
  const { panel } = drivePanel()
  let shown = {} as TerminalViewState
  let close: (() => void) | undefined
  panel.panel.circuit.openDialog = (_, request) => {
    close = (request as DrivePanelRequest).bindSync!((state) => {
      shown = state as TerminalViewState
    })
  }
  ;(panel.device('VF') as Acs510Sprite).openTerminals()
  const statusOf = (name: string) => shown.terminals.find((terminal) => terminal.name === name)!.status
  panel.tap('S1').wait(2000)
  // Relay 2 is on while the motor runs, which closes RO2B, terminal 24, where the lamp is fed.
  expect([statusOf('DI1'), statusOf('DCOM'), statusOf('AI1'), statusOf('RO2B')]).toEqual(['ON', 'GND', '5.0 V', '闭合'])
  close!()
  panel.tap('S1').wait(2000)
  // S1 is open by now, so ON can only be the last state pushed before the view was closed.
  expect(statusOf('DI1')).toBe('ON')
})

test('what a newer app has stored of a drive stays in the work', () => {
  const saved = { data: { panelState: { running: true, tune: 3, parameters: { 9999: 1 } } } }
  const { data } = createDevice({ type: 'ACS510Sprite', x: 0, y: 0, saved: saved as never })!
  expect(data.panelState).toMatchObject({ tune: 3, parameters: { 9999: 1 } })
  expect(data.panelState).not.toHaveProperty('running')
})

test('a work with the terminals of earlier days finds its pins', () => {
  // Forty stored terminals are just enough for earlierPlaces to reorder them; 39 would be taken as
  // they stand.
  const children = Array.from({ length: 40 }, (_, at) => ({ id: `p${at + 1}` }))
  const panel = testPanel({})
  const drive = createDevice({ type: 'ACS510Sprite', x: 0, y: 0, saved: { children } as never })!
  void panel.panel.addDevice(drive)
  // These are the edges of three blocks: pins 1 to 18 come from p18 to p35, 19 to 27 from p9 to
  // p17, 28 to 35 from p1 to p8.
  expect([1, 18, 19, 27, 28, 35].map((pin) => drive.pins[pin - 1]!.id)).toEqual(['p18', 'p35', 'p9', 'p17', 'p1', 'p8'])
})
