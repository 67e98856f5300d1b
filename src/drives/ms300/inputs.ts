import type { Direction } from '#drives/direction.ts'
import { numberOf, type Values } from './catalogue.ts'

/** MI1 to MI7. */
export type Inputs = readonly boolean[]

/** What an input can do, by the values of 02-01 to 02-07. */
export const INPUT = {
  reset: 5,
  jog: 6,
  secondRamp: 8,
  thirdRamp: 9,
  externalFault: 10,
  fromAvi: 15,
  fromAci: 16,
  up: 19,
  down: 20,
  pidOff: 21,
  emergencyStop: 28,
  coast: 40,
  enable: 49,
  pidZero: 71,
} as const

const THREE_WIRE = 3
/** 4 to 6 start quicker on the device; here they are as 1 to 3. */
const wireMode = (values: Values) => {
  const mode = Math.round(numberOf(values, '02-00', 1))
  return mode > THREE_WIRE ? mode - THREE_WIRE : mode
}

/** How many inputs, from MI1 on, give the run command and so have no function of their own. */
const commandInputs = (mode: number) => (mode === THREE_WIRE ? 3 : mode > 0 ? 2 : 0)

/** Whether MI1 to MI3 give the run command, by number from 1. */
export const isCommandInput = (values: Values, input: number) => input <= commandInputs(wireMode(values))

/** The functions of MI1 to MI7; 0 for none. */
export const inputFunctions = (values: Values): readonly number[] =>
  [1, 2, 3, 4, 5, 6, 7].map((input) =>
    isCommandInput(values, input) ? 0 : Math.round(numberOf(values, `02-0${input}`)),
  )

/** Whether an input that resets faults has come on since. One that stays on counts once. */
export const isResetSince = (values: Values, before: Inputs, inputs: Inputs): boolean =>
  inputFunctions(values).some((each, at) => each === INPUT.reset && inputs[at] && !before[at])

/** Number of the speed that functions 1 to 4 choose; they count 1, 2, 4 and 8. 0 is none. */
export const speedStep = (active: ReadonlySet<number>) =>
  [1, 2, 3, 4].reduce((sum, input, at) => sum + (active.has(input) ? 2 ** at : 0), 0)

export const isDirectionAllowed = (values: Values, direction: Direction) =>
  Math.round(numberOf(values, '00-23')) !== (direction === 'REV' ? 1 : 2)

export interface Command {
  running: boolean
  direction: Direction
}

/** Reads start, stop and direction from the terminals. Momentary buttons need a memory. */
export class TerminalCommand {
  private isLatched = false
  private startWasOn = false
  private mode = Number.NaN

  /** Another mode begins anew, also while the drive may not run. */
  follow(values: Values) {
    const mode = wireMode(values)
    if (mode !== this.mode) this.forget()
    this.mode = mode
  }

  /** Whether a contact or a button calls for a run, be it allowed or not. */
  isCalling([mi1 = false, mi2 = false]: Inputs): boolean {
    return this.mode === 1 ? mi1 !== mi2 : this.mode > 0 && mi1
  }

  /** MI1 is a start button and MI3 the stop button. */
  get hasButtons(): boolean {
    return this.mode === THREE_WIRE
  }

  /** A start button is down while the stop button, whose contact has to stay closed, is pressed. */
  isHeldOverStop([mi1 = false, , mi3 = false]: Inputs): boolean {
    return this.hasButtons && mi1 && !mi3
  }

  read(values: Values, inputs: Inputs): Command {
    const [mi1 = false, mi2 = false, mi3 = false] = inputs
    this.isLatched = this.mode === THREE_WIRE && mi3 && (this.isLatched || (mi1 && !this.startWasOn))
    this.startWasOn = mi1
    const direction = this.mode > 0 && mi2 ? 'REV' : 'FWD'
    const isCalled = this.mode === THREE_WIRE ? this.isLatched : this.isCalling(inputs)
    return { running: isCalled && isDirectionAllowed(values, direction), direction }
  }

  /** While another command counts: a stop button is heard all the same. */
  watch([mi1 = false, , mi3 = false]: Inputs) {
    this.isLatched &&= mi3
    this.startWasOn = mi1
  }

  /** A start button that is held has to be pressed anew. */
  unlatch(mi1 = false) {
    this.isLatched = false
    this.startWasOn = mi1
  }

  /** Commands came from elsewhere: a start button that is held counts as pressed now. */
  forget() {
    this.unlatch()
    this.mode = Number.NaN
  }
}
