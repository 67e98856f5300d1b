/*
 * Marks pins or a wire by setting their selected flag and telling the panel's watchers. What show
 * marks is remembered in pins and wire, so that the next show, or clear, can take the flag off
 * again.
 */
import type { VerifyFinding } from '#view/wiring/commands.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** Marks on the panel what a finding of the checker speaks of. */
export class VerifyHighlights {
  private readonly panel: Panel
  private pins: Pin[] = []
  private wire: Wire | null = null

  constructor(panel: Panel) {
    this.panel = panel
  }

  /** Gives the terminals that the finding is about. */
  show({ type, lineId, startPinId, endPinId }: VerifyFinding): Pin[] {
    this.clear()
    const { lines, pins } = this.panel
    const start = pins.get(startPinId)
    const end = pins.get(endPinId)
    const ends = [start, end].filter((pin) => pin !== undefined)
    if (type === 'missing' || type === 'overload') {
      this.pins = ends
    } else {
      // The wire is looked up by its id first, then by its two ends if both pins exist. When
      // neither gives one, nothing is marked, yet the pins that were found are still returned.
      this.wire = lines.getShape(lineId ?? '') ?? (start && end ? lines.checkSameLine('', start, end) : null)
    }
    this.mark(true)
    return ends
  }

  clear() {
    this.mark(false)
    this.pins = []
    this.wire = null
  }

  /** What the user has chosen stays marked. */
  private mark(shown: boolean) {
    const { lines, pins } = this.panel
    for (const pin of this.pins) {
      pin.selected = shown || pin === pins.curSelectedPin
      pins.watcher?.pinChanged(pin)
    }
    // A wire may have been destroyed since it was marked.
    if (!this.wire || this.wire.destroyed) return
    this.wire.selected = shown || this.wire === lines.curSelectedLine
    lines.watcher?.wireChanged(this.wire)
  }
}
