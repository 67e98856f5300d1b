/*
 * Shows the new measures of a symbol as a draft while its handle is dragged, and writes them to
 * the symbol in one edit on lifting.
 */
import type { CanvasPointerEvent } from '#view/canvas/index.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { reshaped } from '#view/schematic/symbols/shapes.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { SheetGesture } from './sheet-gesture.ts'

/** A finger draws a box, a line, a text or a picture larger or smaller by its handle. */
export class ShapeDrag extends SheetGesture {
  private readonly symbol: SchemaSymbol
  private changes: Partial<SymbolJson> = {}

  constructor(desk: Desk, symbol: SchemaSymbol) {
    super(desk)
    this.symbol = symbol
  }

  protected follow(event: CanvasPointerEvent) {
    // The symbol stays untouched until `keep`, so each total is measured against its first size
    // and replaces the last draft.
    this.changes = reshaped(this.symbol, event.total())
    this.desk.view.showDraft(this.symbol.id, this.changes)
  }

  protected keep() {
    // `putBack` has removed the draft by now, but `changes` still holds it.
    this.desk.edits.edit('reshape', () => Object.assign(this.symbol, this.changes))
  }

  protected putBack() {
    this.desk.view.showDraft(this.symbol.id, undefined)
  }
}
