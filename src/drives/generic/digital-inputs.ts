import type { Macro } from './macros.ts'

export type Direction = 'FWD' | 'REV'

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

/** DI1 to DI6 as each macro reads them. A momentary button starts and an open stop contact wins over it. */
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
  3: ([di1, di2, di3, di4, di5, di6]) => ({
    run: di6 === true && di1 !== di2,
    direction: di6 && di1 !== di2 ? turned(di2) : undefined,
    speed: speedOf(di3, di4),
    quick: di5,
  }),
  4: ([di1, di2, , , di5, di6]) => ({ run: di1 && di6, direction: turned(di2), speed: di5 ? 1 : 0 }),
  5: ([di1, di2, di3, di4, di5, di6]) =>
    di3
      ? { run: di4 && di6, direction: turned(di5), second: true }
      : { run: di1, direction: turned(di2), second: false },
  6: ([di1, di2, di3, di4, di5, di6]) =>
    di2 ? { run: di5 && di6, speed: 0, second: true } : { run: di1 && di5, speed: speedOf(di3, di4), second: false },
  7: readPumps,
  15: readPumps,
}

function readPumps([di1, di2, di3, di4, , di6]: Inputs): Orders {
  return di3 ? { run: di4 && di6, second: true } : { run: di1 && di2, second: false }
}

export const readDigitalInputs = (macro: Macro, inputs: Inputs): Orders => READINGS[macro](inputs)
