/*
 * Exports the ladder's render module: each mount builds a new bridge from the port and the
 * surroundings derived from its container.
 */
import * as device from '#kit/device.ts'
import type { RenderModule } from '#view/bridge/view-link.ts'
import { surroundingsIn } from '#view/frame/surroundings.ts'
import type { Commands, Events } from './commands.ts'
import { PlcRenderBridge } from './plc-render-bridge.ts'

/** The ladder, as its page opens it. */
const view: RenderModule<Commands, Events> = {
  mount: (port) => new PlcRenderBridge(port, surroundingsIn(port.container, device)),
}

export default view
