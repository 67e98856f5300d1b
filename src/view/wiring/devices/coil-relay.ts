import type { Circuit } from '#view/wiring/run/circuit.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { ChatterGuard } from './chatter-guard.ts'
import { type ClipId, Sprite, type SpriteSetup } from './sprite.ts'

/** Whether the supply pulls a coil in. A name is the bubble that says what is wrong with the supply. */
type CoilVerdict = boolean | string

interface Coil {
  /** Numbers of its two pins. */
  pins: readonly [number, number]
  judge(a: Pin, b: Pin, circuit: Circuit): CoilVerdict
  sound?: ClipId
}

/** "on" while its coil is fed. Its contacts stand in its record. */
export class CoilRelay extends Sprite {
  private readonly coil: Coil
  private readonly guard = new ChatterGuard(20)

  constructor(setup: SpriteSetup, coil: Coil) {
    super(setup)
    this.coil = coil
  }

  override onCircuitSettled() {
    const [a, b] = this.coil.pins
    const verdict = this.coil.judge(this.pin(a), this.pin(b), this.circuit)
    const fed = verdict === true
    const wanted = fed ? 'on' : 'off'
    if (wanted !== this.state && !this.guard.allows(this.circuit)) {
      this.say('chatter')
      return
    }
    const changed = this.pullTo(wanted)
    if (fed) {
      if (changed && this.coil.sound) this.playAudio(this.coil.sound)
      if (changed || !this.message()) this.say('pulledIn')
    } else if (verdict) this.say(verdict)
    else this.hideMsg()
  }
}
