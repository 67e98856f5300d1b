import { applyRendererPatch } from '#view/schematic/circuit/patch.ts'
import { sheetInput, sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { simulateSchema } from '#view/schematic/circuit/simulate.ts'
import { buildSchemaDebugFrames } from '#view/schematic/circuit/steps/index.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { CIRCUITS } from '#view/schematic/testing/circuits.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'

/** Reversing starters side by side, each with its own devices, on one supply; every other wire lies double. */
function largeScene(): SceneJson {
  const scene = CIRCUITS.reversing()
  const copies = Array.from({ length: 7 }, (_, i) => {
    const own = (id: string) => (/^(L\d|N|PE)\b/.test(id) ? id : `${i} ${id}`)
    return JSON.parse(JSON.stringify(scene), (key, value) => {
      if (['id', 'deviceId', 'startPinId', 'endPinId'].includes(key)) return own(value)
      return ['pinIds', 'members'].includes(key) ? value.map(own) : value
    }) as SceneJson
  })
  const symbols = new Map(copies.flatMap((copy) => copy.symbols.map((symbol) => [symbol.id, symbol])))
  const lines = copies.flatMap((copy, i) =>
    [...copy.lines, ...copy.lines.filter((_, line) => line % 2)].map((line, number) => ({
      ...line,
      id: `${i} ${number}`,
    })),
  )
  return { ...scene, symbols: [...symbols.values()], lines, devices: copies.flatMap(({ devices }) => devices) }
}

/** Median and worst of many presses, in ms. */
function measure(work: () => void) {
  const times = Array.from({ length: 200 }, () => {
    const started = performance.now()
    work()
    return performance.now() - started
  })
  times.splice(0, 100)
  times.sort((a, b) => a - b)
  return { median: times[50]!.toFixed(2), worst: times.at(-1)!.toFixed(2) }
}

export default function bench() {
  const sheet = new TestSheet(largeScene())
  const { deviceRegistry, symbols } = sheet
  const breakers = deviceRegistry.getAll().filter(({ deviceType }) => deviceType === 'circuit_breaker')
  for (const { deviceId } of breakers) deviceRegistry.setManualState(deviceId, true)
  const button = '0 switch:SB2'
  const press = () => deviceRegistry.setManualState(button, !deviceRegistry.getState(button)!.manualState)
  const solve = () => simulateSchema(sheetInput(sheet), { initialLoadResults: sheetLoadResults(sheet) })
  const size = `${symbols.size} symbols, ${[...sheet.lineManager.getAll()].length} wires`
  return [
    {
      what: `solve after a press, ${size}`,
      ...measure(() => {
        press()
        applyRendererPatch(sheet, solve())
      }),
    },
    {
      what: 'cut a press into steps',
      ...measure(() => {
        const baseline = sheet.export()
        press()
        buildSchemaDebugFrames(baseline, sheet.export(), { initialLoadResults: sheetLoadResults(sheet) })
      }),
    },
  ]
}
