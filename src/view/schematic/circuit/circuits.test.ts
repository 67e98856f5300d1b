/*
 * Plays whole circuits by hand, pressing, turning and tripping devices by name, and compares what
 * lamps, coils and motors then show. The outer loop registers each test once per evaluator, so
 * both have to give the same answers. A sheet keeps its state from one step to the next, which
 * makes the order of the actions part of what is tested; other wiring gets a new sheet.
 */
import { expect, test } from 'vitest'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { RIGHT_CIRCUITS } from '#view/schematic/testing/right-circuits.ts'
import { type Evaluator, TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { isInConflict } from './live-circuit.ts'

for (const evaluator of ['solver', 'sheet'] satisfies Evaluator[]) {
  const open = (name: keyof typeof CIRCUITS) => new TestSheet(CIRCUITS[name](), evaluator)

  test(`${evaluator}: a self-holding starter runs on until it is stopped, tripped or cut off`, () => {
    const sheet = open('selfHold')
    sheet.tap('SB2')
    expect(sheet.isOn('KM1')).toBe(false)
    sheet.press('QF1')
    // Releasing QF1 has to come last: nothing in the loop presses it again, so a round after it
    // could not start the motor.
    for (const stop of [() => sheet.tap('SB1'), () => sheet.trip('FR1'), () => sheet.release('QF1')]) {
      sheet.tap('SB2')
      expect([sheet.motor('M1'), sheet.isOn('HL1')]).toEqual(['正转', true])
      stop()
      expect([sheet.motor('M1'), sheet.isOn('HL1'), sheet.isOn('KM1')]).toEqual(['停机', false, false])
      // Ends the trip of the second round, so that the third can start. KM1 must not come back by
      // itself: its holding circuit has opened.
      sheet.trip('FR1', false)
      expect(sheet.isOn('KM1')).toBe(false)
    }
  })

  test(`${evaluator}: a reversing starter never closes both sides`, () => {
    const sheet = open('reversing')
    sheet.press('QF1')
    sheet.tap('SB2')
    expect(sheet.motor('M1')).toBe('正转')
    sheet.tap('SB3')
    expect(sheet.motor('M1')).toBe('正转')
    sheet.tap('SB1')
    sheet.tap('SB3')
    expect(sheet.motor('M1')).toBe('反转')
    sheet.tap('SB1')
    // Both buttons are now held together. SB2 came first, so the forward side is already in and
    // keeps the other one out.
    sheet.press('SB2')
    sheet.press('SB3')
    expect(sheet.motor('M1')).toBe('正转')
  })

  test(`${evaluator}: a motor starts in star and goes over to delta`, () => {
    const sheet = open('starDelta')
    sheet.press('QF1')
    sheet.tap('SB2')
    expect(sheet.motor('M1')).toBe('星接正转')
    sheet.elapse('KT1')
    expect(sheet.motor('M1')).toBe('角接正转')
    expect([sheet.isOn('KM2'), sheet.isOn('KM3')]).toEqual([true, false])
    sheet.tap('SB1')
    expect(sheet.motor('M1')).toBe('停机')
    // A restart has to begin in star again: what the timer had reached before the stop must not
    // outlast it.
    sheet.tap('SB2')
    expect(sheet.motor('M1')).toBe('星接正转')
  })

  test(`${evaluator}: each of three switches turns the light of the stairs on and off`, () => {
    const sheet = open('stairs')
    sheet.press('QF1')
    // The first state is read, not assumed; after that each single turn has to flip it. Six flips
    // end where they began: from false the lamp goes true, false, true, false, true, false.
    let lit = sheet.isOn('HL1')
    for (const [name, position] of [
      ['SA1', 'right'],
      ['SA2', 'straight'],
      ['SA3', 'right'],
      ['SA2', 'cross'],
      ['SA1', 'left'],
      ['SA3', 'left'],
    ] as const) {
      sheet.turn(name, position)
      expect(sheet.isOn('HL1')).toBe(!lit)
      lit = !lit
    }
    sheet.release('QF1')
    expect(sheet.isOn('HL1')).toBe(false)
  })

  test(`${evaluator}: breakers of a flat cut off what hangs on them`, () => {
    const sheet = open('flat')
    sheet.press('QF1')
    sheet.press('QF3')
    sheet.turn('SA1', 'on')
    expect([sheet.isOn('HL1'), sheet.isOn('HL2')]).toEqual([true, false])
    // QF2 is still open, so pin 3 of the socket has no phase, while N and PE are there already.
    expect([1, 2, 3].map((pin) => sheet.powers(`XS2.${pin}`))).toEqual(['N', 'PE', ''])
    sheet.turn('QF2', 'on')
    expect(sheet.powers('XS2.3')).toBe('L')
    // QF3 takes HL1 with it but leaves the phase at XS1.3, which goes only when QF1 is released.
    sheet.release('QF3')
    expect([sheet.isOn('HL1'), sheet.powers('XS1.3')]).toEqual([false, 'L'])
    sheet.release('QF1')
    expect(sheet.powers('XS1.3')).toBe('')
  })

  test(`${evaluator}: relays in star are in, and let go when a phase is missing`, () => {
    const scene = RIGHT_CIRCUITS['relays in star, which tell of a missing phase']!()
    const sheet = new TestSheet(scene, evaluator)
    const seen = () => ['KA1', 'KA2', 'KA3', 'HA1'].map((name) => sheet.isOn(name))
    expect(seen()).toEqual([false, false, false, false])
    sheet.press('QF')
    expect(seen()).toEqual([true, true, true, false])
    // Takes the second phase away before the breaker. The wire must be found under this id: with
    // -1 splice would remove the last line instead.
    scene.lines.splice(
      scene.lines.findIndex(({ id }) => id === 'L2-QF.2'),
      1,
    )
    const without = new TestSheet(scene, evaluator)
    without.press('QF')
    expect(without.isOn('HA1')).toBe(true)
  })

  test(`${evaluator}: a motor gets its phases through the current relays in its lines, which stay out`, () => {
    const parts: Parts = { QF: 'circuit_breaker_3p', KA1: 'coil', KA3: 'coil', KA4: 'coil', M1: 'motor_3phase' }
    // The last one shows that there is voltage before the breaker.
    const wires = `L1/L2/L3 - QF.1/2/3\nQF.4 - KA1.1\nKA1.2 - M1.1\nQF.6 - KA3.1\nKA3.2 - M1.3\nL1 - KA4.1\nKA4.2 - M1.2\nPE - M1.4`
    // With the wire `second`, M1.2 gets L2 from QF.5. Without it, only L1 reaches that pin,
    // through the coil of KA4, so the motor has to report a missing phase. The state at rest is
    // read before QF is pressed, when KA4 already has voltage.
    const play = (second: string) => {
      const sheet = new TestSheet(buildScene(parts, `${wires}${second}`), evaluator)
      const atRest = sheet.motor('M1')
      sheet.press('QF')
      return [atRest, sheet.motor('M1'), sheet.isOn('KA1'), sheet.isOn('KA3')]
    }
    expect(play('\nQF.5 - M1.2')).toEqual(['停机', '正转', false, false])
    expect(play('')).toEqual(['停机', '缺相', false, false])
    // The coil of a contactor is made for the full voltage, and leaves the motor none.
    const wrong = buildScene({ KM1: 'coil', M1: 'motor_3phase' }, 'L1 - KM1.1\nKM1.2 - M1.1\nL2 - M1.2\nL3 - M1.3')
    expect(new TestSheet(wrong, evaluator).motor('M1')).toBe('缺相')
  })

  test(`${evaluator}: relays in star behind diodes stay out: no current comes back`, () => {
    const parts: Parts = { D1: 'diode', D2: 'diode', D3: 'diode', KA1: 'coil', KA2: 'coil', KA3: 'coil' }
    // Each diode lets current through towards the star point only, so what enters from one phase
    // finds no way out to another.
    const star = `L1 - D1.1\nL2 - D2.1\nL3 - D3.1\nD1.2 - KA1.1\nD2.2 - KA2.1\nD3.2 - KA3.1\nKA1.2 - KA2.2 - KA3.2`
    const sheet = new TestSheet(buildScene(parts, star), evaluator)
    // Keeps the names of the relays that are in, so a failure tells which.
    expect(['KA1', 'KA2', 'KA3'].filter((name) => sheet.isOn(name))).toEqual([])
  })

  test(`${evaluator}: of contactors that lock each other out the same one always wins`, () => {
    /** One button calls both, through a relay if there is one. */
    const interlock = (withRelay: boolean, order: string[]) => {
      const kinds: Parts = {
        KM1: 'coil',
        KM2: 'coil',
        'KM1 nc': 'contact_nc',
        'KM2 nc': 'contact_nc',
        'KM1 main': 'main_contact',
        'KM2 main': 'main_contact',
        KA1: 'coil',
        'KA1 no': 'contact_no',
        SB1: 'button_no',
      }
      // Object.fromEntries keeps the order of the names, so buildScene gets the parts in just the
      // order under test.
      const parts = Object.fromEntries(order.map((name) => [name, kinds[name]!]))
      const sheet = new TestSheet(
        buildScene(
          parts,
          `L1/L2/L3 - KM1 main.1/2/3 - KM2 main.3/2/1
           KM1 main.4/5/6 - KM2 main.4/5/6
           L1 - ${withRelay ? 'KA1 no.1 - SB1.1\nSB1.2 - KA1.1\nKA1.2 - N' : 'SB1.1'}
           ${withRelay ? 'KA1 no' : 'SB1'}.2 - KM2 nc.1 - KM1 nc.1
           KM2 nc.2 - KM1.1
           KM1 nc.2 - KM2.1
           N - KM1.2 - KM2.2`,
        ),
        evaluator,
      )
      expect(sheet.press('SB1')).toBe(true)
      // KM2's main contacts take the phases as 3/2/1: with both contactors in, L1 and L3 would
      // meet, and some pin would be in conflict.
      const isShorted = sheet.pinManager.getAll().some(isInConflict)
      return [sheet.isOn('KM1'), sheet.isOn('KM2'), isShorted]
    }
    const names = ['KM1', 'KM2', 'KM1 nc', 'KM2 nc', 'KM1 main', 'KM2 main', 'KA1', 'KA1 no', 'SB1']
    // Four runs: two orders of the parts, each with and without the relay. KM1 has to win in all
    // of them, so the result can't hang on which part comes first.
    for (const order of [names, names.toReversed()])
      for (const withRelay of [false, true]) expect(interlock(withRelay, order)).toEqual([true, false, false])
  })
}
