import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'

/** Both live positions are reached through the dead one. */
const ROUND = ['off', 'up', 'off', 'down']

/** Goes one position further with every tap. Which contacts each closes stands in its record. */
class Selector extends Sprite {
  private readonly reason: string | undefined
  private position = 0

  /** With a reason its live positions open all contacts on the way. */
  constructor(setup: SpriteSetup, reason?: string) {
    super(setup)
    this.reason = reason
  }

  override onTap() {
    this.position = (this.position + 1) % ROUND.length
    const state = ROUND[this.position]!
    if (this.reason && state !== 'off') this.requestStateTransition(this.reason, state)
    else this.setState(state)
    this.circuit.run()
  }
}

export const selectors = {
  RotarySwitchSprite: of(Selector),
  RotaryUniversalSwitchASprite: of(Selector),
  RotaryUniversalSwitchBSprite: of(Selector),
  RotaryUniversalSwitchCSprite: of(Selector),
  ReversingSwitchSprite: of(Selector),
  LimitSwitch2Sprite: of(Selector, 'limit_switch_change'),
} satisfies Family
