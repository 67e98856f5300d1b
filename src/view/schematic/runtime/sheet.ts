import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LoadResults } from '#view/schematic/circuit/load-result.ts'
import { applyLoadResult } from '#view/schematic/circuit/sheet.ts'
import { createDeviceModel } from '#view/schematic/model/device-model.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { createDefaultDeviceState } from '#view/schematic/model/device-state.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import { type DeviceRecord, SCENE_NAME, SCENE_VERSION, type SceneJson } from '#view/schematic/model/scene-json.ts'
import { livePosition } from '#view/schematic/model/switch-config.ts'
import { createSchemaSymbol, type SchemaSymbol, serializeSymbol } from '#view/schematic/symbols/symbol.ts'
import { SchemaLineManager } from '#view/schematic/wires/line-manager.ts'
import { isSameSymbol } from './records.ts'

/** A schematic as it lives, without its drawing: symbols with their terminals, the devices behind them, and lines. */
export class Sheet {
  /** In the order in which they were placed. */
  readonly symbols = new Map<string, SchemaSymbol>()
  readonly pinManager = new PinManager()
  readonly deviceRegistry = new DeviceRegistry()
  readonly lineManager = new SchemaLineManager(this)

  export({ withState = true } = {}): SceneJson {
    const devices = this.deviceRegistry.export()
    if (!withState) for (const device of devices) device.state = createDefaultDeviceState()
    const symbols = Array.from(this.symbols.values(), serializeSymbol)
    return { name: SCENE_NAME, version: SCENE_VERSION, devices, symbols, lines: this.lineManager.serialize() }
  }

  /** The symbols of a device, in the order in which one reads the sheet. */
  membersOf(deviceId: string | undefined): SchemaSymbol[] {
    const members = this.deviceRegistry.get(deviceId)?.members ?? []
    return members.map((id) => this.symbols.get(id)!).sort((a, b) => a.y - b.y || a.x - b.x)
  }

  clear() {
    this.lineManager.clear()
    this.symbols.clear()
    this.pinManager.reset()
    this.deviceRegistry.reset()
  }

  /** Becomes another scene. A load that stood on the sheet already starts from what it was, so that nothing drops out. */
  load(scene: SceneJson, results: LoadResults) {
    const before = this.export()
    try {
      this.clear()
      this.restore(scene)
    } catch (error) {
      this.restore(before)
      throw error
    }
    for (const [id, result] of results) {
      const symbol = this.symbols.get(id)
      if (symbol) applyLoadResult(symbol, result)
    }
  }

  /**
   * Becomes the scene. What stands on the sheet already keeps its present state: its devices, the positions of its
   * switches, and what the last run made of its loads.
   */
  restore({ devices, symbols, lines }: SceneJson) {
    const models = devices.map((record) => this.standingDevice(record) ?? createDeviceModel(record))
    this.deviceRegistry.reset()
    for (const model of models) this.deviceRegistry.registerController(model)

    const before = new Map(this.symbols)
    this.symbols.clear()
    this.pinManager.reset()
    for (const record of symbols) {
      const standing = before.get(record.id)
      if (standing && isSameSymbol(serializeSymbol(standing), record)) {
        for (const pin of standing.pinList) this.pinManager.adopt(pin)
        this.symbols.set(standing.id, standing)
        continue
      }
      const symbol = createSchemaSymbol({ ...record, ...(standing && livePosition(standing)) }, this.pinManager)
      this.symbols.set(symbol.id, symbol)
      if (standing?.loadResult && standing.symbolType === symbol.symbolType)
        applyLoadResult(symbol, standing.loadResult)
    }

    for (const { deviceId } of devices) this.restOutOfReach(deviceId)

    const { lineManager } = this
    const ways = new Map(Array.from(lineManager.getAll(), ({ id, found }) => [id, found]))
    lineManager.clear()
    for (const { lines } of this.pinManager.getAll()) lines.length = 0
    for (const record of lines) {
      const line = lineManager.addLine(record)
      if (line) lineManager.letWait(line, ways.get(line.id))
    }
  }

  /** A device that no hand reaches any more comes to rest, and a timer whose coil is gone: nobody could reset them. */
  restOutOfReach(deviceId: string | undefined) {
    const model = this.deviceRegistry.getController(deviceId)
    if (!model) return
    const members = model.members.map((id) => SYMBOLS[this.symbols.get(id)!.symbolType])
    if (members.every(({ role }) => role !== 'coil')) model.setTimerAction(false)
    if (members.some((member) => 'hand' in member)) return
    model.setManualState(false)
    model.setTripped(false)
  }

  private standingDevice({ deviceId, deviceType, tagName, members }: DeviceRecord) {
    const model = this.deviceRegistry.getController(deviceId)
    if (model?.deviceType !== deviceType) return undefined
    model.device.members = [...members]
    model.syncIdentity(tagName)
    return model
  }
}
