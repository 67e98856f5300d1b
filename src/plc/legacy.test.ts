import { expect, test } from 'vitest'
import { normalizePlcDocument } from './legacy.ts'

test('a document of today is the same object', () => {
  const metadata = { name: '泵站', description: '' }
  const document = { version: 'ladder-ui-0.1', dialect: 'siemens', metadata, scanDefaultMs: 10, rungs: [] }
  expect(normalizePlcDocument(document)).toBe(document)
})

test('the first documents become FX documents', () => {
  const contact = { id: 'c', type: 'contact', op: 'no' }
  const rung = (ref: unknown, actions: object[]) => ({ id: 'r', condition: { ...contact, ref }, actions })
  const old = {
    version: 'ui-1.0',
    rungs: [
      rung('X10', [
        { id: 'a', type: 'coil', op: 'set', target: 'Y0' },
        { id: 't', type: 'ton', timer: 'T0', preset: 12 },
      ]),
      rung({ area: 'X', index: 8 }, [{ id: 'u', type: 'ton', timer: { area: 'T', index: 200 }, presetMs: 50 }]),
    ],
  }
  const { dialect, metadata, scanDefaultMs, rungs } = normalizePlcDocument(old)
  expect({ dialect, metadata, scanDefaultMs }).toEqual({
    dialect: 'fx',
    metadata: { name: '未命名工程', description: '' },
    scanDefaultMs: 10,
  })
  expect(rungs.map(({ title, condition }) => [title, condition])).toEqual(
    Array(2).fill(['r', { ...contact, ref: 'X10' }]),
  )
  expect(rungs.flatMap(({ actions }) => actions)).toMatchObject([
    { type: 'coil', op: 'set', target: 'Y0' },
    { timer: 'T0', preset: { kind: 'const', value: 12 } },
    { timer: 'T200', preset: { kind: 'const', value: 5 } },
  ])
})

test('what is no program at all is an empty one', () => {
  for (const value of [null, undefined, 5, 'x', [], {}, { version: 'ui-1.0' }]) {
    expect(normalizePlcDocument(value)).toMatchObject({ dialect: 'fx', rungs: [] })
  }
})
