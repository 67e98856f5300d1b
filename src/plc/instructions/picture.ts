// The texts of an instruction's box: what a row of the catalogue says about them, and what comes of it for an action.
import type { LadderAction } from '#plc/types.ts'

type Field = keyof LadderAction | ''

/** One line of a box: a label and the field beside it, on the left and on the right. */
export type PictureRow = readonly [leftLabel: string, leftField?: Field, rightLabel?: string, rightField?: Field]

interface BoxStyle {
  /** "standard" when left out. */
  shape?: 'timerCounter' | 'compare' | 'step'
  symbolKind?: 'siemensMove' | 'siemensArithmetic' | 'siemensShift' | 'siemensPulse' | 'siemensShrb'
  footerColor?: string
  accentColor?: string
  /** The result flag at the right of a compare box. */
  compareResult?: { text: string; xOffset: number; fontSize: number }
  /** Input lanes below the first row. */
  branchLaneCount?: number
}

export interface Picture extends BoxStyle {
  rows: readonly PictureRow[]
  footers?: readonly [left: string, right: string]
  /** Inovance boxes of this kind have a style of their own; Siemens boxes always do. */
  inovanceStyle?: true
  /** Where the title of the 32-bit form begins with D. */
  doubleTitle?: 'fx' | 'family'
  /** FX family: the fields of the one-line form, in order. */
  inline?: readonly (keyof LadderAction)[]
}

export interface InstructionVisual extends Omit<BoxStyle, 'shape'> {
  shape: 'standard' | 'timerCounter' | 'compare' | 'step'
  variant?: 'siemens' | 'inovance'
  title: string
  detailLines: { leftLabel: string; leftValue: string; rightLabel: string; rightValue: string }[]
  footerLeft?: string
  footerRight?: string
}
