/*
 * Holds the catalogue's drawings and the views built from them against the terminal positions that
 * wiring relies on. The first two tests work on plain drawing data, gathered once in `pictures`,
 * and collect their misses in a list so that a failure names them together. The last one builds
 * real views on a canvas and compares places in scene coordinates.
 */
import { expect, test } from 'vitest'
import { symbolDrawing } from '#catalogue/symbols/drawings/index.ts'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { CanvasApp, distance, PinTable } from '#view/canvas/index.ts'
import { flatten, parsePath } from '#view/canvas/tree/path-data.ts'
import { distanceTo } from '#view/canvas/tree/stretch.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import { pinPlaces } from '#view/schematic/model/symbol-shape.ts'
import { createSchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { SymbolView } from './symbol-view.ts'

const TYPES = Object.keys(SYMBOLS) as SymbolType[]

/**
 * The frame is the index into `images`. A type without images adds nothing here, so the first two
 * tests pass over it.
 */
const pictures = TYPES.flatMap((type) =>
  (SYMBOLS[type].images ?? []).map((_, frame) => ({ type, frame, drawing: symbolDrawing(type, frame) })),
)

test('every terminal meets the strokes of its symbol, in every state', () => {
  const missed = pictures.flatMap(({ type, frame, drawing }) => {
    // Words have no path and so do not count as something a terminal can touch.
    const strokes = drawing.flatMap((mark) => ('path' in mark ? flatten(parsePath(mark.path)) : []))
    return SYMBOLS[type].pins.flatMap((pin, i) =>
      distanceTo(strokes, pin) > 0.1 ? [`${type} ${frame}: terminal ${i + 1}`] : [],
    )
  })
  expect(missed).toEqual([])
})

test('no two states of a symbol look alike', () => {
  const looks = new Map<string, string>()
  const twins = pictures.flatMap(({ type, frame, drawing }) => {
    // The type is part of the key, so two different types may share a look.
    const look = type + JSON.stringify(drawing)
    const twin = looks.get(look)
    // The newest frame replaces the older one: if frames 0, 1 and 2 were alike, 1 would be
    // reported against 0 and 2 against 1.
    looks.set(look, `${type} ${frame}`)
    return twin ? [`${type} ${frame} looks like ${twin}`] : []
  })
  expect(twins).toEqual([])
})

test('every kind is drawn with its terminals where wires look for them, however it is turned', () => {
  const app = new CanvasApp({ width: 390, height: 700 })
  const [pins, table, devices] = [new PinManager(), new PinTable(), new DeviceRegistry()]
  for (const rotation of [0, 90, 270]) {
    const parts = TYPES.map((symbolType, i) => [`X${i}`, { symbolType, rotation }] as const)
    const scene = buildScene(Object.fromEntries(parts), '')
    devices.import(scene.devices)
    for (const record of scene.symbols) {
      const symbol = createSchemaSymbol(record, pins)
      const { node } = new SymbolView(symbol, devices, table)
      app.scene.add(node)
      const drawn = node.pins.map((pin) => node.fromLocal(pin, app.scene))
      expect(drawn, symbol.symbolType).toHaveLength(symbol.pinIds.length)
      // The leading 0 gives a symbol without terminals a distance of 0, where an empty `Math.max`
      // would yield -Infinity.
      const farthest = Math.max(0, ...pinPlaces(symbol).map((place, i) => distance(place, drawn[i]!)))
      expect(farthest, symbol.symbolType).toBeLessThan(0.01)
    }
  }
})
