/*
 * Joins the page to the wiring editor: it builds the panel and its controller once there is a
 * canvas, and hands on what the page's commands ask for. Results, status and pictures go back as
 * events. Work that needs the editor goes through `whenReady` or gets the controller passed in,
 * while `controller` itself is null as long as no editor is open. Pictures are mostly fetched on
 * the side, so that neither loading a scene nor adding a device waits for them.
 */
import { editorPreloadImages, remoteSpriteImages } from '#catalogue/devices/image-table.ts'
import { pictureAddress } from '#catalogue/devices/pictures.ts'
import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import type { CanvasApp } from '#view/canvas/index.ts'
import type { PngRequest } from '#view/frame/commands.ts'
import { EditorView } from '#view/frame/editor-view.ts'
import type { Surroundings } from '#view/frame/surroundings.ts'
import type { Commands, Events, SceneLoad, SymbolAdd } from '#view/wiring/commands.ts'
import { fetchLateDevices } from '#view/wiring/devices/index.ts'
import { Panel } from '#view/wiring/panel.ts'
import type { Router } from '#view/wiring/routing/route.ts'
import type { RunMode } from '#view/wiring/run/coordinator.ts'
import type { WorkerStatus } from '#workers/path-worker-client.ts'
import { handlersOf } from './handlers.ts'
import { rehearsal } from './rehearsal.ts'
import { WiringEditorController } from './wiring-editor-controller.ts'

/** A frame or two for whatever else there is to do. */
const REHEARSAL_PAUSE_MS = 30
/** What it has warmed stays warm as long as the page lives. */
let hasRehearsed = false

/**
 * The view gets its run mode and its router from outside; `openEditor` asks for a new router for
 * each panel.
 */
export interface WiringSurroundings extends Surroundings {
  runMode: RunMode
  newRouter(onStatus: (status: WorkerStatus) => void): Router
}

/** The page's only way to the panel. */
export class EditorRenderBridge extends EditorView<Commands, Events, WiringEditorController, WiringSurroundings> {
  protected readonly runtimeName = 'wiring'
  protected readonly viewSettings = { minScale: 0.3, maxScale: 2, keepInSight: 80 }
  protected readonly handlers = handlersOf(this)

  get controller(): WiringEditorController | null {
    return this.editor
  }

  protected openEditor(app: CanvasApp): WiringEditorController {
    const { clock, newRouter, runMode } = this.around
    // Set before the panel is built; without a platform in the settings it is 'app'.
    setKernelPlatform(this.settings.runtimePlatform || 'app')
    const panel = new Panel({
      router: newRouter((status) => this.reportWorker(status)),
      clock,
      runMode,
      host: (type, payload) => this.page.emit(type, payload as never),
    })
    const magnify = this.newLinePreview(app, (shown) => this.page.emit('editor.line.preview.changed', shown))
    return new WiringEditorController(app, panel, this.page, magnify)
  }

  protected async preload() {
    // Without a browser nobody waits.
    if (!hasRehearsed && this.editor?.app.container) {
      // Set before the first pause, so that a second view opened meanwhile doesn't rehearse too.
      hasRehearsed = true
      // The rehearsal is a generator: it does one piece of work per turn, and the pause after each
      // lets other work in between.
      for (const _ of rehearsal()) await new Promise<void>((go) => this.around.clock.after(REHEARSAL_PAUSE_MS, go))
    }
    // Whoever wants one is told why it can't be had.
    await fetchLateDevices().catch(() => {})
    // Comes last, and also when the late devices could not be fetched, since that failure is
    // swallowed above.
    await this.images.preload(editorPreloadImages.map(pictureAddress))
  }

  protected takeRoom({ touch }: WiringEditorController, bottomInset: number) {
    touch.deleteBar.setBottomInset(bottomInset)
  }

  protected async poseForPicture({ scenes, selection }: WiringEditorController, request: PngRequest) {
    if (request.clearSelectionBeforeExport) selection.clear()
    // A device in the air would be missing, and its wires too.
    await scenes.look(() => scenes.cancelGestures())
  }

  loadScene(load: SceneLoad) {
    return this.whenReady(async (controller) => {
      this.fillRoom()
      await controller.loadScene(load)
      // A set, so that ten lamps ask for the pictures of a lamp once.
      const types = new Set([...controller.panel.devices()].map(({ type }) => type))
      void this.images.prepare([...types].flatMap(picturesOf))
    })
  }

  async snapshotScene({ requestId, reason }: Commands['scene.snapshot.request']): Promise<void> {
    const { controller } = this
    // The editor may be closed or replaced during this wait, so the controller is held from before
    // and compared afterwards. Without one the page still gets its answer, with an empty
    // `sceneJson`.
    const scene = await controller?.scenes.snapshot()
    // A panel that has ended meanwhile is empty: nobody must take that for the work.
    const sceneJson = controller === this.controller ? (scene ?? '') : ''
    this.page.emit('scene.snapshot.result', {
      requestId,
      sceneJson,
      reason,
      drawing: controller?.scenes.history.drawing,
    })
  }

  addSymbol(controller: WiringEditorController, wanted: SymbolAdd): Promise<void> {
    // Started before the device is added, to gain time, but not awaited.
    void this.images.prepare(picturesOf(wanted.symbolType))
    return controller.addSymbol(wanted)
  }

  private reportWorker({ phase, message }: WorkerStatus) {
    // That a worker was created is not worth a message. Only 'ready' counts as ok; after 'failed'
    // the text adds that the next transport will be tried.
    if (phase === 'created') return
    const outlook = phase === 'failed' ? '，将尝试下一个 Worker transport' : ''
    this.page.status('worker', message + outlook, phase === 'ready')
  }
}

/** What a type of device fetches from the static store. */
const picturesOf = (type: string): string[] =>
  Object.hasOwn(remoteSpriteImages, type) ? remoteSpriteImages[type]!.map(pictureAddress) : []
