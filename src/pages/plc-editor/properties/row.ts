import type { KeypadContext } from '#plc/keypad.ts'
import type { PulseOutputSetup } from '#plc/pulse-setup.ts'
import type { PlcProgramDocument } from '#plc/types.ts'

export type Edit = (document: PlcProgramDocument) => PlcProgramDocument

/** What is set for a pulse output before it is written into the program. */
export type PulseSetup = Required<Omit<PulseOutputSetup, 'channel'>>

/** One line of the property sheet. */
export interface Row {
  label: string
  text?: string
  /** What the value is: "常量", "位组" or "地址". */
  tag?: string
  /** A tap opens the keypad for it. */
  keypad?: KeypadContext
  /** A button less and one more. */
  steps?: { less: string; more: string; idle: boolean; edit: (step: -1 | 1) => Edit }
  /** Each changes the program, or only the pulse setup that is still on the sheet. */
  options?: ({ text: string; on: boolean } & ({ edit: Edit } | { setup: Partial<PulseSetup> }))[]
  /** A button that changes the program in a way of its own. */
  button?: { text: string; does: 'clearAddress' | 'addDirection' | 'nextCompare' | 'writePulses' }
  hint?: string
}
