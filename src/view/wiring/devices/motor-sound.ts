import { MOTOR_RAMP_MS } from '#catalogue/sounds.ts'
import type { Circuit } from '#view/wiring/run/circuit.ts'

type Trend = 'steady' | 'accelerating' | 'decelerating'
type Ramp = 'accel' | 'decel'
type Tune = Ramp | 'steady'

const TICK_MS = 100
/** Share of the way to the motor's frequency that the sound goes in each tick. */
const SMOOTHING = 0.32
/** Hz; below this a motor is silent. */
const SILENCE = 0.04

/** Tells a motor that runs up or down from one that keeps its speed, and takes its time to be sure. */
class MotorSoundTransitionState {
  mode: Trend = 'steady'
  private candidate: Trend = 'steady'
  private candidateSeconds = 0
  private exitSeconds = 0

  /** `rate` in Hz a second, `step` in seconds since the last call. */
  update(rate: number, step: number): Trend {
    const seen: Trend = rate >= 0.8 ? 'accelerating' : rate <= -0.8 ? 'decelerating' : 'steady'
    if (seen !== 'steady' && seen !== this.mode) {
      if (this.confirm(seen, step)) this.enter(seen)
      return this.mode
    }
    this.forgetCandidate()
    if (this.mode === 'steady') return this.mode
    this.exitSeconds = Math.abs(rate) <= 0.25 ? this.exitSeconds + step : 0
    if (this.exitSeconds >= 0.45) this.enter('steady')
    return this.mode
  }

  reset() {
    this.enter('steady')
  }

  /** Out of standstill a motor can only run up: there is nothing to be sure of. */
  startUp() {
    this.enter('accelerating')
  }

  private confirm(seen: Trend, step: number) {
    if (seen !== this.candidate) {
      this.candidate = seen
      this.candidateSeconds = 0
    }
    this.candidateSeconds += step
    return this.candidateSeconds >= 0.2
  }

  private enter(mode: Trend) {
    this.mode = mode
    this.exitSeconds = 0
    this.forgetCandidate()
  }

  private forgetCandidate() {
    this.candidate = 'steady'
    this.candidateSeconds = 0
  }
}

const limit = (value: number) => Math.min(1, Math.max(0, value))

/** 0.76 at 25 Hz, 0.9 at 50 Hz, and a soft start below 3 Hz. */
function motorVolume(frequency: number): number {
  if (frequency <= SILENCE) return 0
  const start = limit(frequency / 3)
  return limit((0.62 + 0.28 * limit(frequency / 50)) * start * start * (3 - 2 * start))
}

/** Makes a motor heard: runs up, hums and runs down as its frequency goes, louder when it is faster. */
export class FrequencySoundController {
  private readonly circuit: () => Circuit | undefined
  private readonly channelId: string
  private readonly trend = new MotorSoundTransitionState()
  private cancelTick: (() => void) | null = null
  private frequency: () => number = () => 0
  private running = false
  private heard = 0
  private lastTickAt = 0
  private playing: { tune: Tune; endsAt: number } | null = null
  /** A clip that has played to its end and doesn't start again while the motor still runs up or down. */
  private finished: Ramp | null = null

  constructor(circuit: () => Circuit | undefined, deviceId: string) {
    this.circuit = circuit
    this.channelId = `motor:${deviceId}`
  }

  /** `frequency` in Hz, asked ten times a second. */
  start(frequency: () => number) {
    this.frequency = frequency
    if (this.running) return
    this.running = true
    if (this.heard <= SILENCE) this.forget()
    this.wake()
  }

  /** Runs down and falls silent. */
  stop() {
    if (!this.running) return
    this.running = false
    this.wake()
  }

  /** Silent at once. */
  destroy() {
    this.running = false
    this.silence()
    this.forget()
    this.cancelTick?.()
    this.cancelTick = null
  }

  private wake() {
    const now = this.circuit()?.clock.now() ?? 0
    if (!this.cancelTick) this.lastTickAt = now
    this.cancelTick?.()
    this.tick()
  }

  private tick() {
    this.cancelTick = null
    const circuit = this.circuit()
    if (!circuit) return
    const now = circuit.clock.now()
    const step = Math.min(0.5, Math.max(0.02, (now - this.lastTickAt) / 1000))
    this.lastTickAt = now
    this.follow(circuit, now, step)
    if (this.running || this.playing || this.heard > 0)
      this.cancelTick = circuit.clock.after(TICK_MS, () => this.tick())
    else this.forget()
  }

  private follow(circuit: Circuit, now: number, step: number) {
    const target = this.running ? Math.abs(this.frequency()) || 0 : 0
    const before = this.heard
    this.heard += SMOOTHING * (target - before)
    if (target <= SILENCE && this.heard < SILENCE) this.heard = 0
    if (!circuit.isOpenAudio || (target <= SILENCE && this.heard <= SILENCE)) {
      this.silence()
      this.trend.reset()
      this.finished = null
      return
    }
    if (this.running && before <= SILENCE) this.trend.startUp()
    const trend = this.trend.update((this.heard - before) / step, step)
    if (this.finished === 'accel' && trend !== 'accelerating') this.finished = null
    if (this.finished === 'decel' && this.running && trend !== 'decelerating') this.finished = null
    if (this.playing && this.playing.tune !== 'steady' && now >= this.playing.endsAt) {
      this.finished = this.playing.tune
      this.silence()
    }
    const tune = this.choose(trend, target)
    if (tune) this.play(circuit, tune, now)
    else this.silence()
  }

  private choose(trend: Trend, target: number): Tune | null {
    if (!this.running) return this.finished === 'decel' ? null : 'decel'
    if (trend === 'accelerating' && this.finished === 'accel') return 'steady'
    if (trend === 'decelerating' && this.finished === 'decel') return null
    if (!this.playing && target > SILENCE) return this.finished === 'accel' ? 'steady' : 'accel'
    if (trend === 'accelerating') return 'accel'
    return trend === 'decelerating' ? 'decel' : 'steady'
  }

  private play(circuit: Circuit, tune: Tune, now: number) {
    const volume = motorVolume(this.heard)
    const { channelId } = this
    if (this.playing?.tune === tune) {
      circuit.requestAudio('setLoopVolume', `motor-${tune}`, { channelId, volume })
      return
    }
    this.silence()
    this.playing = { tune, endsAt: now + MOTOR_RAMP_MS }
    circuit.requestAudio('startChannel', `motor-${tune}`, { channelId, volume, loop: tune === 'steady' })
  }

  private silence() {
    if (!this.playing) return
    this.circuit()?.requestAudio('stopLoop', `motor-${this.playing.tune}`, { channelId: this.channelId })
    this.playing = null
  }

  private forget() {
    this.heard = 0
    this.trend.reset()
    this.finished = null
  }
}
