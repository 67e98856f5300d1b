import type { Command, Handlers } from '#view/bridge/messages.ts'
import type { OpenView, ViewPort } from '#view/bridge/view-link.ts'
import { type CanvasApp, ImageRegistry, mapPoint, mapRect, type Point, type ViewSettings } from '#view/canvas/index.ts'
import type { FrameCommands, FrameEvents, LinePreviewShown, PngRequest, RuntimeSettings } from './commands.ts'
import { LinePreview } from './line-preview.ts'
import { errorText, linkTo, NOT_READY, type PageLink } from './page-link.ts'
import { ImagePreparation } from './pictures/image-preparation.ts'
import { PageRequests } from './pictures/page-requests.ts'
import { drawPng } from './png-export.ts'
import type { Surroundings } from './surroundings.ts'

const RESIZE_MS = 120
/** The first scene's own pictures come before those that may be wanted later. */
const PRELOAD_MS = 1000
const MOST_BOTTOM_INSET = 80

type Work<Editor, Payload> = (editor: Editor, payload: Payload) => void | Promise<void>

interface Runtime<Editor> {
  app: CanvasApp
  editor: Editor
}

/**
 * The page's only way to an editor: takes its commands and answers with events. The editor lives in a runtime, which the
 * page can start anew and end; what the view has learnt of pictures outlives it. Each view brings its own editor, and
 * the handlers of its own commands.
 */
export abstract class EditorView<
  Commands extends FrameCommands,
  Events extends FrameEvents,
  Editor extends { destroy(): void },
  Around extends Surroundings = Surroundings,
> implements OpenView<Commands>
{
  /** What this runtime is called, and how its canvas pans and zooms. */
  protected abstract readonly runtimeName: string
  protected abstract readonly viewSettings: Partial<ViewSettings>
  protected abstract readonly handlers: Handlers<Commands>

  readonly page: PageLink<Events>
  readonly images: ImagePreparation
  protected readonly around: Around
  protected settings: RuntimeSettings = {}
  /** The last name that a page has given the device. */
  private runtimePlatform = ''
  private readonly frame: PageLink
  private readonly requests: PageRequests
  private readonly registry: ImageRegistry
  private readonly unwatch: (() => void)[]
  private runtime: Runtime<Editor> | null = null
  private preview: LinePreview | null = null
  /** Waits for the runtime. */
  private deferred: ((editor: Editor) => void | Promise<void>) | null = null
  private readonly timers = new Map<'start' | 'resize' | 'preload', () => void>()

  constructor(port: ViewPort<Events>, around: Around) {
    // The frame's own events are among those of every view.
    this.frame = linkTo(port as unknown as ViewPort<FrameEvents>)
    this.page = this.frame as unknown as PageLink<Events>
    this.around = around
    this.registry = new ImageRegistry(around.clock)
    this.requests = new PageRequests(this.frame, around.clock)
    this.images = new ImagePreparation(this.registry, this.requests, this.frame)
    this.unwatch = [
      around.onResize(() => {
        // Told of the first size too, mostly before there is a canvas, which will take its room by itself: drawing all of
        // it again would cost a long frame.
        if (this.runtime && !this.fillsRoom()) this.scheduleResize()
      }),
      around.onNetworkBack(() => this.registry.retryMissing()),
    ]
    this.initRuntime()
  }

  /** Builds the editor on a new canvas. */
  protected abstract openEditor(app: CanvasApp): Editor

  /** Fetches what is wanted sooner or later. */
  protected preload(): Promise<void> | void {}

  /** The canvas has a new size, or the page's controls do. */
  protected takeRoom(_editor: Editor, _bottomInset: number): void {}

  /** Before the scene is drawn as a picture: what a finger holds goes back, and the selection where that is wanted. */
  protected poseForPicture(_editor: Editor, _request: PngRequest): void | Promise<void> {}

  /** None before the runtime has started and after its end. */
  get editor(): Editor | null {
    return this.runtime?.editor ?? null
  }

  onCommand({ type, payload }: Command<Commands>) {
    const name = String(type)
    const requestId = (payload as { requestId?: string } | undefined)?.requestId
    if (Object.hasOwn(this.handlers, type))
      void this.attempt(name, () => this.handlers[type]((payload ?? {}) as never), requestId)
    else this.frame.status('command', `未知命令：${name}`, false)
  }

  unmount() {
    for (const end of this.unwatch) end()
    this.destroyRuntime()
  }

  /** Handles what all views have in common; each view adds its own commands. */
  readonly frameHandlers: Handlers<FrameCommands> = {
    'runtime.init': (settings) => this.initRuntime(settings),
    reset: (settings) => this.initRuntime(settings),
    'runtime.resume': () => {
      this.scheduleResize()
      this.frame.status('lifecycle', '已恢复')
    },
    'runtime.suspend': () => this.frame.status('lifecycle', '已挂起'),
    'runtime.destroy': () => this.endRuntime(),
    destroy: () => this.endRuntime(),
    'viewport.resize': (payload) => {
      if (payload && 'bottomSafeAreaHeight' in payload)
        this.settings.bottomSafeAreaHeight = payload.bottomSafeAreaHeight
      this.scheduleResize()
    },
    'viewport.zoom': ({ scale, delta = 0 }) => {
      const scene = this.runtime?.app.scene
      if (!scene) return
      scene.zoomTo(scale || scene.scale + delta || 1)
      this.frame.status('viewport.zoom', `缩放已更新：${scene.scale.toFixed(2)}`)
    },
    'export.png': (request) => this.exportPng(request),
    'host.localImageBase64.result': (answer) => this.requests.applyLocalImageBase64Result(answer),
  }

  /** A handler that does nothing while there is no editor. */
  readonly on =
    <Payload>(work: Work<Editor, Payload>) =>
    (payload: Payload) =>
      this.editor ? work(this.editor, payload) : undefined

  /** The user waits for what comes of it, so silence would be wrong. */
  readonly needed =
    <Payload>(work: Work<Editor, Payload>) =>
    (payload: Payload) => {
      if (!this.editor) throw new Error(NOT_READY)
      return work(this.editor, payload)
    }

  /** For loads: done now, or as soon as the editor is there. Of several that wait only the last is done. */
  whenReady(work: (editor: Editor) => void | Promise<void>): void | Promise<void> {
    if (this.editor) return work(this.editor)
    this.deferred = work
  }

  /** The magnifier, which an editor tells the place that a finger hides while it draws a wire. */
  protected newLinePreview(app: CanvasApp, tell: (shown: LinePreviewShown) => void): (at: Point | null) => void {
    const { clock, pixelRatio } = this.around
    const preview = new LinePreview({
      page: this.frame,
      tell,
      clock,
      pixelRatio,
      scale: () => app.scene.scale,
      toView: (point) => mapPoint(app.scene.matrix, point),
      draw: (area, pixels) => app.drawClip(mapRect(app.scene.matrix, area), pixels, '#ffffff').toDataURL(),
    })
    this.preview = preview
    if (this.settings.linePreviewEnabled === true) preview.setEnabled(true)
    return (at) => preview.follow(at)
  }

  setLinePreviewMode(enabled: boolean) {
    this.settings.linePreviewEnabled = enabled
    this.preview?.setEnabled(enabled)
  }

  /** Starts in the next turn, so that a page which sends its settings at once doesn't build the editor twice. */
  private initRuntime(settings: RuntimeSettings = {}) {
    this.destroyRuntime()
    this.settings = { ...settings }
    this.runtimePlatform = settings.runtimePlatform?.toLowerCase() || this.runtimePlatform
    this.later('start', 0, () => void this.attempt('runtime.init', () => this.start()))
  }

  private endRuntime() {
    this.destroyRuntime()
    this.frame.status('lifecycle', '已销毁')
  }

  private destroyRuntime() {
    for (const cancel of this.timers.values()) cancel()
    this.timers.clear()
    this.deferred = null
    this.requests.failAll('editor runtime 已销毁')
    const { runtime, preview } = this
    this.runtime = null
    this.preview = null
    preview?.destroy()
    runtime?.editor.destroy()
    runtime?.app.destroy()
  }

  private start(): void | Promise<void> {
    try {
      this.images.runOn([this.runtimePlatform, this.around.platform])
      const app = this.around.newCanvas(this.registry, this.viewSettings)
      this.runtime = { app, editor: this.openEditor(app) }
    } catch (error) {
      this.frame.status('environment', `画布初始化失败：${errorText(error)}`, false)
      throw error
    }
    const { app, editor } = this.runtime
    this.takeRoom(editor, this.bottomInset)
    const canvasCount = app.container?.querySelectorAll('canvas').length ?? 0
    this.frame.emit('runtime.ready', {
      runtime: this.runtimeName,
      platform: this.around.userAgent,
      canvasCount,
      renderer: 'canvas',
    })
    this.frame.status('canvas', `检测到 ${canvasCount} 个 Canvas`, canvasCount > 0)
    this.later('preload', PRELOAD_MS, () => void this.preload())
    const { deferred } = this
    this.deferred = null
    return deferred?.(editor)
  }

  /** Never touches the scene; always answers. */
  private async exportPng(request: PngRequest): Promise<void> {
    const { requestId } = request
    try {
      if (!this.runtime) throw new Error(NOT_READY)
      const { app, editor } = this.runtime
      await this.poseForPicture(editor, request)
      const { dataUrl, width, height } = await drawPng(app, this.images, request)
      this.frame.emit('export.png.result', { requestId, dataUrl, dataLength: dataUrl.length, width, height })
    } catch (error) {
      const message = errorText(error)
      this.frame.status('export', message, false)
      this.frame.emit('export.png.result', { requestId, dataUrl: '', dataLength: 0, message })
    }
  }

  /** What the page's controls take at the lower edge, px. What can't be a height counts as none. */
  private get bottomInset() {
    const { bottomSafeAreaHeight: height } = this.settings
    return typeof height === 'number' && height >= 0 && height <= MOST_BOTTOM_INSET ? height : 0
  }

  private scheduleResize() {
    this.later('resize', RESIZE_MS, () => this.resize())
  }

  private fillsRoom() {
    const { width, height } = this.around.room()
    const size = this.runtime?.app.size
    return size?.width === width && size.height === height
  }

  /** At once: what is fitted into the view as the phone turns must not fit the size from before. */
  protected fillRoom() {
    if (!this.fillsRoom()) this.resize()
  }

  private resize() {
    const { width, height } = this.around.room()
    if (!this.runtime || !width || !height) return
    const { app, editor } = this.runtime
    app.resize(width, height)
    this.takeRoom(editor, this.bottomInset)
    this.frame.status('resize', `画布尺寸已同步：${Math.round(width)}x${Math.round(height)}，safe=${this.bottomInset}`)
  }

  /** One timer of each kind; a new one takes the place of the old. */
  private later(what: 'start' | 'resize' | 'preload', ms: number, work: () => void) {
    this.timers.get(what)?.()
    this.timers.set(what, this.around.clock.after(ms, work))
  }

  private async attempt(source: string, work: () => void | Promise<void>, requestId?: string): Promise<void> {
    try {
      await work()
    } catch (error) {
      console.error(source, error)
      this.frame.emit('runtime.error', {
        message: errorText(error),
        source,
        requestId,
        detail: error instanceof Error ? error : undefined,
      })
    }
  }
}
