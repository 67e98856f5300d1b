import type { Clock } from '#view/wiring/clock.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { loadScene } from './load-scene.ts'
import { readScene } from './read-scene.ts'
import { type RestoreMode, restoreScene } from './restore-scene.ts'
import type { SceneJson } from './scene-json.ts'
import { carryLiveData, stepKey } from './step-key.ts'
import { writeScene } from './write-scene.ts'

interface Frame {
  text: string
  key: string
}

export interface RestoreResult {
  ok: boolean
  mode: RestoreMode
  reason?: 'incremental-plan-not-matched' | 'restore-threw'
  durationMs: number
}

/** So many steps back; the frame shown now comes on top. */
const MAX_STEPS = 20

/** Undo and redo by whole scenes. */
export class SceneHistory {
  private readonly panel: Panel
  private readonly clock: Clock
  private frames: Frame[] = []
  private current = -1
  lastRestoreResult: RestoreResult | null = null

  constructor(panel: Panel) {
    this.panel = panel
    this.clock = panel.clock
  }

  get canUndo() {
    return this.current > 0
  }

  get canRedo() {
    return this.current + 1 < this.frames.length
  }

  /** Starts over with the panel as it is. */
  reset() {
    this.frames = [this.frame()]
    this.current = 0
    this.lastRestoreResult = null
  }

  /** Records the panel as it is: a new step, or a better picture of the present one. */
  change() {
    const frame = this.frame()
    const shown = this.frames[this.current]
    if (shown?.text === frame.text) return
    if (shown?.key === frame.key) {
      this.frames[this.current] = frame
      return
    }
    this.frames = [...this.frames.slice(0, this.current + 1), frame].slice(-MAX_STEPS - 1)
    this.current = this.frames.length - 1
  }

  undo(): Promise<boolean> {
    return this.restore(this.current - 1)
  }

  redo(): Promise<boolean> {
    return this.restore(this.current + 1)
  }

  private async restore(index: number): Promise<boolean> {
    this.lastRestoreResult = null
    const wanted = this.frames[index]
    if (!wanted) return false
    const started = this.clock.now()
    const live = writeScene(this.panel)
    try {
      const target = carryLiveData(live, JSON.parse(wanted.text) as SceneJson)
      const mode = await restoreScene(this.panel, readScene(JSON.stringify(target)))
      this.current = index
      this.frames[index] = this.frame()
      this.lastRestoreResult = { ok: true, mode, durationMs: this.since(started) }
      if (mode === 'full') this.lastRestoreResult.reason = 'incremental-plan-not-matched'
      return true
    } catch (error) {
      console.error('历史记录恢复失败', error)
      await this.rollBack(live)
      this.lastRestoreResult = { ok: false, mode: 'full', reason: 'restore-threw', durationMs: this.since(started) }
      return false
    }
  }

  private async rollBack(live: SceneJson) {
    const before = readScene(JSON.stringify(live))
    try {
      await restoreScene(this.panel, before)
    } catch (error) {
      console.error('历史记录回滚失败', error)
      await loadScene(this.panel, before)
    }
  }

  private since(started: number) {
    return Math.max(0, Math.round(this.clock.now() - started))
  }

  private frame(): Frame {
    const scene = writeScene(this.panel)
    const texts = scene.children.map((node) => JSON.stringify(node))
    return { text: `{"name":"frame","children":[${texts.join()}]}`, key: stepKey(scene, texts) }
  }
}
