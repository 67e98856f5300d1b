import { Sprite } from './sprite.ts'

/** Stays where a tap puts it. */
export class ToggleSwitch extends Sprite {
  override onTap() {
    this.setState(this.state === 'on' ? 'off' : 'on')
    this.playAudio('3')
    this.circuit.run(true)
  }
}

/** Has two ways out, of which never both are closed. */
export class ChangeoverSwitch extends Sprite {
  override onTap() {
    this.requestStateTransition('on_off_switch_change', this.state === 'on' ? 'off' : 'on')
    this.playAudio('3')
    this.circuit.run(true)
  }
}
