/*
 * Drives an Ms300 through its public calls with a clock that the tests move by hand, and checks
 * what its state, outputs and next wake-up time become. Each test builds its own powered drive,
 * changes inputs, signals, supply or parameters, lets time pass and then reads the live state.
 * Changes of inputs, signals and supply are judged at the current moment; only waiting moves the
 * clock. Tests that expect an infinite wake-up time check that the drive rests once nothing moves
 * any more. Many expected values are shares of 50 Hz, so 40 % of a signal stands for 20 Hz.
 */
import { describe, expect, test } from 'vitest'
import { resolveAnalogSignal } from '#drives/analog-signal.ts'
import type { Values } from './catalogue.ts'
import { Ms300, type Terminals } from './drive.ts'
import { readPanelState } from './state.ts'

/** A drive that is fed, with these parameters. Inputs are given by their numbers: `set(1, 3)` closes MI1 and MI3. */
function fed(parameters: Values = {}, analog: Partial<Terminals['analog']> = {}) {
  const drive = new Ms300(readPanelState({ parameters }))
  let now = 0
  const signals = { AVI: null, ACI: null, ...analog }
  let inputs: number[] = []
  // Every judgement gets a fresh copy of the signals, because signal() later changes the shared
  // object in place.
  const judge = (isFed = true) =>
    drive.judge({ isFed, inputs: [1, 2, 3, 4, 5, 6, 7].map((n) => inputs.includes(n)), analog: { ...signals } }, now)
  // Both judgements fall at time 0 with all inputs open, so an input that a test closes afterwards
  // is a real change from off to on.
  judge()
  judge()
  return {
    drive,
    state: drive.state,
    // The list replaces the earlier one: set(3) after set(1, 3) opens MI1. Calling it with the
    // same inputs only judges again, which some tests use on purpose.
    set(...closed: number[]) {
      inputs = closed
      judge()
    },
    // The value is in volts for AVI and in mA for ACI, so 0 at ACI lies below the 4 mA of its
    // range and reads as a broken wire.
    signal(input: 'AVI' | 'ACI', value: number) {
      signals[input] = resolveAnalogSignal(input === 'AVI' ? '0-10V' : '4-20mA', value)
      judge()
    },
    supply(isFed: boolean) {
      judge(isFed)
      if (isFed) judge()
    },
    /** As the panel does it: wakes the drive whenever it asks for that. */
    wait(seconds: number) {
      const end = now + seconds * 1000
      // The clock jumps from one wake-up to the next and never backwards, even if nextAt already
      // lies in the past. The drive has to move nextAt on with each advance, or this loop wouldn't
      // end; infinity ends it at once.
      for (; drive.nextAt <= end; drive.advance(now)) now = Math.max(now, drive.nextAt)
      now = end
      // The last wake-up is usually before the end, so the drive is brought up to the exact moment
      // that the test then looks at.
      drive.advance(now)
    },
  }
}
const TERMINALS = { '00-21': 1 }

test('the ramp takes its time, however often the reference moves on the way', () => {
  const { drive, state, wait } = fed({ '00-24': 50 })
  drive.start()
  wait(4)
  expect(state.outputFrequency).toBeCloseTo(20)
  drive.stop()
  wait(4)
  expect([state.outputFrequency, drive.nextAt]).toEqual([0, Number.POSITIVE_INFINITY])
  drive.start()
  // The reference swings between 45 and 50 Hz every 0.1 s. The ramp makes 5 Hz per second, so 5 s
  // must still give 25 Hz; a ramp that began anew with each change would fall behind.
  for (let step = 0; step < 50; step++) {
    drive.adjustReference(step % 2 ? 5 : -5)
    wait(0.1)
  }
  expect(state.outputFrequency).toBeCloseTo(25)
  wait(60)
  expect([state.outputFrequency, state.outputCurrent]).toEqual([50, 2])
})

describe('the frequency comes from', () => {
  const aci = resolveAnalogSignal('4-20mA', 8)
  const avi = resolveAnalogSignal('0-10V', 4)
  // Name, parameters, closed inputs and expected Hz. With 4 V at AVI (40 %) and 8 mA at ACI (25
  // %), gain 200 % and bias 10 % make 25 % into 60 %, or 30 Hz. For the controller, setpoint 70 %
  // less feedback 40 % leaves 30 %, or 15 Hz; 35 Hz from the keypad is that same 70 %.
  const cases: [string, Values, number[], number][] = [
    ['the keypad', { '00-24': 12.5 }, [], 12.5],
    ['its knob', { '00-20': 7 }, [], 50],
    ['its knob, unless that is off', { '00-20': 7, '03-39': 0 }, [], 0],
    ['the voltage input', { '00-20': 2 }, [], 20],
    ['the current input', { '00-20': 2, '03-00': 0, '03-01': 1 }, [], 12.5],
    [
      'the current input, with gain and bias',
      { '00-20': 2, '03-00': 0, '03-01': 1, '03-04': 10, '03-12': 200 },
      [],
      30,
    ],
    ['a current where a voltage belongs: nothing', { '00-20': 2, '03-00': 0, '03-01': 1, '03-29': 1 }, [], 0],
    ['a speed that two inputs choose', { '00-20': 2, '04-02': 33 }, [3, 4], 33],
    ['the usual source where that speed is 0', { '00-20': 2 }, [3, 4], 20],
    ['the jog, before all others', { '04-00': 33, '02-07': 6 }, [3, 7], 6],
    ['the limits', { '00-24': 50, '01-10': 40 }, [], 40],
    ['the controller', { '00-20': 9, '08-00': 1, '03-00': 5, '08-65': 1, '08-66': 70 }, [], 15],
    ['the controller, turned round', { '00-20': 9, '08-00': 4, '03-00': 5, '08-65': 1, '08-66': 70 }, [], 5],
    ['the controller, which keeps to the keypad', { '00-20': 9, '08-00': 1, '03-00': 5, '00-24': 35 }, [], 15],
    ['the controller, switched off', { '00-20': 9, '08-00': 1, '08-65': 1, '02-07': 71 }, [7], 0],
  ]
  test.each(cases)('%s', (_name, parameters, inputs, hertz) => {
    const { state, set, wait } = fed(parameters, { AVI: avi, ACI: aci })
    set(...inputs)
    wait(5)
    expect(state.referenceFrequency).toBeCloseTo(hertz, 2)
  })
})

describe('start and direction by the terminals', () => {
  // Each inner list holds the inputs closed in one step, and the order matters: with three wires,
  // MI1 counts only if it closes while MI3 is already closed. A reset by an input lets a command
  // that is still there start the motor, unlike resetFault() further down.
  const cases: [string, Values, number[][], string][] = [
    ['two wires: forward', {}, [[1]], 'FWD'],
    ['two wires: reverse', {}, [[2]], 'REV'],
    ['two wires: both are none', {}, [[1], [1, 2]], 'stop'],
    ['two wires: reverse is forbidden', { '00-23': 1 }, [[2]], 'stop'],
    ['run and direction', { '02-00': 2 }, [[1, 2]], 'REV'],
    ['three wires: a pulse is enough', { '02-00': 3 }, [[3], [1, 3], [3]], 'FWD'],
    ['three wires: the stop button is heard', { '02-00': 3 }, [[3], [1, 3], [3], [], [3]], 'stop'],
    ['three wires: a start held over a stop has to come anew', { '02-00': 6 }, [[1, 3], [1], [1, 3]], 'stop'],
    [
      'three wires: a start held since before it was enabled',
      { '02-00': 3, '02-06': 49 },
      [
        [1, 3],
        [1, 3, 6],
      ],
      'stop',
    ],
    ['without its enabling input', { '02-06': 49 }, [[1]], 'stop'],
    ['enabled', { '02-06': 49 }, [[6], [1, 6]], 'FWD'],
    ['a jog in a forbidden direction', { '00-23': 1, '02-07': 6 }, [[2], [2, 7]], 'stop'],
    ['coast', { '02-06': 40 }, [[1], [1, 6]], 'stop'],
    ['an external fault, also after it has gone', { '02-06': 10 }, [[1], [1, 6], [1]], 'stop'],
    ['reset, with the command still there', { '02-06': 10, '02-07': 5 }, [[1], [1, 6], [1], [1, 7]], 'FWD'],
    ['reset does nothing against a cause that stays', { '02-06': 28, '02-07': 5 }, [[1], [1, 6], [1, 6, 7]], 'stop'],
  ]
  test.each(cases)('%s', (_name, parameters, steps, expected) => {
    const { state, set, wait } = fed({ ...TERMINALS, '00-24': 20, ...parameters })
    for (const inputs of steps) {
      set(...inputs)
      wait(0.2)
    }
    // The direction counts only while the motor runs, since it has a value at standstill too.
    expect(state.running ? state.direction : 'stop').toBe(expected)
  })
})

test('a reversal leads through a standstill, and power that comes back starts nothing by keypad', () => {
  const { drive, state, wait, supply } = fed({ '00-24': 50, '01-12': 5, '01-13': 2 })
  drive.start()
  wait(6)
  drive.setDirection('REV')
  // From 50 Hz down takes 2 s by 01-13: at 1.9 s it still turns forward, at 2.1 s it has passed
  // zero. The 5 s up by 01-12 then end 7 s after the reversal, just before the check at 7.1 s.
  wait(1.9)
  expect([state.effectiveDirection, state.directionTransition]).toEqual(['FWD', 'decelerating'])
  wait(0.2)
  expect([state.effectiveDirection, state.directionTransition]).toEqual(['REV', 'accelerating'])
  wait(5)
  expect([state.outputFrequency, state.directionTransition]).toEqual([50, 'steady'])
  supply(false)
  expect([state.outputFrequency, drive.deviceState]).toEqual([0, 'off'])
  supply(true)
  expect(drive.deviceState).toBe('stop')
})

test('without an acceleration time a reversal is over at once: its lamps stop blinking', () => {
  const { state, set } = fed({ ...TERMINALS, '00-24': 20, '01-12': 0, '01-13': 0 })
  // No time passes between the steps, so the whole reversal has to be done within the one
  // judgement that set() makes.
  const reached = [[2], [1]].map((inputs) => {
    set(...inputs)
    return [state.effectiveDirection, state.outputFrequency, state.directionTransition]
  })
  expect(reached).toEqual([
    ['REV', 20, 'steady'],
    ['FWD', 20, 'steady'],
  ])
})

test("a command source that isn't there stops the drive", () => {
  const { drive, state } = fed({ '00-24': 20 })
  drive.start()
  expect(state.running).toBe(true)
  // Written straight into the parameters, so the drive takes notice only with apply(). Below,
  // running is read before stop() is called, which shows that apply() alone has stopped it.
  state.parameters['00-21'] = 2
  drive.apply()
  expect([state.running, drive.stop()]).toEqual([false, false])
})

test('STOP against a command of the terminals holds until that has gone off', () => {
  const { drive, state, set } = fed({ ...TERMINALS, '00-24': 20 })
  set(1)
  // stop() comes first in the list, so running is read after it. Without 00-32 the key is refused
  // and the motor runs on.
  expect([drive.stop(), state.running]).toEqual([false, true])
  state.parameters['00-32'] = 1
  expect([drive.stop(), state.running]).toEqual([true, false])
  set(1)
  expect(state.running).toBe(false)
  set()
  set(1)
  expect(state.running).toBe(true)
})

test('STOP without a command holds none back that comes before the drive is enabled', () => {
  const { drive, state, set } = fed({ ...TERMINALS, '00-24': 20, '00-32': 1, '02-06': 49 })
  // No input is on at this moment, so there is no command to hold back. The later stop() meets MI1
  // closed, and taking away only the enabling MI6 doesn't count as MI1 having gone off.
  drive.stop()
  set()
  set(1)
  set(1, 6)
  expect(state.running).toBe(true)
  drive.stop()
  set(1)
  set(1, 6)
  expect(state.running).toBe(false)
})

// The last two columns are the inputs that give the command and those left when it goes off. With
// three wires MI3 stays closed, so that only the start pulse goes.
test.each([
  ['two wires', {}, [1], []],
  ['three wires', { '02-00': 3 }, [1, 3], [3]],
  ['a jog', { '02-05': 6 }, [5], []],
])('STOP that resets a fault starts nothing: %s', (_name, parameters, closed, open) => {
  const { drive, state, set } = fed({ ...TERMINALS, '00-24': 20, '02-07': 28, ...parameters })
  set(...open)
  set(...closed)
  expect(state.running).toBe(true)
  set(...closed, 7)
  // MI7 brings the fault and has to open before the reset, which fails while the cause lasts. The
  // command stays closed throughout and must go off once before it counts again.
  set(...closed)
  expect([drive.resetFault(), state.running]).toEqual([true, false])
  set(...closed)
  expect(state.running).toBe(false)
  set(...open)
  set(...closed)
  expect(state.running).toBe(true)
})

test('a jog runs with its own ramps and ends with its input', () => {
  const { state, set, wait } = fed({ '02-07': 6, '01-20': 1, '01-21': 0, '01-22': 10 })
  set(7)
  // Ramp times count for the full 50 Hz, not for the jog's 10 Hz: 1 s means 50 Hz per second, so
  // 0.1 s gives 5 Hz. The zero in 01-21 then ends the jog without any wait.
  wait(0.1)
  expect(state.outputFrequency).toBeCloseTo(5)
  wait(1)
  set()
  expect([state.running, state.outputFrequency]).toEqual([false, 0])
})

test('UP and DOWN move the reference by the real time, and stop at the limits', () => {
  const { drive, state, set, wait } = fed({ '00-20': 3, '02-06': 19, '02-07': 20, '02-10': 0.002 })
  set(6)
  // 0.002 Hz per ms over 50 times 0.1 s makes 10 Hz. Giving the same input again in each round
  // must not add a step of its own.
  for (let run = 0; run < 50; run++) {
    set(6)
    wait(0.1)
  }
  expect(state.referenceFrequency).toBeCloseTo(10, 0)
  // UP and DOWN together cancel out. DOWN alone then needs about 5 s to reach 0, where the drive
  // must rest although the input stays closed.
  set(6, 7)
  wait(10)
  expect(state.referenceFrequency).toBeCloseTo(10, 0)
  set(7)
  wait(30)
  expect([state.referenceFrequency, drive.nextAt]).toEqual([0, Number.POSITIVE_INFINITY])
})

test('UP that a fixed speed overrules lets the drive rest', () => {
  const { drive, state, set, wait } = fed({ '04-00': 30, '02-07': 19 })
  set(3, 7)
  expect([state.referenceFrequency, drive.nextAt]).toEqual([30, Number.POSITIVE_INFINITY])
  set(7)
  wait(1)
  expect(state.referenceFrequency).toBeCloseTo(1, 0)
})

// Parameter 03-19, then the warning, fault and Hz expected after the break. Before it, 12 mA is
// half of 4 to 20 mA and gives 25 Hz.
test.each([
  ['warning, goes on as before', 1, 'AnL', '', 25],
  ['warning, comes down', 2, 'AnL', '', 0],
  ['fault', 3, '', 'ACE', 0],
  ['nothing, the lowest frequency', 0, '', '', 0],
])('a broken wire at the current input: %s', (_name, action, warning, fault, hertz) => {
  const parameters = { ...TERMINALS, '00-20': 2, '03-00': 0, '03-01': 1, '03-19': action }
  const { state, signal, set, wait, drive } = fed(parameters, { ACI: resolveAnalogSignal('4-20mA', 12) })
  set(1)
  wait(12)
  expect(state.outputFrequency).toBe(25)
  signal('ACI', 0)
  wait(12)
  expect([state.warningCode, state.faultCode, state.outputFrequency]).toEqual([warning, fault, hertz])
  // Without a fault the reset succeeds in any case; the fault can't be reset while the wire is
  // still broken.
  expect(drive.resetFault()).toBe(!fault)
  signal('ACI', 12)
  expect([drive.resetFault(), state.warningCode]).toEqual([true, ''])
})

test('with a broken wire, the drive goes on as before the break also after a jog', () => {
  const parameters = { '00-20': 2, '02-07': 6, '03-00': 0, '03-01': 1, '03-19': 1 }
  const { state, signal, set } = fed(parameters, { ACI: resolveAnalogSignal('4-20mA', 12) })
  signal('ACI', 0)
  // The jog's 6 Hz must not replace the 25 Hz remembered from before the break.
  set(7)
  expect(state.referenceFrequency).toBe(6)
  set()
  expect(state.referenceFrequency).toBe(25)
})

test('the controller puts the drive to sleep and wakes it, each after its time', () => {
  const sleeping = { '08-10': 10, '08-11': 20, '08-12': 3, '08-22': 2 }
  const controller = { '00-20': 9, '08-00': 1, '03-00': 5, '08-65': 1, '08-66': 100, '04-00': 30 }
  const { drive, state, signal, set, wait } = fed({ ...controller, ...sleeping })
  // A feedback of 90 % brings the reference below the 10 Hz of 08-10, and after the 3 s of 08-12
  // it drops to 0. At 50 % the controller asks for 25 Hz, above the 20 Hz of 08-11, but the drive
  // wakes only after the 2 s of 08-22.
  signal('AVI', 9)
  wait(2.9)
  expect(state.referenceFrequency).toBe(0.5)
  wait(0.2)
  expect(state.referenceFrequency).toBe(0)
  signal('AVI', 5)
  wait(1.9)
  expect(state.referenceFrequency).toBe(0)
  wait(0.2)
  expect(state.referenceFrequency).toBe(25)

  // The controller would be due to sleep again, but the fixed speed overrules it, so no wake-up
  // may stay pending for that.
  signal('AVI', 9)
  set(3)
  expect([state.referenceFrequency, drive.nextAt]).toEqual([30, Number.POSITIVE_INFINITY])
})

test('a slow filter follows the signal by the real time', () => {
  const { state, signal, wait } = fed({ '00-20': 2, '03-15': 2 }, { AVI: resolveAnalogSignal('0-10V', 0) })
  // The long rest must not count for the new signal: the filter first catches up to now with its
  // old target. After one time constant of 2 s it has covered 63 %, about 31.6 Hz, and it snaps to
  // exactly 50 once less than 0.05 % is left.
  wait(60)
  signal('AVI', 10)
  wait(2)
  expect(state.referenceFrequency).toBeCloseTo(50 * (1 - Math.exp(-1)), 0)
  wait(30)
  expect(state.referenceFrequency).toBe(50)
})

test('outputs: relay and DFM by their functions, inverted by their bits; the meter by its type', () => {
  const { drive, wait, supply } = fed({ '00-24': 25, '02-13': 1, '02-39': 9, '02-18': 8, '03-31': 2 })
  expect([drive.relay, drive.dfm]).toEqual([false, false])
  drive.start()
  wait(10)
  // 25 of 50 Hz is half the meter's range, 4 + 16 / 2 = 12 mA. Only the value is compared, as the
  // signal has more fields. Without power the inverted DFM turns on, while the meter gives no
  // signal at all.
  expect([drive.relay, drive.state.parameters['02-51'], drive.analogOutput]).toMatchObject([true, 1, { value: 12 }])
  supply(false)
  expect([drive.relay, drive.dfm, drive.analogOutput]).toEqual([false, true, null])
})

test('inputs that hold the controller leave its setpoint alone', () => {
  const pid = { '00-20': 9, '08-00': 1, '03-00': 5, '02-04': 71, '02-05': 21, '01-12': 1, '01-13': 1 }
  const { drive, state, signal, set, wait } = fed({ ...pid, '00-24': 40 })
  signal('AVI', 2)
  drive.start()
  const runsAt = (...closed: number[]) => {
    set(...closed)
    wait(3)
    return state.outputFrequency
  }
  // The steps run one after another on the same drive. Setpoint 40 Hz is 80 %, less 20 % feedback
  // leaves 60 %, or 30 Hz. MI4 brings it to 0, and the return to 30 shows that the setpoint has
  // survived.
  expect([[], [4], [], [5], []].map((closed) => runsAt(...closed))).toEqual([30, 0, 30, 30, 30])
  expect(state.frequencyCommand).toBe(40)
})
