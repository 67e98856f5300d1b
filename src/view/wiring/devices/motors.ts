import type { Circuit } from '#view/wiring/run/circuit.ts'
import type { PinPair } from '#view/wiring/run/device.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { type Family, of } from './family.ts'
import { FrequencySoundController } from './motor-sound.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { arePhasesInOrder, isOnMains, isPhase, isThreePhase } from './supply.ts'
import { TurningPart } from './turning-part.ts'

/** A drawn fan turns much slower than a real one: one turn in 3.5 s for each unit of speed. */
const FAN_UNIT = 360 / 3.5
/** Three blades stand 120° apart. */
const FAN_STEP = 50
/** Speed of a fan at the mains' 50 Hz when the motor hangs on them directly. */
const USUAL_SPEED = 8
/** The same at the 50 Hz of a drive. */
const TOP_SPEED = 16
const FASTEST_DRIVE = 120

/** What a drive tells by its voltage class, and the frequency where it tells none. */
const DRIVE_STEPS: ReadonlyMap<number, { text: string; hertz: number }> = new Map([
  [VOLTAGE.driveSlow, { text: '低速', hertz: 12.5 }],
  [VOLTAGE.driveMedium, { text: '中速', hertz: 25 }],
  [VOLTAGE.driveFast, { text: '高速', hertz: 50 }],
])
/** On the mains the three differ, also beside a drive. */
const driveStep = (volts: readonly number[]) =>
  volts.every((voltage) => voltage === volts[0]) ? DRIVE_STEPS.get(volts[0]!) : undefined

const outputFrequency = (pin: Pin) =>
  pin.owner instanceof Sprite ? pin.owner.motorOutputFrequencyHz?.(pin) : undefined

const { none, neutral, earth, s1OfLive, s1OfL1, s1OfL2, s1OfL3, s2 } = POTENTIAL
/** Besides earth itself: what an instrument transformer's earthed side hands on. */
const SOUND_EARTHS: ReadonlySet<number> = new Set([earth, none, s1OfLive, s1OfL1, s1OfL2, s1OfL3, s2])

type Run = 'forward' | 'reverse'
const WORDS: Readonly<Record<Run, string>> = { forward: '正转', reverse: '反转' }

/** By the potentials of W, V and U. */
const runOf = (codes: readonly number[]): Run => (arePhasesInOrder(codes) ? 'reverse' : 'forward')
const isFed = (codes: readonly number[]) => codes.every((code) => code !== none)
const isUnfed = (codes: readonly number[]) => codes.every((code) => code === none)
/** One or two wires of three are dead: the motor hums and doesn't turn. */
const lacksPhase = (codes: readonly number[]) => !isFed(codes) && !isUnfed(codes)

/** What feeds one side of six terminals. A star point may lie on neutral: that feeds nothing. */
const feedOf = (codes: number[]) => (codes.every((code) => code === neutral) ? codes.map(() => none) : codes)

interface Turning {
  run: Run
  text?: string
  speed?: number | (() => number)
  frequency?: () => number
}

/** How a motor behaves on its present supply; `null` when it stands without a reason to tell. */
type Verdict = Turning | { run: null; text: string } | null
const PHASE_LOSS: Verdict = { run: null, text: '缺相' }

/** A motor with a fan, a sound and a caption that says how it runs. Its kinds only judge their terminals. */
abstract class Motor extends Sprite {
  readonly fan: TurningPart
  private readonly sound: FrequencySoundController

  constructor(setup: SpriteSetup) {
    super(setup)
    this.fan = new TurningPart({ ...this.partLook('fan'), busy: 'disc' })
    this.fan.largestStep = FAN_STEP
    this.node.add(this.fan)
    this.sound = new FrequencySoundController(() => this.circuit, this.id)
  }

  protected abstract judge(): Verdict

  /**
   * How a drive that feeds these three terminals turns the motor, `full` being its speed at 50 Hz. On the mains it turns
   * as it does there.
   */
  protected drivenAt(terminals: readonly number[], full = TOP_SPEED): Omit<Turning, 'run'> {
    const step = driveStep(this.voltages(...terminals))
    if (!step) return {}
    // Wires change only with a run: one look does. A second drive may stand beside the one that turns it.
    const isOutput = (pin: Pin) => Boolean(outputFrequency(pin))
    const output = terminals.map((at) => this.circuit.findConnectedPin(this.pin(at), isOutput)).find(Boolean)
    const hertz = () => (output ? (outputFrequency(output) ?? 0) : step.hertz)
    const speed = () => (Math.min(FASTEST_DRIVE, Math.abs(hertz())) / 50) * full
    return { text: step.text, speed, frequency: () => (hertz() * full) / TOP_SPEED }
  }

  override onCircuitSettled() {
    const verdict = this.judge()
    const run = verdict?.run ?? null
    const turned = this.setStateIfChanged(run ?? 'stop')
    this.setText(run ? `${verdict?.text ?? ''}${WORDS[run]}` : (verdict?.text ?? ''))
    // Whatever it did before, it doesn't run down: the sound of the new state begins at once.
    if (turned) this.sound.destroy()
    if (!verdict?.run) {
      this.fan.degreesPerSecond = 0
      return
    }
    const { speed = USUAL_SPEED, frequency = () => 25 } = verdict
    const unit = FAN_UNIT * (run === 'reverse' ? -1 : 1)
    // A drive changes its speed without a run.
    if (typeof speed === 'function') this.fan.follow(() => speed() * unit)
    else this.fan.degreesPerSecond = speed * unit
    this.sound.start(frequency)
  }

  /** Behind a lamp next to nothing is left for it. */
  protected override code(number: number) {
    return this.pin(number).isBehindLoad ? none : super.code(number)
  }

  /** In star the inner ends of its windings carry no supply's potential. A motor that lacks a phase hums. */
  override draws(one: Pin, other: Pin) {
    return this.state !== 'stop' || (this.caption !== '' && super.draws(one, other))
  }

  protected override get earthTerminals() {
    return super.earthTerminals.filter(({ reported }) => !SOUND_EARTHS.has(reported))
  }

  protected override onRemoved() {
    this.sound.destroy()
  }
}

class ThreePhaseMotor extends Motor {
  protected judge(): Verdict {
    const codes = this.codes(1, 2, 3)
    if (lacksPhase(codes)) return PHASE_LOSS
    return isThreePhase(codes) ? { run: runOf(codes), ...this.drivenAt([1, 2, 3]) } : null
  }
}

/** Runs on 220 V, whichever way round; the terminal that is fed beside the common one chooses the direction. */
class SinglePhaseMotor extends Motor {
  protected judge(): Verdict {
    if (this.pins.some(({ isBehindLoad }) => isBehindLoad)) return null
    const [common, backwards, forwards] = this.codes(1, 2, 3) as [number, number, number]
    if (backwards !== none && forwards !== none) return common === none ? PHASE_LOSS : null
    const run = backwards === none ? 'forward' : 'reverse'
    if (lacksPhase([common, run === 'forward' ? forwards : backwards])) return PHASE_LOSS
    const ends = [this.pin(1), this.pin(run === 'forward' ? 3 : 2)] as const
    return isOnMains(...ends) && !this.circuit.isOpen(...ends) ? { run } : null
  }
}

/** Fed above it turns slowly; fed below, with the upper terminals joined to a star, fast. */
class TwoSpeedMotor extends Motor {
  protected judge(): Verdict {
    const slow = feedOf(this.codes(1, 2, 3))
    const fast = this.codes(5, 6, 7)
    if (!isUnfed(slow)) {
      if (!isUnfed(fast)) return null
      if (lacksPhase(slow)) return PHASE_LOSS
      if (!isThreePhase(slow)) return null
      return { run: runOf(slow), ...this.drivenAt([1, 2, 3], USUAL_SPEED), text: '低速' }
    }
    if (isUnfed(fast)) return null
    if (lacksPhase(fast)) return PHASE_LOSS
    if (!isThreePhase(fast) || !this.areJoined(1, 2, 3)) return null
    return { run: runOf(fast), speed: TOP_SPEED, frequency: () => 50, ...this.drivenAt([5, 6, 7]), text: '高速' }
  }
}

/**
 * How a motor's six terminals are connected: fed on one side with the other joined in star, with both sides linked in
 * pairs in delta. Neither turns it without three different phases.
 */
function connectionOf(upper: number[], lower: number[], areJoined: (...pins: number[]) => boolean) {
  if (isUnfed(lower)) return isThreePhase(upper) && areJoined(5, 6, 7) ? 'star' : null
  if (!isThreePhase(lower)) return null
  if (isUnfed(upper)) return areJoined(1, 2, 3) ? 'star' : null
  // Each winding lies between two phases whichever of the others its end is linked to, but not to its own beginning.
  const isLinked = (shift: number) => upper.every((code, at) => code === lower[(at + shift) % 3])
  return isLinked(0) || isLinked(1) ? 'delta' : null
}

const isFedByPhase = ({ reported, isBehindLoad }: Pin) => isPhase(reported) && !isBehindLoad

/** Why six terminals that are connected neither in star nor in delta turn no motor, where there is a word for it. */
function faultOf(upper: number[], lower: number[], windings: readonly PinPair[], circuit: Circuit<Sprite>): Verdict {
  const fed = windings.flatMap((ends) => ends.filter(isFedByPhase))
  const others = windings.flatMap((ends) => ends.filter((pin) => !isFedByPhase(pin)))
  // Each winding has a phase of its own, some at the beginning, some at the end.
  const isMixed =
    windings.every((ends) => ends.some((pin) => others.includes(pin))) && upper.some(isPhase) && lower.some(isPhase)
  if (isMixed && isThreePhase(fed.map(({ reported }) => reported))) {
    const isStar = circuit.checkVisiable([others[0]!], others).isVisiable
    return isStar ? { run: null, text: '绕组接反' } : null
  }
  return lacksPhase(upper) || lacksPhase(lower) ? PHASE_LOSS : null
}

class StarDeltaMotor extends Motor {
  protected judge(): Verdict {
    const upper = feedOf(this.codes(1, 2, 3))
    const lower = feedOf(this.codes(5, 6, 7))
    const connection = connectionOf(upper, lower, (...pins) => this.areJoined(...pins))
    if (!connection) return faultOf(upper, lower, this.loads, this.circuit)
    const run = runOf(isUnfed(upper) ? lower : upper)
    const driven = this.drivenAt(isUnfed(lower) ? [1, 2, 3] : [5, 6, 7])
    return { run, ...driven, text: connection === 'star' ? '星接' : '角接' }
  }
}

/** Shakes whichever way its phases come. */
class VibratingMotor extends Sprite {
  override onCircuitSettled() {
    const upper = feedOf(this.codes(1, 2, 3))
    const lower = feedOf(this.codes(5, 6, 7))
    const runs = connectionOf(upper, lower, (...pins) => this.areJoined(...pins)) !== null
    this.setText(runs ? '' : (faultOf(upper, lower, this.loads, this.circuit)?.text ?? ''))
    this.setStateIfChanged(runs ? 'run' : 'stop')
  }

  override setState(state: string) {
    super.setState(state)
    if (state === 'run') this.playAudio('6', true)
    else this.stopAudio()
  }

  override draws(one: Pin, other: Pin) {
    return this.state === 'run' || super.draws(one, other)
  }
}

export const motors = {
  ThreePhaseMotorSprite: of(ThreePhaseMotor),
  SinglePhaseMotorSprite: of(SinglePhaseMotor),
  TwoSpeedMotorSprite: of(TwoSpeedMotor),
  AsyncMotorSprite: of(StarDeltaMotor),
  VibratingMotorSprite: of(VibratingMotor),
} satisfies Family
