import type { ManualClock } from '#clock.ts'
import { FramedPage } from '#view/frame/testing/framed-page.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import { EditorRenderBridge } from '#view/wiring/controller/editor-render-bridge.ts'
import { fetchLateDevices } from '#view/wiring/devices/index.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import type { Router } from '#view/wiring/routing/route.ts'

// Devices come in the order in which they are asked for, as once the panel has stood for a moment.
await fetchLateDevices()

/** Plays the page in a test, against the real panel. */
export class TestPage extends FramedPage<Commands, Events, EditorRenderBridge> {
  constructor(platform?: string, newRouter: (clock: ManualClock) => Router = directRouter) {
    super(
      (port, around) =>
        new EditorRenderBridge(port, { ...around, runMode: 'guarded', newRouter: () => newRouter(this.clock) }),
      platform,
    )
  }
}

/** A page whose view is ready. */
export async function openPage(platform?: string): Promise<TestPage> {
  const page = await new TestPage(platform).wait()
  page.events.length = 0
  return page
}
