import type { Clock } from '#clock.ts'
import type { SceneJson } from '#view/schematic/model/scene-json.ts'
import { keepApart } from '#view/schematic/wires/keep-apart.ts'
import type { Sheet } from './sheet.ts'

/** So long a new drawing may keep everybody waiting for its lines; one with many takes long enough to be drawn. */
const AT_OPENING_MS = { few: 600, many: 30 }
const MANY = 400
/** So long an edit may keep the next picture waiting. */
const AT_EDIT_MS = 8
/** What is left is done in turns, with time between them for fingers and frames. */
const TURN_MS = 12
const PAUSE_MS = 20
/** All lines are drawn anew: not after each turn. */
const PICTURE_MS = 700

export interface LineWorkHost {
  readonly sheet: Sheet
  readonly clock: Clock
  /** Lines run otherwise than before. */
  onChange(): void
}

/**
 * What lines have to be led for beside the way that an edit gives them. A drawing that was written, not drawn, has lines
 * without a way; an edit may leave lines that look joined to others. What takes long is done after the next picture.
 */
export class LineWork {
  private readonly host: LineWorkHost
  /** Belongs to the last edit. */
  private parting: Generator | undefined
  /** Belongs to nobody: it can be left at any time. */
  private leading: Generator | undefined
  /** Lines that came without a way. */
  private readonly fresh = new Set<string>()
  private drawnAt = 0
  private cancel: (() => void) | undefined

  constructor(host: LineWorkHost) {
    this.host = host
  }

  /** Another scene stands on the sheet. */
  opened() {
    const { lineManager } = this.host.sheet
    this.parting = undefined
    this.fresh.clear()
    for (const line of lineManager.getAll()) if (lineManager.isWaiting(line)) this.fresh.add(line.id)
    this.begin(AT_OPENING_MS[this.fresh.size < MANY ? 'few' : 'many'])
  }

  /** The drawing was `before`. */
  edited(before: SceneJson) {
    this.parting = this.leadEdited(before)
    this.begin(AT_EDIT_MS)
  }

  /** Before anybody looks at the drawing or changes it: its last edit is complete then. */
  finishEdit() {
    if (!this.parting) return
    for (const _ of this.parting);
    this.parting = undefined
    this.host.onChange()
  }

  destroy() {
    this.cancel?.()
  }

  private begin(ms: number) {
    this.leading = this.fresh.size > 0 ? this.leadFresh() : undefined
    this.drawnAt = this.host.clock.now()
    this.work(ms)
  }

  private work(ms: number) {
    const { clock, onChange } = this.host
    this.cancel?.()
    const until = clock.now() + ms
    let wasParting = false
    while (this.parting || this.leading) {
      if (clock.now() > until) {
        this.cancel = clock.after(PAUSE_MS, () => this.work(TURN_MS))
        if (clock.now() - this.drawnAt > PICTURE_MS) this.show()
        return
      }
      if (this.parting) {
        wasParting = true
        if (this.parting.next().done) this.parting = undefined
      } else if (this.leading?.next().done) this.leading = undefined
    }
    if (wasParting || this.cancel) onChange()
    this.cancel = undefined
  }

  private show() {
    this.drawnAt = this.host.clock.now()
    this.host.onChange()
  }

  private *leadEdited(before: SceneJson) {
    const { sheet } = this.host
    while (sheet.lineManager.leadHanging()) yield
    yield* keepApart(sheet, before)
  }

  private *leadFresh() {
    const { sheet } = this.host
    while (sheet.lineManager.leadNext()) yield
    const { lines, ...scene } = sheet.export()
    yield* keepApart(sheet, { ...scene, lines: lines.filter(({ id }) => !this.fresh.has(id)) })
    this.fresh.clear()
  }
}
