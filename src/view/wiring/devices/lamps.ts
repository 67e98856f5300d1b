import { TRANSFORMER_VOLTS } from '#view/wiring/run/readings.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { type Family, of } from './family.ts'
import { SeriesLoad } from './series-load.ts'
import { Sprite } from './sprite.ts'
import { hasDcPlus, isAcSupply, isBelowMains, isHot, isInSeries } from './supply.ts'

/** An incandescent lamp for 220 V. */
class Lamp extends SeriesLoad {
  override onCircuitSettled() {
    this.setStateIfChanged(this.brightness())
  }

  private brightness(): 'on' | 'off' | 'halfOn' {
    const [a, b] = this.pins as [Pin, Pin]
    if (a.lines.length === 0 || b.lines.length === 0) return 'off'
    // A part of 24 V doesn't even make it glow.
    if (hasDcPlus(a, b)) return this.circuit.has24V(a, b) && !this.isInSeries ? 'halfOn' : 'off'
    if (!this.isFed) return 'off'
    const classes = this.voltages(1, 2)
    return classes.some((voltage) => TRANSFORMER_VOLTS.get(voltage)) && !classes.some(isHot) ? 'halfOn' : 'on'
  }
}

/** An indicator light for 220 V shines with a little less, as two in series between two phases do. */
const LEAST_INDICATOR_VOLTS = 180

/** An indicator light for 220 V AC or 24 V DC. */
class IndicatorLight extends Sprite {
  override onCircuitSettled() {
    this.setStateIfChanged(this.isFed() ? 'on' : 'off')
  }

  private isFed() {
    const [a, b] = [this.pin(1), this.pin(2)]
    if (a.lines.length === 0 || b.lines.length === 0) return false
    if (this.circuit.has24V(a, b)) return true
    if (!isInSeries(a, b)) return !hasDcPlus(a, b) && this.isAcross(1, 2)
    return this.isAcross(1, 2) || this.circuit.voltageAcross(a, b) > LEAST_INDICATOR_VOLTS
  }
}

class Buzzer extends IndicatorLight {
  override setState(state: string) {
    super.setState(state)
    if (state === 'on') this.playAudio('5', true)
    else this.stopAudio()
  }
}

/** Pins 1 and 2 are the contacts of one end, 3 and 4 those of the other. */
class LampTube extends Sprite {
  override onCircuitSettled() {
    const works = this.isAcross(1, 3, isAcSupply) && !isBelowMains(this.pin(1), this.pin(3))
    this.setStateIfChanged(works ? 'on' : 'off')
  }
}

export const lamps = {
  LampSprite: of(Lamp),
  LampTubeSprite: of(LampTube),
  RedLightSprite: of(IndicatorLight),
  GreenLightSprite: of(IndicatorLight),
  BlueLightSprite: of(IndicatorLight),
  YellowLightSprite: of(IndicatorLight),
  WhiteLightSprite: of(IndicatorLight),
  BuzzerSprite: of(Buzzer),
} satisfies Family
