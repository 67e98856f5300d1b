import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { LoadResults } from '#view/schematic/circuit/load-result.ts'
import { unsupportedSymbolTypes } from '#view/schematic/circuit/shadow.ts'
import { UNSETTLED } from '#view/schematic/circuit/simulate.ts'
import { isBreaker } from '#view/schematic/model/device-state.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { describeBlocker } from './blocked.ts'
import { withState } from './device-steps.ts'
import { type Step, type StepFrame, toFrames } from './frame.ts'
import { SceneIndex, type Solved, solve } from './solve.ts'
import { stepThrough } from './transition.ts'

export type { StepFrame } from './frame.ts'

export interface StepOptions {
  /** What the loads showed in the baseline. */
  initialLoadResults: LoadResults
  /** Held buttons, which are let go at the end of the sequence. */
  autoReleaseDeviceIds?: readonly string[]
}

/** Whether a change on a sheet of these symbols can be cut into steps; if not, the circuit has to run as always. */
export const canBuildSteps = (symbols: Iterable<{ symbolType: SymbolType }>) =>
  unsupportedSymbolTypes(symbols).every((type) => type === 'switch')

/** Cuts the change between two scenes, both with the states of their devices, into steps. The last one is the settled state. */
export function buildSchemaDebugFrames(
  baseline: SceneJson,
  current: SceneJson,
  { initialLoadResults, autoReleaseDeviceIds = [] }: StepOptions,
): StepFrame[] {
  const steps: Step[] = []
  const start = solve(baseline, { initialLoadResults })
  let final = stepThrough(steps, baseline, start, current)
  const solved = withSolvedStates(current, final)
  const index = new SceneIndex(current)
  // Nobody expects a coil to pull in when a breaker is closed.
  const isButton = (id: string) => !isBreaker(index.devices.get(id)!.deviceType)
  const isBlocked =
    steps.every(({ kind }) => kind === 'input_action') &&
    steps.some(({ affectedDeviceIds }) => affectedDeviceIds.some(isButton))
  const blocker = isBlocked ? describeBlocker(start, final, index) : undefined
  const released = releaseInputs(solved, autoReleaseDeviceIds)
  const pressed = final
  if (released) final = stepThrough(steps, solved, final, released)
  const note = pressed.result.stable && final.result.stable ? blocker : UNSETTLED
  steps.push({
    id: `stable:${steps.length}`,
    title: '完成',
    detail: steps.length > 0 ? '动作演示完成' : '当前回路暂无动作',
    ...(note && { note }),
    kind: 'stable',
    affectedSymbolIds: [],
    affectedDeviceIds: [],
    patch: final.result,
  })
  return toFrames(steps, start.result)
}

const withSolvedStates = (scene: SceneJson, { devices }: Solved): SceneJson => ({
  ...scene,
  devices: scene.devices.map((device) => devices.get(device.deviceId) ?? device),
})

/** The scene with these devices at rest; none when they are already. */
function releaseInputs(scene: SceneJson, deviceIds: readonly string[]): SceneJson | undefined {
  const isHeld = ({ deviceId, state }: SceneJson['devices'][number]) =>
    deviceIds.includes(deviceId) && (state.manualState || state.transitionState)
  if (!scene.devices.some(isHeld)) return undefined
  return {
    ...scene,
    devices: scene.devices.map((device) =>
      isHeld(device) ? withState(device, { manualState: false, transitionState: null }) : device,
    ),
  }
}
