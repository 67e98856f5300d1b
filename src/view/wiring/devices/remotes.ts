import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { type Family, of } from './family.ts'
import { Sprite } from './sprite.ts'
import { isAcSupply } from './supply.ts'

const COMMON = 3
const STOP = 4
/** Each direction key of the sender: what it is called, and the terminal of the receiver that it closes. */
const DIRECTIONS: ReadonlyMap<string, { word: string; pin: number }> = new Map([
  ['east', { word: '东', pin: 5 }],
  ['north', { word: '北', pin: 6 }],
  ['west', { word: '西', pin: 7 }],
  ['south', { word: '南', pin: 8 }],
  ['up', { word: '上', pin: 9 }],
  ['down', { word: '下', pin: 10 }],
])

/** A crane's radio control: the sender in the hand and the receiver at the crane, which needs a supply. */
class VehicleRemote extends Sprite {
  private running = false
  private direction = ''

  override onPress(at: Point) {
    const key = this.partAt(at) ?? ''
    if (key === 'start' || key === 'stop') this.running = key === 'start'
    else if (!this.running) return () => {}
    else this.direction = key
    this.playAudio('3')
    this.send()
    return () => {
      this.direction = ''
      this.send()
    }
  }

  private send() {
    const direction = DIRECTIONS.get(this.direction)
    const { x, y } = this.record.bubbles!.sender!
    if (this.running) this.showMsg({ text: direction ? `信号: ${direction.word}` : '就绪', x, y })
    else this.hideMsg()
    this.circuit.run()
  }

  override onCircuitSettled() {
    const works = this.isAcross(1, 2, isAcSupply)
    this.switchTo(works ? 'on' : 'off')
    if (works) this.showMsg(this.record.bubbles!.receiver!, 'receiver')
    else this.hideMsg('receiver')
  }

  override neighbours(pin: Pin) {
    if (pin.index !== COMMON || !this.running || this.state !== 'on') return []
    const direction = DIRECTIONS.get(this.direction)
    return direction ? [this.pin(STOP), this.pin(direction.pin)] : [this.pin(STOP)]
  }
}

/** A tap puts a hand into the beam and takes it out. */
class LightCurtain extends Sprite {
  override onCircuitSettled() {
    const works = this.isFedDc(1, 2)
    if (!works) this.switchTo('off')
    else if (this.state === 'off') this.switchTo('on')
  }

  override onTap() {
    if (this.state === 'off') return false
    this.setState(this.state === 'on' ? 'block' : 'on')
    this.circuit.run()
  }
}

export const remotes = {
  VehicleRemoteSprite: of(VehicleRemote),
  GratingNcSprite: of(LightCurtain),
  GratingNoSprite: of(LightCurtain),
} satisfies Family
