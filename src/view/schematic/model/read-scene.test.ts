/*
 * Sends small scenes as JSON text through `readSchemaScene` and checks which are refused, which
 * are repaired and what the repair leaves. The helpers fill in the usual fields of a device, lamp
 * or line, and their last argument overrides them, so a test spells out just the fields it is
 * about. The tests share no state.
 */
import { expect, test } from 'vitest'
import { type ReadOptions, readSchemaScene } from './read-scene.ts'
import type { SceneJson } from './scene-json.ts'

/**
 * Undefined fields vanish in the JSON text, so a helper may pass `deviceId: undefined` for a
 * symbol without a device.
 */
const read = (scene: object, options?: ReadOptions) =>
  readSchemaScene(JSON.stringify({ devices: [], symbols: [], lines: [], ...scene }), options)

const device = (deviceId: string, deviceType: string, tagName: string, more = {}) => ({
  deviceId,
  deviceType,
  tagName,
  ...more,
})
/**
 * Lamp `a` gets the pins `a1` and `a2`, which the lines name. A `symbolType` in `more` turns it
 * into another kind.
 */
const lamp = (id: string, more = {}) => ({ id, symbolType: 'lamp', x: 0, y: 0, pinIds: [`${id}1`, `${id}2`], ...more })
const line = (id: string, startPinId: string, endPinId: string, more = {}) => ({ id, startPinId, endPinId, ...more })

test('what other people send is refused with a reason, or opens', () => {
  // Strings go in as they are, objects through `read`; an empty reason means that the scene opens.
  // `__proto__` and `constructor` exist on plain objects by inheritance, so a bare property lookup
  // would accept them as types. The 5001 symbols have no id either, so their number has to be
  // checked first to give this reason.
  const cases: [object | string, string][] = [
    ['{', 'JSON 解析失败'],
    ['null', '不是有效的原理图数据'],
    [{ name: 'frame' }, '不是有效的原理图数据'],
    [{ lines: {} }, '导入数据结构不完整'],
    [{ version: 2 }, '仅支持当前版本的原理图数据'],
    [{ version: '1' }, '仅支持当前版本的原理图数据'],
    [{ devices: [device('a', 'contactor', 'KM1'), device('a', 'relay', 'KA1')] }, '存在重复设备 ID: a'],
    [{ devices: [device('a', 'laser', 'X1')] }, '不支持的设备类型: laser'],
    [{ devices: [device('a', '__proto__', 'X1')] }, '不支持的设备类型: __proto__'],
    [{ symbols: ['lamp'] }, '存在缺少 id 的符号数据'],
    [{ symbols: [lamp('a', { symbolType: 'constructor' })] }, '不支持的符号类型: constructor'],
    [{ symbols: [lamp('a'), lamp('a')] }, '存在重复符号 ID: a'],
    [{ symbols: [lamp('a', { pinIds: [] })] }, '符号 a 缺少端子数据'],
    [{ symbols: [lamp('a', { pinIds: ['x', ''] })] }, '符号 a 存在空端子 ID'],
    [{ symbols: [lamp('a', { pinIds: ['x', 'x'] })] }, '存在重复端子 ID: x'],
    [{ symbols: [lamp('a', { x: 1e9 })] }, '符号 a 超出图纸范围'],
    [{ symbols: [lamp('a', { x: 'left' })] }, '符号 a 超出图纸范围'],
    [{ symbols: [lamp('a', { symbolType: 'solid_box', pinIds: [], width: 1e9 })] }, '符号 a 超出图纸范围'],
    [{ symbols: [lamp('a', { symbolType: 'power', originPower: 'X' })] }, '不支持的电源类型: X'],
    [{ symbols: Array.from({ length: 5001 }, () => ({})) }, '作品元件过多，无法打开'],
    [{ symbols: [lamp('a', { symbolType: 'TextSprite', pinIds: [] })] }, ''],
  ]
  for (const [scene, reason] of cases) {
    let said = ''
    try {
      if (typeof scene === 'string') readSchemaScene(scene)
      else read(scene)
    } catch (error) {
      said = (error as Error).message
    }
    expect(said, JSON.stringify(scene).slice(0, 80)).toBe(reason)
  }
})

test('devices with one key become one, and their symbols follow', () => {
  const { devices, symbols } = read({
    devices: [device('a', 'contactor', 'km1'), device('b', 'contactor', 'KM-1 自锁'), device('c', '', 'KM2')],
    symbols: [
      lamp('x', { deviceId: 'b', displayTag: 'km1 自锁' }),
      lamp('y', { deviceId: 'a' }),
      lamp('z', { deviceId: 'c', tagName: 'KM2', displayTag: 'KM2' }),
    ],
  })
  // `km1` and `KM-1 自锁` give the same key, so `b` merges into `a`, the first of them. Device `c`
  // has no type and is dropped; its symbol stays with its shown text.
  expect(devices).toHaveLength(1)
  expect(devices[0]).toMatchObject({ deviceId: 'a', bindingKey: 'contactor:KM1', members: ['x', 'y'] })
  expect(symbols[0]).toMatchObject({ deviceId: 'a', tagName: 'KM1', displayTag: 'KM1 自锁' })
  expect(symbols[2]).toMatchObject({ displayTag: 'KM2' })
  expect(symbols[2]).not.toHaveProperty('deviceId')
  expect(symbols[2]).not.toHaveProperty('tagName')
})

test('a KM△ that was stored as KM gets its own tag; one that shares its device with a plain KM stays there', () => {
  const shows = (id: string, displayTag: string, deviceId?: string) => lamp(id, { deviceId, tagName: 'KM', displayTag })
  const tags = (devices: object[], symbols: object[]) => {
    const scene = read({ devices, symbols })
    return [scene.devices.map(({ bindingKey }) => bindingKey), scene.symbols.map(({ tagName }) => tagName)]
  }
  const old = device('a', 'contactor', 'KM')
  const coil = shows('x', 'KM△', 'a')
  // Here no symbol of the device shows a plain KM, so the device takes the new tag, and the
  // unbound `z` gets it too.
  expect(tags([old], [coil, shows('y', 'KM-Δ 自锁', 'a'), shows('z', 'KM△')])).toEqual([
    ['contactor:KM△'],
    ['KM△', 'KM△', 'KM△'],
  ])
  // What was added to it since then became a device of its own.
  expect(tags([old, device('b', 'contactor', 'KM△')], [coil, shows('y', 'KM△', 'b')])[0]).toEqual(['contactor:KM△'])
  // One plain KM is enough to keep the old tag, whichever symbol comes first. A device without
  // symbols keeps it as well.
  for (const symbols of [[coil, shows('y', 'KM', 'a')], [shows('y', 'KM', 'a'), coil], []])
    expect(tags([old], symbols)).toEqual([['contactor:KM'], symbols.map(() => 'KM')])
})

test('a changeover switch moves from a push button to a device of its own', () => {
  const scene = (others: object[]) =>
    read({
      devices: [device('a', 'switch', 'SB1')],
      symbols: [lamp('s', { symbolType: 'spdt_switch', deviceId: 'a', pinIds: ['1', '2', '3'] }), ...others],
    })
  // With no other symbol on it, the device itself changes type and keeps its tag.
  expect(scene([]).devices).toMatchObject([{ deviceType: 'spdt_switch', tagName: 'SB1', members: ['s'] }])
  const kept = scene([lamp('x', { deviceId: 'a' })])
  expect(kept.devices.map(({ deviceType, members }) => [deviceType, members])).toEqual([
    ['switch', ['x']],
    ['spdt_switch', ['s']],
  ])
  expect(kept.symbols[0]!.deviceId).toMatch(/^repair_/)
})

test('lines that lead nowhere go; a course off the sheet is forgotten', () => {
  const far = [{ x: 1e9, y: 0 }]
  const { lines } = read({
    symbols: [lamp('a'), lamp('b')],
    lines: [
      line('1', 'a1', 'gone'),
      line('1', 'a1', 'b1'),
      line('2', 'a1', 'b1', { waypoints: far, displayWaypoints: far, displayStart: far[0] }),
      line('3', 'a2', 'b2', { waypoints: [{ x: 14, y: 28 }] }),
    ],
  })
  // Neither line `1` is left, though the second has both its ends. Line `2` loses its course but
  // stays.
  expect(lines).toEqual([line('2', 'a1', 'b1'), line('3', 'a2', 'b2', { waypoints: [{ x: 14, y: 28 }] })])
})

test('every symbol ends with the pins of its kind', () => {
  const { symbols, lines } = read({
    symbols: [
      lamp('k', { symbolType: 'main_contact' }),
      lamp('l', { pinIds: ['l1', 'l2', 'l3'] }),
      lamp('c', { symbolType: 'configurable_change_over_switch', switchConfig: { sectionCount: 1 } }),
    ],
    lines: [line('1', 'k1', 'l3'), line('2', 'k2', 'l2')],
  }) satisfies SceneJson
  expect(symbols.map(({ pinIds }) => pinIds.length)).toEqual([6, 2, 4])
  expect(symbols[0]!.pinIds[0]).toBe('k1')
  // The old pair moves to places 0 and 3 of six, so line `2` still finds `k2`. Lamp `l` is cut to
  // two pins, and line `1` goes with `l3`.
  expect(symbols[0]!.pinIds[3]).toBe('k2')
  expect(lines.map(({ id }) => id)).toEqual(['2'])
})

test('a scene read again is the same scene', () => {
  const once = read({
    devices: [device('a', 'timer', 'KT1', { state: { coilEnergized: true } })],
    symbols: [lamp('s', { symbolType: 'on_delay_time_coil', deviceId: 'a', delaySeconds: 3 }), lamp('b')],
    lines: [line('1', 's1', 'b1')],
  })
  // Everything must be settled after one pass, or reopening a saved scene would change it again.
  expect(read(once)).toEqual(once)
  expect(read(once, { resetDeviceState: true }).devices[0]!.state.coilEnergized).toBe(false)
})
