import type { CanvasApp } from '#view/canvas/index.ts'
import type { PanelView } from '#view/wiring/drawing/panel-view.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { ControlManager } from '#view/wiring/scene/control-manager.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Selection } from './selection.ts'

/** What the gestures on a panel work with. */
export interface Hands {
  readonly app: CanvasApp
  readonly panel: Panel
  readonly view: PanelView
  readonly scenes: ControlManager
  readonly selection: Selection
  /** Shows the place under a finger enlarged beside it, until it is told null. */
  readonly magnify: (at: Point | null) => void
  /** The delete bar comes or goes: what the page shows at the lower edge should make room. */
  readonly onDeleteBar?: (visible: boolean) => void
  /** A wire was dropped where there is no pin. */
  readonly onWireLost?: () => void
}
