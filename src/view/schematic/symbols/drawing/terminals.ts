/*
 * Enters a symbol's pins in the shared pin table when built, then recolours those rows on each
 * `refresh` from what the pins carry. Rows, places and `pinList` are matched by index, so the list
 * must keep its order and length afterwards. Places are read once and are relative to the owner,
 * which carries the terminals along when it moves.
 */
import { Ellipse, type Group, type Pin as PinRow, type PinTable } from '#view/canvas/index.ts'
import { isInConflict } from '#view/schematic/circuit/live-circuit.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { CONFLICT_COLOR, isSecondaryPower, POWER_COLORS, preferredPower } from '#view/schematic/model/powers.ts'
import { symbolPins } from '#view/schematic/model/symbol-shape.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

const DEAD = '#333333'
const PENDING = '#16a34a'

/** A symbol's terminals: a dot each in the colour of what it carries, with a ring while a line goes out from it. */
export class Terminals {
  private readonly owner: Group
  private readonly symbol: SchemaSymbol
  private readonly rows: readonly PinRow[]
  private readonly rings = new Map<PinRow, Ellipse>()

  constructor(symbol: SchemaSymbol, owner: Group, table: PinTable) {
    this.owner = owner
    this.symbol = symbol
    const places = symbolPins(symbol)
    // Sources have a larger ring in their picture; only the earth sign hangs from a dot.
    const visible = symbol.symbolRole !== 'origin' || places[0]!.y < 14
    this.rows = symbol.pinList.map(({ id }, i) => {
      // The default hit size of 24 gives a reach of 12, which also sets the ring's radius.
      const { x, y, hitSize = 24 } = places[i]!
      return table.add(owner, { id, x, y, radius: 2, reach: hitSize / 2, visible })
    })
  }

  refresh() {
    this.symbol.pinList.forEach((pin, i) => {
      const row = this.rows[i]!
      const { fill, rim } = this.lookOf(pin)
      if (row.fill !== fill || row.rim !== rim) row.set({ fill, rim })
      const isPending = pin.interactionState === 'pending'
      // The map records which rows have a ring, so one is added or removed just when the state
      // changes.
      if (isPending !== this.rings.has(row)) this.ring(row, isPending)
    })
  }

  /** What a converter feeds is ringed in its colour. */
  private lookOf(pin: SchemPin): { fill: string; rim: string | null } {
    // The order of the cases matters: a pin with a power of its own is coloured by it before
    // emptiness or conflict is looked at.
    const { originPower, powerSet, powers } = pin
    if (originPower && this.symbol.symbolRole === 'origin') return { fill: POWER_COLORS[originPower], rim: null }
    if (originPower) return { fill: '#ffffff', rim: POWER_COLORS[originPower] }
    if (powerSet.size === 0) return { fill: DEAD, rim: null }
    if (isInConflict(pin)) return { fill: CONFLICT_COLOR, rim: null }
    // PE counts only at an earthed pin. If no kind is found among what remains, the dot looks dead
    // although `powerSet` is not empty.
    const shown = powers.filter((power) => power !== 'PE' || pin.isEarthed)
    const kind = preferredPower(shown) ?? shown.find((power) => !isSecondaryPower(power))
    return { fill: kind ? POWER_COLORS[kind] : DEAD, rim: null }
  }

  private ring(row: PinRow, isPending: boolean) {
    if (!isPending) {
      this.rings.get(row)?.remove()
      this.rings.delete(row)
      return
    }
    const size = 2 * row.reach
    // A row at x 30 with reach 12 gets a ring from 18 to 42, centred on the dot.
    const ring = new Ellipse({ x: row.x - row.reach, y: row.y - row.reach, width: size, height: size })
    ring.set({ stroke: PENDING, strokeWidth: 3, hittable: false, order: 60 })
    this.rings.set(row, ring)
    this.owner.add(ring)
  }

  remove() {
    // Rings are children of the owner and are left to go with it.
    for (const row of this.rows) row.remove()
  }
}
