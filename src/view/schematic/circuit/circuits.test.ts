import { expect, test } from 'vitest'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { type Evaluator, TestSheet } from '#view/schematic/testing/test-sheet.ts'

for (const evaluator of ['solver', 'sheet'] satisfies Evaluator[]) {
  const open = (name: keyof typeof CIRCUITS) => new TestSheet(CIRCUITS[name](), evaluator)

  test(`${evaluator}: a self-holding starter runs on until it is stopped, tripped or cut off`, () => {
    const sheet = open('selfHold')
    sheet.tap('SB2')
    expect(sheet.isOn('KM1')).toBe(false)
    sheet.press('QF1')
    for (const stop of [() => sheet.tap('SB1'), () => sheet.trip('FR1'), () => sheet.release('QF1')]) {
      sheet.tap('SB2')
      expect([sheet.motor('M1'), sheet.isOn('HL1')]).toEqual(['正转', true])
      stop()
      expect([sheet.motor('M1'), sheet.isOn('HL1'), sheet.isOn('KM1')]).toEqual(['停机', false, false])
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
    sheet.tap('SB2')
    expect(sheet.motor('M1')).toBe('星接正转')
  })

  test(`${evaluator}: each of three switches turns the light of the stairs on and off`, () => {
    const sheet = open('stairs')
    sheet.press('QF1')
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
    expect([1, 2, 3].map((pin) => sheet.powers(`XS2.${pin}`))).toEqual(['N', 'PE', ''])
    sheet.turn('QF2', 'on')
    expect(sheet.powers('XS2.3')).toBe('L')
    sheet.release('QF3')
    expect([sheet.isOn('HL1'), sheet.powers('XS1.3')]).toEqual([false, 'L'])
    sheet.release('QF1')
    expect(sheet.powers('XS1.3')).toBe('')
  })
}
