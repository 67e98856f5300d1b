/*
 * Operates switches and buttons on a simulated panel and checks their states, pictures and
 * contacts, and how a motor follows them. A contact is read by feeding live to one side and taking
 * the code of the other: 1 when live arrives, 2 when nothing does. Some tests replace a device's
 * `onCircuitSettled` to record every run, since states in passing are gone by the time a call
 * returns. Buttons keep a press and its release apart, so that one can come while the other is
 * still under way.
 */
import { expect, test } from 'vitest'
import { ImageNode } from '#view/canvas/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test('a gang of switches turns the rocker under the finger', () => {
  const panel = testPanel({ S1: 'TpdtSwitchSprite' })
  // Each tap turns only the rocker it hits, and the state names those that are on: left, then left
  // and mid, then all three as `on`, and back down to `off`.
  const states = ['left', 'mid', 'right', 'mid', 'left', 'right'].map((part) => panel.tap('S1', part).state('S1'))
  expect(states).toEqual(['leftOn', 'leftMidOn', 'on', 'leftRightOn', 'rightOn', 'off'])
})

test('a changeover contact never joins both ways, not for one run', () => {
  const panel = testPanel({ S1: 'OnOffSprite' }).wire('L', 'S1.L')
  const seen: number[][] = []
  panel.device('S1').onCircuitSettled = () => void seen.push([panel.code('S1.L1'), panel.code('S1.L2')])
  panel.tap('S1')
  // The first run after the tap finds both sides open, and only the second finds L1 live. Without
  // the run between, both sides could be joined for a moment.
  expect(seen.slice(0, 2)).toEqual([
    [2, 2],
    [1, 2],
  ])
})

test('the key-card switch feeds the room only with neutral on its relay', () => {
  const panel = testPanel({ S1: 'CardSwitchSprite' }).wire('L', 'S1.L').tap('S1')
  // The card is in, but without neutral the relay can't pull in. Neutral alone doesn't do either:
  // the last step takes the card out with N still wired.
  expect(panel.code('S1.L1')).toBe(2)
  expect(panel.wire('N', 'S1.N').code('S1.L1')).toBe(1)
  expect(panel.unwire('N', 'S1.N').code('S1.L1')).toBe(2)
  expect(panel.wire('N', 'S1.N').tap('S1').code('S1.L1')).toBe(2)
})

test('a button station holds each contact by its own finger', () => {
  const panel = testPanel({ SB: 'TwoSwitchSprite' }).wire('L', 'SB.13', 'L', 'SB.23')
  // The state names only the last finger that moved, here `down`, while both contacts are closed.
  // The codes tell what is held, and releasing `down` must leave SB.14 live.
  expect(panel.press('SB', 'up').press('SB', 'down').state('SB')).toBe('downOn')
  expect([panel.code('SB.14'), panel.code('SB.24')]).toEqual([1, 1])
  panel.release('SB', 'down')
  expect([panel.state('SB'), panel.code('SB.14'), panel.code('SB.24')]).toEqual(['downOff', 1, 2])
  expect(panel.release('SB', 'up').code('SB.14')).toBe(2)
})

test('a button station shows every button that is held', () => {
  const panel = testPanel({ SB: 'TwoSwitchSprite', ST: 'ThreeSwitchSprite' })
  // Finds the name of the picture on display by comparing the end of its address with the record's
  // images. The state can't stand in for it, as it tells only of the last button moved.
  const shown = (name: string) => {
    const { node, record } = panel.device(name)
    const { shownUrl } = node.children.find((child) => child instanceof ImageNode)!
    return Object.keys(record.images).find((image) => shownUrl.endsWith(record.images[image]!))
  }
  panel.press('SB', 'up').press('ST', 'up').press('ST', 'down')
  expect([shown('SB'), shown('ST')]).toEqual(['upOnImg', 'topDownOnImg'])
  panel.press('SB', 'down').press('ST', 'mid')
  expect([shown('SB'), shown('ST')]).toEqual(['onImg', 'onImg'])
  panel.release('SB', 'up').release('ST', 'up')
  expect([shown('SB'), shown('ST')]).toEqual(['downOnImg', 'downMidOnImg'])
  panel.release('SB', 'down').release('ST', 'mid').release('ST', 'down')
  expect([shown('SB'), shown('ST')]).toEqual(['offImg', 'offImg'])
})

test('a momentary button holds as long as the finger and springs back a moment later', () => {
  const panel = testPanel({ SB: 'ComplexSwitchGreenSprite' }).wire('L', 'SB.23/NO', 'L', 'SB.11/NC')
  const through = () => [panel.code('SB.24/NO'), panel.code('SB.12/NC')]
  // At rest the NO contact is open and the NC contact closed; the press exchanges them. It clicks
  // once, and the release below adds no second click.
  expect([through(), panel.press('SB').clicks]).toEqual([[2, 1], ['4']])
  expect(through()).toEqual([1, 2])
  expect(panel.wait(60_000).state('SB')).toBe('down')
  expect([panel.release('SB').state('SB'), panel.clicks]).toEqual(['up', ['4']])
})

test('a button that is pressed again while it springs back lets go first', () => {
  const panel = testPanel({ SB: 'ComplexSwitchGreenSprite' })
  const button = panel.device('SB')
  const seen: string[] = []
  button.onCircuitSettled = () => void seen.push(button.state)
  // `onPress` returns the function that lets go, so the second pair of brackets releases at once.
  // The next press comes with no wait between, while the button is still on its way back.
  button.onPress!({ x: 0, y: 0 })!()
  button.onPress!({ x: 0, y: 0 })!()
  panel.wait(100)
  // Both presses run their full course, one after the other, with `middle` passed on each way. The
  // second never cuts the first short.
  expect(seen).toEqual(['middle', 'down', 'middle', 'up', 'middle', 'down', 'middle', 'up'])
})

test.each(['ComplexSwitchTwoNoSprite', 'TwoSwitchSprite'])(
  '%s that is pressed again while it springs back stays in as long as the finger',
  (type) => {
    const panel = testPanel({ SB: type }).wire('L', 'SB.#2')
    const button = panel.device('SB')
    button.onPress!({ x: 0, y: 0 })!()
    // The first press has been released but its return is still pending. If that return were not
    // dropped, it would open the contact under the finger that now holds it.
    const letGo = button.onPress!({ x: 0, y: 0 })!
    expect(panel.wait(1000).code('SB.#3')).toBe(1)
    letGo()
    expect(panel.wait(100).code('SB.#3')).toBe(2)
  },
)

test('the selector goes through off between its two positions', () => {
  const panel = testPanel({ SA: 'RotarySwitchSprite' })
  // `off` comes up twice with a different successor, so the selector must remember which side it
  // came from.
  expect([1, 2, 3, 4].map(() => panel.tap('SA').state('SA'))).toEqual(['up', 'off', 'down', 'off'])
})

test('a reversing switch exchanges two phases of the motor', () => {
  const panel = testPanel({ S1: 'ReversingSwitchSprite', M1: 'ThreePhaseMotorSprite' }).wire(
    'L1',
    'S1.L1',
    'L2',
    'S1.L2',
    'L3',
    'S1.L3',
    'S1.T1',
    'M1.U',
    'S1.T2',
    'M1.V',
    'S1.T3',
    'M1.W',
  )
  // The motor is wired straight, so the switch alone sets the phase order. Its first position
  // exchanges two phases, the other passes them in order, and between them the motor stops.
  expect([1, 2, 3, 4].map(() => panel.tap('S1').state('M1'))).toEqual(['reverse', 'stop', 'forward', 'stop'])
})
