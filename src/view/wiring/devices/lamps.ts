import { DC_LOAD_24V_EITHER } from '#view/wiring/run/dc-nets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isAcrossLoad, isAcSupply, isLeakage } from './supply.ts'

/** Sums of the two voltage classes of a low DC supply, at which an incandescent lamp only glows. */
const GLOWING: ReadonlySet<number> = new Set([-100, -700, -600, -500])

const isLiveSide = (code: number) => code === POTENTIAL.live || code > POTENTIAL.earth
const isDead = (code: number) => code === POTENTIAL.none || code === POTENTIAL.earth

/** An incandescent lamp. It passes the live side on, so that lamps in series light together. */
class Lamp extends Sprite {
  override passesOn(pin: Pin): Pin | null {
    return isLiveSide(pin.pinType) ? this.pin(3 - pin.index) : null
  }

  override onCircuitSettled() {
    this.setStateIfChanged(this.brightness())
  }

  private brightness(): 'on' | 'off' | 'halfOn' {
    if (this.pins.some(({ reported, lines }) => isDead(reported) || lines.length === 0)) return 'off'
    const { kind } = this.circuit.resolveDcLoadSupply(this.pin(1), this.pin(2))
    if (kind === 'pending' || kind === 'open') return 'off'
    const [ends, others] = [this.fedEnds(this.pin(1)), this.fedEnds(this.pin(2))]
    for (const a of ends)
      for (const b of others) {
        if (a.reported === b.reported) continue
        const sum = a.reportedVoltage + b.reportedVoltage
        return sum >= 0 ? 'on' : GLOWING.has(sum) ? 'halfOn' : 'off'
      }
    return 'off'
  }

  /** Where the current on this side comes from or goes to: the pin itself, or ends of the lamps that it hangs on. */
  private fedEnds(pin: Pin, seen = new Set<Pin>(this.pins)): Pin[] {
    if (!pin.isBehindLoad) return isDead(pin.reported) ? [] : [pin]
    const ends: Pin[] = []
    for (const near of this.circuit.walk([pin])) {
      if (seen.has(near) || !(near.owner instanceof Lamp)) continue
      const far = near.owner.pin(3 - near.index)
      seen.add(near).add(far)
      ends.push(...near.owner.fedEnds(far, seen))
    }
    return ends
  }

  override isLeaking() {
    const { kind } = this.circuit.resolveDcLoadSupply(this.pin(1), this.pin(2))
    return kind === 'not-dc' && isLeakage(...this.codes(1, 2))
  }
}

/** An indicator light for 220 V AC or 24 V DC. */
class IndicatorLight extends Sprite {
  /** Only then an end on earth is a leakage: a DC circuit may well be earthed. */
  private isOnMains = false

  override onCircuitSettled() {
    this.setStateIfChanged(this.isFed() ? 'on' : 'off')
  }

  private isFed() {
    const [a, b] = [this.pin(1), this.pin(2)]
    const isWired = a.lines.length > 0 && b.lines.length > 0
    const { kind } = this.circuit.resolveDcLoadSupply(a, b, DC_LOAD_24V_EITHER)
    this.isOnMains = isWired && kind === 'not-dc'
    return this.isOnMains ? isAcrossLoad(a.reported, b.reported) : isWired && kind === 'powered'
  }

  override isLeaking() {
    return this.isOnMains && isLeakage(...this.codes(1, 2))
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
    this.setStateIfChanged(isAcSupply(this.code(1), this.code(3)) ? 'on' : 'off')
  }

  override isLeaking() {
    return isLeakage(...this.codes(1, 2, 3, 4))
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
