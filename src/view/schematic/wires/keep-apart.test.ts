import { expect, test } from 'vitest'
import { catalogueItem } from '#catalogue/symbols/palette.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { pinPlace, snap } from '#view/schematic/model/symbol-shape.ts'
import { moveSymbols } from '#view/schematic/runtime/editing/move-symbols.ts'
import { openSheet, type SchematicPage } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { dice } from '#view/schematic/testing/dice.ts'
import { findFalseJoints } from './keep-apart.ts'
import { symbolBox } from './obstacles.ts'

const joints = ({ editor: { sheet } }: SchematicPage) =>
  findFalseJoints(sheet).map(
    ({ line, other, at }) => `${line.startPinId} - ${line.endPinId} on ${other.id} at ${at.x},${at.y}`,
  )

/** As the editor would have placed it. */
function onGrid(symbol: SymbolJson): SymbolJson {
  const pin = pinPlace(symbol, 0)!
  return { ...symbol, x: symbol.x + snap(pin.x) - pin.x, y: symbol.y + snap(pin.y) - pin.y }
}

/** Puts a symbol anywhere where no other one is near. */
function moveAtRandom(page: SchematicPage, roll: (sides: number) => number) {
  const symbols = [...page.editor.sheet.symbols.values()]
  const symbol = symbols[roll(symbols.length)]!
  const by = { x: 28 * (roll(21) - 10), y: 28 * (roll(21) - 10) }
  const box = symbolBox(symbol)
  const isNear = symbols.some((other) => {
    const { minX, maxX, minY, maxY } = symbolBox(other)
    const apart = [minX - box.maxX - by.x, box.minX + by.x - maxX, minY - box.maxY - by.y, box.minY + by.y - maxY]
    return other !== symbol && Math.max(...apart) < 84
  })
  const { x, y } = page.placeOf(symbol.id)
  if (!isNear) page.drag({ x, y }, { x: x + by.x / 2, y: y + by.y / 2 })
}

test.for(['reversing', 'starDelta', 'flat'] as const)(
  '%s, drawn by taps and fingers, then moved about: no two nets look joined',
  async (name) => {
    const roll = dice(name.length)
    const scene = CIRCUITS[name]()
    const page = await openSheet({ ...scene, symbols: scene.symbols.map(onGrid), lines: [] })
    page.editor.app.scene.set({ x: 20, y: 200, scaleX: 0.5, scaleY: 0.5 })
    for (const { startPinId, endPinId } of scene.lines) {
      const [from, to] = [page.placeOf(startPinId), page.placeOf(endPinId)]
      const way = roll(3)
      if (way === 0) page.tap(from).tap(to)
      else page.drag(from, way === 1 ? { x: from.x, y: to.y } : { x: to.x, y: from.y }, to)
    }
    expect(page.export().lines).toHaveLength(scene.lines.length)
    expect(joints(page)).toEqual([])
    for (let moves = 0; moves < 40; moves++) moveAtRandom(page, roll)
    expect(joints(page)).toEqual([])
  },
)

const RACK = { HL1: 'lamp', HL2: 'lamp', HL3: 'lamp', SA1: 'spst_switch' } as const

/** Lamps in a row, the switch below them. */
const openRack = async (wires: string) => {
  const { symbols, ...scene } = buildScene(RACK, wires)
  const page = await openSheet({
    ...scene,
    symbols: symbols.map((one, i) => onGrid({ ...one, x: (i === 3 ? 1 : i) * 140, y: i === 3 ? 280 : 140 })),
  })
  page.editor.app.scene.set({ x: 60, y: 100, scaleX: 0.5, scaleY: 0.5 })
  const { lineManager } = page.editor.sheet
  const courseOf = (a: string, b: string) => lineManager.courseOf(lineManager.hasLineBetween(a, b)!)
  return { page, courseOf }
}

test('a hand that leads a line onto another one is followed beside it', async () => {
  const { page, courseOf } = await openRack('HL1.1 - HL3.1')
  const [across] = courseOf('HL1.1', 'HL3.1').slice(1)
  page.drag('HL2.1', { x: page.placeOf('HL2.1').x, y: 100 + across!.y / 2 }, { x: 10, y: 100 + across!.y / 2 }, 'SA1.1')
  expect(page.export().lines).toHaveLength(2)
  expect(joints(page)).toEqual([])
})

test('a line gives way to a symbol that is put on it, others stay as they are', async () => {
  const { page, courseOf } = await openRack('HL1.1 - HL3.1\nHL1.2 - HL2.2')
  const before = page.export().lines
  const at = page.placeOf('SA1')
  page.drag(at, { x: at.x, y: 100 + courseOf('HL1.1', 'HL3.1')[1]!.y / 2 })
  const [first, second] = page.export().lines
  expect(first).not.toEqual(before[0])
  expect(second).toEqual(before[1])
  expect(joints(page)).toEqual([])
})

test('a line whose ends are moved together keeps its form, and the one that they are put on gives way', async () => {
  const places = { HL1: [0, 140], HL2: [0, 280], HL3: [280, 0], HL4: [280, 420] } as const
  const lamps = { HL1: 'lamp', HL2: 'lamp', HL3: 'lamp', HL4: 'lamp' } as const
  const { symbols, ...scene } = buildScene(lamps, 'HL1.2 - HL2.1\nHL3.2 - HL4.1')
  const page = await openSheet({
    ...scene,
    symbols: symbols.map((one) => {
      const [x, y] = places[one.id as keyof typeof places]
      return onGrid({ ...one, x, y })
    }),
  })
  const lengths = () => page.export().lines.map(({ displayWaypoints }) => displayWaypoints!.length)
  expect(lengths()).toEqual([0, 0])
  const { x } = page.symbol('HL1')
  const over = page.symbol('HL3').x - x
  const { edits, sheet } = page.editor
  edits.edit('move', () => moveSymbols(sheet, new Set(['HL1', 'HL2']), { x: over, y: 0 }))
  expect(joints(page)).toEqual([])
  expect(lengths()).toEqual([0, 4])
})

test('lines that shared a way part when the one that joined them goes', async () => {
  const { page } = await openRack('HL1.1 - HL2.1 - HL3.1 - SA1.1')
  const { selection, sheet } = page.editor
  selection.pick([sheet.lineManager.hasLineBetween('HL2.1', 'HL3.1')!])
  page.send('selection.remove', undefined)
  expect(page.export().lines).toHaveLength(2)
  expect(joints(page)).toEqual([])
})

test('a stored drawing is shown as its author left it', async () => {
  const { page } = await openRack('')
  const line = (id: string, a: string, b: string, y: number) => {
    const waypoints = [a, b].map((pin) => ({
      x: page.editor.sheet.lineManager.placeOf(page.editor.sheet.pinManager.get(pin)!)!.x,
      y,
    }))
    return {
      id,
      startPinId: a,
      endPinId: b,
      routeMode: 'h' as const,
      autoRoute: false,
      waypoints,
      displayWaypoints: [],
    }
  }
  const stored = { ...page.export(), lines: [line('a', 'HL1.1', 'HL3.1', 70), line('b', 'HL2.1', 'SA1.1', 70)] }
  page.send('scene.load', { requestId: 'again', sceneJson: JSON.stringify(stored) })
  await page.wait()
  expect(joints(page)).not.toEqual([])
  page.send('schema.symbol.add', { item: catalogueItem('fuse'), point: { x: 700, y: 700 } })
  expect(page.export().lines).toEqual(stored.lines)
})
