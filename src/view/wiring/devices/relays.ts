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
    if (circuit.resolveDcLoadSupply(minus, plus, SOLID_STATE_INPUT).kind === 'powered') return 'reversed'
    return isAcAcross(plus, minus, circuit) && 'wrongSupply'
  },
})

/**
 * Pulls in while both channels are closed. Once it has dropped out it waits for the reset loop, even when the channels
 * close again.
 */
class SafetyRelay extends Sprite {
  private locked = false
  private readonly lamps = ['power', 'ch1', 'ch2'].map((name) =>
    this.addScreen(name, { fill: '#FF4B4B', visible: false }),
  )

  override onCircuitSettled() {
    const powered = this.isAcross(1, 13, isAcSupply)
    if (this.areJoined(5, 6)) this.locked = false
    const channels = [this.areJoined(9, 10), this.areJoined(11, 12)]
    const lit = [powered, ...channels.map((closed) => powered && closed && !this.locked)]
    for (const [at, lamp] of this.lamps.entries()) lamp.visible = lit[at]!
    if (this.locked) return
    const works = powered && channels.every(Boolean)
    if (this.switchTo(works ? 'on' : 'off') && !works) this.locked = true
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
