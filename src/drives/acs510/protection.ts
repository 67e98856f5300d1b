/*
 * Guards the motor in two independent ways, by its temperature and by its load. measureMotor turns
 * a sensor signal into a value and compares it with the limits in 3503 and 3504, while
 * followSensor moves those limits when another sensor is chosen. Both work on their arguments
 * alone. LoadCurve, in contrast, remembers since when the torque has been outside its curves, so
 * it has to be asked again and again with a rising time in milliseconds.
 */
import { type AnalogInputs, type AnalogModes, EXCITATION, inputVolts } from './analog.ts'
import type { Values } from './catalogue.ts'
import { LOAD_POINTS, loadCurveProblem } from './checks.ts'
import type { Inputs } from './inputs.ts'

interface Measurement {
  value: number
  alarm: boolean
  fault: boolean
}

const PTC = 4

/** The motor's temperature by its sensor, °C, ohm or a contact; null when nothing can be measured. */
export function measureMotor(
  values: Values,
  inputs: Inputs,
  signals: AnalogInputs,
  modes: AnalogModes,
): Measurement | null {
  const sensor = Math.round(values['3501'] ?? 0)
  const input = Math.round(values['3502'] ?? 1)
  const [alarmAt, faultAt] = [values['3503'] ?? 110, values['3504'] ?? 130]
  if (sensor === 5 || sensor === 6) {
    if (input < 3 || input > 8) return null
    // Inputs 3 to 8 stand for the digital inputs at index 0 to 5. Sensor 6 is hot when its input
    // is on, sensor 5 when it is off.
    const hot = inputs[input - 3] === (sensor === 6)
    // For a contact the limits act as switches: only a limit of 1 lets it raise the alarm or the
    // fault.
    return { value: hot ? 1 : 0, alarm: hot && Math.round(alarmAt) === 1, fault: hot && Math.round(faultAt) === 1 }
  }
  if (sensor < 1 || sensor > PTC || (input !== 1 && input !== 2)) return null
  const content = sensor === PTC ? 99 : 100
  // The sensor needs a current from one of the two analog outputs. Without it the voltage says
  // nothing about the resistance.
  const isFed = [1501, 1507].some((output) => Math.round(values[output] ?? 0) === content)
  const volts = inputVolts(signals, modes, input)
  if (!isFed || volts === null) return null
  const ohm = (volts * 1000) / EXCITATION[content]!
  // Sensors 1 to 3 give the number of elements in series, so the resistance is divided by it: 277
  // ohm over two elements is 138.5 each, which makes 100 °C.
  const value = sensor === PTC ? Math.min(5000, ohm) : Math.min(200, Math.max(-10, (ohm / sensor - 100) / 0.385))
  return { value, alarm: value > alarmAt, fault: value > faultAt }
}

/** The alarm and the fault limit that go with a kind of sensor. */
const limitsOf = (sensor: number): readonly [number, number] => {
  if (sensor === PTC) return [1500, 4000]
  return sensor === 5 || sensor === 6 ? [0, 0] : [110, 130]
}

/** Another sensor was chosen: limits that nobody has changed follow it. */
export function followSensor(values: Values, before: number): Values {
  // 3501 must already hold the new choice, while the caller passes the old one as before.
  const after = values['3501']!
  if (after === before) return values
  const [old, fresh] = [limitsOf(before), limitsOf(after)]
  const next = { ...values }
  // Each limit is judged on its own. Going from sensor 1 to 4 turns an untouched 110 into 1500,
  // but a limit set to 120 stays.
  if (values['3503'] === old[0] || (before === 0 && values['3503'] === 0)) next['3503'] = fresh[0]
  if (values['3504'] === old[1]) next['3504'] = fresh[1]
  return next
}

type Violation = 'under' | 'over'

/** Watches that the motor's load stays between two curves over its frequency. */
export class LoadCurve {
  alarm = false
  fault = false
  private violation: { kind: Violation; since: number } | null = null

  /** The fault that it finds. */
  look(values: Values, frequency: number, torque: number, now: number): 'F0038' | 'F1016' | null {
    if (loadCurveProblem(values)) return 'F1016'
    const kind = violationOf(values, frequency, torque)
    // A change from under to over starts the time anew, so the two never add up. The first look at
    // a violation only notes its start.
    if (!kind || kind !== this.violation?.kind) {
      this.violation = kind && { kind, since: now }
      this.alarm = false
      return null
    }
    // The permitted time is held between 10 and 400 seconds.
    const allowed = Math.min(400, Math.max(10, values['3703'] ?? 20)) * 1000
    const lasted = now - this.violation.since
    const onlyWarns = Math.round(values['3702'] ?? 1) === 2
    // With 20 seconds permitted, a mere warning comes after 10 and a fault after the full 20.
    this.alarm = onlyWarns && lasted >= allowed / 2
    this.fault = !onlyWarns && lasted >= allowed
    return this.fault ? 'F0038' : null
  }

  reset() {
    this.alarm = this.fault = false
    this.violation = null
  }
}

function violationOf(values: Values, frequency: number, torque: number): Violation | null {
  const mode = Math.round(values['3701'] ?? 0)
  const points = LOAD_POINTS.map(
    ({ frequency, low, high }) => [values[frequency]!, values[low]!, values[high]!] as const,
  )
  // Finds the end of the stretch that holds the frequency, which requires points in rising order.
  // Below the first point or above the last nothing is watched.
  const end = points.findIndex(([at], place) => place > 0 && frequency <= at)
  if (end < 0 || frequency < points[0]![0]) return null
  const [from, to] = [points[end - 1]!, points[end]!]
  const part = (frequency - from[0]) / (to[0] - from[0])
  // Straight line between two points: with 20 % at 10 Hz and 40 % at 20 Hz, the limit at 15 Hz is
  // 30 %.
  const limit = (side: 1 | 2) => from[side] + part * (to[side] - from[side])
  if ((mode === 1 || mode === 3) && torque < limit(1)) return 'under'
  return (mode === 2 || mode === 3) && torque > limit(2) ? 'over' : null
}
