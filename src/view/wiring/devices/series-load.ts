import type { Pin } from '#view/wiring/wires/pin.ts'
import { Sprite } from './sprite.ts'
import { isHot, isInSeries } from './supply.ts'

/** With less it neither shines nor warms, though a current flows: it has next to nothing behind a coil or two. */
const LEAST_VOLTS = 20

/** A lamp or heater passes the live side on, so that several in series share the voltage. */
export abstract class SeriesLoad extends Sprite {
  override passesOn(pin: Pin): Pin | null {
    return isHot(pin.pinType) ? this.pin(3 - pin.index) : null
  }

  protected get isInSeries() {
    return isInSeries(this.pin(1), this.pin(2))
  }

  protected get isFed() {
    if (!this.isInSeries) return this.isAcross(1, 2)
    return this.circuit.voltageAcross(this.pin(1), this.pin(2)) > LEAST_VOLTS
  }
}
