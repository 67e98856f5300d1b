import { type Draw, type Readings, TRANSFORMER_VOLTS } from '#view/wiring/run/readings.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { earthFaultAcross, hasDcPlus, isDriven, isHot, isOnMains, isThreePhase } from './supply.ts'

const { neutral, none, earth, s2 } = POTENTIAL

/** Shows a current that flows through one of its coils. */
class Ammeter extends Sprite {
  /** A coil lies between the two ends of a current transformer. */
  private isSecondary = false

  override onLoadsSettled(readings: Readings) {
    const passing = this.coils.map((coil) => readings.through(coil))
    const flows = passing.some((draws) => draws.some(({ isFlowing }) => isFlowing))
    this.setStateIfChanged(flows && this.isRight(passing) ? 'on' : 'off')
    const before = this.isSecondary
    this.isSecondary = passing.some((draws) => draws.some(({ isInduced }) => isInduced))
    if (this.isSecondary !== before && this.pins.some(({ isEarthed }) => isEarthed)) this.switched()
  }

  /** What else an energy meter asks for: by coil, what its current comes from. */
  protected isRight(_passing: readonly (readonly Draw[])[]): boolean {
    return true
  }

  /** The two ends of a current transformer don't swallow each other, nor does earth at one of them the other. */
  override neighbours(pin: Pin) {
    const isEnd = pin.pinType === s2 || (this.isSecondary && pin.pinType === earth)
    return isEnd ? [] : super.neighbours(pin)
  }
}

/** Live or any phase passes terminals 1 and 2, neutral the other two. Exchanged, which is wrong, it counts as well. */
class SinglePhaseMeter extends Ammeter {
  protected override isRight() {
    return isOnMains(this.pin(2), this.pin(4))
  }
}

class DirectMeter extends Ammeter {
  protected override isRight() {
    return this.code(7) === neutral && isThreePhase(this.codes(1, 3, 5))
  }
}

/** Each phase needs its own transformer: three terminals for a phase, its voltage between the ends of the secondary. */
class TransformerMeter extends Ammeter {
  protected override isRight(passing: readonly (readonly Draw[])[]) {
    const phases = this.codes(2, 5, 8)
    const isOfPhase = ({ isInduced, ends: [start] }: Draw, phase: number) => {
      const { induces, pins } = start.owner as Sprite
      return isInduced && induces?.[0] === start && pins[0]!.reported === phase
    }
    return (
      this.code(10) === neutral &&
      isThreePhase(phases) &&
      phases.every((phase, at) => passing[at]!.some((draw) => isOfPhase(draw, phase)))
    )
  }
}

/** Between two phases of a drive's output, by the voltage class that tells how fast it turns its motor. */
const DRIVE_READINGS: ReadonlyMap<number, string> = new Map([
  [VOLTAGE.driveSlow, 'v36'],
  [VOLTAGE.driveMedium, 'v220'],
  [VOLTAGE.driveFast, 'v380'],
])
const DIAL = [0, 24, 36, 110, 127, 220, 380]
const nearest = (volts: number) =>
  `v${DIAL.toSorted((one, other) => Math.abs(one - volts) - Math.abs(other - volts))[0]}`

const nextBelow = (volts: number) => `v${DIAL.findLast((mark) => mark < volts)}`

const isLowered = (pin: Pin) => (pin.owner as Sprite | null)?.lowersVoltage?.(pin) === true
const linkVolts = (pin: Pin) => (pin.owner as Sprite | null)?.dcLinkVolts?.(pin)
const isLiveOutput = (pin: Pin) => (pin.owner as Sprite | null)?.switchesOutput?.(pin) === true

class Voltmeter extends Sprite {
  override onLoadsSettled(readings: Readings) {
    const [a, b] = this.pins as [Pin, Pin]
    // The minus of a DC supply may be earthed: measured against it, nothing leaks.
    const dc = this.circuit.resolveDcLoadSupply(a, b)
    const isDc = dc.kind === 'powered'
    this.setStateIfChanged(isDc ? nearest(dc.voltage) : this.reading(readings))
    if (!isDc && earthFaultAcross(a, b, this.circuit) === 'leak') this.showMsg({ text: '漏电' })
    else this.hideMsg()
  }

  /** At the direct-current link of a drive, against its other end or whatever supply the second lead lies at. */
  private linkVoltage(...leads: [Pin, Pin]): number | null {
    const links = leads.map((lead) => this.circuit.findConnectedPin(lead, (pin) => linkVolts(pin) !== undefined))
    const isAcross = links.some(Boolean) && leads.every((lead, at) => links[at] || lead.reported !== none)
    const [one, other] = links.map((pin) => (pin ? linkVolts(pin)! : 0)) as [number, number]
    return isAcross ? Math.abs(one - other) : null
  }

  /**
   * A running drive switches each output between both ends of its direct-current link: only against each other do they
   * show how fast the motor turns. At 0 Hz no potential leaves it, and yet they are live.
   */
  private get isAtOutput(): boolean {
    const drives = this.pins.map((lead) =>
      isDriven(lead) || lead.reported === none ? this.circuit.findConnectedPin(lead, isLiveOutput)?.owner : undefined,
    )
    const isHeld = (lead: Pin) => lead.reported !== none && !this.circuit.isFloating(lead)
    return drives[0] !== drives[1] && this.pins.every((lead, at) => drives[at] || isHeld(lead))
  }

  /** Of an autotransformer, with no wire or contact that leads past it to the mains. */
  private get isAtTap(): boolean {
    return this.pins.some((lead) => {
      const reached = [...this.circuit.walk([lead], (_, next) => !isLowered(next))]
      return reached.some(isLowered) && !reached.some(({ isOrigin }) => isOrigin)
    })
  }

  private reading(readings: Readings) {
    const [a, b] = this.pins as [Pin, Pin]
    if (a.lines.length === 0 || b.lines.length === 0) return 'v0'
    if (this.isAtOutput) return 'v220'
    if (this.pins.some(({ reported, isBehindLoad }) => reported === none || isBehindLoad))
      return nearest(this.linkVoltage(a, b) ?? readings.voltage(a, b))
    if (this.circuit.isOpen(a, b, true)) return 'v0'
    // At a tap of a transformer. The winding's end may be joined to the neutral of the mains, or earthed.
    if (this.pins.some(({ reportedVoltage }) => TRANSFORMER_VOLTS.get(reportedVoltage)))
      return nearest(readings.voltage(a, b))
    const [low, high] = this.voltages(1, 2).sort((a, b) => a - b) as [number, number]
    if (isHot(low) && isHot(high)) return low === high ? 'v0' : this.isAtTap ? nextBelow(380) : 'v380'
    if (low === high && a.reported !== b.reported) return DRIVE_READINGS.get(low) ?? 'v0'
    // Neutral is earthed at the supply, and 24 V above it hardly count.
    const isLow = (pin: Pin) => pin.reported === neutral || pin.reported === earth || hasDcPlus(pin)
    if (isHot(low) || isHot(high)) return !isLow(a) && !isLow(b) ? 'v0' : this.isAtTap ? nextBelow(220) : 'v220'
    return 'v0'
  }
}

export const meters = {
  SpemSprite: of(SinglePhaseMeter),
  SpemDcSprite: of(DirectMeter),
  SpemTcSprite: of(TransformerMeter),
  AmmeterSprite: of(Ammeter),
  VoltmeterSprite: of(Voltmeter),
} satisfies Family
