/*
 * Mounts the schematic into the container of the port it is given. The view gets the surroundings
 * of the page, the adapter mode and its place in the window. The last two are functions that read
 * their sources when called, so later changes are seen.
 */
import * as device from '#kit/device.ts'
import { storage } from '#kit/storage.ts'
import type { RenderModule } from '#view/bridge/view-link.ts'
import { surroundingsIn } from '#view/frame/surroundings.ts'
import type { Commands, Events } from './commands.ts'
import { chooseAdapterMode } from './runtime/run/adapter-mode.ts'
import { SchematicView } from './runtime/schematic-view.ts'

interface Switches {
  __SCHEMA_RUNTIME_ADAPTER_MODE__?: unknown
  __SCHEMA_RUNTIME_ADAPTER_SHADOW__?: unknown
}

/** The schematic, as its page opens it. */
const view: RenderModule<Commands, Events> = {
  mount: (port) =>
    new SchematicView(port, {
      ...surroundingsIn(port.container, device),
      // Two ways of running a circuit can be compared on a device.
      adapterMode() {
        const { __SCHEMA_RUNTIME_ADAPTER_MODE__: mode, __SCHEMA_RUNTIME_ADAPTER_SHADOW__: shadow } =
          globalThis as Switches
        // `map` calls `storage.get` detached and with the index as second argument, so it must
        // work without `this`.
        const [storedMode, storedShadow] = ['schemaRuntimeAdapterMode', 'schemaRuntimeAdapterShadow'].map(storage.get)
        return chooseAdapterMode(mode, storedMode, shadow, storedShadow)
      },
      place() {
        const { left: x, top: y } = port.container.getBoundingClientRect()
        return { x, y, window: { width: innerWidth, height: innerHeight } }
      },
    }),
}

export default view
