import type { CanvasApp } from '#view/canvas/index.ts'
import type { PanelView } from '#view/wiring/drawing/panel-view.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { ControlManager } from '#view/wiring/scene/control-manager.ts'
import type { Selection } from './selection.ts'

/** What the gestures on a panel work with. */
export interface Hands {
  readonly app: CanvasApp
  readonly panel: Panel
  readonly view: PanelView
  readonly scenes: ControlManager
  readonly selection: Selection
}
