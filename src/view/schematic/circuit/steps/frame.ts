import type { RendererPatch } from '#view/schematic/circuit/patch.ts'

/** One step of a change: what happens, and how the sheet gets there and back. */
export interface StepFrame {
  /** Unique within a sequence. */
  id: string
  index: number
  title: string
  detail: string
  /** A second line: why nothing more has happened. */
  note?: string
  kind: 'input_action' | 'device_phase' | 'load_result' | 'parallel' | 'stable'
  /** Timers count only while the settled state shows. */
  clockPolicy: 'paused' | 'running'
  affectedSymbolIds: string[]
  affectedDeviceIds: string[]
  /** What a parallel step joins. */
  parallelActions?: Pick<StepFrame, 'title' | 'detail' | 'kind' | 'affectedSymbolIds' | 'affectedDeviceIds'>[]
  patch: RendererPatch
  reversePatch: RendererPatch
}

/** A step that has no place in the list yet. */
export type Step = Omit<StepFrame, 'index' | 'clockPolicy' | 'reversePatch'>

export const emptyPatch = (): RendererPatch => ({
  pins: [],
  loadResults: new Map(),
  devices: [],
  powerConflicts: [],
})

/** Later patches win; what several name keeps the place where the first one named it. */
export const mergePatches = (patches: readonly RendererPatch[]): RendererPatch => ({
  pins: byKey(patches.flatMap(({ pins }) => pins.map((pin) => [pin.id, pin] as const))),
  loadResults: new Map(patches.flatMap(({ loadResults }) => [...loadResults])),
  devices: byKey(patches.flatMap(({ devices }) => devices.map((device) => [device.deviceId, device] as const))),
  powerConflicts: byKey(patches.flatMap(({ powerConflicts }) => powerConflicts.map((at) => [at.pinId, at] as const))),
})

const byKey = <Item>(entries: (readonly [string, Item])[]): Item[] => [...new Map(entries).values()]

/** Steps that happen at the same moment become one. */
export function joinSteps(steps: readonly Step[], index: number): Step {
  if (steps.length === 1) return steps[0]!
  return {
    id: `parallel:${index}:${steps.map(({ id }) => id).join('|')}`,
    title: '同时动作',
    detail: steps.map(({ detail }) => detail).join('、'),
    kind: 'parallel',
    affectedSymbolIds: [...new Set(steps.flatMap((step) => step.affectedSymbolIds))],
    affectedDeviceIds: [...new Set(steps.flatMap((step) => step.affectedDeviceIds))],
    parallelActions: steps.map(({ title, detail, kind, affectedSymbolIds, affectedDeviceIds }) => ({
      title,
      detail,
      kind,
      affectedSymbolIds,
      affectedDeviceIds,
    })),
    patch: mergePatches(steps.map(({ patch }) => patch)),
  }
}

/** Numbers the steps and gives each the way back: to what the start and the steps before it had set. */
export function toFrames(steps: readonly Step[], start: RendererPatch): StepFrame[] {
  let state = start
  return steps.map((step, index) => {
    const { patch } = step
    const pins = new Set(patch.pins.map(({ id }) => id))
    const devices = new Set(patch.devices.map(({ deviceId }) => deviceId))
    const reversePatch: RendererPatch = {
      pins: state.pins.filter(({ id }) => pins.has(id)),
      loadResults: new Map([...state.loadResults].filter(([id]) => patch.loadResults.has(id))),
      devices: state.devices.filter(({ deviceId }) => devices.has(deviceId)),
      powerConflicts: state.powerConflicts,
    }
    const untouched = state.powerConflicts.filter(({ pinId }) => !pins.has(pinId))
    state = { ...mergePatches([state, patch]), powerConflicts: [...untouched, ...patch.powerConflicts] }
    return { ...step, index, clockPolicy: step.kind === 'stable' ? 'running' : 'paused', reversePatch }
  })
}
