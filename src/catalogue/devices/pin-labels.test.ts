import { expect, test, vi } from 'vitest'
import { DEVICES, type DeviceType } from './index.ts'
import {
  buildPinMetaMap,
  collectBridgedPinEdges,
  collectEqualParts,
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

/** "k1/k8 k12/k13": the ends of one contact and of another that does the same. */
const equalParts = (type: string) =>
  collectEqualParts(panel(device('', type, DEVICES[type as DeviceType].pins.length))).map((parts) =>
    parts.map(({ terminals }) => terminals.map((pins) => pins.join('+')).join('/')).join(' '),
  )

test.for<[type: DeviceType, ...sets: string[]]>([
  ['OnOffSprite', '2/3'],
  // Contacts that switch at the same moment, and the coil with two clamps at A2.
  ['AcContactorSprite', '1/8 12/13', '14/15 16/17', '9/10+11', '4/5 3/6 2/7'],
  ['HomeAc2NoContactorSprite', '3/4', '5/6', '1/2'],
  ['IntermediateRelayAc8Sprite', '3/2/1 6/5/4', '7/8'],
  ['IntermediateRelayDc8Sprite', '3/2/1 6/5/4'],
  // One contact at once, the other one later; and two later ones.
  ['OnDelayTimeRelaySprite', '3/5/6', '4/8/7', '1/2'],
  ['OnDelayRelaySprite', '3/5/6 4/8/7', '1/2'],
  ['TwoSwitchSprite', '1/4', '2/3', '5/8', '6/7'],
  ['TerminalBlock2PSprite', '1+2 3+4'],
  // Plus and minus.
  ['SwitchPowerSprite'],
  ['LampSprite'],
  ['SpemSprite'],
])('%s: what stands for what', ([type, ...sets]) => {
  expect(equalParts(type)).toEqual(sets)
})

test('contacts of one set are joined in the same states', () => {
  for (const [type, { pins, groups = [] }] of Object.entries<DeviceRecord>(DEVICES)) {
    const whenJoined = (a: number, b: number) =>
      [pins[a - 1]!, pins[b - 1]!].flatMap(({ joins, when }, at) => (joins === [b, a][at] ? [when].flat().sort() : []))
    const sets = new Map<string, Set<string>>()
    for (const {
      label,
      bridged,
      pins: [first, ...others],
    } of groups) {
      if (bridged) continue
      const states = JSON.stringify(others.map((other) => whenJoined(first!, other)))
      sets.set(label, (sets.get(label) ?? new Set()).add(states))
    }
    for (const [label, states] of sets) expect([...states], `${type} ${label}`).toHaveLength(1)
  }
})

test('a bar is one net', () => {
  const edges = collectBridgedPinEdges(panel(device('n', 'NBarSprite', 5)))
  expect(edges.map(({ start, end }) => `${start}-${end}`)).toEqual(['n1-n2', 'n2-n3', 'n3-n4', 'n4-n5'])
  expect(buildPinUnionFind(new Set(['n1', 'n5']), edges).groups.size).toBe(1)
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
