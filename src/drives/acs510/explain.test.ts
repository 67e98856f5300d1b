/*
 * Holds the help texts to three promises: every parameter and choice is explained in both
 * languages, the badge agrees with the help, and screens without a parameter carry no badge. The
 * tests walk PARAMETERS through describeParameter, describeOption and explain. The pinned code
 * ranges make an added or dropped parameter fail until the list is updated too.
 */
import { expect, test } from 'vitest'
import { codeRanges } from '#drives/testing/code-ranges.ts'
import { describeOption, describeParameter, explain } from './explain.ts'
import { PARAMETERS } from './parameters.ts'
import { readPanelState } from './state.ts'

test('every parameter and every choice has its help, in both languages', () => {
  expect(codeRanges(PARAMETERS.map(({ code }) => code))).toBe(
    '0101…07 0109 0118…21 0128 0130 0132 0145 0401…07 0412…13 1001…03 1101…08 1201…08 1301…06 1401…09 1501…12 ' +
      '1601…04 1606…07 2003 2005…08 2101…03 2108…09 2113 2201…08 2501…07 3001…12 3017…19 3021…24 3101…08 3201…09 ' +
      '3401…21 3501…04 3701…18 4001…27 4101…26 8103…05 8109…24 9802 9901…02 9905…09',
  )
  for (const row of PARAMETERS) {
    const texts = [describeParameter(row), ...(row.options ?? []).map((option) => describeOption(row, option))]
    for (const [chinese, english] of texts) {
      expect(chinese, row.code).toMatch(/[\u4e00-\u9fff]/)
      // At least five characters, none of them Chinese, so neither a blank nor an untranslated
      // text passes.
      expect(english, row.code).toMatch(/^[^\u4e00-\u9fff]{5,}$/)
    }
  }
})

test('the badge of a parameter never contradicts its help', () => {
  const inert = PARAMETERS.filter((row) => {
    const [chinese] = describeParameter(row)
    const shown = { menu: 'PARAMETERS', selectedParameter: row.code, selectedGroup: Number(row.group) } as const
    const { effect, lines } = explain({ ...readPanelState({}), ...shown })
    if (chinese.includes('只记录')) expect(lines.at(-1), row.code).toMatch(/；参数可设置，暂不驱动运行$/)
    // Group 4 is left out because effectOf calls it parameter-only by its group number, whatever
    // its text says.
    return effect === 'parameter-only' && row.group !== 4
  })
  expect(codeRanges(inert.map(({ code }) => code))).toBe(
    '2003 2005…06 2101 2103 3002 3005…12 3017…19 3023…24 4006…09 4106…09 8118…22 8124',
  )
})

test('screens that show no parameter have no badge', () => {
  // The same parameter stays selected throughout, so only the menu can make the badge disappear.
  const chosen = { ...readPanelState({}), selectedParameter: '2101', selectedGroup: 21 }
  const effects = (['PARAMETERS', 'OUTPUT', 'MAIN_MENU'] as const).map((menu) => explain({ ...chosen, menu }).effect)
  expect(effects).toEqual(['parameter-only', undefined, undefined])
})
