import { expect, test } from 'vitest'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { titleFor } from './example-names.ts'

test('a ready-made program is saved under its whole name, or at least with all that tells it from the others', () => {
  const titles = builtInExampleItems.map(({ name }) => [name, titleFor(name, 30)])
  expect(titles.filter(([name, title]) => title !== name && title !== name!.split(/ ?\((?:三菱|西门子)/)[0])).toEqual(
    [],
  )
  expect(titleFor('两台水泵轮换(二号泵房)', 30)).toBe('两台水泵轮换(二号泵房)')
  expect(titleFor('长'.repeat(40), 30)).toHaveLength(30)
})
