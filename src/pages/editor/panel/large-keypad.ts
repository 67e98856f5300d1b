/** What the page hands to a drive's large keypad: the drive's state, live, and how it hears of keys. */
export interface LargeKeypad<State, Input> {
  show: boolean
  value: State
  press: (input: Input) => void
  subscribe: (listener: (value: unknown) => void) => () => void
  playKeyClick: () => void
}

/** The colour that tells how much the simulator makes of a parameter. */
export const TONES = { runtime: 'green', panel: 'blue', reserved: 'orange', 'parameter-only': 'faint' } as const
