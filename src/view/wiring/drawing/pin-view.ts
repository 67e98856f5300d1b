/*
 * Keeps one pin's row in the shared table, and the ring around it, in step with the pin. The
 * constructor adds the row unseen and calls `update`, which has to run again after each change of
 * the pin. The row and the ring share one owner node, so they move together.
 */
import type { Group, Pin as PinRow, PinTable } from '#view/canvas/index.ts'
import { PIN_SIZE, type Pin } from '#view/wiring/wires/pin.ts'
import { DC_COLOUR, DEAD_COLOUR, POTENTIAL, potentialColour } from '#view/wiring/wires/potentials.ts'
import { PinPulse } from './pin-pulse.ts'
import { RIM_SHADE, shadeColour } from './wire-style.ts'

const MIDDLE = PIN_SIZE / 2
/** The metal post inside its rim. */
const POST_RADIUS = 4

const pinColour = ({ resolvedWireDcPolarity: dc, pinType, isEarthed }: Pin) =>
  dc === 'inherit' || isEarthed ? (potentialColour(pinType) ?? DEAD_COLOUR) : DC_COLOUR[dc]

/** A pin as drawn: a metal post once a wire holds on to it, and a ring while it is chosen. */
export class PinView {
  readonly row: PinRow
  private readonly pin: Pin
  private pulse: { node: PinPulse; of: string } | null = null

  constructor(pin: Pin, owner: Group, table: PinTable) {
    this.pin = pin
    // A supply is drawn at its own place.
    const { x, y } = pin.owner ? pin : { x: 0, y: 0 }
    const centre = { x: x + MIDDLE, y: y + MIDDLE }
    this.row = table.add(owner, {
      ...centre,
      id: pin.id,
      radius: POST_RADIUS,
      visible: false,
      reach: MIDDLE + pin.reach,
    })
    this.update()
  }

  update() {
    const { pin, row } = this
    this.followPulse()
    // A pending pin keeps the colour and visibility it had; its ring has already been followed
    // above.
    if (pin.pinType === POTENTIAL.pending) return
    const fill = pinColour(pin)
    const visible = pin.lines.length > 0
    if (row.fill !== fill || row.visible !== visible || !row.rim)
      row.set({ fill, visible, rim: shadeColour(fill, RIM_SHADE) })
  }

  remove() {
    this.pulse?.node.remove()
    this.row.remove()
  }

  private followPulse() {
    const { selected, winking } = this.pin
    const wanted = selected ? 'selected' : winking ? 'winking' : ''
    // The ring's animation starts with its node, so an unchanged state must keep the node, or each
    // update would start it afresh.
    if ((this.pulse?.of ?? '') === wanted) return
    this.pulse?.node.remove()
    // Chosen wins over winking, and only a winking ring grows just once.
    this.pulse = wanted ? { node: new PinPulse(this.row, !selected), of: wanted } : null
    if (this.pulse) this.row.owner.add(this.pulse.node)
  }
}
