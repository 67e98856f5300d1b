/*
 * Runs a bare editor view in a simulated page and records each resize of its canvas. The page
 * reports its room before the canvas exists, again unchanged, and then with a new size.
 */
import { expect, test } from 'vitest'
import type { Handlers } from '#view/bridge/messages.ts'
import type { CanvasApp } from '#view/canvas/index.ts'
import type { FrameCommands, FrameEvents } from './commands.ts'
import { EditorView } from './editor-view.ts'
import { FramedPage } from './testing/framed-page.ts'

const sizes: string[] = []

class PlainView extends EditorView<FrameCommands, FrameEvents, { destroy(): void }> {
  protected readonly runtimeName = 'plain'
  protected readonly viewSettings = {}
  /**
   * Set only after the base constructor has run, which works because that constructor merely
   * schedules the start.
   */
  protected readonly handlers: Handlers<FrameCommands> = this.frameHandlers

  protected openEditor(app: CanvasApp) {
    app.on('resize', ({ width, height }) => sizes.push(`${width} x ${height}`))
    return { destroy() {} }
  }
}

test('a canvas is not drawn again for the size it was made for, but for each new one', async () => {
  const page = new FramedPage<FrameCommands, FrameEvents, PlainView>((port, around) => new PlainView(port, around))
  page.tellRoom()
  await page.wait()
  page.tellRoom()
  // Well past the 120 ms by which a resize is delayed, so a needless one would show up.
  await page.wait(1000)
  expect(sizes).toEqual([])
  page.room = { width: 700, height: 390 }
  page.tellRoom()
  await page.wait(1000)
  expect(sizes).toEqual(['700 x 390'])
})
