import { expect, test, vi } from 'vitest'
import { DEVICES } from './index.ts'
import {
  buildInterchangeGroupKeys,
  buildPinMetaMap,
  collectBridgedGroupSets,
  collectBridgedPinEdges,
  getInterchangeGroups,
  getPinLabel,
  hasOverlappingGroups,
} from './pin-labels.ts'
import type { DeviceRecord } from './record.ts'
import { buildPinUnionFind, findLoopClosingWires, listPermutations, remapWires } from './wire-sets.ts'

const device = (id: string, type: string, pins: number) => ({
  id,
  type,
  pins: Array.from({ length: pins }, (_, index) => ({ id: `${id}${index + 1}` })),
})
const panel = (...sprites: ReturnType<typeof device>[]) => ({ sprites })

test('the two outgoing terminals of a two-way switch stand for one another', () => {
  const keys = buildInterchangeGroupKeys(panel(device('s', 'OnOffSprite', 3)))
  expect([...keys]).toEqual([
    ['s2', 's::0'],
    ['s3', 's::0'],
  ])
})

test('a bar is one net, a strip is six that may stand for one another', () => {
  const edges = collectBridgedPinEdges(panel(device('n', 'NBarSprite', 5)))
  expect(edges.map(({ start, end }) => `${start}-${end}`)).toEqual(['n1-n2', 'n2-n3', 'n3-n4', 'n4-n5'])
  expect(buildPinUnionFind(new Set(['n1', 'n5']), edges).groups.size).toBe(1)

  expect(collectBridgedGroupSets(panel(device('n', 'NBarSprite', 5)))).toEqual([])
  const [strip] = collectBridgedGroupSets(panel(device('t', 'TerminalStripHorizontalSprite', 12)))
  expect(strip).toHaveLength(6)
  expect(strip![5]).toEqual(['t11', 't12'])
  // Plus and minus.
  expect(collectBridgedGroupSets(panel(device('g', 'SwitchPowerSprite', 7)))).toEqual([])
})

test('terminals without a name go by their marking, unknown devices and missing pins are passed over', () => {
  expect(getPinLabel('AcContactorSprite', 9)).toBe('A1')
  expect(getPinLabel('ReversingSwitchSprite', 2)).toBe('T1')
  expect(getPinLabel('NoSuchSprite', 3)).toBe('pin3')
  const metas = buildPinMetaMap(panel(device('x', 'NoSuchSprite', 1), device('b', 'NBarSprite', 2)))
  expect(metas.get('x1')).toEqual({ spriteType: 'NoSuchSprite', pinIndex: 1, label: 'pin1' })
  expect(collectBridgedPinEdges(panel(device('b', 'NBarSprite', 2)))).toHaveLength(1)
})

test('no device has groups that share a pin; such groups would be dropped with a warning', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const type of Object.keys(DEVICES)) getInterchangeGroups(type)
  expect(warn).not.toHaveBeenCalled()
  expect(
    hasOverlappingGroups([
      { pins: [1, 2], label: 'a' },
      { pins: [2, 3], label: 'b' },
    ]),
  ).toBe(true)
  warn.mockRestore()
})

test('groups and joints name pins that exist, states name images that exist', () => {
  for (const [type, { pins, groups, images, states, first, thumb }] of Object.entries<DeviceRecord>(DEVICES)) {
    const numbers = [...(groups ?? []).flatMap((group) => group.pins), ...pins.flatMap((pin) => pin.joins ?? [])]
    const shown = [thumb, ...Object.values(states).flat()]
    expect(
      numbers.filter((number) => !pins[number - 1]),
      type,
    ).toEqual([])
    expect(
      shown.filter((image) => !images[image]),
      type,
    ).toEqual([])
    if (Object.keys(states).length > 0) expect(Object.keys(states), type).toContain(first)
  }
})

test('orderings, mappings and loops of wires', () => {
  expect(listPermutations(['a', 'b', 'c']).map((list) => list.join(''))).toEqual([
    'abc',
    'acb',
    'bac',
    'bca',
    'cab',
    'cba',
  ])
  const wires = [
    { start: 'a', end: 'b' },
    { start: 'b', end: 'a' },
  ]
  expect(remapWires(wires, new Map())).toBe(wires)
  expect(remapWires(wires, new Map([['a', 'c']]))[0]).toEqual({ start: 'c', end: 'b' })
  expect(findLoopClosingWires(wires)).toEqual([wires[1]])
})
