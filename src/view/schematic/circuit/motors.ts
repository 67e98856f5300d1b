import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { LoadKind, PowerKind } from '#catalogue/symbols/record.ts'
import { isPhasePower, isSecondaryPower } from '#view/schematic/model/powers.ts'
import type { Judge, LoadResult, MotorState, Terminals } from './load-result.ts'

const fault = (state: string, text: string): MotorState => ({ state, text, running: false })
const STOP = fault('stop', '停机')
const LOSS = fault('loss', '缺相')
const run = (state: string, text: string): MotorState => ({ state, text, running: true })

type Sequence = 'conflict' | 'stop' | 'loss' | 'invalid' | 'forward' | 'reverse'

const UPPER = [0, 1, 2] as const
const LOWER = [3, 4, 5] as const

/** The one phase on a terminal. L counts as none: a motor needs three that differ. */
export function phaseAt(at: Terminals, pin: number): PowerKind | 'conflict' | undefined {
  const phases = at.powers(pin).filter((kind) => isPhasePower(kind) && kind !== 'L')
  return phases.length > 1 ? 'conflict' : phases[0]
}

function phaseSequence(at: Terminals, pins: readonly number[]): Sequence {
  const phases = pins.map((pin) => phaseAt(at, pin))
  if (phases.includes('conflict')) return 'conflict'
  const present = phases.filter(Boolean)
  if (present.length === 0) return 'stop'
  if (present.length < 3) return 'loss'
  if (new Set(present).size < 3) return 'invalid'
  return 'L1L2L3L1L2'.includes(phases.join('')) ? 'forward' : 'reverse'
}

const allJoined = (at: Terminals, pins: readonly number[]) => pins.every((pin) => at.node(pin) === at.node(pins[0]!))
const touches = (at: Terminals, pins: readonly number[], others: readonly number[]) =>
  pins.some((pin) => others.some((other) => at.node(pin) === at.node(other)))

/** What a sequence means for a motor that runs in several ways. */
function stateOf(sequence: Sequence, way: string, wayText: string): MotorState {
  switch (sequence) {
    case 'forward':
      return run(`${way}_forward`, `${wayText}正转`)
    case 'reverse':
      return run(`${way}_reverse`, `${wayText}反转`)
    case 'loss':
      return LOSS
    case 'conflict':
      return fault('conflict', '相线短接')
    case 'invalid':
      return fault('invalid', '相序错误')
    default:
      return STOP
  }
}

function threePhaseMotor(at: Terminals): MotorState {
  const sequence = phaseSequence(at, UPPER)
  if (sequence === 'forward') return run('forward', '正转')
  if (sequence === 'reverse') return run('reverse', '反转')
  return sequence === 'conflict' ? fault('conflict', '相序冲突') : stateOf(sequence, '', '')
}

function twoSpeedMotor(at: Terminals): MotorState {
  const isPowered = (pins: readonly number[]) => pins.some((pin) => at.powers(pin).some(isPhasePower))
  const [low, high] = [isPowered(UPPER), isPowered(LOWER)]
  if (low && high) return fault('simultaneous_speed', '高低速同时接入')
  if (!low && !high) return STOP
  const pins = low ? UPPER : LOWER
  const sequence = phaseSequence(at, pins)
  if (sequence === 'stop' || pins.some((pin) => at.powers(pin).includes('L')))
    return fault('invalid_power', '电源类型错误')
  if (low) return stateOf(sequence, 'low', '低速')
  const runs = sequence === 'forward' || sequence === 'reverse'
  // At high speed the three low-speed terminals are the star point.
  if (runs && !(allJoined(at, UPPER) && !touches(at, UPPER, LOWER))) return fault('low_not_shorted', '低速端未短接')
  return stateOf(sequence, 'high', '高速')
}

function starDeltaMotor(at: Terminals, judge: Judge): MotorState {
  const state = (pins: readonly number[], way: string, wayText: string) => {
    const sequence = phaseSequence(at, pins)
    if (judge === 'sheet' && sequence === 'invalid') return fault('stop', '相序错误')
    if (judge === 'sheet' && (sequence === 'loss' || sequence === 'conflict')) return fault('stop', '缺相')
    return stateOf(sequence, way, wayText)
  }
  const starBelow = allJoined(at, LOWER) && !touches(at, [3], UPPER)
  const starAbove = allJoined(at, UPPER) && !touches(at, [0], LOWER)
  if (starBelow && !starAbove) return state(UPPER, 'star', '星接')
  // W2, U2, V2: the same turn as U1, V1, W1.
  if (starAbove && !starBelow) return state(LOWER, 'star', '星接')
  if (isDelta(at)) return state(UPPER, 'delta', '角接')
  return phasesMeet(at) ? LOSS : STOP
}

/** Whether current gets from phase to phase through some of its windings, though they make neither a star nor a delta. */
function phasesMeet(at: Terminals): boolean {
  const { find, join } = disjointSets<PowerKind | number>()
  const phases = new Set<PowerKind>()
  const conductorAt = (pin: number) => {
    const phase = phaseAt(at, pin)
    if (!phase || phase === 'conflict') return at.node(pin)
    phases.add(phase)
    return phase
  }
  for (const pin of UPPER) join(conductorAt(pin), conductorAt(3 + ((pin + 1) % 3)))
  return new Set(Array.from(phases, find)).size < phases.size
}

/** Each winding lies between two phases whichever of the others its end is linked to, but not to its own beginning. */
function isDelta(at: Terminals): boolean {
  if (new Set(UPPER.map((pin) => at.node(pin))).size < UPPER.length) return false
  return [0, 2].some((shift) => UPPER.every((pin) => isSameConductor(at, pin, 3 + ((pin + shift) % 3))))
}

/** Joined on the sheet, or fed by two sources of one phase. */
function isSameConductor(at: Terminals, a: number, b: number): boolean {
  const phase = phaseAt(at, a)
  return at.node(a) === at.node(b) || (phase !== undefined && phase !== 'conflict' && phase === phaseAt(at, b))
}

/** Direct current through its windings holds the rotor: one phase and a diode give it, and no phase is missing. */
function isBraked(at: Terminals, pins: readonly number[]): boolean {
  const phases = new Set(pins.map((pin) => phaseAt(at, pin)).filter(Boolean))
  return phases.size > 0 && phases.size < 3 && pins.some((pin) => at.isRectified(pin))
}

export function evaluateMotor(kind: LoadKind, at: Terminals, judge: Judge): LoadResult {
  const earthPin = kind === 'motor_3phase' ? 3 : 6
  const earth = at.earth(earthPin)
  return {
    motorState: isBraked(at, [...Array(earthPin).keys()])
      ? STOP
      : kind === 'motor_3phase'
        ? threePhaseMotor(at)
        : kind === 'two_speed_motor'
          ? twoSpeedMotor(at)
          : starDeltaMotor(at, judge),
    grounded: earth.includes('PE'),
    peFaultPowers: earth.filter((power) => power !== 'PE' && !isSecondaryPower(power)),
  }
}
