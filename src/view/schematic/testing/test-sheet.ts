/*
 * Runs the circuit of a saved scene without drawing it. The constructor builds devices, pins and
 * symbols from the scene and runs once, so results can be read at once. Each operation changes a
 * device model or a symbol, runs the circuit again and tells whether it settled; the readers only
 * look up what the last run left on symbols and pins.
 */
import type { SymbolType } from '#catalogue/symbols/index.ts'
import { runLiveCircuit } from '#view/schematic/circuit/live-circuit.ts'
import type { LoadResult } from '#view/schematic/circuit/load-result.ts'
import { applyRendererPatch } from '#view/schematic/circuit/patch.ts'
import { type LiveSheet, type LiveSymbol, sheetInput, sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { simulateSchema } from '#view/schematic/circuit/simulate.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import type { SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'

/** Which of the two evaluators runs the circuit. */
export type Evaluator = 'solver' | 'sheet'

/** A sheet without its drawing, worked by the tags and names of its symbols. */
export class TestSheet implements LiveSheet {
  readonly symbols = new Map<string, LiveSymbol & SymbolJson>()
  readonly pinManager = new PinManager()
  readonly deviceRegistry = new DeviceRegistry()
  readonly lineManager
  readonly evaluator: Evaluator
  private readonly scene: SceneJson

  constructor(scene: SceneJson, evaluator: Evaluator = 'solver') {
    this.scene = scene
    this.evaluator = evaluator
    this.deviceRegistry.import(scene.devices)
    for (const symbol of scene.symbols) {
      const pinList = symbol.pinIds.map((id, pinIndex) =>
        this.pinManager.createPin({ id, symbolId: symbol.id, pinIndex, originPower: symbol.originPower }),
      )
      // A copy, so that turning a switch later leaves the scene's own record as it was.
      this.symbols.set(symbol.id, { ...symbol, pinList, loadResult: null })
    }
    // Needs the pins of all symbols, since a line may join any two of them.
    for (const { id, startPinId, endPinId } of scene.lines)
      for (const pinId of [startPinId, endPinId]) this.pinManager.get(pinId)!.addLine(id)
    this.lineManager = { getAll: () => scene.lines }
    this.run()
  }

  /** Whether the circuit settled. */
  run(): boolean {
    if (this.evaluator === 'sheet') return runLiveCircuit(this).stable
    // The load results of the last run go in as the starting point, so a circuit that holds itself
    // carries on from where it was.
    const result = simulateSchema(sheetInput(this), { initialLoadResults: sheetLoadResults(this) })
    applyRendererPatch(this, result)
    return result.stable
  }

  /** Moves whatever carries the tag; every switch is open on its way. */
  set(tag: string, manualState: boolean) {
    for (const { deviceId } of this.deviceRegistry.findByTagName(tag)) {
      const model = this.deviceRegistry.getController(deviceId)!
      model.setTransitionState('middle')
      // With the contacts open in between, whatever is held only through them can drop out before
      // the new position counts. Devices that share a tag move one after the other.
      this.run()
      model.setManualState(manualState)
    }
    return this.run()
  }

  press = (tag: string) => this.set(tag, true)
  release = (tag: string) => this.set(tag, false)
  tap(tag: string) {
    this.press(tag)
    // Tells whether the circuit settled after the release; the answer of the press is dropped.
    return this.release(tag)
  }

  /** Turns a switch that keeps a position of its own. */
  turn(name: string, switchState: string) {
    this.symbols.get(name)!.switchState = switchState
    return this.run()
  }

  trip(tag: string, tripped = true) {
    // Other kinds of device under the same tag stay as they are.
    for (const { deviceId } of this.deviceRegistry.findByTagName(tag, ['overload']))
      this.deviceRegistry.getController(deviceId)!.setTripped(tripped)
    return this.run()
  }

  /** The countdown of a timer has ended. */
  elapse(tag: string) {
    for (const { deviceId, deviceType } of this.deviceRegistry.findByTagName(tag))
      this.deviceRegistry.setTimerAction(deviceId, deviceType === 'timer')
    return this.run()
  }

  load = (name: string): LoadResult => this.symbols.get(name)!.loadResult!
  isOn(name: string): boolean {
    const { energized, lit, motorState } = this.load(name)
    // The first value that is there decides: `energized` false gives false even if `lit` were
    // true.
    return energized ?? lit ?? motorState?.running ?? false
  }
  motor = (name: string) => this.load(name).motorState!.text
  powers = (pinId: string) => this.pinManager.get(pinId)!.powers.join(' ')
  ofType = (type: SymbolType) => [...this.symbols.values()].filter(({ symbolType }) => symbolType === type)

  /** The scene as it would be saved now. */
  export(): SceneJson {
    // Devices and symbols come after the spread to replace those first loaded; pins and load
    // results are left out, as a run makes them anew.
    return {
      ...this.scene,
      devices: this.deviceRegistry.export(),
      symbols: Array.from(this.symbols.values(), ({ pinList: _, loadResult: __, ...symbol }) => symbol),
    }
  }
}
