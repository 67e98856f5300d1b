import type { Clock } from '#clock.ts'
import { isKept, type Panel } from '#view/wiring/panel.ts'
import type { SceneJson, SceneNode } from '#view/wiring/scene-json.ts'
import { loadScene } from './load-scene.ts'
import { type ReadItem, type ReadScene, readScene } from './read-scene.ts'
import { type RestoreMode, restoreMode } from './restore-mode.ts'
import { restoreScene } from './restore-scene.ts'
import { carryLiveData, essenceOf } from './step-key.ts'
import { textOf, writeScene } from './write-scene.ts'

interface Frame {
  /** The scene's nodes as JSON. Frames share the texts of what didn't change between them. */
  texts: readonly string[]
  /** Two scenes with the same essences are one step. */
  essences: readonly string[]
  /** Where the devices stood before a scene was loaded over them: what an undo of that brings back. */
  before?: DeviceStates
  /** By their order on the panel: what this app couldn't build then, and needn't try again. */
  kept: readonly boolean[]
  /** The page's name for what is drawn: a scene that was loaded over another one is another drawing. */
  drawing: string
}

/** The states of devices by their ids, which no scene stores. */
type DeviceStates = ReadonlyMap<string, string>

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
  /** By text, of the last frame: an edit changes few nodes. */
  private essences = new Map<string, string>()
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

  get drawing() {
    return this.frames[this.current]?.drawing ?? ''
  }

  /** Starts over with the panel as it is. */
  reset(drawing = '') {
    this.frames = [{ ...this.frame(), drawing }]
    this.current = 0
    this.lastRestoreResult = null
  }

  /** Records the panel as it is: a new step, or a better picture of the present one. Answers whether it differs. */
  change(): boolean {
    return this.record(this.frame())
  }

  private record(frame: Frame): boolean {
    const shown = this.frames[this.current]
    if (shown && isSame(shown.texts, frame.texts)) return false
    if (shown && isSame(shown.essences, frame.essences))
      this.frames[this.current] = { ...frame, drawing: shown.drawing }
    else this.step(frame)
    return true
  }

  /** What changed belongs to the present step. Answers whether anything did. */
  amend(): boolean {
    const shown = this.frames[this.current]
    if (!shown) return this.change()
    const frame = this.frame()
    this.frames[this.current] = { ...frame, before: shown.before }
    return !isSame(shown.texts, frame.texts)
  }

  /** Another scene was loaded: a step of its own, also when nothing is different but the positions of switches. */
  replaced(before: DeviceStates, drawing = this.drawing) {
    const stands = this.states()
    const frame = { ...this.frame(), drawing }
    if (before.size === stands.size && [...before].every(([id, state]) => stands.get(id) === state)) this.record(frame)
    else this.step({ ...frame, before })
  }

  private step(frame: Frame) {
    this.frames = [...this.frames.slice(0, this.current + 1), frame].slice(-MAX_STEPS - 1)
    this.current = this.frames.length - 1
  }

  states(): DeviceStates {
    return new Map(Array.from(this.panel.devices(), ({ id, state }) => [id, state]))
  }

  undo(): Promise<boolean> {
    return this.restore(this.current - 1)
  }

  redo(): Promise<boolean> {
    return this.restore(this.current + 1)
  }

  private async restore(index: number): Promise<boolean> {
    this.lastRestoreResult = null
    const shown = this.frames[this.current]
    const wanted = this.frames[index]
    if (!shown || !wanted) return false
    const started = this.clock.now()
    const live = writeScene(this.panel)
    const kept = this.panel.items.map(isKept)
    try {
      const target = carryLiveData(live, { name: 'frame', children: JSON.parse(`[${wanted.texts.join()}]`) })
      await restoreScene(this.panel, readAgain(target, wanted.kept))
      const mode = restoreMode(unlike(shown, wanted), unlike(wanted, shown))
      const { before } = shown
      if (index < this.current && before) this.putBack(before)
      else if (wanted.before) this.putBack(new Map())
      this.current = index
      this.frames[index] = { ...this.frame(), before: wanted.before }
      this.lastRestoreResult = { ok: true, mode, durationMs: this.since(started) }
      if (mode === 'full') this.lastRestoreResult.reason = 'incremental-plan-not-matched'
      return true
    } catch (error) {
      console.error('历史记录恢复失败', error)
      await this.rollBack(readAgain(live, kept))
      this.lastRestoreResult = { ok: false, mode: 'full', reason: 'restore-threw', durationMs: this.since(started) }
      return false
    }
  }

  private async rollBack(before: ReadScene) {
    try {
      await restoreScene(this.panel, before)
    } catch (error) {
      console.error('历史记录回滚失败', error)
      await loadScene(this.panel, before)
    }
  }

  /** Devices of which nothing is known begin anew. */
  private putBack(states: DeviceStates) {
    for (const device of this.panel.devices()) device.setState(states.get(device.id) ?? device.record.first)
    this.panel.circuit.run()
  }

  private since(started: number) {
    return Math.max(0, Math.round(this.clock.now() - started))
  }

  private frame(): Frame {
    const { children } = writeScene(this.panel)
    const texts = children.map(textOf)
    const known = this.essences
    this.essences = new Map(
      children.map((node, at) => [texts[at]!, known.get(texts[at]!) ?? essenceOf(node, texts[at]!)]),
    )
    const essences = texts.map((text) => this.essences.get(text)!)
    return { texts, essences, kept: this.panel.items.map(isKept), drawing: this.drawing }
  }
}

const isSame = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((text, at) => text === b[at])

/** The nodes of one frame that are missing or different in the other. */
function unlike({ texts, essences }: Frame, other: Frame): SceneNode[] {
  const known = new Set(other.essences)
  return texts.filter((_, at) => !known.has(essences[at]!)).map((text) => JSON.parse(text))
}

function readAgain(scene: SceneJson, kept: readonly boolean[]): ReadScene {
  const { items, wires } = readScene(JSON.stringify(scene))
  const again = items.map((item, at): ReadItem => {
    return item.kind === 'device' && kept[at] ? { kind: 'kept', node: item.asRead } : item
  })
  return { items: again, wires }
}
