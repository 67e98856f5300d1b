import type { Direction } from '#drives/direction.ts'
import type { Values } from './catalogue.ts'

/** DI1 to DI6. */
export type Inputs = readonly boolean[]
export type ExternalPlace = 'EXT1' | 'EXT2'

/** 1 to 6 is an input that is on, -1 to -6 one that is off. Anything else selects none. */
export const isSelected = (selection: number, inputs: Inputs): boolean => {
  const number = Math.abs(selection)
  return number >= 1 && number <= 6 && inputs[number - 1] === selection > 0
}

export function activePlace(values: Values, inputs: Inputs): ExternalPlace {
  const selection = Math.round(values['1102'] ?? 0)
  return selection === 7 || isSelected(selection, inputs) ? 'EXT2' : 'EXT1'
}

export const commandMode = (values: Values, place: ExternalPlace) =>
  Math.round(values[place === 'EXT2' ? '1002' : '1001'] || 0)

export const KEYPAD_MODE = 8

/** Where the reference comes from. */
export const SOURCE = { ai1: 1, ai2: 2, motorPotentiometer: 12, pid: 19 } as const

export const referenceSource = (values: Values, place: ExternalPlace) =>
  Math.round((place === 'EXT2' ? values['1106'] : values['1103']) ?? (place === 'EXT2' ? SOURCE.ai2 : SOURCE.ai1))

/** Which inputs choose among the constant speeds, by the value of 1201; they count 1, 2 and 4. */
const SPEED_INPUTS: readonly (readonly number[])[] = [
  ...[[], [1], [2], [3], [4], [5], [6]],
  ...[
    [1, 2],
    [2, 3],
    [3, 4],
    [4, 5],
    [5, 6],
    [1, 2, 3],
    [3, 4, 5],
    [4, 5, 6],
  ],
]

/** Number of the constant speed that the inputs choose, 0 for none. */
export function constantSpeed(values: Values, inputs: Inputs): number {
  const selection = Math.round(values['1201'] || 0)
  const chosen = SPEED_INPUTS[Math.abs(selection)] ?? []
  return chosen.reduce((sum, input, at) => sum + (inputs[input - 1] === selection > 0 ? 2 ** at : 0), 0)
}

const SPEED_FALLBACKS = [5, 10, 15, 20, 25, 40, 50]
export const constantFrequency = (values: Values, speed: number) =>
  values[String(1201 + speed)] ?? SPEED_FALLBACKS[speed - 1]!

export interface Command {
  running: boolean
  direction: Direction
}

const turned = (reversed: boolean | undefined): Direction => (reversed ? 'REV' : 'FWD')

/** The only way that the motor may turn, by parameter 1003; null where both are allowed. */
export function onlyDirection(values: Values): Direction | null {
  const allowed = values['1003'] ?? 3
  return allowed === 3 ? null : turned(allowed === 2)
}

/** Reads start, stop and direction from the terminals. Momentary buttons need a memory. */
export class ExternalCommands {
  private latched = false
  private latchedDirection: Direction = 'FWD'
  private mode = -1

  read(
    values: Values,
    place: ExternalPlace,
    inputs: Inputs,
    before: Inputs,
    keypad: { running: boolean; direction: Direction },
  ): Command {
    const mode = commandMode(values, place)
    const remembered = mode + (place === 'EXT2' ? 100 : 0)
    if (remembered !== this.mode) this.forget(remembered)
    const { running, direction } = this.readMode(mode, inputs, before, keypad)
    return { running, direction: onlyDirection(values) ?? direction }
  }

  /** Without power nothing is remembered. */
  forget(mode = -1) {
    this.mode = mode
    this.latched = false
    this.latchedDirection = 'FWD'
  }

  private readMode(mode: number, inputs: Inputs, before: Inputs, keypad: Command): Command {
    const [di1 = false, di2 = false, di3 = false, , di5 = false, di6 = false] = inputs
    const closes = (at: number) => inputs[at] === true && !before[at]
    switch (mode) {
      case 1:
        return { running: di1, direction: 'FWD' }
      case 2:
        return { running: di1, direction: turned(di2) }
      case 3:
      case 4:
        this.latched = di2 && (this.latched || closes(0))
        return { running: this.latched, direction: turned(mode === 4 && di3) }
      case 5:
        if (di3 && closes(0) !== closes(1)) {
          this.latched = true
          this.latchedDirection = turned(closes(1))
        }
        this.latched &&= di3
        return { running: this.latched, direction: this.latchedDirection }
      case 6:
        return { running: di6, direction: 'FWD' }
      case 7:
        return { running: di6, direction: turned(di5) }
      case KEYPAD_MODE:
        return keypad
      case 9:
        // Without a command the drive stays turned as it was, also for its own keypad.
        return di1 === di2 ? { running: false, direction: keypad.direction } : { running: true, direction: turned(di2) }
      default:
        return { running: false, direction: 'FWD' }
    }
  }
}
