import type { Pin } from '#view/wiring/wires/pin.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { hasDcPlus, isAcSupply } from './supply.ts'

/** A finger held on it stands for a target in front of it. With two wires it is a plain contact. */
class Sensor extends Sprite {
  override onPress() {
    this.see('on')
    return () => this.see('off')
  }

  private see(state: string) {
    this.setState(state)
    this.circuit.run()
  }
}

/** Drives its outputs from one of its supply pins: the third while it sees a target, a fourth while it sees none. */
class SuppliedSensor extends Sensor {
  private readonly driver: number
  private isSupplied = false

  constructor(setup: SpriteSetup, driver: number) {
    super(setup)
    this.driver = driver
  }

  override onCircuitSettled() {
    const before = this.isSupplied
    this.isSupplied = this.isFedDc(1, 2) && !this.isMisused()
    if (this.isSupplied === before) return
    this.setState(this.state)
    this.switched()
  }

  /** As for a contactor on 220 V right behind it, where its minus is joined to neutral. */
  private isMisused(): boolean {
    const isMisused = this.pins.slice(2).some((output) => this.isLoadedByMains(output))
    if (isMisused) this.say('wrongSupply')
    return isMisused
  }

  /** Without a supply it sees nothing. */
  override setState(state: string) {
    super.setState(state)
    if (!this.isSupplied) this.showImage('off')
  }

  override neighbours(pin: Pin) {
    const output = this.pins[this.state === 'on' ? 2 : 3]
    return pin.index === this.driver && this.isSupplied && output ? [output] : []
  }
}

const npn = of(SuppliedSensor, 2)
const pnp = of(SuppliedSensor, 1)

const PRESSURE_WORDS: Readonly<Record<string, string>> = { off: '正常压力', up: '高于上限', down: '低于下限' }

/** Taps take the pressure over one limit, back, over the other limit and back again. */
class ContactGauge extends Sprite {
  private next = 'up'

  override onTap() {
    this.setState(this.state === 'off' ? this.next : 'off')
    this.circuit.run()
  }

  /** An undo sets it too. */
  override setState(state: string) {
    super.setState(state)
    this.setText(PRESSURE_WORDS[state]!)
    if (state !== 'off') this.next = state === 'up' ? 'down' : 'up'
  }

  /** The pointer touches one limit or the other, and nothing flows back into it. */
  override neighbours(pin: Pin) {
    if (pin.index !== 1 || this.state === 'off') return []
    return [this.pin(this.state === 'up' ? 3 : 2)]
  }
}

class FloatSwitch extends Sprite {
  override onTap() {
    this.setState(this.state === 'up' ? 'down' : 'up')
    this.playAudio('9')
    this.circuit.run()
  }
}

const LAMP = { cornerRadius: 2.5, visible: false }

/** Its contact follows the level only while it is supplied: NO closes for an empty tank. */
class LevelRelay extends Sprite {
  private active = false
  private readonly power = this.addScreen('power', { ...LAMP, fill: '#2FD36B' })
  private readonly output = this.addScreen('output', { ...LAMP, fill: '#FF5A5F' })

  override onCircuitSettled() {
    const before = this.active
    this.active = this.isAcross(1, 2, isAcSupply) && !hasDcPlus(this.pin(1), this.pin(2))
    if (this.active !== before) this.switched()
    this.tell()
  }

  private tell() {
    this.power.set({ visible: this.active })
    this.output.set({ visible: this.active && this.state === 'empty' })
    if (this.active) this.say(this.state)
    else if (this.circuit.resolveDcLoadSupply(this.pin(1), this.pin(2)).kind === 'powered') this.say('wrongSupply')
    else this.hideMsg()
  }

  override onTap() {
    this.playAudio('9')
    this.requestStateTransition('liquid_level_change', this.state === 'full' ? 'empty' : 'full', () => this.tell())
  }

  override neighbours(pin: Pin) {
    const [open, common, closed] = [3, 4, 5]
    if (this.active && this.state === 'middle') return []
    const joined = this.active && this.state === 'empty' ? open : closed
    if (pin.index === common) return [this.pin(joined)]
    return pin.index === joined ? [this.pin(common)] : []
  }
}

export const sensors = {
  ProximitySensorSprite: of(Sensor),
  ProximityNPNSensorSprite: npn,
  ProximityPNPSensorSprite: pnp,
  ProximityNPNSensor4WireSprite: npn,
  ProximityPNPSensor4WireSprite: pnp,
  PhotoElectricSensorSprite: of(Sensor),
  PhotoElectricNPNSensorSprite: npn,
  PhotoElectricPNPSensorSprite: pnp,
  EContactGaugeSprite: of(ContactGauge),
  FloatSwitchSprite: of(FloatSwitch),
  LiquidLevelRelaySprite: of(LevelRelay),
} satisfies Family
