/*
 * Hand-operated switches, where a tap flips the state and then runs the circuit. A breaker adds a
 * protection object through which code outside can ask whether it is armed and throw it off with a
 * warning. Its flag remembers that warning until the next change to on.
 */
import type { Protection } from '#view/wiring/run/device.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'

/** Switches all its poles together, by hand. */
class Isolator extends Sprite {
  override onTap() {
    this.setState(this.state === 'on' ? 'off' : 'on')
    this.playAudio('7')
    this.circuit.run()
  }
}

/** Also goes off by itself when a short circuit finds it; switching it on again puts the warning away. */
export class Breaker extends Isolator {
  private tripped = false
  override readonly protection: Protection

  constructor(setup: SpriteSetup, isResidual = false) {
    super(setup)
    this.protection = {
      isResidual,
      isArmed: () => this.state === 'on',
      trip: () => {
        this.setState('off')
        this.warnTripped()
      },
    }
  }

  override setState(state: string) {
    // Acts just on the way to on, so the change to off in trip leaves a warning alone, and a
    // breaker that has not tripped keeps whatever message it has.
    if (state === 'on' && this.tripped) {
      this.tripped = false
      this.hideMsg()
    }
    super.setState(state)
  }

  protected warnTripped() {
    this.tripped = true
    this.showMsg({ text: '跳闸', ...this.middle })
    this.playAudio('7')
  }
}

export const breakers = {
  AirSwitchSprite: of(Breaker),
  Air2PSwitchSprite: of(Breaker),
  Air3PSwitchSprite: of(Breaker),
  Air4PSwitchSprite: of(Breaker),
  Isolation3PSwitchSprite: of(Isolator),
  Isolation4PSwitchSprite: of(Isolator),
  CircuitBreaker3PSprite: of(Isolator),
  CircuitBreaker4PSprite: of(Isolator),
} satisfies Family
