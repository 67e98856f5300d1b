import { expect, test } from 'vitest'
import { describeMacro, MACRO_OPTIONS } from './startup-help.ts'

test.each(MACRO_OPTIONS)('macro $val tells of each parameter that it sets', (macro) => {
  const [purpose, details = ''] = describeMacro(macro).split('\n\n宏配置详情：\n')
  expect(purpose).toBe(macro.info)
  expect(details.trim().split('\n')).toHaveLength(23)
})
