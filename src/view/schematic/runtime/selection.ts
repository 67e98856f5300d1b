import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { SchemLine } from '#view/schematic/wires/line.ts'
import type { Sheet } from './sheet.ts'

/** What the user has chosen, or what a finger is about to do. Never more than one of these. */
export type Target =
  | { kind: 'none' }
  | { kind: 'symbol'; id: string }
  /** One of the lines that lay under the tap, and whether its stretches can be pushed. */
  | { kind: 'line'; picked: readonly string[]; index: number; canBend: boolean }
  | { kind: 'group'; ids: ReadonlySet<string> }
  /** The first terminal of a line. */
  | { kind: 'pin'; id: string }
  /** A line on its way from a terminal, and the one that it would end at now. */
  | { kind: 'wire'; from: string; to?: string }

const NOTHING: Target = { kind: 'none' }

/** What is chosen, by ids: it holds on to a symbol that an undo puts back in its place. */
export class Selection {
  private chosen: Target = NOTHING
  /** Symbols that a finding is about, shown with the chosen one. */
  private related: ReadonlySet<string> = new Set()
  /** Lines that it is about. */
  relatedLines: ReadonlySet<string> = new Set()
  private readonly sheet: Sheet
  private readonly watchers = new Set<() => void>()

  constructor(sheet: Sheet) {
    this.sheet = sheet
  }

  watch(watcher: () => void) {
    this.watchers.add(watcher)
  }

  get target(): Target {
    return this.chosen
  }

  get symbol(): SchemaSymbol | undefined {
    return this.chosen.kind === 'symbol' ? this.sheet.symbols.get(this.chosen.id) : undefined
  }

  get line(): SchemLine | undefined {
    const { chosen } = this
    return chosen.kind === 'line' ? this.sheet.lineManager.get(chosen.picked[chosen.index]) : undefined
  }

  get group(): SchemaSymbol[] {
    if (this.chosen.kind !== 'group') return []
    return Array.from(this.chosen.ids, (id) => this.sheet.symbols.get(id)).filter((symbol) => symbol !== undefined)
  }

  /** The other symbols of the chosen one's device, and what a finding speaks of. */
  get linked(): ReadonlySet<string> {
    const members = this.sheet.deviceRegistry.get(this.symbol?.deviceId)?.members ?? []
    return new Set([...members, ...this.related])
  }

  select(target: Target, related: Iterable<string> = [], relatedLines: Iterable<string> = []) {
    this.chosen = target
    this.related = new Set(related)
    this.relatedLines = new Set(relatedLines)
    this.tell()
  }

  clear() {
    if (this.chosen.kind !== 'none' || this.related.size > 0) this.select(NOTHING)
  }

  /** A tap on lines. No finger hits the same place twice: where the same ones lie, it goes on to the next. */
  pick(lines: readonly SchemLine[]) {
    const ids = lines.map(({ id }) => id)
    const { chosen } = this
    if (chosen.kind === 'line' && chosen.picked.length === ids.length && ids.every((id) => chosen.picked.includes(id)))
      this.select({ ...chosen, index: (chosen.index + 1) % ids.length, canBend: ids.length === 1 && chosen.canBend })
    else this.select({ kind: 'line', picked: ids, index: 0, canBend: false })
  }

  /** False when only one line lay there. */
  switchPicked(): boolean {
    const { chosen } = this
    if (chosen.kind !== 'line' || chosen.picked.length < 2) return false
    this.select({ ...chosen, index: (chosen.index + 1) % chosen.picked.length, canBend: false })
    return true
  }

  /** Something on the sheet has changed: what is gone is chosen no more. */
  review() {
    const { chosen, sheet } = this
    if (chosen.kind === 'line') {
      const picked = chosen.picked.filter((id) => sheet.lineManager.get(id))
      const index = picked.indexOf(chosen.picked[chosen.index]!)
      this.chosen = index < 0 ? NOTHING : { ...chosen, picked, index }
    } else if (chosen.kind === 'group') {
      const ids = new Set([...chosen.ids].filter((id) => sheet.symbols.has(id)))
      this.chosen = ids.size === 0 ? NOTHING : { ...chosen, ids }
    } else if (chosen.kind === 'symbol' && !sheet.symbols.has(chosen.id)) this.chosen = NOTHING
    else if (chosen.kind === 'pin' && !sheet.pinManager.get(chosen.id)) this.chosen = NOTHING
    if (this.chosen.kind === 'none') this.related = this.relatedLines = new Set()
    this.tell()
  }

  private tell() {
    for (const watcher of this.watchers) watcher()
  }
}
