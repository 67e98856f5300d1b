import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isHot, isLeakage, isMains, isThreePhase, SECONDARY_RETURN, secondaryOf } from './supply.ts'

const { neutral, live, none, earth, l1, l2, l3 } = POTENTIAL

/** Runs with live on terminal 1 and neutral on terminal 3. */
class SinglePhaseMeter extends Sprite {
  override onCircuitSettled() {
    this.setStateIfChanged(this.code(2) === neutral && this.code(4) === live ? 'on' : 'off')
  }
}

class DirectMeter extends Sprite {
  override onCircuitSettled() {
    this.setStateIfChanged(this.code(7) === neutral && isThreePhase(this.codes(1, 3, 5)) ? 'on' : 'off')
  }
}

/** Each phase needs its own transformer: three terminals for a phase, its voltage between the ends of the secondary. */
class TransformerMeter extends Sprite {
  override onCircuitSettled() {
    const phases = this.codes(2, 5, 8)
    const [starts, ends] = [this.codes(1, 4, 7), this.codes(3, 6, 9)]
    const runs =
      this.code(10) === neutral &&
      isThreePhase(phases) &&
      phases.every((phase, at) => starts[at] === secondaryOf(phase)) &&
      ends.every((code) => code === SECONDARY_RETURN || code === earth)
    this.setStateIfChanged(runs ? 'on' : 'off')
  }
}

const SECONDARIES: ReadonlySet<number> = new Set([l1, l2, l3].map(secondaryOf))

/** Shows a current when it is live, whichever way round it is wired. */
class Ammeter extends Sprite {
  override onCircuitSettled() {
    const isLive = this.codes(1, 2).some((code) => isHot(code) || SECONDARIES.has(code))
    this.setStateIfChanged(isLive ? 'on' : 'off')
  }

  /** Between the ends of an instrument transformer's secondary side the earthed one must not swallow the other. */
  override neighbours(pin: Pin) {
    return pin.pinType === earth || pin.pinType === SECONDARY_RETURN ? [] : super.neighbours(pin)
  }
}

/** What two voltage classes make on the dial, the lower one first. */
const READINGS: ReadonlyMap<string, string> = new Map([
  ['-300,200', 'v24'],
  ['-1000,300', 'v24'],
  ['-1000,400', 'v36'],
  ['-1000,500', 'v127'],
])

class Voltmeter extends Sprite {
  override onCircuitSettled() {
    const [a, b] = this.codes(1, 2)
    this.setStateIfChanged(a === b || a === none || b === none ? 'v0' : this.reading())
    if (isLeakage(a!, b!)) this.showMsg({ text: '漏电' })
    else this.hideMsg()
  }

  private reading() {
    const classes = this.voltages(1, 2).sort((a, b) => a - b)
    const [low, high] = classes
    // Neutral is earthed at the supply: live against earth is the full voltage.
    if (isMains(low!, high!) || (classes.includes(earth) && classes.some(isHot))) return 'v220'
    return isHot(low!) && isHot(high!) && low !== high ? 'v380' : (READINGS.get(classes.join()) ?? 'v0')
  }
}

export const meters = {
  SpemSprite: of(SinglePhaseMeter),
  SpemDcSprite: of(DirectMeter),
  SpemTcSprite: of(TransformerMeter),
  AmmeterSprite: of(Ammeter),
  VoltmeterSprite: of(Voltmeter),
} satisfies Family
