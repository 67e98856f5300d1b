import { DC_LOAD_24V_EITHER } from '#view/wiring/run/dc-nets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isAcrossLoad, isAcSupply, isLeakage } from './supply.ts'

/** Sums of the two voltage classes of a low DC supply, at which an incandescent lamp only glows. */
const GLOWING: ReadonlySet<number> = new Set([-100, -700, -600, -500])

/** An incandescent lamp. It passes the live side on, so that lamps in series light together, each by the others. */
class Lamp extends Sprite {
  override neighbours(pin: Pin): readonly Pin[] {
    const other = this.pin(3 - pin.index)
    const { reported } = pin
    const isFed = reported === POTENTIAL.live || reported > POTENTIAL.earth
    return isFed && (other.reported === POTENTIAL.none || other.reported === reported) ? [other] : []
  }

  override conductsShort() {
    return false
  }

  override onCircuitSettled() {
    this.setStateIfChanged(this.brightness())
  }

  private brightness(): 'on' | 'off' | 'halfOn' {
    const { none, earth } = POTENTIAL
    if (this.pins.some(({ reported, lines }) => reported === none || reported === earth || lines.length === 0))
      return 'off'
    const { kind } = this.circuit.resolveDcLoadSupply(this.pin(1), this.pin(2))
    if (kind === 'pending' || kind === 'open') return 'off'
    if (this.code(1) === this.code(2)) return this.isInChain(this.code(1)) ? 'on' : 'off'
    const sum = this.voltage(1) + this.voltage(2)
    if (sum >= 0) return 'on'
    return GLOWING.has(sum) ? 'halfOn' : 'off'
  }

  /** Both ends carry the same: it shines when it leads to a lamp that lies between this potential and another one. */
  private isInChain(code: number) {
    const lit = [...this.circuit.sprites].flatMap((device) => (device instanceof Lamp ? device.endAt(code) : []))
    return this.circuit.checkVisiable([this.pin(1)], lit).isVisiable
  }

  private endAt(code: number): Pin[] {
    const { none, earth } = POTENTIAL
    const [a, b] = [this.code(1), this.code(2)]
    if (a === b || [a, b].some((end) => end === none || end === earth)) return []
    return this.pins.filter((pin) => pin.reported === code)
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
