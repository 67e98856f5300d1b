import type { CanvasPointerEvent, Gesture } from '#view/canvas/index.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { reshaped } from '#view/schematic/symbols/shapes.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** A finger draws a box, a line, a text or a picture larger or smaller by its handle. */
export class ShapeDrag implements Gesture {
  private readonly desk: Desk
  private readonly symbol: SchemaSymbol
  private readonly forget: () => void
  private changes: Partial<SymbolJson> = {}
  private ended = false

  constructor(desk: Desk, symbol: SchemaSymbol) {
    this.desk = desk
    this.symbol = symbol
    this.forget = desk.whileGesture(() => this.cancel())
  }

  move(event: CanvasPointerEvent) {
    if (this.ended) return
    this.changes = reshaped(this.symbol, event.total())
    this.desk.view.showDraft(this.symbol.id, this.changes)
  }

  up() {
    if (!this.end()) return
    this.desk.edits.edit('reshape', () => Object.assign(this.symbol, this.changes))
  }

  cancel() {
    this.end()
  }

  private end() {
    if (this.ended) return false
    this.ended = true
    this.forget()
    this.desk.view.showDraft(this.symbol.id, undefined)
    return true
  }
}
