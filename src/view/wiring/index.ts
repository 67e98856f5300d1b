import { platform } from '#kit/device.ts'
import type { Command } from '#view/bridge/messages.ts'
import type { OpenView, RenderModule, ViewPort } from '#view/bridge/view-link.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { pageWorkers } from '#workers/page-workers.ts'
import { systemClock } from './clock.ts'
import type { Commands, Events, SceneStats } from './commands.ts'
import { PanelView } from './drawing/panel-view.ts'
import { Panel } from './panel.ts'
import { WireRouter } from './routing/wire-router.ts'
import { ControlManager } from './scene/control-manager.ts'
import { PanelTouch } from './touch/panel-touch.ts'
import { Selection } from './touch/selection.ts'

/** The wiring panel, as its page opens it. */
const view: RenderModule<Commands, Events> = {
  mount(port) {
    return new EditorRenderBridge(port)
  },
}

export default view

class EditorRenderBridge implements OpenView<Commands> {
  private readonly port: ViewPort<Events>
  private readonly app: CanvasApp
  private readonly panel: Panel
  private readonly scenes: ControlManager

  constructor(port: ViewPort<Events>) {
    this.port = port
    this.app = new CanvasApp({ container: port.container, view: { minScale: 0.3, maxScale: 2 } })
    this.panel = new Panel({
      router: new WireRouter({ ...pageWorkers(platform()), clock: systemClock, isOh: platform() === 'harmonyos' }),
      clock: systemClock,
      host: (type, payload) => port.emit(type, payload as never),
    })
    this.scenes = new ControlManager(this.panel)
    new PanelTouch({
      app: this.app,
      panel: this.panel,
      view: new PanelView(this.app, this.panel),
      scenes: this.scenes,
      selection: new Selection(this.panel),
      magnify() {},
    })
    port.emit('runtime.ready', { runtime: 'wiring', platform: navigator.userAgent, canvasCount: 2, renderer: 'canvas' })
  }

  async onCommand(command: Command<Commands>) {
    if (command.type === 'scene.load') {
      const { requestId, sceneJson, fitView, fitPadding } = command.payload
      await this.scenes.load(sceneJson)
      if (fitView) this.app.scene.fit('page', fitPadding ?? [0, 20, 20, 10])
      this.port.emit('scene.loaded', { requestId, ok: true, ...this.stats() })
    } else if (command.type === 'scene.snapshot.request') {
      const { requestId, reason } = command.payload
      this.port.emit('scene.snapshot.result', { requestId, reason, sceneJson: this.scenes.export() })
    }
  }

  unmount() {
    this.panel.destroy()
    this.app.destroy()
  }

  private stats(): SceneStats {
    const symbolCount = [...this.panel.devices()].length
    const lineCount = this.panel.lines.lineMap.size
    return { symbolCount, lineCount, pinCount: this.panel.pins.size, rawCount: this.panel.items.length + lineCount }
  }
}
