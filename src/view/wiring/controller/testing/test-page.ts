import { FramedPage } from '#view/frame/testing/framed-page.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'
import { EditorRenderBridge } from '#view/wiring/controller/editor-render-bridge.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'

/** Plays the page in a test, against the real panel. */
export class TestPage extends FramedPage<Commands, Events, EditorRenderBridge> {
  constructor(platform?: string) {
    super(
      (port, around) => new EditorRenderBridge(port, { ...around, runMode: 'guarded', newRouter: directRouter }),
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
