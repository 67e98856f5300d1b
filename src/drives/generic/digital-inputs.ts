import type { Direction } from '#drives/direction.ts'
import type { Macro } from './macros.ts'

/** What the digital inputs ask for. Absent: they leave it as it is. */
export interface Orders {
  run?: boolean
  direction?: Direction
  /** Number of a constant speed, 0 for none. */
  speed?: number
  /** The second place of control: automatic, PID or EXT2. The second analog input then sets the frequency. */
  second?: boolean
  /** The other ramp, which is quicker. */
  quick?: boolean
}

type Inputs = readonly boolean[]

const turned = (reversed: boolean | undefined): Direction => (reversed ? 'REV' : 'FWD')
/** Two inputs choose between three speeds. */
const speedOf = (first: boolean | undefined, second: boolean | undefined) => (first ? 1 : 0) + (second ? 2 : 0)

/** Number of the input that has to be closed for the motor to turn, in the first and in the second place of control. */
const ENABLING: Readonly<Record<Macro, readonly [number, number]>> = {
  1: [0, 0],
  2: [0, 0],
  3: [6, 6],
  4: [6, 6],
  5: [0, 4],
  6: [5, 5],
  7: [2, 4],
  15: [2, 4],
}

/** That input while it is open, or null. By the keypad, too, the motor needs it. */
export function openEnable(macro: Macro, inputs: Inputs): number | null {
  const input = ENABLING[macro][readDigitalInputs(macro, inputs).second ? 1 : 0]
  return inputs[input - 1] === false ? input : null
}

/**
 * DI1 to DI6 as each macro reads them, while it may run. A momentary button starts and an open stop contact wins over it.
 */
const READINGS: Readonly<Record<Macro, (inputs: Inputs) => Orders>> = {
  1: ([di1, di2, di3, di4, di5]) => ({
    run: di1,
    direction: turned(di2),
    speed: speedOf(di3, di4),
    quick: di5,
  }),
  2: ([di1, di2, di3, di4, di5]) => ({
    run: di2 ? di1 || undefined : false,
    direction: turned(di3),
    speed: speedOf(di4, di5),
  }),
  3: ([di1, di2, di3, di4, di5]) => ({
    run: di1 !== di2,
    direction: di1 === di2 ? undefined : turned(di2),
    speed: speedOf(di3, di4),
    quick: di5,
  }),
  4: ([di1, di2, , , di5]) => ({ run: di1, direction: turned(di2), speed: di5 ? 1 : 0 }),
  5: ([di1, di2, di3, , di5, di6]) =>
    di3 ? { run: di6, direction: turned(di5), second: true } : { run: di1, direction: turned(di2), second: false },
  6: ([di1, di2, di3, di4, , di6]) =>
    di2 ? { run: di6, speed: 0, second: true } : { run: di1, speed: speedOf(di3, di4), second: false },
  7: readPumps,
  15: readPumps,
}

function readPumps([di1, , di3, , , di6]: Inputs): Orders {
  return di3 ? { run: di6, second: true } : { run: di1, second: false }
}

export const readDigitalInputs = (macro: Macro, inputs: Inputs): Orders => READINGS[macro](inputs)

/** The start contacts of the present place of control: two where each has its own direction. */
export function startContacts(macro: Macro, inputs: Inputs): Inputs {
  const [di1 = false, di2 = false, , , , di6 = false] = inputs
  if (macro === '3') return [di1, di2]
  return [readDigitalInputs(macro, inputs).second ? di6 : di1]
}

/** DI1 is a start button and DI2 the stop button. */
export const hasButtons = (macro: Macro) => macro === '2'

/** A stop button is pressed, whose contact is closed at rest. */
export const isStopPressed = (macro: Macro, inputs: Inputs) => hasButtons(macro) && !inputs[1]
