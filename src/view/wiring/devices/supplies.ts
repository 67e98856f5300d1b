import type { Winding } from '#view/wiring/run/device.ts'
import type { Readings } from '#view/wiring/run/readings.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, potentialColour, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isAcSupply, isBelowMains, isHot, isPhase, isThreePhase } from './supply.ts'

const { neutral, live, none, earth, pending, l1, l2, l3, s1OfLive, s1OfL1, s1OfL2, s1OfL3, s2 } = POTENTIAL

/** Flashes three times and opens. It only shows its work: the tube lights without it. */
class GlowStarter extends Sprite {
  private cancelStep: (() => void) | null = null

  override onCircuitSettled() {
    if (!isAcSupply(this.code(1), this.code(2)) || isBelowMains(this.pin(1), this.pin(2))) {
      this.cancelStep?.()
      this.cancelStep = null
      this.hideMsg()
    } else if (!this.cancelStep) this.glow(0)
  }

  private glow(step: number) {
    this.cancelStep = this.after(500, () => {
      this.cancelStep = null
      if (step === 6) {
        this.say('open')
        return
      }
      if (step % 2 === 0) this.say('glow')
      else this.hideMsg()
      this.glow(step + 1)
    })
  }
}

/** What leaves S1, by the conductor that runs through it. */
const AT_S1: ReadonlyMap<number, number> = new Map([
  [live, s1OfLive],
  [l1, s1OfL1],
  [l2, s1OfL2],
  [l3, s1OfL3],
])

/** Meters read a picture of its primary current between S1 and S2, which it feeds itself. */
class InstrumentTransformer extends Sprite {
  /** P2 lies towards the supply: what else leaves S1 leaves S2. */
  private isTurned = false

  protected override evaluate(pin: Pin) {
    // The supply reaches one end of the primary first.
    if (pin.index <= 2 && this.pin(3 - pin.index).pinType === pending) this.isTurned = pin.index === 2
  }

  /** An open secondary side is deadly: its voltage rises without a limit. */
  override onLoadsSettled(readings: Readings) {
    const isOpen = this.induces && readings.isFlowing(this.coils[0]!) && !readings.areJoined(this.induces)
    if (isOpen) this.say('open')
    else this.hideMsg()
  }

  override onSuppliesReached() {
    const [primary, , start, end] = this.pins as [Pin, Pin, Pin, Pin]
    const isOnDc = primary.resolvedWireDcPolarity !== 'inherit'
    this.induces = isOnDc ? null : this.isTurned ? [end, start] : [start, end]
    const sent = AT_S1.get(primary.pinType)
    if (isOnDc || sent === undefined) return
    this.feed(start, sent)
    if (!end.isEarthed) this.feed(end, s2)
  }

  private feed(pin: Pin, code: number) {
    pin.report(code, code, 0)
    this.circuit.updatePinType([pin], {
      colour: potentialColour(code)!,
      width: 1,
      forceColour: true,
      isSecondary: true,
    })
  }
}

/** Controls a heater; a tap drives its temperature over the limit and back. */
abstract class TemperatureController extends Sprite {
  protected alarm = false

  protected get heats() {
    return this.state === 'on' && !this.alarm
  }

  override onCircuitSettled() {
    this.switchTo(this.isAcross(1, 2, isAcSupply) ? 'on' : 'off')
  }

  /** An undo that switches it on ends an alarm too: its bubble says so. */
  override setState(state: string) {
    super.setState(state)
    this.alarm = false
  }

  override onTap() {
    if (this.state !== 'on') return false
    this.alarm = !this.alarm
    this.say(this.alarm ? 'alarm' : 'on')
    this.circuit.run()
  }

  /** The alarm contact is the last pair of pins. */
  override neighbours(pin: Pin): readonly Pin[] {
    const first = this.pins.length - 1
    return this.alarm && pin.index >= first ? [this.pin(2 * first + 1 - pin.index)] : []
  }
}

/** Its contact changes over: COM to NO while it heats, else to NC. */
class RelayController extends TemperatureController {
  override neighbours(pin: Pin) {
    const [common, heating, resting] = [3, 4, 5]
    const closed = this.heats ? heating : resting
    if (pin.index === common) return [this.pin(closed)]
    return pin.index === closed ? [this.pin(common)] : super.neighbours(pin)
  }
}

/** The two sides of a 24 V DC output, as their loads know them. */
const DC_CLASS: ReadonlyMap<string, number> = new Map([
  ['positive', VOLTAGE.plus24],
  ['negative', VOLTAGE.minus24],
])

function markDcOutput(pin: Pin) {
  const voltage = DC_CLASS.get(pin.wireDcPolarity)
  if (voltage && pin.reported !== none) pin.voltageType = voltage
}

/** Sends out 24 V DC while it heats: plus at LO, minus at NO. */
class SolidStateController extends TemperatureController {
  protected override evaluate(pin: Pin) {
    if (pin.index === 4 && this.heats) pin.pinType = neutral
    markDcOutput(pin)
  }

  override neighbours(pin: Pin) {
    if (pin.index > 2) return super.neighbours(pin)
    return this.heats ? [this.pin(pin.reported === neutral ? 4 : 3)] : []
  }
}

/** 24 V DC from 220 V AC. */
class SwitchPower extends Sprite {
  protected override evaluate(pin: Pin) {
    markDcOutput(pin)
  }

  override onCircuitSettled() {
    const works = this.code(2) === neutral && isHot(this.code(1)) && !isBelowMains(this.pin(1))
    this.switchTo(works ? 'on' : 'off')
  }
}

/** Hands a lower voltage to its taps while its star point is closed. */
class AutoTransformer extends Sprite {
  override onCircuitSettled() {
    const works = isThreePhase(this.codes(2, 4, 6)) && this.areJoined(1, 3, 5)
    this.switchTo(works ? 'on' : 'off')
  }

  override lowersVoltage({ index }: Pin) {
    return this.state === 'on' && index > 6
  }
}

interface Output {
  code: number
  voltage: number
}

const SECONDARY_END: Output = { code: neutral, voltage: VOLTAGE.windingEnd }
/** What each secondary terminal carries, and its voltage class. */
const SECONDARY: ReadonlyMap<number, Output> = new Map([
  [3, { code: live, voltage: VOLTAGE.ac127 }],
  [4, { code: live, voltage: VOLTAGE.ac36 }],
  [5, { code: live, voltage: VOLTAGE.ac24 }],
  [6, SECONDARY_END],
])

/** 127, 36 and 24 V AC from 220 or 380 V. Its two sides share no conductor, so no short circuit passes it. */
class ControlTransformer extends Sprite {
  /** Earth floods the panel before anything else; a live tap that it reaches is earthed. */
  private isTapEarthed = false

  protected override evaluate(pin: Pin) {
    const secondary = SECONDARY.get(pin.index)
    if (!secondary) return
    if (pin.reported === earth && secondary.code === live) this.isTapEarthed = true
    if (this.state !== 'on') return
    if (pin.reported !== none) pin.pinType = secondary.code
    pin.voltageType = secondary.voltage
  }

  override onCircuitSettled() {
    const [l, n, l3] = this.codes(1, 2, 7)
    const works = (isPhase(n!) && isPhase(l3!) && n !== l3) || (n === neutral && isHot(l!))
    this.switchTo(works && !isBelowMains(this.pin(1)) ? 'on' : 'off')
    if (this.isTapEarthed && this.state === 'on') this.say('leakage')
    else this.hideMsg()
    this.isTapEarthed = false
  }

  override conductsShort() {
    return false
  }

  override get winding(): Winding | null {
    if (this.state !== 'on') return null
    const [l, n, v127, v36, v24, end, l3] = this.pins as [Pin, Pin, Pin, Pin, Pin, Pin, Pin]
    const { code: endCode, voltage: endVoltage } = SECONDARY_END
    return { taps: [v127, v36, v24], end, endCode, endVoltage, primary: [l, n, l3] }
  }
}

export const supplies = {
  InductiveBallastSprite: of(Sprite),
  GlowStarterSprite: of(GlowStarter),
  InstrumentTransformerSprite: of(InstrumentTransformer),
  TemperatureControllerSprite: of(RelayController),
  TemperatureControllerSsrSprite: of(SolidStateController),
  SwitchPowerSprite: of(SwitchPower),
  AutoTransformerSprite: of(AutoTransformer),
  ControlTransformerSprite: of(ControlTransformer),
} satisfies Family
