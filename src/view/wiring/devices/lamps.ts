import { type End, findNetVoltages, MAINS_VOLTAGES, type Vector } from '#view/wiring/run/load-network.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { earthFaultAcross, hasDcPlus, isAcSupply } from './supply.ts'

/** Sums of the two voltage classes of a control transformer, at which an incandescent lamp only glows. */
const GLOWING: ReadonlySet<number> = new Set([-700, -600, -500])

const voltageOf = ({ reported }: Pin): Vector => MAINS_VOLTAGES.get(reported) ?? [0, 0]
const NO_VOLTAGE = 0.001

/** To the mains, the minus of a DC supply is a terminal on the way to their neutral. */
const classOf = (pin: Pin) => (pin.resolvedWireDcPolarity === 'negative' ? pin.reported : pin.reportedVoltage)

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

  override draws() {
    return this.state !== 'off'
  }

  private brightness(): 'on' | 'off' | 'halfOn' {
    const [a, b] = this.pins as [Pin, Pin]
    if (this.pins.some(({ reported, lines }) => isDead(reported) || lines.length === 0)) return 'off'
    const isInSeries = a.isBehindLoad || b.isBehindLoad
    // A part of 24 V doesn't even make it glow.
    if (hasDcPlus(a, b)) return this.circuit.has24V(a, b) && !isInSeries ? 'halfOn' : 'off'
    if (isInSeries) {
      if (!this.sharesCurrent()) return 'off'
      return a.reportedVoltage === a.reported ? 'on' : 'halfOn'
    }
    if (this.circuit.isOpen(a, b)) return 'off'
    const sum = classOf(a) + classOf(b)
    if (a.reported === b.reported || (sum < 0 && !GLOWING.has(sum))) return 'off'
    return sum < 0 ? 'halfOn' : 'on'
  }

  /** Whether current flows through it and the lamps that it hangs on. */
  private sharesCurrent(): boolean {
    const lamps = new Set<Lamp>([this])
    const ends = new Map<Pin, End>()
    let nets = 0
    for (const lamp of lamps)
      for (const pin of lamp.pins) {
        if (ends.has(pin)) continue
        const net = pin.isBehindLoad ? this.netBehind(pin) : []
        // Some meters and switches let current out to a supply, whose potential doesn't come back through them.
        const held = pin.isBehindLoad ? net.find((near) => !near.isBehindLoad) : pin
        const end = held ? voltageOf(held) : nets++
        ends.set(pin, end)
        for (const near of net) {
          if (!near.isBehindLoad) continue
          ends.set(near, end)
          if (near.owner instanceof Lamp) lamps.add(near.owner)
        }
      }
    const endsOf = ({ pins: [a, b] }: Lamp): [End, End] => [ends.get(a!)!, ends.get(b!)!]
    const loads = [...lamps].filter(({ pins }) => !pins.some(({ reported }) => isDead(reported)))
    const voltages = findNetVoltages(loads.map(endsOf), nets)
    const [a, b] = endsOf(this).map((end) => (typeof end === 'number' ? voltages[end]! : end))
    return Math.hypot(a![0] - b![0], a![1] - b![1]) > NO_VOLTAGE
  }

  /** What hangs on the lamps together with this pin, and the first pin of a supply that it leads to. */
  private netBehind(pin: Pin): Pin[] {
    const net: Pin[] = []
    for (const near of this.circuit.walk([pin])) {
      if (isDead(near.reported)) continue
      net.push(near)
      if (!near.isBehindLoad) break
    }
    return net
  }

  override earthFault() {
    return this.earthFaultBetween(this.pin(1), this.pin(2))
  }
}

/** An indicator light for 220 V AC or 24 V DC. */
class IndicatorLight extends Sprite {
  override onCircuitSettled() {
    this.setStateIfChanged(this.isFed() ? 'on' : 'off')
  }

  private isFed() {
    const [a, b] = [this.pin(1), this.pin(2)]
    if (a.lines.length === 0 || b.lines.length === 0) return false
    return this.circuit.has24V(a, b) || (!hasDcPlus(a, b) && this.isAcross(1, 2))
  }

  override earthFault() {
    return this.earthFaultBetween(this.pin(1), this.pin(2))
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
    this.setStateIfChanged(this.isAcross(1, 3, isAcSupply) ? 'on' : 'off')
  }

  override earthFault() {
    return earthFaultAcross(...this.codes(1, 2, 3, 4))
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
