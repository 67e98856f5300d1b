import { expect, test } from 'vitest'
import { builtInExampleItems } from './examples/index.ts'
import { exportPlcSource } from './export/index.ts'
import { normalizePlcDocument } from './legacy.ts'
import { openPlcDocument } from './opening.ts'
import { Random } from './testing/random.ts'
import { friendlyValidationMessages, validateLadderDocument } from './validate/index.ts'

const JUNK = [null, undefined, -1, Number.NaN, 'x', [], {}, [null], { area: 'X' }, { kind: 'device' }, 'constructor']
const NAMED_ERRORS = /^非法|^Siemens 数值|^\[instruction-adapter\]/

const random = new Random(1)
/** The value with some of its parts replaced or missing. */
function mangled(value: unknown, percent: number): unknown {
  if (random.chance(percent)) return random.pick(JUNK)
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((item) => mangled(item, percent))
  const kept = Object.entries(value).filter(() => !random.chance(percent / 2))
  return Object.fromEntries(kept.map(([key, member]) => [key, mangled(member, percent)]))
}

test('programs of any shape are read, checked and exported, or refused by name', () => {
  const named = (work: () => void) => {
    try {
      work()
    } catch (error) {
      if (!NAMED_ERRORS.test((error as Error).message)) throw error
    }
  }
  for (let round = 0; round < 400; round++) {
    const { data } = builtInExampleItems[round % builtInExampleItems.length]!
    const percent = [1, 5, 20][round % 3]!
    named(() => normalizePlcDocument(mangled({ ...data, version: 'ui-1.0' }, percent)))
    named(() => {
      const document = normalizePlcDocument(mangled(normalizePlcDocument(data), percent))
      const { errors } = validateLadderDocument(document)
      expect(friendlyValidationMessages(document, errors)).toHaveLength(errors.length)
      expect(exportPlcSource(document)).toContain('Voltrune')
    })
  }
})

test('what has been opened once is shown as it is', () => {
  for (let round = 0; round < 400; round++) {
    const { data } = builtInExampleItems[round % builtInExampleItems.length]!
    let opened: unknown
    try {
      opened = openPlcDocument(mangled(data, [0, 1, 5, 20][round % 4]!))
    } catch {
      continue
    }
    const stored = JSON.parse(JSON.stringify(opened))
    expect(JSON.parse(JSON.stringify(openPlcDocument(stored)))).toEqual(stored)
  }
})
