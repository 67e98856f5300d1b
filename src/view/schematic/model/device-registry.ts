/*
 * Finds devices by id and by binding key: one map leads from the id to the model, the other from
 * the key to the id, so a search by tag takes two steps. Both maps must change together, which
 * `registerController` and `unregisterController` do. Lookups hand out the live record of the
 * model, while `export` gives copies.
 */
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { shortId } from '#view/frame/ids.ts'
import { createDeviceModel, type SchemaDeviceModel } from './device-model.ts'
import { createDefaultDeviceState, type DeviceState } from './device-state.ts'
import type { DeviceRecord } from './scene-json.ts'
import { bindingKeyOf, DEVICE_TYPES, normalizeTag } from './tags.ts'

/** The devices of a sheet. One lives as long as a symbol is bound to it. */
export class DeviceRegistry {
  readonly controllerMap = new Map<string, SchemaDeviceModel>()
  readonly bindingKeyMap = new Map<string, string>()

  registerController(model: SchemaDeviceModel) {
    this.controllerMap.set(model.deviceId, model)
    this.bindingKeyMap.set(model.bindingKey, model.deviceId)
  }

  /**
   * Deletes by the present id and key, so the tag must be the one it was registered with.
   */
  unregisterController(model: SchemaDeviceModel) {
    this.controllerMap.delete(model.deviceId)
    this.bindingKeyMap.delete(model.bindingKey)
  }

  reset() {
    this.controllerMap.clear()
    this.bindingKeyMap.clear()
  }

  import(records: readonly DeviceRecord[]) {
    // A record of an unsupported type throws in the loop; the old devices are gone by then and the
    // records before it stay registered.
    this.reset()
    for (const record of records) this.registerController(createDeviceModel(record))
  }

  /** Brings a device back that left with its last symbol. */
  restoreDevice(record: DeviceRecord): DeviceRecord | undefined {
    if (!record.deviceId) return undefined
    // A device that is still there is kept as it is and the given record is ignored.
    if (!this.controllerMap.has(record.deviceId)) this.registerController(createDeviceModel(record))
    return this.get(record.deviceId)
  }

  export = (): DeviceRecord[] => this.getAllControllers().map((model) => model.export())
  getAllControllers = (): SchemaDeviceModel[] => [...this.controllerMap.values()]
  getAll = (): DeviceRecord[] => this.getAllControllers().map(({ device }) => device)

  getController = (deviceId: string | undefined) => (deviceId ? this.controllerMap.get(deviceId) : undefined)
  get = (deviceId: string | undefined): DeviceRecord | undefined => this.getController(deviceId)?.device
  getState = (deviceId: string | undefined): Readonly<DeviceState> | undefined => this.getController(deviceId)?.state

  findByBindingKey = (key: string) => this.get(this.bindingKeyMap.get(key))
  findByTag = (deviceType: DeviceType, tag: string) => this.findByBindingKey(bindingKeyOf(deviceType, tag))
  findByTagName(tag: string, deviceTypes?: readonly DeviceType[]): DeviceRecord[] {
    const tagName = normalizeTag(tag)
    // Without `deviceTypes` any type fits; an empty list fits none.
    return this.getAll().filter(
      (device) => device.tagName === tagName && (deviceTypes?.includes(device.deviceType) ?? true),
    )
  }

  /** The first number that no device has, of whatever kind: tags of devices that left are given again. */
  getRecommendedTag(deviceType: DeviceType, prefix = DEVICE_TYPES[deviceType].prefix, avoided: string[] = []): string {
    const taken = new Set([...this.getAll().map(({ tagName }) => tagName), ...avoided])
    // With KM1 and KM3 taken and KM2 in `avoided`, a contactor gets KM4. Entries of `avoided` are
    // compared as written, so they must be normalized tags.
    let number = 1
    while (taken.has(`${prefix}${number}`)) number++
    return `${prefix}${number}`
  }

  createDevice(deviceType: DeviceType, tag?: string): DeviceRecord {
    const tagName = normalizeTag(tag || this.getRecommendedTag(deviceType))
    const bindingKey = bindingKeyOf(deviceType, tagName)
    // The key holds the type as well, so a relay may bear the same tag as a contactor.
    if (this.bindingKeyMap.has(bindingKey)) throw new Error(`编号 ${tagName} 已存在`)
    const model = createDeviceModel({
      deviceId: shortId(),
      deviceType,
      tagName,
      bindingKey,
      displayTag: tagName,
      state: createDefaultDeviceState(),
      members: [],
    })
    this.registerController(model)
    return model.device
  }

  resolveDevice(deviceType: DeviceType, tag: string): { device: DeviceRecord; created: boolean } {
    const device = this.findByTag(deviceType, tag)
    return device ? { device, created: false } : { device: this.createDevice(deviceType, tag), created: true }
  }

  bindSymbol(deviceId: string | undefined, symbolId: string) {
    this.getController(deviceId)?.bindSymbol(symbolId)
  }

  unbindSymbol(deviceId: string | undefined, symbolId: string) {
    const model = this.getController(deviceId)
    // An unknown device gives undefined, not 0, and nothing happens. A device without members goes
    // even if this symbol was not bound to it.
    if (model?.unbindSymbol(symbolId) === 0) this.unregisterController(model)
  }

  /**
   * False also for a device that isn't registered.
   */
  setManualState = (deviceId: string | undefined, manualState: boolean) =>
    this.getController(deviceId)?.setManualState(manualState) ?? false
  setTimerAction = (deviceId: string | undefined, delayedEnergized: boolean) =>
    this.getController(deviceId)?.setTimerAction(delayedEnergized) ?? false
}
