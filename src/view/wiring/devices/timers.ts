import { type Box, ImageNode } from '#view/canvas/index.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { storedNumber } from './stored.ts'
import { hasDcPlus } from './supply.ts'

/** Which of the coil's changes the relay delays. */
type Delays = 'on' | 'off'

const USUAL_DELAY = 5
const TICK_MS = 1000
/** 0, half a second, then whole seconds. */
const delaysUpTo = (seconds: number) => [0, 0.5, ...Array.from({ length: seconds }, (_, i) => i + 1)]

/** Counts whole seconds between "stop" and "finished". Its contacts stand in its record. */
abstract class TimeRelay extends Sprite {
  protected delay = USUAL_DELAY
  protected readonly delays: Delays
  private cancelTick: (() => void) | null = null
  protected abstract readonly settings: readonly number[]

  constructor(setup: SpriteSetup, delays: Delays) {
    super(setup)
    this.delays = delays
  }

  /** Shows the seconds left, or the setting while it doesn't count. */
  protected abstract show(seconds: number): void

  protected override onPlaced() {
    this.onData()
    this.show(this.delay)
  }

  /** Only another setting is shown: a relay that has switched goes on saying so when it gets a name. */
  protected override onData() {
    const before = this.delay
    this.delay = storedNumber(this.data.delayTime, USUAL_DELAY, 0)
    this.data.delayTime = this.delay
    if (this.delay !== before && this.state !== 'working') this.show(this.delay)
  }

  override onCircuitSettled() {
    const before = this.state
    if (this.delays === 'on') this.delayOn(this.isFed)
    else this.delayOff(this.isFed)
    if (this.state !== before) this.circuit.run(false, 'device_switched')
  }

  protected get isFed() {
    return this.isAcross(1, 2)
  }

  private delayOn(isFed: boolean) {
    if (!isFed) this.stop()
    else if (this.state === 'stop') this.setState('working')
  }

  private delayOff(isFed: boolean) {
    if (isFed) {
      if (this.state !== 'finished') this.finish()
    } else if (this.state === 'finished') this.setState('working')
    else if (this.state !== 'working') this.stop()
  }

  /** Whoever puts it into a state, an undo too, finds it counting or at rest as that state demands. */
  override setState(state: string) {
    super.setState(state)
    this.cancelTick?.()
    this.cancelTick = null
    if (state === 'stop') this.hideMsg()
    if (state === 'finished') this.say('switched')
    if (state === 'working') {
      this.say('counting')
      this.tick(this.delay, this.firstTickMs)
    }
    const isOver = this.delays === 'on' && (state === 'middle' || state === 'finished')
    this.show(isOver ? 0 : this.delay)
  }

  protected get firstTickMs() {
    return TICK_MS
  }

  private tick(left: number, ms = TICK_MS) {
    this.cancelTick = this.after(ms, () => {
      this.show(Math.max(0, left - 1))
      if (left > 1) this.tick(left - 1)
      else this.elapse()
    })
  }

  private elapse() {
    if (this.delays === 'on') this.finish()
    else this.stop()
    this.circuit.run(false, 'delay_over')
  }

  protected finish() {
    this.setState('finished')
  }

  private stop() {
    this.setStateIfChanged('stop')
  }

  /** The delay can be set while it doesn't count; an off-delay relay only at rest. */
  override onTap() {
    if (this.state === 'working' || (this.delays === 'off' && this.state !== 'stop')) return false
    this.circuit.openDialog?.('show.picker', {
      options: this.settings.map((seconds) => `${seconds}秒`),
      value: this.settings.indexOf(this.delay),
      cb: (index) => this.takeData({ ...this.data, delayTime: this.settings[index] ?? this.delay }),
    })
  }
}

/** Its coil is for AC alone. */
class DigitalRelay extends TimeRelay {
  protected readonly settings = delaysUpTo(30)
  private readonly display = this.addScreenText('display', { fontSize: 18, width: 0 })

  protected override get isFed() {
    return super.isFed && !hasDcPlus(this.pin(1), this.pin(2))
  }

  override onCircuitSettled() {
    super.onCircuitSettled()
    if (this.state !== 'stop') return
    if (this.circuit.resolveDcLoadSupply(this.pin(1), this.pin(2)).kind === 'powered') this.say('wrongSupply')
    else this.hideMsg()
  }

  protected show(seconds: number) {
    this.display.text = `00:${seconds < 10 ? '0' : ''}${seconds}`
    this.display.fill = this.state === 'working' ? '#ff4444' : '#9aa3a0'
  }
}

const LAMP = { cornerRadius: 5, fill: '#ff5a5a', stroke: '#ffd0d0', opacity: 0.96, visible: false }
/** The hand goes over its whole scale of a minute. */
const DEGREES_PER_SECOND = 278 / 60

/** No relay switches in no time, or one behind its own contact would never let go of the circuit. */
const LEAST_DELAY_MS = 50

/** Has a hand in place of a display, and lamps that each shine in some of its states. */
class DialRelay extends TimeRelay {
  protected readonly settings = delaysUpTo(60)
  private readonly hand = new ImageNode(this.partLook('pointer'))
  private readonly lamps: readonly { lamp: Box; states: readonly string[] }[]

  constructor(setup: SpriteSetup, delays: Delays, lamps: Readonly<Record<string, readonly string[]>>) {
    super(setup, delays)
    this.node.add(this.hand)
    this.lamps = Object.entries(lamps).map(([name, states]) => ({ lamp: this.addScreen(name, LAMP), states }))
  }

  protected show(seconds: number) {
    this.hand.rotation = Math.min(60, seconds) * DEGREES_PER_SECOND
  }

  override setState(state: string) {
    super.setState(state)
    for (const { lamp, states } of this.lamps) lamp.visible = states.includes(state)
  }

  protected override get firstTickMs() {
    return this.delay > 0 ? super.firstTickMs : LEAST_DELAY_MS
  }

  /** Both of its contacts change over, after the delay, with all of them open in between. */
  protected override finish() {
    if (this.delays === 'off') super.finish()
    else this.requestStateTransition('on_delay_relay_finish', 'finished')
  }
}

/** A tap switches it; its face shows the time at which it came onto the panel. */
class TimeSwitch extends Sprite {
  protected override onPlaced() {
    const now = this.circuit.clock.date()
    const text = [now.getHours(), now.getMinutes()].map((part) => `${part}`.padStart(2, '0')).join(':')
    this.addScreenText('clock', { text, fill: '#5d5d5d', fontSize: 20, width: 0 })
  }

  override onTap() {
    this.setState(this.state === 'on' ? 'off' : 'on')
    this.circuit.run()
  }
}

export const timers = {
  OnDelayTimeRelaySprite: of(DigitalRelay, 'on'),
  OffDelayTimeRelaySprite: of(DigitalRelay, 'off'),
  OnDelayRelaySprite: of(DialRelay, 'on', { upLight: ['finished'], onLight: ['working'] }),
  OffDelayRelaySprite: of(DialRelay, 'off', { powerLight: ['working', 'finished'] }),
  TimeSwitchSprite: of(TimeSwitch),
} satisfies Family
