import { systemClock } from '#clock.ts'
import { onNetworkChange, platform, windowInfo } from '#kit/device.ts'
import { storage } from '#kit/storage.ts'
import type { RenderModule } from '#view/bridge/view-link.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { pageWorkers } from '#workers/page-workers.ts'
import type { Commands, Events } from './commands.ts'
import { EditorRenderBridge } from './controller/editor-render-bridge.ts'
import { WireRouter } from './routing/wire-router.ts'
import { chooseRunMode } from './run/run-mode.ts'

/** A scene can be fitted before its page is shown, px. */
const HIDDEN = { width: 360, height: 520 }

/** The wiring panel, as its page opens it. */
const view: RenderModule<Commands, Events> = {
  mount(port) {
    const { container } = port
    return new EditorRenderBridge(port, {
      clock: systemClock,
      userAgent: navigator.userAgent,
      platform: platform(),
      runMode: runMode(),
      newRouter: (onStatus) =>
        new WireRouter({ ...pageWorkers(platform()), clock: systemClock, isOh: platform() === 'harmonyos', onStatus }),
      newCanvas: (images, view) =>
        new CanvasApp({
          container,
          images,
          view,
          width: container.clientWidth || HIDDEN.width,
          height: container.clientHeight || HIDDEN.height,
        }),
      room: () => ({ width: container.clientWidth, height: container.clientHeight }),
      onResize(listener) {
        const observer = new ResizeObserver(listener)
        observer.observe(container)
        return () => observer.disconnect()
      },
      onNetworkBack: (listener) => onNetworkChange((online) => online && listener()),
      screen: () => ({ width: windowInfo().width, pixelRatio: devicePixelRatio }),
    })
  },
}

export default view

/** The old way of running a circuit can be asked for on a device, to compare the two. */
const runMode = () =>
  chooseRunMode(
    (globalThis as { __EDITOR_CIRCUIT_RUN_MODE__?: unknown }).__EDITOR_CIRCUIT_RUN_MODE__,
    storage.get('editorCircuitRunMode'),
  )
