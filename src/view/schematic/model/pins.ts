import type { PowerKind } from '#catalogue/symbols/record.ts'
import { shortId } from '#view/frame/ids.ts'
import { sortPowerKinds } from './powers.ts'

export interface PinOptions {
  id?: string
  symbolId: string
  pinIndex: number
  originPower?: PowerKind
  guideIgnore?: boolean
}

/** A terminal of a placed symbol. Its place follows from the symbol; the drawing follows this record. */
export class SchemPin {
  readonly id: string
  readonly symbolId: string
  readonly pinIndex: number
  readonly guideIgnore: boolean
  /** Ids of the lines that end here. */
  readonly lines: string[] = []
  /** What it feeds into the circuit. Converters set and clear it on their outputs. */
  originPower: PowerKind | undefined
  /** Every kind that reaches it. */
  powerSet: ReadonlySet<PowerKind> = new Set()
  /** The kinds that meet here are kept apart by a diode or a resistor. */
  allowPowerConflict = false
  /** An earth conductor ends here. */
  isEarthed = false
  /** "pending": a line is being drawn from here. "hover": its end is above. */
  interactionState: 'normal' | 'pending' | 'hover' = 'normal'

  constructor(options: PinOptions) {
    this.id = options.id ?? shortId()
    this.symbolId = options.symbolId
    this.pinIndex = options.pinIndex
    this.originPower = options.originPower
    this.guideIgnore = options.guideIgnore ?? false
  }

  addLine(lineId: string) {
    if (!this.lines.includes(lineId)) this.lines.push(lineId)
  }

  removeLine(lineId: string) {
    const place = this.lines.indexOf(lineId)
    if (place >= 0) this.lines.splice(place, 1)
  }

  setPowerSet(kinds?: Iterable<PowerKind>) {
    this.powerSet = new Set(kinds)
  }

  get powers(): PowerKind[] {
    return sortPowerKinds(this.powerSet)
  }
}

/** All terminals of the sheet in the order in which they were made. */
export class PinManager {
  readonly pinMap = new Map<string, SchemPin>()

  reset() {
    this.pinMap.clear()
  }

  createPin(options: PinOptions): SchemPin {
    return this.adopt(new SchemPin(options))
  }

  adopt(pin: SchemPin): SchemPin {
    this.pinMap.set(pin.id, pin)
    return pin
  }

  removePin(pinId: string) {
    this.pinMap.delete(pinId)
  }

  get = (pinId: string) => this.pinMap.get(pinId)
  getAll = (): SchemPin[] => [...this.pinMap.values()]

  clearPowerState() {
    for (const pin of this.pinMap.values()) pin.setPowerSet()
  }
}
