/*
 * Puts the parts that answer to fingers around one Panel and one CanvasApp and returns them all,
 * so that a test can send pointer events and look at any part afterwards.
 */
import { ManualClock } from '#clock.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import type { Router } from '#view/wiring/routing/route.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { PanelTouch } from '#view/wiring/touch/panel-touch.ts'
import { Selection } from '#view/wiring/touch/selection.ts'

/** An empty panel on a phone, with its door, its picture and fingers on it: `app.pointer('down', pin.centre)`. */
export function touchedPanel(newRouter: (clock: ManualClock) => Router = directRouter) {
  const clock = new ManualClock()
  // Router and panel share this clock, so one advance moves both. The app is advanced separately.
  const panel = new Panel({ clock, router: newRouter(clock) })
  const app = new CanvasApp({ width: 800, height: 800 })
  const scenes = new ControlManager(panel)
  const selection = new Selection(panel)
  const view = new PanelView(app, panel)
  // Comes last because it takes the parts built above. The optional callbacks of Hands are left
  // out.
  const touch = new PanelTouch({ app, panel, view, scenes, selection, magnify() {} })
  return { clock, panel, app, scenes, selection, view, touch }
}
