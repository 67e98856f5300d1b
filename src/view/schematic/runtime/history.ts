import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { isSame, isSameDrawing } from './records.ts'

/** So many steps back. */
const MAX_STEPS = 30

interface Frame {
  scene: SceneJson
  /** The page's name for what is drawn: a template that takes the sheet is another drawing. */
  drawing: string
}

/** Undo and redo by whole scenes, whose unchanged records are the same objects: a picture is kept once. */
export class SceneHistory {
  private frames: Frame[] = []
  private current = -1

  get drawing() {
    return this.frames[this.current]?.drawing ?? ''
  }

  /** Starts over with this scene. */
  reset(scene: SceneJson, drawing = '') {
    this.frames = [{ scene, drawing }]
    this.current = 0
  }

  /** Before an edit: what it takes away can come back as it was last. */
  refresh(scene: SceneJson) {
    const { drawing } = this
    this.frames[Math.max(0, this.current)] = { scene: shared(scene, this.frames[this.current]?.scene), drawing }
    this.current = Math.max(0, this.current)
  }

  /** After an edit. Says whether it changed the drawing. */
  record(scene: SceneJson, drawing = this.drawing): boolean {
    const before = this.frames[this.current]?.scene
    if (before && isSameDrawing(before, scene)) return false
    const frame = { scene: shared(scene, before), drawing }
    this.frames = [...this.frames.slice(0, this.current + 1), frame].slice(-MAX_STEPS - 1)
    this.current = this.frames.length - 1
    return true
  }

  undo = () => this.step(-1)
  redo = () => this.step(1)

  /** The scene to go to, if there is one. */
  private step(by: number): SceneJson | undefined {
    const frame = this.frames[this.current + by]
    if (frame) this.current += by
    return frame?.scene
  }
}

function shared(scene: SceneJson, before: SceneJson | undefined): SceneJson {
  if (!before) return scene
  const reuse = <Item extends { id?: string; deviceId?: string }>(items: Item[], known: readonly Item[]) => {
    const byId = new Map(known.map((item) => [item.id ?? item.deviceId, item]))
    return items.map((item) => {
      const old = byId.get(item.id ?? item.deviceId)
      return old && isSame(old, item) ? old : item
    })
  }
  return {
    ...scene,
    devices: reuse(scene.devices, before.devices),
    symbols: reuse(scene.symbols, before.symbols),
    lines: reuse(scene.lines, before.lines),
  }
}
