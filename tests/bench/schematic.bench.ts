/*
 * Times the schematic view's heavy work on a large sheet and returns one row for each job, with
 * its median and worst time in milliseconds. Solving after a press and cutting a press into steps
 * share one sheet and toggle the same button on it, so each run starts from the state that the
 * last one left. Routing reads its wires from that sheet, while the two checks have sheets of
 * their own.
 */
import { runCheckEngine } from '#view/schematic/check/engine.ts'
import { applyRendererPatch } from '#view/schematic/circuit/patch.ts'
import { sheetInput, sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { simulateSchema } from '#view/schematic/circuit/simulate.ts'
import { buildSchemaDebugFrames } from '#view/schematic/circuit/steps/index.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { SchemaLineManager } from '#view/schematic/wires/line-manager.ts'
import { largeSchematic } from '../fixtures/large-schematic.ts'

/** Median and worst of many presses, in ms. */
function measure(work: () => void) {
  const times = Array.from({ length: 200 }, () => {
    const started = performance.now()
    work()
    return performance.now() - started
  })
  // The first 100 runs only warm up the engine and are dropped, which leaves 100 to judge by.
  times.splice(0, 100)
  times.sort((a, b) => a - b)
  return { median: times[50]!.toFixed(2), worst: times.at(-1)!.toFixed(2) }
}

export default function bench() {
  const sheet = new TestSheet(largeSchematic())
  const { deviceRegistry, symbols } = sheet
  const breakers = deviceRegistry.getAll().filter(({ deviceType }) => deviceType === 'circuit_breaker')
  for (const { deviceId } of breakers) deviceRegistry.setManualState(deviceId, true)
  const button = '0 switch:SB2'
  // Flips the button's present state, so that every run has a real change to solve and none
  // repeats the last input.
  const press = () => deviceRegistry.setManualState(button, !deviceRegistry.getState(button)!.manualState)
  const solve = () => simulateSchema(sheetInput(sheet), { initialLoadResults: sheetLoadResults(sheet) })
  const size = `${symbols.size} symbols, ${[...sheet.lineManager.getAll()].length} wires`
  const route = () => {
    const lines = new SchemaLineManager(sheet)
    for (const line of sheet.lineManager.getAll()) lines.addLine(line)
    // The clock starts once the new manager holds its wires, so filling it isn't counted.
    const started = performance.now()
    lines.serialize()
    return performance.now() - started
  }
  const routed = Array.from({ length: 9 }, route).sort((a, b) => a - b)
  const checked = new TestSheet(largeSchematic(6))
  const large = new TestSheet(largeSchematic(26))
  return [
    { what: `route all wires, ${size}`, median: routed[4]!.toFixed(0), worst: routed.at(-1)!.toFixed(0) },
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
        // Taken before the press, since afterwards both exports would show the button in the same
        // state.
        const baseline = sheet.export()
        press()
        buildSchemaDebugFrames(baseline, sheet.export(), { initialLoadResults: sheetLoadResults(sheet) })
      }),
    },
    {
      what: `check ${checked.symbols.size} symbols, every two of 12 start buttons pressed together`,
      ...measure(() => runCheckEngine(checked)),
    },
    { what: `check ${large.symbols.size} symbols`, ...measure(() => runCheckEngine(large)) },
  ]
}
