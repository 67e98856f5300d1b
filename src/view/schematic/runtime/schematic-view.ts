import type { CanvasApp } from '#view/canvas/index.ts'
import type { PngRequest } from '#view/frame/commands.ts'
import { EditorView } from '#view/frame/editor-view.ts'
import { errorText } from '#view/frame/page-link.ts'
import type { Surroundings } from '#view/frame/surroundings.ts'
import type { Commands, Events, SceneLoad } from '#view/schematic/commands.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import type { ViewPlace } from './add-point.ts'
import { handlersOf } from './handlers.ts'
import type { AdapterMode } from './run/adapter-mode.ts'
import { SheetSounds } from './run/sounds.ts'
import { SchemRenderer } from './schem-renderer.ts'

export interface SchematicSurroundings extends Surroundings {
  /** Asked at every run, so that both ways of running a circuit can be compared on a device. */
  adapterMode(): AdapterMode
  place(): ViewPlace
}

const indented = (scene: SceneJson) => JSON.stringify(scene, null, 2)

/** The page's only way to the schematic. */
export class SchematicView extends EditorView<Commands, Events, SchemRenderer, SchematicSurroundings> {
  protected readonly runtimeName = 'schematic'
  protected readonly viewSettings = { minScale: 0.3, maxScale: 2.5, keepInSight: 80 }
  protected readonly handlers = handlersOf(this)
  private sounds: SheetSounds | undefined

  protected openEditor(app: CanvasApp): SchemRenderer {
    const { page } = this
    const { clock, adapterMode } = this.around
    // One for all runtimes: what was just played is not played again by the next one.
    this.sounds ??= new SheetSounds(clock, (request) => page.emit('audio.request', request))
    const magnify = this.newLinePreview(app, (shown) => page.emit('line.preview.changed', shown))
    return new SchemRenderer({ app, page, clock, sounds: this.sounds, adapterMode, magnify })
  }

  protected poseForPicture(renderer: SchemRenderer, { clearSelectionBeforeExport }: PngRequest) {
    renderer.letGo()
    renderer.lineWork.finishEdit()
    if (clearSelectionBeforeExport) renderer.selection.clear()
    renderer.view.draw()
  }

  get place(): ViewPlace {
    return this.around.place()
  }

  /** A scene that comes before the canvas is there waits for it. */
  loadScene(load: SceneLoad) {
    return this.whenReady((renderer) => {
      const { requestId } = load
      try {
        const scene = renderer.load(load)
        const { devices, symbols, lines } = scene
        const counts = { symbolCount: symbols.length, lineCount: lines.length, deviceCount: devices.length }
        this.page.emit('scene.loaded', { requestId, ...counts, rawCount: JSON.stringify(scene).length })
        void this.images.prepare(
          Array.from(renderer.sheet.symbols.values(), ({ imgUrl }) => imgUrl ?? '').filter(Boolean),
        )
      } catch (error) {
        this.page.status('scene', `场景加载失败：${errorText(error)}`, false)
        this.toast(errorText(error))
        throw error
      }
    })
  }

  /** What stands on the sheet, its last edit complete. */
  private get sheet() {
    this.editor?.lineWork.finishEdit()
    return this.editor?.sheet
  }

  /** A sheet that has ended is empty: nobody must take that for the work. */
  snapshotScene({ requestId, reason, includeDeviceState }: Commands['scene.snapshot.request']) {
    const scene = this.sheet?.export({ withState: includeDeviceState !== false })
    const sceneJson = scene ? indented(scene) : ''
    this.page.emit('scene.snapshot.result', { requestId, reason, sceneJson, drawing: this.editor?.edits.drawing })
  }

  exportScene({ requestId, includeDeviceState }: Commands['scene.export.request']) {
    const scene = this.sheet?.export({ withState: includeDeviceState === true })
    const message = scene ? '' : 'SchemRenderer 尚未初始化'
    this.page.emit('scene.export.result', { requestId, sceneJson: scene ? indented(scene) : '', message })
  }

  toast(title: string) {
    this.page.emit('host.toast.request', { title, icon: 'none' })
  }
}
