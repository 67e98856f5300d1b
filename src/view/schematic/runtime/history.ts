import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { isSame, isSameDrawing } from './records.ts'

/** So many steps back. */
const MAX_STEPS = 30

/** Undo and redo by whole scenes, whose unchanged records are the same objects: a picture is kept once. */
export class SceneHistory {
  private scenes: SceneJson[] = []
  private current = -1

  /** Starts over with this scene. */
  reset(scene: SceneJson) {
    this.scenes = [scene]
    this.current = 0
  }

  /** Before an edit: what it takes away can come back as it was last. */
  refresh(scene: SceneJson) {
    this.scenes[Math.max(0, this.current)] = shared(scene, this.scenes[this.current])
    this.current = Math.max(0, this.current)
  }

  /** After an edit. Says whether it changed the drawing. */
  record(scene: SceneJson): boolean {
    const before = this.scenes[this.current]
    if (before && isSameDrawing(before, scene)) return false
    this.scenes = [...this.scenes.slice(0, this.current + 1), shared(scene, before)].slice(-MAX_STEPS - 1)
    this.current = this.scenes.length - 1
    return true
  }

  undo = () => this.step(-1)
  redo = () => this.step(1)

  /** The scene to go to, if there is one. */
  private step(by: number): SceneJson | undefined {
    const scene = this.scenes[this.current + by]
    if (scene) this.current += by
    return scene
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
