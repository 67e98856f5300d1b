import { SceneHistory } from './history.ts'
import type { LineWork } from './line-work.ts'
import type { Modes } from './modes.ts'
import type { Sheet } from './sheet.ts'

export interface EditHost {
  readonly sheet: Sheet
  readonly modes: Modes
  readonly lineWork: LineWork
  /** Whatever a finger is doing goes back to where it began. */
  letGo(): void
  /** The drawing is another one now. */
  onEdit(reason: string): void
}

/** The only door through which the drawing changes. Each edit is one step that can be undone. */
export class Edits {
  private readonly host: EditHost
  private readonly history = new SceneHistory()

  constructor(host: EditHost) {
    this.host = host
  }

  /** The page's name for what is drawn; see `SceneLoad`. */
  get drawing() {
    return this.history.drawing
  }

  /** Another scene has come: the history starts over with it, or it is one more step. */
  sceneLoaded(startsOver: boolean, drawing?: string) {
    const scene = this.host.sheet.export()
    if (startsOver) this.history.reset(scene, drawing)
    else this.history.record(scene, drawing)
  }

  /** Says whether the drawing has changed. What fails halfway leaves everything as it was. */
  edit(reason: string, change: () => void, drawing?: string): boolean {
    const { sheet, modes, lineWork } = this.host
    if (modes.isEditingLocked) return false
    this.host.letGo()
    lineWork.finishEdit()
    const before = sheet.export()
    this.history.refresh(before)
    try {
      change()
    } catch (error) {
      sheet.restore(before)
      throw error
    }
    if (!this.history.record(sheet.export(), drawing)) return false
    // Whoever hears of the edit and asks for the drawing gets it complete.
    lineWork.edited(before)
    this.host.onEdit(reason)
    return true
  }

  undo = () => this.goTo(this.history.undo, 'history.undo')
  redo = () => this.goTo(this.history.redo, 'history.redo')

  private goTo(step: SceneHistory['undo'], reason: string): boolean {
    const { sheet, modes, lineWork } = this.host
    if (modes.isEditingLocked) return false
    this.host.letGo()
    // Lines that were led aside after an edit belong to its step.
    lineWork.finishEdit()
    this.history.refresh(sheet.export())
    const scene = step()
    if (!scene) return false
    sheet.restore(scene)
    lineWork.opened()
    this.host.onEdit(reason)
    return true
  }
}
