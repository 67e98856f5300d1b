import { systemClock } from '#clock.ts'
import * as device from '#kit/device.ts'
import { storage } from '#kit/storage.ts'
import type { RenderModule } from '#view/bridge/view-link.ts'
import { surroundingsIn } from '#view/frame/surroundings.ts'
import { pageWorkers } from '#workers/page-workers.ts'
import type { Commands, Events } from './commands.ts'
import { EditorRenderBridge } from './controller/editor-render-bridge.ts'
import { WireRouter } from './routing/wire-router.ts'
import { chooseRunMode } from './run/run-mode.ts'

/** The wiring panel, as its page opens it. */
const view: RenderModule<Commands, Events> = {
  mount(port) {
    const platform = device.platform()
    return new EditorRenderBridge(port, {
      ...surroundingsIn(port.container, device),
      runMode: runMode(),
      newRouter: (onStatus) =>
        new WireRouter({ ...pageWorkers(platform), clock: systemClock, isOh: platform === 'harmonyos', onStatus }),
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
