import type { Contact, PowerKind } from '#catalogue/symbols/record.ts'
import { isBarrier } from '#view/schematic/circuit/contacts.ts'
import { closedContacts, type LiveSymbol } from '#view/schematic/circuit/sheet.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import {
  CONFLICT_COLOR,
  hasPowerConflict,
  isPhasePower,
  isSecondaryPower,
  POWER_COLORS,
  sortPowerKinds,
} from '#view/schematic/model/powers.ts'
import { Currents, isReturnPower } from './currents.ts'
import { findEarthLines, type WiredSheet } from './earth-lines.ts'

interface Line {
  readonly id: string
  readonly startPinId: string
  readonly endPinId: string
}

/** A way on from a terminal: along a line, or through its symbol. */
interface Link {
  to: SchemPin
  contact?: Contact
  /** Against the contact's own direction. */
  isBack?: boolean
}

const DEAD_COLOUR = '#333333'

/** What the lines of a sheet carry, as the last run of its circuit left it. Good until the next run or edit. */
export class LinePowers {
  private readonly sheet: WiredSheet
  private readonly links = new Map<SchemPin, readonly Link[]>()
  private readonly distances = new Map<PowerKind, ReadonlyMap<SchemPin, number>>()
  private currents: Currents | undefined
  private foundEarthLines: ReadonlySet<string> | undefined

  constructor(sheet: WiredSheet) {
    this.sheet = sheet
  }

  colourOf(line: Line): string {
    const { kind, isConflict } = this.carried(line)
    if (kind) return POWER_COLORS[kind]
    return isConflict ? CONFLICT_COLOR : DEAD_COLOUR
  }

  /** Where the current flows while it is shown: 1 to the line's end, -1 to its start, 0 nowhere. */
  flowOf(line: Line): 1 | -1 | 0 {
    const { kind, isConflict } = this.carried(line)
    if (kind === 'PE' || (!kind && isConflict)) return 0
    this.currents ??= new Currents(this.sheet)
    return this.currents.flowOf(line.id)
  }

  /** Whether an earth conductor ends here. */
  isEarthed = ({ originPower, lines }: SchemPin) => originPower === 'PE' || lines.some((id) => this.earthLines.has(id))

  private get earthLines(): ReadonlySet<string> {
    this.foundEarthLines ??= findEarthLines(this.sheet)
    return this.foundEarthLines
  }

  private endsOf({ startPinId, endPinId }: Line): [SchemPin, SchemPin] | undefined {
    const { pinManager } = this.sheet
    const [start, end] = [pinManager.get(startPinId), pinManager.get(endPinId)]
    return start && end && [start, end]
  }

  /** The kind that a line shows; none when it carries none, or several that must not meet. */
  private carried(line: Line): { kind?: PowerKind; isConflict: boolean } {
    const ends = this.endsOf(line)
    if (!ends) return { isConflict: false }
    const kinds = sortPowerKinds(ends.flatMap(({ powerSet }) => [...powerSet]))
    const isConflict = hasPowerConflict(kinds) && !ends.some(({ allowPowerConflict }) => allowPowerConflict)
    if (isConflict) return { isConflict }
    if (kinds.includes('PE') && this.earthLines.has(line.id)) return { kind: 'PE', isConflict }
    const working = kinds.filter((kind) => kind !== 'PE')
    const mains = working.filter((kind) => !isSecondaryPower(kind))
    if (mains.length > 1) return { kind: this.onlySource(ends, mains) ?? this.nearestSource(ends, mains), isConflict }
    // Current transformers with a common earth meet there.
    return { kind: mains[0] ?? this.nearestSource(ends, working), isConflict }
  }

  private symbolOf = (pin: SchemPin): LiveSymbol | undefined => this.sheet.symbols.get(pin.symbolId)

  /** The one kind that feeds what is joined to these terminals without a diode or resistor between. */
  private onlySource(ends: readonly SchemPin[], kinds: readonly PowerKind[]): PowerKind | undefined {
    const seen = new Set(ends)
    // The set grows while it is walked.
    for (const pin of seen)
      for (const { to, contact } of this.linksOf(pin)) if (!contact || !isBarrier(contact)) seen.add(to)
    const fed = new Set(
      Array.from(seen, ({ originPower }) => originPower).filter((kind) => kind && kinds.includes(kind)),
    )
    return fed.size === 1 ? [...fed][0] : undefined
  }

  private nearestSource(ends: readonly SchemPin[], kinds: readonly PowerKind[]): PowerKind | undefined {
    const far = (kind: PowerKind) => Math.min(...ends.map((pin) => this.distance(pin, kind)))
    return kinds.toSorted((one, other) => far(one) - far(other))[0]
  }

  private distance = (pin: SchemPin, kind: PowerKind) => this.distancesFrom(kind).get(pin) ?? Number.POSITIVE_INFINITY

  private distancesFrom(kind: PowerKind): ReadonlyMap<SchemPin, number> {
    const known = this.distances.get(kind)
    if (known) return known
    const found = new Map<SchemPin, number>()
    for (const pin of this.sheet.pinManager.getAll()) if (pin.originPower === kind) found.set(pin, 0)
    // The map grows while it is walked.
    for (const [pin, far] of found)
      for (const link of this.linksOf(pin)) if (!found.has(link.to) && lets(link, kind)) found.set(link.to, far + 1)
    this.distances.set(kind, found)
    return found
  }

  private linksOf(pin: SchemPin): readonly Link[] {
    const known = this.links.get(pin)
    if (known) return known
    const links: Link[] = []
    const { lineManager, pinManager } = this.sheet
    for (const id of pin.lines) {
      const line = lineManager.get(id)
      const other = line && pinManager.get(line.startPinId === pin.id ? line.endPinId : line.startPinId)
      if (other) links.push({ to: other })
    }
    const symbol = this.symbolOf(pin)
    for (const contact of symbol ? closedContacts(symbol, this.sheet) : []) {
      const { from, to } = contact
      if (from === pin.pinIndex) links.push({ to: symbol!.pinList[to]!, contact })
      if (to === pin.pinIndex) links.push({ to: symbol!.pinList[from]!, contact, isBack: true })
    }
    this.links.set(pin, links)
    return links
  }
}

function lets({ contact, isBack }: Link, kind: PowerKind): boolean {
  if (contact?.direction !== 'diode') return true
  return isBack ? isReturnPower(kind) : isPhasePower(kind) || kind === 'DC_POS'
}
