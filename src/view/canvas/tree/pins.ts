import { Emitter } from '#view/canvas/emitter.ts'
import { distance, type Point } from '#view/canvas/geometry.ts'
import type { PointerEvents } from '#view/canvas/touch/pointer-event.ts'
import type { Group } from './group.ts'

export interface PinProps {
  id?: string
  data?: Record<string, unknown>
  /** The centre, in the owner's axes. */
  x: number
  y: number
  /** Half the width of the drawn disc. */
  radius?: number
  fill?: string
  /** A wider disc under the first one. */
  rim?: string | null
  visible?: boolean
  /** How far from the centre a finger still finds it. Hidden pins are found too. */
  reach?: number
  hittable?: boolean
}

/** A terminal on a node: a row with a place and a colour, far cheaper than a node. */
export class Pin {
  readonly owner: Group
  readonly table: PinTable
  id = ''
  data: Record<string, unknown> = {}
  x = 0
  y = 0
  radius = 5
  fill = '#666'
  rim: string | null = null
  visible = true
  reach = 12
  hittable = true

  constructor(table: PinTable, owner: Group, props: PinProps) {
    this.table = table
    this.owner = owner
    Object.assign(this, props)
  }

  /** The way to change a pin: plain assignments would not be drawn. */
  set(changes: Partial<PinProps>): void {
    this.owner.pinsChange()
    Object.assign(this, changes)
    this.owner.pinsChange()
  }

  remove(): void {
    this.table.remove(this)
  }
}

/** All pins of a drawing. Listens for what happens on any of them: the event's `pin` tells which. */
export class PinTable extends Emitter<PointerEvents> {
  private readonly rows = new Set<Pin>()

  get pins(): ReadonlySet<Pin> {
    return this.rows
  }

  add(owner: Group, props: PinProps): Pin {
    const pin = new Pin(this, owner, props)
    this.rows.add(pin)
    owner.pins = [...owner.pins, pin]
    return pin
  }

  remove(pin: Pin): void {
    if (this.rows.delete(pin)) pin.owner.pins = pin.owner.pins.filter((other) => other !== pin)
  }

  /** The nearest pin to a point of the layer, within the distance. */
  nearest(point: Point, within: number, accept: (pin: Pin) => boolean = () => true): Pin | null {
    let best: Pin | null = null
    let bestDistance = within
    for (const pin of this.rows) {
      const { owner } = pin
      const layer = owner.layer
      if (!layer) continue
      const far = distance(owner.fromLocal(pin, layer), point)
      if (far <= bestDistance && accept(pin)) {
        best = pin
        bestDistance = far
      }
    }
    return best
  }
}
