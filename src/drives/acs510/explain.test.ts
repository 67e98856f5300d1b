import { expect, test } from 'vitest'
import { describeOption, describeParameter } from './explain.ts'
import { PARAMETERS } from './parameters.ts'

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
