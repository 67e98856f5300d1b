import { expect, test } from 'vitest'
import { readStartConfig } from './start-config.ts'
import { describeMacro, MACRO_OPTIONS, STARTUP_HELP } from './startup-help.ts'

test.each(MACRO_OPTIONS)('macro $val tells of each parameter that it sets', (macro) => {
  const [purpose, details = ''] = describeMacro(macro).split('\n\n宏配置详情：\n')
  expect(purpose).toBe(macro.info)
  expect(details.trim().split('\n')).toHaveLength(23)
})

test('the motor’s data fit together, and are those that the lists offer', () => {
  const config = readStartConfig(null)
  const [volts, amperes, , , watts, factor] = [9905, 9906, 9907, 9908, 9909, 9915].map((code) =>
    Number(config[code as keyof typeof config]),
  ) as [number, number, number, number, number, number]
  const efficiency = watts / (Math.sqrt(3) * volts * amperes * factor)
  expect([efficiency > 0.8, efficiency < 0.95]).toEqual([true, true])
  for (const [code, value] of Object.entries(config))
    expect(STARTUP_HELP[code]!.data.map(({ val }) => val)).toContain(value)
})
