import type { LoadResult } from '#view/schematic/circuit/load-result.ts'
import {
  type Pass,
  type SolverOptions,
  type SolverResult,
  simulateSchema,
  toSimulationInput,
} from '#view/schematic/circuit/simulate.ts'
import { isTimer } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord, SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { describeDeviceStepping } from './describe.ts'

/** A settled circuit, with how it got there. */
export interface Solved {
  result: SolverResult
  devices: ReadonlyMap<string, DeviceRecord>
  passes: Pass[]
}

export function solve(scene: SceneJson, options: SolverOptions): Solved {
  const passes: Solved['passes'] = []
  let result = simulateSchema(toSimulationInput(scene), { ...options, onPass: (pass) => passes.push(pass) })
  // The clock moved a timer whose coil fell with it: its contacts fall back, and the circuit answers to that.
  if (
    result.devices.some(
      ({ deviceType, state }) => deviceType === 'timer' && isDelayed({ state }) && !state.coilEnergized,
    )
  )
    result = simulateSchema(result, { initialLoadResults: result.loadResults })
  return { result, passes, devices: byId(result.devices) }
}

const byId = (devices: readonly DeviceRecord[]) => new Map(devices.map((device) => [device.deviceId, device]))

/** The pass in which something first reached its final state; infinite if none shows it. */
export function settledAt({ passes }: Solved, isFinal: (pass: Pass, number: number) => boolean): number {
  const pass = passes.findIndex(isFinal)
  return pass < 0 ? Number.POSITIVE_INFINITY : pass
}

/** Finds symbols and devices of one scene. */
export class SceneIndex {
  readonly scene: SceneJson
  readonly symbols: ReadonlyMap<string, SymbolJson>
  readonly devices: ReadonlyMap<string, DeviceRecord>
  private readonly members = new Map<string, SymbolJson[]>()

  constructor(scene: SceneJson) {
    this.scene = scene
    this.symbols = new Map(scene.symbols.map((symbol) => [symbol.id, symbol]))
    this.devices = byId(scene.devices)
    for (const symbol of scene.symbols)
      if (symbol.deviceId) this.members.set(symbol.deviceId, [...(this.members.get(symbol.deviceId) ?? []), symbol])
  }

  symbolsOf = (deviceId: string): readonly SymbolJson[] => this.members.get(deviceId) ?? []
  steppingOf = (device: DeviceRecord) => describeDeviceStepping(device, this.symbolsOf(device.deviceId))
}

export const isDelayed = (device: Pick<DeviceRecord, 'state'> | undefined) =>
  device?.state.delayedEnergized ?? device?.state.derivedContacts?.timeDelayNoClosed ?? false

/** The timers whose delayed contacts the clock moved between two scenes. */
export const timerActions = (from: SceneIndex, to: SceneIndex): Map<string, boolean> =>
  new Map(
    to.scene.devices.flatMap((device): [string, boolean][] =>
      isTimer(device.deviceType) && isDelayed(device) !== isDelayed(from.devices.get(device.deviceId))
        ? [[device.deviceId, isDelayed(device)]]
        : [],
    ),
  )

/** Only the clock closes an on-delay contact and opens an off-delay one; the other way the coil moves them. */
export const isClockEdge = ({ deviceType }: DeviceRecord, before: boolean, after: boolean) =>
  before !== after && deviceType === (after ? 'timer' : 'off_delay_timer')

export const loadOf = ({ result }: Solved, symbolId: string): LoadResult | undefined => result.loadResults.get(symbolId)
