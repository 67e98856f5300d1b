import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'

/** A finger that lifts is given this long before the contact springs back, so that a quick tap still switches. */
const SPRING_MS = 88

/** What it is called when the circuit tells why it ran, and whether it clicks. */
interface Kind {
  press: string
  release: string
  clicks: boolean
}

const kind = (name: string, clicks = true): Kind => ({ press: `${name}_press`, release: `${name}_release`, clicks })
const LATCHING = kind('self_lock_switch')
const MOMENTARY = kind('complex_switch')
const SELECTOR = kind('rotary_switch')
const LIMIT: Kind = { press: 'limit_switch_change', release: 'limit_switch_change', clicks: false }

/** Lets go a moment after the finger, but in any case before the next press. */
class Spring {
  private pending: { cancel: () => void; letGo: () => void } | null = null

  release(later: (work: () => void) => () => void, letGo: () => void) {
    this.finish()
    this.pending = { cancel: later(() => this.finish()), letGo }
  }

  finish() {
    const { pending } = this
    this.pending = null
    pending?.cancel()
    pending?.letGo()
  }
}

/** Changes over with both contacts open in between. Its first state is the released one. */
abstract class Button extends Sprite {
  private readonly kind: Kind

  constructor(setup: SpriteSetup, kind: Kind) {
    super(setup)
    this.kind = kind
  }

  protected push() {
    if (this.kind.clicks) this.playAudio('4')
    const pressed = Object.keys(this.record.states).find((state) => state !== this.record.first)
    this.requestStateTransition(this.kind.press, pressed!)
  }

  protected letGo(clicks = false) {
    if (clicks && this.kind.clicks) this.playAudio('4')
    this.requestStateTransition(this.kind.release, this.record.first)
  }
}

/** Every tap changes its position, and it stays there. */
class LatchingButton extends Button {
  override onTap() {
    if (this.state === this.record.first) this.push()
    else this.letGo(true)
  }
}

/** Holds its contacts as long as a finger is on it. */
class MomentaryButton extends Button {
  private readonly spring = new Spring()

  override onPress() {
    this.spring.finish()
    this.push()
    return () =>
      this.spring.release(
        (work) => this.after(SPRING_MS, work),
        () => this.letGo(),
      )
  }
}

type Contact = 'off' | 'middle' | 'on'

/** What a station looks like while some of its buttons are held. */
const HELD: Readonly<Record<string, string>> = {
  '': 'offImg',
  up: 'upOnImg',
  mid: 'midOnImg',
  down: 'downOnImg',
  'up mid': 'topMidOnImg',
  'mid down': 'downMidOnImg',
  'up down': 'topDownOnImg',
}

/** Two or three momentary buttons in one box, each with contacts of its own; two fingers can hold two of them. */
class ButtonStation extends Sprite {
  private readonly reasons: Readonly<Record<string, string>>
  private readonly contacts = new Map<string, Contact>()
  private readonly springs = new Map<string, Spring>()

  /** `reasons` names each button, from the top, as the circuit's records call it. */
  constructor(setup: SpriteSetup, reasons: Readonly<Record<string, string>>) {
    super(setup)
    this.reasons = reasons
    for (const button of Object.keys(reasons)) {
      this.contacts.set(button, 'off')
      this.springs.set(button, new Spring())
    }
  }

  override onPress(at: Point) {
    const button = this.partAt(at)!
    const spring = this.springs.get(button)!
    spring.finish()
    this.turn(button, 'press', 'on')
    this.playAudio('3')
    this.circuit.run()
    return () =>
      spring.release(
        (work) => this.after(SPRING_MS, work),
        () => this.turn(button, 'release', 'off'),
      )
  }

  private turn(button: string, action: 'press' | 'release', contact: 'on' | 'off') {
    this.circuit.requestTransition({
      reason: `${this.reasons[button]}_${action}`,
      applyBreakState: () => this.contacts.set(button, 'middle'),
      applyFinalState: () => {
        this.contacts.set(button, contact)
        this.setState(`${button}${contact === 'on' ? 'On' : 'Off'}`)
        const held = [...this.contacts].flatMap(([button, contact]) => (contact === 'on' ? [button] : []))
        this.showImage(held.length === this.contacts.size ? 'onImg' : HELD[held.join(' ')]!)
      },
    })
  }

  /** Of each button's four pins, the outer two are its NC contact and the inner two its NO contact. */
  override neighbours(pin: Pin) {
    const button = Math.floor((pin.index - 1) / 4)
    const place = (pin.index - 1) % 4
    const closed = place === 0 || place === 3 ? 'off' : 'on'
    return [...this.contacts.values()][button] === closed ? [this.pin(4 * button + 4 - place)] : []
  }
}

const latching = of(LatchingButton, LATCHING)
const momentary = of(MomentaryButton, MOMENTARY)

export const buttons = {
  SelfLockSwitchGreenSprite: latching,
  SelfLockSwitchRedSprite: latching,
  SelfLockSwitchBlackSprite: latching,
  SelfLockSwitchBlueSprite: latching,
  SelfLockSwitchWhiteSprite: latching,
  SelfLockSwitchYellowSprite: latching,
  SelfLockSwitchTwoNoSprite: latching,
  SelfLockSwitchTwoNcSprite: latching,
  StopSwitchSprite: latching,
  ComplexSwitchGreenSprite: momentary,
  ComplexSwitchRedSprite: momentary,
  ComplexSwitchBlackSprite: momentary,
  ComplexSwitchBlueSprite: momentary,
  ComplexSwitchWhiteSprite: momentary,
  ComplexSwitchYellowSprite: momentary,
  ComplexSwitchTwoNoSprite: momentary,
  ComplexSwitchTwoNcSprite: momentary,
  RotarySwitch2Sprite: of(LatchingButton, SELECTOR),
  LimitSwitchSprite: of(LatchingButton, LIMIT),
  LimitCompSwitchSprite: of(MomentaryButton, LIMIT),
  TwoSwitchSprite: of(ButtonStation, { up: 'two_switch_up', down: 'two_switch_down' }),
  ThreeSwitchSprite: of(ButtonStation, {
    up: 'three_switch_up',
    mid: 'three_switch_middle',
    down: 'three_switch_down',
  }),
} satisfies Family
