import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import type { Command } from '#view/bridge/messages.ts'
import type { OpenView, ViewPort } from '#view/bridge/view-link.ts'
import { type CanvasApp, ImageRegistry, mapPoint, mapRect } from '#view/canvas/index.ts'
import { LinePreview } from '#view/frame/line-preview.ts'
import { errorText, linkTo, type PageLink } from '#view/frame/page-link.ts'
import { ImagePreparation } from '#view/frame/pictures/image-preparation.ts'
import { PageRequests } from '#view/frame/pictures/page-requests.ts'
import { exportPng } from '#view/frame/png-export.ts'
import type { Surroundings } from '#view/frame/surroundings.ts'
import type {
  Commands,
  Events,
  LocalImages,
  PngRequest,
  RuntimeSettings,
  SceneLoad,
  SymbolAdd,
} from '#view/wiring/commands.ts'
import { deviceTypes } from '#view/wiring/devices/index.ts'
import { Panel } from '#view/wiring/panel.ts'
import type { WorkerStatus } from '#workers/path-worker-client.ts'
import { handlersOf } from './handlers.ts'
import { WiringEditorController } from './wiring-editor-controller.ts'

const RESIZE_MS = 120
/** The first scene's own pictures come before those that may be wanted later. */
const PRELOAD_MS = 1000
const MIN_SCALE = 0.3
const MAX_SCALE = 2

interface Runtime {
  app: CanvasApp
  controller: WiringEditorController
  preview: LinePreview
}

/**
 * The page's only way to the panel: takes its commands and answers with events. The panel lives in a runtime, which the
 * page can start anew and end; what the view has learnt of pictures outlives it.
 */
export class EditorRenderBridge implements OpenView<Commands> {
  private readonly page: PageLink
  private readonly around: Surroundings
  private readonly requests: PageRequests
  private readonly registry = new ImageRegistry()
  private readonly images: ImagePreparation
  private readonly handlers = handlersOf(this)
  private readonly unwatchRoom: () => void
  private readonly unwatchNetwork: () => void
  private runtime: Runtime | null = null
  /** Waits for the runtime; of several only the last. */
  private deferredSceneLoad: SceneLoad | null = null
  private timers = new Map<'start' | 'resize' | 'preload', () => void>()
  private runtimePlatform = ''
  private linePreviewEnabled = false
  private bottomSafeAreaHeight: number | undefined

  constructor(port: ViewPort<Events>, around: Surroundings) {
    this.page = linkTo(port)
    this.around = around
    this.requests = new PageRequests(this.page, around.clock)
    this.images = new ImagePreparation(this.registry, this.requests, this.page)
    this.unwatchRoom = around.onResize(() => {
      // Told of the first size too, which the canvas was made for: drawing all of it again would cost a long frame.
      if (!this.fillsRoom()) this.scheduleResize()
    })
    this.unwatchNetwork = around.onNetworkBack(() => this.registry.retryMissing())
    this.initRuntime()
  }

  get controller(): WiringEditorController | null {
    return this.runtime?.controller ?? null
  }

  onCommand({ type, payload }: Command<Commands>) {
    if (Object.hasOwn(this.handlers, type)) void this.attempt(type, () => this.handlers[type]((payload ?? {}) as never))
    else this.page.status('command', `未知命令：${type}`, false)
  }

  unmount() {
    this.unwatchRoom()
    this.unwatchNetwork()
    this.destroyRuntime()
  }

  /** Starts in the next turn, so that a page which sends its settings at once doesn't build the panel twice. */
  initRuntime({ runtimePlatform, linePreviewEnabled, bottomSafeAreaHeight }: RuntimeSettings = {}) {
    this.destroyRuntime()
    this.runtimePlatform = runtimePlatform?.toLowerCase() || this.runtimePlatform
    setKernelPlatform(runtimePlatform || 'app')
    this.linePreviewEnabled = linePreviewEnabled === true
    this.bottomSafeAreaHeight = bottomSafeAreaHeight
    this.later('start', 0, () => void this.attempt('runtime.init', () => this.start()))
  }

  resumeRuntime() {
    this.scheduleResize()
    this.page.status('lifecycle', '已恢复')
  }

  suspendRuntime() {
    this.page.status('lifecycle', '已挂起')
  }

  endRuntime() {
    this.destroyRuntime()
    this.page.status('lifecycle', '已销毁')
  }

  private destroyRuntime() {
    for (const cancel of this.timers.values()) cancel()
    this.timers.clear()
    this.deferredSceneLoad = null
    this.requests.failAll('editor runtime 已销毁')
    const runtime = this.runtime
    this.runtime = null
    runtime?.preview.destroy()
    runtime?.controller.destroy()
    runtime?.app.destroy()
  }

  async loadScene(load: SceneLoad): Promise<void> {
    const { controller } = this
    if (!controller) {
      this.deferredSceneLoad = load
      return
    }
    await controller.loadScene(load)
    const types = [...controller.panel.devices()].map(({ type }) => type)
    void this.images.prepareDevices(types)
  }

  async snapshotScene({ requestId, reason }: Commands['scene.snapshot.request']): Promise<void> {
    const { controller } = this
    const scene = await controller?.scenes.snapshot()
    // A panel that has ended meanwhile is empty: nobody must take that for the work.
    const sceneJson = controller === this.controller ? (scene ?? '') : ''
    this.page.emit('scene.snapshot.result', { requestId, sceneJson, reason })
  }

  addSymbol(controller: WiringEditorController, wanted: SymbolAdd): Promise<void> {
    void this.images.prepareDevices([wanted.symbolType])
    return controller.addSymbol(wanted)
  }

  exportPng(request: PngRequest): Promise<void> {
    return exportPng(request, { panel: this.controller, images: this.images, page: this.page })
  }

  applyLocalImageBase64Result(answer: LocalImages) {
    this.requests.applyLocalImageBase64Result(answer)
  }

  setLinePreviewMode({ enabled }: Commands['editor.line.preview.set']) {
    this.linePreviewEnabled = enabled === true
    this.runtime?.preview.setEnabled(this.linePreviewEnabled)
  }

  resizeViewport(payload: Commands['viewport.resize']) {
    if (payload && 'bottomSafeAreaHeight' in payload) this.bottomSafeAreaHeight = payload.bottomSafeAreaHeight
    this.scheduleResize()
  }

  zoomViewport({ scale, delta = 0 }: Commands['viewport.zoom']) {
    const scene = this.runtime?.app.scene
    if (!scene) return
    scene.zoomTo(scale || scene.scale + delta || 1)
    this.page.status('viewport.zoom', `缩放已更新：${scene.scale.toFixed(2)}`)
  }

  private start() {
    try {
      this.runtime = this.openRuntime()
    } catch (error) {
      this.page.status('environment', `画布初始化失败：${errorText(error)}`, false)
      throw error
    }
    this.runtime.controller.touch.deleteBar.setBottomInset(this.bottomSafeAreaHeight)

    const canvasCount = this.runtime.app.container?.querySelectorAll('canvas').length ?? 0
    const { userAgent } = this.around
    this.page.emit('runtime.ready', {
      runtime: 'wiring',
      platform: userAgent,
      canvasCount,
      renderer: 'canvas',
      symbolTypes: deviceTypes(),
    })
    this.page.status('canvas', `检测到 ${canvasCount} 个 Canvas`, canvasCount > 0)
    this.later('preload', PRELOAD_MS, () => void this.images.preloadEditorImages())
    const load = this.deferredSceneLoad
    this.deferredSceneLoad = null
    if (load) void this.loadScene(load)
  }

  private openRuntime(): Runtime {
    const { clock, newCanvas, newRouter, runMode, platform, screen } = this.around
    this.images.runOn([this.runtimePlatform, platform])
    const app = newCanvas(this.registry, { minScale: MIN_SCALE, maxScale: MAX_SCALE })
    const panel = new Panel({
      router: newRouter((status) => this.reportWorker(status)),
      clock,
      runMode,
      host: (type, payload) => this.page.emit(type, payload as never),
    })
    const preview = new LinePreview({
      page: this.page,
      clock,
      screen,
      toView: (point) => mapPoint(app.scene.matrix, point),
      draw: (area, ratio) => {
        const pixels = { width: area.width * ratio, height: area.height * ratio }
        return app.drawClip(mapRect(app.scene.matrix, area), pixels, '#ffffff').toDataURL()
      },
    })
    if (this.linePreviewEnabled) preview.setEnabled(true)
    const controller = new WiringEditorController(app, panel, this.page, (at) => preview.follow(at))
    return { app, controller, preview }
  }

  private reportWorker({ phase, message }: WorkerStatus) {
    if (phase === 'created') return
    const outlook = phase === 'failed' ? '，将尝试下一个 Worker transport' : ''
    this.page.status('worker', message + outlook, phase === 'ready')
  }

  private scheduleResize() {
    this.later('resize', RESIZE_MS, () => this.resize())
  }

  private fillsRoom() {
    const { width, height } = this.around.room()
    const size = this.runtime?.app.size
    return size?.width === width && size.height === height
  }

  private resize() {
    const { width, height } = this.around.room()
    if (!this.runtime || !width || !height) return
    const { app, controller } = this.runtime
    const { deleteBar } = controller.touch
    app.resize(width, height)
    deleteBar.setBottomInset(this.bottomSafeAreaHeight)
    this.page.status('resize', `画布尺寸已同步：${Math.round(width)}x${Math.round(height)}，safe=${deleteBar.inset}`)
  }

  /** One timer of each kind; a new one takes the place of the old. */
  private later(what: 'start' | 'resize' | 'preload', ms: number, work: () => void) {
    this.timers.get(what)?.()
    this.timers.set(what, this.around.clock.after(ms, work))
  }

  private async attempt(source: string, work: () => void | Promise<void>): Promise<void> {
    try {
      await work()
    } catch (error) {
      console.error(source, error)
      this.page.emit('runtime.error', {
        message: errorText(error),
        source,
        detail: error instanceof Error ? error : undefined,
      })
    }
  }
}
