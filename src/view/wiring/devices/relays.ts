/*
 * Maps relay types to their devices. The plug-in and solid-state relays share one coil relay and
 * differ in their coil pins and in the judge that looks at what lies across them: true pulls the
 * relay in, while a word such as "wrongSupply" keeps it off and gives the reason. The safety relay
 * works out its state itself whenever the circuit has settled.
 */
import type { DcLoadRating } from '#view/wiring/run/dc-nets.ts'
import { CoilRelay } from './coil-relay.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isAcAcross, isAcSupply, isSupplied, judgeDcSupply } from './supply.ts'

const plugIn = of(CoilRelay, {
  pins: [7, 8],
  judge: (a1, a2, circuit) => isSupplied(a1, a2, circuit, isAcSupply),
})

const acSocket = (a1: number, a2: number) =>
  of(CoilRelay, {
    pins: [a1, a2],
    // AC is asked for first, so 24 V from a transformer pulls the relay in and only other 24 V is
    // refused.
    judge: (a, b, circuit) => isAcAcross(a, b, circuit) || (circuit.has24V(a, b) && 'wrongSupply'),
  })

/** Pin 14 belongs to plus. */
const dcSocket = (pin14: number, pin13: number) => of(CoilRelay, { pins: [pin14, pin13], judge: judgeDcSupply })

/** From 3 to 32 V. */
const SOLID_STATE_INPUT: DcLoadRating = { ratedVoltage: 17.5, voltageTolerance: 14.5 / 17.5, positiveTerminal: 'first' }

const solidState = of(CoilRelay, {
  pins: [3, 4],
  judge(plus, minus, circuit) {
    if (circuit.resolveDcLoadSupply(plus, minus, SOLID_STATE_INPUT).kind === 'powered') return true
    // The same input is tried with its pins swapped, which tells a reversed supply from none.
    if (circuit.resolveDcLoadSupply(minus, plus, SOLID_STATE_INPUT).kind === 'powered') return 'reversed'
    return isAcAcross(plus, minus, circuit) && 'wrongSupply'
  },
})

/**
 * Stays in while both channels are closed, and pulls in only with the reset loop closed too: neither a channel nor the
 * power starts it by coming back, unless the loop is bridged.
 */
class SafetyRelay extends Sprite {
  private readonly lamps = ['power', 'ch1', 'ch2'].map((name) =>
    this.addScreen(name, { fill: '#FF4B4B', visible: false }),
  )

  override onCircuitSettled() {
    const powered = this.isAcross(1, 13, isAcSupply)
    // Being on stands in for the closed reset loop. Lost power or an open channel ends that, so
    // the loop is needed again.
    const isReset = powered && (this.state === 'on' || this.areJoined(5, 6))
    // Before the reset a closed channel counts as open, for its lamp too.
    const channels = [this.areJoined(9, 10), this.areJoined(11, 12)].map((closed) => isReset && closed)
    for (const [at, isLit] of [powered, ...channels].entries()) this.lamps[at]!.visible = isLit
    this.switchTo(channels.every(Boolean) ? 'on' : 'off')
  }
}

export const relays = {
  SolidStateRelaySprite: solidState,
  IntermediateRelay1Sprite: plugIn,
  IntermediateRelay2Sprite: plugIn,
  IntermediateRelayAc8Sprite: acSocket(7, 8),
  IntermediateRelayAc14Sprite: acSocket(13, 14),
  IntermediateRelayDc8Sprite: dcSocket(7, 8),
  IntermediateRelayDc14Sprite: dcSocket(13, 14),
  SafetyRelay1Sprite: of(SafetyRelay),
} satisfies Family
