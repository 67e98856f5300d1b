import { normalizeSymbolAddress } from '#plc/address.ts'
import { type Reals, realsOf } from '#plc/reals.ts'
import { collectRungRefs } from '#plc/references.ts'
import type { LadderRung, PlcProgramDocument, SymbolEntry } from '#plc/types.ts'
import { measureRung, type RungSize } from './branches.ts'
import { editColumns, previewColumns } from './columns.ts'
import type { ElementKey } from './condition.ts'
import type { Rect } from './drawing.ts'
import { LadderMeasures } from './measures.ts'
import { type Columns, type Hook, hookX, layoutRung, type RungPicture } from './rung.ts'
import { DOCUMENT_END, LEAST_DOCUMENT_HEIGHT, LEFT_RAIL } from './sizes.ts'
import { type Header, layoutHeader } from './titles.ts'

interface RungPlace {
  rung: LadderRung
  /** The rung's id, or more than that where another has the same. */
  key: string
  index: number
  y: number
  size: RungSize
  hook: Hook | undefined
  measures: LadderMeasures
  columns: Columns
}

/** A rung at its place. It is laid out when somebody looks at it. */
export class PlacedRung {
  readonly place: RungPlace
  private laidOut: RungPicture | null

  constructor(place: RungPlace, before?: PlacedRung) {
    this.place = place
    this.laidOut = before && isSame(before.place.hook, place.hook) ? before.laidOut : null
  }

  get picture(): RungPicture {
    const { rung, size, measures, columns, hook } = this.place
    this.laidOut ??= layoutRung(rung, size, measures, columns, hook)
    return this.laidOut
  }

  /** Where an element of the rung stands in it, and whether it scrolls with the condition. */
  find(element: ElementKey | null): { area: Rect; scrolls: boolean } | undefined {
    const { inside, outside } = this.picture
    for (const sheet of [inside, outside]) {
      const target = sheet.targets.find((one) => one.does === 'select' && one.element.id === element?.id)
      if (target) return { area: target.area, scrolls: sheet === inside }
    }
  }
}

/** A whole program as plain data. */
export interface LadderLayout {
  document: PlcProgramDocument
  view: LayoutView
  measures: LadderMeasures
  columns: Columns
  /** Of the document: in a preview it may be wider than the view. */
  width: number
  height: number
  header: Header
  rungs: readonly PlacedRung[]
}

export interface LayoutView {
  width: number
  isPreview: boolean
}

/** With the layout before an edit only what the edit changed is laid out: the rest is taken over as it is. */
export function layoutDocument(document: PlcProgramDocument, view: LayoutView, before?: LadderLayout): LadderLayout {
  const known = before?.document.dialect === document.dialect && isSame(before.view, view) ? before : undefined
  const reals = realsOf(document)
  const changed = known && changedAddresses(known, document, reals)
  const measures = known && !changed?.size ? known.measures : new LadderMeasures(document, reals, !view.isPreview)
  const columns = view.isPreview ? previewColumns(document.rungs, view.width, measures) : editColumns(view.width)
  const width = view.isPreview ? Math.max(view.width, columns.rightRail + LEFT_RAIL) : view.width

  const reusable = new Map(
    known && isSame(known.columns, columns) ? known.rungs.map((placed) => [placed.place.key, placed]) : [],
  )
  const placed = new Map<string, PlacedRung>()
  const header = layoutHeader(document, width)
  let y = header.height
  for (const [index, given] of document.rungs.entries()) {
    const key = placed.has(given.id) ? `${given.id}#${index}` : given.id
    const old = reusable.get(key)
    const kept = old && isSame(old.place.rung, given) && !(changed?.size && names(given, changed)) ? old : undefined
    const rung = kept ? kept.place.rung : given
    const size = kept ? kept.place.size : measureRung(rung, measures)
    const hook = findHook(rung, y + size.centreY, placed)
    placed.set(key, new PlacedRung({ rung, key, index, y, size, hook, measures, columns }, kept))
    y += size.height
  }
  return {
    document,
    view,
    measures,
    columns,
    width,
    height: Math.max(LEAST_DOCUMENT_HEIGHT, y + DOCUMENT_END),
    header,
    rungs: [...placed.values()],
  }
}

/** A rung hangs on one that stands above it; where that is gone it begins at the left rail. */
function findHook({ branchFrom }: LadderRung, lineY: number, above: ReadonlyMap<string, PlacedRung>): Hook | undefined {
  const source = branchFrom && above.get(branchFrom.rungId)
  const x = source && hookX(branchFrom, source.picture.spans)
  return x === undefined ? undefined : { x, above: lineY - source!.place.y - source!.place.size.centreY }
}

/** The page sends copies, so what didn't change is told by its contents. */
const isSame = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b)

const namesOf = (table: readonly SymbolEntry[] = []) =>
  new Map(table.toReversed().map(({ address, symbol }) => [normalizeSymbolAddress(address), symbol]))

/** The addresses that read differently: they have another name, or hold a real number now, or no longer. */
function changedAddresses({ document, measures }: LadderLayout, after: PlcProgramDocument, reals: Reals) {
  const [old, now] = [document, after].map(({ metadata }) => namesOf(metadata.symbolTable))
  return new Set([
    ...[...old!.keys(), ...now!.keys()].filter((address) => old!.get(address) !== now!.get(address)),
    ...[...measures.reals, ...reals].filter((address) => measures.reals.has(address) !== reals.has(address)),
  ])
}

const names = (rung: LadderRung, addresses: ReadonlySet<string>) =>
  collectRungRefs(rung).some((ref) => addresses.has(normalizeSymbolAddress(ref)))
