import { contains, type Rect } from '#view/canvas/index.ts'
import type { Protection } from '#view/wiring/run/device.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { Breaker } from './breakers.ts'
import { ChatterGuard } from './chatter-guard.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { arePhasesInOrder, isAcSupply, isHot, isMains, isThreePhase } from './supply.ts'

const { none, neutral } = POTENTIAL

/** Blown by a short circuit, all poles open until a tap puts in a new one. */
class Fuse extends Sprite {
  private blown = false

  override readonly protection: Protection = {
    isArmed: () => !this.blown,
    trip: () => {
      this.blown = true
      this.showMsg({ text: '熔断', ...this.middle })
    },
  }

  override neighbours(pin: Pin) {
    return this.blown ? [] : super.neighbours(pin)
  }

  override onTap() {
    if (!this.blown) return false
    this.blown = false
    this.hideMsg()
    this.circuit.run(true)
  }
}

/**
 * Nothing but a tap trips or resets it; its main poles always conduct. Whoever wires a healthy one and misses a terminal
 * must not trip it, nor whoever presses its reset button to be sure.
 */
class ThermalRelay extends Sprite {
  private readonly test: Rect

  constructor(setup: SpriteSetup, test: Rect) {
    super(setup)
    this.test = test
  }

  override isOperatedAt(at: Point) {
    return this.state !== 'normal' || contains(this.test, at)
  }

  override onTap(at: Point) {
    if (!this.isOperatedAt(at)) return false
    if (this.state === 'normal') this.requestStateTransition('thermal_relay_trip', 'overload')
    else this.requestStateTransition('thermal_relay_reset', 'normal')
  }
}

/** So long a lost phase keeps the contact open, at least. */
const OPEN_MS = 2000

/**
 * Watches its three main inputs; a tap overloads the motor behind it. Behind a contactor they go dead as soon as it trips:
 * the word for a lost phase stands until they are healthy, and meanwhile its contact lets the next start through.
 */
class MotorProtector extends Sprite {
  /** It has supply terminals of its own, and without a supply it watches nothing. */
  private readonly hasSupply: boolean
  private overloaded = false
  /** Also while its own supply is off: whoever repairs the wire switches that off first. */
  private hasLostPhase = false
  /** Set while its contact may not close yet. */
  private cancelClosing: (() => void) | null = null

  constructor(setup: SpriteSetup, hasSupply: boolean) {
    super(setup)
    this.hasSupply = hasSupply
  }

  override onCircuitSettled() {
    this.switchTo(this.findState())
  }

  /** An undo sets it too. What has no supply of its own keeps an overload while a phase is missing. */
  override setState(state: string) {
    if (state === 'phaseLoss' && state !== this.state) {
      this.cancelClosing?.()
      this.cancelClosing = this.after(OPEN_MS, () => {
        this.cancelClosing = null
        this.circuit.run()
      })
    }
    super.setState(state)
    if (state !== 'normal' || !this.hasSupply) this.hasLostPhase = state.startsWith('phaseLoss')
    if (state !== 'phaseLoss' || this.hasSupply) this.overloaded = state === 'overload'
  }

  private findState() {
    // It may have switched off its own supply.
    const isHeldOpen = this.state === 'phaseLoss' && this.cancelClosing !== null
    if (this.hasSupply && !this.isAcross(7, 8, isAcSupply)) return isHeldOpen ? 'phaseLoss' : 'normal'
    const inputs = this.codes(1, 2, 3)
    const isDead = inputs.every((code) => code === none)
    if (!isDead && !isThreePhase(inputs)) return 'phaseLoss'
    if (this.overloaded) return 'overload'
    const isWired = this.pins.slice(0, 3).some(({ lines }) => lines.length > 0)
    if (isDead && isWired && this.hasLostPhase) return isHeldOpen ? 'phaseLoss' : 'phaseLossOver'
    return this.hasSupply ? 'on' : 'normal'
  }

  override onTap() {
    if (this.hasSupply && this.state !== 'on' && this.state !== 'overload') return false
    this.overloaded = !this.overloaded
    this.circuit.run()
  }
}

const LIGHT = { cornerRadius: 6, strokeWidth: 0.8, opacity: 0.95, visible: false }
const GREEN = { fill: '#2fd15a', stroke: '#d7ffd7' }
const RED = { fill: '#ff4b4b', stroke: '#ffd0d0' }

/** Normal only with L1, L2 and L3 in this order, whichever comes first. */
class PhaseMonitor extends Sprite {
  private readonly guard = new ChatterGuard(20)
  private readonly light = this.addScreen('statusLight', { ...LIGHT, ...GREEN })
  private readonly power = this.addScreen('powerLight', { ...LIGHT, ...GREEN })

  private get status(): 'idle' | 'normal' | 'phaseLoss' | 'phaseReverse' {
    const inputs = this.codes(5, 6, 7)
    if (inputs.every((code) => code === none)) return 'idle'
    if (!isThreePhase(inputs)) return 'phaseLoss'
    return arePhasesInOrder(inputs) ? 'normal' : 'phaseReverse'
  }

  override onCircuitSettled() {
    const { status } = this
    const wanted = status === 'normal' ? 'normal' : 'fault'
    if (wanted !== this.state && !this.guard.allows(this.circuit)) {
      this.say('chatter')
      return
    }
    this.pullTo(wanted)
    this.power.set({ visible: status !== 'idle' })
    this.light.set({ visible: status !== 'idle', ...(status === 'normal' ? GREEN : RED) })
    if (status === 'phaseLoss' || status === 'phaseReverse') this.say(status)
    else this.hideMsg()
  }

  /** The contacts follow the supply at once, ahead of the state. */
  override neighbours(pin: Pin) {
    const closed = this.status === 'normal' ? [3, 4] : [1, 2]
    return closed.includes(pin.index) ? [this.pin(closed[0]! + closed[1]! - pin.index)] : []
  }
}

const DELAY_SECONDS = 5
const BLINK_MS = 500
const TRIP_MS = 1000
const [DARK, DIM, BRIGHT] = [0, 0.12, 0.95]

/**
 * Lets a supply through five seconds after it has come on rightly. The outputs stand first, then the inputs. The circuit
 * knows no magnitude of a voltage: that it is too high or too low is a mark in the stored work.
 */
class VoltageProtector extends Sprite {
  private readonly wrongText: string
  private readonly power = this.addScreen('powerLamp', { cornerRadius: 1.3, fill: GREEN.fill, opacity: DARK })
  private readonly protect = this.addScreen('protectLamp', { cornerRadius: 1.3, fill: RED.fill, opacity: DARK })
  private readonly countdown = this.addScreenText('countdown', {
    fill: '#FF5A52',
    fontSize: 9,
    bold: true,
    align: 'center',
  })
  private pending: (() => void)[] = []
  /** Calls off the trip that is under way. */
  private cancelTrip: (() => void) | null = null

  constructor(setup: SpriteSetup, wrongText: string) {
    super(setup)
    this.wrongText = wrongText
  }

  private get hasVoltageFault() {
    return [true, 'over', 'under'].includes(this.data.voltageFault as boolean | string)
  }

  override onCircuitSettled() {
    const half = this.pins.length / 2
    // 24 V from a supply or transformer lies far below what it lets through.
    const codes = this.pins.map(({ reported, reportedVoltage }) => (isHot(reported) ? reportedVoltage : reported))
    const [outputs, inputs] = [codes.slice(0, half), codes.slice(half)]
    const isFed = isSupply(inputs)
    if (isFed && this.hasVoltageFault) {
      if (this.state !== 'fault') this.cancelTrip ??= this.after(TRIP_MS, () => this.trip())
      return
    }
    this.cancelTrip?.()
    this.cancelTrip = null
    if (isFed) {
      if (this.state !== 'on') this.switchTo('delay')
      return
    }
    this.switchTo('off')
    // Two swapped wires of the small one can't be told from a supply that is off.
    const isWrong = isSupply(outputs) || (half > 2 && inputs.every((code) => code !== none))
    this.protect.opacity = isWrong ? BRIGHT : DARK
    this.countdown.text = isWrong ? this.wrongText : ''
  }

  /** Whoever puts it into a state, an undo too, finds its lamps and its countdown as that state demands. */
  override setState(state: string) {
    super.setState(state)
    for (const cancel of this.pending) cancel()
    this.pending = []
    this.countdown.text = ''
    if (state === 'delay') {
      this.startDelay()
      return
    }
    this.power.opacity = state === 'on' ? BRIGHT : DARK
    this.protect.opacity = state === 'fault' ? BRIGHT : DARK
    if (state === 'fault') this.blink(false)
  }

  private trip() {
    this.cancelTrip?.()
    this.cancelTrip = null
    if (this.hasVoltageFault) this.switchTo('fault')
  }

  private blink(isBright: boolean) {
    this.pending = [
      this.after(BLINK_MS, () => {
        this.protect.opacity = isBright ? BRIGHT : DIM
        this.blink(!isBright)
      }),
    ]
  }

  private startDelay() {
    this.countdown.text = `${DELAY_SECONDS}s`
    for (let second = 1; second < DELAY_SECONDS; second++)
      this.pending.push(
        this.after(second * 1000, () => {
          if (this.hasVoltageFault) this.trip()
          else this.countdown.text = `${DELAY_SECONDS - second}s`
        }),
      )
    for (let blink = 1; blink * BLINK_MS < DELAY_SECONDS * 1000; blink++)
      this.pending.push(
        this.after(blink * BLINK_MS, () => {
          this.power.opacity = this.protect.opacity = blink % 2 ? BRIGHT : DIM
        }),
      )
    this.pending.push(
      this.after(DELAY_SECONDS * 1000, () => (this.hasVoltageFault ? this.trip() : this.switchTo('on'))),
    )
  }
}

/** Neutral first, then live or a phase, or all three phases. */
const isSupply = ([first, ...others]: readonly number[]) =>
  first === neutral && (others.length === 1 ? isMains(neutral, others[0]!) : isThreePhase(others))

export const protection = {
  Rcd1PNSprite: of(Breaker, true),
  Rcd2PSprite: of(Breaker, true),
  Rcd3PSprite: of(Breaker, true),
  Rcd3PNSprite: of(Breaker, true),
  Rcd4PSprite: of(Breaker, true),
  Fuse1PSprite: of(Fuse),
  Fuse2PSprite: of(Fuse),
  Fuse3PSprite: of(Fuse),
  Fuse4PSprite: of(Fuse),
  Surge1PProtectorSprite: of(Sprite),
  Surge2PProtectorSprite: of(Sprite),
  Surge3PProtectorSprite: of(Sprite),
  Surge4PProtectorSprite: of(Sprite),
  // The white field with the two buttons, up to the one for the reset.
  ThermalRelaySprite: of(ThermalRelay, { x: 14, y: 27.5, width: 33, height: 32 }),
  ThermalRelay1Sprite: of(ThermalRelay, { x: 1, y: 22.5, width: 63, height: 26 }),
  MotorIntegratedProtectorNcSprite: of(MotorProtector, true),
  MotorIntegratedProtectorNoSprite: of(MotorProtector, true),
  MotorIntegratedProtectorNcJd8Sprite: of(MotorProtector, false),
  PhaseMonitorRelaySprite: of(PhaseMonitor),
  Ouvp2PSprite: of(VoltageProtector, '接反'),
  Ouvp4PSprite: of(VoltageProtector, '接错'),
} satisfies Family
