/*
 * Turns a setpoint and a measured feedback, both in percent, into a frequency reference in Hz by a
 * PID controller. Settings come from one of two parameter sets, 40xx or 41xx, and memberOf picks
 * the set anew at each step. ProcessControl.step reads both values, lets regulate work out the
 * output, lets rest decide on sleep, and then lets switchPumps override the result for that step.
 * Integral, timers and pump count live on between steps, so steps must come in order of time, with
 * now in milliseconds. Apart from that path, processInputs tells which analog inputs the settings
 * rely on.
 */
import { type AnalogInputs, type AnalogModes, rawPercent, scaledPercent, spread } from './analog.ts'
import type { Values } from './catalogue.ts'
import { pumpRelays } from './checks.ts'
import { type Inputs, isSelected } from './inputs.ts'

/** What the controller sees of the drive at a step. */
export interface ProcessView {
  values: Values
  inputs: Inputs
  signals: AnalogInputs
  modes: AnalogModes
  /**
   * What the drive runs at now, in Hz. Pump switching goes by this and not by the reference that
   * the controller has just worked out.
   */
  outputFrequency: number
  current: number
  torque: number
}

/**
 * The upper bound is applied last, so it wins should the two bounds ever cross.
 */
const clamp = (value: number, low = 0, high = 100) => Math.min(high, Math.max(low, value))
/**
 * Keeps the divisor of the derivative above 0 when two steps fall on the same moment.
 */
const MIN_STEP_SECONDS = 0.05
const SECOND_SET = 7

/** Parameters of the active one of two sets, by their place in it. */
function memberOf({ values, inputs }: ProcessView): (place: number, missing: number) => number {
  const choice = Math.round(values['4027'] ?? 0)
  // Place 10, for example, is read from 4010 in the first set and from 4110 in the second.
  const first = choice === SECOND_SET || isSelected(choice, inputs) ? 4100 : 4000
  return (place, missing) => values[first + place] ?? missing
}

/** Setpoint sources that take both analog inputs. */
const TWO_SETPOINTS: readonly number[] = [14, 15, 16, 17]
/** Ways to combine two measured values: with both of them, or with the one that is there. */
const NEEDS_BOTH: readonly number[] = [2, 3, 4, 5, 8, 9]
/**
 * 6, 7 and 13 also take a second value, but go on with the first one alone when the second is
 * lost.
 */
const TAKES_BOTH: readonly number[] = [...NEEDS_BOTH, 6, 7, 13]

/** The analog inputs that the controller goes by. */
export function processInputs(view: ProcessView): (1 | 2)[] {
  const member = memberOf(view)
  const source = Math.round(member(10, 1))
  // The second measured value counts only if the way of combining uses it; otherwise its input
  // could be lost without any effect on the controller.
  const feedback = [16, 17].map((place) => Math.round(member(place, 2)))
  if (!TAKES_BOTH.includes(Math.round(member(14, 1)))) feedback.pop()
  return ([1, 2] as const).filter((input) => TWO_SETPOINTS.includes(source) || [source, ...feedback].includes(input))
}

/** A condition that must hold for a while. */
class Lasting {
  /**
   * Start of the unbroken stretch in milliseconds; null while the condition doesn't hold.
   */
  private since: number | null = null

  holds(condition: boolean, seconds: number, now: number): boolean {
    // A single false starts the wait over. With 5 seconds asked for and a start at 1000, the
    // answer turns true at 6000.
    if (!condition) this.since = null
    else this.since ??= now
    return this.since !== null && now - this.since >= Math.max(0, seconds) * 1000
  }

  /** Between two bounds it neither begins nor ends. */
  keep(seconds: number, now: number): boolean {
    // Reads the running time without touching it, so a wait that has begun goes on and one that
    // hasn't stays at null.
    return this.since !== null && now - this.since >= Math.max(0, seconds) * 1000
  }

  forget() {
    this.since = null
  }
}

/**
 * Holds a pressure or flow by the drive's frequency: a controller with sleep, and further pumps that are switched on and
 * off. One step every 200 ms.
 */
export class ProcessControl {
  setpoint = 0
  feedback = 0
  /**
   * In percent of the maximum frequency, from 0 to 100.
   */
  output = 0
  isSleeping = false
  /** Pumps that run beside the drive's own. */
  pumps = 0
  /**
   * In percent of output like the proportional part, and kept within -100 and 100.
   */
  private integral = 0
  private derivative = 0
  private lastError = 0
  /**
   * Time of the last step that had both values; a step without them leaves it and the rest of the
   * state as they were.
   */
  private lastAt: number | null = null
  private readonly sleep = new Lasting()
  private readonly wake = new Lasting()
  private readonly more = new Lasting()
  private readonly fewer = new Lasting()

  /** The new reference in Hz; null when setpoint or feedback is missing. */
  step(view: ProcessView, now: number): number | null {
    const member = memberOf(view)
    const setpoint = this.readSetpoint(view, member)
    const feedback = readFeedback(view, member)
    if (setpoint === null || feedback === null) return null
    // The first step counts as 0.05 s. After a gap at most 1 s is counted, so a long pause can't
    // make the integral leap.
    const seconds = clamp(this.lastAt === null ? 0 : (now - this.lastAt) / 1000, MIN_STEP_SECONDS, 1)
    this.lastAt = now
    this.setpoint = setpoint
    this.feedback = feedback
    const inverted = member(5, 0) === 1
    // Inverted control turns the sign of the error: the output then rises when the feedback is
    // above the setpoint.
    this.regulate(inverted ? feedback - setpoint : setpoint - feedback, seconds, member)
    // 2008 is the frequency at 100 % output; 0 or a missing value counts as 50 Hz.
    const frequency = (Math.max(0, view.values['2008'] || 50) * this.output) / 100
    this.rest(view, member, inverted, frequency, now)
    // The ?? matters because a pump change may give a reference of 0, which still has to win over
    // the controller's frequency.
    return this.switchPumps(view, now) ?? (this.isSleeping ? 0 : frequency)
  }

  /**
   * One PID step. With an error of 10, gain 2.5, integration time 3 s and a step of 0.2 s, the
   * proportional part is 25 and the integral grows by 1.67. From an integral of 0 and without
   * derivation the output is 26.67 %.
   */
  private regulate(error: number, seconds: number, member: ReturnType<typeof memberOf>) {
    const gain = clamp(member(1, 2.5), 0.1)
    const [integration, derivation, filter] = [member(2, 3), member(3, 0), member(4, 1)].map((time) =>
      Math.max(0, time),
    )
    const proportional = gain * error
    // An integration time of 0 switches the part off and also empties it, so nothing old returns
    // when it is switched on again.
    this.integral = integration! > 0 ? clamp(this.integral + (gain * error * seconds) / integration!, -100) : 0
    if (derivation! > 0) {
      const rate = (error - this.lastError) / seconds
      // A first-order filter: with a filter time of 1 s and a step of 0.2 s, a sixth of the
      // difference is taken over. A filter time of 0 takes the new rate whole.
      this.derivative += (rate - this.derivative) * (filter! > 0 ? seconds / (filter! + seconds) : 1)
    } else this.derivative = 0
    this.lastError = error
    const wished = proportional + this.integral + gain * derivation! * this.derivative
    // If the proportional part alone is 150, the output stops at 100 and the integral is set to
    // -50. The output then leaves its limit as soon as the error shrinks.
    this.output = clamp(wished)
    // At its end the controller doesn't go on adding up what it can't give.
    if (integration! > 0 && this.output !== wished) this.integral = clamp(this.output - proportional, -100)
  }

  private rest(
    view: ProcessView,
    member: ReturnType<typeof memberOf>,
    inverted: boolean,
    frequency: number,
    now: number,
  ) {
    // 7 allows sleep at all times; other selections depend on the digital inputs. Without
    // permission the drive wakes at once and both waits are dropped.
    const selection = member(22, 0)
    if (selection !== 7 && !isSelected(selection, view.inputs)) {
      this.isSleeping = false
      this.sleep.forget()
      this.wake.forget()
      return
    }
    if (this.isSleeping) {
      const deviation = Math.max(0, member(25, 0))
      // Waking goes by the feedback and not by the frequency, since the reference is 0 during
      // sleep. With a setpoint of 60 and a deviation of 5 it must fall below 55, or rise above 65
      // if inverted.
      const fell = inverted ? this.feedback > this.setpoint + deviation : this.feedback < this.setpoint - deviation
      if (this.wake.holds(fell, member(26, 0.5), now)) this.isSleeping = false
      if (!this.isSleeping) this.wake.forget()
    } else {
      const level = member(23, 0)
      // A level of 0 switches sleep off, as no wait can begin.
      this.isSleeping = this.sleep.holds(level > 0 && frequency < level, member(24, 60), now)
      if (this.isSleeping) this.sleep.forget()
    }
  }

  /** The reference that the drive jumps to when a pump comes or goes. */
  private switchPumps({ values, outputFrequency }: ProcessView, now: number): number | null {
    // Needs both a relay for each pump and a high enough 8117. If the limit drops but stays above
    // 0, surplus pumps still leave one by one through the stop rule below.
    const most = (values['8123'] ?? 0) > 0 ? Math.min(pumpRelays(values).length, Math.round(values['8117'] ?? 1)) : 0
    if (most <= 0) {
      this.pumps = 0
      this.more.forget()
      this.fewer.forget()
      return null
    }
    const startOf = (pump: number) => values[8109 + pump] ?? 50
    const lowOf = (pump: number) => values[8112 + pump] ?? 25
    const jumpOf = (pump: number) => Math.max(0, startOf(pump) - lowOf(pump))
    // Gives the thresholds a dead band of 1 Hz to either side. With a start frequency of 50 the
    // wait begins above 51, runs on between 49 and 51, and is cancelled at 49 or less.
    const lasted = (condition: Lasting, begins: boolean, ends: boolean, seconds: number) =>
      begins || ends ? condition.holds(begins, seconds, now) : condition.keep(seconds, now)
    if (this.pumps < most) {
      const start = startOf(this.pumps)
      const delay = values['8115'] ?? 5
      if (lasted(this.more, outputFrequency > start + 1, outputFrequency <= start - 1, delay)) {
        // The added pump takes over part of the flow, so the drive steps down by start minus low
        // frequency: with 50 and 25, from 51.2 to 26.2 Hz.
        const reference = Math.max(0, outputFrequency - jumpOf(this.pumps))
        this.pumps += 1
        // Both waits start afresh, because the next pump has thresholds of its own.
        this.more.forget()
        this.fewer.forget()
        return reference
      }
    }
    if (this.pumps === 0) return null
    const last = this.pumps - 1
    const delay = values['8116'] ?? 20
    if (!lasted(this.fewer, outputFrequency < lowOf(last) - 1, outputFrequency >= lowOf(last) + 1, delay)) return null
    this.pumps = last
    this.more.forget()
    this.fewer.forget()
    // The reverse jump makes up for the pump that leaves: with 50 and 25, from 23.8 to 48.8 Hz.
    return outputFrequency + jumpOf(last)
  }

  private readSetpoint({ values, signals, modes }: ProcessView, member: ReturnType<typeof memberOf>): number | null {
    const [first, second] = ([1, 2] as const).map((input) =>
      scaledPercent(values, rawPercent(signals, modes, input), input),
    )
    const source = readSource(Math.round(member(10, 1)), first ?? null, second ?? null, member(11, 40))
    if (source === null) return null
    const low = member(12, 0)
    const high = Math.max(low, member(13, 100))
    // The source is a share of the range from low to high: 50 % between 20 and 80 gives 50. The
    // pumps' step comes on top and the sum stays within 0 and 100.
    return clamp(low + (source / 100) * (high - low) + this.pumpStep(values))
  }

  /** Each further pump may raise the setpoint. */
  private pumpStep(values: Values): number {
    if (!((values['8123'] ?? 0) > 0)) return 0
    const [first = 0, second = 0, third = 0] = [8103, 8104, 8105].map((code) => values[code])
    const { pumps } = this
    // From the third pump on, each adds the third step again: steps of 5, 3 and 2 with four pumps
    // give 5 + 3 + 2 * 2 = 12.
    return (pumps >= 1 ? first : 0) + (pumps >= 2 ? second : 0) + Math.max(0, pumps - 2) * third
  }
}

/**
 * In the combined sources 50 % is neutral. Inputs of 60 and 70 give 80 for 14, 84 for 15, 40 for
 * 16 and about 42.9 for 17. An unknown source or a division by 0 gives null, which makes step give
 * null too.
 */
function readSource(source: number, ai1: number | null, ai2: number | null, internal: number): number | null {
  if (source === 0 || source === 19) return internal
  if (source === 1) return ai1
  if (source === 2) return ai2
  if (ai1 === null || ai2 === null) return null
  if (source === 14) return ai1 + ai2 - 50
  if (source === 15) return (ai1 * ai2) / 50
  if (source === 16) return ai1 - ai2 + 50
  return source === 17 && ai2 !== 0 ? (ai1 * 50) / ai2 : null
}

/**
 * Current and power are taken relative to the motor's rated values in 9906 and 9909, so 100 % is
 * the rated load. The floor of 0.1 keeps the divisor above 0.
 */
function readActual(view: ProcessView, input: number): number | null {
  const { values, signals, modes, current, torque } = view
  if (input === 1 || input === 2) return scaledPercent(values, rawPercent(signals, modes, input), input)
  if (input === 3) return clamp((current / Math.max(0.1, values['9906'] || 9.4)) * 100)
  if (input === 4) return clamp(torque)
  return input === 5 ? clamp(((values['0106'] ?? 0) / Math.max(0.1, values['9909'] || 4)) * 100) : null
}

/**
 * Scaled so that 100 % stays 100 % and 25 % becomes 50 %; a negative difference counts as 0.
 */
const root = (value: number) => Math.sqrt(Math.max(0, value)) * 10

/** Up to two measured values, combined. */
function readFeedback(view: ProcessView, member: ReturnType<typeof memberOf>): number | null {
  const [first, second] = [0, 1].map((at) => {
    const value = readActual(view, Math.round(member(16 + at, 2)))
    return value === null ? null : spread(value, member(18 + 2 * at, 0), member(19 + 2 * at, 100))
  })
  // Ways missing from the table below, 1 among them, use the first value alone.
  const way = Math.round(member(14, 1))
  // A lost signal isn't one of 0 %.
  if (first === null || first === undefined || (second === null && NEEDS_BOTH.includes(way))) return null
  const other = second ?? 0
  const combined: Readonly<Record<number, number>> = {
    2: first - other,
    3: first + other,
    4: (first * other) / 100,
    5: other === 0 ? first : (first / other) * 100,
    6: Math.min(first, second ?? first),
    7: Math.max(first, second ?? first),
    8: root(first - other),
    9: root(first) + root(other),
    10: root(first),
    13: (first + (second ?? first)) / 2,
  }
  // A multiplier of 0 counts as 1, so that it can't wipe out the feedback.
  return clamp((combined[way] ?? first) * (member(15, 0) || 1))
}
