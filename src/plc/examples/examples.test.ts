/*
 * Checks the built-in example programs as a set, one by one, and in a few chosen circuits. The set
 * must be complete and in order, with the FX and the Siemens form of each program side by side.
 * Each item is then turned into a document, validated and exported, and its texts are searched for
 * device names of the other family. Two circuits are compared with what their titles say, and the
 * last test covers how items get their names.
 */
import { expect, test } from 'vitest'
import { exportPlcSource } from '#plc/export/index.ts'
import { normalizePlcDocument } from '#plc/legacy.ts'
import type { EngineRung } from '#plc/types.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'
import { builtInExampleItems, createExampleItem } from './index.ts'

/**
 * The slash and the ending make the whole file name count. A wrong name gives undefined, and the
 * test then fails where the item is used.
 */
const find = (file: string) => builtInExampleItems.find(({ path }) => path.endsWith(`/${file}.json`))!
/**
 * FX items keep their rungs under rungs, Siemens items under networks.
 */
const rungsOf = ({ data }: { data: { rungs?: EngineRung[]; networks?: EngineRung[] } }) => data.rungs ?? data.networks!

// Two items share a number: indexes 0 and 1 are both 01, and 105 gives 52 + 1 = 53. Odd indexes
// are Siemens.
test('53 programs, each for FX and then for Siemens', () => {
  expect(builtInExampleItems).toHaveLength(106)
  for (const [index, { path, name, data }] of builtInExampleItems.entries()) {
    const number = String(Math.floor(index / 2) + 1).padStart(2, '0')
    const dialect = index % 2 ? 'siemens' : 'fx'
    expect(path).toMatch(new RegExp(`^\\.\\./\\.\\./plc-kernel/examples/${number}-[a-z0-9-]+-${dialect}\\.json$`))
    expect(name).toMatch(index % 2 ? /^\d\d .+(（.*）| )\(西门子S7-200 SMART\)$/ : /^\d\d .+\(三菱FX\)$/)
    expect(name.startsWith(`${number} `)).toBe(true)
    expect(data.version).toBe(index % 2 ? 'siemens-0.1' : '1.0')
  }
  // Paths have to be unique, or a lookup by file name could return the wrong program.
  expect(new Set(builtInExampleItems.map(({ path }) => path)).size).toBe(106)
})

// Each item runs as a test of its own under its name, so a failure tells which program is at
// fault.
test.each(builtInExampleItems.map((item) => [item.name, item] as const))('%s is sound', (_, { data }) => {
  const document = normalizePlcDocument(data)
  const siemens = data.dialect === 'siemens'
  expect(document.dialect).toBe(siemens ? 'siemens' : 'fx')
  // Normalizing must neither drop nor reorder rungs nor give them new ids.
  expect(document.rungs.map(({ id }) => id)).toEqual(rungsOf({ data }).map(({ id }) => id))
  expect(validateLadderDocument(document).errors).toEqual([])

  // No device of the other family in what people read or take away.
  const source = exportPlcSource(document, { now: new Date(0) })
  // The patterns look for the other family's spelling. In a Siemens text M0.0 passes because a dot
  // follows, while a bare M0 fails; T37 passes and T0 fails. In an FX text it is M0. with its dot,
  // VW and T37 that fail.
  const texts = `${data.metadata.description}${document.rungs.map(({ title }) => title)}${source}`
  expect(texts).not.toMatch(siemens ? /\b[XYD]\d|\bT\d\b|\bM\d+\b(?!\.)/ : /\b(?:[IQ]\d|VW|M\d\.|T37)/)
  // These words mark something in the exported source that could not be read.
  expect(source).not.toMatch(/无法识别|非法/)
})

test('the circuits are the ones that the titles promise', () => {
  expect(rungsOf(find('05-series-parallel-fx'))).toEqual([
    {
      id: 'r1',
      title: 'X0 AND (X1 OR X2) → Y0',
      condition: {
        id: 'c-main-series',
        type: 'series',
        children: [
          { id: 'c-x0', type: 'contact', op: 'NO', ref: { area: 'X', index: 0 } },
          {
            id: 'c-x1-or-x2',
            type: 'parallel',
            children: [
              { id: 'c-x1', type: 'contact', op: 'NO', ref: { area: 'X', index: 1 } },
              { id: 'c-x2', type: 'contact', op: 'NO', ref: { area: 'X', index: 2 } },
            ],
          },
        ],
      },
      actions: [{ id: 'a1', type: 'coil', op: 'OUT', target: { area: 'Y', index: 0 } }],
    },
  ])
  // Both side inputs must point at the id of the rung's first action, in this order and with their
  // pins in capitals.
  const [counting] = rungsOf(find('25-ctud-basic-siemens'))
  expect(counting!.outputBranches!.map(({ kind, target }) => [kind, target])).toEqual([
    ['pinInput', { actionId: counting!.actions[0]!.id, pin: 'CD' }],
    ['pinInput', { actionId: counting!.actions[0]!.id, pin: 'R' }],
  ])
})

// The file name stands in only when metadata is missing altogether. A name that is present but
// empty stays empty.
test('a program without a name is listed under its file', () => {
  const program = { version: '1.0', scanDefaultMs: 10, rungs: [] }
  expect(createExampleItem('a.json', program as never).name).toBe('a.json')
  expect(createExampleItem('a.json', { ...program, metadata: { name: '', description: '' } }).name).toBe('')
})
