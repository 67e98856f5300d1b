import { type Dirty, endPhases, markSymbol, propagatePower } from '#view/schematic/circuit/live-circuit.ts'
import type { LoadResults } from '#view/schematic/circuit/load-result.ts'
import { applyRendererPatch, type RendererPatch } from '#view/schematic/circuit/patch.ts'
import { type LiveSheet, sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { isTimer } from '#view/schematic/model/device-state.ts'
import type { SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { livePosition } from '#view/schematic/model/switch-config.ts'
import { buildSchemaDebugFrames, canBuildSteps, type StepFrame } from './index.ts'

/** What the player needs of the editor around the sheet. */
export interface StepStage {
  readonly sheet: LiveSheet
  /** With the states of the devices. */
  exportScene(): SceneJson
  /** The device of the push button under the finger. */
  heldDeviceId(): string | undefined
  /** The last step let the held button go, or it is to be let go now. */
  endHold(isReleased: boolean): void
  setClockPaused(isPaused: boolean): void
  /** A sequence with something to see begins: selections only hide it. */
  clearSelection(): void
  show(dirty: Dirty, highlighted: readonly string[], isStable: boolean): void
  onStatus(status: StepStatus): void
}

export interface StepStatus {
  enabled: boolean
  frameIndex: number
  frameCount: number
  hasFrames: boolean
  canStep: boolean
  canStepBack: boolean
  hasRuntimeTimers: boolean
  title: string
  detail: string
  clockPolicy: StepFrame['clockPolicy']
  frames: Omit<StepFrame, 'patch' | 'reversePatch' | 'affectedDeviceIds'>[]
}

/** Shows each change of the circuit one step at a time, as far as the user asks for. */
export class StepPlayer {
  private readonly stage: StepStage
  private enabled = false
  private frames: StepFrame[] = []
  /** The frame that shows; -1 before the first. */
  private index = -1
  /** The circuit when it last stood still: the next change is cut into steps from here. */
  private baseline: { scene: SceneJson; loadResults: LoadResults } | undefined
  /** Switches without a device are in no patch: they stand as before the first step, or as the hand has left them. */
  private switches: Record<'before' | 'after', readonly SymbolJson[]> = { before: [], after: [] }
  private releasesHeld = false
  private isApplying = false

  constructor(stage: StepStage) {
    this.stage = stage
  }

  /** Whether changes are shown in steps. A sheet that holds what no step can show goes on as always. */
  get isStepping() {
    return this.enabled && canBuildSteps(this.stage.sheet.symbols.values())
  }

  /** While steps are left, nothing new may be pressed. */
  get isPending() {
    return this.enabled && this.index < this.frames.length - 1
  }

  /** Says whether it changed anything. The circuit has to run when stepping ends. */
  setEnabled(enabled: boolean): boolean {
    if (enabled === this.enabled) return false
    this.enabled = enabled
    this.frames = []
    this.index = -1
    this.releasesHeld = false
    this.baseline = enabled ? this.settledCircuit() : undefined
    this.stage.setClockPaused(this.isStepping)
    if (!enabled) endPhases(this.stage.sheet)
    this.stage.show(nothing(), [], false)
    this.stage.onStatus(this.status)
    return true
  }

  /** Takes over a run of the circuit; declines what has to run as always. */
  run(): boolean {
    const { stage } = this
    if (!this.enabled || this.isApplying) return false
    endPhases(stage.sheet)
    const scene = stage.exportScene()
    if (scene.devices.some(({ state }) => state.transitionState === 'middle')) return false
    if (!canBuildSteps(scene.symbols)) {
      this.baseline = undefined
      return false
    }
    const baseline = this.baseline ?? { scene, loadResults: sheetLoadResults(stage.sheet) }
    const held = stage.heldDeviceId()
    this.releasesHeld = held !== undefined
    this.frames = buildSchemaDebugFrames(baseline.scene, scene, {
      initialLoadResults: baseline.loadResults,
      autoReleaseDeviceIds: held === undefined ? [] : [held],
    })
    this.index = -1
    this.switches = { before: baseline.scene.symbols, after: scene.symbols }
    if (this.frames.length > 1) stage.clearSelection()
    this.apply(0)
    return true
  }

  next() {
    if (this.frames.length > 0) this.apply(Math.min(this.index + 1, this.frames.length - 1))
    else if (this.enabled) this.baseline = this.settledCircuit()
  }

  back() {
    const frame = this.frames[this.index]
    if (!frame) return
    const switches = this.index === 0 ? this.switches.before : []
    this.change(frame.reversePatch, true, this.frames[this.index - 1]?.affectedSymbolIds ?? [], false, switches)
    this.index--
    this.stage.onStatus(this.status)
  }

  /** Goes straight to the settled state. */
  complete() {
    if (this.isPending) this.apply(this.frames.length - 1)
  }

  get status(): StepStatus {
    const { enabled, frames, index } = this
    const frame = frames[index]
    return {
      enabled,
      frameIndex: index,
      frameCount: frames.length,
      hasFrames: frames.length > 0,
      canStep: this.isPending,
      canStepBack: enabled && index >= 0,
      hasRuntimeTimers: this.stage.sheet.deviceRegistry.getAll().some(({ deviceType }) => isTimer(deviceType)),
      title: frame?.title ?? '',
      detail: frame?.detail ?? '',
      clockPolicy: frame?.clockPolicy ?? (this.isStepping ? 'paused' : 'running'),
      frames: frames.map(({ patch: _, reversePatch: __, affectedDeviceIds: ___, ...shown }) => shown),
    }
  }

  private apply(index: number) {
    const frame = this.frames[index]!
    const isStable = frame.kind === 'stable'
    const switches = this.index < 0 ? this.switches.after : []
    this.change(frame.patch, frame.clockPolicy === 'paused', frame.affectedSymbolIds, isStable, switches)
    this.index = index
    const isHeld = isStable && this.stage.heldDeviceId() !== undefined
    if (isStable) this.baseline = this.settledCircuit()
    this.stage.onStatus(this.status)
    // Letting go changes the circuit again, which makes a sequence of its own.
    if (isHeld) this.stage.endHold(this.releasesHeld)
  }

  private change(
    patch: RendererPatch,
    isPaused: boolean,
    highlighted: readonly string[],
    isStable: boolean,
    switches: readonly SymbolJson[],
  ) {
    const { stage } = this
    this.isApplying = true
    try {
      const dirty = endPhases(stage.sheet)
      this.turnSwitches(switches, dirty)
      for (const { symbolIds, lineIds } of [applyRendererPatch(stage.sheet, patch), propagatePower(stage.sheet)]) {
        for (const id of symbolIds) dirty.symbolIds.add(id)
        for (const id of lineIds) dirty.lineIds.add(id)
      }
      // Last: a timer that may go on looks at its coil.
      stage.setClockPaused(isPaused)
      stage.show(dirty, highlighted, isStable)
    } finally {
      this.isApplying = false
    }
  }

  private turnSwitches(switches: readonly SymbolJson[], dirty: Dirty) {
    for (const record of switches) {
      const symbol = this.stage.sheet.symbols.get(record.id)
      const wanted = livePosition(record)
      if (!symbol || JSON.stringify(livePosition(symbol)) === JSON.stringify(wanted)) continue
      Object.assign(symbol, wanted)
      markSymbol(symbol, dirty)
    }
  }

  private settledCircuit = () => ({
    scene: this.stage.exportScene(),
    loadResults: sheetLoadResults(this.stage.sheet),
  })
}

const nothing = (): Dirty => ({ symbolIds: new Set(), lineIds: new Set() })
