import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { hasDcPlus, isAcSupply } from './supply.ts'

const { none, earth } = POTENTIAL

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
    const [plus, minus] = [this.pin(1), this.pin(2)]
    const isWired = this.codes(1, 2).every((code) => code !== none && code !== earth)
    // An earthed minus may reach it over the earth bar.
    const isSupplied = isWired ? !this.circuit.isOpen(plus, minus) : this.circuit.has24V(plus, minus)
    if (isSupplied !== this.isSupplied) this.switched()
    this.isSupplied = isSupplied
  }

  override neighbours(pin: Pin) {
    const output = this.pins[this.state === 'on' ? 2 : 3]
    return pin.index === this.driver && this.isSupplied && output ? [output] : []
  }
}

const npn = of(SuppliedSensor, 2)
const pnp = of(SuppliedSensor, 1)

/** What taps do to the pressure, one after the other. */
const PRESSURES = ['off', 'up', 'off', 'down']
const PRESSURE_WORDS: Readonly<Record<string, string>> = { off: '正常压力', up: '高于上限', down: '低于下限' }

class ContactGauge extends Sprite {
  private step = 0

  override onTap() {
    this.step = (this.step + 1) % PRESSURES.length
    this.setState(PRESSURES[this.step]!)
    this.setText(PRESSURE_WORDS[this.state]!)
    this.circuit.run()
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
    const active = this.isAcross(1, 2, isAcSupply) && !hasDcPlus(this.pin(1), this.pin(2))
    if (active !== this.active) this.switched()
    this.active = active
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
