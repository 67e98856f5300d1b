import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { Sprite } from './sprite.ts'

/** Lit between two different potentials. */
export class Lamp extends Sprite {
  protected override evaluate() {
    const [a, b] = [this.code(1), this.code(2)]
    const dark = a === b || [a, b].some((code) => code === POTENTIAL.none || code === POTENTIAL.earth)
    this.setStateIfChanged(dark ? 'off' : 'on')
  }

  override conductsShort() {
    return false
  }
}
