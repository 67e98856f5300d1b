import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'

/** Stays where a tap puts it. */
class ToggleSwitch extends Sprite {
  override onTap() {
    this.setState(this.state === 'on' ? 'off' : 'on')
    this.playAudio('3')
    this.circuit.run(true)
  }
}

/** Has two ways out, of which never both are closed. */
class ChangeoverSwitch extends Sprite {
  private readonly reason: string

  constructor(setup: SpriteSetup, reason: string) {
    super(setup)
    this.reason = reason
  }

  override onTap(at: Point) {
    this.requestStateTransition(this.reason, this.nextState(at))
    this.playAudio('3')
    this.circuit.run(true)
  }

  protected nextState(_at: Point): string {
    return this.state === 'on' ? 'off' : 'on'
  }
}

/** Several changeover switches in one frame. The state names the rockers that are on: "leftMidOn". */
class GangSwitch extends ChangeoverSwitch {
  protected override nextState(at: Point) {
    const rockers = Object.keys(this.record.taps ?? {})
    const touched = this.partAt(at)
    const on = rockers.filter((rocker) => this.isOn(rocker) !== (rocker === touched))
    if (on.length === rockers.length) return 'on'
    const [first = '', ...others] = on
    return on.length === 0 ? 'off' : `${first}${others.map(capital).join('')}On`
  }

  private isOn(rocker: string) {
    return this.state === 'on' || this.state.toLowerCase().includes(rocker)
  }
}

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/** Feeds a room while the key card is in it; its relay needs neutral. */
class CardSwitch extends Sprite {
  private hasNeutral = false

  override onTap() {
    this.setState(this.state === 'on' ? 'off' : 'on')
    this.circuit.run(true)
  }

  override onCircuitSettled() {
    const before = this.hasNeutral
    this.hasNeutral = this.code(3) === POTENTIAL.neutral
    if (this.hasNeutral !== before) this.switched()
  }

  override neighbours(pin: Pin) {
    const closed = this.state === 'on' && this.hasNeutral
    return closed && pin.index < 3 ? [this.pin(3 - pin.index)] : []
  }
}

/** Closed or open for exactly as long as a foot is on it. */
class FootSwitch extends Sprite {
  override onPress() {
    this.step('down')
    return () => this.step('up')
  }

  private step(state: string) {
    this.setState(state)
    this.circuit.run()
  }
}

export const switches = {
  OnOffSprite: of(ChangeoverSwitch, 'on_off_switch_change'),
  SpstSwitchSprite: of(ToggleSwitch),
  SpmtSwitchSprite: of(ChangeoverSwitch, 'spmt_switch_change'),
  ReceptacleSpstSwitchSprite: of(ToggleSwitch),
  ReceptacleSpdcSwitchSprite: of(ChangeoverSwitch, 'receptacle_switch_change'),
  DpdtSwitchSprite: of(GangSwitch, 'dpdt_switch_change'),
  TpdtSwitchSprite: of(GangSwitch, 'tpdt_switch_change'),
  DpmtSwitchSprite: of(GangSwitch, 'dpmt_switch_change'),
  CardSwitchSprite: of(CardSwitch),
  FootSwitchOpenSprite: of(FootSwitch),
  FootSwitchCloseSprite: of(FootSwitch),
} satisfies Family
