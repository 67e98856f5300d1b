import { expect, test } from 'vitest'
import { builtInExampleItems } from './examples/index.ts'
import { exportPlcSource } from './export/index.ts'
import { normalizePlcDocument } from './legacy.ts'
import { friendlyValidationMessages, validateLadderDocument } from './validate/index.ts'

const JUNK = [null, undefined, -1, Number.NaN, 'x', [], {}, [null], { area: 'X' }, { kind: 'device' }, 'constructor']
const NAMED_ERRORS = /^非法|^Siemens 数值|^\[instruction-adapter\]/

let state = 1
const random = () => {
  state = (Math.imul(state, 48271) % 0x7fffffff) >>> 0
  return state / 0x7fffffff
}
/** The value with some of its parts replaced or missing. */
function mangled(value: unknown, rate: number): unknown {
  if (random() < rate) return JUNK[Math.floor(random() * JUNK.length)]
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((item) => mangled(item, rate))
  const kept = Object.entries(value).filter(() => random() > rate / 2)
  return Object.fromEntries(kept.map(([key, member]) => [key, mangled(member, rate)]))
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
    const rate = [0.01, 0.05, 0.2][round % 3]!
    named(() => normalizePlcDocument(mangled({ ...data, version: 'ui-1.0' }, rate)))
    named(() => {
      const document = normalizePlcDocument(mangled(normalizePlcDocument(data), rate))
      const { errors } = validateLadderDocument(document)
      expect(friendlyValidationMessages(document, errors)).toHaveLength(errors.length)
      expect(exportPlcSource(document)).toContain('Voltrune')
    })
  }
})
