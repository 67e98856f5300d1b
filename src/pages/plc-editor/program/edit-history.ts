import type { PlcProgramDocument } from '#plc/types.ts'

/** What one edit was about. Values that are changed again at once, as by a held button, make one step. */
export interface EditKind {
  /** "structure": what the program is made of; never joined with another edit. */
  category: 'structure' | 'parameter'
  /** The text that was edited, such as "metadata.name". */
  field?: string
}

interface Entry extends EditKind {
  before: PlcProgramDocument
  after: PlcProgramDocument
  /** Milliseconds. */
  timestamp: number
}

const MOST_ENTRIES = 50
const MERGE_MS = 500

const canMerge = (last: Entry | undefined, next: Entry): last is Entry =>
  last?.category === 'parameter' &&
  next.category === 'parameter' &&
  last.field === next.field &&
  next.timestamp - last.timestamp < MERGE_MS

/** The steps that can be taken back. Documents are never changed in place, so they are kept as they are. */
export class PlcEditHistory {
  private entries: Entry[] = []
  /** Of the last step that holds; -1 when there is none. */
  private current = -1

  push(entry: Entry) {
    this.entries.length = this.current + 1
    const last = this.entries.at(-1)
    if (canMerge(last, entry)) {
      this.entries[this.current] = { ...last, after: entry.after, timestamp: entry.timestamp }
      return
    }
    this.entries.push(entry)
    if (this.entries.length > MOST_ENTRIES) this.entries.shift()
    this.current = this.entries.length - 1
  }

  get canUndo() {
    return this.current >= 0
  }
  get canRedo() {
    return this.current < this.entries.length - 1
  }

  undo(): PlcProgramDocument | undefined {
    if (!this.canUndo) return undefined
    this.current -= 1
    return this.entries[this.current + 1]!.before
  }

  redo(): PlcProgramDocument | undefined {
    if (!this.canRedo) return undefined
    this.current += 1
    return this.entries[this.current]!.after
  }

  clear() {
    this.entries = []
    this.current = -1
  }
}
