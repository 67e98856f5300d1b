import type { CanvasApp, Point } from '#view/canvas/index.ts'
import type { GuideLineLayer } from './drawing/guide-lines.ts'
import type { SheetView } from './drawing/sheet-view.ts'
import type { Edits } from './edits.ts'
import type { Modes } from './modes.ts'
import type { Selection } from './selection.ts'
import type { Sheet } from './sheet.ts'
import type { HeldButtons } from './touch/held-buttons.ts'

/** What lies at hand for whoever works on the sheet. */
export interface Desk {
  readonly app: CanvasApp
  readonly sheet: Sheet
  readonly view: SheetView
  readonly guides: GuideLineLayer
  readonly selection: Selection
  readonly modes: Modes
  readonly edits: Edits
  readonly buttons: HeldButtons
  /** Shows what a finger hides while it draws a line; null when it has ended. */
  magnify(at: Point | null): void
  /** `cancel` is called when something else changes the sheet meanwhile. Gives back what ends that. */
  whileGesture(cancel: () => void): () => void
}
