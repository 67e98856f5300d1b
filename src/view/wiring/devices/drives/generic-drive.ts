import { resolveAnalogSignal } from '#drives/analog-signal.ts'
import { opposite } from '#drives/direction.ts'
import { GenericDrive } from '#drives/generic/generic-drive.ts'
import { macroOf, readStartConfig } from '#drives/generic/start-config.ts'
import { MACRO_OPTIONS } from '#drives/generic/startup-help.ts'
import type { TextNode } from '#view/canvas/index.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import { POTENTIAL, VOLTAGE } from '#view/wiring/wires/potentials.ts'
import { Drive, motorClass } from './drive.ts'

const { l1, l2, l3, none } = POTENTIAL
const PHASES = [l1, l2, l3]

/** Terminals by number, as the record has them. */
const PIN = {
  U1: 1,
  V1: 2,
  W1: 3,
  BRKP: 4,
  BRKM: 5,
  U2: 6,
  V2: 7,
  W2: 8,
  RO1C: 9,
  RO2C: 12,
  RO3C: 15,
  AI1: 19,
  AGND1: 20,
  PLUS10: 21,
  AI2: 22,
  AGND2: 23,
  AO1: 24,
  AO2: 25,
  PLUS24: 27,
  GND: 28,
  DCOM: 29,
  DI1: 30,
} as const

const MAINS = [PIN.U1, PIN.V1, PIN.W1]
const MOTOR_PINS: ReadonlySet<number> = new Set([PIN.U2, PIN.V2, PIN.W2])
const OUTPUTS: readonly number[] = [PIN.AO1, PIN.AO2]
const FULL_SCALE_HZ = 50

/** A key held so long goes on by itself. */
const HOLD_MS = 500
const BLINK_MS = 500

/** Where each word of the display begins, in the device's box. */
const WORDS = {
  direction: { x: 142, y: 110, fontSize: 10 },
  mode: { x: 52, y: 85, fontSize: 10 },
  unit: { x: 120, y: 80, fontSize: 12 },
  frequency: { x: 78, y: 86, fontSize: 28 },
  fault: { x: 70, y: 86, fontSize: 28 },
} as const

const isArrow = (key: string) => key === 'up' || key === 'down'

/** The drive with a plain keypad on the panel. */
export class GenericDriveSprite extends Drive {
  protected readonly analogOutputs = OUTPUTS
  protected readonly motorPins = MOTOR_PINS
  private readonly drive: GenericDrive
  private readonly words: Record<keyof typeof WORDS, TextNode>
  private cancelStep: (() => void) | null = null
  private cancelBlink: (() => void) | null = null
  /** How often STOP has been touched. */
  private stops = 0

  constructor(setup: SpriteSetup) {
    super(setup)
    this.data.startConfig = readStartConfig(this.data.startConfig)
    this.drive = new GenericDrive(macroOf(readStartConfig(this.data.startConfig)))
    this.addScreenText('link', { text: '宏接线举例', fontSize: 10, fill: '#0d7cff', underline: true })
    const word = (name: keyof typeof WORDS) =>
      this.addScreenText('display', { ...WORDS[name], width: 0, height: 0, verticalAlign: 'top', fill: 'red' })
    this.words = {
      direction: word('direction'),
      mode: word('mode'),
      unit: word('unit'),
      frequency: word('frequency'),
      fault: word('fault'),
    }
  }

  protected override onData() {
    this.drive.macro = macroOf(readStartConfig(this.data.startConfig))
    // It may need another enabling input.
    this.onSignal()
  }

  protected look(now: number) {
    const isSpoilt = this.isSpoilt(MAINS)
    this.drive.judge(
      {
        phases: PHASES.map((phase, at) => !isSpoilt && this.code(MAINS[at]!) === phase),
        digital: Array.from({ length: 6 }, (_, at) => this.circuit.has24V(this.pin(PIN.DI1 + at), this.pin(PIN.DCOM))),
        analog: [
          this.analogPercent(this.pin(PIN.AI1), this.pin(PIN.AGND1)),
          this.analogPercent(this.pin(PIN.AI2), this.pin(PIN.AGND2)),
        ],
        hasBrakingResistor: this.isBraked(this.pin(PIN.BRKP), this.pin(PIN.BRKM)),
      },
      now,
    )
    if (this.drive.state === 'off') this.drive.watchContacts(this.closedInputs(PIN.DI1, 6))
  }

  protected outputs() {
    const { state, direction, relays, frequency, isTurning } = this.drive
    return [state, direction, ...relays, isTurning && motorClass(frequency)].join()
  }

  // ---- Terminals ---------------------------------------------------------------------------------------------------

  override neighbours(pin: Pin): readonly Pin[] {
    const { state, direction, relays, isTurning } = this.drive
    const to = (...numbers: number[]) => numbers.map((number) => this.pin(number))
    if (pin.index >= PIN.RO1C && pin.index < PIN.RO1C + 9) {
      const relay = Math.floor((pin.index - PIN.RO1C) / 3)
      const common = PIN.RO1C + 3 * relay
      const contact = relays[relay] && common + (relays[relay] === 'A' ? 1 : 2)
      if (!contact) return []
      if (pin.index === common) return to(contact)
      return pin.index === contact ? to(common) : []
    }
    if (state === 'off') return []
    const [v, w] = direction === 'FWD' ? [PIN.V2, PIN.W2] : [PIN.W2, PIN.V2]
    if (pin.index === PIN.U1) return isTurning ? to(PIN.U2, PIN.GND) : to(PIN.GND)
    if (pin.index === PIN.V1) return isTurning ? to(v) : []
    if (pin.index === PIN.W1) return [...to(PIN.PLUS10, PIN.PLUS24, PIN.AO1, PIN.AO2), ...(isTurning ? to(w) : [])]
    return []
  }

  protected override evaluate(pin: Pin) {
    if (pin.reported === none) return
    const { index } = pin
    if (index === PIN.PLUS10) pin.voltageType = VOLTAGE.drivePlus10
    else if (index === PIN.PLUS24) pin.voltageType = VOLTAGE.drivePlus24
    else if (index === PIN.GND) pin.voltageType = VOLTAGE.driveZero
    else if (MOTOR_PINS.has(index) && this.drive.isTurning) pin.voltageType = motorClass(this.drive.frequency)
    else if (OUTPUTS.includes(index)) pin.voltageType = 50 * this.outputVolts
  }

  private get outputVolts() {
    return this.drive.state === 'run' ? Math.min(10, (this.drive.frequency / FULL_SCALE_HZ) * 10) : 0
  }

  override motorOutputFrequencyHz({ index }: Pin) {
    return MOTOR_PINS.has(index) ? this.drive.frequency : undefined
  }

  override getAnalogSignal({ index }: Pin) {
    if (this.drive.state === 'off') return null
    if (OUTPUTS.includes(index)) return resolveAnalogSignal('0-10V', this.outputVolts, { source: 'drive-output' })
    return index === PIN.PLUS10 ? resolveAnalogSignal('0-10V', 10, { source: 'drive-10v' }) : null
  }

  // ---- Keypad ------------------------------------------------------------------------------------------------------

  /** Whoever carries the drive by a key doesn't mean to press it; only STOP, ▲ and ▼ act from the first touch on. */
  override onPress(at: Point) {
    const key = this.keyAt(at)
    if (!key || key === 'example' || (isArrow(key) && !this.isByHand)) return null
    this.playAudio('11')
    const lift = this.darken(key)
    if (key === 'stop') {
      this.stops++
      this.operate(key)
      return lift
    }
    if (!isArrow(key)) {
      const { stops } = this
      return (calledOff = false) => {
        lift()
        // Whoever stops the motor with another finger doesn't mean to start it.
        if (!calledOff && stops === this.stops) this.operate(key)
      }
    }
    const up = key === 'up'
    this.drive.step(up)
    this.update(true)
    const cancel = this.after(HOLD_MS, () => {
      if (!this.isByHand) return
      this.drive.hold(up, this.now)
      this.stepOn()
    })
    return () => {
      lift()
      cancel()
      this.drive.letGo()
      this.update(true)
    }
  }

  /** A finger trembles while it holds an arrow, and slides off STOP in a hurry. */
  override keepsFinger(at: Point) {
    const key = this.keyAt(at)
    return key !== undefined && (key === 'stop' || isArrow(key))
  }

  override onTap(at: Point) {
    if (this.keyAt(at) === 'example') this.showExample()
  }

  private get now() {
    return this.circuit.clock.now()
  }

  private get isByHand() {
    return this.drive.mode === 'LOC' && this.drive.isReady
  }

  /** Why a key has no effect now. Without power nobody expects one. */
  private refusalOf(key: string): string | undefined {
    const { state, mode, isForwardOnly, openEnable } = this.drive
    const isStart = key === 'start'
    if (state === 'off' || !(isStart || key === 'stop' || key === 'direction')) return
    if (state === 'error') return isStart ? '请先复位故障' : undefined
    if (mode === 'REM') return '远程控制状态'
    if (isStart) return openEnable && state === 'stop' ? `运行允许 DI${openEnable} 未接通` : undefined
    if (key === 'stop') return
    if (isForwardOnly) return '当前应用宏只允许正转'
    return state === 'run' ? '停机后才能换向' : undefined
  }

  private operate(key: string) {
    const { drive, now } = this
    const isLocal = drive.mode === 'LOC'
    const title = this.refusalOf(key)
    if (title) this.circuit.requestToast({ title, icon: 'none' })
    if (key === 'leftSoft' && drive.state === 'error') drive.reset()
    else if (key === 'leftSoft' || key === 'rightSoft') this.configure()
    else if (key === 'control') {
      drive.toggleMode()
      // Now the terminals count, or no longer.
      this.circuit.run(false, 'drive')
    } else if (key === 'direction' && isLocal) drive.turn(opposite(drive.direction))
    else if (key === 'stop' && isLocal) drive.stop(now)
    else if (key === 'start' && isLocal) drive.start(now)
    this.stepOn()
    this.update(true)
  }

  private configure() {
    this.circuit.openDialog?.('show.vfdMenu', {
      value: this.data.startConfig,
      cb: (chosen) => {
        if (chosen) this.takeData({ ...this.data, startConfig: readStartConfig(chosen) })
      },
    })
  }

  private showExample() {
    const urls = MACRO_OPTIONS.flatMap(({ expImg }) => expImg ?? [])
    const current = MACRO_OPTIONS.find(({ val }) => val === this.drive.macro)?.expImg
    if (current) this.circuit.requestPreviewImage({ urls, current })
    else this.circuit.requestToast({ title: '未找到示例图片', icon: 'none' })
  }

  // ---- Display -----------------------------------------------------------------------------------------------------

  /** Keeps the display moving while it runs up or down. */
  private stepOn() {
    this.cancelStep?.()
    this.cancelStep = null
    const next = this.drive.nextStepAt
    if (next === null) return
    this.cancelStep = this.after(Math.max(1, next - this.now), () => {
      this.drive.advance(this.now)
      this.stepOn()
      this.update()
    })
  }

  protected draw() {
    const { state, fault, direction, mode, shown, pidFrequency, isReady } = this.drive
    this.setStateIfChanged(state)
    const shownIf = (text: string) => (isReady ? text : '')
    this.words.direction.text = shownIf(direction)
    this.words.mode.text = shownIf(mode)
    this.words.unit.text = shownIf(pidFrequency === null ? 'Hz' : `${pidFrequency.toFixed(1)}Hz`)
    this.words.frequency.text = shownIf(shown.toFixed(1))
    this.words.fault.text = (state === 'error' && fault) || ''
    if (!this.cancelStep) this.stepOn()
    if (state === 'stop') this.cancelBlink ??= this.after(BLINK_MS, () => this.blink(false))
    else this.endBlinking()
  }

  /** A drive that stands ready shows it by its direction. */
  private blink(bright: boolean) {
    this.words.direction.opacity = bright ? 1 : 0.3
    this.cancelBlink = this.after(BLINK_MS, () => this.blink(!bright))
  }

  private endBlinking() {
    this.cancelBlink?.()
    this.cancelBlink = null
    this.words.direction.opacity = 1
  }
}
