/*
 * Contactors that follow their coil each time the circuit settles. The industrial kind also takes
 * a finger: while it is held the coil is not asked, and letting go hands the decision back to the
 * coil. Changes wanted by the coil pass through a chatter guard first. The household kind is a
 * plain coil relay with its own rule for the voltage.
 */
import type { Pin } from '#view/wiring/wires/pin.ts'
import { ChatterGuard } from './chatter-guard.ts'
import { CoilRelay } from './coil-relay.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { isAcAcross, isInSeries, isOnMains, isSupplied } from './supply.ts'

/** How a contactor of industrial size takes a finger, and how many changes in a burst are chatter. */
interface Build {
  /**
   * Becomes the limit of the guard: with 10, nine changes of a burst pass and the tenth is
   * refused.
   */
  chatter: number
  /** Opens every contact on the way in and out. */
  breaks?: boolean
  /** Takes no finger while its coil holds it. */
  locks?: boolean
}

/** Its coil pulls it in, and so does a finger: up, middle (all contacts open), down. */
class IndustrialContactor extends Sprite {
  override readonly isPressedAnywhere = true
  private readonly build: Build
  private readonly guard: ChatterGuard
  private heldByCoil = false
  private heldByHand = false

  constructor(setup: SpriteSetup, build: Build) {
    super(setup)
    this.build = build
    this.guard = new ChatterGuard(build.chatter)
  }

  private get coil(): [Pin, Pin] {
    return [this.marked('A1'), this.marked('A2')]
  }

  private get isFed() {
    return isAcAcross(...this.coil, this.circuit)
  }

  override onCircuitSettled() {
    this.judge()
  }

  private judge() {
    // Under a finger a dead coil must not push the contactor up; disengage looks at the coil
    // afterwards.
    if (this.heldByHand) return
    const fed = this.isFed
    const wanted = fed ? 'down' : 'up'
    if (wanted !== this.state && !this.guard.allows(this.circuit)) {
      this.say('chatter')
      return
    }
    // Noted after the guard has agreed, so a refused change leaves the flag as it was, like the
    // state.
    this.heldByCoil = fed
    const changed = this.pullTo(wanted)
    if (fed) {
      if (changed || !this.message()) this.say('pulledIn')
    } else if (this.circuit.resolveDcLoadSupply(...this.coil).kind === 'powered') this.say('wrongSupply')
    else this.hideMsg()
  }

  override onPress() {
    // The empty function keeps the lifting of this finger from reaching disengage.
    if (this.build.locks && this.heldByCoil) return () => {}
    if (this.state !== 'down') this.engage()
    return () => this.disengage()
  }

  private engage() {
    // Set before the circuit runs, or judge would find the coil still dead and undo the press.
    this.heldByHand = true
    const click = () => {
      this.playAudio('1')
      this.say('pulledIn')
    }
    if (this.build.breaks) this.requestStateTransition('contactor_manual_engage', 'down', click)
    else {
      this.setState('down')
      click()
      this.circuit.run()
    }
  }

  private disengage() {
    this.heldByHand = false
    // The coil may have come in under the finger, even through the contactor's own contact; then
    // it stays down.
    if (this.isFed) return
    if (this.build.breaks) this.requestStateTransition('contactor_manual_release', 'up', () => this.hideMsg())
    else this.judge()
  }
}

/** A modular contactor for 220 V alone. */
const household = of(CoilRelay, {
  pins: [1, 2],
  sound: '1',
  judge(a1, a2, circuit) {
    // In series the voltage has to lie between 200 and 240, both excluded: 380 is 160 away and
    // fails.
    const isRight = isInSeries(a1, a2) ? Math.abs(circuit.voltageAcross(a1, a2) - 220) < 20 : isOnMains(a1, a2)
    return isSupplied(a1, a2, circuit) && (isRight || 'wrongSupply')
  },
})

const breakBeforeMake = of(IndustrialContactor, { chatter: 10, breaks: true, locks: true })

export const contactors = {
  AcNoContactorSprite: of(IndustrialContactor, { chatter: 20 }),
  AcNcContactorSprite: of(IndustrialContactor, { chatter: 20, locks: true }),
  AcContactorSprite: breakBeforeMake,
  AcA1ContactorSprite: breakBeforeMake,
  AcNo3ContactorSprite: breakBeforeMake,
  AcNc3ContactorSprite: breakBeforeMake,
  HomeAc1Nc1NoContactorSprite: household,
  HomeAc2NoContactorSprite: household,
} satisfies Family
