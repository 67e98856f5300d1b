import { Box } from '#view/canvas/index.ts'
import { DC_LOAD_24V_POSITIVE_FIRST } from '#view/wiring/run/dc-nets.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { PulseInput } from './pulse-input.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { type Coupling, type PhaseDirection, resolveWindings, WINDINGS, type Winding } from './stepper-wiring.ts'
import { storedSize } from './stored.ts'

/** So often drivers count pulses and their loads follow. */
export const POLL_MS = 80
const USUAL_PULSES = 1600

/** A device that looks after itself between the runs of the circuit. */
abstract class Polling extends Sprite {
  protected abstract refresh(): void

  protected override onPlaced() {
    this.refresh()
    this.after(POLL_MS, () => this.onPlaced())
  }

  /** By their marking: both terminals of one input or sensor. */
  protected isFed(plus: string, minus: string) {
    return this.circuit.has24V(this.marked(plus), this.marked(minus), DC_LOAD_24V_POSITIVE_FIRST)
  }
}

/** What a load follows. */
interface DriveState {
  revolutions: number
  /** Steps a second. */
  velocity: number
  direction: PhaseDirection
  running: boolean
  alarm: boolean
  pulsesPerTurn: number
}

/** Microsteps by the first three switches: what the scale calls them, and how many pulses make a turn. */
const MICROSTEPS: Readonly<Record<string, [name: string, pulses: number | null]>> = {
  111: ['NC', null],
  110: ['1', 200],
  101: ['2/A', 400],
  '011': ['2/B', 400],
  100: ['4', 800],
  '010': ['8', 1600],
  '001': ['16', 3200],
  '000': ['32', 6400],
}

/** Current and peak current in amperes by the last three switches. */
const CURRENTS: Readonly<Record<string, [current: number, peak: number]>> = {
  111: [0.5, 0.7],
  101: [1, 1.2],
  110: [1.5, 1.7],
  100: [2, 2.2],
  '011': [2.5, 2.7],
  '001': [2.8, 2.9],
  '010': [3, 3.2],
  '000': [3.5, 4],
}

/** Which winding ends the supply's plus and minus feed in each of the four phases. */
const PHASES: readonly [plus: readonly Winding[], minus: readonly Winding[]][] = [
  [
    ['A+', 'B+'],
    ['A-', 'B-'],
  ],
  [
    ['A-', 'B+'],
    ['A+', 'B-'],
  ],
  [
    ['A-', 'B-'],
    ['A+', 'B+'],
  ],
  [
    ['A+', 'B-'],
    ['A-', 'B+'],
  ],
]

const DIPS = [0, 1, 2, 3, 4, 5]
const LEVERS = { x: 27, pitch: 10.5, height: 20 }
/** A motor that got its last pulse this long ago stands. */
const STANDSTILL_MS = 250
export const LAMP = { off: '#334155', run: '#22c55e', alarm: '#ef4444' }

/** Turns the pulses of a PLC into the four phases of a motor's windings, as its small switches say. */
export class StepperDriver extends Polling {
  readonly drive: DriveState = {
    revolutions: 0,
    velocity: 0,
    direction: 1,
    running: false,
    alarm: false,
    pulsesPerTurn: USUAL_PULSES,
  }
  private readonly input = new PulseInput()
  /** The output that the pulse input is wired to, and how many it had sent when the circuit last ran. */
  private sender: Pin | null = null
  private sent = 0
  private readonly runLamp = this.addScreen('run', { fill: LAMP.off })
  private readonly alarmLamp = this.addScreen('alarm', { fill: LAMP.off })
  private readonly levers: readonly Box[]
  private readonly scale = this.addScreenText('settings', { fontSize: 6, height: 0, width: 0 })
  private dips: readonly boolean[] = []
  private wiring: Coupling<StepperLoad> = { ok: false, reason: 'motor wiring' }
  private steps = 0
  private phaseSteps = 0
  private movedAt = Number.NEGATIVE_INFINITY
  private output = 'off'

  constructor(setup: SpriteSetup) {
    super(setup)
    const block = this.addScreen('dipSwitches', { fill: '#b91c1c' })
    const lever = { width: 6, height: 8, fill: '#f8fafc', hittable: false }
    this.levers = DIPS.map((at) => new Box({ ...lever, x: LEVERS.x - block.x + LEVERS.pitch * at + 1.5 }))
    block.add(...this.levers)
    this.onData()
  }

  protected override onData() {
    const { dipSwitches, pulsePerRev } = this.data
    const stored = Array.isArray(dipSwitches) && dipSwitches.length === DIPS.length ? dipSwitches : []
    this.dips = DIPS.map((at) => Boolean(stored[at]))
    const key = this.dips.map(Number).join('')
    const [microstep, pulses] = MICROSTEPS[key.slice(0, 3)]!
    const [currentA, pkCurrentA] = CURRENTS[key.slice(3)]!
    const ownPulses = storedSize(pulsePerRev, USUAL_PULSES)
    this.drive.pulsesPerTurn = pulses ?? ownPulses
    const dipConfig = { microstep, displayPulsePerRev: pulses, effectivePulsePerRev: pulses ?? ownPulses }
    Object.assign(this.data, {
      pulsePerRev: ownPulses,
      dipSwitches: [...this.dips],
      dipConfig: { ...dipConfig, currentA, pkCurrentA },
    })
    this.scale.text = `细分:${microstep} 脉冲:${pulses ?? 'NC'}\n电流:${currentA}A 峰值:${pkCurrentA}A`
    // The first switch is the rightmost one, and on is down.
    for (const [at, lever] of this.levers.entries()) lever.y = this.dips[DIPS.length - 1 - at] ? 11 : 1
  }

  override onTap({ x, y }: Point) {
    const at = DIPS.length - 1 - Math.floor((x - LEVERS.x) / LEVERS.pitch)
    if (y > LEVERS.height || !(at in this.dips)) return false
    this.circuit.changeSetting(() => {
      const dipSwitches = this.dips.map((on, other) => on !== (other === at))
      this.takeData({ ...this.data, dipSwitches })
    })
  }

  override onCircuitSettled() {
    const windings = WINDINGS.map((end) => this.marked(end))
    this.wiring = resolveWindings(this.circuit, windings, 'motor', ({ owner }) =>
      owner instanceof StepperLoad ? owner : undefined,
    )
    this.followSender()
    this.refresh()
  }

  /** An output counts on while no wire, contact or supply leads its pulses here: those don't move the motor later. */
  private followSender() {
    const isOutput = (pin: Pin) => pulsesSent(pin) !== undefined
    const find = (mark: string) => this.circuit.findConnectedPin(this.marked(mark), isOutput)
    const sender = find('PUL+') ?? find('PUL-')
    this.sent = (sender && pulsesSent(sender)) ?? 0
    if (sender && (sender !== this.sender || !this.isFed('PUL+', 'PUL-'))) this.input.skipTo(this.sent)
    this.sender = sender
  }

  protected refresh() {
    const now = this.circuit.clock.now()
    const isPowered = this.isFed('VCC', 'GND')
    // Left unwired, the enable input lets the motor run.
    const isFree = ['ENA+', 'ENA-'].every((mark) => this.marked(mark).reportedVoltage === POTENTIAL.none)
    const isEnabled = isPowered && (isFree || this.isFed('ENA+', 'ENA-'))
    const direction = this.isFed('DIR+', 'DIR-') ? -1 : 1
    const counts = [this.marked('PUL+').pulseSignal, this.marked('PUL-').pulseSignal]
    const arrived = Math.abs(counts[1]!) > Math.abs(counts[0]!) ? counts[1]! : counts[0]!
    const isActive = this.isFed('PUL+', 'PUL-')
    const count = this.sender && !isActive ? this.sent : arrived
    this.move(this.input.read(now, count, isActive, isEnabled) * direction, now)

    const isMoving = now - this.movedAt < STANDSTILL_MS
    if (!isMoving) this.phaseSteps = this.steps
    const alarm = isEnabled && !this.wiring.ok
    const running = isEnabled && isMoving && !alarm
    Object.assign(this.drive, { direction, alarm, running, velocity: running ? this.input.velocity : 0 })
    this.send(isEnabled && !alarm ? `phase:${this.phase}` : 'off')
    this.setStateIfChanged(alarm ? 'alarm' : running ? 'run' : 'idle')
    this.runLamp.fill = isPowered ? LAMP.run : LAMP.off
    this.alarmLamp.fill = alarm ? LAMP.alarm : LAMP.off
  }

  private move(steps: number, now: number) {
    if (steps === 0) return
    const before = this.phase
    this.movedAt = now
    this.steps += steps
    this.drive.revolutions += steps / this.drive.pulsesPerTurn
    this.phaseSteps += steps
    // After whole rounds of the four phases the windings would look as if nothing had moved.
    if (this.phase === before) this.phaseSteps += Math.sign(steps)
  }

  private get phase() {
    return ((this.phaseSteps % PHASES.length) + PHASES.length) % PHASES.length
  }

  private send(output: string) {
    if (output === this.output) return
    this.output = output
    this.circuit.runSoon()
  }

  override neighbours({ label }: Pin) {
    if (this.output === 'off' || (label !== 'VCC' && label !== 'GND')) return []
    return PHASES[this.phase]![label === 'VCC' ? 0 : 1].map((end) => this.marked(end))
  }
}

const pulsesSent = (pin: Pin) => (pin.owner instanceof Sprite ? pin.owner.pulsesSent?.(pin) : undefined)

/** Follows the one driver that all of its windings lead to. */
export abstract class StepperLoad extends Polling {
  protected wiring: Coupling<StepperDriver> = { ok: false, reason: 'A+ open' }
  private followed: { driver: StepperDriver; phaseDirection: PhaseDirection; revolutions: number } | null = null

  override onCircuitSettled() {
    const windings = WINDINGS.map((end) => this.marked(end))
    this.wiring = resolveWindings(this.circuit, windings, 'driver', ({ owner }) =>
      owner instanceof StepperDriver ? owner : undefined,
    )
    this.refresh()
  }

  protected get drive(): DriveState | null {
    return this.wiring.ok ? this.wiring.device.drive : null
  }

  /** Turns since the last call. What a newly wired driver did before doesn't count. */
  protected takeTurns(): number {
    if (!this.wiring.ok) {
      this.followed = null
      return 0
    }
    const { device: driver, phaseDirection } = this.wiring
    const { revolutions } = driver.drive
    const before = this.followed
    this.followed = { driver, phaseDirection, revolutions }
    const isSame = before?.driver === driver && before.phaseDirection === phaseDirection
    return isSame ? (revolutions - before.revolutions) * phaseDirection : 0
  }

  protected showState() {
    const { drive } = this
    this.setStateIfChanged(!drive || drive.alarm ? 'alarm' : drive.running ? 'run' : 'idle')
  }
}
