/*
 * Puts four simulated drives through the same input sequences to pin down when a reset input
 * clears a fault: it has to come on in a later look than the one in which the cause went. Each
 * builder sets up a drive with the same roles for its inputs, a look() that has it judge them and
 * a makeOtherReset() that lets the fourth role reset. The sequences then drive these with the
 * start contact closed throughout.
 */
import { describe, expect, test } from 'vitest'
import { Acs510 } from './acs510/drive.ts'
import { readPanelState as readAcs510 } from './acs510/state.ts'
import { Md200 } from './md200/drive.ts'
import { INPUT_HELP as MD200_HELP } from './md200/help-texts.ts'
import { readPanelState as readMd200 } from './md200/state.ts'
import { Ms300 } from './ms300/drive.ts'
import { INPUT_HELP as MS300_HELP } from './ms300/help-texts.ts'
import { readPanelState as readMs300 } from './ms300/state.ts'
import { V20 } from './v20/drive.ts'
import { PARAMETER_HELP, INPUT_HELP as V20_HELP } from './v20/help-texts.ts'
import { readPanelState as readV20 } from './v20/state.ts'

type Inputs = readonly [run: boolean, trip: boolean, reset: boolean, other: boolean]

/** Each with an input that starts the motor, one that trips the drive, one that resets it, and one that does nothing yet. */
const DRIVES = {
  V20() {
    // The third input has no function of its own (P0703 is 0) and resets through P2103; the fourth
    // later gets the reset as its function, 9.
    const parameters = { P0700: 2, P0701: 1, P0702: 29, P0703: 0, P0704: 0, P2103: 722.2 }
    const drive = new V20(readV20({ frequencySelectionCompleted: true, parameters }))
    return {
      drive,
      look: (digital: Inputs) => drive.judge({ isFed: true, digital, analog: [null, null] }, 0),
      makeOtherReset: () => drive.setValues({ ...drive.state.parameters, P0704: 9 }),
    }
  },
  MS300() {
    const drive = new Ms300(readMs300({ parameters: { '00-21': 1, '02-03': 10, '02-04': 5 } }))
    return {
      drive,
      // An input that stays off goes in second, so trip, reset and other land on the third to
      // fifth, which 02-03, 02-04 and 02-05 set.
      look: ([run, ...others]: Inputs) =>
        drive.judge({ isFed: true, inputs: [run, false, ...others], analog: { AVI: null, ACI: null } }, 0),
      makeOtherReset() {
        drive.state.parameters['02-05'] = 5
        drive.apply()
      },
    }
  },
  MD200() {
    const drive = new Md200(readMd200({ parameters: { 'F0-02': 1, 'F4-00': 1, 'F4-01': 11, 'F4-02': 9, 'F4-03': 0 } }))
    return {
      drive,
      look: (digital: Inputs) => drive.judge({ isFed: true, digital, analog: null }, 0),
      makeOtherReset: () => drive.setValues({ ...drive.state.parameters, 'F4-03': 9 }),
    }
  },
  ACS510() {
    const parameters = { 1001: 1, 1103: 0, 1201: 0, 1604: 3, 2007: 20, 3003: 2, 3108: 0 }
    const drive = new Acs510(readAcs510({ parameters }), ['U', 'U'])
    let now = 0
    return {
      drive,
      // Each look comes a second after the one before; the other drives are judged at time 0
      // throughout.
      look(inputs: Inputs) {
        now += 1000
        drive.judge({ phases: [true, true, true], digital: [...inputs, false, false], analog: [null, null] }, now)
      },
      // 1604 names a single input, so the fourth takes over from the third rather than joining it.
      makeOtherReset: () => drive.setValues({ ...drive.state.parameters, 1604: 4 }),
    }
  },
}

/** The inputs that are on, one look after the other; from "=" on the other one resets, too. */
const cases: [reset: string, steps: string, runs: boolean][] = [
  ['that comes on once the cause has gone', 'run, run trip, run, run reset', true],
  ['that is on since before the trip', 'run reset, run trip reset, run reset, run reset', false],
  ['that has come on before the cause went', 'run, run trip, run trip reset, run reset, run reset', false],
  ['that comes on as the cause goes', 'run, run trip, run reset, run reset', false],
  ['that is let go and pressed again', 'run reset, run trip reset, run reset, run, run reset', true],
  ['beside another one that stays on', '=, run reset, run trip reset, run reset, run reset other', true],
  ['by an input that was on before it had this function', 'run, run trip, run other, =, run other', false],
]

describe.each(Object.entries(DRIVES))('%s: with the start contact closed', (_name, build) => {
  test.each(cases)('a reset %s: %s', (_reset, steps, runs) => {
    const { drive, look, makeOtherReset } = build()
    // All off first, so that an input that is on in the first step counts as coming on there.
    look([false, false, false, false])
    for (const step of steps.split(', ')) {
      const isOn = (input: string) => step.split(' ').includes(input)
      // A change of function is no look: an input that is on before and after it hasn't come on
      // again, as in the last case.
      if (step === '=') makeOtherReset()
      else look([isOn('run'), isOn('trip'), isOn('reset'), isOn('other')])
    }
    // The last step of each case has the start contact closed, so one flag answers for both:
    // cleared and running, or tripped and stopped.
    expect([drive.state.faultCode === '', drive.state.running]).toEqual([runs, runs])
  })
})

test('the help on an input that resets warns of that', () => {
  for (const help of [V20_HELP[9], PARAMETER_HELP.P2103, MS300_HELP[5], MD200_HELP[9]])
    expect(help).toMatch(/运行命令还在时，电机会随即启动。$/)
})
