import { expect, test } from 'vitest'
import { describeOption, describeParameter, explain } from './explain.ts'
import { PARAMETERS } from './parameters.ts'
import { readPanelState } from './state.ts'

test('every parameter and every choice has its help, in both languages', () => {
  expect(PARAMETERS).toHaveLength(262)
  expect(new Set(PARAMETERS.map(({ code }) => code)).size).toBe(262)
  for (const row of PARAMETERS) {
    const texts = [describeParameter(row), ...(row.options ?? []).map((option) => describeOption(row, option))]
    for (const [chinese, english] of texts) {
      expect(chinese, row.code).toMatch(/[\u4e00-\u9fff]/)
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
    return effect === 'parameter-only' && row.group !== 4
  })
  expect(inert).toHaveLength(33)
})
