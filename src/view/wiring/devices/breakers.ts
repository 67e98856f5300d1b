import type { Protection } from '#view/wiring/run/device.ts'
import { ToggleSwitch } from './switches.ts'

/** Switched by hand, and off by itself when a short circuit finds it. */
export class Breaker extends ToggleSwitch {
  private tripped = false

  override readonly protection: Protection = {
    isArmed: () => this.state === 'on',
    trip: () => this.trip(),
  }

  override setState(state: string) {
    if (state === 'on' && this.tripped) {
      this.tripped = false
      this.hideMsg()
    }
    super.setState(state)
  }

  private trip() {
    this.setState('off')
    this.tripped = true
    this.showMsg({ text: '跳闸', x: Math.max(0, this.width / 2 - 18), y: Math.max(0, this.height / 2 - 12) })
    this.playAudio('7')
  }
}
