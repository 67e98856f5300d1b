/*
 * Shows what a stepper driver does to its loads: a motor with a turning shaft, and a slide with a
 * carriage and three photo sensors. On each refresh, by poll or after the circuit settles, a load
 * takes the turns made since the last one, adds them to its own angle or position and sets its
 * pictures moving for one poll interval. Taking the turns uses them up, so a refresh may do it
 * only once. The slide also acts back on the circuit: an active sensor joins its output terminal
 * to its 0 V terminal.
 */
import type { Box } from '#view/canvas/index.ts'
import { DC_LOAD_24V_POSITIVE_FIRST } from '#view/wiring/run/dc-nets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { type Family, of } from './family.ts'
import { GlidingPart } from './gliding-part.ts'
import type { SpriteSetup } from './sprite.ts'
import { LAMP, POLL_MS, StepperDriver, StepperLoad } from './stepper-driver.ts'
import { storedNumber, storedSize } from './stored.ts'
import { TurningPart } from './turning-part.ts'

const STATUS_COLOURS: Readonly<Record<string, string>> = { alarm: '#dc2626', run: '#15803d', idle: '#475569' }
/** Where the shaft's picture hangs on the point about which it turns. */
const SHAFT = { x: 48, y: 29, pivot: { x: 0.5, y: 31 / 38 } }

class StepperMotor extends StepperLoad {
  private readonly shaft = new TurningPart({ ...this.partLook('shaft'), ...SHAFT })
  private readonly status = this.addScreenText('status', { fontSize: 8, align: 'center' })
  /**
   * Signed sum of whole and part turns, counted from zero whenever the motor is built.
   */
  private turns = 0

  constructor(setup: SpriteSetup) {
    super(setup)
    this.node.add(this.shaft)
    this.addScreen('hub', { fill: '#94a3b8', cornerRadius: 7 })
    this.data.stepAngle = storedSize(this.data.stepAngle, 1.8)
  }

  /** The shaft reaches each angle when the next one is known, so that it turns smoothly. */
  protected refresh() {
    // Shows the angle before the new turns are added. The second remainder keeps backward turns in
    // range: -0.25 turns give -90, then 270 degrees.
    this.shaft.rotation = (((this.turns * 360) % 360) + 360) % 360
    const turned = this.takeTurns()
    this.turns += turned
    // Spreads the new turns over one poll: a quarter turn in 80 ms gives 1125 degrees a second.
    this.shaft.degreesPerSecond = (turned * 360 * 1000) / POLL_MS
    // Must come before the colour is looked up, which goes by the state set here.
    this.showState()
    this.status.fill = STATUS_COLOURS[this.state]!
    this.status.text = this.describe()
  }

  private describe() {
    const { drive } = this
    if (!drive) return '未连接驱动器'
    const angle = (((this.turns * 360) % 360) + 360) % 360
    // Steps a second become turns a minute: 3200 at 6400 pulses a turn show 30 rpm.
    const speed = Math.round((Math.abs(drive.velocity) * 60) / drive.pulsesPerTurn)
    return `${angle.toFixed(0)}° ${this.turns.toFixed(2)}圈 ${speed}rpm`
  }
}

/** Works stored by an older model have other places. */
const POSITION_MODEL = 3
const TRAVEL_MM = 210
const HOME_MM = 110
/** Px on the panel: the carriage's way, the screw's thread, and a tile of the screw. */
const WAY = { from: 90, length: 230 }
const THREAD = 2.75
const SCREW_TILE = 250

interface PhotoSensor {
  name: string
  /** Numbers of its 24 V, 0 V and output terminals. */
  pins: readonly [plus: number, minus: number, output: number]
  lamp: Box
  /** Triggered and supplied: the output is pulled to 0 V. */
  isActive: boolean
  /**
   * Goes by position in mm alone, whether or not the sensor has its supply.
   */
  isTriggered(position: number): boolean
}

/** A carriage on a screw, with a photo sensor at both ends and at home. */
class StepperSlide extends StepperLoad {
  private readonly lead: number
  private readonly travel: number
  /**
   * In mm from the left end, kept between 0 and the travel.
   */
  private position: number
  /**
   * In px and never wrapped here; only the drawing wraps it.
   */
  private thread = 0
  private readonly screw: readonly GlidingPart[]
  private readonly carriage = new GlidingPart(this.partLook('carriage'))
  private readonly status = this.addScreenText('status', { fontSize: 7, width: 0, height: 0 })
  private readonly sensors: readonly PhotoSensor[]

  constructor(setup: SpriteSetup) {
    super(setup)
    const { data } = this
    const isCurrent = data.positionModelVersion === POSITION_MODEL
    this.lead = storedSize(data.leadMmPerRev, 5)
    // Needed before home and position, since both are limited to the travel.
    this.travel = isCurrent ? storedSize(data.travelMm, TRAVEL_MM) : TRAVEL_MM
    const width = storedSize(data.sensorWidthMm, 2.5)
    const home = this.home
    this.position = this.within(isCurrent ? storedNumber(data.positionMm, home) : home)
    const tile = { ...this.partLook('screw'), y: 0, order: 0 }
    this.screw = [new GlidingPart(tile), new GlidingPart(tile)]
    this.addScreen('screw', { clip: true }).add(...this.screw)
    // Before the sensors, whose lamps light up where the carriage stands.
    this.node.add(this.carriage)

    // Turns px on the panel into mm: about 3.4 for 210 mm of travel, so at a width of 2.5 the left
    // sensor triggers up to about 5.9.
    const left = (this.travel * (110 - 106.25)) / WAY.length
    const sensor = (name: string, lamp: string, first: number, isTriggered: (position: number) => boolean) => ({
      name,
      isTriggered,
      isActive: false,
      lamp: this.addScreen(lamp),
      pins: [first, first + 1, first + 2] as const,
    })
    this.sensors = [
      sensor('左限', 'left', 5, (position) => position <= left + width),
      sensor('原点', 'home', 8, (position) => Math.abs(position - home) <= width),
      sensor('右限', 'right', 11, (position) => position >= this.travel - width),
    ]
    Object.assign(data, { leadMmPerRev: this.lead, travelMm: this.travel, sensorWidthMm: width })
    data.positionModelVersion = POSITION_MODEL
  }

  /**
   * A travel shorter than 110 mm puts home at its right end.
   */
  private get home() {
    return this.within(HOME_MM)
  }

  private within(position: number) {
    return Math.min(this.travel, Math.max(0, position))
  }

  protected refresh() {
    const before = this.position
    // Turning forwards draws the carriage to the left.
    this.position = this.within(before - this.takeTurns() * this.lead)
    this.data.positionMm = this.position
    // Follows the way really made, so the screw stands still while the carriage is held at an end.
    this.thread += ((before - this.position) / this.lead) * THREAD
    this.showState()
    this.draw()
    this.checkSensors()
  }

  private checkSensors() {
    let changed = false
    for (const sensor of this.sensors) {
      const [plus, minus] = sensor.pins
      const isFed = this.circuit.has24V(this.pin(plus), this.pin(minus), DC_LOAD_24V_POSITIVE_FIRST)
      const isActive = isFed && sensor.isTriggered(this.position)
      sensor.lamp.fill = isActive ? LAMP.run : '#64748b'
      // Compares with the old value, so it has to run before that is overwritten.
      changed ||= isActive !== sensor.isActive
      sensor.isActive = isActive
    }
    // Reported once, after all three are up to date, because neighbours() reads them. Without a
    // change nothing is reported, as a settled circuit leads back here.
    if (changed) this.switched()
  }

  private draw() {
    this.carriage.glideTo(this.position, POLL_MS, (at) => WAY.from + (at / this.travel) * WAY.length)
    for (const [nth, tile] of this.screw.entries())
      tile.glideTo(this.thread, POLL_MS, (at) => (nth - 1) * SCREW_TILE + (((at % THREAD) + THREAD) % THREAD))
    const seen = this.sensors.filter((sensor) => sensor.isTriggered(this.position)).map(({ name }) => name)
    const ruler = (this.position - this.home).toFixed(1)
    this.status.text = `位置 ${ruler}mm\n速度 ${this.speed.toFixed(1)}mm/s\n光电 ${seen.join('/') || '无'}`
  }

  /** In mm a second, to the right. */
  private get speed() {
    if (!this.wiring.ok || !this.drive?.running) return 0
    const { velocity, direction, pulsesPerTurn } = this.drive
    // Negative because forward turns lead left: one turn a second at 5 mm shows -5.0.
    return (-velocity * direction * this.wiring.phaseDirection * this.lead) / pulsesPerTurn
  }

  override neighbours({ index }: Pin) {
    const sensor = this.sensors.find(({ pins }) => index === pins[1] || index === pins[2])
    // The sum less the given number is the other terminal: for home, 9 + 10 - 10 leads from the
    // output to 0 V, and likewise back.
    return sensor?.isActive ? [this.pin(sensor.pins[1] + sensor.pins[2] - index)] : []
  }
}

export const steppers = {
  StepperDriverSprite: of(StepperDriver),
  StepperMotorSprite: of(StepperMotor),
  StepperSlideSprite: of(StepperSlide),
} satisfies Family
